// The text editor in a window of its own, driven as a program does that knows only its interfaces, on a
// document whose pages have been recognised. A test that needs more has `editorView()` and `editorFrame()`.
//
//     TEST_F(TecTest, TypingReplacesTheSelection) {
//         open({u"The *qnick fox", u"Second page"});
//         tec.select(4, 5);
//         robot.type(u"quick");
//         EXPECT_EQ(document.text(0), u"The quick fox");
//     }
#pragma once

#include "editor/control/TecTypes.h"
#include "editor/shell/EditorFrame.h"
#include "editor/shell/EditorView.h"
#include "tests/controls/HostedControl.h"
#include "tests/editor/RecognisedDocument.h"
#include "toolkit/engine/LLESelection.h"

using platform::Robot;
using platform::Seen;
using platform::Spot;

class HostedTec : public HostedControl<ITec> {
public:
    explicit HostedTec(RECT place = {0, 0, 900, 640}) : HostedControl(u"Lumeric.Tec", place) {}

    Seen frame() const { return GetWindow(own(), GW_CHILD); }
    Seen view() const { return own().item(AFX_IDW_PANE_FIRST); }
    CEditorFrame& editorFrame() const {
        return *static_cast<CEditorFrame*>(CWnd::FromHandlePermanent(frame()));
    }
    CEditorView& editorView() const { return *editorFrame().GetEditorView(); }

    // Of the open page, without the end of its last paragraph.
    std::u16string text() const {
        std::u16string text = textOf(u"Text");
        while (!text.empty() && (text.back() == u'\r' || text.back() == u'\n'))
            text.pop_back();
        return text;
    }
    std::u16string selection() const { return textOf(u"SelText"); }
    std::u16string textOf(LPCWSTR property) const {
        return std::u16string(platform::view(get(property).bstrVal));
    }
    void select(LONG start, LONG length = 0) const {
        control->put_SelStart(start);
        control->put_SelLength(length);
    }
    // Just inside the left edge of the letter at a text position, on the screen.
    Spot letter(int position) const {
        CEditorView& editor = editorView();
        CRect place;
        EXPECT_TRUE(
            editor.GetLLEDocument().GetObjectRect(editor.GetSelection()->GetLLEObject(position), place));
        editor.DocToClient(static_cast<RECT*>(&place));
        return view().at(place.left + 1, place.CenterPoint().y);
    }

    void run(TECCOMMAND command) const { EXPECT_EQ(control->ExecuteCommand(command), S_OK); }
    bool enabled(TECCOMMAND command) const { return state(command).second; }
    bool checked(TECCOMMAND command) const { return state(command).first; }

private:
    std::pair<bool, bool> state(TECCOMMAND command) const {
        VARIANT_BOOL checked = VARIANT_FALSE, enabled = VARIANT_FALSE;
        EXPECT_EQ(control->GetCommandState(command, &checked, &enabled), S_OK);
        return {checked == VARIANT_TRUE, enabled == VARIANT_TRUE};
    }
};

struct TecTest : testing::Test {
    // Attaches the editor to these pages (see RecognisedDocument::add), shows the first and takes the focus.
    void open(std::initializer_list<std::u16string> pages) {
        for (const std::u16string& page : pages)
            document.add(page);
        document.goTo(0);
        EXPECT_EQ(tec.control->Attach(document.host), S_OK);
        SetFocus(tec.view());
        robot.idle();
    }

    Robot robot;
    RegisteredLibrary library;
    RecognisedDocument document;
    HostedTec tec;
};
