// Status bars, menus that draw themselves, and files.
#include "platform/core/Files.h"
#include "platform/mfc/Bars.h"
#include "platform/mfc/CommandIds.h"
#include "platform/mfc/File.h"
#include "platform/robot/Robot.h"
#include "platform/widgets/StatusBar.h"

#include <gtest/gtest.h>

using platform::Robot;
using platform::Seen;

namespace {

// Checks three separate wrappers against what the system shows or stores: status bar panes, menu
// items drawn by their menu object, and a file that is appended to. StatusFrame serves the first
// two, as the home of the status bar and as the owner of the popup menu. Its indicator follows the
// overtype flag, but only when the idle update message is sent.
constexpr UINT indicator = 4711;

class StatusFrame : public CFrameWnd {
public:
    StatusFrame() { Create(nullptr, u"", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300)); }
    // The frames here live on the stack, so the default of deleting itself must not run.
    void PostNcDestroy() override {}
    // Names the bar that SetMessageText writes to.
    CWnd* GetMessageBar() override { return &status; }
    void OnUpdateIndicator(CCmdUI* item) {
        item->SetText(u"OVR");
        item->Enable(overtype);
    }
    CStatusBar status;
    bool overtype = true;
    DECLARE_MESSAGE_MAP()
};
BEGIN_MESSAGE_MAP(StatusFrame, CFrameWnd)
ON_UPDATE_COMMAND_UI(indicator, &StatusFrame::OnUpdateIndicator)
END_MESSAGE_MAP()

TEST(StatusBar, ShowsMessagesAndTheStateOfIndicators) {
    Robot robot;
    StatusFrame frame;
    const UINT panes[] = {ID_SEPARATOR, indicator};
    ASSERT_TRUE(frame.status.Create(&frame) && frame.status.SetIndicators(panes, 2));
    frame.status.SetPaneInfo(1, indicator, SBPS_NORMAL, 40);
    // Gives the bar its place at the lower edge, which the coordinates below rely on.
    frame.RecalcLayout();
    // Updates the indicators first, then reads the pane, so a changed flag takes effect at once.
    // The text must fit into 20 characters with its zero.
    const auto shown = [&](WPARAM pane) {
        WCHAR text[20];
        frame.status.SendMessage(WM_IDLEUPDATECMDUI, TRUE);
        frame.status.SendMessage(SB_GETTEXTW, pane, LPARAM(text));
        return std::u16string(text);
    };
    frame.SetMessageText(u"Ready");
    EXPECT_EQ(shown(0) + shown(1), u"ReadyOVR");
    frame.overtype = false;
    // A disabled indicator is shown as an empty pane, though its text is still set.
    EXPECT_EQ(shown(1), u"");
    CRect place;
    frame.status.GetItemRect(1, place);
    EXPECT_EQ(place.right, 400);
    EXPECT_EQ(Seen(frame.status).rectangle().bottom, 300);
    frame.DestroyWindow();
}

TEST(Menu, AnObjectMeasuresAndDrawsItsOwnItems) {
    struct RedMenu : CMenu {
        void MeasureItem(LPMEASUREITEMSTRUCT item) override { item->itemWidth = item->itemHeight = 50; }
        void DrawItem(LPDRAWITEMSTRUCT item) override {
            CDC::FromHandle(item->hDC)->FillSolidRect(&item->rcItem, RGB(255, 0, 0));
        }
    } menu;
    Robot robot;
    StatusFrame frame;
    menu.CreatePopupMenu();
    // For an item that draws itself the last argument is data for the owner, not a caption.
    menu.AppendMenu(MF_OWNERDRAW, 7, u"data");
    // Set up beforehand, because TrackPopupMenu returns only when the menu is closed, here by the
    // escape key.
    robot.next(Robot::Menu, [&](Seen popup) {
        // Inside the 50 x 50 that MeasureItem asked for.
        EXPECT_EQ(popup.pixel(40, 45), RGB(255, 0, 0));
        robot.key(VK_ESCAPE);
    });
    menu.TrackPopupMenu(0, 10, 10, &frame);
    frame.DestroyWindow();
}

TEST(File, AppendsAndReads) {
    WCHAR folder[MAX_PATH], path[MAX_PATH];
    GetTempPathW(MAX_PATH, folder);
    GetTempFileNameW(folder, u"lin", 0, path);
    CFile file;
    for (const std::string_view text : {"one\r\n\n", "caf\xE9"}) {
        ASSERT_TRUE(file.Open(path, CFile::modeCreate | CFile::modeNoTruncate | CFile::modeWrite));
        // modeNoTruncate keeps the contents but starts at the beginning, so without this the
        // second text would overwrite the first.
        file.SeekToEnd();
        file.Write(text.data(), UINT(text.size()));
    }
    file.Open(path, CFile::modeRead);
    char bytes[16];
    // Six and four bytes come back unchanged: no line end is converted, and the byte outside ASCII
    // stays as it is.
    EXPECT_EQ(std::string_view(bytes, file.Read(bytes, sizeof bytes)), "one\r\n\ncaf\xE9");
    DeleteFileW(path);
    CFileStatus status;
    EXPECT_FALSE(CFile::GetStatus(path, status));
}

} // namespace
