/*
 * Lets an exception escape from an edit in a running program and checks that the model can still
 * be saved before the process ends with code 1. The program runs in the child process of a death
 * test, and the parent only looks for the file it leaves.
 */
#include "App/Shell/UserInterface.h"
#include "Editing/BrickConnectSceneControl.h"
#include "Foundation/Command.h"
#include "Model/Scene.h"
#include "Platform/Application.h"
#include "Platform/Dialogs.h"
#include "Scripting/BindableLuaObject.h"
#include "Support/Shell/Person.h"
#include <filesystem>
#include <gtest/gtest.h>

using namespace PLOQ;

// A scene tells of an edit in a destructor, where an exception ends the process at once.
TEST(Rescue, TheModelCanBeSavedWhenAnEditBreaksOff) {
    struct Thrower : SceneObserver {
        void OnContentChanged() override { throw std::runtime_error("broken off"); }
    };
    // Both processes know it, and the one that breaks off leaves everything in it.
    const std::filesystem::path folder = BUILD_FOLDER "/Tests/Rescue", file = folder / "Rescued.qbf";
    // In the "threadsafe" style the child runs the test from its beginning, so both processes pass
    // here, before anything is rescued.
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    const auto loseAnException = [&] {
        setenv("TMPDIR", folder.c_str(), true);
        Dialogs::SetAnswerer([&](const DialogRequest&) { return DialogReply{.nativePath = file.c_str()}; });
        const RefPointer<Thrower> thrower(new Thrower);
        Person::Use([&](Person& person) {
            person.WaitFor(
                [&] { return !person.GetFace().GetSceneControl().IsSceneEmpty() && Application::Get()->CanAskUser(); });
            person.Look([&] {
                const auto run = [&](const char* name) { ObjectOf<Command>(person.Lookup(name))->Do(); };
                run("QMZ.commands.editMode.selectAll");
                // The observer is attached after the selection and right before the deletion, so
                // that it is the deletion that breaks off.
                thrower->SetSubject(&person.GetFace().GetSceneControl().GetScene());
                run("QMZ.commands.editMode.delete");
            });
        });
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    EXPECT_EXIT(loseAnException(), testing::ExitedWithCode(1), "Lost exception: broken off");
    EXPECT_TRUE(std::filesystem::exists(file));
    std::filesystem::remove_all(folder);
}
