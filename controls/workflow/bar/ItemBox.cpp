/*
 * Wraps an extended combo box whose entries carry only the position of an item description and a
 * picture number. Callers speak in positions, and the box translates them to rows by searching its
 * entries, so rows may shift when entries come and go. Opening the list from the button records
 * who had the focus, and closing it hands the focus back. LoadStrip has to come before Create,
 * because Create fills the image list from the strip.
 */
#include "controls/workflow/bar/ItemBox.h"

#include "frame/control/Platform.h"
#include "platform/atl/Module.h"
#include "platform/gdi/Font.h"
#include "platform/user/System.h"
#include "platform/widgets/ComboBoxEx.h"

#include <algorithm>

namespace {
constexpr int firstWidth = 150, gapUnderButton = 3, textMargin = 10;
int GetDroppedHeight() { return ground::onThisScreen(300); }
} // namespace

bool CItemBox::LoadStrip(UINT bitmap, int expectedCount) {
    m_strip.LoadAlpha(_AtlBaseModule.GetResourceInstance(), bitmap);
    return m_strip.GetImageCount() == expectedCount;
}

bool CItemBox::Create(HWND parent, UINT id) {
    // The height of a combo box at creation includes its dropped list.
    RECT place{0, 0, firstWidth, GetDroppedHeight()};
    if (!CWindow::Create(WC_COMBOBOXEX, parent, place, nullptr,
                         WS_CHILD | WS_VISIBLE | WS_CLIPSIBLINGS | CBS_DROPDOWNLIST, 0, id))
        return false;
    SendMessage(CCM_SETUNICODEFORMAT, TRUE);
    Reset(); // the pictures decide its height
    return true;
}

CWindow CItemBox::GetCombo() const { return reinterpret_cast<HWND>(SendMessage(CBEM_GETCOMBOCONTROL)); }

void CItemBox::PlaceWith(CBarButton& button, int left, int width, bool compact, WBCMODE mode) {
    button.SetButtonStyle(CBarButton::itemButton |
                          (compact && mode == WBC_MODE_123 ? CBarButton::dropDownPart : 0));
    const int height = ground::onThisScreen(barButtonHeight); // it grows as the box does
    button.MoveWindow(left, 0, width, height);
    // The box has no width here, and its lower edge is level with the button's, so that the list
    // drops from there. With a button of 40 and a box of 24 its top is at 16.
    if (compact)
        MoveWindow(left, height - GetRectInParent(*this).Height(), 0, GetDroppedHeight());
    else
        MoveWindow(left, height + gapUnderButton, width, GetDroppedHeight());
}

void CItemBox::Reset() {
    SendMessage(CB_RESETCONTENT);
    // Starting again from the strip drops the pictures added for links, so their image numbers no
    // longer hold after a reset.
    m_images = m_strip;
    SendMessage(CBEM_SETIMAGELIST, 0, reinterpret_cast<LPARAM>(HIMAGELIST(m_images)));
}

void CItemBox::Insert(int position, int image, int row) {
    COMBOBOXEXITEMW entry{.mask = CBEIF_TEXT | CBEIF_IMAGE | CBEIF_SELECTEDIMAGE | CBEIF_LPARAM,
                          .iItem = row,
                          .pszText = LPSTR_TEXTCALLBACKW,
                          .iImage = image,
                          .iSelectedImage = image,
                          .lParam = position};
    SendMessage(CBEM_INSERTITEMW, 0, reinterpret_cast<LPARAM>(&entry));
}

void CItemBox::Remove(int position) {
    if (const int row = FindRow(position); row >= 0)
        SendMessage(CBEM_DELETEITEM, WPARAM(row));
}

std::vector<int> CItemBox::GetPositions() const {
    std::vector<int> positions;
    for (LRESULT row = 0, count = SendMessage(CB_GETCOUNT); row < count; ++row)
        positions.push_back(int(SendMessage(CB_GETITEMDATA, WPARAM(row))));
    return positions;
}

// Rows are counted from 0. With entries for positions 5, 9 and 12, position 9 is in row 1.
int CItemBox::FindRow(int position) const {
    const std::vector<int> positions = GetPositions();
    const auto found = std::ranges::find(positions, position);
    return found == positions.end() ? -1 : int(found - positions.begin());
}

int CItemBox::GetSelected() const {
    // Without a selection both messages give -1, which becomes 0. Position 0 therefore looks the
    // same as no selection.
    return std::max(0, int(SendMessage(CB_GETITEMDATA, WPARAM(SendMessage(CB_GETCURSEL)))));
}

bool CItemBox::Select(int position) {
    const int row = FindRow(position);
    return row >= 0 && SendMessage(CB_SETCURSEL, WPARAM(row)) == row;
}

void CItemBox::ToggleList() {
    const CWindow combo = GetCombo();
    const bool opens = !combo.SendMessage(CB_GETDROPPEDSTATE);
    if (opens) {
        // This must come before the focus moves, or the former owner would be lost.
        OnPressed();
        ::SetFocus(combo);
    }
    combo.SendMessage(CB_SHOWDROPDOWN, opens);
}

void CItemBox::OnPressed() {
    // When the combo box already has the focus, the owner noted earlier stays.
    if (const HWND hFocus = GetFocus(); hFocus != GetCombo())
        m_hFormerFocus = hFocus;
}

// A box that kept the focus would take the keys that are meant for the document, and change its choice.
void CItemBox::OnListClosed() {
    // The note is cleared in any case, so it serves one closing only. If the focus has meanwhile
    // gone elsewhere, it is left there.
    if (const HWND hFormer = std::exchange(m_hFormerFocus, nullptr); hFormer && GetFocus() == GetCombo())
        ::SetFocus(hFormer);
}

void CItemBox::FitList(int leastWidth) {
    CWindow combo = GetCombo();
    const HDC hdc = combo.GetDC();
    const HGDIOBJ formerFont = SelectObject(hdc, GetStockObject(DEFAULT_GUI_FONT));
    int widest = 0;
    for (LRESULT row = 0, count = SendMessage(CB_GETCOUNT); row < count; ++row) {
        WCHAR text[MAX_PATH] = {};
        COMBOBOXEXITEMW entry{.mask = CBEIF_TEXT, .iItem = row, .pszText = text, .cchTextMax = MAX_PATH};
        // The texts come through the callback here too, so the parent must be able to answer for
        // every entry.
        SendMessage(CBEM_GETITEMW, 0, reinterpret_cast<LPARAM>(&entry));
        CRect extent(0, 0, 0, 0);
        DrawText(hdc, text, -1, &extent, DT_SINGLELINE | DT_NOPREFIX | DT_CALCRECT);
        widest = std::max(widest, extent.Width());
    }
    // The former font goes back before the device context is released.
    SelectObject(hdc, formerFont);
    combo.ReleaseDC(hdc);
    // A widest text of 120 with scroll bars of 17 gives 120 + 26 + 10 + 34 = 190. A least width of
    // 150 leaves that, and one of 200 overrides it.
    const int width = widest + imageSize.cx + textMargin + 2 * GetSystemMetrics(SM_CXVSCROLL);
    combo.SendMessage(CB_SETDROPPEDWIDTH, WPARAM(std::max(width, leastWidth)));
}
