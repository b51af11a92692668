#include "Physics/Kit/KitSolver.h"
#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <utility>

namespace PLOQ {
// Joints that say the same twice, as those of a closed loop do, have many solutions. A trace of softness, relative to
// the response of a row, picks one of them.
static constexpr btScalar Regularity = 1e-9;
// No closed loop is built without flaws: axes that should be parallel are so to some digits. Taken to the letter, its
// joints would lock it. So they give way where they hardly have a say in how the loop moves: these are the directions
// in which their response is below this part of the usual one.
static constexpr btScalar LoopRegularity = 1e-3;
// In a long linkage the way that it is meant to move has a response as low as that, and the motor would bend the joints
// instead. There they give way by the measure of the inertia that is driven, down to what rounded places need.
static constexpr btScalar LeverRegularity = 0.1, LeastLoopRegularity = 1e-5;
// Where a loop really is stiff, its motors give way, not its joints. The lesser of two measures counts: the response of
// their own bodies, and that of all that they drive. By the first alone a small crank would hardly move a large
// linkage.
static constexpr btScalar LoopDriveRegularity = 0.1, LoopLoadRegularity = 0.5;

void KitSolver::Begin(const std::vector<KitBody*>& movingBodies, const BasicArray<KitJoint*>& allJoints,
                      btScalar newSeconds) {
    seconds = newSeconds;
    for (KitBody* body : movingBodies) {
        body->solverIndex = static_cast<int>(bodies.size());
        bodies.push_back({body, 0, btMatrix3x3::getIdentity()});
    }
    ReadBodies();
    SortJoints(allJoints);
}

void KitSolver::End() {
    for (const Body& body : bodies)
        body.body->solverIndex = -1;
    bodies.clear();
    joints.clear();
    rows.clear();
    hasLoops = false;
}

void KitSolver::ReadBodies() {
    for (Body& body : bodies) {
        body.inverseMass = 1 / body.body->GetMass();
        body.inverseInertia = body.body->GetInverseInertia();
    }
}

// Walks from joint to joint along the bodies, starting at the ends of chains, so that joints that share a body come
// close to each other: the matrix is then narrow.
void KitSolver::SortJoints(const BasicArray<KitJoint*>& allJoints) {
    struct Neighbours {
        std::vector<int> joints;
        bool visited = false;
    };
    std::vector<Neighbours> neighbours(bodies.size());
    std::vector<KitJoint*> linked;
    const auto forEachBody = [&](const KitJoint* joint, auto&& visit) {
        for (const KitJoint::End* end : {&joint->a, &joint->b})
            if (end->body && end->body->solverIndex >= 0)
                visit(neighbours[end->body->solverIndex]);
    };
    for (KitJoint* joint : allJoints) {
        if (!joint->IsComplete())
            continue;
        bool moves = false;
        forEachBody(joint, [&](Neighbours& body) {
            body.joints.push_back(static_cast<int>(linked.size()));
            moves = true;
        });
        if (moves)
            linked.push_back(joint);
    }

    std::vector<std::size_t> crowd(linked.size());
    for (std::size_t i = 0; i < linked.size(); ++i)
        forEachBody(linked[i], [&](const Neighbours& body) { crowd[i] += body.joints.size(); });
    std::vector<int> starts(linked.size());
    std::iota(starts.begin(), starts.end(), 0);
    std::stable_sort(starts.begin(), starts.end(), [&](int x, int y) { return crowd[x] < crowd[y]; });

    std::vector<bool> taken(linked.size());
    const auto take = [&](int joint) {
        if (!taken[joint])
            joints.push_back({linked[joint], Regularity});
        taken[joint] = true;
    };
    for (int start : starts) {
        const std::size_t first = joints.size();
        take(start);
        for (std::size_t next = first; next < joints.size(); ++next)
            forEachBody(joints[next].joint, [&](Neighbours& body) {
                if (!std::exchange(body.visited, true))
                    std::for_each(body.joints.begin(), body.joints.end(), take);
            });
        LoosenLoops(first);
    }
}

// The joints from `first` on hang together and on nothing else. A tree of bodies that hangs on the ground has one link
// for each of them; with more there is a loop.
void KitSolver::LoosenLoops(std::size_t first) {
    std::size_t links = 0;
    std::set<int> linked;
    for (std::size_t i = first; i < joints.size(); ++i) {
        const KitJoint& joint = *joints[i].joint;
        links += std::any_of(joint.controls.begin(), joint.controls.end(), IsRigid);
        for (const KitBody* body : {joint.a.body, joint.b.body})
            if (body && body->solverIndex >= 0)
                linked.insert(body->solverIndex);
    }
    if (links <= linked.size())
        return;
    hasLoops = true;
    btScalar regularity = LoopRegularity;
    for (std::size_t i = first; i < joints.size(); ++i) {
        const KitJoint& joint = *joints[i].joint;
        if (joint[KitJoint::Twist].state != KitJoint::Control::Driven)
            continue;
        joints[i].drivenInertia = GetInertiaAbout(joint, linked);
        regularity = std::clamp(LeverRegularity / joints[i].drivenInertia, LeastLoopRegularity, regularity);
    }
    for (std::size_t i = first; i < joints.size(); ++i)
        joints[i].regularity = regularity;
}

// As if all these bodies turned as one about the joint's axis.
btScalar KitSolver::GetInertiaAbout(const KitJoint& joint, const std::set<int>& turned) const {
    const KitJoint::Frame frame = KitJoint::GetFrame(joint.b);
    btScalar inertia = 0;
    for (const int index : turned) {
        const Body& body = bodies[index];
        inertia += (body.body->GetCenterOfMass() - frame.position).cross(frame.axis).length2() / body.inverseMass +
                   1 / frame.axis.dot(body.inverseInertia * frame.axis);
    }
    return inertia;
}

// Whether a way is to be kept to the last digit.
bool KitSolver::IsRigid(const KitJoint::Control& control) {
    return control.state == KitJoint::Control::Locked && control.stiffness >= KitJoint::Rigid &&
           std::isinf(control.maxForce);
}

KitSolver::Row KitSolver::MakeRow(int a, int b, const btVector3& linear, const btVector3& angularA,
                                  const btVector3& angularB) const {
    Row row{a, b, linear, angularA, angularB};
    if (a >= 0) {
        row.spinA = bodies[a].inverseInertia * angularA;
        row.response += bodies[a].inverseMass * linear.length2() + angularA.dot(row.spinA);
    }
    if (b >= 0) {
        row.spinB = bodies[b].inverseInertia * angularB;
        row.response += bodies[b].inverseMass * linear.length2() + angularB.dot(row.spinB);
    }
    return row;
}

KitSolver::Row KitSolver::MakeRow(const Joint& joint, const KitJoint::Gradient& gradient,
                                  const KitJoint::Control& control) const {
    const auto indexOf = [](const KitJoint::End& end) { return end.body ? end.body->solverIndex : -1; };
    Row row = MakeRow(indexOf(joint.joint->a), indexOf(joint.joint->b), gradient.linear, gradient.angularA,
                      gradient.angularB);
    row.regularity = row.response * (IsRigid(control) ? joint.regularity : Regularity);
    if (control.state == KitJoint::Control::Driven && joint.drivenInertia > 0)
        row.regularity = std::min(LoopDriveRegularity * row.response, LoopLoadRegularity / joint.drivenInertia);
    return row;
}

btScalar KitSolver::GetSpeed(const Row& row) const {
    btScalar speed = 0;
    if (row.b >= 0)
        speed +=
            row.linear.dot(bodies[row.b].body->linearVelocity) + row.angularB.dot(bodies[row.b].body->angularVelocity);
    if (row.a >= 0)
        speed -=
            row.linear.dot(bodies[row.a].body->linearVelocity) + row.angularA.dot(bodies[row.a].body->angularVelocity);
    return speed;
}

btScalar KitSolver::GetMissing(const Row& row) const {
    return row.wanted - GetSpeed(row) - row.softness * row.impulse;
}

// What an impulse of 1 on one row does to the speed of the other.
btScalar KitSolver::GetCoupling(const Row& x, const Row& y) const {
    const auto along = [&](int body, const btVector3& angular, const btVector3& spin) {
        return bodies[body].inverseMass * x.linear.dot(y.linear) + angular.dot(spin);
    };
    btScalar coupling = 0;
    if (x.a >= 0)
        coupling += x.a == y.a ? along(x.a, x.angularA, y.spinA) : x.a == y.b ? -along(x.a, x.angularA, y.spinB) : 0;
    if (x.b >= 0)
        coupling += x.b == y.b ? along(x.b, x.angularB, y.spinB) : x.b == y.a ? -along(x.b, x.angularB, y.spinA) : 0;
    return coupling;
}

template <class Visit> void KitSolver::ForEachPush(const Row& row, btScalar impulse, Visit&& visit) const {
    if (row.a >= 0)
        visit(row.a, row.linear * (-impulse * bodies[row.a].inverseMass), row.spinA * -impulse);
    if (row.b >= 0)
        visit(row.b, row.linear * (impulse * bodies[row.b].inverseMass), row.spinB * impulse);
}

void KitSolver::AddImpulse(Row& row, btScalar impulse) {
    row.impulse += impulse;
    ForEachPush(row, impulse, [&](int body, const btVector3& linear, const btVector3& angular) {
        bodies[body].body->linearVelocity += linear;
        bodies[body].body->angularVelocity += angular;
    });
}

void KitSolver::AddSpeedRows(const Joint& sorted) {
    KitJoint& joint = *sorted.joint;
    const KitJoint::Frame frameA = KitJoint::GetFrame(joint.a), frameB = KitJoint::GetFrame(joint.b);
    for (int i = 0; i < KitJoint::WayCount; ++i) {
        const KitJoint::Way way = static_cast<KitJoint::Way>(i);
        const KitJoint::Control& control = joint[way];
        joint.forces[way] = 0;
        if (control.state == KitJoint::Control::Free && !control.isLimited)
            continue;
        const KitJoint::Gradient gradient = joint.GetGradient(way, frameA, frameB);
        Row row = MakeRow(sorted, gradient, control);
        if (row.response <= 0)
            continue;
        row.force = &joint.forces[way];
        if (control.state != KitJoint::Control::Free)
            AddControlRow(control, gradient.position, row);
        if (control.isLimited && control.state != KitJoint::Control::Driven)
            AddLimitRow(control, gradient.position, row);
    }
}

void KitSolver::AddControlRow(const KitJoint::Control& control, btScalar position, Row row) {
    row.high = control.maxForce * seconds;
    row.low = -row.high;
    if (control.state == KitJoint::Control::Driven) {
        row.wanted = control.target;
        if (control.isLimited)
            row.wanted =
                std::clamp(row.wanted, (control.low - position) / seconds, (control.high - position) / seconds);
        row.isMotor = true;
        rows.push_back(row);
        return;
    }
    const btScalar missing = control.target - position;
    if (control.stiffness < KitJoint::Rigid) {
        // A spring, as it will pull at the end of the step: that never shoots over.
        const btScalar stiffness = seconds * control.stiffness, both = stiffness + control.damping;
        if (both <= 0)
            return;
        row.wanted = missing / seconds * stiffness / both;
        row.softness += 1 / (seconds * both);
    } else if (std::isfinite(control.maxForce)) {
        // As fast as it can still be stopped again with this force, but in steps so small that it doesn't jump over
        // what is in the way. Other rigid ways are put right by CorrectPlaces.
        const btScalar brake = std::sqrt(2 * control.maxForce * row.response * std::fabs(missing));
        row.wanted = std::copysign(std::min(std::min(std::fabs(missing), 0.1) / seconds, 0.8 * brake), missing);
        row.isMotor = true;
    }
    rows.push_back(row);
}

void KitSolver::AddLimitRow(const KitJoint::Control& control, btScalar position, Row row) {
    // The speeds that lead exactly to the bounds. Only the nearer one can be reached in this step.
    const btScalar toLow = (control.low - position) / seconds, toHigh = (control.high - position) / seconds;
    const bool isNearLow = std::fabs(toLow) < std::fabs(toHigh);
    row.wanted = isNearLow ? toLow : toHigh;
    // Who has got beyond it is brought back gently.
    if ((row.wanted > 0) == isNearLow)
        row.wanted *= 0.2;
    (isNearLow ? row.low : row.high) = 0;
    row.active = false;
    rows.push_back(row);
}

void KitSolver::BuildMatrix() {
    activeRows.clear();
    for (std::size_t i = 0; i < rows.size(); ++i)
        if (rows[i].active)
            activeRows.push_back(static_cast<int>(i));

    // The first active row at each body begins the stretch that all later ones there are coupled with.
    std::vector<int> firstAt(bodies.size(), -1), firstColumns;
    const int count = static_cast<int>(activeRows.size());
    for (int i = 0; i < count; ++i) {
        const Row& row = rows[activeRows[i]];
        int first = i;
        for (int body : {row.a, row.b})
            if (body >= 0) {
                if (firstAt[body] < 0)
                    firstAt[body] = i;
                first = std::min(first, firstAt[body]);
            }
        firstColumns.push_back(first);
    }
    matrix.Reset(firstColumns);
    for (int i = 0; i < count; ++i) {
        const Row& row = rows[activeRows[i]];
        for (int j = firstColumns[i]; j < i; ++j)
            matrix.At(i, j) = GetCoupling(row, rows[activeRows[j]]);
        matrix.At(i, i) = row.response + row.softness + row.regularity;
    }
    matrix.Factorize();
}

void KitSolver::SolveActiveRows() {
    std::vector<double> impulses;
    for (int turn = 0; turn < (hasLoops ? 6 : 1); ++turn) {
        impulses.clear();
        for (int row : activeRows)
            impulses.push_back(GetMissing(rows[row]));
        matrix.Solve(impulses);
        for (std::size_t i = 0; i < activeRows.size(); ++i)
            AddImpulse(rows[activeRows[i]], impulses[i]);
    }
}

// Rows whose impulse has gone beyond a bound stay at it; rows at a bound that could do with less of it are set free
// again. Answers whether anything has changed.
bool KitSolver::UpdateActiveRows() {
    bool changed = false;
    for (Row& row : rows) {
        if (row.active) {
            const btScalar allowed = std::clamp(row.impulse, row.low, row.high);
            if (allowed == row.impulse)
                continue;
            AddImpulse(row, allowed - row.impulse);
            row.impulse = allowed; // to the last digit
            row.active = false;
        } else {
            const btScalar missing = GetMissing(row);
            const bool canHelp = missing > 0 ? row.impulse < row.high : row.impulse > row.low;
            if (std::fabs(missing) < 1e-9 || !canHelp)
                continue;
            row.active = true;
        }
        changed = true;
    }
    return changed;
}

bool KitSolver::SolveJointRows() {
    // Mostly the first round is the last one. Rows that change for ever have next to nothing to win.
    for (int round = 0; round < 12; ++round) {
        SolveActiveRows();
        if (!UpdateActiveRows())
            return round > 0;
        BuildMatrix();
    }
    SolveActiveRows();
    return true;
}

// Each contact has a row along its normal; where there is friction, two rows across it follow.
std::vector<KitSolver::ContactRow> KitSolver::MakeContactRows(const std::vector<KitContact>& contacts) const {
    std::vector<ContactRow> contactRows;
    for (const KitContact& contact : contacts) {
        const auto add = [&](const btVector3& direction) -> Row& {
            const auto lever = [&](const KitBody* body) {
                return (contact.point - body->GetCenterOfMass()).cross(direction);
            };
            // From b to a, so that a positive speed parts them.
            Row row =
                MakeRow(contact.b->solverIndex, contact.a->solverIndex, direction, lever(contact.b), lever(contact.a));
            row.low = 0;
            return contactRows.emplace_back(row);
        };
        add(contact.normal).wanted = contact.speed;
        if (friction > 0) {
            btVector3 sideways, other;
            btPlaneSpace1(contact.normal, sideways, other);
            add(sideways);
            add(other);
        }
    }
    return contactRows;
}

void KitSolver::FindAnswers(std::vector<ContactRow>& contactRows) {
    pushes.clear();
    std::vector<double> couplings, answers;
    std::vector<Push> all;
    for (ContactRow& contact : contactRows) {
        contact.firstPush = pushes.size();
        contact.response = GetCoupling(contact, contact);
        couplings.clear();
        bool isJoined = false;
        for (const int row : activeRows) {
            couplings.push_back(GetCoupling(rows[row], contact));
            isJoined = isJoined || couplings.back() != 0;
        }
        if (isJoined) {
            answers = couplings;
            matrix.Solve(answers);
            all.assign(bodies.size(), Push());
            const auto add = [&](int body, const btVector3& linear, const btVector3& angular) {
                all[body].body = body;
                all[body].linear += linear;
                all[body].angular += angular;
            };
            ForEachPush(contact, 1, add);
            const btScalar least = contact.response * 1e-6; // left: what hangs so tight can't be pushed
            for (std::size_t i = 0; i < answers.size(); ++i) {
                if (answers[i] == 0)
                    continue;
                ForEachPush(rows[activeRows[i]], -answers[i], add);
                contact.response -= answers[i] * couplings[i];
            }
            contact.response = std::max(contact.response, least);
            std::copy_if(all.begin(), all.end(), std::back_inserter(pushes),
                         [](const Push& push) { return push.body >= 0; });
        } else {
            ForEachPush(contact, 1, [&](int body, const btVector3& linear, const btVector3& angular) {
                pushes.push_back({body, linear, angular});
            });
        }
        contact.endPush = pushes.size();
    }
}

// Goes through the contacts once. Answers the greatest change of a speed.
btScalar KitSolver::SolveContactRows(std::vector<ContactRow>& contactRows) {
    const std::size_t rowsEach = friction > 0 ? 3 : 1;
    btScalar greatest = 0;
    for (std::size_t i = 0; i < contactRows.size(); ++i) {
        ContactRow& row = contactRows[i];
        if (i % rowsEach != 0) {
            row.high = contactRows[i - i % rowsEach].impulse * friction;
            row.low = -row.high;
        }
        const btScalar impulse =
            std::clamp(row.impulse + GetMissing(row) / (row.response + row.softness), row.low, row.high) - row.impulse;
        if (impulse == 0)
            continue;
        row.impulse += impulse;
        for (std::size_t j = row.firstPush; j < row.endPush; ++j) {
            KitBody& body = *bodies[pushes[j].body].body;
            body.linearVelocity += pushes[j].linear * impulse;
            body.angularVelocity += pushes[j].angular * impulse;
        }
        greatest = std::max(greatest, std::fabs(impulse) * row.response);
    }
    return greatest;
}

// The bodies have the answers of the joints already; here the joint rows get the impulses for them, all at once.
void KitSolver::TellJointRows(std::vector<ContactRow>& contactRows) {
    std::vector<double> answers(activeRows.size());
    for (ContactRow& contact : contactRows) {
        const btScalar impulse = contact.impulse - std::exchange(contact.answered, contact.impulse);
        if (impulse != 0)
            for (std::size_t i = 0; i < answers.size(); ++i)
                answers[i] += impulse * GetCoupling(rows[activeRows[i]], contact);
    }
    matrix.Solve(answers);
    for (std::size_t i = 0; i < answers.size(); ++i)
        rows[activeRows[i]].impulse -= answers[i];
}

void KitSolver::SolveSpeeds(const std::vector<KitContact>& contacts, btScalar newFriction) {
    friction = newFriction;
    rows.clear();
    for (const Joint& joint : joints)
        AddSpeedRows(joint);
    BuildMatrix();
    SolveJointRows();

    // Motors have done their part now. Going on, they would push against the contacts with all their force.
    if (!contacts.empty()) {
        for (Row& row : rows)
            if (row.isMotor) {
                row.low = row.high = row.impulse;
                row.active = false;
            }
        BuildMatrix();
    }
    std::vector<ContactRow> contactRows = MakeContactRows(contacts);
    bool isSolved = contactRows.empty();
    for (int turn = 0; turn < 10 && !isSolved; ++turn) {
        FindAnswers(contactRows);
        btScalar change = 1;
        for (int i = 0; i < 50 && change > 1e-6; ++i)
            change = SolveContactRows(contactRows);
        TellJointRows(contactRows);
        isSolved = rows.empty() || !SolveJointRows();
    }

    for (const Row& row : rows)
        *row.force += row.impulse / seconds;
}

// The same equations once more, for small moves instead of speeds. Answers how far the worst way is off.
btScalar KitSolver::AddPlaceRows(const Joint& sorted) {
    const KitJoint& joint = *sorted.joint;
    const KitJoint::Frame frameA = KitJoint::GetFrame(joint.a), frameB = KitJoint::GetFrame(joint.b);
    btScalar worst = 0;
    for (int i = 0; i < KitJoint::WayCount; ++i) {
        const KitJoint::Way way = static_cast<KitJoint::Way>(i);
        const KitJoint::Control& control = joint[way];
        const bool isDriven = control.state == KitJoint::Control::Driven;
        if (!IsRigid(control) && !isDriven && !control.isLimited)
            continue;
        const KitJoint::Gradient gradient = joint.GetGradient(way, frameA, frameB);
        Row row = MakeRow(sorted, gradient, control);
        if (IsRigid(control)) {
            row.wanted = control.target - gradient.position;
        } else if (isDriven) {
            // What a motor has reached is left alone, unless a joint needs it.
            row.regularity = row.response * std::max(sorted.regularity, 1000 * Regularity);
        } else {
            row.wanted = std::clamp(gradient.position, control.low, control.high) - gradient.position;
            if (row.wanted == 0)
                continue;
        }
        if (row.response <= 0)
            continue;
        // From far away the equations lead astray: go there in small steps.
        row.wanted = std::clamp(row.wanted, -0.1, 0.1);
        worst = std::max(worst, std::fabs(row.wanted));
        rows.push_back(row);
    }
    return worst;
}

void KitSolver::CorrectPlaces() {
    std::vector<std::pair<btVector3, btVector3>> speeds;
    for (const Body& body : bodies)
        speeds.emplace_back(body.body->linearVelocity, body.body->angularVelocity);

    for (int round = 0; round < 4; ++round) {
        ReadBodies();
        rows.clear();
        btScalar worst = 0;
        for (const Joint& joint : joints)
            worst = std::max(worst, AddPlaceRows(joint));
        if (worst < 1e-7)
            break;
        for (const Body& body : bodies)
            body.body->SetVelocity({0, 0, 0}, {0, 0, 0});
        BuildMatrix();
        SolveActiveRows();
        for (const Body& body : bodies)
            body.body->Move(body.body->linearVelocity, body.body->angularVelocity, 1);
    }
    for (std::size_t i = 0; i < bodies.size(); ++i)
        bodies[i].body->SetVelocity(speeds[i].first, speeds[i].second);
}
}
