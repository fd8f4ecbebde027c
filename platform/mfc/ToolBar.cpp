/*
 * Runs a tool bar on top of the common toolbar control. The control holds the buttons, and they
 * are read back from it whenever they are needed. CreateEx comes first; then LoadToolBar, or
 * SetButtons and LoadBitmap, fill the bar. Command updates and layout both change buttons through
 * SetButtonStyle, which ends in SetButtonInfo. Layout collects the widths of the buttons, lets
 * flowButtons find the line breaks, and writes these back as wrap states.
 */
#include "platform/core/Machine.h"
#include "platform/mfc/App.h"
#include "platform/mfc/Bars.h"
#include "platform/user/Resource.h"
#include "platform/widgets/ListView.h"

IMPLEMENT_DYNAMIC(CToolBar, CControlBar)

// ---- making and filling -----------------------------------------------------------------------------------

BOOL CToolBar::CreateEx(CWnd* parent, DWORD controlStyle, DWORD style, CRect borders, UINT id) {
    SetBorders(borders);
    // The style argument mixes bar flags with window styles: the former are kept here and taken
    // out of what the window gets.
    m_dwStyle = style & CBRS_ALL;
    // The CCS styles stop the control from placing and sizing itself, which is left to the layout
    // of the bars.
    const DWORD windowStyle = (style & ~CBRS_ALL) | WS_CHILD | controlStyle | CCS_NOPARENTALIGN |
                              CCS_NOMOVEY | CCS_NODIVIDER | CCS_NORESIZE;
    if (!CWnd::Create(TOOLBARCLASSNAMEW, nullptr, windowStyle, CRect(), parent, id))
        return FALSE;
    // The control must know the size of the structure before it is given any button.
    SendMessage(TB_BUTTONSTRUCTSIZE, sizeof(TBBUTTON));
    SetSizes(m_button, m_image);
    return TRUE;
}

void CToolBar::SetSizes(SIZE button, SIZE image) {
    m_button = button;
    m_image = image;
    // Before the window exists the sizes are only remembered; CreateEx sends them later.
    if (m_hWnd) {
        SendMessage(TB_SETBITMAPSIZE, 0, MAKELPARAM(uint64_t(image.cx), uint64_t(image.cy)));
        const SIZE shown = platform::onThisScreen(button); // as high as the texts of boxes among them
        SendMessage(TB_SETBUTTONSIZE, 0, MAKELPARAM(uint64_t(shown.cx), uint64_t(shown.cy)));
    }
}

BOOL CToolBar::LoadToolBar(UINT id) {
    const auto description =
        platform::findToolBar(AfxFindResourceHandle(MAKEINTRESOURCE(int(id)), RT_TOOLBAR), id);
    if (!description)
        return FALSE;
    const std::vector<UINT> commands(description->commands.begin(), description->commands.end());
    // A button is 7 larger than its image each way: images of 16 by 15 give buttons of 23 by 22.
    SetSizes({description->width + 7, description->height + 7}, {description->width, description->height});
    return SetButtons(commands.data(), int(commands.size())) && LoadBitmap(id);
}

BOOL CToolBar::LoadBitmap(UINT id) {
    CImageList images;
    if (!images.Create(id, m_image.cx, 1, RGB(192, 192, 192)))
        return FALSE;
    // The control gets the new list before the old one is deleted, so it never draws from a dead
    // list. After that the member owns the new list.
    SendMessage(TB_SETIMAGELIST, 0, LPARAM(images.m_hImageList));
    m_images.DeleteImageList();
    m_images.Attach(images.Detach());
    return TRUE;
}

// Replaces all the buttons. Without ids it makes count separators, which SetButtonInfo can turn
// into buttons later.
BOOL CToolBar::SetButtons(const UINT* ids, int count) {
    // Deleting the first button moves the others down, so this repeats until none is left and the
    // message fails.
    while (SendMessage(TB_DELETEBUTTON, 0))
        ;
    constexpr int separatorWidth = 8;
    int image = 0;
    for (int index = 0; index < count; ++index) {
        TBBUTTON button{};
        button.fsState = TBSTATE_ENABLED;
        button.iString = -1;
        button.idCommand = ids ? int(ids[index]) : 0;
        button.fsStyle = button.idCommand ? TBSTYLE_BUTTON : TBSTYLE_SEP;
        // Only real buttons use up images: ids 5, 0, 6 get image 0, a separator and image 1. For a
        // separator the same field is its width.
        button.iBitmap = button.idCommand ? image++ : separatorWidth;
        if (!SendMessage(TB_ADDBUTTONSW, 1, reinterpret_cast<LPARAM>(&button)))
            return FALSE;
    }
    return TRUE;
}

// ---- single buttons ---------------------------------------------------------------------------------------

TBBUTTON CToolBar::button(int index) const {
    // Zeroed first, so that the result is defined even if the control fills in nothing.
    TBBUTTON result{};
    SendMessage(TB_GETBUTTON, WPARAM(index), reinterpret_cast<LPARAM>(&result));
    return result;
}

// The style's high word holds the state, with "disabled" in place of "enabled".
static UINT styleOf(const TBBUTTON& button) {
    // TBSTATE_ENABLED is 4, so an enabled button without other states gets a high word of 0, and a
    // disabled one gets 4. SetButtonInfo flips the same bit back.
    return MAKELONG(button.fsStyle, button.fsState ^ TBSTATE_ENABLED);
}

UINT CToolBar::GetItemID(int index) const { return UINT(button(index).idCommand); }

void CToolBar::GetItemRect(int index, LPRECT rectangle) const {
    if (!SendMessage(TB_GETITEMRECT, WPARAM(index), reinterpret_cast<LPARAM>(rectangle)))
        ::SetRectEmpty(rectangle);
}

UINT CToolBar::GetButtonStyle(int index) const { return styleOf(button(index)); }

void CToolBar::SetButtonStyle(int index, UINT style) {
    const TBBUTTON now = button(index);
    SetButtonInfo(index, UINT(now.idCommand), style, now.iBitmap);
}

void CToolBar::GetButtonInfo(int index, UINT& id, UINT& style, int& image) const {
    const TBBUTTON now = button(index);
    id = UINT(now.idCommand);
    style = styleOf(now);
    image = now.iBitmap;
}

// Sends nothing if the button is already as asked. Command updates and layout rely on this, as
// they write every button again and would otherwise cause needless repainting.
void CToolBar::SetButtonInfo(int index, UINT id, UINT style, int image) {
    TBBUTTON changed = button(index);
    const TBBUTTON former = changed;
    changed.idCommand = int(id);
    changed.iBitmap = image;
    changed.fsStyle = BYTE(LOWORD(style));
    changed.fsState = BYTE(HIWORD(style) ^ TBSTATE_ENABLED);
    const bool same = changed.idCommand == former.idCommand && changed.iBitmap == former.iBitmap &&
                      changed.fsStyle == former.fsStyle;
    if (same && changed.fsState == former.fsState)
        return;
    // A change of state alone is made in place. Anything else removes the button and inserts it
    // again at the same index.
    if (same) {
        TBBUTTONINFOW info{};
        info.cbSize = sizeof(info);
        info.dwMask = TBIF_BYINDEX | TBIF_STATE;
        info.fsState = changed.fsState;
        SendMessage(TB_SETBUTTONINFOW, WPARAM(index), reinterpret_cast<LPARAM>(&info));
    } else {
        SendMessage(TB_DELETEBUTTON, WPARAM(index));
        // This began as a copy of the old button, so its string and data survive.
        SendMessage(TB_INSERTBUTTONW, WPARAM(index), reinterpret_cast<LPARAM>(&changed));
    }
}

// ---- commands and tips ------------------------------------------------------------------------------------

namespace {

// Lets command handlers change one button. m_nIndex selects it, so the loop in OnUpdateCmdUI can
// use one object for the whole bar.
class ButtonState : public CCmdUI {
public:
    explicit ButtonState(CToolBar* bar) : bar(bar) { m_pOther = bar; }
    void Enable(BOOL enable) override {
        m_bEnableChanged = TRUE;
        // Disabling also takes away the pressed state, or the button would go on looking held
        // down.
        change(TBBS_DISABLED | (enable ? 0 : TBBS_PRESSED), enable ? 0 : TBBS_DISABLED);
    }
    void SetCheck(int check) override {
        // The values 1 and 2 set checked and indeterminate, others clear both. TBBS_CHECKBOX is
        // added each time, so the first call turns a plain button into a check button.
        change(TBBS_CHECKED | TBBS_INDETERMINATE, TBBS_CHECKBOX | (check == 1   ? TBBS_CHECKED
                                                                   : check == 2 ? TBBS_INDETERMINATE
                                                                                : 0));
    }
    void SetText(LPCWSTR) override {}

private:
    void change(UINT remove, UINT add) {
        const int index = int(m_nIndex);
        // The style is read again for each change, so bits not named here, such as the line wrap,
        // are kept.
        bar->SetButtonStyle(index, (bar->GetButtonStyle(index) & ~remove) | add);
    }
    CToolBar* const bar;
};

} // namespace

void CToolBar::OnUpdateCmdUI(CFrameWnd* target, BOOL disableWithoutHandler) {
    ButtonState item(this);
    item.m_nIndexMax = UINT(GetCount());
    for (item.m_nIndex = 0; item.m_nIndex < item.m_nIndexMax; ++item.m_nIndex) {
        const TBBUTTON now = button(int(item.m_nIndex));
        item.m_nID = UINT(now.idCommand);
        // This also skips separators with a command, which keep the place of a window.
        if (now.fsStyle & TBSTYLE_SEP)
            continue;
        // The bar's own handlers are asked first, and the target only if none of them takes the
        // command.
        if (!CWnd::OnCmdMsg(item.m_nID, CN_UPDATE_COMMAND_UI, &item, nullptr))
            item.DoUpdate(target, disableWithoutHandler);
    }
    UpdateDialogControls(target, disableWithoutHandler); // windows that lie among the buttons
}

INT_PTR CToolBar::OnToolHitTest(CPoint point, TOOLINFO* info) const {
    // Child windows lie on top of the buttons, so they win.
    const INT_PTR child = CWnd::OnToolHitTest(point, info);
    if (child != -1)
        return child;
    for (int index = 0; index < GetCount(); ++index) {
        CRect place;
        GetItemRect(index, place);
        const TBBUTTON now = button(index);
        if (!place.PtInRect(point) || (now.fsStyle & TBSTYLE_SEP) || (now.fsState & TBSTATE_HIDDEN))
            continue;
        // uFlags is left as the caller set it: unlike for a child window, uId is a command here
        // and not a handle.
        if (info && info->cbSize >= offsetof(TOOLINFO, lParam)) {
            info->hwnd = m_hWnd;
            info->rect = place;
            info->uId = UINT_PTR(now.idCommand);
            info->lpszText = LPSTR_TEXTCALLBACKW;
        }
        return now.idCommand;
    }
    return -1;
}

// ---- layout -----------------------------------------------------------------------------------------------

// A line ends at its last separator that fits, which becomes the gap between the lines. Without one it ends
// before the button that doesn't fit.
platform::ButtonFlow platform::flowButtons(const std::vector<ButtonFlow::Button>& buttons, int limit,
                                           int lineHeight) {
    ButtonFlow flow;
    flow.breaks.resize(buttons.size());
    for (size_t first = 0, end = 0; first < buttons.size(); first = end) { // each line
        int x = 0, right = 0, rightOfGroups = 0; // the last two without the separator behind them
        size_t endOfGroups = 0;
        for (end = first; end < buttons.size(); ++end) {
            const auto& button = buttons[end];
            // The first button with a width is accepted even if it exceeds the limit. Without that
            // a narrow limit would leave a line empty and the outer loop would never advance.
            if (!button.separator && right > 0 && x + button.width > limit)
                break;
            x += button.width;
            if (!button.separator) {
                right = x;
            } else if (right > 0) {
                // Separators in front of the first button don't count, so a line can't end before
                // it shows something.
                endOfGroups = end + 1;
                rightOfGroups = right;
            }
        }
        flow.size.cy += lineHeight;
        // Only a line with more behind it goes back to its separator; the last one keeps all it
        // has.
        if (end < buttons.size() && endOfGroups > 0) {
            end = endOfGroups;
            right = rightOfGroups;
            flow.size.cy += buttons[end - 1].width;
        }
        // The mark sits on the last item of a line, as the control wraps after the button that
        // carries it. The very last item gets none.
        flow.breaks[end - 1] = end < buttons.size();
        flow.size.cx = std::max(flow.size.cx, LONG(right));
    }
    return flow;
}

CSize CToolBar::CalcFixedLayout(BOOL stretch, BOOL horizontal) {
    CSize size = layout(-1, horizontal ? LM_HORZ | LM_HORZDOCK : LM_VERTDOCK);
    if (stretch)
        (horizontal ? size.cx : size.cy) = 32767;
    return size;
}

CSize CToolBar::CalcDynamicLayout(int length, DWORD mode) {
    // Without a length, a remembered width or a commit, the bar is measured as a docked one.
    if (length == -1 && !(mode & (LM_MRUWIDTH | LM_COMMIT)))
        return CalcFixedLayout((mode & LM_STRETCH) != 0, (mode & LM_HORZ) != 0);
    return layout(length, mode);
}

CSize CToolBar::layout(int length, DWORD mode) {
    constexpr int endless = 32767;
    std::vector<platform::ButtonFlow::Button> buttons;
    for (int index = 0; index < GetCount(); ++index) {
        const TBBUTTON now = button(index);
        CRect place;
        const bool hidden = now.fsState & TBSTATE_HIDDEN, separator = now.fsStyle & TBSTYLE_SEP;
        // A hidden button takes no width, and a separator's width comes from its iBitmap, so
        // neither needs a rectangle.
        if (!hidden && !separator)
            GetItemRect(index, place);
        // One with a command keeps the place of a window, which counts as a button.
        buttons.push_back({hidden      ? 0
                           : separator ? now.iBitmap
                                       : place.Width(),
                           separator && !now.idCommand});
    }
    const auto flow = [&](int limit) {
        return platform::flowButtons(buttons, limit, platform::onThisScreen(m_button).cy);
    };
    const bool horizontal = mode & (LM_HORZ | LM_HORZDOCK);
    const CSize borders = withBorders(CSize(), horizontal);

    // A docked bar is one line, or as many as it needs to show all its buttons.
    int limit = endless;
    // Borders take part of the room, so the buttons get only what is left.
    if (mode & LM_HORZDOCK)
        limit = m_room - borders.cx;
    else if (mode & LM_VERTDOCK)
        for (limit = 0; limit < flow(endless).size.cx && flow(limit).size.cy > m_room - borders.cy;)
            ++limit;
    // Only a bar that may change its shape follows the length or the remembered width. Others that
    // aren't docked stay on one line.
    if ((m_dwStyle & CBRS_SIZE_DYNAMIC) && !(mode & (LM_HORZDOCK | LM_VERTDOCK))) {
        if (mode & LM_MRUWIDTH)
            limit = m_nMRUWidth;
        else if (mode & LM_LENGTHY) // the narrowest that isn't higher
            for (limit = 0; limit < flow(endless).size.cx && flow(limit).size.cy > length - borders.cy;)
                ++limit;
        else if (length != -1)
            limit = length - borders.cx;
    }
    // In the searches above, the limit starts at 0, with lines as short as possible, and grows
    // until the height fits. It stops at the width of a single line, so the search ends even if
    // the height never fits.
    const platform::ButtonFlow result = flow(limit);
    // The width is remembered so that LM_MRUWIDTH later gives the same lines again.
    if (mode & LM_COMMIT)
        m_nMRUWidth = result.size.cx;
    // With a length and no commit this is only a measurement, and the buttons must stay as they
    // are.
    if (length == -1 || (mode & LM_COMMIT))
        for (int index = 0; index < GetCount(); ++index) {
            const UINT style = GetButtonStyle(index);
            SetButtonStyle(index,
                           result.breaks[size_t(index)] ? style | TBBS_WRAPPED : style & ~TBBS_WRAPPED);
        }
    // A horizontal bar is at least m_height high, even if its buttons need less.
    return withBorders({result.size.cx, std::max(result.size.cy, LONG(horizontal ? m_height : 0))},
                       horizontal);
}
