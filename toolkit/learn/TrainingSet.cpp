// The file: signature, GUID, number of shapes; of each its text, resolution, size, rows and what was read
// there; a checksum of all that. The first version lacks what was read.
#include "toolkit/learn/TrainingSet.h"

#include "platform/core/Bytes.h"
#include "platform/core/Lasting.h"
#include "toolkit/kernel/Characters.h"
#include "toolkit/support/CompoundFile.h"

#include <algorithm>
#include <cstring>

using platform::ByteReader;
using platform::ByteWriter;

namespace learn {

namespace {

constexpr uint64_t firstSignature = 0x31'45'52'54'52'4D'4C'89; // "\x89LMRTRE1"
// Saving writes this one; loading takes both, and the signature found decides whether readShape
// expects the misread text.
constexpr uint64_t signature = 0x32'45'52'54'52'4D'4C'89;
constexpr size_t mostShapes = 5000; // fewer than there are codes for texts
// 64 MiB. Checked before a file is read and before one is written, so a set too large to load
// again is not saved.
constexpr uint64_t largestFile = 64 << 20;
constexpr int highestDpi = 10000;

bool isWithin(int value, int highest) { return value >= 1 && value <= highest; }

void writeGuid(ByteWriter& writer, const GUID& guid) {
    writer.number(guid.Data1);
    writer.number(guid.Data2);
    writer.number(guid.Data3);
    for (const BYTE byte : guid.Data4)
        writer.number(byte);
}

GUID readGuid(ByteReader& reader) {
    // Braces evaluate their elements from left to right, so the fields are read in the order in
    // which writeGuid wrote them.
    GUID guid{reader.number<DWORD>(), reader.number<WORD>(), reader.number<WORD>(), {}};
    for (BYTE& byte : guid.Data4)
        byte = reader.number<BYTE>();
    return guid;
}

bool readShape(ByteReader& reader, bool hasMisread, TrainingSet& set) {
    const std::u16string text = reader.text();
    const SIZE dpi{reader.number<LONG>(), reader.number<LONG>()};
    const SIZE size{reader.number<LONG>(), reader.number<LONG>()};
    // The size comes from the file and decides how much memory the glyph takes, so it is checked
    // before the glyph is made.
    if (!isWithin(size.cx, largestGlyph) || !isWithin(size.cy, largestGlyph))
        return false;
    Glyph glyph(RECT{0, 0, size.cx, size.cy});
    const auto rows = reader.raw(glyph.rows().size());
    const std::u16string misread = hasMisread ? reader.text() : u"";
    // One check covers all the reads above; it must come before the copy, which relies on `rows`
    // being complete.
    if (!reader.good)
        return false;
    std::memcpy(glyph.rows().data(), rows.data(), rows.size());
    // add() checks the text, the resolution and the number of shapes, so shape 5001 makes the
    // whole load fail. It also gives the shape a new handle, as the file holds none.
    return set.add(std::move(glyph), text, dpi, misread) != 0;
}

} // namespace

bool isLearnable(std::u16string_view text) {
    return !text.empty() && text.size() <= longestText &&
           std::all_of(text.begin(), text.end(), [](WCHAR unit) {
               return ChrConvUnicode2Internal(unit, &unit) == 0 && !ChrUIsSpace(unit);
           });
}

std::optional<TrainingSet> TrainingSet::load(const std::u16string& path) {
    const auto bytes = toolkit::streamSize(path) <= largestFile ? toolkit::readStream(path) : std::nullopt;
    if (!bytes || bytes->size() < sizeof(uint64_t))
        return std::nullopt;
    // The last eight bytes are the checksum of everything before them, so the body ends there.
    const auto body = std::span(*bytes).first(bytes->size() - sizeof(uint64_t));
    ByteReader reader(body);
    const auto version = reader.number<uint64_t>();
    if ((version != signature && version != firstSignature) ||
        ByteReader(std::span(*bytes).last(sizeof(uint64_t))).number<uint64_t>() != platform::checksum(body))
        return std::nullopt;

    TrainingSet set;
    set.guid = readGuid(reader);
    for (auto count = reader.number<uint32_t>(); count > 0; --count)
        if (!readShape(reader, version == signature, set))
            return std::nullopt;
    // Bytes left over mean that the count and the contents disagree, which is refused like a file
    // that ends too early.
    if (!reader.good || reader.left() != 0)
        return std::nullopt;
    set.name = path;
    // Takes the snapshot that isModified compares with, so it has to follow the last added shape.
    set.setModified(false);
    return set;
}

bool TrainingSet::save(const std::u16string& path) {
    ByteWriter writer;
    writer.number(signature);
    writeGuid(writer, guid);
    writer.number(uint32_t(learned.size()));
    for (const Shape& shape : learned) {
        writer.text(shape.text);
        for (const LONG number : {shape.dpi.cx, shape.dpi.cy, shape.glyph->width(), shape.glyph->height()})
            writer.number(number);
        writer.raw(std::as_bytes(shape.glyph->rows()));
        writer.text(shape.misread);
    }
    writer.number(platform::checksum(writer.bytes));
    // On failure the name and the modified state stay as they were.
    if (writer.bytes.size() > largestFile || !toolkit::writeStream(path, writer.bytes))
        return false;
    name = path;
    setModified(false);
    return true;
}

// The pointer leads into the vector, so it must not be kept across a call that adds or removes
// shapes.
const Shape* TrainingSet::find(HART handle) const {
    const auto found = std::ranges::find(learned, handle, &Shape::handle);
    return found == learned.end() ? nullptr : &*found;
}

// The counter is shared by all sets of the process, so loading the same file twice gives different
// handles. A refused shape uses up none. New shapes go to the end, which keeps the handles
// ascending.
HART TrainingSet::add(Glyph glyph, std::u16string_view text, SIZE dpi, std::u16string_view misread) {
    static HART lastHandle = 0;
    if (glyph.isEmpty() || !isLearnable(text) || !isWithin(dpi.cx, highestDpi) ||
        !isWithin(dpi.cy, highestDpi) || learned.size() >= mostShapes)
        return 0;
    learned.push_back({++lastHandle, std::u16string(text), std::u16string(misread),
                       std::make_shared<Glyph>(std::move(glyph)), dpi});
    return lastHandle;
}

// The shape keeps its handle, its glyph and what was misread; only the text that it stands for
// changes.
bool TrainingSet::setText(HART handle, std::u16string_view text) {
    const auto found = std::ranges::find(learned, handle, &Shape::handle);
    if (found == learned.end() || !isLearnable(text))
        return false;
    found->text = text;
    return true;
}

bool TrainingSet::remove(HART handle) {
    return std::erase_if(learned, [&](const Shape& shape) { return shape.handle == handle; }) > 0;
}

void TrainingSet::clear() { learned.clear(); }

// Glyph, resolution and misread text stay as add() stored them, so handle and text are enough to
// compare. Changing "a" to "b" and back leaves the set unmodified; removing a shape and adding it
// again does not, because its handle is new.
bool TrainingSet::isModified() const {
    const auto isSame = [](const Shape& one, const Shape& other) {
        return one.handle == other.handle && one.text == other.text;
    };
    return !stored || guid != stored->guid || !std::ranges::equal(learned, stored->shapes, isSame);
}

// The snapshot copies the list of shapes but shares their glyphs. Without a snapshot the set
// counts as modified until this is called with false.
void TrainingSet::setModified(bool modified) {
    stored = modified ? std::nullopt : std::optional(Content{guid, learned});
}

TrainingSet& currentSet() {
    static TrainingSet& set = platform::lasting<TrainingSet>();
    return set;
}

} // namespace learn
