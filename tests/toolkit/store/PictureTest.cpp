#include "toolkit/store/Picture.h"
#include "platform/core/Text.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

namespace {

TEST(Picture, KeepsTheResolutionOfItsFile) {
    const auto surface = platform::Surface::create(20, 10, platform::PixelFormat::Rgb32);
    const auto plain = platform::encodePng(*surface);
    auto fax = plain; // 200 x 100 dots an inch, told behind the header
    const uint8_t chunk[] = {0x00, 0x00, 0x00, 0x09, 0x70, 0x48, 0x59, 0x73, 0x00, 0x00, 0x1E,
                             0xC2, 0x00, 0x00, 0x0F, 0x61, 0x01, 0xF6, 0x1E, 0x53, 0x53};
    fax.insert(fax.begin() + 33, std::begin(chunk), std::end(chunk));
    const std::vector<uint8_t> cut(fax.begin(), fax.begin() + 45);

    const std::string path = std::filesystem::temp_directory_path() / ("picture" + std::to_string(getpid()));
    const auto load = [&](const std::vector<uint8_t>& bytes) {
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
        return store::loadPicture(platform::fromUtf8(path));
    };
    EXPECT_EQ(load(plain)->xDpi, 300);
    const auto loaded = load(fax);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->xDpi, 200);
    EXPECT_EQ(loaded->yDpi, 100);
    EXPECT_FALSE(load(cut));
    EXPECT_FALSE(load({}));
    std::filesystem::remove(path);
}

} // namespace
