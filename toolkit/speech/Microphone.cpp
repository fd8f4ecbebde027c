// One small recogniser behind the functions of both engines.
#include "toolkit/speech/Microphone.h"

#include "platform/core/Files.h"
#include "platform/core/Modules.h"
#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "toolkit/speech/SpeechEngines.h"
#include "toolkit/support/Calls.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <mutex>
#include <utility>

namespace toolkit {

namespace {

// Results of the recogniser's functions, where 0 is success. `errorText` has words of its own for
// the first two, so badFile comes out as "failed".
constexpr int badHandle = 1, badGrammar = 2, badFile = 3;
// One read lasts 10 ms and brings at most 11025 * 10 / 1000 = 110 samples; the integer division
// drops the quarter.
constexpr DWORD readMilliseconds = 10, samplesPerSecond = 11025;
constexpr LPCWSTR grammarError = u"syntax error";

using Phrases = std::vector<std::u16string>;

// What a handle refers to. Phrases pass from a grammar to a context, and from there to a recogniser.
struct Object {
    // Compared letter by letter with what is said. Engines, compilers and audio inputs are opened
    // without phrases.
    Phrases phrases;
    // Empty while the recogniser is not listening. `acquire` moves it out, so one start gives one
    // result.
    std::function<void()> onResult; // of a started recogniser
    // Set by the first call without samples and not cleared afterwards; from then on fed samples
    // find nothing.
    bool listensByItself = false;   // it ignores the samples that it is fed
};

// One state serves all handles of all the libraries, so each access belongs under `lock`.
struct State {
    // Recursive, because `with` holds it while its callback calls `open` or `with` again.
    std::recursive_mutex lock;
    std::map<DWORD, Object> objects;
    // Counts on from one Microphone to the next. The first handle is 1, and the number of a closed
    // one does not come back unless the 32 bits wrap.
    DWORD lastHandle = 0;
    // Each entry is one utterance with all its alternatives, the oldest in front.
    std::deque<std::vector<Utterance>> said;
    // What the latest utterance left after filtering. It belongs to no handle, and the next
    // utterance replaces it.
    std::vector<Utterance> result;
    // Given out with one read, then NORMAL again.
    int audioStatus = audioin::NORMAL;
    bool compileFailed = false;
    // Added to the next wait of `acquireByItself`, then back to 0.
    DWORD hangMilliseconds = 0;
    bool sizesAreAbsurd = false;
} state;

using Lock = std::lock_guard<std::recursive_mutex>;

// All kinds of object share one map and one row of numbers. A handle therefore identifies its
// object, but `check` cannot tell a grammar from a recogniser.
int open(DWORD* handle, Phrases phrases = {}) {
    const Lock lock(state.lock);
    state.objects[*handle = ++state.lastHandle].phrases = std::move(phrases);
    return 0;
}

// Closing a second time finds nothing to erase and gives badHandle.
int close(DWORD handle) {
    const Lock lock(state.lock);
    return state.objects.erase(handle) ? 0 : badHandle;
}

// Runs `use` on the object with the lock held and returns its result, or badHandle without calling
// it. `use` may open further objects, since inserting into a std::map leaves the others where they
// are.
int with(DWORD handle, auto use) {
    const Lock lock(state.lock);
    const auto found = state.objects.find(handle);
    return found == state.objects.end() ? badHandle : use(found->second);
}

int check(DWORD handle) {
    return with(handle, [](Object&) { return 0; });
}

// Understands the last rule only, which must be a list of plain phrases.
int compile(std::span<const std::byte> bytes, DWORD* grammar) {
    // The bytes are UTF-16 text; an odd last byte is dropped by the division. They are copied
    // because a byte buffer need not be aligned for char16_t.
    std::u16string text(bytes.size() / 2, 0);
    std::memcpy(text.data(), bytes.data(), text.size() * 2);
    // Searching from the end finds the last rule; what stands before it is not examined.
    const size_t rule = text.rfind(u">:");
    const Lock lock(state.lock);
    // Set before the first return, so that each failure below leaves it set.
    state.compileFailed = true;
    // The closing semicolon also guarantees that the length computed below cannot fall under zero.
    if (rule == text.npos || !text.ends_with(u';'))
        return badGrammar;
    // Cuts off ">:" in front and ";" behind. In "<Words>:yes|no;" the rule is found at 6 and the
    // size is 15, so 6 characters from position 8 remain: "yes|no".
    const std::u16string list = text.substr(rule + 2, text.size() - rule - 3);
    Phrases phrases;
    // The number of phrases collected so far is also the index of the next piece, so each round
    // must add exactly one or return.
    for (CString phrase; AfxExtractSubString(phrase, list.c_str(), int(phrases.size()), u'|');) {
        // Trim changes the phrase itself, so it is stored without outer blanks. An empty
        // alternative, or a character that belongs to richer grammar syntax, refuses the whole
        // grammar.
        if (phrase.Trim().IsEmpty() || phrase.FindOneOf(u";<>\"!") >= 0)
            return badGrammar;
        phrases.push_back(phrase.text());
    }
    state.compileFailed = false;
    return open(grammar, std::move(phrases));
}

// The context gets its own copy of the phrases, so the grammar may be closed afterwards.
int openContext(DWORD grammar, DWORD* context) {
    return with(grammar, [&](Object& object) { return open(context, object.phrases); });
}

// An unknown context is noticed before an unknown recogniser. The copy replaces what an earlier
// context brought, and it stays when the context is closed.
int loadContext(DWORD recogniser, DWORD context) {
    return with(context, [&](Object& from) {
        return with(recogniser, [&](Object& to) {
            to.phrases = from.phrases;
            return 0;
        });
    });
}

// A null function stops the recogniser. Utterances still in the queue wait for the next start.
int listen(DWORD recogniser, std::function<void()> onResult) {
    return with(recogniser, [&](Object& object) {
        object.onResult = std::move(onResult);
        return 0;
    });
}

// A recogniser stops after one utterance.
int acquire(DWORD recogniser, bool byItself, BOOL* finished) {
    // Taken out of the object under the lock and called after it.
    std::function<void()> onResult;
    const int error = with(recogniser, [&](Object& object) {
        object.listensByItself |= byItself;
        // Not started, nothing said, or samples fed to a recogniser that listens by itself: no
        // error, only not finished.
        if (!object.onResult || state.said.empty() || object.listensByItself != byItself)
            return 0;
        // The utterance leaves the queue even if no alternative fits. The result is then empty,
        // and the callback is called all the same.
        state.result = std::move(state.said.front());
        state.said.pop_front();
        // With the phrases "yes" and "no", the alternatives "yes" and "maybe" leave only "yes".
        std::erase_if(state.result,
                      [&](const Utterance& one) { return !std::ranges::count(object.phrases, one.text); });
        // Ends the listening before the callback runs, so that the callback can start the
        // recogniser again.
        onResult = std::exchange(object.onResult, nullptr);
        return 0;
    });
    *finished = onResult != nullptr;
    // The lock is free here, so a slow callback does not hold up other threads. It runs on the
    // caller's thread, before the acquiring function returns.
    if (onResult)
        onResult();
    return error;
}

// A bad handle is ignored in the first step, which then leaves the hang unused; `acquire` reports
// the error after the wait.
int acquireByItself(DWORD recogniser, BOOL* finished) {
    DWORD delay = readMilliseconds;
    with(recogniser, [&](Object& object) {
        object.listensByItself = true;
        // After hangOnce(500) this wait takes 510 ms and the next one 10 again.
        delay += std::exchange(state.hangMilliseconds, 0);
        return 0;
    });
    // Outside the lock, so that `say` and the other functions work during the wait.
    Sleep(delay);
    return acquire(recogniser, true, finished);
}

// Falsifies only the number that is reported; buffers are still filled with the real content.
DWORD reportedSize(size_t size) {
    const Lock lock(state.lock);
    return state.sizesAreAbsurd ? UINT32_MAX : DWORD(size);
}

int countResults(DWORD* count) {
    const Lock lock(state.lock);
    *count = DWORD(state.result.size());
    return 0;
}

// `length` brings the room in characters and takes the size needed with the closing null, so "yes"
// gives 4. Without a buffer only size and score are reported; a short buffer gets a cut text. An
// index past the end counts as a bad handle.
int getResult(DWORD index, int* score, WCHAR* text, DWORD* length) {
    const Lock lock(state.lock);
    if (index >= state.result.size())
        return badHandle;
    const Utterance& utterance = state.result[index];
    if (text)
        lstrcpynW(text, utterance.text.c_str(), int(*length));
    *length = reportedSize(utterance.text.size() + 1);
    *score = utterance.score;
    return 0;
}

// A list of one record, for engines and languages alike. The count is reported even when there is
// no buffer or no room, so a caller can ask for the size first.
int listOne(LPCWSTR name, auto* records, DWORD* count) {
    if (records && *count > 0)
        lstrcpynW(records->name, name, int(std::size(records->name)));
    *count = reportedSize(1);
    return 0;
}

LPCWSTR errorText(int code) {
    return code == 0            ? u"no error"
           : code == badHandle  ? u"invalid handle"
           : code == badGrammar ? grammarError
                                : u"failed";
}

// ---- the libraries ----

template <const auto& function, class Body, class Result, class... Arguments>
void* entryPoint(const VqrFunction<Result(Arguments...)>&) {
    // A library entry must be a plain function pointer, so the lambda may capture nothing. That is
    // why the function and the body come in as template arguments and the body is constructed anew
    // at each call.
    return reinterpret_cast<void*>(+[](Arguments... arguments) -> Result {
        // Only functions that return an error code go through TOOLKIT_CALL; those that return a
        // text run directly.
        if constexpr (std::is_same_v<Result, int>) {
            TOOLKIT_CALL(function.name);
        }
        return Body()(arguments...);
    });
}

// A row of a library's table of entry points.
template <const auto& function, class Body>
std::pair<const std::string, void*> row(Body) {
    // The key is the exported name, such as "_vqr_Initialize@8", while TOOLKIT_CALL gets the bare
    // "vqr_Initialize".
    return {function.exportName(), entryPoint<function, Body>(function)};
}

platform::Module audioLibrary() {
    using namespace audioin;
    // Starting and stopping only test the handle; samples can be read in either state.
    const auto checks = [](Handle audio) { return check(audio); };
    return {
        .name = LIBRARY,
        .entries = {row<vqr_audioinOpen>([](int, Handle* audio) { return open(audio); }),
                    row<vqr_audioinClose>([](Handle audio) { return close(audio); }),
                    row<vqr_audioinStart>(checks), row<vqr_audioinStop>(checks),
                    row<vqr_audioinErrorGetString>([](int code) { return errorText(code); }),
                    row<vqr_audioinGetSamples>([](Handle audio, DWORD* count, int16_t* samples, int* status) {
                        // Sets the pace of a device: a caller that reads in a loop gets 10 ms of
                        // sound every 10 ms or so. The lock is not held meanwhile.
                        Sleep(readMilliseconds);
                        *count = std::min(*count, samplesPerSecond * readMilliseconds / 1000);
                        // Only silence. What is said reaches a recogniser through the queue, not
                        // through samples.
                        std::fill_n(samples, *count, int16_t(0));
                        const Lock lock(state.lock);
                        *status = std::exchange(state.audioStatus, NORMAL);
                        return check(audio);
                    })}};
}

platform::Module merlowLibrary() {
    using namespace merlow;
    // The further arguments are accepted and ignored, so one body fits functions of different
    // signatures.
    const auto checks = [](Handle handle, auto...) { return check(handle); };
    const auto closes = [](Handle handle) { return close(handle); };
    const auto stops = [](Handle recogniser) { return listen(recogniser, nullptr); };
    return {
        .name = LIBRARY,
        .entries = {
            row<vqr_Initialize>([](void*, Handle* engine) { return open(engine); }),
            row<vqr_InitializeEx>([](void*, void*, void*, Handle* engine) { return open(engine); }),
            row<vqr_UnInitialize>(closes), row<vqr_ErrorGetStringW>([](int code) { return errorText(code); }),
            row<vqr_GetEngineListW>([](Handle, int, VqrEngineRecord* records, DWORD* count) {
                return listOne(ENGINE_NAME, records, count);
            }),
            row<vqr_asrSysGetEngineInfoW>([](Handle engine, const VqrEngineRecord*, EngineInfo* info) {
                *info = {samplesPerSecond, 16};
                return check(engine);
            }),
            row<vqr_asrCplOpenW>([](Handle, LPCWSTR, LPCWSTR language, Handle* compiler) {
                // A compiler needs a language; a null one is refused and opens no handle.
                return language ? open(compiler) : badGrammar;
            }),
            row<vqr_asrCplCompileFromFileW>([](Handle, LPCWSTR path, Handle* grammar) {
                const auto bytes = platform::readFile(path);
                return bytes ? compile(*bytes, grammar) : badFile;
            }),
            row<vqr_asrCplGetLastCompilationErrorsW>(
                [](Handle compiler, DWORD* bytes, WCHAR* errors, DWORD* count) {
                    // `bytes` is halved because lstrcpynW counts characters. On return it is 26
                    // after a failure: 12 letters and the null, two bytes each.
                    if (errors)
                        lstrcpynW(errors, grammarError, int(*bytes / 2));
                    *count = state.compileFailed;
                    *bytes = state.compileFailed ? DWORD(lstrlenW(grammarError) + 1) * 2 : 0;
                    return check(compiler);
                }),
            row<vqr_asrCplClose>(closes),
            // A compiled grammar is its last rule.
            row<vqr_asrGrmSaveToFileW>([](Handle grammar, LPCWSTR path) {
                // Writes the form that `compile` reads: "<Words>:yes|no|" gets its last bar turned
                // into a semicolon.
                return with(grammar, [&](Object& object) {
                    std::u16string text = u"<Words>:";
                    for (const std::u16string& phrase : object.phrases)
                        text += phrase + u'|';
                    text.back() = u';';
                    return platform::replaceFile(path, std::as_bytes(std::span(text))) ? 0 : badFile;
                });
            }),
            row<vqr_asrGrmClose>(closes),
            row<vqr_asrCtxOpenFromGrammarFilesW>(
                [](Handle, const LPCWSTR* paths, int, int, int, Handle* context) {
                    // Reads the first path only and compiles the file straight into a context,
                    // which holds phrases just as a grammar does.
                    const auto bytes = platform::readFile(*paths);
                    return bytes ? compile(*bytes, context) : badFile;
                }),
            row<vqr_asrCtxOpenFromGrammarHandles>(
                [](Handle, const Handle* grammars, int, int, int, Handle* context) {
                    return openContext(*grammars, context);
                }),
            row<vqr_asrCtxGetEngineNameW>([](Handle context, WCHAR* name, int size) {
                lstrcpynW(name, ENGINE_NAME, size);
                return check(context);
            }),
            row<vqr_asrCtxClose>(closes),
            row<vqr_asrRecOpenW>(
                [](Handle, LPCWSTR, DWORD, DWORD, Handle* recogniser) { return open(recogniser); }),
            row<vqr_asrRecLoadContext>(
                [](Handle recogniser, Handle context, int) { return loadContext(recogniser, context); }),
            row<vqr_asrRecUnloadContext>(checks), row<vqr_asrRecAcqOpenW>(checks),
            row<vqr_asrRecAcqClose>(checks), row<vqr_asrRecSetParamList>(checks),
            row<vqr_asrRecGetParamList>(checks),
            row<vqr_asrRecStart>([](Handle recogniser, const Callbacks* callbacks) {
                // Copies the callbacks, so the caller's structure may go after the start. The
                // recogniser's own handle is passed as the result's, which `getResult` does not
                // look at.
                return listen(recogniser,
                              [recogniser, to = *callbacks] { to.result(recogniser, to.context); });
            }),
            row<vqr_asrRecAcquisit>([](Handle recogniser, const int16_t* samples, DWORD, BOOL* finished) {
                // Null samples choose listening by itself, with its wait; otherwise the call
                // returns at once.
                return samples ? acquire(recogniser, false, finished) : acquireByItself(recogniser, finished);
            }),
            row<vqr_asrRecStop>(stops), row<vqr_asrRecBreak>(stops), row<vqr_asrRecClose>(closes),
            row<vqr_asrResGetNbrOfUtterances>([](Handle, DWORD* count) { return countResults(count); }),
            row<vqr_asrResGetStringW>([](Handle, auto... rest) { return getResult(rest...); })}};
}

std::vector<platform::Module> quindleLibraries() {
    using namespace quindle;
    // Here a handle is a structure, of which only `number` is used.
    const auto checks = [](Handle handle, auto...) { return check(handle.number); };
    const auto closes = [](Handle handle) { return close(handle.number); };
    // Empties the caller's handle as well, whether or not the close succeeds.
    const auto closesAndClears = [](Handle* handle) { return close(std::exchange(*handle, {}).number); };
    // The third argument is a language for the compiler and a number for the recogniser, hence
    // auto.
    const auto opens = [](Handle, LPCWSTR, auto, Handle* handle) { return open(&handle->number); };
    return {
        {.name = BASE_LIBRARY,
         .entries = {row<vqr_Initialize>([](void*, Handle* engine) { return open(&engine->number); }),
                     row<vqr_UnInitialize>(closes),
                     row<vqr_GetEngineList>([](Handle, int, VqrEngineRecord* records, DWORD* count) {
                         return listOne(ENGINE_NAME, records, count);
                     }),
                     row<vqr_GetLanguageList>(
                         [](Handle, const VqrEngineRecord*, LanguageRecord* records, DWORD* count) {
                             return listOne(u"American English Compact", records, count);
                         }),
                     row<vqr_ErrorGetString>([](Handle, int code) { return errorText(code); })}},
        {.name = COMPILER_LIBRARY,
         .entries =
             {row<vqr_asrCplOpen>(opens), row<vqr_asrCplClose>(closes),
              row<vqr_asrGrmOpenFromText>([](Handle, const void* text, DWORD bytes, int, int,
                                             CompileErrorCallback callback, void* context, Handle* grammar) {
                  // A failure is told twice: through the callback, during this call, and by the
                  // returned code.
                  const int error = compile({static_cast<const std::byte*>(text), bytes}, &grammar->number);
                  if (error)
                      callback(grammarError, context);
                  return error;
              })}},
        {.name = RECOGNISER_LIBRARY,
         .entries = {
             row<vqr_asrCtxOpenFromGrammarHandles>(
                 [](Handle, const Handle* grammars, int, int, int, int, int, Handle* context) {
                     return openContext(grammars->number, &context->number);
                 }),
             row<vqr_asrGrmClose>(closesAndClears), row<vqr_asrCtxClose>(closesAndClears),
             row<vqr_asrRecOpen>(opens), row<vqr_asrRecClose>(closesAndClears),
             row<vqr_asrRecAcqOpen>(checks), row<vqr_asrRecAcqClose>(checks),
             row<vqr_asrRecUnloadContext>(checks),
             row<vqr_asrRecLoadContext>([](Handle recogniser, Handle context, int, int) {
                 return loadContext(recogniser.number, context.number);
             }),
             row<vqr_asrRecStart>([](Handle recogniser, const Callbacks* callbacks) {
                 // The notices come before the result, as for real speech. Only the pointer to
                 // them is copied, so that table must live until the utterance is heard.
                 return listen(recogniser.number, [recogniser, to = *callbacks] {
                     to.notices->speechDetected(to.context);
                     to.notices->endDetected(to.context);
                     to.result(recogniser, to.context);
                 });
             }),
             row<vqr_asrRecStop>([](Handle recogniser, int) { return listen(recogniser.number, nullptr); }),
             row<vqr_asrRecAcquisit>([](Handle recogniser, const int16_t*, DWORD, BOOL* finished) {
                 // The samples do not matter, and null ones do not switch this engine to listening
                 // by itself.
                 return acquire(recogniser.number, false, finished);
             }),
             row<vqr_asrResGetNbrOfUtterances>([](Handle, DWORD* count) { return countResults(count); }),
             row<vqr_asrResGetType>([](Handle, int* type) { return *type = 0; }),
             row<vqr_asrResGetString>([](Handle, auto... rest) { return getResult(rest...); })}}};
}

// Built anew at each call; the constructor registers the modules, and the destructor needs only
// their names.
std::vector<platform::Module> libraries() {
    std::vector<platform::Module> all = quindleLibraries();
    all.push_back(merlowLibrary());
    all.push_back(audioLibrary());
    return all;
}

} // namespace

Microphone::Microphone(const std::string& missingEntryPoint) {
    for (platform::Module& library : libraries()) {
        // Exported names differ between the engines: "_vqr_Initialize@8" removes the function from
        // one and "vqr_Initialize" from the other.
        library.entries.erase(missingEntryPoint);
        platform::registerModule(std::move(library));
    }
}

Microphone::~Microphone() {
    for (const platform::Module& library : libraries())
        platform::removeModule(library.name);
    // Handles left open and words not heard do not pass to the next Microphone.
    const Lock lock(state.lock);
    state.objects.clear();
    state.said.clear();
    state.sizesAreAbsurd = false;
}

void Microphone::say(std::vector<Utterance> alternatives) {
    const Lock lock(state.lock);
    state.said.push_back(std::move(alternatives));
}

void Microphone::reportOnce(int audioStatus) {
    const Lock lock(state.lock);
    // Replaces a status that has not been read yet.
    state.audioStatus = audioStatus;
}

void Microphone::hangOnce(unsigned milliseconds) {
    const Lock lock(state.lock);
    state.hangMilliseconds = milliseconds;
}

void Microphone::reportAbsurdSizes() {
    const Lock lock(state.lock);
    // Lasts until the Microphone is destroyed.
    state.sizesAreAbsurd = true;
}

// Engines, compilers and audio inputs count too, so 0 means that everything opened has been
// closed.
int Microphone::openHandles() const {
    const Lock lock(state.lock);
    return int(state.objects.size());
}

} // namespace toolkit
