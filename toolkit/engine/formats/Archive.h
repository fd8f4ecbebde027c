// Stored records are described once, for writing and for reading:
//
//     template <class Archive> void transfer(Archive& archive, Stored<Archive, LLETab> tab) {
//         archive(tab.position, tab.type, tab.leader);
//     }
//
// Numbers are little-endian in their own width; texts and lists have their count before them.
#pragma once

#include "platform/core/Bytes.h"
#include "platform/core/Text.h"
#include "toolkit/engine/formats/Damaged.h"
#include "toolkit/store/LLEShape.h"

#include <type_traits>

namespace engine {

template <class Archive, class Record>
using Stored = std::conditional_t<Archive::reads, Record&, const Record&>;

template <class T>
concept StoredNumber = std::is_integral_v<T> || std::is_enum_v<T>;

class ArchiveWriter {
public:
    static constexpr bool reads = false;

    void operator()(const auto&... fields) { (put(fields), ...); }
    void require(bool) {} // only what is read is checked
    template <class Item>
    void list(const std::vector<Item>& items, auto transferItem) {
        put(uint32_t(items.size()));
        for (const Item& item : items)
            transferItem(item);
    }
    void block(std::span<const std::byte> bytes);
    // A number that was added to the end of a stream later: 0 in streams without it.
    void addition(StoredNumber auto number) {
        if (number != 0)
            put(number);
    }

    std::vector<std::byte> take() { return std::move(output.bytes); }

private:
    void put(StoredNumber auto number) { output.number(number); }
    void put(const std::u16string& text) { output.text(text); }
    void put(const CString& text) { output.text(text.view()); }
    void put(const RECT& rect);
    void put(const LLEShape& shape);
    template <class Item>
    void put(const std::vector<Item>& items) {
        list(items, [&](const Item& item) { put(item); });
    }
    template <StoredNumber Number, size_t count>
    void put(const Number (&numbers)[count]) {
        for (const Number number : numbers)
            put(number);
    }

    platform::ByteWriter output;
};

class ArchiveReader {
public:
    static constexpr bool reads = true;

    explicit ArchiveReader(std::span<const std::byte> bytes) : input(bytes) {}

    void operator()(auto&... fields) { ((get(fields), require(input.good)), ...); }
    void require(bool condition) { checkInput(condition); }
    // Grows item by item, so a false count runs into the end of the bytes before it takes any memory.
    template <class Item>
    void list(std::vector<Item>& items, auto transferItem) {
        uint32_t count = 0;
        (*this)(count);
        items.clear();
        while (items.size() < count)
            transferItem(items.emplace_back());
    }
    std::span<const std::byte> block();
    // Whether that mark comes next, and then passes it. Bytes behind the end may be anything.
    bool takeMark(uint32_t mark) {
        platform::ByteReader next = input;
        const bool found = next.number<uint32_t>() == mark && next.good;
        if (found)
            input = next;
        return found;
    }
    template <StoredNumber Number>
    void addition(Number& number) {
        number = input.left() >= sizeof number ? input.number<Number>() : Number();
    }

private:
    template <StoredNumber Number>
    void get(Number& number) {
        number = input.number<Number>();
    }
    void get(std::u16string& text) { text = input.text(); }
    void get(CString& text) { text = CString(input.text()); }
    void get(RECT& rect);
    void get(LLEShape& shape);
    template <class Item>
    void get(std::vector<Item>& items) {
        list(items, [&](Item& item) { (*this)(item); });
    }
    template <StoredNumber Number, size_t count>
    void get(Number (&numbers)[count]) {
        for (Number& number : numbers)
            get(number);
    }

    platform::ByteReader input;
};

// A signature or version: reading requires the value that writing gives.
template <class Archive>
void transferMark(Archive& archive, uint32_t mark) {
    uint32_t found = mark;
    archive(found);
    archive.require(found == mark);
}

} // namespace engine
