// One of the bar's four drop-down boxes. An entry holds the position of its item description, and the box
// asks its parent for the text.
#pragma once

#include "controls/workflow/bar/BarButton.h"
#include "toolkit/docking/AlphaImageList.h"

class CItemBox : public CWindow {
public:
    bool LoadStrip(UINT bitmap, int expectedCount); // the pictures of the fixed items
    bool Create(HWND parent, UINT id);
    CWindow GetCombo() const; // the plain combo box inside

    // Moves the button to `left` and this box under it. In the compact form the box has no width, and only
    // its list shows when it is dropped.
    void PlaceWith(CBarButton& button, int left, int width, bool compact, WBCMODE mode);

    void Reset(); // no entries, and only the strip's pictures
    SKIN::CAlphaImageList& GetImages() { return m_images; }
    void Insert(int position, int image, int row = -1); // -1: at the end
    void Remove(int position);
    std::vector<int> GetPositions() const;
    int GetSelected() const; // 0 without a selection
    bool Select(int position);

    // The box has the focus only as long as its list is open.
    void ToggleList();
    void OnPressed();
    void OnListClosed();
    void FitList(int leastWidth); // wide enough for every entry

private:
    static constexpr SIZE imageSize{26, 20};

    int FindRow(int position) const; // -1 when no entry has it

    HWND m_hFormerFocus = nullptr;
    SKIN::CAlphaImageList m_strip{imageSize};
    SKIN::CAlphaImageList m_images{imageSize}; // a copy of the strip, and the pictures of links
};
