// An editing view in a plain frame, on a stored document, with a person in front of it.
#pragma once

#include "editor/view/CommandIds.h"
#include "editor/view/HLEView.h"
#include "platform/mfc/Frame.h"
#include "tests/frame/Inside.h"
#include "tests/toolkit/engine/editing/Editor.h"

using platform::Robot;
using platform::Seen;
using platform::Spot;

// A test calls open() before using anything else here: until then `frame` and `view` are null.
// Each open() replaces the previous window, so a `view` pointer kept by a test is good only until
// the next one.
class ViewTest : public InsideLibrary {
protected:
    ViewTest() {
        // Keys reach the frame before they are dispatched, as in an MFC message loop. The check of
        // `frame` covers messages handled while no window is open.
        robot.translate = [this](MSG& message) { return frame && frame->PreTranslateMessage(&message); };
    }
    // The windows must go here, while `stored` is still alive, because members are destroyed only
    // after this body.
    ~ViewTest() override { destroyWindows(); }

    // The old window is closed before its pages are cleared from under it.
    void open(std::initializer_list<store::TextRef> texts, int format = HLE_VIEW_FORMATTEDTEXT) {
        destroyWindows();
        stored.pages.clear();
        stored.orderChanged();
        for (const store::TextRef& text : texts) {
            const auto page = stored.pages.emplace_back(std::make_shared<store::Page>());
            page->id = {stored.id, ++stored.lastPageId};
            page->document = &stored;
            page->text = text;
        }
        // The frame builds its view from this class and gives it the id AFX_IDW_PANE_FIRST, by
        // which it is found below.
        CCreateContext context{.m_pNewViewClass = viewClass};
        frame = static_cast<CFrameWnd*>(frameClass->CreateObject());
        frame->Create(nullptr, u"Editor", WS_OVERLAPPEDWINDOW | WS_VISIBLE, {0, 0, 900, 700}, nullptr,
                      nullptr, 0, &context);
        view = static_cast<CHLEView*>(frame->GetDlgItem(AFX_IDW_PANE_FIRST));
        // No document template is involved, so the first update has to be sent by hand, before the
        // page is opened.
        view->SendMessage(WM_INITIALUPDATE);
        frame->RecalcLayout();
        frame->SetActiveView(view);
        view->SetFocus();
        view->SetViewFormat(format, TRUE);
        ASSERT_TRUE(view->Open(_LS_OBJID{stored.id, 0}) && view->OpenPage(0));
        robot.idle();
    }
    // As `shown` writes it: "a [selected] word", "a caret|".
    void open(std::u16string marked, int format = HLE_VIEW_FORMATTEDTEXT) {
        // Gives the place of a mark and removes it, or -1 if there is none. "[" is taken before
        // "]" is sought, so both places count in the clean text: "a [selected] word" gives 2 and
        // 10.
        const auto take = [&](char16_t mark) {
            const size_t at = marked.find(mark);
            return at == marked.npos ? -1 : (marked.erase(at, 1), int(at));
        };
        const int caret = take(u'|'), begin = take(u'['), end = take(u']');
        open({pageWith(marked)}, format);
        // A missing mark is -1 and loses to the others: "a caret|" selects 7 to 7, and text
        // without marks puts the caret at 0.
        view->SetSelectionByTextPos(std::max({caret, begin, 0}), std::max({caret, end, 0}), TRUE);
    }
    void destroyWindows() {
        // `frame` is null before destruction starts, so messages sent meanwhile don't reach it
        // through the robot. MFC deletes the frame object itself.
        if (frame)
            std::exchange(frame, nullptr)->DestroyWindow();
    }

    LLEDocument& engine() { return view->GetLLEDocument(); }
    std::string text(int page) {
        return platform::toUtf8(engine::PageTree(stored.at(page)->text).string({0, 1 << 20}));
    }
    std::string shown() {
        int begin = 0, end = 0;
        view->GetSelectionTextRange(begin, end);
        std::u16string all = view->GetPageText().text();
        // The later mark goes in first, so that `begin` still fits.
        all.insert(size_t(end), end > begin ? u"]" : u"|");
        all.insert(size_t(begin), end > begin ? u"[" : u"");
        return platform::toUtf8(all);
    }

    Spot at(CPoint inDocument) {
        view->DocToClient(&inDocument);
        return {view->m_hWnd, inDocument};
    }
    // The left edge of the first letter of these words.
    Spot before(const char16_t* words) {
        LLEObject letter{LLE_OBJECT_LETTER, view->GetPageText().Find(words), LLE_BEFORE};
        CRect rect;
        EXPECT_TRUE(engine().GetObjectRect(letter, rect));
        return at({rect.left + 1, rect.CenterPoint().y});
    }

    void run(UINT command) {
        view->PostMessage(WM_COMMAND, command);
        robot.idle();
    }
    // Records what a handler sets instead of changing a menu. A command that no handler enables
    // reads as disabled.
    struct State : CCmdUI {
        bool enabled = false, checked = false;
        CString text;
        void Enable(BOOL on) override { enabled = on; }
        void SetCheck(int on) override { checked = on; }
        void SetText(LPCWSTR newText) override { text = newText; }
    };
    State stateOf(UINT command) {
        State state;
        state.m_nID = command;
        view->OnCmdMsg(command, CN_UPDATE_COMMAND_UI, &state, nullptr);
        return state;
    }
    // Answers the next message box, which must say this.
    void expectMessage(std::u16string words, int button = IDOK) {
        robot.next(Robot::MessageBox, [=, this](Seen box) {
            std::u16string said;
            for (HWND child = GetWindow(box, GW_CHILD); child; child = GetWindow(child, GW_HWNDNEXT))
                said += Seen(child).text();
            EXPECT_NE(said.find(words), said.npos) << platform::toUtf8(said);
            robot.click(box.item(button));
        });
    }
    // The dots of the view that a full repaint changes: what was changed has been painted if there are none.
    int staleDots() {
        // A caret that blinks between the two pictures would count as a difference.
        view->ShowCaret(FALSE);
        const auto shown = Seen(*view).picture();
        view->RedrawWindow();
        const auto fresh = Seen(*view).picture();
        int count = 0;
        for (int y = 0; y < fresh->height; ++y)
            for (int x = 0; x < fresh->width; ++x)
                count += shown->pixel(x, y) != fresh->pixel(x, y);
        return count;
    }
    void snapshot(const std::string& name) { Robot::save(*robot.picture(), name); }

    store::Document stored;
    CRuntimeClass* viewClass = RUNTIME_CLASS(CHLEView);
    CRuntimeClass* frameClass = RUNTIME_CLASS(CFrameWnd);
    CFrameWnd* frame = nullptr;
    CHLEView* view = nullptr;
};
