// Small pictures of a list format: the buttons of the bullets and numbering sheet, and the preview of the
// dialogs that customise one.
#pragma once

#include "editor/dialogs/BulletSlots.h"
#include "editor/dialogs/HLEImageRadioButton.h"

#include <vector>

// The bullets that are offered, with their names.
struct HLENamedBullet {
    WCHAR character;
    UINT nNameID;
};
extern const HLENamedBullet g_HLEBullets[16];
CString HLEGetBulletName(int nCharacter); // empty for any other

// Three paragraphs of a list at three quarters of their size, with bars for their text.
class CHLEListSample {
public:
    struct Layout {
        int left, right; // where the margins are
        int top;         // of the first bar
        int lineStep, paragraphStep;
    };

    bool SetSlot(const CHLEBulletSlot& slot, int nNumberPoints); // false: it was that one already
    const CHLEBulletSlot& GetSlot() const { return m_slot; }
    static int ToPixels(int nTwips);
    static void DrawBar(CDC& dc, int left, int right, int y);
    void Draw(CDC& dc, const Layout& layout);

private:
    CHLEBulletSlot m_slot;
    std::vector<CString> m_lines;
    CFont m_font;
};

class CHLEBulletRadioButton : public CHLEImageRadioButton {
public:
    void SetSlot(const CHLEBulletSlot& slot);
    const CHLEBulletSlot& GetSlot() const { return m_sample.GetSlot(); }

    void GetImageRect(CRect& rect) const override { GetClientRect(rect); }

protected:
    void DrawCaption(CDC& dc, CRect area) override;

private:
    CHLEListSample m_sample;
};

class CHLEBulNumPreview : public CButton {
public:
    void SetSlot(const CHLEBulletSlot& slot);
    void DrawItem(LPDRAWITEMSTRUCT pItem) override;

private:
    CHLEListSample m_sample;
};
