// Dialogs as a person uses them: by keyboard and mouse, and what a program hears of it.
#include "platform/dialogs/Dialog.h"
#include "platform/core/Modules.h"
#include "platform/dialogs/MessageBox.h"
#include "platform/robot/Robot.h"
#include "platform/user/Input.h"
#include "platform/user/Menu.h"
#include "platform/user/Message.h"
#include "platform/user/Resource.h"
#include "platform/user/System.h"
#include "platform/user/Window.h"
#include "platform/widgets/Button.h"
#include "platform/widgets/Edit.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// The dialog procedure is a plain function without access to the fixture, so it leaves its record
// here. The fixture empties it before each test.
std::vector<int> commands;  // clicked, in order
std::vector<int> explained; // items that help was asked for

// Returns TRUE for the messages it has dealt with. OK and Cancel end the dialog with ten times
// their number, so run gives 10 for IDOK and 20 for IDCANCEL, which can't be mistaken for the bare
// button numbers.
INT_PTR exportPages(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        // The procedure is called before the dialog is shown, so it can set up controls unseen.
        EXPECT_FALSE(IsWindowVisible(dialog));
        CheckRadioButton(dialog, 102, 104, 102);
        return TRUE;
    }
    if (message == WM_HELP) {
        explained.push_back(reinterpret_cast<const HELPINFO*>(lParam)->iCtrlId);
        return TRUE;
    }
    if (message == WM_COMMAND && HIWORD(wParam) == BN_CLICKED) {
        commands.push_back(LOWORD(wParam));
        if (LOWORD(wParam) == IDOK || LOWORD(wParam) == IDCANCEL)
            EndDialog(dialog, LOWORD(wParam) * 10);
        return TRUE;
    }
    return FALSE;
}

// Gives each test a robot, the module with the dialog templates and a visible owner window. The
// owner lets the tests check that it is disabled while a dialog runs and usable again afterwards.
class Dialogs : public testing::Test {
protected:
    Dialogs() {
        commands.clear();
        owner = CreateWindowExW(0, WC_DIALOG, u"Sample", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 200, 150, 640, 480,
                                nullptr, nullptr, nullptr, nullptr);
    }
    ~Dialogs() override { DestroyWindow(owner); }

    // Returns only when the dialog has ended, so the robot's part must be queued beforehand. The
    // result is the value given to EndDialog, or -1 if there was none.
    INT_PTR run(int id, DLGPROC procedure = exportPages) {
        return DialogBoxParamW(module, MAKEINTRESOURCE(id), owner, procedure, 0);
    }

    Robot robot;
    const HMODULE module = LoadLibraryW(u"dialogs.res.dll");
    HWND owner = nullptr;
};

} // namespace

TEST_F(Dialogs, TabVisitsWhatCanBeUsed) {
    robot.next(Robot::Dialog, 100, [&](Seen dialog) {
        EXPECT_FALSE(IsWindowEnabled(owner));
        std::vector<int> visited;
        for (int i = 0; i < 7; ++i) {
            visited.push_back(GetDlgCtrlID(GetFocus()));
            robot.key(VK_TAB);
        }
        // The radio buttons 102 to 104 are one stop, at the checked one, and the disabled 106 is
        // passed over. The seventh entry shows the way back to the start.
        EXPECT_EQ(visited, (std::vector<int>{101, 102, 105, 107, IDOK, IDCANCEL, 101}));
        // The loop's last Tab has already moved on to 102, so one step back leads to 101.
        robot.key(VK_TAB, {VK_SHIFT});
        EXPECT_EQ(GetDlgCtrlID(GetFocus()), 101);
        robot.key(VK_ESCAPE);
    });
    EXPECT_EQ(run(100), 20);
    EXPECT_TRUE(IsWindowEnabled(owner));
    EXPECT_EQ(GetActiveWindow(), owner);
}

TEST_F(Dialogs, ArrowsMoveAndChooseWithinAGroup) {
    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.key(VK_TAB);
        robot.key(VK_DOWN);
        EXPECT_TRUE(dialog.item(103).checked());
        EXPECT_FALSE(dialog.item(102).checked());
        robot.key(VK_UP);
        // The first of these two keys returns from 103 to 102, the second goes past the first
        // button to 104.
        robot.key(VK_UP); // round to the last
        EXPECT_TRUE(dialog.item(104).checked());
        EXPECT_EQ(commands, (std::vector<int>{103, 102, 104})); // each once
        robot.key(VK_ESCAPE);
    });
    run(100);
}

TEST_F(Dialogs, EnterPressesTheDefaultButtonOrTheFocusedOne) {
    robot.next(Robot::Dialog, [&](Seen dialog) {
        // A button reports through its dialog code whether it is the default one at the moment.
        const auto isDefault = [&](int id) {
            return SendMessageW(dialog.item(id), WM_GETDLGCODE, 0, 0) & DLGC_DEFPUSHBUTTON;
        };
        EXPECT_TRUE(isDefault(IDOK));
        // SetFocus goes straight to the control, past the dialog. The default button follows once
        // the dialog has handled some input, which the robot's mouse move provides.
        SetFocus(dialog.item(IDCANCEL));
        robot.idle();
        robot.move(dialog);
        EXPECT_TRUE(isDefault(IDCANCEL));
        EXPECT_FALSE(isDefault(IDOK));
        // This message leaves the focus change to the dialog, which moves the default button along
        // with it.
        SendMessageW(dialog, WM_NEXTDLGCTL, reinterpret_cast<WPARAM>(HWND(dialog.item(101))), TRUE);
        EXPECT_TRUE(isDefault(IDOK)) << "at once, without any input";
        SetFocus(dialog.item(IDCANCEL));
        robot.move(dialog);
        SetFocus(dialog.item(101));
        robot.move(dialog.at(5, 5));
        EXPECT_TRUE(isDefault(IDOK));
        robot.type(u"scan");
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(run(100), 10);
    robot.next(Robot::Dialog, [&](Seen dialog) {
        SetFocus(dialog.item(IDCANCEL));
        // No mouse move this time: Return has to press the focused button even if it is the first
        // input after SetFocus.
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(run(100), 20);
}

// Alt with a letter acts according to the control: a label passes the focus to its field, a check
// box or radio button is switched, and a disabled one stays as it is.
TEST_F(Dialogs, MnemonicsFocusFieldsAndPressButtons) {
    robot.next(Robot::Dialog, [&](Seen dialog) {
        robot.key('P', {VK_MENU}); // the label of a field
        EXPECT_EQ(GetFocus(), HWND(dialog.item(107)));
        robot.key('O', {VK_MENU});
        EXPECT_TRUE(dialog.item(105).checked());
        robot.key('R', {VK_MENU}); // disabled
        EXPECT_FALSE(dialog.item(106).checked());
        robot.key('S', {VK_MENU});
        EXPECT_TRUE(dialog.item(103).checked());
        robot.key(VK_ESCAPE);
    });
    run(100);
}

TEST_F(Dialogs, TheCloseBoxIsCancel) {
    // Closing arrives as the command IDCANCEL, hence the same 20 as for the button.
    robot.next(Robot::Dialog, [&](Seen dialog) { PostMessageW(dialog, WM_CLOSE, 0, 0); });
    EXPECT_EQ(run(100), 20);
}

// As its title bar's question mark says.
TEST_F(Dialogs, TheNextClickAsksForHelp) {
    robot.next(Robot::Dialog, 100, [&](Seen dialog) {
        // Asking for help captures the mouse until a click or Escape. The answer is queued for
        // that moment, and the request is posted so that the dialog's own loop takes it up while
        // the robot idles.
        const auto ask = [&](const std::function<void()>& answer) {
            robot.next(Robot::Capture, answer);
            PostMessageW(dialog, WM_SYSCOMMAND, SC_CONTEXTHELP, 0);
            robot.idle();
        };
        for (const int item : {105, 106}) // the second is disabled
            ask([&, item] {
                EXPECT_EQ(robot.cursor(), LOWORD(uintptr_t(IDC_HELP)));
                robot.click(dialog.item(item));
            });
        ask([&] { robot.key(VK_ESCAPE); });
        // The disabled control is explained too, while Escape adds nothing to the list.
        EXPECT_EQ(explained, (std::vector<int>{105, 106}));
        // The click that asked for help must not also tick the box; the next one works as usual.
        EXPECT_FALSE(dialog.item(105).checked());
        robot.click(dialog.item(105));
        EXPECT_TRUE(dialog.item(105).checked());
        robot.key(VK_ESCAPE);
    });
    run(100);
}

TEST_F(Dialogs, EndingEarlyAndMissingTemplates) {
    // Ending the dialog during initialization must still deliver its result, 7.
    const auto atOnce = [](HWND dialog, UINT message, WPARAM, LPARAM) -> INT_PTR {
        return message == WM_INITDIALOG && EndDialog(dialog, 7);
    };
    EXPECT_EQ(run(100, atOnce), 7);
    EXPECT_EQ(run(999), -1);
    // Destroying the window without EndDialog leaves no result, which counts as failure, -1. The
    // owner must be enabled again after that, too.
    const auto suicide = [](HWND dialog, UINT message, WPARAM, LPARAM) -> INT_PTR {
        return message == WM_INITDIALOG && DestroyWindow(dialog);
    };
    EXPECT_EQ(run(100, suicide), -1);
    EXPECT_TRUE(IsWindowEnabled(owner));
}

TEST_F(Dialogs, NumbersAndTextsOfControls) {
    const HWND dialog = CreateDialogParamW(module, MAKEINTRESOURCE(100), owner, exportPages, 0);
    EXPECT_FALSE(IsWindowVisible(dialog)); // the template doesn't ask for it
    const struct {
        const char16_t* text;
        BOOL isSigned;
        bool good;
        UINT value;
    } cases[] = {{u" 42 ", FALSE, true, 42}, {u"-3", TRUE, true, UINT(-3)}, {u"-3", FALSE, false, 0},
                 {u"12x", FALSE, false, 0},  {u"", FALSE, false, 0},        {u"4294967296", FALSE, false, 0}};
    for (const auto& each : cases) {
        // Neither TRUE nor FALSE, so the comparison below also proves that the flag was written.
        // Text that isn't wholly a number gives 0 and FALSE, as does 4294967296, one more than a
        // UINT can hold.
        BOOL good = 5;
        SetDlgItemTextW(dialog, 101, each.text);
        EXPECT_EQ(GetDlgItemInt(dialog, 101, &good, each.isSigned), each.value);
        EXPECT_EQ(good, BOOL(each.good));
    }
    // A message for a window outside the dialog must be left to the caller, even if its key would
    // close the dialog.
    MSG foreign;
    foreign.hwnd = owner;
    foreign.message = WM_KEYDOWN;
    foreign.wParam = VK_ESCAPE;
    EXPECT_FALSE(IsDialogMessageW(dialog, &foreign));
    DestroyWindow(dialog);
}

// Does without the fixture, so there is neither a robot nor an owner. The text goes to the error
// output with a line end, and the call answers IDOK instead of waiting.
TEST(Unseen, AMessageIsWrittenWhereNobodyCanAnswer) {
    testing::internal::CaptureStderr();
    EXPECT_EQ(MessageBoxW(nullptr, u"Done.", u"Program", MB_OK | MB_ICONINFORMATION), IDOK);
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "Done.\n");
}

TEST_F(Dialogs, QuestionsWithoutCancelCanNotBeClosed) {
    robot.next(Robot::MessageBox, [&](Seen box) {
        // With only Yes and No there is no answer that Escape could stand for. The box stays, and
        // its close entry is greyed.
        robot.key(VK_ESCAPE);
        ASSERT_TRUE(box.visible());
        const auto closeMark = [&] {
            return GetMenuState(GetSystemMenu(box, FALSE), SC_CLOSE, MF_BYCOMMAND);
        };
        EXPECT_TRUE(closeMark() & MF_GRAYED);
        Robot::save(*box.picture(), "question-without-cancel");
        robot.click(box.item(IDNO));
    });
    EXPECT_EQ(MessageBoxW(nullptr, u"Replace it?", u"Program", MB_YESNO), IDNO);
}

// Escape answers OK where that is the only button, and Cancel where there is one. Return takes the
// default, which MB_DEFBUTTON2 moves to No, and a bare letter works without Alt. The & in the text
// must be kept, not taken as the mark of a mnemonic.
TEST_F(Dialogs, MessageBoxesShowTextIconAndButtons) {
    const struct {
        UINT type;
        UINT key;
        int answer;
    } cases[] = {{MB_OK | MB_ICONINFORMATION, VK_ESCAPE, IDOK},
                 {MB_YESNO | MB_ICONQUESTION | MB_DEFBUTTON2, VK_RETURN, IDNO},
                 {MB_YESNOCANCEL | MB_ICONEXCLAMATION, VK_ESCAPE, IDCANCEL},
                 {MB_OKCANCEL | MB_ICONERROR, VK_RETURN, IDOK},
                 {MB_ABORTRETRYIGNORE, 'R', IDRETRY}};
    for (const auto& each : cases) {
        robot.next(Robot::MessageBox, [&](Seen box) {
            EXPECT_EQ(box.text(), u"Lumeric");
            EXPECT_EQ(box.item(0xFFFF).text(),
                      u"The page has been changed.\nDo you want to save it & go on?");
            EXPECT_FALSE(IsWindowEnabled(owner));
            robot.key(each.key);
        });
        EXPECT_EQ(MessageBoxW(owner, u"The page has been changed.\nDo you want to save it & go on?",
                              u"Lumeric", each.type),
                  each.answer);
        EXPECT_TRUE(IsWindowEnabled(owner));
    }
}

TEST_F(Dialogs, ALongMessageFitsTheScreenAndIsScrolled) {
    std::u16string text;
    for (int line = 0; line < 300; ++line)
        text += u"A page could not be read.\n";
    robot.next(Robot::MessageBox, [&](Seen box) {
        RECT screen, place, buttonPlace, both;
        SystemParametersInfoW(SPI_GETWORKAREA, 0, &screen, 0);
        GetWindowRect(box, &place);
        GetWindowRect(box.item(IDOK), &buttonPlace);
        // If the part shared with the screen equals the window's own rectangle, the window lies
        // wholly on the screen.
        EXPECT_TRUE(IntersectRect(&both, &screen, &place) && EqualRect(&both, &place));
        EXPECT_TRUE(IntersectRect(&both, &screen, &buttonPlace) && EqualRect(&both, &buttonPlace));
        EXPECT_EQ(box.item(0xFFFF).text(), text);
        Robot::save(*box.picture(), "message-long");
        // Moves the focus from the button to the text, so that Page Down scrolls it. Return must
        // still press OK from there.
        robot.key(VK_TAB);
        robot.key(VK_NEXT);
        EXPECT_GT(SendMessageW(box.item(0xFFFF), EM_GETFIRSTVISIBLELINE, 0, 0), 0);
        robot.key(VK_RETURN);
    });
    EXPECT_EQ(MessageBoxW(owner, text.c_str(), u"Lumeric", MB_OK | MB_ICONEXCLAMATION), IDOK);
}

TEST_F(Dialogs, TextsOfTheModule) {
    WCHAR text[4] = u"xyz";
    // Four characters of room include the final null, so three are copied. A missing text empties
    // the buffer and returns 0.
    EXPECT_EQ(LoadStringW(module, 400, text, 4), 3);
    EXPECT_EQ(std::u16string(text), u"Hel");
    EXPECT_EQ(LoadStringW(module, 9999, text, 4), 0);
    EXPECT_EQ(std::u16string(text), u"");
    // Texts are stored in blocks of 16, numbered from 1: text 400 lies in block 400 / 16 + 1 = 26.
    EXPECT_TRUE(FindResourceW(module, MAKEINTRESOURCE(400 / 16 + 1), RT_STRING));
    EXPECT_FALSE(FindResourceW(module, MAKEINTRESOURCE(1), RT_STRING));
    EXPECT_TRUE(FindResourceW(module, u"#100", RT_DIALOG));
    EXPECT_FALSE(FindResourceW(module, MAKEINTRESOURCE(100), u"REGISTRY"));
}
