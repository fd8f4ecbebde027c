// The product is called through its tables of virtual functions, so the slots are part of its contract.
#include "toolkit/speech/Dictation.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

// A pointer to a virtual function starts with the function's offset in the table, plus one on some
// processors.
template <class Method>
size_t slotOf(Method method) {
    size_t offset = 0;
    std::memcpy(&offset, &method, sizeof offset);
    return offset / sizeof(void*);
}

} // namespace

TEST(Dictation, MethodsLieInTheProductsSlots) {
    EXPECT_EQ(slotOf(&IVytVersion::GetVersion), 5u);
    EXPECT_EQ(slotOf(&IVytVCmd::CreateMenu), 4u);
    EXPECT_EQ(slotOf(&IVytVMenu::Activate), 5u);
    EXPECT_EQ(slotOf(&IVytDictCustom::Activate), 10u);
    EXPECT_EQ(slotOf(&IVytDictMode::SetMode), 6u);
    EXPECT_EQ(slotOf(&IVytVCmdNotifySinkW::OnCommandRecognize), 3u);
    EXPECT_EQ(slotOf(&IVytDictCustomNotifySinkW::OnTextChange), 4u);
}
