// The text field as a class: Edit.cpp is the plain one, RichEdit.cpp overrides what formats change.
#pragma once

#include "platform/user/Drawing.h"
#include "platform/widgets/Control.h"
#include "platform/widgets/Edit.h"
#include "platform/widgets/Scroller.h"
#include "platform/widgets/TextModel.h"

#include <vector>

namespace platform {

class Edit : public Control {
public:
    using Control::Control;
    LRESULT handle(UINT message, WPARAM wParam, LPARAM lParam) override;

protected:
    // The left edge of each character of the line, and the end of the last one.
    virtual std::vector<int> edges(HDC context, const TextLine& line) const;
    // Draws characters of one format in their box; `selected` has the colours of a selection.
    virtual void paintRun(HDC context, const TextLine& run, const RECT& box, const ItemColours* selected);
    virtual HBRUSH ground(HDC context) const;
    bool showsSelection() const { return focused() || has(ES_NOHIDESEL); }
    virtual bool mayChange(TextRange range) { return true; } // asked before the user's change
    virtual void tellChange(UINT code) { command(code); }    // EN_UPDATE and EN_CHANGE
    virtual bool hasMenu() const { return true; }            // for the right button

    bool several() const { return has(ES_MULTILINE); }
    bool locked() const { return has(ES_READONLY); }
    void layout() override;
    void changed(bool tell);

    TextModel model;

private:
    bool wraps() const { return several() && !has(ES_AUTOHSCROLL) && !has(WS_HSCROLL); }

    // Lines and places. A place is in client points.
    RECT textArea() const;
    int lineAt(int position) const;
    std::u16string shown(const TextLine& line) const;
    int lineStart(int lineWidth) const;
    POINT placeOf(int position) const;
    int positionAt(POINT place) const;
    int positionIn(int line, int x) const;

    HBRUSH ringBrush(HDC context) const override { return ground(context); }
    void paint(HDC context) override;
    void paintLine(HDC context, const TextLine& line, int y, ItemColours marked);

    // The user's changes, which respect style and limit.
    void enter(std::u16string text);
    void erase(int from, int to);
    void undo();
    bool copy();
    void select(int anchor, int caret);
    void makeCaret();
    void showCaret();

    bool key(UINT key);
    int moved(UINT key, bool control);
    void character(char16_t typed);
    void pressed(POINT place, bool twice);
    void dragged(POINT place);
    LRESULT dialogCode(const MSG* asked) const;
    void showMenu(LPARAM place); // on the screen; -1: from the keyboard
    bool isExplained(LPARAM place) const;
    LRESULT ask(UINT message, WPARAM wParam, LPARAM lParam);

    std::vector<TextLine> lines{{0, 0}};
    Scroller across{window, SB_HORZ}; // in pixels
    Scroller down{window, SB_VERT};   // in lines
    int lineSize = 1;
    int limit = 0x7FFF;
    static constexpr int margin = 2; // left and right of the text
    char16_t sign = 0;               // shown for each character of a password
    bool modified = false;
    int column = -1;          // where Up and Down aim at, in pixels
    TextRange dragged_{0, 0}; // what the press selected: a dragged selection always contains it
};

} // namespace platform
