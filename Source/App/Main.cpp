#include "App/Shell/QMZApplication.h"
#include "Foundation/ErrorRoot.h"
#include "Foundation/TextConversion.h"
#include "Foundation/Thread.h"
#include "Foundation/TraceHook.h"
#include "Platform/System/Platform.h"
#include "Platform/Window/SingleInstance.h"
#include "Storage/RootDirectory.h"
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

static Path FindDocument(const BasicArray<String>& arguments) {
    if (arguments.Size() > 1)
        return Path(Platform::NativeToStoragePath(arguments[1]), RootDirectory::Get().Get());
    return Path("Models/House.qbf", Platform::Get().GetStandardDirectory(StandardDirectoryKind::Resource, true).Get());
}

static bool Run(BasicArray<String>& arguments) {
    QMZApplication application(arguments);
    SingleInstance instance;
    if (!instance.IsFirst())
        return instance.SendFile(arguments.Size() > 1 ? arguments[1] : String());
    if (!application.Start())
        return false;
    application.OpenDocument(FindDocument(arguments));
    instance.DeliverTo(&application.GetWindow());
    const bool isDone = application.Run();
    instance.DeliverTo(nullptr);
    return isDone;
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
    return isDone ? 0 : 1;
}
