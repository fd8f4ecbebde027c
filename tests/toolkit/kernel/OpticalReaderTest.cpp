// Single lines, as the recognition library reads them.
#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

#include "tests/toolkit/kernel/Scans.h"

namespace {

using namespace scans;

// A line that was read once is known, but not what it says where only certain characters are expected.
TEST(OpticalReader, ALineIsReadAnewWhenOtherCharactersAreExpected) {
    PageDraft draft({6000, 2000});
    draft.text({800, 800, 5800, 1200}, u"Room 415", arial);
    const std::shared_ptr<Picture> scan = scanOf(draft);
    const RECT place{800 * dpi / 1440, 800 * dpi / 1440, 3000 * dpi / 1440, 1200 * dpi / 1440};
    reading::OpticalReader reader({"eng"});
    const auto read = [&](const RECT& area) {
        return platform::toUtf8(textOf({.words = reader.readLine(scan->pixels(), dpi, area)}));
    };
    EXPECT_EQ(read(place), "Room 415");
    EXPECT_EQ(read(place), "Room 415");
    reader.expectOnly(u"0123456789");
    EXPECT_EQ(read(place).find_first_not_of("0123456789 "), std::string::npos) << read(place);
    reader.expectOnly({});
    EXPECT_EQ(read(place), "Room 415");
}

} // namespace
