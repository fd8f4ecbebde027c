/*
 * Checks that the hub of callbacks keeps a notification for one reading only, and that a callback
 * may take itself out while a notification is going round. The callbacks add their contexts to one
 * shared text, which shows who was told and in what order.
 */
#include "toolkit/support/NotifyHandler.h"

#include <gtest/gtest.h>

#include <string>

namespace {

std::string heard;

void hear(int, void* context, int, HWND, UINT, DWORD_PTR) { heard += static_cast<const char*>(context); }
void hearOnce(int type, void* context, int code, HWND window, UINT command, DWORD_PTR data) {
    hear(type, context, code, window, command, data);
    CNotifyHandler::GetInstance().Remove(hearOnce);
}

} // namespace

TEST(NotifyHandler, TellsEveryoneWhoIsStillThere) {
    CNotifyHandler& hub = CNotifyHandler::GetInstance();
    EXPECT_EQ(hub.Notify(0, 0x66, nullptr, HH_HELP_CONTEXT, 1300), 0);
    const auto last = hub.takeLast();
    ASSERT_TRUE(last);
    EXPECT_EQ(last->code, 0x66);
    EXPECT_EQ(last->data, 1300u);
    EXPECT_FALSE(hub.takeLast());

    char a[] = "a", b[] = "b", c[] = "c";
    hub.Add(hearOnce, a);
    hub.Add(hearOnce, b);
    hub.Add(hear, c);
    // While a is told, hearOnce is removed by function alone, so b, added with the same function,
    // hears nothing: the two calls are a and c.
    EXPECT_EQ(hub.Notify(0, 0x67, nullptr, HH_HELP_CONTEXT, 1), 2);
    EXPECT_EQ(heard, "ac");
    hub.Remove(hear);
    EXPECT_EQ(hub.Notify(0, 0x67, nullptr, HH_HELP_CONTEXT, 1), 0);
}
