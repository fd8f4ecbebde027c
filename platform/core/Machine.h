// The properties of the computer that programs query: folders, screen, metrics, colours, languages, printers.
// They exist before anything is loaded and may change at any time, as through the control panel.
#pragma once

#include "platform/core/Types.h"

#include <array>
#include <functional>
#include <string>
#include <vector>

namespace platform {

struct FontFact {
    std::u16string face;
    std::u16string script; // "Western", "Cyrillic"
    uint8_t charset = 0;   // ANSI_CHARSET
    bool raster = false;
    bool fixedPitch = false;
};

struct PrinterFact {
    // Where the next job fails.
    enum class Failure { Nowhere, Context, StartDocument, StartPage, EndPage, EndDocument };

    std::u16string name;
    std::u16string driver = u"winspool";
    std::u16string port = u"LPT1:";
    int dpi = 300;
    SIZE paper{2480, 3508}; // the whole sheet in pixels of that resolution
    POINT margin{71, 71};   // what can't be printed on, at each side
    bool colour = true;
    Failure failure = Failure::Nowhere;
};

struct Machine {
    std::u16string hostFile;        // the running program, with its folder
    std::u16string moduleFolder;    // where libraries are looked for after the host's own folder
    std::u16string temporaryFolder; // ends with a separator
    std::u16string systemFolder;

    SIZE screen{1280, 1024};
    RECT workArea{0, 0, 1280, 996};
    int dpi = 96;
    int bitsPerPixel = 32;

    // Sizes in pixels.
    int border = 1;
    int edge = 2;
    int dialogFrame = 3;
    int sizingFrame = 4;
    int scrollBar = 17;
    int caption = 19;      // without the border below it
    int smallCaption = 16; // of tool windows
    int menuHeight = 19;
    int menuCheck = 15;
    int icon = 32;
    int smallIcon = 16;
    int cursor = 32;

    UINT doubleClickTime = 500;
    SIZE doubleClick{4, 4}; // how far the pointer may move between the clicks
    SIZE drag{4, 4};        // and before a press becomes a drag
    UINT wheelLines = 3;
    UINT caretBlinkTime = 530;
    UINT menuShowDelay = 400;

    std::array<COLORREF, 31> colours; // by COLOR_x; 0 to 24 differ pairwise

    LANGID userLanguage = 0x0409;
    uint32_t keyboardLayout = 0x04090409;
    UINT codePage = 1252; // of 8-bit text
    std::u16string decimalSign = u".";
    bool metric = true;

    int platformId = 2; // the NT family
    int majorVersion = 5;
    int minorVersion = 1;
    int buildNumber = 2600;

    std::vector<FontFact> fonts;
    std::vector<PrinterFact> printers;
    std::u16string defaultPrinter; // empty: none

    Machine(); // as found
};

// A snapshot of the current properties. The reference stays valid and its contents never change.
const Machine& machine();
// As many pixels as look alike on a screen of 96 dpi.
int onThisScreen(int pixels);
SIZE onThisScreen(SIZE pixels);
int onUsualScreen(int pixels); // the reverse, so that settings hold for every screen
// `change` edits a copy, which then becomes current; listeners are notified on this thread.
void changeMachine(const std::function<void(Machine&)>& change);
using MachineListener = void (*)(const Machine& before, const Machine& now);
void listenToMachine(MachineListener listener);

} // namespace platform

// The system's colours, as an index into `colours`.
inline constexpr int COLOR_SCROLLBAR = 0, COLOR_BACKGROUND = 1, COLOR_ACTIVECAPTION = 2,
                     COLOR_INACTIVECAPTION = 3, COLOR_MENU = 4, COLOR_WINDOW = 5, COLOR_WINDOWFRAME = 6,
                     COLOR_MENUTEXT = 7, COLOR_WINDOWTEXT = 8, COLOR_CAPTIONTEXT = 9, COLOR_ACTIVEBORDER = 10,
                     COLOR_INACTIVEBORDER = 11, COLOR_APPWORKSPACE = 12, COLOR_HIGHLIGHT = 13,
                     COLOR_HIGHLIGHTTEXT = 14, COLOR_BTNFACE = 15, COLOR_3DFACE = 15, COLOR_BTNSHADOW = 16,
                     COLOR_3DSHADOW = 16, COLOR_GRAYTEXT = 17, COLOR_BTNTEXT = 18,
                     COLOR_INACTIVECAPTIONTEXT = 19, COLOR_BTNHIGHLIGHT = 20, COLOR_3DHIGHLIGHT = 20,
                     COLOR_3DHILIGHT = 20, COLOR_3DDKSHADOW = 21, COLOR_3DLIGHT = 22, COLOR_INFOTEXT = 23,
                     COLOR_INFOBK = 24;

struct OSVERSIONINFOW {
    DWORD dwOSVersionInfoSize; // 276, set by the caller
    DWORD dwMajorVersion;
    DWORD dwMinorVersion;
    DWORD dwBuildNumber;
    DWORD dwPlatformId;
    WCHAR szCSDVersion[128];
};
static_assert(sizeof(OSVERSIONINFOW) == 276);
using OSVERSIONINFO = OSVERSIONINFOW;
inline constexpr DWORD VER_PLATFORM_WIN32_WINDOWS = 1;
inline constexpr DWORD VER_PLATFORM_WIN32_NT = 2;
BOOL GetVersionExW(OSVERSIONINFOW* version);
inline BOOL GetVersionEx(OSVERSIONINFOW* version) { return GetVersionExW(version); }

inline constexpr LCID LOCALE_SYSTEM_DEFAULT = 0x800;
inline constexpr LCID LOCALE_USER_DEFAULT = 0x400;
inline constexpr DWORD LOCALE_IMEASURE = 0x0D;
inline constexpr DWORD LOCALE_SDECIMAL = 0x0E;
inline constexpr DWORD LOCALE_IDEFAULTANSICODEPAGE = 0x1004;
constexpr LCID MAKELCID(LANGID language, WORD sort) { return LCID(language) | LCID(sort) << 16; }
constexpr WORD PRIMARYLANGID(LANGID language) { return language & 0x3FF; }

LANGID GetUserDefaultLangID();
LCID GetUserDefaultLCID();
// Stored per thread.
LCID GetThreadLocale();
BOOL SetThreadLocale(LCID locale);
// Supports the three types above. Returns the length with the terminating null, 0 for any other or when the
// text doesn't fit.
int GetLocaleInfoW(LCID locale, DWORD fact, LPWSTR text, int size);
