/*
 * Checks that a factory asks its registered specific factories in a fixed order until one of them
 * makes an object, and that it refuses registrations that clash. Each FolderFactory adds its
 * extension to the args it is handed, so the string returned by the fixture's Create shows both
 * who was asked and who delivered. The types given to Register act as keys, and the objects made
 * are Folders whatever the key. The last test covers the lock that a specific factory shares with
 * its owner.
 */
#include "Foundation/ObjectFactory.h"
#include <gtest/gtest.h>

using namespace PLOQ;

namespace {
struct Folder : Object {
    explicit Folder(std::string newMaker) : maker(std::move(newMaker)) {}
    std::string maker;
};
// Their plain names have another order than the compiler's own, which begin with the length.
struct QarFolder {};
struct ZipDir {};
struct Lonely {};

struct Args : ObjectFactoryArgs {
    std::string extension;
    std::string asked;
};

class FolderFactory : public SpecificObjectFactory {
public:
    explicit FolderFactory(std::string newExtension) : extension(std::move(newExtension)) {}
    Object* Create(ObjectFactoryArgs& args) override {
        // A cast to a reference throws std::bad_cast for args of another type, so there is no null
        // to check.
        Args& wanted = dynamic_cast<Args&>(args);
        // Noted before the decision, so that a factory which declines leaves its trace as well.
        wanted.asked += extension + " ";
        return wanted.extension == extension ? new Folder(extension) : nullptr;
    }
    bool OnRegister() override { return extension != "refusing"; }

private:
    std::string extension;
};

class Factory : public testing::Test {
protected:
    std::string Create(const std::type_info& type, const char* extension) {
        Args args;
        args.extension = extension;
        // Holds the object until the return value has been built from its maker.
        const RefPointer<Object> object(factory.Create(type, args));
        const Folder* folder = ObjectCast<Folder>(object.Get());
        return args.asked + "-> " + (folder ? folder->maker : "nothing");
    }
    ObjectFactory factory;
};
}

TEST_F(Factory, AsksInTheOrderOfClassNames) {
    // Zip is registered first, yet qar is asked first, because QarFolder sorts before ZipDir. By
    // the compiler's names the lengths 9 and 6 would decide, and ZipDir would win.
    EXPECT_TRUE(factory.Register(typeid(ZipDir), typeid(Folder), new FolderFactory("zip")));
    EXPECT_TRUE(factory.Register(typeid(QarFolder), typeid(Folder), new FolderFactory("qar")));
    EXPECT_TRUE(factory.Register(typeid(Lonely), new FolderFactory("lonely")));
    const struct {
        const std::type_info& type;
        const char *extension, *expected;
    } cases[] = {
        {typeid(Folder), "zip", "qar zip -> zip"},        {typeid(Folder), "qar", "qar -> qar"},
        {typeid(Folder), "lonely", "qar zip -> nothing"}, {typeid(QarFolder), "zip", "qar -> nothing"},
        {typeid(Lonely), "lonely", "lonely -> lonely"},   {typeid(Args), "zip", "-> nothing"},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Create(c.type, c.extension), c.expected);
}

TEST_F(Factory, RefusesWhatIsTaken) {
    EXPECT_TRUE(factory.Register(typeid(ZipDir), typeid(Folder), new FolderFactory("zip")));
    EXPECT_TRUE(factory.Register(typeid(Lonely), new FolderFactory("lonely")));
    EXPECT_FALSE(factory.Register(typeid(ZipDir), new FolderFactory("second")));
    // Folder is taken although it has only served as a base so far.
    EXPECT_FALSE(factory.Register(typeid(Folder), new FolderFactory("second")));
    EXPECT_FALSE(factory.Register(typeid(Lonely), typeid(Folder), new FolderFactory("second")));
    // The reverse case: Lonely has a factory of its own and so cannot become a base.
    EXPECT_FALSE(factory.Register(typeid(QarFolder), typeid(Lonely), new FolderFactory("second")));
    const RefPointer<FolderFactory> refusing(new FolderFactory("refusing"));
    EXPECT_FALSE(factory.Register(typeid(QarFolder), refusing));
    EXPECT_EQ(refusing->GetLock(), nullptr);
    EXPECT_EQ(Create(typeid(ZipDir), "zip"), "zip -> zip");
    // The empty trace shows that the refused factory is not even asked.
    EXPECT_EQ(Create(typeid(QarFolder), "refusing"), "-> nothing");
}

TEST(SharedLock, OutlivesItsFactoryWhileSomeoneIsInside) {
    RefPointer<ObjectFactory> factory(new ObjectFactory);
    RefPointer<FolderFactory> specific(new FolderFactory("zip"));
    factory->Register(typeid(ZipDir), specific);
    // Still inside when both pointers are cleared, and leaves at the end of the test, when the
    // lock must still exist.
    const SharedLockScope inside(*specific->GetLock());
    factory = nullptr;
    specific = nullptr;
}
