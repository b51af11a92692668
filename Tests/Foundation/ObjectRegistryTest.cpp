/*
 * Checks a registry that makes an object on the first request for its key, hands out the same one
 * afterwards and lets go of it in ReleaseAll. The registry is a single shared instance, so the
 * fixture resets the static state of Service before each test and empties the registry after it.
 * Service logs to a static string, which can still be read when the objects are gone.
 */
#include "Foundation/ObjectRegistry.h"
#include "Foundation/Thread.h"
#include <functional>
#include <gtest/gtest.h>

using namespace PLOQ;

namespace {
constexpr unsigned Key = FourCharacterCode("TEST"), Earlier = FourCharacterCode("AAAA");

class Service : public Object, public ObjectRegistryObserver {
public:
    Service() { ++made; }
    ~Service() override { log += "gone "; }
    bool OnRegister(ObjectRegistry*, unsigned) override { return !refuses; }
    void OnUnregister(ObjectRegistry*, unsigned key) override { log += key == Key ? "TEST " : "AAAA "; }

    static inline int made;
    static inline bool refuses;
    static inline std::string log;
};
class OtherService : public Object {};

class Registry : public testing::Test {
protected:
    Registry() {
        Service::made = 0;
        Service::refuses = false;
        Service::log.clear();
    }
    ~Registry() override { registry.ReleaseAll(); }
    ObjectRegistry& registry = ObjectRegistry::Instance();
};
}

TEST_F(Registry, MakesEachObjectOnce) {
    EXPECT_FALSE(registry.Find(Key));
    const RefPointer<Service> service = GetRegistered<Service>(Key);
    ASSERT_TRUE(service);
    EXPECT_EQ(GetRegistered<Service>(Key), service);
    EXPECT_EQ(Service::made, 1);
    // The key holds a Service, so a request for another type gives null and replaces nothing.
    EXPECT_FALSE(GetRegistered<OtherService>(Key));
    EXPECT_FALSE(registry.Register(Key, new OtherService));
}

TEST_F(Registry, AnObjectMayRefuse) {
    Service::refuses = true;
    EXPECT_FALSE(GetRegistered<Service>(Key));
    // There is no "TEST " in front: an object that refused is not told of an unregistration.
    EXPECT_EQ(Service::log, "gone ");
    EXPECT_FALSE(registry.Find(Key));
}

TEST_F(Registry, LetsGoInTheOrderOfKeys) {
    GetRegistered<Service>(Key);
    GetRegistered<Service>(Earlier);
    registry.ReleaseAll();
    // The later registration goes first, and each object is told and destroyed before the next key
    // has its turn.
    EXPECT_EQ(Service::log, "AAAA gone TEST gone ");
}

// At the program's end an object waits for its thread, which still asks for others.
TEST_F(Registry, MayBeAskedWhileAnObjectEnds) {
    class WithThread : public Object {
        class Asking : public Thread {
            bool Run() override {
                while (!IsStopping())
                    ObjectRegistry::Instance().Find(Earlier);
                return ObjectRegistry::Instance().Find(Earlier) == nullptr;
            }
        } thread;

    public:
        WithThread() { thread.Start(); }
        // Waits for Run, which keeps calling Find. If ReleaseAll held a lock that Find needs
        // during this destructor, neither side could go on.
        ~WithThread() override { thread.Stop(); }
    };
    GetRegistered<WithThread>(Key);
    registry.ReleaseAll();
    EXPECT_FALSE(registry.Find(Key));
}
