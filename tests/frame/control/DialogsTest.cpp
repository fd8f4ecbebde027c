// Going to a page, print progress, waiting.
#include "frame/control/DlgPrint.h"
#include "frame/control/DlgWait.h"
#include "frame/control/ResourceIds.h"
#include "frame/pages/DlgGotoPage.h"
#include "tests/frame/Inside.h"
#include "toolkit/support/AppHelper.h"
#include "toolkit/support/NotifyHandler.h"

using namespace platform;

namespace {

class SharedDialogs : public InsideLibrary {
protected:
    // Runs the dialog and answers what it gave.
    template <class Lines>
    INT_PTR run(CDialog& dialog, Lines lines) {
        // DoModal returns when the dialog closes, so the lines have to be with the robot
        // beforehand, and they must end by closing the dialog.
        robot.next(Robot::Dialog, [&](Seen shown) { lines(shown); });
        return dialog.DoModal();
    }
};

} // namespace

TEST_F(SharedDialogs, PageNumberMustExist) {
    // Ten pages with the fifth on view: the current page counts from 0, while m_nPage counts from
    // 1.
    CDlgGotoPage dialog(10, 4, nullptr);
    const INT_PTR result = run(dialog, [&](Seen shown) {
        const Seen page = shown.item(IDC_GOTO_PAGE_EDIT), ok = shown.item(IDOK);
        Robot::save(*shown.picture(), "goto-page");
        EXPECT_TRUE(page.focused());
        EXPECT_TRUE(shown.item(IDC_GOTO_NUMBER).checked());
        EXPECT_FALSE(shown.item(IDC_GOTO_NOTE_EDIT).enabled());
        EXPECT_FALSE(ok.enabled());
        // With ten pages, 1 to 10 are usable. Letters are dropped while typing, so "a7b" leaves 7.
        // 4294967297 is 2^32 + 1 and would pass for page 1 if it wrapped around in 32 bits. The
        // last case leaves 3 in the field for the steps below.
        const struct {
            const char16_t* typed;
            bool usable;
        } cases[] = {{u"0", false},  {u"11", false},         {u"10", true},
                     {u"a7b", true}, {u"4294967297", false}, {u"3", true}};
        for (const auto& c : cases) {
            // The double click selects the old entry and Delete clears it; an empty field must
            // disable OK before the next case is typed.
            robot.doubleClick(page);
            robot.key(VK_DELETE);
            EXPECT_FALSE(ok.enabled());
            robot.type(c.typed);
            EXPECT_EQ(ok.enabled(), c.usable) << toUtf8(c.typed);
        }
        // Unlike typing, a pasted text with a letter in it is refused whole: neither "12" nor "3"
        // with digits added appears.
        SendMessage(page, EM_REPLACESEL, TRUE, reinterpret_cast<LPARAM>(u"12a")); // as pasting does
        EXPECT_EQ(page.text(), u"3");
        // EM_GETSEL packs start and end of the selection into one value; both are 1, so the caret
        // stands behind the "3".
        EXPECT_EQ(SendMessage(page, EM_GETSEL, 0, 0), MAKELONG(1, 1));
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(result, IDOK);
    EXPECT_EQ(dialog.m_nOption, CDlgGotoPage::PageNumber);
    EXPECT_EQ(dialog.m_nPage, 3);
}

TEST_F(SharedDialogs, OtherWaysToAPage) {
    CDlgGotoPage last(10, 4, nullptr);
    EXPECT_EQ(run(last,
                  [&](Seen shown) {
                      robot.click(shown.item(IDC_GOTO_FIRST));
                      // The choice takes effect at the click, before OK is pressed.
                      EXPECT_EQ(last.m_nPage, 1);
                      robot.key(VK_DOWN); // on to the page number, which takes the focus
                      EXPECT_TRUE(shown.item(IDC_GOTO_PAGE_EDIT).focused());
                      // The page number has been chosen but its field is still empty.
                      EXPECT_FALSE(shown.item(IDOK).enabled());
                      robot.click(shown.item(IDC_GOTO_LAST));
                      EXPECT_FALSE(shown.item(IDC_GOTO_PAGE_EDIT).enabled());
                      robot.click(shown.item(IDOK));
                  }),
              IDOK);
    EXPECT_EQ(last.m_nOption, CDlgGotoPage::LastPage);
    EXPECT_EQ(last.m_nPage, 10);

    CDlgGotoPage note(10, 4, nullptr);
    EXPECT_EQ(run(note,
                  [&](Seen shown) {
                      robot.click(shown.item(IDC_GOTO_NOTE));
                      EXPECT_TRUE(shown.item(IDC_GOTO_NOTE_EDIT).focused());
                      // An empty note is no goal, so OK waits for text here too.
                      EXPECT_FALSE(shown.item(IDOK).enabled());
                      robot.type(u"to do");
                      Robot::save(*shown.picture(), "goto-note");
                      robot.key(VK_RETURN);
                  }),
              IDOK);
    EXPECT_EQ(note.m_nOption, CDlgGotoPage::NoteText);
    EXPECT_EQ(note.m_strNote, u"to do");
}

TEST_F(SharedDialogs, ThePageOnViewIsNoGoal) {
    // The current page counts from 0: 0 disables the first page, and 9 of 10 the last. With a
    // single page the last one stays enabled although it is on view. UINT(-1) matches no page, so
    // both stay enabled.
    const struct {
        UINT count, current;
        bool first, last;
    } cases[] = {{10, 0, false, true},
                 {10, 9, true, false},
                 {10, 5, true, true},
                 {1, 0, false, true},
                 {10, UINT(-1), true, true}};
    for (const auto& c : cases) {
        CDlgGotoPage dialog(c.count, c.current, nullptr);
        EXPECT_EQ(run(dialog,
                      [&](Seen shown) {
                          EXPECT_EQ(shown.item(IDC_GOTO_FIRST).enabled(), c.first) << c.current;
                          EXPECT_EQ(shown.item(IDC_GOTO_LAST).enabled(), c.last) << c.current;
                          robot.key(VK_ESCAPE);
                      }),
                  IDCANCEL);
    }
}

TEST_F(SharedDialogs, GotoPageAsksTheHostForHelp) {
    CNotifyHandler& hub = CNotifyHandler::GetInstance();
    CDlgGotoPage dialog(10, 4, nullptr);
    run(dialog, [&](Seen shown) {
        // Clears away any earlier request, so that the one read next comes from F1.
        hub.takeLast();
        robot.key(VK_F1);
        auto request = hub.takeLast();
        ASSERT_TRUE(request);
        EXPECT_EQ(request->code, 0x67);
        EXPECT_EQ(request->window, HWND(shown));
        EXPECT_EQ(request->command, HH_HELP_CONTEXT);
        EXPECT_EQ(request->data, 1420u);

        robot.rightClick(shown.item(IDC_GOTO_LAST));
        request = hub.takeLast();
        ASSERT_TRUE(request);
        // For a right click the request names the control itself and not the dialog.
        EXPECT_EQ(request->window, HWND(shown.item(IDC_GOTO_LAST)));
        EXPECT_EQ(request->command, HH_TP_HELP_CONTEXTMENU);
        // HH_TP_HELP_CONTEXTMENU takes an array of DWORD pairs, a control's id and its help topic;
        // the first entry is therefore the id of the first control listed.
        EXPECT_EQ(reinterpret_cast<const DWORD*>(request->data)[0], DWORD(IDC_GOTO_FIRST));

        // What the question mark in the title bar sends. It asks for the same topic as F1.
        SendMessage(shown, WM_SYSCOMMAND, SC_CONTEXTHELP, 0);
        request = hub.takeLast();
        ASSERT_TRUE(request);
        EXPECT_EQ(request->data, 1420u);
        robot.key(VK_ESCAPE);
    });
}

TEST_F(SharedDialogs, PrintingCanBeCancelled) {
    CWnd view;
    view.CreateEx(0, AfxRegisterWndClass(0), u"", WS_POPUP | WS_VISIBLE, CRect(200, 200, 700, 600), nullptr,
                  0);
    // Cancels once through a key at the button, which has to be handled as a dialog's key, and
    // once through the command itself.
    for (const bool byKey : {false, true}) {
        CPrintingDialog dialog(&view);
        // The controls exist as soon as the dialog is constructed; it runs without DoModal, beside
        // the printing.
        dialog.SetDlgItemText(IDC_PRINTING_DOCUMENT, u"Contract.png");
        dialog.SetDlgItemText(IDC_PRINTING_PRINTER, u"Office printer");
        dialog.SetDlgItemText(IDC_PRINTING_PORT, u"on LPT1:");
        dialog.SetDlgItemText(IDC_PRINTING_PAGE, u"Page 3");
        dialog.ShowWindow(SW_SHOW);
        dialog.UpdateWindow();
        Robot::save(*Seen(dialog).picture(), "printing");
        // The dialog is centred on its owner: the view spans 200 to 700 and 200 to 600, with its
        // middle at 450, 400.
        EXPECT_EQ(CRect(Seen(dialog).rectangle()).CenterPoint(), CPoint(450, 400));
        // TRUE tells the printing to go on, FALSE to stop.
        EXPECT_TRUE(PrintingAbortProc(nullptr, 0));

        // The job's own messages are handled one by one until the person has cancelled.
        dialog.GetDlgItem(IDCANCEL)->SetFocus();
        if (byKey)
            dialog.GetDlgItem(IDCANCEL)->PostMessage(WM_KEYDOWN, WPARAM(VK_ESCAPE), 1);
        else
            dialog.PostMessage(WM_COMMAND, IDCANCEL);
        // The message above is still in the queue; this call handles it, finds the job cancelled
        // and answers FALSE.
        EXPECT_FALSE(PrintingAbortProc(nullptr, 0));
        EXPECT_TRUE(g_bPrintUserAbort);
        EXPECT_FALSE(Seen(dialog).visible());
    }
    const CPrintingDialog next(&view);
    // A new dialog begins a new job, so the earlier cancelling no longer counts.
    EXPECT_TRUE(PrintingAbortProc(nullptr, 0));
    PostQuitMessage(0);
    EXPECT_FALSE(PrintingAbortProc(nullptr, 0));
    MSG message;
    // The abort procedure stops at WM_QUIT but leaves it for the host's own loop. Taking it out
    // here also keeps it from ending a later message loop.
    EXPECT_TRUE(PeekMessage(&message, nullptr, 0, 0, PM_REMOVE) && message.message == WM_QUIT);
}

TEST_F(SharedDialogs, OnlyCancelEndsWaiting) {
    CDlgWait dialog(IDS_WAIT_PAGE, nullptr);
    EXPECT_EQ(run(dialog,
                  [&](Seen shown) {
                      EXPECT_TRUE(shown.item(IDC_WAIT_TEXT).text().starts_with(u"The next page"));
                      Robot::save(*shown.picture(), "wait");
                      // IDOK is what Enter sends in a dialog, even in one without an OK button;
                      // waiting has to go on.
                      SendMessage(shown, WM_COMMAND, IDOK, 0);
                      EXPECT_TRUE(shown.visible());
                      robot.key(VK_ESCAPE);
                  }),
              IDCANCEL);
}

TEST_F(SharedDialogs, TextsFitInEachLanguage) {
    for (const UINT language : {1u, 0u}) {
        GetLumericModule().LoadUIResourceModule(language);
        for (const UINT id : {IDD_GOTOPAGE, IDD_PRINTING, IDD_WAIT}) {
            // Created anew for each language and template, because its texts come from the
            // resource module loaded at that moment.
            CDialog dialog;
            ASSERT_TRUE(dialog.Create(id));
            for (HWND item = GetWindow(dialog, GW_CHILD); item; item = GetWindow(item, GW_HWNDNEXT)) {
                const Seen control(item);
                // The low four bits of a button's style hold its kind. A radio button needs 16
                // pixels beside its text for the circle.
                const int mark = (GetWindowLongPtr(item, GWL_STYLE) & 0xF) == BS_AUTORADIOBUTTON ? 16 : 0;
                CClientDC dc(&dialog);
                // Without the dialog's font the text would be measured in the device context's
                // default one.
                dc.SelectObject(dialog.GetFont());
                CRect needed;
                // DT_CALCRECT measures without drawing. An ampersand that marks an access key adds
                // no width, just as on the control.
                dc.DrawText(CString(control.text()), &needed, DT_CALCRECT | DT_SINGLELINE);
                EXPECT_LE(needed.Width() + mark, control.size().cx) << toUtf8(control.text());
            }
        }
    }
}
