/*
 * Checks what connection fields share whatever their kind: telling observers of a connection, and
 * gathering picks. Ball fields stand in for all of them, and the observers write into one string
 * that is compared as a whole. The rounding functions are tested here too, with their halves and
 * the zero step.
 */
#include "Connectivity/ConnectionField.h"
#include "Connectivity/ConnectionFieldBall.h"
#include "Connectivity/RoundToMultiple.h"
#include "Placing.h"
#include <string>

namespace PLOQ {
using Field = ConnectionField;

TEST(ConnectionField, TellsBothObservers) {
    struct Listener : ConnectionFieldObserver {
        // Shared by both listeners, so that the text also shows who was told before whom.
        std::string& heard;
        const char* name;
        Listener(std::string& text, const char* newName) : heard(text), name(newName) {}
        void Hear(const char* what, bool first, const Field& a, const Field& b) {
            // Both fields have changed by now.
            heard += std::string(name) + what + (first ? " first" : " second") + (a.IsFull() ? ", full" : ", free") +
                     (b.IsFull() ? " and full; " : " and free; ");
        }
        void OnConnected(bool first, Field& a, Field& b, const Field::ConnectionIndices&,
                         const Field::Attributes&) override {
            Hear(" connected", first, a, b);
        }
        void OnDisconnected(bool first, Field& a, Field& b, const Field::ConnectionIndices&) override {
            Hear(" disconnected", first, a, b);
        }
    };
    std::string heard;
    Listener socketListener(heard, "socket"), ballListener(heard, "ball");
    const auto socket = CreateBallConnectionField(Matrix3D(), 2), ball = CreateBallConnectionField(Matrix3D(), 3);
    socket->SetObserver(&socketListener);
    ball->SetObserver(&ballListener);
    Field::Attributes joint;
    ball->Connect(*socket, {}, joint);
    EXPECT_EQ(heard, "ball connected first, full and full; socket connected second, full and full; ");
    heard.clear();
    // Only the ball's observer is removed. The socket's must still be told, and still as the
    // second, since the ball is the one that disconnects.
    ball->SetObserver(nullptr);
    ball->Disconnect(*socket, {});
    EXPECT_EQ(heard, "socket disconnected second, free and free; ");
}

TEST(ConnectionField, KeepsTheNearestPickOfEachKey) {
    const auto ball = CreateBallConnectionField(Matrix3D(), 3), same = CreateBallConnectionField(Matrix3D(), 3);
    const auto other = CreateBallConnectionField(Matrix3D(), 5);
    Field::PickerAccumulator picks;
    // The fields are 3, 2, 2, 2 and 4 away from the origin. `ball` and `same` are of one subtype
    // and share a key, so the five calls leave two picks. `ball` displaces the pick at 3, and the
    // later one at an equal 2 doesn't displace `ball`.
    same->AccumulatePicks(At(3, 0, 0), {}, 9, picks);
    ball->AccumulatePicks(At(0, 2, 0), {}, 9, picks);
    same->AccumulatePicks(At(2, 0, 0), {}, 9, picks);
    other->AccumulatePicks(At(0, 0, 2), {}, 9, picks);
    other->AccumulatePicks(At(4, 0, 0), {}, 9, picks);
    EXPECT_EQ(picks.features[Field::Ball].Size(), 2u);
    EXPECT_EQ(picks.GetNearest()->field, ball.Get()) << "the first of equal ones";
}

TEST(RoundToMultiple, RoundsHalvesAwayFromZero) {
    const struct {
        float value, step, multiple;
    } cases[] = {
        {0.04f, 0.08f, 0.08f}, {0.0399f, 0.08f, 0},     {-0.04f, 0.08f, -0.08f},
        {0.12f, 0.08f, 0.16f}, {-0.12f, 0.08f, -0.16f}, {0.3f, 0, 0.3f},
    };
    // For example, 0.12 is 1.5 steps of 0.08 and goes to 2 steps, 0.16. A step of 0 leaves the
    // value as it is.
    for (const auto& c : cases)
        EXPECT_FLOAT_EQ(RoundToMultiple(c.value, c.step), c.multiple) << c.value;
    // Here halves go up, not away from zero: -0.5 gives 0 and 0.5 gives 1.
    EXPECT_EQ(RoundToNearest(-0.5f), 0);
    EXPECT_EQ(RoundToNearest(0.5f), 1);
    // The largest float below a half. Adding 0.5 to it in float gives exactly 1, so rounding down
    // that sum would be wrong.
    EXPECT_EQ(RoundToNearest(0.49999997f), 0);
}
}
