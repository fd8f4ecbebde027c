// From keys to characters, as on a keyboard with English labels.
#include "platform/user/Input.h"
#include "platform/user/Message.h"
#include "platform/user/Queue.h"

using namespace platform;

namespace {

struct Characters {
    int key;
    char16_t plain, shifted;
};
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

// 0 for keys that write nothing.
char16_t characterOf(int key) {
    const bool shift = GetKeyState(VK_SHIFT) < 0, control = GetKeyState(VK_CONTROL) < 0;
    if (key >= 'A' && key <= 'Z') {
        if (control)
            return char16_t(key - 'A' + 1);
        return char16_t(shift != ((GetKeyState(VK_CAPITAL) & 1) != 0) ? key : key + 'a' - 'A');
    }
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

BOOL TranslateMessage(const MSG* message) {
    const bool system = message->message == WM_SYSKEYDOWN;
    if (!system && message->message != WM_KEYDOWN)
        return message->message == WM_KEYUP || message->message == WM_SYSKEYUP;
    if (const char16_t character = characterOf(int(message->wParam))) {
        MSG next = *message;
        next.message = system ? WM_SYSCHAR : WM_CHAR;
        next.wParam = character;
        Change change;
        currentQueue().posted.push_front(next);
    }
    return TRUE;
}
