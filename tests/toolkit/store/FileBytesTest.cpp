/*
 * Forty files of 1,000,001 bytes are filled with their own numbers, and those not divisible by 7
 * are dropped; the remaining six must still hold their bytes unchanged.
 */
#include "toolkit/store/FileBytes.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>

TEST(FileBytes, FilesThatShareBlocksKeepTheirBytesWhenOthersGo) {
    std::map<int, std::shared_ptr<store::FileBytes>> files;
    for (int i = 0; i < 40; ++i) { // several blocks
        files[i] = store::FileBytes::roomFor(1'000'001);
        std::ranges::fill(*files[i], std::byte(i));
    }
    std::erase_if(files, [](const auto& file) { return file.first % 7 != 0; });
    for (const auto& [number, file] : files)
        EXPECT_EQ(std::ranges::count(*file, std::byte(number)), 1'000'001);
}
