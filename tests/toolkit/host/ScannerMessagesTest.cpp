// What comes from the process of the drivers may be anything.
#include "toolkit/host/ScannerMessages.h"

#include <gtest/gtest.h>

#include <sys/mman.h>
#include <sys/socket.h>

TEST(ScannerMessage, ArrivesWithItsValuesAndTheRowsOfItsSide) {
    int ends[2];
    ASSERT_EQ(socketpair(AF_UNIX, SOCK_SEQPACKET, 0, ends), 0);
    // SOCK_SEQPACKET keeps each message whole. This end outlives the other one, which closes with
    // the block below.
    const ScannerConnection host(toolkit::Descriptor{ends[0]});
    ScannerMessage received;
    {
        const ScannerConnection drivers(toolkit::Descriptor{ends[1]});
        // With a wait of 0, an open connection that holds no message answers Nothing at once.
        EXPECT_EQ(host.receive(received, 0), ScannerConnection::Received::Nothing);
        const std::vector<FoundScanner> scanners = {{"test:0", "Scanner"}, {"", ""}};
        ScannedSide side{.size = {3, 1}, .bits = 8};
        EXPECT_TRUE(side.rows.write(0, std::vector<uint8_t>{1, 2, 3}));
        drivers.send(ScannerMessage(ScannerTask::ReadSide) << scanners << std::move(side));

        ASSERT_EQ(host.receive(received, 0), ScannerConnection::Received::Message);
        std::vector<FoundScanner> found;
        ScannedSide read;
        received >> found >> read;
        EXPECT_TRUE(received.wasWhole());
        EXPECT_EQ(received.task, ScannerTask::ReadSide);
        EXPECT_EQ(found, scanners);
        EXPECT_EQ(read.size.cx, 3);
        EXPECT_EQ(read.rows.firstBytes(3).get()[2], 3);
        EXPECT_FALSE(read.rows.firstBytes(4)) << "there are fewer";
    }
    EXPECT_EQ(host.receive(received, 0), ScannerConnection::Received::End);
}

TEST(ScannerMessage, DoesNotTrustTheSizesInIt) {
    // Only one byte, 'x', follows the size. So 3 already claims too much, and the other two would
    // exhaust the memory or overflow a sum if room were made before the size is compared with what
    // is left.
    for (const size_t size : {size_t(3), size_t(1) << 40, SIZE_MAX}) {
        std::string text = "unchanged";
        std::vector<FoundScanner> scanners;
        ScannerMessage tooLong(ScannerTask::Find), tooMany(ScannerTask::Find);
        ScannerTask task{};
        // The operators work from left to right: size and byte go in, then the task comes out
        // first, as it stands ahead of the values.
        tooLong << size << 'x' >> task >> text;
        tooMany << size << 'x' >> task >> scanners;
        EXPECT_FALSE(tooLong.wasWhole() || tooMany.wasWhole()) << size;
    }
}

// Its owner could make it smaller while it is looked at.
TEST(SheetMemory, MustBeSealed) {
    // Sealing is allowed here but no seal is set, so the 100 bytes are there and are still
    // refused.
    const toolkit::Descriptor file(memfd_create("test", MFD_CLOEXEC | MFD_ALLOW_SEALING));
    ASSERT_EQ(ftruncate(*file, 100), 0);
    EXPECT_FALSE(SheetMemory(toolkit::Descriptor(dup(*file))).firstBytes(100));
}
