#pragma once
#include "Platform/Application.h"
#include <functional>

namespace PLOQ {
// The application object of this test program. There is only one, since its end takes every service of the process
// along; it ends after the last test. It keeps the user's files in a folder of its own.
class TestApplication : public Application {
public:
    static TestApplication& Get();
    // For a process that ends before its tests do.
    static void End();

    bool CanQuit() override { return canQuit; }
    bool OpenDocument(const Path& path) override {
        opened = path.GetText();
        return true;
    }

    bool canQuit = true;
    // The name of the document that was opened last.
    String opened;

private:
    TestApplication();
};

// Does something at each update of the updater that it is given to.
class OnUpdate : public UpdateObserver {
public:
    OnUpdate(Updater* updater, std::function<void()> task) : work(std::move(task)) { SetSubject(updater); }
    void Update() override { work(); }

private:
    std::function<void()> work;
};
}
