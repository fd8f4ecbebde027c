/*
 * Packs values into a string of bytes, takes them out again in the same order, and carries such a
 * string over a socket with at most one file descriptor beside it. All taking goes through take(),
 * which remembers a shortage, so a reader can take everything first and ask wasWhole() once at the
 * end.
 */
#include "toolkit/host/ScannerMessages.h"

#include <cerrno>
#include <cstring>

#include <poll.h>
#include <sys/socket.h>

// ---- messages ----

ScannerMessage& ScannerMessage::operator<<(const std::string& text) {
    *this << text.size();
    bytes += text;
    return *this;
}
ScannerMessage& ScannerMessage::operator<<(const FoundScanner& scanner) {
    return *this << scanner.name << scanner.label;
}
ScannerMessage& ScannerMessage::operator<<(const std::vector<FoundScanner>& scanners) {
    *this << scanners.size();
    for (const FoundScanner& scanner : scanners)
        *this << scanner;
    return *this;
}
ScannerMessage& ScannerMessage::operator<<(ScannedSide&& side) {
    rows = std::move(side.rows);
    return *this << side.size << side.bits << side.resolution;
}

std::string_view ScannerMessage::take(size_t size) {
    // `next` never passes the end, so the subtraction can't wrap, whereas adding a huge named size
    // to `next` could. With 10 bytes and `next` at 8, a size of 4 exceeds the 2 left. The shortage
    // then stays, so that no later, smaller value is read from the wrong place.
    isShort = isShort || size > bytes.size() - next;
    if (isShort)
        return {};
    next += size;
    return std::string_view(bytes).substr(next - size, size);
}

ScannerMessage& ScannerMessage::operator>>(std::string& text) {
    size_t size = 0;
    *this >> size;
    // A text that is cut short becomes empty, unlike plain values, which stay as they were.
    text = take(size);
    return *this;
}
ScannerMessage& ScannerMessage::operator>>(FoundScanner& scanner) {
    return *this >> scanner.name >> scanner.label;
}
ScannerMessage& ScannerMessage::operator>>(std::vector<FoundScanner>& scanners) {
    size_t count = 0;
    *this >> count;
    // The count is the other side's word. The loop ends at the first scanner that is incomplete,
    // so a huge count can't make the list grow beyond what the bytes hold.
    for (; count > 0 && !isShort; --count)
        *this >> scanners.emplace_back();
    return *this;
}
ScannerMessage& ScannerMessage::operator>>(ScannedSide& side) {
    side.rows = std::move(rows);
    return *this >> side.size >> side.bits >> side.resolution;
}

// ---- the connection ----

namespace {

constexpr size_t longestMessage = 0x10000;

// A message with room for one descriptor beside its bytes.
struct Parcel {
    // Points into the string, which must neither change its size nor go away before the parcel
    // does.
    explicit Parcel(std::string& bytes) : content{bytes.data(), bytes.size()} {}

    iovec content;
    alignas(cmsghdr) char room[CMSG_SPACE(sizeof(int))]{};
    msghdr header{.msg_iov = &content, .msg_iovlen = 1, .msg_control = room, .msg_controllen = sizeof room};
};

} // namespace

bool ScannerConnection::send(const ScannerMessage& message) const {
    std::string bytes = message.bytes;
    Parcel parcel(bytes);
    if (const int rows = message.rows.descriptor(); rows >= 0) {
        cmsghdr* const beside = CMSG_FIRSTHDR(&parcel.header);
        *beside = {.cmsg_len = CMSG_LEN(sizeof rows), .cmsg_level = SOL_SOCKET, .cmsg_type = SCM_RIGHTS};
        std::memcpy(CMSG_DATA(beside), &rows, sizeof rows);
    } else {
        // Otherwise the zeroed room would go out as a malformed control header, and sendmsg would
        // fail.
        parcel.header.msg_controllen = 0;
    }
    ssize_t sent = 0;
    do
        sent = sendmsg(*socket, &parcel.header, MSG_NOSIGNAL);
    while (sent < 0 && errno == EINTR);
    return sent >= 0;
}

ScannerConnection::Received ScannerConnection::receive(ScannerMessage& message, int milliseconds) const {
    pollfd waiting{*socket, POLLIN, 0};
    if (!socket)
        return Received::End;
    if (poll(&waiting, 1, milliseconds) <= 0)
        return Received::Nothing;
    std::string bytes(longestMessage, '\0');
    Parcel parcel(bytes);
    const ssize_t length = recvmsg(*socket, &parcel.header, MSG_CMSG_CLOEXEC);
    message = ScannerMessage();
    message.bytes.clear();
    if (const cmsghdr* const beside = CMSG_FIRSTHDR(&parcel.header);
        length > 0 && beside && beside->cmsg_type == SCM_RIGHTS) {
        int rows = 0;
        std::memcpy(&rows, CMSG_DATA(beside), sizeof rows);
        message.rows = SheetMemory(toolkit::Descriptor(rows));
    }
    // Zero means that the other end has closed. A message longer than the buffer has lost its tail
    // and ends the conversation too.
    if (length <= 0 || parcel.header.msg_flags & MSG_TRUNC)
        return length < 0 && errno == EINTR ? Received::Nothing : Received::End;
    bytes.resize(size_t(length));
    message.bytes = std::move(bytes);
    message >> message.task;
    return Received::Message;
}

bool ScannerConnection::isOpen() const {
    // Even without requested events, poll reports a hang-up or an error. Zero therefore means that
    // the other end is still there, and waiting messages don't matter.
    pollfd end{*socket, 0, 0};
    return socket && poll(&end, 1, 0) == 0;
}
