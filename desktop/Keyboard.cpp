/*
 * Turns SDL's key and text events into the platform's key and character input. SDL reports a key
 * and the text it writes separately, so the press of a writing key is held back in `press` until
 * its text arrives or Flush sends it without. DisplaySeat calls Flush before every event other
 * than text and after each batch, which keeps the input in order.
 */
#include "desktop/Keyboard.h"

#include "platform/core/Text.h"
#include "platform/user/Input.h"

#include <map>
#include <utility>

namespace desktop {

using platform::InputEvent;

namespace {

// The right Alt key is missing: on most layouts it chooses characters.
const std::map<SDL_Keycode, int> commandKeys = {
    {SDLK_BACKSPACE, VK_BACK},   {SDLK_TAB, VK_TAB},       {SDLK_RETURN, VK_RETURN},
    {SDLK_KP_ENTER, VK_RETURN},  {SDLK_ESCAPE, VK_ESCAPE}, {SDLK_PAGEUP, VK_PRIOR},
    {SDLK_PAGEDOWN, VK_NEXT},    {SDLK_END, VK_END},       {SDLK_HOME, VK_HOME},
    {SDLK_LEFT, VK_LEFT},        {SDLK_UP, VK_UP},         {SDLK_RIGHT, VK_RIGHT},
    {SDLK_DOWN, VK_DOWN},        {SDLK_INSERT, VK_INSERT}, {SDLK_DELETE, VK_DELETE},
    {SDLK_LSHIFT, VK_SHIFT},     {SDLK_RSHIFT, VK_SHIFT},  {SDLK_LCTRL, VK_CONTROL},
    {SDLK_RCTRL, VK_CONTROL},    {SDLK_LALT, VK_MENU},     {SDLK_MENU, VK_APPS},
    {SDLK_APPLICATION, VK_APPS}, {SDLK_PAUSE, VK_PAUSE}};

const std::map<SDL_Keycode, int> keypadWithoutNumLock = {
    {SDLK_KP_0, VK_INSERT}, {SDLK_KP_1, VK_END},   {SDLK_KP_2, VK_DOWN},       {SDLK_KP_3, VK_NEXT},
    {SDLK_KP_4, VK_LEFT},   {SDLK_KP_5, VK_CLEAR}, {SDLK_KP_6, VK_RIGHT},      {SDLK_KP_7, VK_HOME},
    {SDLK_KP_8, VK_UP},     {SDLK_KP_9, VK_PRIOR}, {SDLK_KP_PERIOD, VK_DELETE}};

// The keypad's 0 stands here because SDL numbers it after 9, outside the range that writingKeyOf
// computes.
const std::map<SDL_Keycode, int> signsByLabel = {
    {SDLK_SPACE, VK_SPACE},       {SDLK_PLUS, VK_OEM_PLUS},        {SDLK_MINUS, VK_OEM_MINUS},
    {SDLK_COMMA, VK_OEM_COMMA},   {SDLK_PERIOD, VK_OEM_PERIOD},    {SDLK_KP_PLUS, VK_ADD},
    {SDLK_KP_MINUS, VK_SUBTRACT}, {SDLK_KP_MULTIPLY, VK_MULTIPLY}, {SDLK_KP_DIVIDE, VK_DIVIDE},
    {SDLK_KP_PERIOD, VK_DECIMAL}, {SDLK_KP_0, VK_NUMPAD0}};

const std::map<SDL_Scancode, int> signsByPosition = {
    {SDL_SCANCODE_MINUS, VK_OEM_MINUS},   {SDL_SCANCODE_EQUALS, VK_OEM_PLUS},
    {SDL_SCANCODE_LEFTBRACKET, VK_OEM_4}, {SDL_SCANCODE_RIGHTBRACKET, VK_OEM_6},
    {SDL_SCANCODE_BACKSLASH, VK_OEM_5},   {SDL_SCANCODE_SEMICOLON, VK_OEM_1},
    {SDL_SCANCODE_APOSTROPHE, VK_OEM_7},  {SDL_SCANCODE_GRAVE, VK_OEM_3},
    {SDL_SCANCODE_COMMA, VK_OEM_COMMA},   {SDL_SCANCODE_PERIOD, VK_OEM_PERIOD},
    {SDL_SCANCODE_SLASH, VK_OEM_2}};

template <class Code>
int lookUp(const std::map<Code, int>& keys, Code code) {
    const auto found = keys.find(code);
    return found == keys.end() ? 0 : found->second;
}

// Of a key that writes no text; else 0.
int commandKeyOf(const SDL_Keysym& key) {
    if (key.sym >= SDLK_F1 && key.sym <= SDLK_F12)
        return VK_F1 + int(key.sym - SDLK_F1);
    // With Num Lock off, the keypad's 7 is Home. With it on, no command is found and writingKeyOf
    // makes it VK_NUMPAD0 + 7.
    const int ofKeypad = key.mod & KMOD_NUM ? 0 : lookUp(keypadWithoutNumLock, key.sym);
    return ofKeypad ? ofKeypad : lookUp(commandKeys, key.sym);
}

// Latin letters go by their label. Digits, and the letters of other scripts, go by their place on an English
// keyboard, so that Ctrl+A exists on every layout.
int writingKeyOf(const SDL_Keysym& key) {
    if (key.sym >= SDLK_a && key.sym <= SDLK_z)
        return 'A' + int(key.sym - SDLK_a);
    // SDL's scancodes run from 1 to 9 and then 0, as the string does: offset 9 gives '0'.
    if (key.scancode >= SDL_SCANCODE_1 && key.scancode <= SDL_SCANCODE_0)
        return "1234567890"[key.scancode - SDL_SCANCODE_1];
    if (key.sym >= SDLK_KP_1 && key.sym <= SDLK_KP_9)
        return VK_NUMPAD0 + 1 + int(key.sym - SDLK_KP_1);
    // Labels come before places: where a comma is printed on the key at the English M, as on
    // French keyboards, it must give VK_OEM_COMMA and not a second 'M'.
    if (const int sign = lookUp(signsByLabel, key.sym))
        return sign;
    if (key.scancode >= SDL_SCANCODE_A && key.scancode <= SDL_SCANCODE_Z)
        return 'A' + int(key.scancode - SDL_SCANCODE_A);
    return lookUp(signsByPosition, key.scancode);
}

void add(InputEvent input) {
    // A press that was held back gets the time and pointer position of its sending, not of the key
    // event.
    input.due = platform::seat().now();
    GetCursorPos(&input.point);
    platform::addInput(input);
}

} // namespace

void Keyboard::TakeKey(const SDL_KeyboardEvent& event) {
    const int command = commandKeyOf(event.keysym), key = command ? command : writingKeyOf(event.keysym);
    // AltGr may be reported with Ctrl, yet it writes characters, so it makes no shortcut. This is
    // set even for unknown keys, since TakeText relies on it.
    shortcut = event.keysym.mod & KMOD_CTRL && !(event.keysym.mod & (KMOD_RALT | KMOD_MODE));
    if (!key)
        return;
    InputEvent input{.kind = InputEvent::Kind::Key,
                     .down = event.type == SDL_KEYDOWN,
                     .key = UINT(key),
                     .repeated = event.repeat != 0};
    // These have no text to wait for. A key without a code has already returned above; what it
    // writes arrives through TakeText as characters.
    if (!input.down || command || shortcut)
        return add(input);
    if (!(event.keysym.mod & KMOD_LALT)) // without text it is a dead key; with Alt, a menu's letter
        input.typed = u'\0';
    press = input;
}

void Keyboard::TakeText(const char* text) {
    // Text that comes with a shortcut is dropped, or Ctrl+A could also write a letter.
    const std::u16string characters = shortcut ? u"" : platform::fromUtf8(text);
    // One UTF-16 unit, such as é, travels with its key. An emoji takes two, so the key goes first
    // without text and both units follow as characters, as does text from an input method that has
    // no key.
    const bool goesWithKey = press && characters.size() == 1;
    if (goesWithKey)
        press->typed = characters[0];
    Flush();
    if (!goesWithKey)
        for (const char16_t character : characters)
            add({.kind = InputEvent::Kind::Character, .character = character});
}

void Keyboard::Flush() {
    if (press)
        add(*std::exchange(press, std::nullopt));
}

// DisplaySeat asks this before it passes the key on, so that the clipboard is up to date when the
// paste happens. Shift with the keypad's 0 counts too while Num Lock is off.
bool IsPasteKey(const SDL_Keysym& key) {
    return (key.mod & KMOD_CTRL && writingKeyOf(key) == 'V') ||
           (key.mod & KMOD_SHIFT && commandKeyOf(key) == VK_INSERT);
}

} // namespace desktop
