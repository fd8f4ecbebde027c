// A resource file is read as it was built, and refused as a whole once anything in it is wrong.
#include "platform/core/ResourceFile.h"

#include "platform/core/Bytes.h"
#include "platform/core/Templates.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Only a view: the text has to live as long as the result is used.
std::span<const std::byte> bytesOf(std::string_view text) {
    return {reinterpret_cast<const std::byte*>(text.data()), text.size()};
}

// Builds a small file with the cases that matter: text with nulls inside, nested templates, an
// entry without content, and ids that are not in order.
std::vector<std::byte> sample() {
    DialogTemplate dialog;
    dialog.title = u"Größe";
    dialog.items.resize(2);
    dialog.items[1].text = u"&OK";
    MenuTemplate menu;
    menu.items.resize(1);
    menu.items[0].items.resize(3);
    const auto dialogBytes = writeTemplate(dialog), menuBytes = writeTemplate(menu);
    // The length is given because a view made from the bare literal would end at the first null
    // and hold 1 byte instead of 4.
    return ResourceFile::build({{ResourceType::String, 7900, bytesOf(std::string_view("a\0b\0", 4))},
                                {ResourceType::Menu, 3, menuBytes},
                                {ResourceType::Dialog, 200, dialogBytes},
                                {ResourceType::Registry, 1, bytesOf("HKCR")},
                                {ResourceType::String, 2, {}}});
}

// A refusal counts only if it also gives a reason.
bool refused(std::vector<std::byte> bytes) {
    std::string fault;
    return !ResourceFile::read(std::move(bytes), &fault) && !fault.empty();
}

// With a checksum that fits, as somebody would write who means harm.
std::vector<std::byte> forged(std::vector<std::byte> bytes, size_t at, uint32_t number) {
    for (size_t i = 0; i < 4; ++i)
        bytes[at + i] = std::byte(number >> 8 * i);
    // Drops the last 8 bytes, which are the old checksum, and appends one computed over the
    // changed content. The number was written low byte first, so 6 becomes 06 00 00 00.
    const auto content = std::span(bytes).first(bytes.size() - 8);
    ByteWriter file;
    file.raw(content);
    file.number(checksum(content));
    return file.bytes;
}

} // namespace

TEST(ResourceFile, GivesBackWhatWasBuilt) {
    const auto file = ResourceFile::read(sample());
    ASSERT_TRUE(file);
    EXPECT_EQ(file->entries().size(), 5u);
    EXPECT_EQ(file->find(ResourceType::String, 7900).size(), 4u);
    // A null pointer means that there is no such entry, which sets it apart from an empty one.
    EXPECT_EQ(file->find(ResourceType::String, 7901).data(), nullptr);
    EXPECT_NE(file->find(ResourceType::String, 2).data(), nullptr); // there, and empty
    const auto dialog = readTemplate<DialogTemplate>(file->find(ResourceType::Dialog, 200));
    ASSERT_TRUE(dialog);
    EXPECT_EQ(dialog->title, u"Größe");
    ASSERT_EQ(dialog->items.size(), 2u);
    EXPECT_EQ(dialog->items[1].text, u"&OK");
}

TEST(ResourceFile, DamageAtAnyByteIsRefused) {
    const auto good = sample();
    for (size_t at = 0; at < good.size(); ++at) {
        for (const int bit : {0, 3, 7}) {
            auto damaged = good;
            damaged[at] ^= std::byte(1 << bit);
            EXPECT_TRUE(refused(damaged)) << "byte " << at << " bit " << bit;
        }
        // at also serves as a length here, so every shorter file is tried, from empty to one byte
        // missing.
        EXPECT_TRUE(refused({good.begin(), good.begin() + ptrdiff_t(at)})) << "cut to " << at;
    }
    auto longer = good;
    longer.push_back({});
    EXPECT_TRUE(refused(longer));
}

TEST(ResourceFile, ForgedFilesNeverLeadOutside) {
    const auto good = sample();
    // If forged spoiled the checksum, every refusal below would come from that and prove nothing.
    ASSERT_FALSE(refused(forged(good, 0, 0x53524D4C))) << "the helper itself must leave a sound file sound";
    // Count, then type, id, offset and size of each row, then all of the content.
    for (size_t at = 8; at + 12 < good.size(); at += 4)
        for (const uint32_t number : {0u, 1u, 5u, 0x7FFFFFFFu, 0xFFFFFFFCu, 0xFFFFFFFFu}) {
            // Some forged files may be accepted, for example when only an id changed. Then every
            // entry still has to lie inside the file.
            const auto file = ResourceFile::read(forged(good, at, number));
            uint64_t sum = 0; // reads every byte; the sanitizer watches
            for (size_t i = 0; file && i < file->entries().size(); ++i)
                sum += checksum(file->entries()[i].data);
            // Gives the sum a use, so that the compiler cannot leave out the reads.
            EXPECT_TRUE(!file || file->entries().empty() || sum != 0);
        }
    // The count is at byte 8 and the sample has 5 rows, so 6 claims one too many. The first row
    // starts at 12, with its offset at 20 and its size at 24.
    EXPECT_TRUE(refused(forged(good, 8, 6)));
    EXPECT_TRUE(refused(forged(good, 8, 0xFFFFFFFF)));
    EXPECT_TRUE(refused(forged(good, 20, uint32_t(good.size()))));
    // A size this close to 2^32 would wrap round to a small number in a 32-bit sum with an offset
    // of 16 or more.
    EXPECT_TRUE(refused(forged(good, 24, 0xFFFFFFF0)));
}
