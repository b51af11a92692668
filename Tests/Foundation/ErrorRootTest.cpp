/*
 * Drives error reporting from both ends: errors go in through a root or through ReportError, and a
 * listener's log or the captured trace shows what came out. An error stays pending with the root
 * until it is marked as handled, so repeated values in the log show what was still open. Further
 * tests check when a thread's errors reach the trace, when a group counts as handled, and casts
 * between reference-counted objects.
 */
#include "Foundation/ErrorRoot.h"
#include "Foundation/ObjectCast.h"
#include "Foundation/Thread.h"
#include "Support/IsNear.h"
#include "Support/TraceListener.h"
#include <functional>

using namespace PLOQ;

namespace {
// Notes the values of the errors that it is offered.
class Listener : public ErrorHandler {
public:
    void Handle(ReportedError& error) override {
        // Noted before onHandle runs, so errors that the callback reports itself appear after the
        // one that caused them.
        heard += std::to_string(GetValue(error.GetCode())) + " ";
        if (onHandle)
            onHandle(error);
    }
    std::string heard;
    std::function<void(ReportedError&)> onHandle;
};

ErrorCode Code(std::uint16_t value) {
    return MakeErrorCode(ErrorSeverity::Error, FourCharacterCode("STOR"), ErrorType::System, value);
}
}

TEST(ErrorRoot, OffersErrorsUntilTheyAreHandled) {
    const TraceListener quiet;
    ErrorRoot root;
    // With no handler the error isn't lost: it waits and is offered after error 2, the newest
    // coming first.
    root.Report(Code(1), "nobody listens");
    Listener listener;
    root.AddHandler(&listener);
    root.Report(Code(2), "");
    listener.onHandle = [](ReportedError& error) {
        if (GetValue(error.GetCode()) != 1)
            error.SetHandled();
    };
    root.Report(Code(3), "");
    root.Report(Code(4), "");
    // Report 2 brings 2 and the waiting 1. Report 3 brings 3, 2 and 1, of which 3 and 2 are now
    // handled, so report 4 brings just 4 and 1.
    EXPECT_EQ(listener.heard, "2 1 3 2 1 4 1 ");
}

TEST(ErrorRoot, WritesErrorsToTheTrace) {
    const std::string threadId = std::to_string(Thread::GetCurrentId());
    // Fac holds the type above the lower 32 bits and the identifier in them: 7 * 4294967296 + 4712
    // = 30064775784.
    const struct {
        const char* name;
        ErrorCode code;
        std::string line;
    } cases[] = {
        {"characters", Code(5),
         " Fac: 5693001554 Value: 5 Severity: errSeverityError Type: errTypeSystem Ident: 'STOR'"},
        {"a plain number", MakeErrorCode(ErrorSeverity::Warning, 4712, ErrorType::Internal, 1),
         " Fac: 30064775784 Value: 1 Severity: errSeverityWarning Type: errTypeInternal Ident: 4712"},
        {"outside the tables", MakeErrorCode(ErrorSeverity(2), 0, ErrorType(10), 65535),
         " Fac: 42949672960 Value: 65535 Severity:  Type: 10 Ident: 0"},
        {"nothing", 0, " Fac: 0 Value: 0 Severity: errSeverityWarning Type: errTypeGeneric Ident: 0"},
    };
    for (const auto& c : cases) {
        const TraceListener trace;
        ErrorRoot root;
        root.InstallTraceHandler();
        root.Report(c.code, "disk full");
        const std::string line = " ThreadID: " + threadId + c.line + " Handled: false Description: disk full\r\n";
        EXPECT_EQ(trace.Count(line.c_str()), 1u) << c.name << trace.GetText();
        EXPECT_EQ(trace.Count("-Begin-"), 1u);
        EXPECT_EQ(trace.Count("-End-"), 1u);
        // Once traced, the first error is no longer pending, so the next report must not write it
        // again.
        root.Report(c.code, "next");
        EXPECT_EQ(trace.Count("disk full"), 1u) << c.name;
    }
}

TEST(ErrorRoot, TheTraceComesLast) {
    const TraceListener quiet;
    ErrorRoot root;
    Listener listener;
    bool wasHandled = true;
    listener.onHandle = [&](ReportedError& error) { wasHandled = error.IsHandled(); };
    // The listener is added after the trace handler and still has to see the errors unhandled. The
    // trace settles them afterwards, so error 1 isn't offered again with error 2.
    root.InstallTraceHandler();
    root.AddHandler(&listener);
    root.InstallTraceHandler();
    root.Report(Code(1), "");
    root.Report(Code(2), "");
    EXPECT_FALSE(wasHandled);
    EXPECT_EQ(listener.heard, "1 2 ");
}

// A handler shows a dialog, and its loop reports the next error.
TEST(ErrorRoot, TakesErrorsWhileItReports) {
    const TraceListener quiet;
    ErrorRoot root;
    Listener listener;
    listener.onHandle = [&](ReportedError& error) {
        if (GetValue(error.GetCode()) == 1) {
            // Error 1 is still unhandled here. If the inner reports offered it again, this
            // callback would call itself without end.
            root.Report(Code(2), "");
            root.Report(Code(3), "");
            EXPECT_TRUE(error.PreviousExists());
        }
        error.SetHandled();
    };
    root.AddHandler(&listener);
    root.Report(Code(1), "");
    root.Report(Code(4), "");
    EXPECT_EQ(listener.heard, "1 2 3 4 ");
}

TEST(ErrorRoot, ErrorsOfWorkersReachTheTraceAtTheirEnd) {
    class Worker : public Thread {
        bool Run() override {
            ReportError(Code(1), "lost brick");
            return true;
        }
    };
    const TraceListener trace;
    {
        // The end of Run isn't enough: the errors reach the trace when the worker object goes, at
        // the end of this block.
        Worker worker;
        worker.Start();
        worker.WaitUntilFinished();
        EXPECT_EQ(trace.Count("lost brick"), 0u);
    }
    EXPECT_EQ(trace.Count("lost brick"), 1u);
    std::thread([] { ReportError(Code(1), "foreign thread"); }).join();
    EXPECT_EQ(trace.Count("foreign thread"), 1u);
}

TEST(ErrorTree, AGroupIsHandledWithItsChildren) {
    ErrorTree group;
    EXPECT_TRUE(group.IsHandled());
    auto* error = new ErrorTree(Code(1), "");
    group.AddChild(error);
    // The empty group counts as handled, so the error alone keeps the outer group open.
    group.AddChild(new ErrorTree);
    EXPECT_FALSE(group.IsHandled());
    EXPECT_EQ(group.GetFirstErrorChild(), error);
    EXPECT_EQ(error->GetParent(), &group);
    error->SetHandled();
    EXPECT_TRUE(group.IsHandled());
    group.DestroyHandledChildren();
    EXPECT_FALSE(group.HasErrorChildren());
}

TEST(ObjectCast, KnowsTheClass) {
    // Object is a virtual base, from which static_cast can't go down, so the cast has to ask for
    // the class at run time.
    class Brick : public virtual Object {};
    class Part : public virtual Object {};
    const RefPointer<Object> brick(new Brick);
    EXPECT_EQ(ObjectCast<Brick>(brick).Get(), brick.Get());
    EXPECT_FALSE(ObjectCast<Part>(brick));
    EXPECT_FALSE(ObjectCast<Part>(RefPointer<Object>()));
    // A reference can't be empty, so a failed cast throws here where the pointer form gives null.
    EXPECT_THROW(ObjectCast<Part>(*brick), CastException);
}
