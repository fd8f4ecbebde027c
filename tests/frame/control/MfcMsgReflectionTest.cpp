/*
 * Feeds window messages meant for a parent into the reflection and checks what its child hears.
 * Each case in a table names a message and how often the child should get it: not at all, just
 * reflected, or first unchanged and then reflected. The child records what reaches its window
 * procedure, and its answer has to come back as the result.
 */
#include "frame/control/MfcMsgReflection.h"

#include "platform/mfc/Wnd.h"
#include "platform/widgets/ComboBox.h"
#include "platform/widgets/ListView.h"

#include <gtest/gtest.h>

namespace {

// Answers 77 to reflected messages, so a result of 77 shows that the reflected one, sent last,
// decides the outcome.
struct Child : CWnd {
    std::vector<UINT> heard;
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override {
        heard.push_back(message);
        return message >= WM_REFLECT_BASE ? 77 : CWnd::WindowProc(message, wParam, lParam);
    }
};

} // namespace

TEST(MfcMsgReflection, GivesChildrenWhatConcernsThem) {
    CWnd parent;
    parent.CreateEx(0, nullptr, u"", WS_POPUP, 0, 0, 100, 100, nullptr, nullptr);
    Child child;
    child.Create(nullptr, nullptr, WS_CHILD, CRect(0, 0, 10, 10), &parent, 5);
    const LPARAM sender = reinterpret_cast<LPARAM>(child.m_hWnd);
    NMHDR click{child, 5, UINT(NM_CLICK)}, changed{child, 5, LVN_ITEMCHANGED};
    DRAWITEMSTRUCT draw{};
    draw.hwndItem = child;
    MEASUREITEMSTRUCT measure{};
    // This record has no window handle, so the child can be found just by the ID 5 it was created
    // with.
    measure.CtlID = 5;
    const auto pointer = [](auto& record) { return reinterpret_cast<LPARAM>(&record); };
    const struct {
        UINT message;
        WPARAM wParam;
        LPARAM lParam;
        int times; // 2: first as it is
    } cases[] = {
        {WM_COMMAND, MAKEWPARAM(5, CBN_SELCHANGE), sender, 1},
        {WM_COMMAND, MAKEWPARAM(5, CBN_SELENDOK), sender, 2},
        {WM_COMMAND, 5, 0, 0}, // from a menu
        {WM_NOTIFY, 5, pointer(click), 1},
        {WM_NOTIFY, 5, pointer(changed), 2},
        {WM_PARENTNOTIFY, WM_DESTROY, sender, 1},
        {WM_PARENTNOTIFY, MAKEWPARAM(WM_LBUTTONDOWN, 5), 0, 1},
        {WM_DRAWITEM, 5, pointer(draw), 1},
        {WM_DRAWITEM, 0, pointer(draw), 0}, // of a menu
        {WM_MEASUREITEM, 5, pointer(measure), 1},
        {WM_HSCROLL, 0, sender, 1},
        {WM_HSCROLL, 0, 0, 0}, // the window's own bar
        {WM_CTLCOLORSTATIC, 0, sender, 1},
        {WM_SIZE, 0, sender, 0},
    };
    for (const auto& given : cases) {
        SCOPED_TRACE(testing::Message() << std::hex << given.message << " " << given.wParam);
        // Creating the window and the case before have left messages here.
        child.heard.clear();
        LRESULT result = 0;
        EXPECT_EQ(CMfcMsgReflection::ProcessWindowMessage(parent, given.message, given.wParam, given.lParam,
                                                          result),
                  given.times > 0);
        // For CBN_SELENDOK, times is 2: WM_COMMAND comes first, then WM_REFLECT_BASE + WM_COMMAND.
        std::vector<UINT> expected;
        if (given.times == 2)
            expected.push_back(given.message);
        if (given.times > 0)
            expected.push_back(WM_REFLECT_BASE + given.message);
        EXPECT_EQ(child.heard, expected);
        // An unhandled message must leave the result at its initial 0.
        EXPECT_EQ(result, given.times ? 77 : 0);
    }
}
