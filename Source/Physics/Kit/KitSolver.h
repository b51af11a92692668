#pragma once
#include "Physics/Kit/KitJoint.h"
#include "Physics/Kit/KitSkylineMatrix.h"
#include <set>
#include <vector>

namespace PLOQ {
// Where two bodies touch in the simulation.
struct KitContact {
    KitBody *a, *b;
    btVector3 point;
    btVector3 normal; // the way that a would go to get free
    btScalar speed;   // at which it is to go there
};

// Works out one step of the simulation for the bodies that move. All joints are solved together and exactly, because
// bricks hang on each other in long chains and closed loops, where putting one joint right after the other hardly gets
// anywhere. Contacts only push; they are solved by turns with the joints.
class KitSolver {
public:
    // These four make a step, in this order. The solver is kept from step to step for its memory alone.
    //
    // Joints between bodies that stand still are left out, and so are those whose bodies aren't in the world.
    void Begin(const std::vector<KitBody*>& movingBodies, const BasicArray<KitJoint*>& allJoints, btScalar newSeconds);
    // Changes the bodies' speeds so that joints and contacts are satisfied.
    void SolveSpeeds(const std::vector<KitContact>& contacts, btScalar newFriction);
    // Moves the bodies so that all rigid joints hold to the last digit. Straight speeds lead a turning body off its
    // circle.
    void CorrectPlaces();
    void End();

private:
    struct Body {
        KitBody* body;
        btScalar inverseMass;
        btMatrix3x3 inverseInertia;
    };
    struct Joint {
        KitJoint* joint;
        btScalar regularity;        // of its rigid ways
        btScalar drivenInertia = 0; // of the loop that its motor turns; 0 for other joints
    };
    // One equation: a certain speed between two bodies shall be `wanted`. An impulse sees to it.
    struct Row {
        int a, b; // indices of moving bodies, or -1
        btVector3 linear, angularA, angularB;
        btVector3 spinA{0, 0, 0}, spinB{0, 0, 0}; // that an impulse of 1 gives to each body
        btScalar response = 0;                    // the speed that an impulse of 1 makes
        btScalar wanted = 0;
        btScalar softness = 0;                                     // speed that is given up for each impulse
        btScalar regularity = 0;                                   // the same, but won back by solving again
        btScalar low = -std::numeric_limits<btScalar>::infinity(); // bounds of the impulse
        btScalar high = std::numeric_limits<btScalar>::infinity();
        btScalar impulse = 0;
        // Whether the impulse is free to do what is wanted, or stays at one of its bounds.
        bool active = true;
        bool isMotor = false;
        btScalar* force = nullptr; // where its joint is told what it needed
    };

    void SortJoints(const BasicArray<KitJoint*>& allJoints);
    void LoosenLoops(std::size_t first);
    btScalar GetInertiaAbout(const KitJoint& joint, const std::set<int>& turned) const;
    static bool IsRigid(const KitJoint::Control& control);
    void ReadBodies();

    Row MakeRow(int a, int b, const btVector3& linear, const btVector3& angularA, const btVector3& angularB) const;
    Row MakeRow(const Joint& joint, const KitJoint::Gradient& gradient, const KitJoint::Control& control) const;
    btScalar GetSpeed(const Row& row) const;
    btScalar GetMissing(const Row& row) const;
    btScalar GetCoupling(const Row& x, const Row& y) const;
    // Calls visit(int body, linear, angular) with the speeds that an impulse on the row gives to its bodies.
    template <class Visit> void ForEachPush(const Row& row, btScalar impulse, Visit&& visit) const;
    void AddImpulse(Row& row, btScalar impulse);

    void AddSpeedRows(const Joint& joint);
    void AddControlRow(const KitJoint::Control& control, btScalar position, Row row);
    void AddLimitRow(const KitJoint::Control& control, btScalar position, Row row);
    btScalar AddPlaceRows(const Joint& joint);
    // Answers whether other rows than before are active.
    bool SolveJointRows();
    bool UpdateActiveRows();
    void BuildMatrix();
    void SolveActiveRows();

    // A contact pushes bodies that hang on others: whatever it does, the active joint rows answer at once. Were they
    // solved only afterwards, a door that jams near its hinge would hardly be stopped.
    struct ContactRow : Row {
        explicit ContactRow(const Row& row) : Row(row) {}
        std::size_t firstPush = 0, endPush = 0; // what an impulse of 1 does to all bodies, joints included
        btScalar answered = 0;                  // the part of the impulse that the joint rows know of
    };
    struct Push {
        int body = -1;
        btVector3 linear{0, 0, 0}, angular{0, 0, 0};
    };
    std::vector<ContactRow> MakeContactRows(const std::vector<KitContact>& contacts) const;
    void FindAnswers(std::vector<ContactRow>& contactRows);
    btScalar SolveContactRows(std::vector<ContactRow>& contactRows);
    void TellJointRows(std::vector<ContactRow>& contactRows);

    std::vector<Body> bodies;
    std::vector<Joint> joints; // neighbours stand close to each other
    bool hasLoops = false;
    btScalar seconds = 0, friction = 0;
    std::vector<Row> rows; // of the joints
    std::vector<int> activeRows;
    std::vector<Push> pushes; // of the contact rows
    KitSkylineMatrix matrix;  // how the active rows act on each other
};
}
