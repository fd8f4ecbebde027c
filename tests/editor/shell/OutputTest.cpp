/*
 * Tests what leaves the editor and what comes back: sheets sent to a simulated printer, pages read
 * aloud, and a picture that another program changes. Printing is judged by counting lines of ink
 * on the finished sheets, speech by the texts that a sound output in memory has kept. For pictures
 * the fixture itself acts as the launcher: it notes the file the editor hands out, lets the test
 * write to it, and gives the editor time to fetch the result. Printers, launcher and sound output
 * are set for the whole process, and answers to dialogs have to be queued before the call that
 * opens them.
 */
#include "tests/editor/shell/ShellRig.h"

#include "editor/shell/EditorViewIds.h"
#include "frame/control/DlgPrint.h"
#include "platform/dialogs/Shell.h"
#include "platform/gdi/Printer.h"
#include "platform/mfc/App.h"
#include "tests/editor/PictureFiles.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/speech/MemorySound.h"
#include "toolkit/support/AppUtils.h"

#include <climits>

namespace {

using Failure = platform::PrinterFact::Failure;

// The pages have 1, 2, no and 4 lines, page 2 being unrecognised, so a string of line counts tells
// which pages were printed and in what order: "42" means page 3, then page 1. The print dialog is
// off unless a test turns it on.
struct Printing : ShellTest {
    Printing() {
        usePrinter(Failure::Nowhere);
        open({u"H", u"H\nH"}); // page n has n lines
        addUnrecognisedPage();
        document.add(u"H\nH\nH\nH");
        tec.control->put_EnablePrintDialog(VARIANT_FALSE);
    }
    // The number of lines on each sheet of the finished jobs since the last call.
    static std::string printed() {
        std::string lines;
        // Jobs that failed or were aborted contribute no sheets, so an empty result means that
        // nothing was finished, not that nothing was begun.
        for (const auto& job : platform::printJobs())
            for (const auto& sheet :
                 job->state == platform::PrintJob::State::Done ? job->pages : decltype(job->pages)()) {
                int count = 0;
                // Looks at a strip 100 pixels wide and 300 high in the upper left corner. A line
                // of text counts once, at the row where ink follows a blank row.
                for (int y = 0, formerInk = false; y < 300; ++y) {
                    bool ink = false;
                    for (int x = 0; x < 100; ++x)
                        ink = ink || GetGValue(sheet->pixel(x, y)) < 128;
                    count += ink && !std::exchange(formerInk, ink);
                    // The exchange above is skipped on blank rows, so this has to note them.
                    // Without it the rows ink, blank, ink would give 1 line and not 2.
                    formerInk = ink;
                }
                lines += std::to_string(count);
            }
        // Forgetting the jobs keeps the sheets of one call out of the next expectation.
        platform::forgetPrintJobs();
        return lines;
    }
};

TEST_F(Printing, RangesRunEitherWayAndSkipPagesWithoutText) {
    model.goTo(1, false);
    // Both ends are included, a range may run downwards, and an end beyond the document means the
    // last page: 1 to 70000 prints pages 1 and 3, and UINT_MAX twice prints page 3 alone.
    const struct {
        UINT from, to;
        const char* sheets;
    } ranges[] = {{0, 3, "124"}, {3, 1, "42"}, {1, 70000, "24"}, {UINT_MAX, UINT_MAX, "4"}};
    for (const auto& [from, to, sheets] : ranges) {
        tec.editorView().PrintText(TRUE, from, to);
        EXPECT_EQ(printed(), sheets);
        EXPECT_EQ(tec.editorView().GetOpenedPageIndex(), 1);
    }
    tec.control->PrintTextEx(0, 1);
    EXPECT_EQ(printed(), "12");
    // Without a range the open page is printed, here page 1 with its two lines.
    tec.control->PrintText();
    EXPECT_EQ(printed(), "2");
}

TEST_F(Printing, TheDialogOffersTheSelectedPagesAndAFile) {
    tec.control->put_EnablePrintDialog(VARIANT_TRUE);
    const auto printWith = [&](UINT mnemonic) {
        // The answer runs after printWith has returned, so the mnemonic is captured by value; a
        // reference to the parameter would dangle by then.
        robot.next(Robot::Print, [&, mnemonic](Seen dialog) {
            robot.key(mnemonic, {VK_MENU});
            robot.click(dialog.item(IDOK));
        });
    };
    // Pages 1 to 3 are selected and page 0 is not. Page 2 has no text, which leaves the sheets
    // "24".
    for (const int page : {0, 1, 2, 3})
        model.setState(document[page],
                       (document[page].state & ~HM::PS_SELECTED) | (page ? HM::PS_SELECTED : 0));
    printWith('S');
    tec.control->PrintText();
    EXPECT_EQ(printed(), "24");

    printWith('L');
    robot.next(Robot::File, [&] { robot.key(VK_ESCAPE); });
    tec.control->PrintText();
    // Asks for the jobs themselves because printed() would also be empty for a job that was
    // started and then given up.
    EXPECT_TRUE(platform::printJobs().empty());
    printWith('L');
    answerFileDialog(robot, rig.folder.file(u"sheets.pdf"));
    tec.control->PrintText();
    ASSERT_EQ(platform::printJobs().size(), 1u);
    EXPECT_EQ(platform::printJobs().front()->output, rig.folder.file(u"sheets.pdf"));
    // One line means page 0, although pages 1 to 3 are still selected: the choice made in the
    // first dialog does not carry over.
    EXPECT_EQ(printed(), "1");
}

TEST_F(Printing, TheDesktopApplicationRefusesItsOwnPdfPrinter) {
    platform::changeMachine(
        [](platform::Machine& machine) { machine.printers[0].driver = u"HALVERO PDF Printer"; });
    // The driver's name alone does not matter: as long as the editor is not inside the desktop's
    // main window, the same printer takes the job.
    tec.control->PrintText();
    EXPECT_EQ(printed(), "1");

    WNDCLASSW desktop{};
    desktop.lpfnWndProc = DefWindowProcW;
    desktop.lpszClassName = u"quorval17_mainwnd_class";
    RegisterClassW(&desktop);
    RECT place{0, 0, 900, 640};
    CWindow main;
    main.Create(desktop.lpszClassName, nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
    // SetParent leaves the window styles alone, so the popup has to be made a child before it gets
    // its new parent.
    tec.window.ModifyStyle(WS_POPUP, WS_CHILD);
    tec.window.SetParent(main);
    expectMessage();
    tec.control->PrintText();
    EXPECT_TRUE(said("PDF printer"));
    EXPECT_EQ(printed(), "");
    // Destroys the editor's window too, as it is a child by now.
    main.DestroyWindow();
}

TEST_F(Printing, TheViewDrawsItselfIntoAForeignContext) {
    // Taken before the paper window is shown, which could cover the view.
    const auto shown = tec.view().picture();
    CWindow paper;
    RECT place{0, 0, shown->width, shown->height};
    paper.Create(u"Static", nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
    robot.idle();
    const HDC context = paper.GetDC();
    // The context in WPARAM belongs to another window, so the view has to draw into what it is
    // given and not into a context of its own.
    SendMessageW(tec.view(), WM_PRINTCLIENT, WPARAM(context), 0);
    paper.ReleaseDC(context);
    const auto copy = Seen(paper).picture();
    paper.DestroyWindow();
    // Two blank pictures would not differ either, so dark pixels are counted as proof that
    // something was drawn.
    int ink = 0, differences = 0;
    for (int y = 0; y < shown->height; ++y)
        for (int x = 0; x < shown->width; ++x) {
            ink += GetGValue(copy->pixel(x, y)) < 100;
            differences += copy->pixel(x, y) != shown->pixel(x, y);
        }
    EXPECT_GT(ink, 10);
    EXPECT_LT(differences, 50) << "only the caret may differ";
}

TEST_F(Printing, AFailingPrinterLeavesTheEditorAsItWas) {
    for (const Failure failure :
         {Failure::StartDocument, Failure::StartPage, Failure::EndPage, Failure::EndDocument}) {
        usePrinter(failure);
        // expectMessage() appends to the text, so what the previous failure said has to go first.
        message.clear();
        expectMessage();
        // The range leaves out the open page 0, so its text "H" shows below that the editor is
        // still on that page.
        tec.control->PrintTextEx(1, 3);
        EXPECT_TRUE(
            said(failure == Failure::StartDocument ? "could not be started" : "could not be printed"));
        EXPECT_EQ(printed(), "");
        EXPECT_EQ(tec.text(), u"H");
        // Just the editor's own window is left, with no progress or message window behind it.
        EXPECT_EQ(robot.windows().size(), 1u);
    }
}

TEST_F(Printing, TheHostMayRefuseTheDialog) {
    tec.control->put_EnablePrintDialog(VARIANT_TRUE);
    const auto host = platform::make<HelperCallback>();
    host->cancel = VARIANT_TRUE;
    DWORD cookie = 0;
    AtlAdvise(tec.control, host, IID_ICmnVisualUIHelperCallback, &cookie);
    tec.control->PrintText(); // a dialog would wait for an answer
    EXPECT_EQ(printed(), "");
}

TEST_F(Printing, TheHostMayTurnThePageOrDestroyTheEditorBetweenTwoSheets) {
    // Static because a timer procedure is a plain function pointer and its lambda can capture
    // nothing.
    static std::function<void()> meanwhile;
    const auto printWhile = [&](std::function<void()> action) {
        meanwhile = std::move(action);
        // The timer removes itself at its first call, so the action runs once.
        SetTimer(nullptr, 0, 10, [](HWND, UINT, UINT_PTR id, DWORD) {
            KillTimer(nullptr, id);
            meanwhile();
        });
        // Sleep dispatches no messages. The timer is due when printing begins, but the action has
        // to wait until printing itself lets messages run.
        Sleep(20);
        tec.control->PrintTextEx(0, 3);
    };
    printWhile([&] { model.goTo(1, false); });
    EXPECT_EQ(printed(), "124");
    // The page that the host turned to meanwhile stays open; printing does not go back to the one
    // it started from.
    EXPECT_EQ(tec.editorView().GetOpenedPageIndex(), 1);
    printWhile([&] { g_bPrintUserAbort = TRUE; }); // as the dialog's button does
    EXPECT_EQ(printed(), "");
    // Has to come last, since no editor is left to print with afterwards.
    printWhile([&] { tec.window.DestroyWindow(); });
    EXPECT_EQ(printed(), "");
    EXPECT_TRUE(robot.windows().empty());
}

using Speaking = ShellTest;

TEST_F(Speaking, PagesAreReadInTheirOrderAndTheViewComesBack) {
    const auto sound = std::make_shared<speech::MemorySound>();
    speech::setSoundOutput(sound);
    open({u"one", u"two"});
    addUnrecognisedPage();
    document.add(u"four");
    tec.control->SpeakText(1);
    EXPECT_TRUE(sound->texts.empty()) << "speech is off";

    tec.run(TEC_CMD_TTS_TOGGLE_SPEECHMODE);
    tec.select(1, 2);
    // 99 is taken as the last page, 3. Reading runs down from there to 1 and passes over the
    // unrecognised page 2, hence "four" before "two".
    tec.editorView().SpeakText(99, 1);
    speech::waitUntilSpoken();
    ASSERT_FALSE(sound->texts.empty());
    EXPECT_EQ(sound->texts.back(), u"four\ntwo");
    EXPECT_GT(sound->samples.size(), 4000u);
    // Other pages have been read, yet page 0 and the selected letters 1 and 2 of "one" are back.
    EXPECT_EQ(tec.selection(), u"ne");
}

// ---- a picture's round trip ----

struct Programs { // the editor looks at them when it is made
    Programs() {
        toolkit::setPrograms(
            {{u"/opt/draw", u"Draw"}, {u"/opt/quorval.exe", u"Quorval"}, {u"/opt/paint", u"Paint"}});
    }
};

// Programs is the first base, so its list is in place before ShellTest brings up the editor. The
// fixture is also the launcher: launch() notes the file, runs the test's program at once and hands
// back an event in place of a process.
struct RoundTrip : Programs, ShellTest, platform::Launcher {
    // In twips, 1440 to the inch. At the page's 150 pixels per inch it covers the pixels 150 to
    // 300 across and 150 to 250 down, with its middle at 225, 200.
    static constexpr RECT place{1440, 1440, 2880, 2400}; // 150 x 100 pixels
    static constexpr RECT secondPlace{3600, 1440, 5040, 2400};
    static constexpr POINT middle{225, 200}, secondMiddle{450, 200}; // on the page
    std::function<void(const std::u16string& file)> program;         // then ends, unless it stays open
    // In the order of launching, so files[0] belongs to the picture that was edited first.
    std::vector<std::u16string> files;
    std::u16string started;
    HANDLE running = nullptr;
    bool staysOpen = false;

    RoundTrip() {
        platform::setLauncher(this);
        PageDraft draft({7000, 3000});
        draft.text({300, 300, 6700, 900}, u"A picture");
        draft.picture(secondPlace);
        // Drafted last, because the test of the irregular picture takes the last node of the page
        // for this one.
        draft.picture(place);
        document.add(*draft.finish(), 150);
        open({u"Another page"});
        // on() converts at 96 pixels per inch, which fits the view at this zoom only.
        tec.control->put_Zoom(100);
        robot.idle();
        // Selects the picture, which the edit commands then work on.
        robot.click(on(middle));
    }
    ~RoundTrip() override {
        // No launch may reach the fixture once it is gone, so this comes before anything else is
        // torn down.
        platform::setLauncher(nullptr);
        for (const std::u16string& file : files)
            std::filesystem::remove_all(platform::nativePath(platform::splitPath(file).folder));
    }

    bool launch(const platform::Launch& launch, HANDLE& process) override {
        started = launch.file;
        // Without arguments the launched file is the picture itself. Otherwise the picture is the
        // quoted argument, and the first and last characters, the quotes, are cut off.
        files.push_back(launch.arguments.empty() ? launch.file
                                                 : launch.arguments.substr(1, launch.arguments.size() - 2));
        if (!program)
            return false;
        // Runs before the editor has its process handle, so the changes are on disk by the time
        // the process can be seen to end.
        program(files.back());
        // A signalled event looks like a process that has ended. It is reset by hand, so each wait
        // sees the same state, and a test can signal it later through running.
        process = running = CreateEventW(nullptr, TRUE, !staysOpen, nullptr);
        return true;
    }
    void edit(TECCOMMAND command = TEC_CMD_EDITPICTURE) {
        tec.run(command);
        look();
    }
    // Gives the editor time to notice that a file has changed or a program has ended.
    void look() { robot.pass(1000); }

    platform::Spot on(POINT pixel) const {
        // From the page's 150 pixels per inch to the 96 of the document: 225, 200 becomes 144,
        // 128.
        CPoint point(pixel.x * 96 / 150, pixel.y * 96 / 150);
        tec.editorView().DocToClient(&point);
        return tec.view().at(point.x, point.y);
    }
    // Draws a single pixel from the page's stored picture, so the answer does not depend on what
    // the view shows.
    bool isBlackOnPage(POINT at) const {
        return document[0]
                   .picture->rendered({1, 1}, {0, 0, 1, 1}, {at.x, at.y, at.x + 1, at.y + 1})
                   ->pixel(0, 0) == 0;
    }
    static bool exists(const std::u16string& file) {
        return GetFileAttributesW(file.c_str()) != INVALID_FILE_ATTRIBUTES;
    }

    // A width other than 150 gives a file that no longer fits the picture's place.
    static void paint(const std::u16string& file, bool black = true, int width = 150) {
        retouch(file, black ? Retouching::Black : Retouching::White, width);
    }
};

TEST_F(RoundTrip, TheChosenProgramsChangesReachPageAndView) {
    program = [](const std::u16string& file) { paint(file); };
    robot.next(Robot::Dialog, IDD_EDITWITH, [&](Seen dialog) {
        // Three programs were set, but Quorval is not offered.
        EXPECT_EQ(dialog.item(IDC_EDITWITH_LIST).rows(), (std::vector<std::u16string>{u"Draw", u"Paint"}));
        snapshot("edit-with");
        robot.doubleClick(dialog.item(IDC_EDITWITH_LIST).row(u"Paint"));
    });
    ASSERT_FALSE(isBlackOnPage(middle));
    edit(TEC_CMD_EDITPICTUREDLG);
    EXPECT_EQ(started, u"/opt/paint");
    EXPECT_EQ(tec.editorView().GetImageEditorName(), u"Paint");
    // Two points just inside opposite corners are black, while a point two pixels beyond the right
    // edge at 300 is not.
    EXPECT_TRUE(isBlackOnPage({151, 151}) && isBlackOnPage({298, 248}) && !isBlackOnPage({302, 200}));
    EXPECT_TRUE(has(0, HM::PS_MODIFIED));

    // Moves the selection off the picture, so that no highlighting changes the colour read from
    // the screen.
    tec.select(0);
    robot.idle();
    const POINT shown = on(middle);
    EXPECT_EQ(robot.picture()->pixel(shown.x, shown.y), RGB(0, 0, 0));
}

TEST_F(RoundTrip, OfAnIrregularPictureOnlyItsOwnAreaComesBack) {
    // The page, its body and the picture node are each copied before the change, so the text that
    // the document still holds stays as it was until setText() replaces it.
    const auto text = std::make_shared<store::PageText>(*document[0].text);
    const auto body = std::make_shared<store::TextNode>(*text->body);
    const auto picture = std::make_shared<store::TextNode>(*body->children.back());
    // Cuts out the pixels 250 to 300 across and 150 to 200 down. The point 280, 170 checked below
    // lies there; the two others lie in what remains.
    picture->shape.Subtract(LLEShape(RECT{2400, 1440, 2880, 1920})); // the upper right corner
    body->children.back() = picture;
    text->body = body;
    model.setText(document[0], text, document[0].zones->revision);
    robot.idle();
    // The picture selected by the constructor belonged to the text that has been replaced.
    robot.click(on(middle));

    program = [](const std::u16string& file) { paint(file); };
    edit();
    EXPECT_TRUE(isBlackOnPage({160, 160}) && isBlackOnPage({290, 240}));
    EXPECT_FALSE(isBlackOnPage({280, 170}));
}

TEST_F(RoundTrip, OnlyAProgramCanBeAddedToTheList) {
    const std::u16string other = rig.write(u"Retouch.EXE", "");
    robot.next(Robot::Dialog, IDD_EDITWITH, [&](Seen dialog) {
        for (const std::u16string& chosen : {rig.write(u"notes.txt", ""), other, other}) {
            answerFileDialog(robot, chosen);
            robot.click(dialog.item(IDC_EDITWITH_OTHER));
        }
        // The two programs offered before and the new one: the text file was refused, and choosing
        // the same program twice added it once.
        EXPECT_EQ(dialog.item(IDC_EDITWITH_LIST).rows().size(), 3u);
        robot.click(dialog.item(IDOK));
    });
    program = [](const std::u16string& file) { // saves it without a change
        platform::replaceFile(file, *platform::readFile(file));
    };
    edit(TEC_CMD_EDITPICTUREDLG);
    EXPECT_EQ(started, other);
    EXPECT_FALSE(has(0, HM::PS_MODIFIED));
    EXPECT_FALSE(isBlackOnPage(middle));
}

TEST_F(RoundTrip, AFileOfAnotherSizeIsRefusedAndKept) {
    // 100 pixels wide where the picture has 150.
    program = [](const std::u16string& file) { paint(file, true, 100); };
    expectMessage();
    edit();
    EXPECT_TRUE(said("must keep its size") && said(platform::toUtf8(files[0])));
    EXPECT_FALSE(isBlackOnPage(middle));
    tec.window.DestroyWindow();
    EXPECT_TRUE(exists(files[0]));
}

TEST_F(RoundTrip, AProgramThatDoesNotStartIsReported) {
    expectMessage();
    edit();
    EXPECT_TRUE(said("could not be started"));
    // The file is written before the launch, so it has to be removed again when nothing could open
    // it.
    EXPECT_FALSE(exists(files[0]));
}

// As when the program that was started has passed the file to one that was running already.
TEST_F(RoundTrip, EachVersionComesBackAfterTheProgramHasEnded) {
    program = [](const std::u16string&) {};
    edit();
    tec.select(0);
    // An edit that would be lost, along with its undo step, if the returning picture made the page
    // load again.
    robot.type(u"Not ");
    for (const bool black : {true, false, true}) {
        paint(files[0], black);
        look();
        EXPECT_EQ(isBlackOnPage(middle), black);
    }
    tec.run(TEC_CMD_UNDO); // the page has stayed open
    EXPECT_EQ(tec.text(), u"A picture");
    tec.window.DestroyWindow();
    EXPECT_FALSE(exists(files[0]));
}

TEST_F(RoundTrip, SeveralPicturesAreOpenAtATime) {
    program = [](const std::u16string&) {};
    edit();
    robot.click(on(secondMiddle));
    edit();
    // The second file changes first, which shows that a file goes to its own picture and not to
    // the one edited first.
    paint(files[1]);
    look();
    EXPECT_TRUE(isBlackOnPage(secondMiddle) && !isBlackOnPage(middle));
    paint(files[0]);
    look();
    EXPECT_TRUE(isBlackOnPage(secondMiddle) && isBlackOnPage(middle));
}

TEST_F(RoundTrip, TheHostsMainWindowIsMinimisedUntilTheProgramEnds) {
    CWinApp application;
    CWnd main;
    main.Attach(tec.window);
    application.m_pMainWnd = &main;
    program = [](const std::u16string&) {};
    // The event starts unsignalled, so the program counts as running until SetEvent below.
    staysOpen = true;
    edit();
    EXPECT_TRUE(main.GetStyle() & WS_MINIMIZE);
    EXPECT_TRUE(main.IsWindowEnabled()); // for whoever wants to go on meanwhile
    SetEvent(running);
    look();
    EXPECT_FALSE(main.GetStyle() & WS_MINIMIZE);
    // The destructor of CWnd would otherwise destroy the editor's window, which the fixture still
    // owns.
    main.Detach();
}

TEST_F(RoundTrip, AFileIsReadWhenItIsWrittenCompletely) {
    program = [](const std::u16string&) {};
    edit();
    paint(files[0]);
    // No messages have run since paint(), so the editor has not seen the whole file when the first
    // cut version replaces it.
    const std::vector<std::byte> whole = *platform::readFile(files[0]);
    for (size_t written = 100; written < whole.size(); written += whole.size() / 10) {
        platform::replaceFile(files[0], std::span(whole).first(written));
        robot.pass(200); // a message box would fail the test
        EXPECT_FALSE(isBlackOnPage(middle));
    }
    platform::replaceFile(files[0], whole);
    look();
    EXPECT_TRUE(isBlackOnPage(middle));
}

TEST_F(RoundTrip, WhatWasRedactedMeanwhileStaysSo) {
    program = [](const std::u16string&) {};
    edit();
    const auto redact = [&](const RECT& where) {
        model.setPicture(document[0], document[0].picture->blackened({&where, 1}));
    };
    // Lies outside the picture, so the file may still come back, but the page's picture as it was
    // before the redaction must not come with it.
    redact({300, 300, 6700, 900}); // the text above the picture
    paint(files[0], false);
    look();
    EXPECT_FALSE(isBlackOnPage({151, 151}));
    EXPECT_TRUE(isBlackOnPage({225, 60}));

    // Covers the pixels 150 to 166 in both directions, inside the picture. Putting the file back
    // would uncover them, so it is refused and kept.
    redact({1440, 1440, 1600, 1600});
    paint(files[0], false);
    expectMessage();
    look();
    EXPECT_TRUE(said("could not be put back") && said(platform::toUtf8(files[0])));
    EXPECT_TRUE(isBlackOnPage({151, 151}));
}

TEST_F(RoundTrip, APictureFindsItsPageWhileAnotherDocumentIsOpen) {
    program = [](const std::u16string&) {};
    edit();
    const RecognisedDocument other;
    other.add(u"Of another document");
    tec.control->Attach(other.host);
    paint(files[0]);
    look();
    EXPECT_TRUE(isBlackOnPage(middle) && has(0, HM::PS_MODIFIED));
    EXPECT_FALSE(other[0].state & HM::PS_MODIFIED);

    paint(files[0], false);
    expectMessage();
    // With its document closed the second version has nowhere to go, so the person is told where
    // the file is.
    document.host->Close();
    look();
    EXPECT_TRUE(said(platform::toUtf8(files[0])) && exists(files[0]));
}

TEST_F(RoundTrip, TheFileGoesWithItsPage) {
    program = [](const std::u16string&) {};
    edit();
    model.remove({model.data.at(0)});
    look();
    EXPECT_FALSE(exists(files[0]));
}

TEST_F(RoundTrip, TheHostMayDestroyTheEditorWhenItHearsOfTheNewPicture) {
    program = [](const std::u16string& file) { paint(file); };
    const CComPtr<EventLog> log = EventLog::on(model.root);
    log->during = [&](const std::string& event) {
        // Destroys the window from within the notification, while the editor is still bringing the
        // picture back. The page must have it and the file must be gone all the same.
        if (event == HM::EN_PIMAGECHANGED)
            tec.window.DestroyWindow();
    };
    edit();
    EXPECT_TRUE(isBlackOnPage(middle) && has(0, HM::PS_MODIFIED) && !exists(files[0]));
}

TEST_F(RoundTrip, ChangesThatComeTooLateAreKept) {
    // The window goes while the edit command is still inside launch(), so nobody is left to fetch
    // the change.
    program = [&](const std::u16string& file) { paint(file), tec.window.DestroyWindow(); };
    expectMessage();
    tec.run(TEC_CMD_EDITPICTURE);
    EXPECT_TRUE(said(platform::toUtf8(files[0])) && exists(files[0]));
}

} // namespace
