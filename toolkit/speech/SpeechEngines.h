// The two embedded speech-recognition engines and their audio input. They are libraries in the kernel's home
// folder, whose functions are looked up by name. An int result is 0, or an error code. Parameters named
// `reserved` take constants whose meaning the engines do not publish.
#pragma once

#include "platform/core/Types.h"

#include <string>

// What is needed to look a function up, without its type, so that functions of different
// signatures fit into one array.
struct VqrEntryPoint {
    const char* name;
    // 0 stands for a plain name. Otherwise it is the size of all arguments, 4 bytes each in the
    // 32-bit libraries, and must agree with the signature.
    int argumentBytes = 0; // where the library decorates its names

    std::string exportName() const {
        // The form of a decorated stdcall name: "vqr_Initialize" with 8 bytes becomes
        // "_vqr_Initialize@8".
        return argumentBytes ? "_" + std::string(name) + "@" + std::to_string(argumentBytes) : name;
    }
};

// Adds only the signature, as a type, and no data. Copying one into a VqrEntryPoint therefore
// loses nothing needed for the lookup, while code that has the VqrFunction can derive the exact
// argument types.
template <class Signature>
struct VqrFunction : VqrEntryPoint {
    constexpr VqrFunction(const char* name, int argumentBytes = 0) : VqrEntryPoint{name, argumentBytes} {}
};

inline constexpr int VQR_ALREADY_STARTED = 201;
// Too large for a positive int, so both become negative, while VQR_ALREADY_STARTED is positive.
// The sign does not tell success; only 0 does.
inline constexpr int VQR_FAILED = int(0x80000000), VQR_OUT_OF_MEMORY = int(0x8000000A);

// The name takes 260 * 2 = 520 bytes and the rest 252, together 772.
struct VqrEngineRecord {
    WCHAR name[260];
    BYTE reserved[252];
};
// The engine fills arrays of these in the caller's memory. A different size would shift every
// record after the first, for example where a WCHAR has four bytes.
static_assert(sizeof(VqrEngineRecord) == 772);

namespace audioin {

inline constexpr LPCWSTR LIBRARY = u"audioin.dll";
inline constexpr int DEFAULT_DEVICE = -1;
// The values count up from 0 and come back from `vqr_audioinGetSamples` as a plain int, so the
// order must stay.
enum Status : int { NORMAL, TIMEOUT, HIGHWATERMARK, FIFOOVERRUN, FLUSHED, HWOVERRUN };
using Handle = DWORD;

// The handle comes back through the pointer; the result is only the error code.
inline constexpr VqrFunction<int(int device, Handle* audio)> vqr_audioinOpen{"vqr_audioinOpen"};
// No argument sizes here: this library's names are looked up undecorated.
inline constexpr VqrFunction<int(Handle audio)> vqr_audioinClose{"vqr_audioinClose"},
    vqr_audioinStart{"vqr_audioinStart"}, vqr_audioinStop{"vqr_audioinStop"};
// `count` brings the room and takes the number of samples read.
inline constexpr VqrFunction<int(Handle audio, DWORD* count, int16_t* samples, int* status)>
    vqr_audioinGetSamples{"vqr_audioinGetSamples"};
// Returns the text itself and needs no handle, so it can also explain a failed open.
inline constexpr VqrFunction<LPCWSTR(int code)> vqr_audioinErrorGetString{"vqr_audioinErrorGetString"};

// The same functions without their signatures, for code that goes through them by name. A function
// added above is not in the table by itself.
inline constexpr VqrEntryPoint entryPoints[] = {vqr_audioinOpen,       vqr_audioinClose,
                                                vqr_audioinStart,      vqr_audioinStop,
                                                vqr_audioinGetSamples, vqr_audioinErrorGetString};

} // namespace audioin

// A function that fills a buffer only reports the size, or the count, when the buffer is null.
namespace merlow {

inline constexpr LPCWSTR LIBRARY = u"vqrp01.dll", ENGINE_NAME = u"MERLOW";
using Handle = DWORD;

// Filled by `vqr_asrSysGetEngineInfoW`. The same two values, in this order, are arguments of
// `vqr_asrRecOpenW`.
struct EngineInfo {
    DWORD samplesPerSecond, bitsPerSample;
};
// Passed as an array, with the number of elements beside it.
struct Parameter {
    int id, value;
};
// `context` comes back unchanged as the second argument of `result`, which is how a plain function
// finds its object.
struct Callbacks {
    void* context;
    int version;
    int (*result)(Handle result, void* context); // called inside vqr_asrRecAcquisit
    void* more;
};

// Two arguments, hence 8. The sizes below follow the same rule and must change with the signature,
// or the lookup asks for a name that does not exist.
inline constexpr VqrFunction<int(void* parameters, Handle* engine)> vqr_Initialize{"vqr_Initialize", 8};
// The handle is the fourth argument here, after three reserved pointers.
inline constexpr VqrFunction<int(void* reserved1, void* reserved2, void* reserved3, Handle* engine)>
    vqr_InitializeEx{"vqr_InitializeEx", 16};
inline constexpr VqrFunction<LPCWSTR(int code)> vqr_ErrorGetStringW{"vqr_ErrorGetStringW", 4};
// `count` is in records, not bytes: it brings the room and takes the number that exists.
inline constexpr VqrFunction<int(Handle engine, int reserved, VqrEngineRecord* records, DWORD* count)>
    vqr_GetEngineListW{"vqr_GetEngineListW", 16};
// Takes a whole record, such as `vqr_GetEngineListW` delivers, not just the engine's name.
inline constexpr VqrFunction<int(Handle engine, const VqrEngineRecord* record, EngineInfo* info)>
    vqr_asrSysGetEngineInfoW{"vqr_asrSysGetEngineInfoW", 12};

// The language is a text of its own beside the name; both are LPCWSTR, so the compiler does not
// notice an exchange.
inline constexpr VqrFunction<int(Handle engine, LPCWSTR name, LPCWSTR language, Handle* compiler)>
    vqr_asrCplOpenW{"vqr_asrCplOpenW", 16};
// The source is read from a file. If it fails, the next function asks the same compiler for the
// reasons.
inline constexpr VqrFunction<int(Handle compiler, LPCWSTR path, Handle* grammar)> vqr_asrCplCompileFromFileW{
    "vqr_asrCplCompileFromFileW", 12};
// Here the room is in bytes, unlike the length in `vqr_asrResGetStringW`, which is in characters.
// `count` takes the number of errors.
inline constexpr VqrFunction<int(Handle compiler, DWORD* bytes, WCHAR* errors, DWORD* count)>
    vqr_asrCplGetLastCompilationErrorsW{"vqr_asrCplGetLastCompilationErrorsW", 16};
// Writes a compiled grammar to a file that `vqr_asrCtxOpenFromGrammarFilesW` can open later
// without a compiler.
inline constexpr VqrFunction<int(Handle grammar, LPCWSTR path)> vqr_asrGrmSaveToFileW{"vqr_asrGrmSaveToFileW",
                                                                                      8};
// `count` is the number of paths and stands between two reserved values of the same type, so a
// wrong order compiles without a warning.
inline constexpr VqrFunction<int(Handle engine, const LPCWSTR* paths, int reserved1, int count, int reserved2,
                                 Handle* context)>
    vqr_asrCtxOpenFromGrammarFilesW{"vqr_asrCtxOpenFromGrammarFilesW", 24};
// Laid out like the function above, with handles of grammars that are already open in place of
// paths.
inline constexpr VqrFunction<int(Handle engine, const Handle* grammars, int reserved1, int count,
                                 int reserved2, Handle* context)>
    vqr_asrCtxOpenFromGrammarHandles{"vqr_asrCtxOpenFromGrammarHandles", 24};
// `size` is passed by value, so a name that was cut is not reported.
inline constexpr VqrFunction<int(Handle context, WCHAR* name, int size)> vqr_asrCtxGetEngineNameW{
    "vqr_asrCtxGetEngineNameW", 12};

// Six arguments would make 24; this has five, 20 bytes, with the handle last.
inline constexpr VqrFunction<int(Handle engine, LPCWSTR name, DWORD rate, DWORD bits, Handle* recogniser)>
    vqr_asrRecOpenW{"vqr_asrRecOpenW", 20};
// Recogniser first, then context. Both are DWORD, so exchanged handles compile and show up only at
// run time.
inline constexpr VqrFunction<int(Handle recogniser, Handle context, int reserved)> vqr_asrRecLoadContext{
    "vqr_asrRecLoadContext", 12};
// Setting and getting share one signature; the array is not const in either.
inline constexpr VqrFunction<int(Handle recogniser, Parameter*parameters, DWORD count)>
    vqr_asrRecSetParamList{"vqr_asrRecSetParamList", 12},
    vqr_asrRecGetParamList{"vqr_asrRecGetParamList", 12};
// With `recording` the engine also writes what it hears to that file.
inline constexpr VqrFunction<int(Handle recogniser, int reserved1, int reserved2, LPCWSTR recording,
                                 int reserved3)>
    vqr_asrRecAcqOpenW{"vqr_asrRecAcqOpenW", 20};
// Must come before `vqr_asrRecAcquisit`, which delivers the result through these callbacks.
inline constexpr VqrFunction<int(Handle recogniser, const Callbacks* callbacks)> vqr_asrRecStart{
    "vqr_asrRecStart", 8};
// Without samples the engine listens by itself, for `bytes` milliseconds.
inline constexpr VqrFunction<int(Handle recogniser, const int16_t* samples, DWORD bytes, BOOL* finished)>
    vqr_asrRecAcquisit{"vqr_asrRecAcquisit", 16};
// Gives the bound for `index` in the next function, which runs from 0 to count - 1.
inline constexpr VqrFunction<int(Handle result, DWORD* count)> vqr_asrResGetNbrOfUtterances{
    "vqr_asrResGetNbrOfUtterances", 8};
// `length` counts characters and includes the closing null. A first call with a null text gives
// the size, a second one fetches the text.
inline constexpr VqrFunction<int(Handle result, DWORD index, int* score, WCHAR* text, DWORD* length)>
    vqr_asrResGetStringW{"vqr_asrResGetStringW", 20};

// One handle each, hence 4 throughout.
inline constexpr VqrFunction<int(Handle handle)> vqr_UnInitialize{"vqr_UnInitialize", 4},
    vqr_asrCplClose{"vqr_asrCplClose", 4}, vqr_asrGrmClose{"vqr_asrGrmClose", 4},
    vqr_asrCtxClose{"vqr_asrCtxClose", 4}, vqr_asrRecClose{"vqr_asrRecClose", 4},
    vqr_asrRecUnloadContext{"vqr_asrRecUnloadContext", 4}, vqr_asrRecAcqClose{"vqr_asrRecAcqClose", 4},
    vqr_asrRecStop{"vqr_asrRecStop", 4}, vqr_asrRecBreak{"vqr_asrRecBreak", 4};

// The order differs from the declarations, so look functions up by name and not by position.
inline constexpr VqrEntryPoint entryPoints[] = {vqr_Initialize,
                                                vqr_InitializeEx,
                                                vqr_UnInitialize,
                                                vqr_asrRecAcquisit,
                                                vqr_asrResGetStringW,
                                                vqr_asrResGetNbrOfUtterances,
                                                vqr_asrRecStart,
                                                vqr_asrRecAcqOpenW,
                                                vqr_asrRecLoadContext,
                                                vqr_asrRecOpenW,
                                                vqr_asrCtxOpenFromGrammarHandles,
                                                vqr_asrCtxOpenFromGrammarFilesW,
                                                vqr_asrCplClose,
                                                vqr_asrCplCompileFromFileW,
                                                vqr_asrGrmSaveToFileW,
                                                vqr_asrCplOpenW,
                                                vqr_asrRecBreak,
                                                vqr_asrRecAcqClose,
                                                vqr_asrRecUnloadContext,
                                                vqr_asrCtxClose,
                                                vqr_asrGrmClose,
                                                vqr_asrRecClose,
                                                vqr_asrRecStop,
                                                vqr_asrRecSetParamList,
                                                vqr_asrRecGetParamList,
                                                vqr_ErrorGetStringW,
                                                vqr_asrCtxGetEngineNameW,
                                                vqr_GetEngineListW,
                                                vqr_asrSysGetEngineInfoW,
                                                vqr_asrCplGetLastCompilationErrorsW};

} // namespace merlow

namespace quindle {

// This engine is spread over three libraries; each has its own table of entry points below.
inline constexpr LPCWSTR BASE_LIBRARY = u"speechapi.dll", COMPILER_LIBRARY = u"asrcplapi.dll",
                         RECOGNISER_LIBRARY = u"asrrecapi.dll", ENGINE_NAME = u"QUINDLE";

// Two DWORDs, passed by value as a whole. As a type of its own it cannot be mixed up with the
// plain numbers that the other engine uses.
struct Handle {
    DWORD number, check;
};
// 520 bytes, without the reserved tail that an engine's record has.
struct LanguageRecord {
    WCHAR name[260];
};
// The library calls these by position, so their order is fixed. Only `quality` gets a code before
// the context.
struct Notices {
    int (*quality)(int code, void* context);
    int (*speechDetected)(void* context);
    int (*endDetected)(void* context);
    int (*others[3])(void* context);
};
// Like the other engine's, except that the last pointer leads to the notices and `result` takes
// the larger handle. The table of notices is only pointed to and must outlive the listening.
struct Callbacks {
    void* context;
    int version;
    int (*result)(Handle result, void* context);
    const Notices* notices;
};
using CompileErrorCallback = int (*)(LPCWSTR text, void* context);

// The names repeat those of the other engine, but without argument sizes; the namespaces keep the
// two apart.
inline constexpr VqrFunction<int(void* parameters, Handle* engine)> vqr_Initialize{"vqr_Initialize"};
inline constexpr VqrFunction<int(Handle engine)> vqr_UnInitialize{"vqr_UnInitialize"};
inline constexpr VqrFunction<int(Handle engine, int reserved, VqrEngineRecord* records, DWORD* count)>
    vqr_GetEngineList{"vqr_GetEngineList"};
// Languages belong to one engine, so a record from `vqr_GetEngineList` goes in. `count` works as
// it does there.
inline constexpr VqrFunction<int(Handle engine, const VqrEngineRecord* of, LanguageRecord* records,
                                 DWORD* count)>
    vqr_GetLanguageList{"vqr_GetLanguageList"};
// Wants the engine's handle before the code, unlike the function of the other engine.
inline constexpr VqrFunction<LPCWSTR(Handle engine, int code)> vqr_ErrorGetString{"vqr_ErrorGetString"};

inline constexpr VqrFunction<int(Handle engine, LPCWSTR name, LPCWSTR language, Handle* compiler)>
    vqr_asrCplOpen{"vqr_asrCplOpen"};
// By value: the caller's handle keeps its number after the close, unlike with the three closing
// functions that take a pointer.
inline constexpr VqrFunction<int(Handle compiler)> vqr_asrCplClose{"vqr_asrCplClose"};
// The grammar comes from memory, and `bytes` is twice the number of UTF-16 characters. Errors
// arrive through `callback`, with `context` handed back, instead of being asked for afterwards.
inline constexpr VqrFunction<int(Handle compiler, const void* text, DWORD bytes, int reserved1, int reserved2,
                                 CompileErrorCallback callback, void* context, Handle* grammar)>
    vqr_asrGrmOpenFromText{"vqr_asrGrmOpenFromText"};

// `count` is again the fourth argument, but two more reserved values stand before the context.
inline constexpr VqrFunction<int(Handle engine, const Handle* grammars, int reserved1, int count,
                                 int reserved2, int reserved3, int reserved4, Handle* context)>
    vqr_asrCtxOpenFromGrammarHandles{"vqr_asrCtxOpenFromGrammarHandles"};
// One reserved value stands where the other engine takes rate and bits.
inline constexpr VqrFunction<int(Handle engine, LPCWSTR name, int reserved, Handle* recogniser)>
    vqr_asrRecOpen{"vqr_asrRecOpen"};
// These take a pointer, so the library can empty the caller's handle while closing it.
inline constexpr VqrFunction<int(Handle*handle)> vqr_asrRecClose{"vqr_asrRecClose"},
    vqr_asrGrmClose{"vqr_asrGrmClose"}, vqr_asrCtxClose{"vqr_asrCtxClose"};
// Opening the input and stopping need a reserved value here; closing and unloading, below, do not.
inline constexpr VqrFunction<int(Handle recogniser, int reserved)> vqr_asrRecAcqOpen{"vqr_asrRecAcqOpen"},
    vqr_asrRecStop{"vqr_asrRecStop"};
inline constexpr VqrFunction<int(Handle recogniser)> vqr_asrRecAcqClose{"vqr_asrRecAcqClose"},
    vqr_asrRecUnloadContext{"vqr_asrRecUnloadContext"};
// One reserved value more than in the other engine.
inline constexpr VqrFunction<int(Handle recogniser, Handle context, int reserved1, int reserved2)>
    vqr_asrRecLoadContext{"vqr_asrRecLoadContext"};
inline constexpr VqrFunction<int(Handle recogniser, const Callbacks* callbacks)> vqr_asrRecStart{
    "vqr_asrRecStart"};
// The size is in bytes: 110 samples of 16 bits are 220.
inline constexpr VqrFunction<int(Handle recogniser, const int16_t* samples, DWORD bytes, BOOL* finished)>
    vqr_asrRecAcquisit{"vqr_asrRecAcquisit"};
inline constexpr VqrFunction<int(Handle result, DWORD* count)> vqr_asrResGetNbrOfUtterances{
    "vqr_asrResGetNbrOfUtterances"};
// The type comes through the pointer; the returned int is still the error code.
inline constexpr VqrFunction<int(Handle result, int* type)> vqr_asrResGetType{"vqr_asrResGetType"};
// Same arguments and same two-step use as `vqr_asrResGetStringW`, but a different handle type.
inline constexpr VqrFunction<int(Handle result, DWORD index, int* score, WCHAR* text, DWORD* length)>
    vqr_asrResGetString{"vqr_asrResGetString"};

// Each of the three tables belongs to one library; a function in the wrong one would be sought
// where it is not exported.
inline constexpr VqrEntryPoint baseEntryPoints[] = {vqr_Initialize, vqr_UnInitialize, vqr_GetLanguageList,
                                                    vqr_GetEngineList, vqr_ErrorGetString};
inline constexpr VqrEntryPoint compilerEntryPoints[] = {vqr_asrCplOpen, vqr_asrCplClose,
                                                        vqr_asrGrmOpenFromText};
// Closing a grammar belongs here, although the compiler's library opens it, so giving back a
// grammar needs both libraries loaded.
inline constexpr VqrEntryPoint recogniserEntryPoints[] = {vqr_asrRecOpen,
                                                          vqr_asrRecClose,
                                                          vqr_asrRecAcqOpen,
                                                          vqr_asrRecAcqClose,
                                                          vqr_asrGrmClose,
                                                          vqr_asrCtxClose,
                                                          vqr_asrCtxOpenFromGrammarHandles,
                                                          vqr_asrRecLoadContext,
                                                          vqr_asrRecUnloadContext,
                                                          vqr_asrRecStop,
                                                          vqr_asrRecStart,
                                                          vqr_asrRecAcquisit,
                                                          vqr_asrResGetString,
                                                          vqr_asrResGetType,
                                                          vqr_asrResGetNbrOfUtterances};

} // namespace quindle
