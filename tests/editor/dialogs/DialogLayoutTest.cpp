// The templates of the formatting dialogs and of the control's property pages, measured in English.
#include "editor/control/ResourceIds.h"
#include "frame/control/ResourceIds.h"
#include "tests/editor/dialogs/DialogRig.h"

#include <set>

namespace {

// A template is measured only if its id stands here, so a new dialog has to be added by hand.
constexpr UINT templates[] = {
    IDD_HLE_FONT,     IDD_HLE_PARAGRAPH,     IDD_HLE_TABS,          IDD_HLE_BORDERS,  IDD_HLE_SHADING,
    IDD_HLE_SHADOW,   IDD_HLE_LINE,          IDD_HLE_DROPCAP,       IDD_HLE_FIND,     IDD_HLE_REPLACE,
    IDD_HLE_MARK,     IDD_HLE_BULLETS,       IDD_HLE_NUMBERING,     IDD_HLE_STYLES,   IDD_HLE_NEWSTYLE,
    IDD_HLE_OUTLINE,  IDD_HLE_CUSTOM_BULLET, IDD_HLE_CUSTOM_NUMBER, IDD_HLE_LANGUAGE, IDD_HLE_HYPERLINK,
    IDD_TEC_GENERAL,  IDD_TEC_PROOFING,      IDD_TEC_COLOR,         IDD_TEC_TOOLBAR,  IDD_TEC_MENU,
    IDD_TEC_TOOLTIPS, IDD_TEC_REDACT};

struct DialogLayout : DialogTest {
    // Calls `check` with the controls of each template.
    void forEachTemplate(std::function<void(Seen dialog, const std::vector<Seen>& controls)> check) {
        open(u"|");
        for (const UINT id : templates) {
            SCOPED_TRACE(id);
            // Without a dialog procedure no code fills or moves the controls: what is measured is
            // the bare template.
            const HWND dialog = CreateDialog(AfxGetResourceHandle(), MAKEINTRESOURCE(id), *frame, nullptr);
            // A failed assertion returns from this function, so one template that can't be created
            // ends the loop for those after it.
            ASSERT_TRUE(dialog);
            std::vector<Seen> controls;
            for (HWND each = GetWindow(dialog, GW_CHILD); each; each = GetWindow(each, GW_HWNDNEXT))
                controls.emplace_back(each);
            check(dialog, controls);
            DestroyWindow(dialog);
        }
    }
};

// Check boxes, radio buttons and group boxes have the window class Button too; the type bits tell
// them apart. For other classes the result is empty, and comparing it with a BS_ value gives
// false.
std::optional<LONG> buttonKind(Seen control) {
    if (control.className() != u"Button")
        return std::nullopt;
    return GetWindowLong(control, GWL_STYLE) & BS_TYPEMASK;
}

// The pixels of a control's width that its text can't use.
int marginOf(Seen control) {
    const std::optional<LONG> kind = buttonKind(control);
    // A check box 100 pixels wide thus has 80 for its words, a push button of that width 92.
    return !kind ? 0 : kind == BS_PUSHBUTTON || kind == BS_DEFPUSHBUTTON ? 8 : 20;
}

TEST_F(DialogLayout, ControlsStayInsideAndApart) {
    forEachTemplate([](Seen dialog, const std::vector<Seen>& controls) {
        const CRect client(dialog.at(0, 0).onScreen(), dialog.size());
        for (const Seen one : controls) {
            const CRect place = one.rectangle();
            // The common part equals the control's own rectangle only if no edge lies outside the
            // client area.
            EXPECT_EQ(place & client, place) << GetDlgCtrlID(one);
            for (const Seen other : controls) {
                const CRect common = place & CRect(other.rectangle());
                // A group box may surround another control, but only as a whole: the common part
                // must be the full rectangle of the inner one. A control that crosses the frame
                // fails.
                const bool framed = (buttonKind(one) == BS_GROUPBOX && common == other.rectangle()) ||
                                    (buttonKind(other) == BS_GROUPBOX && common == place);
                const bool apart =
                    common.IsRectEmpty() || common.Width() <= 2; // a spin button joins its field
                // The loops bring up each pair in both orders, and each control with itself, which
                // the first condition lets pass.
                EXPECT_TRUE(HWND(one) == other || framed || apart)
                    << GetDlgCtrlID(one) << " and " << GetDlgCtrlID(other);
            }
        }
    });
}

TEST_F(DialogLayout, TextsHaveRoomToGrowByAThird) {
    forEachTemplate([](Seen dialog, const std::vector<Seen>& controls) {
        CClientDC dc(nullptr);
        // The width of a text depends on the font, so the dialog's own is used. It is taken out
        // again below, before the DC goes.
        const HGDIOBJ former = SelectObject(dc, HFONT(SendMessage(dialog, WM_GETFONT, 0, 0)));
        for (const Seen control : controls) {
            if (control.text().empty() || buttonKind(control) == BS_OWNERDRAW)
                continue;
            CRect text;
            dc.DrawText(control.text().c_str(), -1, text, DT_CALCRECT | DT_SINGLELINE);
            // A button counts as one line. Another control has as many lines as its height holds,
            // at least one: 40 pixels at a text height of 13 give 3.
            const int lines = buttonKind(control) ? 1 : std::max(control.size().cy / text.Height(), 1);
            // The text is measured as a single line. One of 90 pixels needs 120, which a label
            // with two lines of 60 just provides.
            EXPECT_GE(lines * (control.size().cx - marginOf(control)), text.Width() * 4 / 3)
                << platform::toUtf8(control.text());
        }
        SelectObject(dc, former);
    });
}

TEST_F(DialogLayout, NoTwoControlsShareAKey) {
    forEachTemplate([](Seen dialog, const std::vector<Seen>& controls) {
        std::set<WCHAR> keys;
        const auto add = [&](Seen window) {
            // In lower case "&Find" and "&format" claim the same key, as they do for a person at
            // the keyboard.
            const CString text = CString(window.text().c_str()).MakeLower();
            if (const int mark = text.Find(u'&'); mark >= 0)
                EXPECT_TRUE(keys.insert(text[mark + 1]).second) << platform::toUtf8(window.text());
        };
        add(dialog); // a page's tab
        std::ranges::for_each(controls, add);
    });
}

} // namespace
