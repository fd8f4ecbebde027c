#include "toolkit/kernel/ReadPage.h"
#include "platform/core/Text.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/kernel/ComposePage.h"
#include "toolkit/kernel/PageDraft.h"

#include <gtest/gtest.h>

namespace {

// A picture that nobody remembers drawing is read from its ink.
TEST(ReadPage, ScansAreReadByTheirInk) {
    PageDraft draft({9000, 4000});
    draft.text({500, 500, 8500, 3000}, u"The harbour in spring\nSecond paragraph here",
               {18, false, false, u"Arial"});
    std::shared_ptr<store::Picture> drawn;
    KernelComposePage(*draft.finish(), 300, drawn);
    store::Picture scan(*drawn->pixels(), 300, 300);
    const auto text = KernelReadPage(scan, {}, [](int) { return true; });
    ASSERT_TRUE(text);
    std::u16string read;
    for (const LLELetter& letter : LLEGetLetters(*text)) {
        read += letter.unit;
        if (letter.unit == u'h' && read.size() == 5) { // of "harbour"
            EXPECT_GT(letter.place.left, 900);
            EXPECT_LT(letter.place.right, 2500);
        }
    }
    EXPECT_TRUE(read.starts_with(u"The harbour in spring")) << platform::toUtf8(read);
    EXPECT_NE(read.find(u"paragraph"), std::u16string::npos) << platform::toUtf8(read);
}

TEST(ReadPage, CanBeStopped) {
    const auto white = platform::Surface::create(100, 100, platform::PixelFormat::Rgb32);
    store::Picture page(*white, 100, 100);
    EXPECT_FALSE(KernelReadPage(page, {}, [](int) { return false; }));
}

} // namespace
