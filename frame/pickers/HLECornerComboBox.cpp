/*
 * One table drives both halves of this picker: it fills the list with names and corner values, and
 * when an entry is drawn it is searched for that value to place the shadow.
 */
#include "frame/pickers/HLECornerComboBox.h"

#include "frame/control/ResourceIds.h"
#include "platform/user/System.h"

static constexpr struct {
    CHLECornerComboBox::Corner corner;
    UINT nameId;
    POINT shadow; // from the middle
} corners[] = {
    {CHLECornerComboBox::None, IDS_CORNER_NONE, {0, 0}},
    {CHLECornerComboBox::TopLeft, IDS_CORNER_TOPLEFT, {-1, -1}},
    {CHLECornerComboBox::TopRight, IDS_CORNER_TOPRIGHT, {1, -1}},
    {CHLECornerComboBox::BottomLeft, IDS_CORNER_BOTTOMLEFT, {-1, 1}},
    {CHLECornerComboBox::BottomRight, IDS_CORNER_BOTTOMRIGHT, {1, 1}},
};

void CHLECornerComboBox::Fill() {
    ResetContent();
    for (const auto& row : corners)
        AddItem(row.nameId, row.corner);
}

static void DrawBox(CDC& dc, const CRect& box, int ground) {
    dc.FillSolidRect(box, GetSysColor(ground));
    dc.Draw3dRect(box, GetSysColor(COLOR_WINDOWTEXT), GetSysColor(COLOR_WINDOWTEXT));
}

void CHLECornerComboBox::DrawSwatch(CDC& dc, CRect swatch, DWORD value) {
    for (const auto& row : corners) {
        if (DWORD(row.corner) != value)
            continue;
        if (row.corner != None) {
            // The smaller box leaves room for both shifts. For BottomRight the shadow moves by (1,
            // 1) and the box by (-1, -1), so a strip two pixels wide shows below and to the right.
            swatch.DeflateRect(1, 1);
            DrawBox(dc, swatch + row.shadow, COLOR_WINDOWTEXT);
        }
        DrawBox(dc, swatch - row.shadow, COLOR_WINDOW);
    }
}
