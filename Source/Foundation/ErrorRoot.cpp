/*
 * Gathers reported errors under a root and offers them to the handlers in list order. Report adds
 * the error, and the outermost report walks through all that are still there and then destroys the
 * handled ones. The trace handler is the last resort: it logs an error with its children and marks
 * it as handled, both in normal use and when an ErrorRoot ends.
 */
#include "Foundation/ErrorRoot.h"
#include "Foundation/Thread.h"
#include "Foundation/TraceHook.h"
#include <iterator>

namespace PLOQ {
static const char* NameOf(ErrorSeverity severity) {
    switch (severity) {
    case ErrorSeverity::Warning: return "errSeverityWarning";
    case ErrorSeverity::Error: return "errSeverityError";
    case ErrorSeverity::Other: return "errSeverityOther";
    }
    return "";
}

static void AppendType(String& text, ErrorType type) {
    static constexpr const char* names[] = {"errTypeGeneric",   "errTypeSystem",     "errTypeEngine", "errTypeHandle",
                                            "errTypeInterface", "errTypeHook",       "errTypeRVK",    "errTypeInternal",
                                            "errTypeExternal",  "errTypeApplication"};
    // The number is the index into the names, so their order must follow ErrorType from Generic,
    // 0, to Application, 9. A number without a name is written in digits.
    const unsigned number = static_cast<unsigned>(type);
    if (type == ErrorType::Other)
        text += "errTypeOther";
    else if (number < std::size(names))
        text += names[number];
    else
        text.AppendUInt(number);
}

// As characters, when all four are there.
static void AppendFacility(String& text, std::uint32_t facility) {
    // Highest byte first: 0x41424344 gives 'ABCD', while 5 has zero bytes and is written as a
    // number.
    const char characters[] = {static_cast<char>(facility >> 24), static_cast<char>(facility >> 16),
                               static_cast<char>(facility >> 8), static_cast<char>(facility)};
    if (std::find(std::begin(characters), std::end(characters), 0) != std::end(characters)) {
        text.AppendUInt(facility);
        return;
    }
    text += "'";
    text.AppendAscii(characters, 4);
    text += "'";
}

void TraceErrorHandler::Handle(ReportedError& error) {
    TraceLine("-------------------Begin----------------------");
    Visit(error);
    TraceLine("--------------------End----------------------");
}

void TraceErrorHandler::Visit(ReportedError& error) {
    const ErrorCode code = error.GetCode();
    String line(depth, u'+');
    line += " ThreadID: ";
    line.AppendUInt(Thread::GetCurrentId());
    // The type's byte is a part of this number.
    line += " Fac: ";
    // Forty bits: type System, 1, with facility 2 gives 4294967298.
    line.AppendUInt64(code >> 16 & 0xFFFFFFFFFF);
    line += " Value: ";
    line.AppendUInt(GetValue(code));
    line += " Severity: ";
    line += NameOf(GetSeverity(code));
    line += " Type: ";
    AppendType(line, GetType(code));
    line += " Ident: ";
    AppendFacility(line, GetFacility(code));
    line += " Handled: ";
    line += error.IsHandled() ? "true" : "false";
    line += " Description: ";
    line += error.GetDescription();
    TraceLine(line);

    // Each level down adds a plus sign to the front of its lines; the count is back at its old
    // value afterwards.
    ++depth;
    error.VisitChildren(*this);
    --depth;
    error.SetHandled();
}

ErrorRoot::~ErrorRoot() {
    // Handlers need not live this long, so they are dropped before the last walk and only the
    // trace handler, a member, is called.
    handlers.Clear();
    InstallTraceHandler();
    root.VisitChildren(*this);
}

void ErrorRoot::InstallTraceHandler() {
    // Moved rather than erased, since a handler may be what calls this.
    const auto place = std::find(handlers.begin(), handlers.end(), &traceHandler);
    // The handler is listed once at most; a further call puts it behind those added since.
    if (place == handlers.end())
        handlers.push_back(&traceHandler);
    else
        handlers.splice(handlers.end(), handlers, place);
}

void ErrorRoot::Report(ErrorCode code, const String& description) {
    ErrorTree* error = new ErrorTree(code, description);
    root.AddChild(error);
    // A handler may show a dialog in which the next error is reported. The outer report still walks through the errors
    // then, so the inner one offers only its own and destroys none.
    ++runningReports;
    if (runningReports == 1)
        root.VisitChildren(*this);
    else
        Visit(*error);
    // Visit catches what a handler throws, so such an exception cannot skip this and leave the
    // count too high.
    --runningReports;
    if (runningReports == 0)
        root.DestroyHandledChildren();
}

void ErrorRoot::Visit(ReportedError& error) {
    for (ErrorHandler* handler : handlers) {
        // Caught for each handler by itself, so the ones behind it still see the error. They see
        // it even if an earlier one has handled it.
        try {
            handler->Handle(error);
        } catch (...) {
            TraceLine("Caught exception of an error handler: " + DescribeException());
        }
    }
}

ErrorRoot& GetErrorRoot() {
    return Thread::GetRequired().errors;
}

void AddErrorHandler(ErrorHandler* handler) {
    GetErrorRoot().AddHandler(handler);
}

void InstallTraceErrorHandler() {
    GetErrorRoot().InstallTraceHandler();
}

void ReportError(ErrorCode code, const String& description) {
    // Without a Thread, a temporary ErrorRoot takes the error. It has no handlers, so its
    // destructor writes the error to the log at the end of the statement.
    if (Thread::Current())
        GetErrorRoot().Report(code, description);
    else
        ErrorRoot().Report(code, description);
}
}
