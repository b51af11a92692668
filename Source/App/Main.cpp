#include "App/Shell/ShellApplication.h"
#include "Foundation/ErrorRoot.h"
#include "Foundation/TextConversion.h"
#include "Foundation/Thread.h"
#include "Foundation/TraceHook.h"
#include "Platform/Desktop.h"
#include "Platform/SingleInstance.h"
#include "Storage/RootDirectory.h"
#include "Storage/StandardDirectories.h"
#include <clocale>
#include <cstdlib>
#include <new>

using namespace PLOQ;

// Given back when memory runs out, so that what is open can still be closed in order.
static void* emergencyBlock = std::malloc(4096);

static void ReleaseEmergencyBlock() {
    if (!emergencyBlock)
        throw std::bad_alloc();
    std::free(emergencyBlock);
    emergencyBlock = nullptr;
}

// "-TraceName" and the name behind it: needed before there are preferences.
static void NameTrace(const BasicArray<String>& arguments) {
    for (unsigned i = 1; i + 1 < arguments.Size(); ++i)
        if (arguments[i] == "-TraceName")
            TraceHook::Instance().SetTraceName(arguments[i + 1]);
}

// The file that the user names; empty when there is none.
static Path FindDocument(const BasicArray<String>& arguments) {
    if (arguments.Size() < 2)
        return {};
    const Path document = OpenNativePath(arguments[1]);
    // Where not even its folder exists, the user must still read its name.
    return document.IsEmpty() ? Path(NativeToStoragePath(arguments[1]), RootDirectory::Get()) : document;
}

static bool Run(BasicArray<String>& arguments) {
    ShellApplication application(arguments);
    SingleInstance instance;
    const Path document = FindDocument(arguments);
    if (!instance.IsFirst())
        return application.HandOver(instance, document);
    if (!application.Start(document))
        return false;
    instance.DeliverTo(application.GetWindow());
    const bool isDone = application.Run();
    instance.StandDown();
    if (!isDone)
        application.EndAtOnce();
    return true;
}

int main(int count, char** values) {
    std::setlocale(LC_NUMERIC, "C");
    std::set_new_handler(ReleaseEmergencyBlock);
    BasicArray<String> arguments;
    for (int i = 0; i < count; ++i)
        arguments.PushBack(FromUTF8(values[i]));
    NameTrace(arguments);

    Thread mainThread;
    mainThread.Adopt();
    InstallTraceErrorHandler();
    TraceHook::Instance().SetFlag(TraceHook::ToFile);
    const bool isDone = RegisterStorageFactories() && Run(arguments);
    mainThread.Abandon();
    Desktop::Disconnect();
    return isDone ? 0 : 1;
}
