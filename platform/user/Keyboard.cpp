// Keys produce the characters that the seat gives; where it gives none, those of an English keyboard.
#include "platform/user/Keyboard.h"

#include "platform/core/Machine.h"
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Queue.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace platform;

namespace {

// Translates between keys, scan codes and characters, and turns key presses into character
// messages. TranslateMessage first lets translateAltCode collect keypad digits, then asks
// ToUnicode, which prefers the character stored with the key press in the thread's queue and falls
// back on the English tables here. Resulting characters go to the front of the posted messages, so
// they come before those already waiting there. MapVirtualKeyW reads one table in both directions,
// and an independent lookup pairs character sets with code pages.
struct Characters {
    int key;
    char16_t plain, shifted;
};
// Letters and keypad digits are missing because characterOf computes them.
constexpr Characters signs[] = {
    {'0', '0', ')'},           {'1', '1', '!'},         {'2', '2', '@'},          {'3', '3', '#'},
    {'4', '4', '$'},           {'5', '5', '%'},         {'6', '6', '^'},          {'7', '7', '&'},
    {'8', '8', '*'},           {'9', '9', '('},         {VK_SPACE, ' ', ' '},     {VK_RETURN, '\r', '\r'},
    {VK_TAB, '\t', '\t'},      {VK_BACK, '\b', '\b'},   {VK_ESCAPE, 0x1B, 0x1B},  {VK_MULTIPLY, '*', '*'},
    {VK_ADD, '+', '+'},        {VK_SUBTRACT, '-', '-'}, {VK_DECIMAL, '.', '.'},   {VK_DIVIDE, '/', '/'},
    {VK_OEM_1, ';', ':'},      {VK_OEM_PLUS, '=', '+'}, {VK_OEM_COMMA, ',', '<'}, {VK_OEM_MINUS, '-', '_'},
    {VK_OEM_PERIOD, '.', '>'}, {VK_OEM_2, '/', '?'},    {VK_OEM_3, '`', '~'},     {VK_OEM_4, '[', '{'},
    {VK_OEM_5, '\\', '|'},     {VK_OEM_6, ']', '}'},    {VK_OEM_7, '\'', '"'},
};

// The keys of the main block, in the order of their scan codes from 1 on.
constexpr int mainBlock[] = {
    VK_ESCAPE,  '1',          '2',           '3',          '4',         '5',       '6',   '7',
    '8',        '9',          '0',           VK_OEM_MINUS, VK_OEM_PLUS, VK_BACK, //
    VK_TAB,     'Q',          'W',           'E',          'R',         'T',       'Y',   'U',
    'I',        'O',          'P',           VK_OEM_4,     VK_OEM_6,    VK_RETURN, //
    VK_CONTROL, 'A',          'S',           'D',          'F',         'G',       'H',   'J',
    'K',        'L',          VK_OEM_1,      VK_OEM_7,     VK_OEM_3, //
    VK_SHIFT,   VK_OEM_5,     'Z',           'X',          'C',         'V',       'B',   'N',
    'M',        VK_OEM_COMMA, VK_OEM_PERIOD, VK_OEM_2, //
    VK_RSHIFT,  VK_MULTIPLY,  VK_MENU,       VK_SPACE,     VK_CAPITAL,  VK_F1,     VK_F2, VK_F3,
    VK_F4,      VK_F5,        VK_F6,         VK_F7,        VK_F8,       VK_F9,     VK_F10};
// Lies beyond the 68 entries of the table, so it does not map back to a key.
constexpr UINT otherScanCode = 0x59; // for all keys outside the table

constexpr CHARSETINFO charsets[] = {{0, 1252},   {238, 1250}, {204, 1251}, {161, 1253},
                                    {162, 1254}, {177, 1255}, {178, 1256}, {186, 1257},
                                    {128, 932},  {134, 936},  {129, 949},  {136, 950}};

// 0 for keys that write nothing.
char16_t characterOf(int key, const BYTE* keys) {
    const bool shift = keys[VK_SHIFT] & 0x80, control = keys[VK_CONTROL] & 0x80;
    if (key >= 'A' && key <= 'Z') {
        // Control turns letters into control characters 1 to 26, whatever Shift and Caps Lock say:
        // Control+C gives 3.
        if (control)
            return char16_t(key - 'A' + 1);
        // Shift and Caps Lock cancel each other, so both together give a lower-case letter. Caps
        // Lock counts by its toggle bit, not by being held.
        return char16_t(shift != ((keys[VK_CAPITAL] & 1) != 0) ? key : key + 'a' - 'A');
    }
    // With Control, keys other than letters write nothing, apart from these three.
    if (control)
        return key == VK_RETURN ? u'\n' : key == VK_BACK ? u'\x7F' : key == VK_ESCAPE ? u'\x1B' : u'\0';
    if (key >= VK_NUMPAD0 && key <= VK_NUMPAD9)
        return char16_t('0' + key - VK_NUMPAD0);
    for (const Characters& sign : signs)
        if (sign.key == key)
            return shift ? sign.shifted : sign.plain;
    return 0;
}

} // namespace

HKL GetKeyboardLayout(DWORD) { return reinterpret_cast<HKL>(uintptr_t(machine().keyboardLayout)); }

BOOL GetKeyboardState(BYTE* keys) {
    if (keys)
        std::ranges::copy(currentQueue().keys, keys);
    return keys != nullptr;
}

UINT MapVirtualKeyW(UINT code, UINT how) {
    // Scan codes start at 1, so code 30 reads entry 29, which is A. Zero and codes past the end
    // give 0.
    if (how == MAPVK_VSC_TO_VK)
        return code >= 1 && code <= std::size(mainBlock) ? UINT(mainBlock[code - 1]) : 0;
    if (how == MAPVK_VK_TO_CHAR) {
        constexpr BYTE noKeys[256] = {};
        // Letters are answered directly, because characterOf without Shift would give the
        // lower-case one.
        return code >= 'A' && code <= 'Z' ? code : characterOf(int(code), noKeys);
    }
    // Any other kind of request is treated as key to scan code. A is entry 29 and gives 30, or
    // 0x1E.
    const auto found = std::ranges::find(mainBlock, int(code));
    return found == std::end(mainBlock) ? otherScanCode : UINT(found - mainBlock) + 1;
}

int ToUnicode(UINT key, UINT, const BYTE* keys, LPWSTR text, int size, UINT) {
    if (!keys || !text || size < 1 || key > 0xFF)
        return 0;
    // A stored character wins even when it is 0, in which case the key writes nothing; the table
    // is used only when none was stored.
    const char16_t character = currentQueue().typed[key].value_or(characterOf(int(key), keys));
    if (character)
        text[0] = character;
    return character ? 1 : 0;
}

BOOL TranslateCharsetInfo(DWORD* source, CHARSETINFO* info, DWORD kind) {
    // The source is a number passed in the pointer itself and is never read through. It is
    // compared with the code page or, for every other kind, with the character set: code page 1251
    // finds set 204.
    const auto found =
        std::ranges::find(charsets, UINT(reinterpret_cast<uintptr_t>(source)),
                          kind == TCI_SRCCODEPAGE ? &CHARSETINFO::ciACP : &CHARSETINFO::ciCharset);
    if (found == std::end(charsets) || !info)
        return FALSE;
    *info = *found;
    return TRUE;
}

namespace {

// Digits of the keypad with Alt held spell a character, which comes when Alt goes up and carries its scan
// code.
bool translateAltCode(const MSG& message) {
    // Lives between calls, one per thread. Empty means that no digit has been typed, which differs
    // from a typed 0.
    static thread_local std::optional<BYTE> code;
    const UINT key = UINT(message.wParam);
    if (message.message == WM_SYSKEYDOWN && key >= VK_NUMPAD0 && key <= VK_NUMPAD9) {
        // Kept in one byte, so larger numbers wrap: 1, 6, 3 give 163, but 3, 0, 0 give 300 - 256 =
        // 44.
        code = BYTE(code.value_or(0) * 10 + key - VK_NUMPAD0);
        return true;
    }
    // Any other key pressed in between abandons the number.
    if (message.message == WM_SYSKEYDOWN || message.message == WM_KEYDOWN)
        code.reset();
    if ((message.message != WM_KEYUP && message.message != WM_SYSKEYUP) || key != VK_MENU || !code)
        return false;
    MSG next = message;
    next.message = WM_CHAR;
    next.wParam = *std::exchange(code, {});
    // Repeat count 1 with the scan code of Alt, 0x38, above it: 0x00380001.
    next.lParam = MAKELPARAM(1, MapVirtualKeyW(VK_MENU, MAPVK_VK_TO_VSC));
    Change change;
    currentQueue().posted.push_front(next);
    return true;
}

} // namespace

BOOL TranslateMessage(const MSG* message) {
    // Must come first, or each digit typed with Alt would also write a character of its own.
    if (translateAltCode(*message))
        return TRUE;
    const bool system = message->message == WM_SYSKEYDOWN;
    // Releases report success although they write nothing; messages that are not about keys give
    // FALSE.
    if (!system && message->message != WM_KEYDOWN)
        return message->message == WM_KEYUP || message->message == WM_SYSKEYUP;
    if (WCHAR character; ToUnicode(UINT(message->wParam), 0, currentQueue().keys, &character, 1, 0)) {
        // The copy keeps the window, time and key details of the press, so only the number and the
        // character change.
        MSG next = *message;
        next.message = system ? WM_SYSCHAR : WM_CHAR;
        next.wParam = character;
        Change change;
        currentQueue().posted.push_front(next);
    }
    return TRUE;
}
