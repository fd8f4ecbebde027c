// Reading and writing of what is stored: little-endian, field by field, never past the end.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

namespace platform {

class ByteWriter {
public:
    template <class T>
    requires(std::is_integral_v<T> || std::is_enum_v<T>) void number(T value) {
        for (size_t i = 0; i < sizeof(T); ++i)
            bytes.push_back(std::byte(uint64_t(value) >> (8 * i)));
    }
    void raw(std::span<const std::byte> data) { bytes.insert(bytes.end(), data.begin(), data.end()); }
    // With its length before it.
    void text(std::u16string_view text) {
        number(uint32_t(text.size()));
        for (const char16_t unit : text)
            number(uint16_t(unit));
    }

    std::vector<std::byte> bytes;
};

// After a read past the end `good` is false, and everything read from then on is 0 or empty.
class ByteReader {
public:
    explicit ByteReader(std::span<const std::byte> bytes) : rest(bytes) {}

    template <class T>
    requires(std::is_integral_v<T> || std::is_enum_v<T>) T number() {
        uint64_t value = 0;
        const auto data = raw(sizeof(T));
        for (size_t i = 0; i < data.size(); ++i)
            value |= uint64_t(data[i]) << (8 * i);
        return T(value);
    }
    std::span<const std::byte> raw(size_t size) {
        if (size > rest.size()) {
            good = false;
            rest = {};
            return {};
        }
        const auto data = rest.first(size);
        rest = rest.subspan(size);
        return data;
    }
    std::u16string text() {
        const size_t length = number<uint32_t>();
        const auto data = raw(length * 2);
        std::u16string result(data.size() / 2, 0);
        for (size_t i = 0; i < result.size(); ++i)
            result[i] = char16_t(uint16_t(data[2 * i]) | uint16_t(data[2 * i + 1]) << 8);
        return result;
    }
    size_t left() const { return rest.size(); }

    bool good = true;

private:
    std::span<const std::byte> rest;
};

// Detects damage, not tampering (FNV-1a).
inline uint64_t checksum(std::span<const std::byte> bytes) {
    uint64_t sum = 0xCBF29CE484222325;
    for (const std::byte byte : bytes)
        sum = (sum ^ uint64_t(byte)) * 0x100000001B3;
    return sum;
}

} // namespace platform
