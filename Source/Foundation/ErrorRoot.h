#pragma once
#include "Foundation/Containers.h"
#include "Foundation/ErrorTree.h"

namespace PLOQ {
// Hears of every error that is reported on the thread where it was added. Errors that nobody marks as handled are
// offered again with the next one.
class ErrorHandler {
public:
    virtual ~ErrorHandler() = default;
    virtual void Handle(ReportedError& error) = 0;
};

// Writes errors to the trace log and marks them as handled.
class TraceErrorHandler final : public ErrorHandler, private VisitFunction {
public:
    void Handle(ReportedError& error) override;

private:
    void Visit(ReportedError& error) override;

    int depth = 0;
};

// The errors of one thread and those who hear of them. Each Thread has one; mostly the functions below will do.
class ErrorRoot : private VisitFunction {
public:
    ErrorRoot() = default;
    ErrorRoot(const ErrorRoot&) = delete;
    ErrorRoot& operator=(const ErrorRoot&) = delete;
    // What nobody has handled goes to the trace log.
    ~ErrorRoot() override;

    // The handler stays the caller's and must outlive this thread's reports.
    void AddHandler(ErrorHandler* handler) { handlers.push_back(handler); }
    void InstallTraceHandler();
    void Report(ErrorCode code, const String& description);

private:
    void Visit(ReportedError& error) override;

    ErrorTree root;
    BasicList<ErrorHandler*> handlers;
    TraceErrorHandler traceHandler;
    int runningReports = 0;
};

// These mean the calling thread, which must have a Thread object.
ErrorRoot& GetErrorRoot();
void AddErrorHandler(ErrorHandler* handler);
// Writes errors to the trace log from now on, after all handlers that were added before have seen them.
void InstallTraceErrorHandler();
// Tells of a failure of the outside world: a file, the graphics card, the network. Never throws. On a thread without a
// Thread object the error goes straight to the trace log.
void ReportError(ErrorCode code, const String& description);
}
