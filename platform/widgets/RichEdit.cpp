// What formats add to a text field: how runs are measured and drawn, protection, and the event mask.
#include "platform/widgets/RichEdit.h"

#include "platform/core/Modules.h"
#include "platform/core/Text.h"
#include "platform/user/System.h"
#include "platform/user/TabOrder.h"
#include "platform/widgets/Classes.h"
#include "platform/widgets/EditWindow.h"

#include <algorithm>
#include <utility>

namespace platform {

namespace {

// Programs read the control's version from this module: minor version 30 supports UTF-16.
const HMODULE library =
    registerModule({.name = u"RICHED20.DLL", .path = u"RICHED20.DLL", .version = {5, 30, 0, 0}});

// Each mask bit with the member that it switches. takeOver, describe and differences loop over
// this table, so another yes-or-no effect needs a row here and its bit in allFormats. One bit
// serves both masks, as CFE_BOLD equals CFM_BOLD.
constexpr std::pair<DWORD, bool CharacterFormat::*> effects[] = {{CFM_BOLD, &CharacterFormat::bold},
                                                                 {CFM_HIDDEN, &CharacterFormat::hidden},
                                                                 {CFM_PROTECTED, &CharacterFormat::guarded}};
constexpr DWORD allFormats = CFM_BOLD | CFM_HIDDEN | CFM_PROTECTED | CFM_COLOR | CFM_BACKCOLOR | CFM_CHARSET;
// The style bits that setOptions may change. The ECO values equal the ES styles, so they apply to
// the window style without translation.
constexpr DWORD allOptions =
    ECO_AUTOVSCROLL | ECO_AUTOHSCROLL | ECO_NOHIDESEL | ECO_READONLY | ECO_WANTRETURN | ECO_SAVESEL;

// Depends on the font that is selected in the context at the time of the call; paintRun asks once
// before and once after it changes the font.
int ascent(HDC context) {
    TEXTMETRICW metrics{};
    GetTextMetricsW(context, &metrics);
    return metrics.tmAscent;
}

// The caller's cbSize tells which structure stands behind the reference. Casting to CHARFORMAT2 is
// allowed only after this test: a record of 92 bytes ends before crBackColor.
bool isExtended(const CHARFORMAT& record) { return record.cbSize >= sizeof(CHARFORMAT2); }

// Changes only what dwMask names. With the mask CFM_BOLD | CFM_HIDDEN and the effects CFE_BOLD,
// bold goes on, hidden goes off and protection stays as it was.
void takeOver(const CHARFORMAT& record, CharacterFormat& format) {
    // An automatic colour is stored as no colour, so the system's current one is looked up when it
    // is needed.
    const auto colourUnless = [&](DWORD automatic, COLORREF colour) {
        return record.dwEffects & automatic ? std::nullopt : std::optional(colour);
    };
    for (const auto& [bit, member] : effects)
        if (record.dwMask & bit)
            format.*member = record.dwEffects & bit;
    if (record.dwMask & CFM_COLOR)
        format.colour = colourUnless(CFE_AUTOCOLOR, record.crTextColor);
    if (record.dwMask & CFM_BACKCOLOR && isExtended(record))
        format.ground = colourUnless(CFE_AUTOBACKCOLOR, static_cast<const CHARFORMAT2&>(record).crBackColor);
    if (record.dwMask & CFM_CHARSET)
        format.charset = record.bCharSet;
}

// The reverse of takeOver. It reads cbSize, which the caller must have set, and reports every
// format as valid; readFormat then takes bits out of the mask.
void describe(const CharacterFormat& format, CHARFORMAT& record) {
    record.dwMask = allFormats;
    // Assigns rather than adds, which discards whatever effects the caller left in the record; the
    // loop below then adds its own.
    record.dwEffects = (format.colour ? 0 : CFE_AUTOCOLOR) | (format.ground ? 0 : CFE_AUTOBACKCOLOR);
    for (const auto& [bit, member] : effects)
        record.dwEffects |= format.*member ? bit : 0;
    // The colour field gets a usable value even when CFE_AUTOCOLOR is set.
    record.crTextColor = format.colour.value_or(GetSysColor(COLOR_WINDOWTEXT));
    record.bCharSet = format.charset;
    if (isExtended(record))
        static_cast<CHARFORMAT2&>(record).crBackColor = format.ground.value_or(GetSysColor(COLOR_WINDOW));
}

// The mask bits of the formats in which the two differ, 0 if they agree in all of them.
DWORD differences(const CharacterFormat& one, const CharacterFormat& other) {
    DWORD mask = (one.colour != other.colour ? CFM_COLOR : 0) |
                 (one.ground != other.ground ? CFM_BACKCOLOR : 0) |
                 (one.charset != other.charset ? CFM_CHARSET : 0);
    for (const auto& [bit, member] : effects)
        mask |= one.*member != other.*member ? bit : 0;
    return mask;
}

// Adds formats to the plain field. A message enters through handle, which records it in `current`
// and may offer a key to the parent; ask then answers the rich messages and leaves the others to
// Edit. The private overrides supply measuring, drawing, protection and notifications, with the
// formats coming from `model`.
class RichEdit : public Edit {
public:
    using Edit::Edit;
    ~RichEdit() override { DeleteObject(background); }
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    std::vector<int> edges(HDC context, const TextLine& line) const override;
    void paintRun(HDC context, const TextLine& run, const RECT& box, const ItemColours* selected) override;
    HBRUSH ground(HDC context) const override;
    bool mayChange(TextRange range) override;
    void tellChange(UINT code) override;
    bool hasMenu() const override { return false; }

    DWORD readFormat(WPARAM scope, CHARFORMAT& record) const;
    void setFormat(WPARAM scope, const CHARFORMAT& record);
    DWORD setOptions(WPARAM operation, DWORD options);
    LRESULT setText(const SETTEXTEX& how, LPARAM text);
    LRESULT ask(UINT message, WPARAM wParam, LPARAM lParam);

    // While a bit is missing, its notification isn't sent; without ENM_PROTECTED, protected text
    // can be changed freely.
    DWORD events = ENM_NONE;
    HBRUSH background = nullptr; // none: the system's
    MSGFILTER current{};         // the message being handled
};

// Measures run by run and joins the results, with one entry per character after the leading 0.
// Runs with the edges 0, 7, 15 and 0, 6 give 0, 7, 15, 21.
std::vector<int> RichEdit::edges(HDC context, const TextLine& line) const {
    std::vector<int> result{0};
    for (int first = line.first, last; first < line.last; first = last) {
        last = model.endOfRun(first, line.last);
        const CharacterFormat& format = model.formatAt(first);
        // Must come before the measuring, since bold characters have other widths.
        const BoldText bold(context, format.bold);
        const std::vector<int> ofRun = Edit::edges(context, {first, last});
        const int start = result.back();
        // Starts at 1 because a run's first edge is the end of the one before. Hidden characters
        // repeat that edge: they take no width but keep their entry, so indexes still match text
        // positions.
        for (size_t i = 1; i < ofRun.size(); ++i)
            result.push_back(start + (format.hidden ? 0 : ofRun[i]));
    }
    return result;
}

// Expects a run of one format, as it looks only at the first character's.
void RichEdit::paintRun(HDC context, const TextLine& run, const RECT& box, const ItemColours* selected) {
    const CharacterFormat& format = model.formatAt(run.first);
    if (format.hidden)
        return;
    // The run's own ground comes first, so that the selection's colour, filled further down,
    // covers it.
    if (format.ground)
        fill(context, box, *format.ground);
    // A disabled field keeps the text colour that the context already has.
    if (format.colour && enabled())
        SetTextColor(context, *format.colour);
    // Taken before the font may turn bold. If the plain ascent is 12 and the bold one 13, the run
    // moves up by 1 and both stand on the same baseline.
    const int baseline = ascent(context);
    const BoldText bold(context, format.bold);
    // Fills the original box, not the shifted one, so that the selection has an even upper edge
    // across runs.
    if (selected)
        fill(context, box, selected->ground);
    RECT onBaseline = box;
    onBaseline.top += baseline - ascent(context);
    Edit::paintRun(context, run, onBaseline, selected);
}

// Also sets the text colour, as the starting point for runs without a colour of their own. The
// brush remains the control's or the system's; the caller must not delete it. A disabled field
// ignores `background`.
HBRUSH RichEdit::ground(HDC context) const {
    SetTextColor(context, GetSysColor(COLOR_WINDOWTEXT));
    return enabled() && background ? background : GetSysColorBrush(enabled() ? COLOR_WINDOW : COLOR_3DFACE);
}

// The insertion format counts too, so typing with an empty range can also meet protection. One
// protected character is enough to ask the parent, whose answer 0 permits the change.
bool RichEdit::mayChange(TextRange range) {
    bool guarded = model.insertionFormat().guarded;
    for (int position = range.first; position < range.last; ++position)
        guarded = guarded || model.formatAt(position).guarded;
    if (!guarded || !(events & ENM_PROTECTED))
        return true;
    ENPROTECTED record{current, {range.first, range.last}};
    return notify(EN_PROTECTED, record) == 0;
}

// Every code other than EN_CHANGE is tested against ENM_UPDATE.
void RichEdit::tellChange(UINT code) {
    if (events & (code == EN_CHANGE ? ENM_CHANGE : ENM_UPDATE))
        command(code);
}

// Fills the record and returns its mask, reduced to what the whole selection shares.
DWORD RichEdit::readFormat(WPARAM scope, CHARFORMAT& record) const {
    const TextRange range = model.selection();
    if (scope == SCF_DEFAULT) {
        describe(model.defaultFormat(), record);
    } else if (range.length() == 0 && range.first > 0) {
        // With only a caret, a protected character before it is reported itself; otherwise the
        // format that typed text would get.
        const CharacterFormat& before = model.formatAt(range.first - 1);
        describe(before.guarded ? before : model.insertionFormat(), record);
    } else {
        describe(model.insertionFormat(), record);
        // Compares each character with the first. For bold, bold, plain, CFM_BOLD leaves the mask.
        // An empty selection skips the loop and keeps the full mask.
        for (int position = range.first + 1; position < range.last; ++position)
            record.dwMask &= ~differences(model.formatAt(range.first), model.formatAt(position));
    }
    return record.dwMask;
}

// The scopes are bits. SCF_ALL without SCF_SELECTION reformats the whole text and changes the
// default format as well; SCF_DEFAULT, being 0, changes only the default.
void RichEdit::setFormat(WPARAM scope, const CHARFORMAT& record) {
    const auto change = [&](CharacterFormat& format) { takeOver(record, format); };
    if (scope & SCF_ALL)
        model.reformat({0, model.length()}, change);
    if (scope & SCF_SELECTION)
        model.reformat(model.selection(), change);
    else
        model.changeDefaultFormat(change);
    changed(false);
}

DWORD RichEdit::setOptions(WPARAM operation, DWORD options) {
    const DWORD former = style();
    // ECOOP_AND keeps just the options named in both, and a value that is none of the three
    // combining operations replaces them.
    const DWORD wanted = operation == ECOOP_OR    ? former | options
                         : operation == ECOOP_AND ? former & options
                         : operation == ECOOP_XOR ? former ^ options
                                                  : options;
    // Style bits outside allOptions come from the former style, whatever the operation did to
    // them.
    SetWindowLongW(window, GWL_STYLE, LONG((former & ~allOptions) | (wanted & allOptions)));
    return wanted & allOptions;
}

// Converts the text to UTF-16 and sends it through handle as an ordinary message, so a protection
// notice names WM_SETTEXT or EM_REPLACESEL as its cause. A null pointer stands for empty text.
LRESULT RichEdit::setText(const SETTEXTEX& how, LPARAM given) {
    std::u16string text;
    if (given)
        text = how.codepage == CP_UTF16 ? reinterpret_cast<LPCWSTR>(given)
                                        : widen(reinterpret_cast<LPCSTR>(given), how.codepage);
    handle(how.flags & ST_SELECTION ? EM_REPLACESEL : WM_SETTEXT, TRUE,
           reinterpret_cast<LPARAM>(text.c_str()));
    return TRUE;
}

LRESULT RichEdit::handle(UINT message, WPARAM wParam, LPARAM lParam) {
    // Messages nest, as in setText, so the outer one is kept and put back afterwards.
    const MSGFILTER outer = std::exchange(current, {{}, message, wParam, lParam});
    // The parent gets a copy; ask goes on with the original parameters.
    MSGFILTER key = current;
    const bool dropped = isKeyMessage(message) && events & ENM_KEYEVENTS && notify(EN_MSGFILTER, key);
    const LRESULT result = dropped ? 0 : ask(message, wParam, lParam);
    current = outer;
    return result;
}

LRESULT RichEdit::ask(UINT message, WPARAM wParam, LPARAM lParam) {
    // The selection before the message takes effect.
    const TextRange selection = model.selection();
    switch (message) {
    case WM_SETTEXT:
        Edit::handle(message, wParam, lParam);
        if (several()) // a plain field of several lines is silent here
            changed(true);
        return TRUE;
    case WM_GETDLGCODE:
        return Edit::handle(message, wParam, lParam) & ~(has(ES_SAVESEL) ? DLGC_HASSETSEL : 0);
    case EM_SETTEXTEX:
        return setText(*reinterpret_cast<const SETTEXTEX*>(wParam), lParam);
    case EM_GETTEXTEX: {
        const auto& how = *reinterpret_cast<const GETTEXTEX*>(wParam);
        // cb counts bytes, giveText characters: 20 bytes make room for 10.
        const WPARAM room = how.codepage == CP_UTF16 ? how.cb / sizeof(WCHAR) : 0;
        return giveText(how.flags & GT_SELECTION ? model.selected() : model.text(), room, lParam);
    }
    case EM_GETSELTEXT:
        // The message carries no buffer size. The caller must provide the selected length and one
        // more for the terminating null.
        return giveText(model.selected(), WPARAM(selection.length()) + 1, lParam);
    case EM_EXLIMITTEXT:
        return Edit::handle(EM_SETLIMITTEXT, WPARAM(lParam), 0);

    case EM_EXGETSEL:
        return *reinterpret_cast<CHARRANGE*>(lParam) = {selection.first, selection.last}, 0;
    case EM_EXSETSEL: {
        const auto& range = *reinterpret_cast<const CHARRANGE*>(lParam);
        Edit::handle(EM_SETSEL, WPARAM(range.cpMin), range.cpMax);
        // Asks the model again, because `selection` still holds the range from before.
        return model.selection().last;
    }
    case EM_SELECTIONTYPE:
        // One character gives SEL_TEXT, 1; two or more give 1 | 4, which is 5.
        return selection.length() > 1 ? SEL_TEXT | SEL_MULTICHAR : selection.length() ? SEL_TEXT : SEL_EMPTY;
    case EM_GETCHARFORMAT:
        return readFormat(wParam, *reinterpret_cast<CHARFORMAT*>(lParam));
    case EM_SETCHARFORMAT:
        return setFormat(wParam, *reinterpret_cast<const CHARFORMAT*>(lParam)), TRUE;
    case EM_SETBKGNDCOLOR: // with wParam: the system's colour again
        // The new brush is in place before the old one is deleted, so `background` doesn't name a
        // deleted brush.
        DeleteObject(std::exchange(background, wParam ? nullptr : CreateSolidBrush(COLORREF(lParam))));
        return redrawFrame(), 0;

    case EM_GETEVENTMASK:
        return events;
    case EM_SETEVENTMASK:
        return std::exchange(events, DWORD(lParam));
    case EM_SETOPTIONS:
        return setOptions(wParam, DWORD(lParam));
    }
    return Edit::handle(message, wParam, lParam);
}

} // namespace

LRESULT richEditProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return controlProcedure<RichEdit>(window, message, wParam, lParam);
}

} // namespace platform
