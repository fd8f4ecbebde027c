// The window around a TextModel: where its characters are, and what keyboard, mouse and programs do to it.
#include "platform/widgets/EditWindow.h"

#include "platform/core/Text.h"
#include "platform/core/Translation.h"
#include "platform/user/ControlMessages.h"
#include "platform/user/Drawing.h"
#include "platform/user/Input.h"
#include "platform/user/Menu.h"
#include "platform/user/System.h"
#include "platform/user/TabOrder.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/ClipboardText.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

// Turns window messages into changes of a TextModel and draws the result line by line. Messages
// that handle doesn't know go on to ask, and from there to Control. What the user types, pastes or
// deletes goes through enter, which applies styles and the limit, then calls changed; programs'
// texts go to the model directly. After a change of text, layout must run before lines is read
// again, because painting, hit testing and caret movement depend on it. Positions count UTF-16
// units of the text, while places are client pixels that already include scrolling.
constexpr int mostText = INT32_MAX - 1;
constexpr std::u16string_view dialogClass = u"#32770";

} // namespace

// ---- lines and places -----------------------------------------------------------------------------------

RECT Edit::textArea() const {
    RECT area = client();
    area.left += margin;
    area.right = std::max(area.left, area.right - margin);
    // A single line is centred vertically: a height of 24 with a lineSize of 16 moves the top down
    // by 4. A field lower than its line keeps the text at the top.
    area.top += several() ? 1 : std::max(0, (height(area) - lineSize) / 2);
    return area;
}

std::u16string Edit::shown(const TextLine& line) const {
    const size_t length = size_t(line.last - line.first);
    // The sign stands in once for each UTF-16 unit, so indexes into the shown text and into the
    // model stay the same.
    return sign ? std::u16string(length, sign) : model.text().substr(size_t(line.first), length);
}

std::vector<int> Edit::edges(HDC context, const TextLine& line) const {
    const std::u16string text = shown(line);
    // One entry more than there are characters: the first stays 0 and the last is the width of the
    // line. An empty line gives just {0}, so callers may use back() without a test.
    std::vector<int> result(text.size() + 1, 0);
    SIZE size;
    if (!text.empty())
        GetTextExtentExPointW(context, text.data(), int(text.size()), 0, nullptr, result.data() + 1, &size);
    return result;
}

int Edit::lineStart(int lineWidth) const {
    const RECT area = textArea();
    const int room = std::max(0, width(area) - lineWidth);
    // With room for 60 more pixels, centred text starts at 30 and right-aligned text at 59, which
    // leaves a pixel for the caret behind it. A line wider than the area has no room and starts at
    // the left edge, so scrolling reaches all of it.
    const int indent = has(ES_CENTER) ? room / 2 : has(ES_RIGHT) ? std::max(0, room - 1) : 0;
    return area.left + indent - across.position();
}

// Derives everything that depends on text, font or size, in this order: line height, lines, widest
// line, scroll ranges, caret. The height comes first because textArea uses it, and the caret last
// because it needs the lines and the scroll positions.
void Edit::layout() {
    const Measure context(window, font());
    lineSize = std::max(1, lineHeight(context));
    const int room = width(textArea());
    const auto fits = [&](std::u16string_view text, int wide) {
        // The text must be a view into the model's own string, since its position is the distance
        // between the two pointers. A copy would give a meaningless position.
        const int first = int(text.data() - model.text().data());
        const std::vector<int> x = edges(context, {first, first + int(text.size())});
        // Counts the characters that fit: with edges 0, 7, 14, 21 and a width of 15, three edges
        // are not beyond it, so two characters fit.
        return int(std::ranges::upper_bound(x, wide) - x.begin()) - 1;
    };
    // Lines that don't wrap are divided with width 0. A wrapping field passes at least 1, so that
    // a very narrow window isn't mistaken for one that doesn't wrap.
    if (several())
        lines = divideIntoLines(model.text(), wraps() ? std::max(room, 1) : 0, fits);
    else
        lines = {{0, model.length()}};
    // Stays 0 for wrapped text, which has nothing to scroll sideways.
    int widest = 0;
    if (!wraps())
        for (const TextLine& line : lines)
            widest = std::max(widest, edges(context, line).back());
    const bool aside = several() && has(WS_HSCROLL), below = several() && has(WS_VSCROLL);
    // The caret can stand at the right edge of the widest line, so there is one more pixel
    // position than its width. A single-line field has no bar, but showCaret still scrolls it
    // through this range.
    across.resize(widest + 1, room, aside, aside);
    // A page of at least one line lets Page Up and Page Down move even in a window lower than a
    // line.
    down.resize(int(lines.size()), std::max(1, height(textArea()) / lineSize), below, below);
    showCaret();
}

int Edit::lineAt(int position) const {
    const auto line = std::ranges::upper_bound(lines, position, {}, &TextLine::first);
    return int(line - lines.begin()) - 1;
}

POINT Edit::placeOf(int position) const {
    const int number = lineAt(position);
    const TextLine& line = lines[size_t(number)];
    const Measure context(window, font());
    const std::vector<int> x = edges(context, line);
    // A position inside a line break lies behind line.last but still belongs to this line, so it
    // gets the place of the line's end.
    const int index = std::min(position, line.last) - line.first;
    return {lineStart(x.back()) + x[size_t(index)], textArea().top + (number - down.position()) * lineSize};
}

int Edit::positionIn(int number, int place) const {
    const TextLine& line = lines[size_t(number)];
    const Measure context(window, font());
    const std::vector<int> x = edges(context, line);
    place -= lineStart(x.back());
    int index = 0;
    // Goes on to the next edge once the place reaches the middle of a character. With edges 0, 7
    // and 14, place 3 gives index 0, 4 gives 1 and 11 gives 2. Places outside the line give its
    // first or last index.
    while (index + 1 < int(x.size()) && place >= (x[size_t(index)] + x[size_t(index) + 1] + 1) / 2)
        ++index;
    // The position after the last character of a wrapped line belongs to the next line.
    const bool goesOn = number + 1 < int(lines.size()) && lines[size_t(number) + 1].first == line.last;
    // Otherwise lineAt would find the next line, and a click behind the text or the End key would
    // move the caret down a row.
    return goesOn && line.first + index == line.last ? model.previous(line.last) : line.first + index;
}

int Edit::positionAt(POINT place) const {
    const int y = place.y - textArea().top;
    // Division rounds towards zero, so negative heights are shifted first: with a lineSize of 16,
    // y = -1 gives row -1 and not 0. That lets a drag above the text reach the line before the
    // first visible one.
    const int row = (y < 0 ? y - lineSize + 1 : y) / lineSize + down.position();
    return positionIn(std::clamp(row, 0, int(lines.size()) - 1), place.x);
}

// ---- painting -------------------------------------------------------------------------------------------

HBRUSH Edit::ground(HDC context) const {
    return parentColours(context, locked() || !enabled() ? WM_CTLCOLORSTATIC : WM_CTLCOLOREDIT);
}

void Edit::paint(HDC context) {
    const RECT area = client();
    FillRect(context, &area, ground(context));
    // Comes after ground, because the parent may set a text colour in the same context when asked
    // for its colours.
    if (!enabled())
        SetTextColor(context, GetSysColor(COLOR_GRAYTEXT));

    SetBkMode(context, TRANSPARENT);
    const RECT place = textArea();
    // Text that is scrolled sideways must not run over the margins; one extra pixel on each side
    // is left open.
    IntersectClipRect(context, place.left - 1, area.top, place.right + 1, area.bottom);
    const ItemColours marked = itemColours(focused() ? Highlight::Focused : Highlight::Unfocused, true, {});
    const int last = std::min(int(lines.size()), down.position() + down.page()); // none in part
    for (int i = down.position(), y = place.top; i < last; ++i, y += lineSize)
        paintLine(context, lines[size_t(i)], y, marked);
}

// Draws the line in up to three parts: before, behind and inside the selection. For a line from 10
// to 20 and a selection from 14 to 30, these are 10 to 14, nothing, and 14 to 20.
void Edit::paintLine(HDC context, const TextLine& line, int y, ItemColours marked) {
    const std::vector<int> x = edges(context, line);
    const int start = lineStart(x.back());
    const auto draw = [&](int from, int to, const ItemColours* selected) {
        // Each step draws characters of one format. This ends only because endOfRun gives a
        // position behind from.
        while (from < to) {
            const int end = model.endOfRun(from, to);
            const RECT box{start + x[size_t(from - line.first)], y, start + x[size_t(end - line.first)],
                           y + lineSize};
            // Colours set for one run must not carry over to the next.
            const SavedContext saved(context);
            paintRun(context, {from, end}, box, selected);
            from = end;
        }
    };
    // An empty range is clamped to one end of the line, so the whole line is drawn as unselected.
    const TextRange selection = showsSelection() ? model.selection() : TextRange{0, 0};
    const int first = std::clamp(selection.first, line.first, line.last);
    const int last = std::clamp(selection.last, line.first, line.last);
    draw(line.first, first, nullptr);
    draw(last, line.last, nullptr);
    // Comes last, so that the ground of the selection covers whatever the neighbouring characters
    // draw beyond their boxes.
    draw(first, last, &marked);
}

void Edit::paintRun(HDC context, const TextLine& run, const RECT& box, const ItemColours* selected) {
    // Only a selection needs a ground of its own, since paint has filled the window and text is
    // drawn transparently.
    if (selected) {
        fill(context, box, selected->ground);
        SetTextColor(context, selected->text);
    }
    const std::u16string text = shown(run);
    TextOutW(context, box.left, box.top, text.data(), int(text.size()));
}

// ---- changes --------------------------------------------------------------------------------------------

// A handler may change the text again: each change is reported, innermost first.
void Edit::changed(bool tell) {
    // Must come before the first notification: a handler may ask for lines or places, and until
    // now lines describes the old text.
    layout();
    if (tell)
        tellChange(EN_UPDATE);
    redraw();
    if (tell)
        tellChange(EN_CHANGE);
}

// Replaces the selection with the text, or deletes it when the text is empty. Callers test for
// read-only themselves, as only mayChange is asked here.
void Edit::enter(std::u16string text) {
    if (!mayChange(model.selection()))
        return;
    if (has(ES_UPPERCASE))
        text = upper(text);
    if (has(ES_LOWERCASE))
        text = lower(text);
    // The selection makes room, as it is replaced: with a limit of 10, a length of 9 and 3
    // selected, 4 characters may come in. The difference is negative when a program has set a text
    // longer than the limit, which then counts as no room.
    const size_t room = size_t(std::max(0, limit - (model.length() - model.selection().length())));
    const bool tooMuch = text.size() > room;
    if (tooMuch)
        text.resize(room);
    // An empty text deletes the selection only if it was empty from the start. If the limit cut it
    // down to nothing, the selection stays and only EN_MAXTEXT is sent.
    if (!text.empty() || (!tooMuch && model.selection().length())) {
        column = -1;
        modified = true;
        model.replace(text);
        changed(true);
    }
    if (tooMuch)
        command(EN_MAXTEXT);
}

// Deletes a range by selecting it and entering nothing, so the rules of enter hold here too. Both
// callers come here only without a selection, which is why remembering the caret is enough to
// restore the state.
void Edit::erase(int from, int to) {
    if (locked() || from == to)
        return;
    const int caret = model.caret(), length = model.length();
    model.select(from, to);
    enter({});
    // An unchanged length shows that mayChange said no; the range selected above must not stay
    // visible.
    if (model.length() == length) // refused
        model.select(caret, caret);
}

void Edit::undo() {
    if (locked() || !model.canUndo())
        return;
    modified = true;
    model.undo();
    changed(true);
}

// True only if text was really copied, which WM_CUT relies on before it deletes. The text of a
// password is not given out.
bool Edit::copy() { return !sign && model.selection().length() && copyText(window, model.selected()); }

void Edit::select(int anchor, int caret) {
    model.select(anchor, caret);
    showCaret();
    redraw();
}

void Edit::makeCaret() {
    // The caret takes its height from lineSize, so layout must have run before. It is created
    // hidden and is placed before it is shown.
    CreateCaret(window, nullptr, onThisScreen(1), lineSize);
    showCaret();
    ShowCaret(window);
}

// Scrolls first and asks for the place afterwards, since placeOf depends on the scroll positions.
void Edit::showCaret() {
    const int line = lineAt(model.caret());
    bool moved = down.reveal(line, line) != 0;
    if (!wraps()) {
        // Takes margin and scrolling out again to get the offset within the content: a caret at
        // client x 32, with the area starting at 2 and 50 pixels scrolled, is at 80.
        const int x = placeOf(model.caret()).x - textArea().left + across.position();
        moved |= across.reveal(x, x) != 0;
    }
    if (moved)
        redraw();
    // Windows of a thread share one caret, so a field without the focus must leave it alone.
    if (focused()) {
        const POINT place = placeOf(model.caret());
        SetCaretPos(place.x, place.y);
    }
}

// ---- keyboard and mouse ---------------------------------------------------------------------------------

// Where a key takes the caret, -1 for keys that don't.
int Edit::moved(UINT key, bool control) {
    const int caret = model.caret(), number = lineAt(caret);
    const TextLine& line = lines[size_t(number)];
    const auto vertically = [&](int rows) {
        // A single line has no rows, so Up and Down act like Left and Right.
        if (!several())
            return rows < 0 ? model.previous(caret) : model.next(caret);
        // The first vertical step measures the caret and the following ones keep that aim. Passing
        // a short line therefore doesn't lose the column: from x 80 through a line that ends at
        // 30, the caret returns to 80.
        const int aim = column < 0 ? int(placeOf(caret).x) : column;
        const int to = std::clamp(number + rows, 0, int(lines.size()) - 1);
        const int position = positionIn(to, aim);
        column = aim;
        return position;
    };
    // Any other key ends the run of vertical steps, so the next one measures again.
    if (key != VK_UP && key != VK_DOWN && key != VK_PRIOR && key != VK_NEXT)
        column = -1;
    switch (key) {
    case VK_LEFT:
        return control ? model.previousWord(caret) : model.previous(caret);
    case VK_RIGHT:
        return control ? model.nextWord(caret) : model.next(caret);
    case VK_HOME:
        return control ? 0 : line.first;
    case VK_END:
        // A place far to the right makes positionIn stop at the end of the line, including its
        // rule for wrapped lines.
        return control ? model.length() : positionIn(number, INT16_MAX);
    case VK_UP:
        return vertically(-1);
    case VK_DOWN:
        return vertically(1);
    case VK_PRIOR:
        return several() ? vertically(-down.page()) : -1;
    case VK_NEXT:
        return several() ? vertically(down.page()) : -1;
    }
    return -1;
}

bool Edit::key(UINT key) {
    // Control together with Alt is how AltGr arrives, which types characters on many keyboards and
    // must not start a command.
    const bool shift = isDown(VK_SHIFT), control = isDown(VK_CONTROL) && !isDown(VK_MENU);
    if (const int to = moved(key, control); to >= 0) {
        // Without Shift, Left and Right first leave a selection at its end.
        const TextRange selection = model.selection();
        const bool leaves = !shift && !control && selection.length() && (key == VK_LEFT || key == VK_RIGHT);
        const int end = key == VK_LEFT ? selection.first : selection.last;
        // With 3 to 7 selected, Left puts the caret at 3 and Right at 7. With Shift the anchor
        // stays and only the caret moves.
        select(shift ? model.anchor() : leaves ? end : to, leaves ? end : to);
        return true;
    }
    if (key == VK_DELETE || key == VK_INSERT) {
        // Control+Insert copies, Shift+Insert pastes and Shift+Delete cuts. They are sent as
        // messages, so an overriding handle or a subclassed window sees them just like those from
        // a program.
        if (key == VK_INSERT ? control : shift)
            SendMessageW(window, key == VK_INSERT ? WM_COPY : WM_CUT, 0, 0);
        else if (key == VK_INSERT && shift)
            SendMessageW(window, WM_PASTE, 0, 0);
        else if (key == VK_DELETE && model.selection().length())
            SendMessageW(window, WM_CLEAR, 0, 0);
        else if (key == VK_DELETE)
            erase(model.caret(), control ? model.nextWord(model.caret()) : model.next(model.caret()));
        return true;
    }
    if (!control)
        return false;
    switch (key) {
    case 'A':
        return select(0, model.length()), true;
    case 'C':
        return SendMessageW(window, WM_COPY, 0, 0), true;
    case 'X':
        return SendMessageW(window, WM_CUT, 0, 0), true;
    case 'V':
        return SendMessageW(window, WM_PASTE, 0, 0), true;
    case 'Z':
        return SendMessageW(window, WM_UNDO, 0, 0), true;
    }
    return false;
}

void Edit::character(char16_t typed) {
    const bool control = isDown(VK_CONTROL) && !isDown(VK_MENU);
    if (locked())
        return;
    // Backspace comes as \b, and with Control as 0x7F. A selection is deleted as a whole,
    // whichever of the two it is.
    if (typed == u'\b' || typed == 0x7F) {
        const int caret = model.caret();
        if (model.selection().length())
            enter({});
        else
            erase(control ? model.previousWord(caret) : model.previous(caret), caret);
    } else if (typed == u'\r' || typed == u'\n') {
        // Both characters enter a full line break; in a single line they have no effect.
        if (several())
            enter(u"\r\n");
    } else if (typed >= u' ' || (typed == u'\t' && several())) {
        // The characters that Control+A or Control+C also produce are below the space and don't
        // get this far; key has already served them.
        if (!has(ES_NUMBER) || (typed >= u'0' && typed <= u'9'))
            enter(std::u16string(1, typed));
    }
}

void Edit::pressed(POINT place, bool twice) {
    // Found before the focus changes, because makeCaret may scroll the text away from under the
    // mouse.
    const int position = positionAt(place);
    column = -1;
    SetFocus(window);
    SetCapture(window);
    // Keeps what dragged must not lose: the word of a double click or just the position. A
    // password has no words here, as selecting them would show where they end.
    dragged_ = twice && !sign ? model.wordAt(position) : TextRange{position, position};
    if (twice)
        select(dragged_.first, dragged_.last);
    else
        select(isDown(VK_SHIFT) ? model.anchor() : position, position);
    // With Shift the anchor is the fixed point of the drag, not the place of the press.
    if (isDown(VK_SHIFT))
        dragged_ = {model.anchor(), model.anchor()};
}

void Edit::dragged(POINT place) {
    const int position = positionAt(place);
    // After a double click the selection grows by whole words. With the word 4 to 9 pressed,
    // dragging into a word 0 to 3 selects from 9 back to 0, and dragging into a word 10 to 15
    // selects 4 to 15. The anchor changes ends so that the pressed word stays included.
    const bool words = dragged_.length() > 0;
    if (position < dragged_.first)
        select(dragged_.last, words ? model.wordAt(position).first : position);
    else
        select(dragged_.first,
               std::max(dragged_.last,
                        words && position > dragged_.last ? model.wordAt(position - 1).last : position));
}

// A dialog may answer the right click with help on the field.
bool Edit::isExplained(LPARAM place) const {
    // Climbs out of enclosing combo boxes, so that the dialog is asked about the box and not its
    // inner field. A longer class name is cut to 15 characters, which changes neither comparison.
    WCHAR parentClass[16] = {};
    HWND field = window;
    while (GetParent(field) && GetClassNameW(GetParent(field), parentClass, std::ssize(parentClass)) &&
           std::u16string_view(parentClass).starts_with(u"Combo"))
        field = GetParent(field);
    return std::u16string_view(parentClass) == dialogClass && parentsAnswerMenu(field, place);
}

void Edit::showMenu(LPARAM place) {
    // Asking the parents may destroy the window. The local copy lets IsWindow find out without
    // touching the object.
    const HWND field = window;
    if (isExplained(place) || !IsWindow(field))
        return;
    SetFocus(field);
    const int selected = model.selection().length();
    const bool mayWrite = !locked(), mayRead = !sign;
    // The empty rows have no text and become separators.
    const struct {
        const char16_t* text;
        bool enabled;
        UINT message;
        LPARAM lParam;
    } rows[] = {
        {tr(u"&Undo", u"text field"), mayWrite && model.canUndo(), WM_UNDO, 0},
        {},
        {tr(u"Cu&t", u"text field"), mayWrite && mayRead && selected, WM_CUT, 0},
        {tr(u"&Copy", u"text field"), mayRead && selected, WM_COPY, 0},
        {tr(u"&Paste", u"text field"), mayWrite && !clipboardText(field).empty(), WM_PASTE, 0},
        {tr(u"&Delete", u"text field"), mayWrite && selected, WM_CLEAR, 0},
        {},
        {tr(u"Select &All", u"text field"), selected < model.length(), EM_SETSEL, -1},
    };
    const HMENU menu = CreatePopupMenu();
    // Identifiers start at 1 because TrackPopupMenu returns 0 when nothing is chosen: Cut is row 2
    // and has identifier 3.
    for (size_t i = 0; i < std::size(rows); ++i)
        AppendMenuW(menu,
                    rows[i].text ? MF_STRING | (rows[i].enabled ? MF_ENABLED : MF_GRAYED) : MF_SEPARATOR,
                    i + 1, rows[i].text);
    POINT point{GET_X_LPARAM(place), GET_Y_LPARAM(place)};
    // The keyboard gives no place, so the menu opens below the caret's line.
    if (place == -1) {
        point = placeOf(model.caret());
        point.y += lineSize;
        ClientToScreen(field, &point);
    }
    const int chosen =
        TrackPopupMenu(menu, TPM_RETURNCMD | TPM_NONOTIFY, point.x, point.y, 0, field, nullptr);
    DestroyMenu(menu);
    // Only local values are used once the menu has closed, since the field may be gone by then.
    if (chosen > 0)
        SendMessageW(field, rows[chosen - 1].message, 0, rows[chosen - 1].lParam);
}

// Keeps a dialog from giving Enter to its default button, but only for fields of several lines,
// and there only with ES_WANTRETURN or Control held. Asked without a message, it gives just the
// general answer.
LRESULT Edit::dialogCode(const MSG* asked) const {
    LRESULT code = DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS;
    if (several() && asked && asked->message == WM_KEYDOWN && asked->wParam == VK_RETURN &&
        (has(ES_WANTRETURN) || isDown(VK_CONTROL)))
        code |= DLGC_WANTMESSAGE;
    return code;
}

// ---- messages -------------------------------------------------------------------------------------------

LRESULT Edit::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE: {
        const auto* description = reinterpret_cast<const CREATESTRUCTW*>(lParam);
        // Must be set before layout, which measures the signs and not the text.
        if (has(ES_PASSWORD))
            sign = u'\u25CF';
        if (description->lpszName)
            model.assign(description->lpszName);
        layout();
        return 0;
    }
    case WM_SETFONT:
        Control::handle(message, wParam, lParam);
        // The height of a caret is fixed when it is created, so a new font needs a new one.
        if (focused())
            makeCaret();
        return 0;
    case WM_SETTEXT:
        model.assign(lParam ? reinterpret_cast<LPCWSTR>(lParam) : u"");
        modified = false;
        column = -1;
        // A new text for several lines is not reported to the parent, one for a single line is.
        // Neither limit nor case styles apply here.
        changed(!several());
        return TRUE;
    case WM_GETTEXTLENGTH:
        return model.length();
    case WM_GETTEXT:
        return giveText(model.text(), wParam, lParam);
    case WM_GETDLGCODE:
        return dialogCode(reinterpret_cast<const MSG*>(lParam));

    case WM_SETFOCUS:
        Control::handle(message, wParam, lParam);
        makeCaret();
        return command(EN_SETFOCUS), 0;
    case WM_KILLFOCUS:
        DestroyCaret();
        Control::handle(message, wParam, lParam);
        return command(EN_KILLFOCUS), 0;

    case WM_KEYDOWN:
        if (key(UINT(wParam)))
            return 0;
        break;
    case WM_CHAR:
        return character(char16_t(wParam)), 0;

    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        pressed({GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)}, message == WM_LBUTTONDBLCLK);
        return 0;
    case WM_MOUSEMOVE:
        if (GetCapture() == window) {
            const POINT place{GET_X_LPARAM(lParam), GET_Y_LPARAM(lParam)};
            dragged(place);
            repeatOutside(place);
        }
        return 0;
    case WM_LBUTTONUP:
        if (GetCapture() == window)
            ReleaseCapture();
        return 0;
    case WM_MOUSEWHEEL:
        // If there is nothing to scroll, the wheel is left to Control.
        if (!several() || down.last() == 0)
            break;
        if (down.wheel(wParam))
            redraw();
        return 0;
    case WM_VSCROLL:
    case WM_HSCROLL: {
        Scroller& bar = message == WM_VSCROLL ? down : across;
        // One step is a line: 1 in down, which counts lines, but lineSize in across, which counts
        // pixels.
        if (bar.scroll(wParam, message == WM_VSCROLL ? 1 : lineSize)) {
            redraw();
            command(message == WM_VSCROLL ? EN_VSCROLL : EN_HSCROLL);
        }
        return 0;
    }

    case WM_CONTEXTMENU:
        if (!hasMenu())
            break;
        return showMenu(lParam), 0;
    case WM_COPY:
        return copy();
    case WM_CUT:
        // A read-only field still copies. If copying fails, nothing is deleted.
        if (copy() && !locked())
            enter({});
        return 0;
    case WM_CLEAR:
        if (!locked())
            enter({});
        return 0;
    case WM_PASTE: {
        std::u16string text = clipboardText(window);
        // A single line takes the text up to its first break: from "ab\r\ncd" only "ab" is pasted.
        if (!several())
            text = text.substr(0, text.find_first_of(u"\r\n"));
        // A number field refuses a text with any other character as a whole: "12a" enters nothing,
        // not 12.
        const bool fits = !has(ES_NUMBER) || text.find_first_not_of(u"0123456789") == std::u16string::npos;
        if (!locked() && fits && !text.empty())
            enter(text);
        return 0;
    }
    case WM_UNDO:
    case EM_UNDO:
        return undo(), TRUE;
    }
    return ask(message, wParam, lParam);
}

// The messages that programs use to query and set, as opposed to user input.
LRESULT Edit::ask(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case EM_GETSEL: {
        const TextRange selection = model.selection();
        if (wParam)
            *reinterpret_cast<DWORD*>(wParam) = DWORD(selection.first);
        if (lParam)
            *reinterpret_cast<DWORD*>(lParam) = DWORD(selection.last);
        // The result has 16 bits for each end, so larger positions are reported as 0xFFFF; the two
        // pointers receive them in full.
        return MAKELRESULT(std::min(selection.first, 0xFFFF), std::min(selection.last, 0xFFFF));
    }
    case EM_SETSEL:
        // A negative start drops the selection at the caret, and a negative end means the end of
        // the text. So 0 and -1 select everything, as the menu does.
        if (int(wParam) < 0)
            model.select(model.caret(), model.caret());
        else
            model.select(int(wParam), int(lParam) < 0 ? model.length() : int(lParam));
        showCaret();
        redraw();
        return 0;
    case EM_REPLACESEL:
        // Bypasses enter: read-only, limit and case styles bind the user, not the program.
        model.replace(lParam ? reinterpret_cast<LPCWSTR>(lParam) : u"");
        if (!wParam)
            model.forgetUndo();
        modified = true;
        return changed(true), 0;
    case EM_SCROLLCARET:
        return showCaret(), TRUE;

    case EM_GETMODIFY:
        return modified;
    case EM_EMPTYUNDOBUFFER:
        return model.forgetUndo(), 0;
    case EM_SETLIMITTEXT:
        // Zero and values that are too large both mean the highest limit. Text already there isn't
        // shortened.
        return limit = wParam && wParam < mostText ? int(wParam) : mostText, 0;
    case EM_GETLIMITTEXT:
        return limit;
    case EM_SETREADONLY:
        SetWindowLongW(window, GWL_STYLE, LONG(wParam ? style() | ES_READONLY : style() & ~ES_READONLY));
        redrawFrame();
        return TRUE;
    case EM_GETLINECOUNT:
        return LRESULT(lines.size());
    case EM_GETFIRSTVISIBLELINE:
        return several() ? down.position() : 0;
    case EM_POSFROMCHAR: {
        // The length itself is allowed and gives the place behind the last character.
        if (int(wParam) < 0 || int(wParam) > model.length())
            return -1;
        const POINT place = placeOf(int(wParam));
        return MAKELRESULT(place.x, place.y);
    }
    }
    return Control::handle(message, wParam, lParam);
}

LRESULT editProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<Edit>(window, message, wParam, lParam);
}

} // namespace platform
