/*
 * Keeps learn objects as blocks of bytes under handles, and converts between them and the form the
 * learning calls work on. Reading checks sizes and offsets before it follows them, since callers
 * write into the blocks directly, and gives nothing when they don't fit. Writing lays out header,
 * source, result and ink anew in a fresh block, which replaces the old one.
 */
#include "toolkit/learn/LearnObject.h"

#include "platform/core/Bytes.h"
#include "platform/core/Handle.h"
#include "toolkit/support/Calls.h"

#include <cstring>

using platform::ByteReader;
using platform::ByteWriter;

namespace {

using Block = std::vector<std::byte>;

constexpr DWORD largestBlock = 16 << 20;
// Keeps the sum of top and rows far from overflow, and x and y within a LONG.
constexpr DWORD largestCoordinate = 1 << 20;

platform::HandleTable<Block> blocks{platform::tokenHandles};

std::optional<std::vector<ARTChar>> readLetters(ByteReader reader) {
    const size_t count = reader.number<DWORD>();
    // Dividing avoids an overflow of the product, and the test precedes the allocation: 100 bytes
    // left allow 5 letters.
    if (!reader.good || count > reader.left() / sizeof(ARTChar))
        return std::nullopt;
    std::vector<ARTChar> letters(count);
    for (ARTChar& letter : letters)
        std::memcpy(&letter, reader.raw(sizeof letter).data(), sizeof letter);
    return letters;
}

void writeLetters(ByteWriter& writer, const std::vector<ARTChar>& letters) {
    writer.number(DWORD(letters.size()));
    writer.raw(std::as_bytes(std::span(letters)));
}

std::optional<learn::Glyph> readShape(ByteReader reader) {
    constexpr size_t mostInk = learn::largestGlyph * learn::largestGlyph;
    const DWORD top = reader.number<DWORD>(), rows = reader.number<DWORD>();
    if (top > largestCoordinate || rows > learn::largestGlyph)
        return std::nullopt;
    std::vector<POINT> ink;
    // The count is of x values, two to a run: 3, 5, 9, 12 are the pixels 3 to 4 and 9 to 11.
    for (DWORD y = top; y < top + rows; ++y)
        for (DWORD runs = reader.number<DWORD>() / 2; runs > 0; --runs) {
            const DWORD start = reader.number<DWORD>(), end = reader.number<DWORD>();
            // The order of start and end is settled before they are subtracted. The limit on the
            // sum holds even when runs overlap or repeat.
            if (!reader.good || start > end || end > largestCoordinate || ink.size() + end - start > mostInk)
                return std::nullopt;
            for (DWORD x = start; x < end; ++x)
                ink.push_back({LONG(x), LONG(y)});
        }
    return reader.good ? std::optional(learn::Glyph(ink)) : std::nullopt;
}

void writeShape(ByteWriter& writer, const learn::Glyph& glyph) {
    writer.number(glyph.place().top);
    writer.number(glyph.height());
    for (int y = 0; y < glyph.height(); ++y) {
        std::vector<LONG> edges;
        // Goes one past the last column, where isInk is false, so that a run at the right edge is
        // closed too. With left 100, ink in columns 0, 1 and 4 of 5 gives 100, 102, 104, 105.
        for (int x = 0; x <= glyph.width(); ++x)
            if (glyph.isInk(x, y) != glyph.isInk(x - 1, y))
                edges.push_back(glyph.place().left + x);
        writer.number(DWORD(edges.size()));
        for (const LONG edge : edges)
            writer.number(edge);
    }
}

} // namespace

namespace learn {

std::optional<LearnObject> LearnObject::read(HLEARNOBJECT handle) {
    const auto block = blocks.find(handle);
    LearnObjectHeader header;
    if (!block || block->size() < sizeof header)
        return std::nullopt;
    std::memcpy(&header, block->data(), sizeof header);
    // The source is required, while a shape offset of 0 stands for no letter yet.
    if (header.size > block->size() || header.sourceOffset < sizeof header ||
        header.sourceOffset > header.size || header.shapeOffset > header.size)
        return std::nullopt;
    const auto from = [&](DWORD offset) {
        // Ends at the stated size even if the block is larger.
        return ByteReader(std::span(*block).first(header.size).subspan(offset));
    };
    auto source = readLetters(from(header.sourceOffset));
    auto letter = header.shapeOffset ? readShape(from(header.shapeOffset)) : Glyph();
    if (!source || !letter)
        return std::nullopt;
    // The result starts out empty, and the callers fill it anew.
    return LearnObject{std::move(*source), {}, std::move(*letter)};
}

void LearnObject::write(HLEARNOBJECT& handle) const {
    ByteWriter writer;
    LearnObjectHeader header{.sourceOffset = sizeof header, .letter = letter.place()};
    // Room for the header, which is filled in last, when the offsets are known. With 3 source
    // letters the result starts at 32 + 4 + 60 = 96.
    writer.bytes.resize(sizeof header);
    writeLetters(writer, source);
    header.resultOffset = DWORD(writer.bytes.size());
    writeLetters(writer, result);
    header.shapeOffset = DWORD(writer.bytes.size());
    writeShape(writer, letter);
    header.size = DWORD(writer.bytes.size());
    std::memcpy(writer.bytes.data(), &header, sizeof header);

    // Pointers from LearnGetLetterRecord into the old block must not be used after this, nor the
    // old handle.
    blocks.remove(handle);
    handle = blocks.add(std::make_shared<Block>(std::move(writer.bytes)));
}

} // namespace learn

HLEARNOBJECT LearnAllocObject(DWORD size) {
    if (size == 0 || size > largestBlock ||
        (toolkit::callsAreWatched && FAILED(toolkit::noteCall("LearnAllocObject"))))
        return 0;
    // The bytes start as zero, so offsets not yet written read as none.
    return blocks.add(std::make_shared<Block>(size));
}

void LearnFreeObject(HLEARNOBJECT object) { blocks.remove(object); }

void* LearnGetLetterRecord(HLEARNOBJECT object) {
    const auto block = blocks.find(object);
    // This is the block's own memory, so what the caller writes there is what LearnObject::read
    // finds.
    return block ? block->data() : nullptr;
}

// Blocks move only in the calls that get a handle's address, so there is nothing to unlock.
void LearnReleaseLetterRecord(HLEARNOBJECT object) {}
