/*
 * Numbers letter formats and link addresses, and copies, compares and checks format records by
 * their mask bits. Two visitors pair each bit with its member, so CopyEx and Differences agree on
 * what a bit means, and the validity checks of letters and paragraphs build on CopyEx. The
 * numberings are shared by the whole process behind their own locks and only ever grow. Style
 * sheets are searched by id, and the standard one is built once and shared.
 */
#include "toolkit/store/LLEFormats.h"

#include "platform/core/Lasting.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <unordered_map>

namespace {

// Gives equal values equal numbers. The default value is number 0.
template <class Value, class Hash>
class Numbering {
public:
    // Claims 0 before another value can, which valueOf relies on for numbers it does not know.
    Numbering() { numberOf(Value()); }

    int numberOf(const Value& value) {
        std::lock_guard guard(lock);
        // The next number is the current length of values, so number and index agree: with three
        // values known, a new one gets 3.
        const auto [entry, isNew] = numbers.try_emplace(value, int(values.size()));
        if (isNew)
            values.push_back(&entry->first);
        return entry->second;
    }
    // A negative number turns into a huge size_t and so gets entry 0 as well. The reference stays
    // good after the lock is released, since no entry is ever removed.
    const Value& valueOf(int number) {
        std::lock_guard guard(lock);
        return *values[size_t(number) < values.size() ? size_t(number) : 0];
    }

private:
    std::mutex lock;
    std::unordered_map<Value, int, Hash> numbers; // its keys never move
    std::deque<const Value*> values;
};

// In the order of their mask bits.
constexpr int LLECharFormat::*characterValues[] = {
    &LLECharFormat::size,       &LLECharFormat::style,    &LLECharFormat::underline,
    &LLECharFormat::strikeOut,  &LLECharFormat::position, &LLECharFormat::textColour,
    &LLECharFormat::background, &LLECharFormat::language, &LLECharFormat::spacing,
    &LLECharFormat::scale,      &LLECharFormat::unused,   &LLECharFormat::smallCapitals};

template <class Visit>
void forEachCharacterValue(Visit visit) {
    // Index and bit go together: position has index 4 and so bit 0x10. A new member must go at the
    // place of its bit.
    for (size_t i = 0; i < std::size(characterValues); ++i)
        visit(DWORD(1) << i, characterValues[i]);
}

// The members differ in type and can't share a table like characterValues, so visit must accept
// each type.
template <class Visit>
void forEachParagraphValue(Visit visit) {
    visit(LLE_PARA_ALIGNMENT, &LLEParaFormat::alignment);
    visit(LLE_PARA_FIRSTLINE, &LLEParaFormat::firstLine);
    visit(LLE_PARA_LEFT, &LLEParaFormat::left);
    visit(LLE_PARA_RIGHT, &LLEParaFormat::right);
    visit(LLE_PARA_BEFORE, &LLEParaFormat::before);
    visit(LLE_PARA_AFTER, &LLEParaFormat::after);
    visit(LLE_PARA_LINESPACING, &LLEParaFormat::lineSpacing);
    visit(LLE_PARA_BULLETS, &LLEParaFormat::bullets);
    visit(LLE_PARA_DROPCAP, &LLEParaFormat::dropCap);
    visit(LLE_PARA_TABS, &LLEParaFormat::tabs);
}

struct FormatHash {
    // Family, pitch and mask are left out. Formats that differ only there share a hash, and
    // operator== still tells them apart.
    size_t operator()(const LLELetterFormat& format) const {
        size_t hash = std::hash<CString>()(format.font.name) + size_t(format.style);
        for (const auto value : characterValues)
            hash = hash * 31 + size_t(format.character.*value);
        return hash;
    }
};

auto& formats() {
    static auto& instance = platform::lasting<Numbering<LLELetterFormat, FormatHash>>();
    return instance;
}
auto& links() {
    static auto& instance = platform::lasting<Numbering<CString, std::hash<CString>>>();
    return instance;
}

constexpr int longest = 200 * 1440; // no length in a format is larger, so sums of them cannot overflow

bool within(int value, int least, int most) { return value >= least && value <= most; }
bool isLength(int value) { return within(value, 0, longest); }
bool isOffset(int value) { return within(value, -longest, longest); }

bool isValid(const LLETab& tab) {
    return isOffset(tab.position) && within(tab.leader, LLE_LEADER_NONE, LLE_LEADER_THICKLINE) &&
           (within(tab.type, LLE_TAB_LEFT, LLE_TAB_RIGHT) || tab.type == LLE_TAB_DECIMAL);
}

// The edge is where the first line begins, or for a hanging indent the leftmost line.
LLEParaFormat withLeftIndentFor(const LLEParaFormat& paragraph, LLEParaFormat given) {
    // Cleared first, because CopyEx calls itself with the result and would otherwise never end.
    given.mask &= ~LLE_PARA_KEEPEDGE;
    const bool setsList = given.mask & LLE_PARA_BULLETS;
    if (setsList && given.bullets.kind == LLE_LIST_NONE && paragraph.bullets.kind == LLE_LIST_NONE) {
        given.mask &= ~(LLE_PARA_LEFT | LLE_PARA_FIRSTLINE); // there is no list to take away
        return given;
    }
    const bool fromFirstLine = setsList || given.firstLine > 0;
    const int edge =
        paragraph.left + (fromFirstLine ? paragraph.firstLine : std::min(paragraph.firstLine, 0));
    given.mask |= LLE_PARA_LEFT | LLE_PARA_FIRSTLINE;
    given.left = edge - given.firstLine;
    return given;
}

// The result points into the vector, so it lives no longer than the sheet. Null for an unknown id.
template <class Style>
const Style* withId(const std::vector<Style>& styles, int id) {
    const auto found =
        std::find_if(styles.begin(), styles.end(), [&](const Style& style) { return style.id == id; });
    return found == styles.end() ? nullptr : &*found;
}

} // namespace

int LLEFormatNumber(const LLELetterFormat& format) { return formats().numberOf(format); }
const LLELetterFormat& LLEFormatOf(int number) { return formats().valueOf(number); }
int LLELinkNumber(const CString& address) { return links().numberOf(address); }
const CString& LLELinkOf(int number) { return links().valueOf(number); }

void LLECharFormat::CopyEx(const LLECharFormat& source, DWORD except) {
    // Bits that are clear in the source or named in except leave both the value and the mask bit
    // here as they were.
    const DWORD taken = source.mask & ~except & LLE_CHAR_ALL;
    forEachCharacterValue([&](DWORD bit, auto value) {
        if (taken & bit)
            this->*value = source.*value;
    });
    mask |= taken;
}

DWORD LLECharFormat::Differences(const LLECharFormat& other) const {
    DWORD different = 0;
    forEachCharacterValue(
        [&](DWORD bit, auto value) { different |= this->*value == other.*value ? 0 : bit; });
    return different;
}

bool LLECharFormat::IsValid() const {
    // Starts from the defaults, so a value whose bit is clear can't make the record invalid,
    // whatever stands in it.
    LLECharFormat all;
    all.CopyEx(*this);
    return within(all.size, 1, 300000) && within(all.style, 0, LLE_STYLE_BOLD | LLE_STYLE_ITALIC) &&
           within(all.underline, LLE_UNDERLINE_NONE, LLE_UNDERLINE_DOUBLE) &&
           within(all.position, LLE_POSITION_NORMAL, LLE_POSITION_SUPERSCRIPT) && isOffset(all.spacing) &&
           within(all.scale, 1, 10000);
}

void LLEParaFormat::CopyEx(const LLEParaFormat& source, DWORD except) {
    if (source.mask & LLE_PARA_KEEPEDGE)
        return CopyEx(withLeftIndentFor(*this, source), except);
    const DWORD taken = source.mask & ~except & LLE_PARA_ALL;
    forEachParagraphValue([&](DWORD bit, auto value) {
        if (taken & bit)
            this->*value = source.*value;
    });
    mask |= taken;
}

DWORD LLEParaFormat::Differences(const LLEParaFormat& other) const {
    DWORD different = 0;
    forEachParagraphValue(
        [&](DWORD bit, auto value) { different |= this->*value == other.*value ? 0 : bit; });
    return different;
}

bool LLEParaFormat::IsValid() const {
    // A record with LLE_PARA_KEEPEDGE is judged by the left indent it would give a default
    // paragraph: a first line of 300 without the bullets bit makes it -300.
    LLEParaFormat all;
    all.CopyEx(*this);
    // The fourth letter of the texts around a list number must be 0, so each holds at most three
    // and is ended.
    return within(all.alignment, LLE_ALIGN_LEFT, LLE_ALIGN_JUSTIFIED) && isOffset(all.firstLine) &&
           isOffset(all.left) && isOffset(all.right) && isLength(all.before) && isLength(all.after) &&
           within(all.lineSpacing.rule, LLE_SPACING_SINGLE, LLE_SPACING_MULTIPLE) &&
           isLength(all.lineSpacing.amount) && within(all.lineSpacing.multiple, 0, 20000) &&
           within(all.bullets.kind, LLE_LIST_NONE, LLE_LIST_CAPITALLETTERS) &&
           within(all.bullets.start, 0, 1000000) && isOffset(all.bullets.distance) &&
           !all.bullets.before[3] && !all.bullets.after[3] &&
           within(all.dropCap.kind, LLE_DROPCAP_NONE, LLE_DROPCAP_INMARGIN) &&
           within(all.dropCap.lines, 0, 100) && within(all.dropCap.letters, 0, 100) &&
           isLength(all.dropCap.distance) && std::all_of(all.tabs.begin(), all.tabs.end(), isValid);
}

bool LLEBorderAttr::IsValid() const {
    const auto isLine = [](const LLELineDesc& line) {
        return within(line.style, LLE_LINE_NONE, LLE_LINE_DOTTED) && isLength(line.width);
    };
    // Six lines at most: the four sides, the inner horizontal and the inner vertical one.
    return within(scope, LLE_SCOPE_NONE, LLE_SCOPE_TABLE) && lines.size() <= LLE_SIDE_COUNT + 2 &&
           std::all_of(lines.begin(), lines.end(), isLine) && isLength(radius) && isLength(shadowDistance) &&
           within(pattern.number, 0, LLE_PATTERN_COUNT);
}

namespace store {

const LLECharStyle* StyleSheet::character(int id) const { return withId(characters, id); }
const LLEParaStyle* StyleSheet::paragraph(int id) const { return withId(paragraphs, id); }

std::shared_ptr<const StyleSheet> StyleSheet::standard() {
    static auto& sheet = platform::lasting<std::shared_ptr<const StyleSheet>>([] {
        const LLECharStyle letters{.name = u"Default Paragraph Font"};
        const LLEParaStyle normal{.name = u"Normal", .character = letters};
        return std::make_shared<const StyleSheet>(StyleSheet{{letters}, {normal}});
    }());
    return sheet;
}

} // namespace store
