#include "toolkit/engine/formats/Archive.h"

#include <algorithm>

namespace engine {

namespace {

// Uniting crossing rectangles takes time and memory by the square of their number.
constexpr size_t mostRectanglesInShape = 2000;

} // namespace

void ArchiveWriter::block(std::span<const std::byte> bytes) {
    put(uint32_t(bytes.size()));
    output.raw(bytes);
}

// Pasting can push what lay near the limit beyond it, and that must not keep the document from being saved.
void ArchiveWriter::put(const RECT& rect) {
    for (const LONG edge : {rect.left, rect.top, rect.right, rect.bottom})
        put(std::clamp(edge, -largestCoordinate, largestCoordinate));
}

void ArchiveWriter::put(const LLEShape& shape) {
    put(std::vector(shape.GetRectArray(), shape.GetRectArray() + shape.GetRectCount()));
}

std::span<const std::byte> ArchiveReader::block() {
    const auto bytes = input.raw(input.number<uint32_t>());
    require(input.good);
    return bytes;
}

void ArchiveReader::get(RECT& rect) {
    (*this)(rect.left, rect.top, rect.right, rect.bottom);
    require(std::ranges::all_of(std::array{rect.left, rect.top, rect.right, rect.bottom}, isCoordinate));
}

void ArchiveReader::get(LLEShape& shape) {
    std::vector<RECT> rects;
    get(rects);
    require(rects.size() <= mostRectanglesInShape);
    if (rects.size() == 1)
        shape = rects[0]; // as it is: a line has no area
    else if (!rects.empty())
        shape = LLEShape(_LS_SHAPE{{}, LONG(rects.size()), rects.data()});
}

} // namespace engine
