// What every method writes into the diagnostics log: a line when it is entered, one when it returns, messages
// and failed checks in between. While the component's channel is off, each of these costs one test, and
// neither arguments nor conditions are evaluated.
//
// Once in a source file, or as a static member of a class template:
//
//     constexpr LogChannel traceChannel = LogChannel::Thumbnails;
//
// A method names itself without the C of its class (constructors with it) and hands its results through:
//
//     HRESULT CTvc::Int_Attach(IUnknown* document) {
//         TRACE_SCOPE("Tvc.Int_Attach", "LPUNKNOWN = 0x%x", document);
//         TRACE_CHECK(document != nullptr);
//         …
//         TRACE_MESSAGE(Error, "Tvc.Int_Attach: failed! HRESULT = ", result);
//         return trace.LogReturn(result);
//     }
//
// A failed check is only reported; the method goes on. Destructors open no scope; they end with
//
//     TRACE_MESSAGE(Info, "CTvc.~CTvc Return ", 0);
#pragma once

#include "platform/core/Text.h"
#include "toolkit/diagnostics/Log.h"

// By component, not by control: a shared class keeps the channel of its own source file, whoever uses it.
enum class LogChannel {
    Common = 0, // folder browser, proof bar, Unicode edit field
    Module = 66,
    Thumbnails = 67, // also page transfer and drop target
    Editor = 68,     // also the print and wait dialogs
    ImageViewer = 69,
    Workflow = 70,
    WorkflowViewer = 71, // also the colour list
    DocumentManager = 72,
    Scanner = 73,
    Converter = 74,
    CharacterSet = 75,
    DocumentView = 76,
    FontMapper = 77,
    WorkflowBar = 78,
};

// For shared code that writes its lines in the name of its user: {"ThumbnailView", LogChannel::Thumbnails}.
struct CLogName {
    const char* name;
    LogChannel channel;
};

namespace trace {

// Values are passed by copy: a reference would force them into memory even while the log is off.
template <class... Values>
[[gnu::cold, gnu::noinline]] void WriteEntry(ILogModule* stream, LPCSTR name, LPCSTR file, int line,
                                             LPCSTR format, Values... values) {
    CString arguments;
    arguments.Format(CString(format), values...);
    stream->TraceEntry("[%i]-> %s( ", 0, name, arguments, " );", logTraceLevel, file, line);
}
void WriteExit(ILogModule* stream, LPCSTR name, LPCSTR file, int line, uint32_t result);

template <class T>
void Insert(ILogModule& stream, const T& value) {
    if constexpr (std::is_enum_v<T>)
        stream << int32_t(value);
    else if constexpr (std::is_integral_v<T> && !std::is_same_v<T, bool>)
        stream << std::conditional_t<std::is_signed_v<T>, int32_t, uint32_t>(value);
    else if constexpr (std::is_class_v<T>)
        stream << static_cast<LPCWSTR>(value);
    else
        stream << value;
}
template <class... Values>
[[gnu::cold, gnu::noinline]] void WriteMessage(ILogModule* stream, LPCSTR file, int line, LogToken level,
                                               Values... values) {
    *stream << LogToken::Begin << LogToken::Location << file << line << level;
    (Insert(*stream, values), ...);
    *stream << LogToken::End;
}
void WriteFailedCheck(ILogModule* stream, LPCSTR file, int line, LPCSTR condition);

} // namespace trace

struct CTraceScope {
    ILogModule* m_pStream; // null: this call writes no lines
    LPCSTR m_szName;
    LPCSTR m_szFile;
    int m_nLine;

    template <class... Values>
    void LogEnter(LPCSTR format, Values... values) const {
        trace::WriteEntry(m_pStream, m_szName, m_szFile, m_nLine, format, values...);
    }
    // Wraps the value of every return statement and returns it unchanged.
    template <class T>
    T LogReturn(T result, int line = __builtin_LINE()) const {
        if (m_pStream) [[unlikely]] {
            if constexpr (std::is_pointer_v<T>)
                trace::WriteExit(m_pStream, m_szName, m_szFile, line,
                                 uint32_t(reinterpret_cast<uintptr_t>(result)));
            else
                trace::WriteExit(m_pStream, m_szName, m_szFile, line, uint32_t(result));
        }
        return result;
    }
};

#define TRACE_FILE ".\\" __FILE_NAME__

#define TRACE_SCOPE(name, ...)                                                                               \
    const CTraceScope trace{g_RecLogModules[int(traceChannel)], name, TRACE_FILE, __LINE__};                 \
    if (trace.m_pStream) [[unlikely]]                                                                        \
    trace.LogEnter("" __VA_ARGS__)

// `level` is Error, Info or Detail, followed by the texts and numbers of the line.
#define TRACE_MESSAGE(level, ...)                                                                            \
    do {                                                                                                     \
        if (ILogModule* const logStream_ = g_RecLogModules[int(traceChannel)]) [[unlikely]]                  \
            ::trace::WriteMessage(logStream_, TRACE_FILE, __LINE__, LogToken::level, __VA_ARGS__);           \
    } while (false)

#define TRACE_CHECK(condition) TRACE_CHECK_AS(#condition, condition)

// For a condition that the log words in its own way. It is evaluated only while the log is on.
#define TRACE_CHECK_AS(text, condition)                                                                      \
    do {                                                                                                     \
        if (ILogModule* const logStream_ = g_RecLogModules[int(traceChannel)]; logStream_ && !(condition))   \
            [[unlikely]]                                                                                     \
            ::trace::WriteFailedCheck(logStream_, TRACE_FILE, __LINE__, text);                               \
    } while (false)
