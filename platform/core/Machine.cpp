/*
 * Answers questions about the computer from one current `Machine` snapshot, which is first built
 * at its first use from defaults and a few paths asked of the system. A change copies that
 * snapshot, edits the copy under a lock and then turns an atomic pointer to it, so `machine()`
 * reads without locking. Older snapshots stay in the list. The Windows-style calls at the end put
 * values of the current snapshot into their own formats and error codes.
 */
#include "platform/core/Machine.h"

#include "platform/core/Files.h"
#include "platform/core/Lasting.h"
#include "platform/core/Text.h"

#include <atomic>
#include <filesystem>
#include <list>
#include <mutex>

#include <dlfcn.h>

namespace platform {

namespace {

// A light desktop. Colours that look alike still differ, so that a mistaken index shows.
constexpr std::array<COLORREF, 31> lightColours = {
    RGB(232, 232, 232), // scroll bar
    RGB(58, 110, 165),  // desktop
    RGB(43, 87, 151),   // active caption
    RGB(191, 205, 219), // inactive caption
    RGB(249, 249, 249), // menu
    RGB(255, 255, 255), // window
    RGB(100, 100, 100), // window frame
    RGB(1, 1, 1),       // menu text
    RGB(0, 0, 0),       // window text
    RGB(255, 255, 254), // caption text
    RGB(180, 180, 180), // active border
    RGB(244, 247, 252), // inactive border
    RGB(171, 171, 171), // behind documents
    RGB(0, 102, 204),   // selection
    RGB(254, 255, 255), // selected text
    RGB(240, 240, 240), // face
    RGB(160, 160, 160), // shadow
    RGB(109, 109, 109), // disabled text
    RGB(2, 2, 2),       // button text
    RGB(67, 78, 84),    // inactive caption text
    RGB(254, 254, 254), // highlight
    RGB(136, 136, 136), // dark shadow
    RGB(227, 227, 227), // light
    RGB(3, 3, 3),       // tip text
    RGB(255, 255, 225), // tip
    RGB(0, 0, 0),       // not in use
    RGB(0, 102, 205),   // link
    RGB(90, 140, 200),  // active caption, right end
    RGB(215, 228, 242), // inactive caption, right end
    RGB(0, 102, 206),   // selected menu item
    RGB(241, 241, 241), // menu bar
};

// The lock guards the list, the listeners and the switch to a new snapshot; readers need only
// `now`. A list keeps its elements in place as it grows. `all` must stay declared before `now`,
// whose initialiser points into it.
struct Machines {
    std::mutex lock;
    std::list<Machine> all{Machine()}; // never freed: references to it may be anywhere
    std::atomic<const Machine*> now = &all.back();
    std::vector<MachineListener> listeners;
};
Machines& machines() {
    static Machines& only = lasting<Machines>();
    return only;
}

// The shared object that holds this code. The library is installed beside it.
const char* groundFile() {
    Dl_info place{};
    dladdr(reinterpret_cast<void*>(&groundFile), &place);
    return place.dli_fname ? place.dli_fname : "";
}

} // namespace

Machine::Machine() : colours(lightColours) {
    std::error_code failure;
    // Each filesystem call sets or clears `failure` before the lambda runs, since arguments are
    // evaluated first. One variable therefore serves all three calls, and a failed one gets its
    // own default instead of throwing.
    const auto path = [&](const std::filesystem::path& found, const char* otherwise) {
        return fromNativePath(failure ? otherwise : found.string());
    };
    hostFile = path(std::filesystem::read_symlink("/proc/self/exe", failure), "/program");
    moduleFolder = splitPath(path(std::filesystem::canonical(groundFile(), failure), "/")).folder;
    temporaryFolder = joinPath(path(std::filesystem::temp_directory_path(failure), "/tmp"), u"");
    systemFolder = u"/usr/bin";
    fonts = {{u"Arial", u"Western", 0},
             {u"Arial", u"Cyrillic", 204},
             {u"Courier New", u"Western", 0, false, true},
             {u"MS Sans Serif", u"Western", 0, true},
             {u"Tahoma", u"Western", 0},
             {u"Times New Roman", u"Western", 0}};
    printers = {{.name = u"Printer"}};
    defaultPrinter = u"Printer";
}

const Machine& machine() { return *machines().now.load(); }

static constexpr int usualDpi = 96;

// At 120 dpi, 16 pixels become 16 * 120 / 96 = 20, and `onUsualScreen` turns 20 back into 16.
int onThisScreen(int pixels) { return MulDiv(pixels, machine().dpi, usualDpi); }
SIZE onThisScreen(SIZE pixels) { return {onThisScreen(int(pixels.cx)), onThisScreen(int(pixels.cy))}; }
int onUsualScreen(int pixels) { return MulDiv(pixels, usualDpi, machine().dpi); }

// `change` runs with the lock held, and the lock isn't recursive, so it must not call
// `changeMachine` or `listenToMachine`. It may call `machine()`, which still gives the old state.
// If it throws, nothing is published.
void changeMachine(const std::function<void(Machine&)>& change) {
    Machines& state = machines();
    std::vector<MachineListener> listeners;
    const Machine* before = nullptr;
    const Machine* now = nullptr;
    {
        std::lock_guard guard(state.lock);
        before = state.now;
        Machine next = *before;
        change(next);
        now = &state.all.emplace_back(std::move(next));
        state.now = now;
        listeners = state.listeners;
    }
    // The lock is released and the list is a copy, so a listener may itself change the machine or
    // register another one. Listeners are called even when `change` altered nothing.
    for (const MachineListener listener : listeners)
        listener(*before, *now);
}

void listenToMachine(MachineListener listener) {
    std::lock_guard guard(machines().lock);
    machines().listeners.push_back(listener);
}

} // namespace platform

using namespace platform;

BOOL GetVersionExW(OSVERSIONINFOW* version) {
    // The caller must fill in the size beforehand. A larger structure that starts with the same
    // fields is accepted, and only those fields are written.
    if (!version || version->dwOSVersionInfoSize < sizeof(OSVERSIONINFOW)) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return FALSE;
    }
    const Machine& now = machine();
    version->dwMajorVersion = DWORD(now.majorVersion);
    version->dwMinorVersion = DWORD(now.minorVersion);
    version->dwBuildNumber = DWORD(now.buildNumber);
    version->dwPlatformId = DWORD(now.platformId);
    version->szCSDVersion[0] = 0;
    return TRUE;
}

LANGID GetUserDefaultLangID() { return machine().userLanguage; }
LCID GetUserDefaultLCID() { return MAKELCID(machine().userLanguage, 0); }

static thread_local LCID threadLocale = 0; // never set

LCID GetThreadLocale() { return threadLocale ? threadLocale : GetUserDefaultLCID(); }

// Setting 0 returns the thread to the user's locale, which then follows later changes of the
// machine.
BOOL SetThreadLocale(LCID locale) {
    threadLocale = locale;
    return TRUE;
}

int GetLocaleInfoW(LCID, DWORD fact, LPWSTR text, int size) {
    const Machine& now = machine();
    std::u16string value;
    if (fact == LOCALE_SDECIMAL)
        value = now.decimalSign;
    else if (fact == LOCALE_IMEASURE)
        value = now.metric ? u"0" : u"1";
    else if (fact == LOCALE_IDEFAULTANSICODEPAGE)
        value = format(u"%u", {now.codePage});
    else {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    // For code page 1252 the value has four characters, so the length is 5. Size 0 asks for this
    // number and needs no buffer; a buffer of 4 is refused rather than given a cut text.
    const int length = int(value.size()) + 1;
    if (size == 0)
        return length;
    if (!text || size < length) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return 0;
    }
    lstrcpynW(text, value.c_str(), size);
    return length;
}
