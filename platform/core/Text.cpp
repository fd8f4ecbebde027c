/*
 * Converts text between UTF-16, UTF-8 and code page 1252, and compares, parses and formats it; the
 * string class and the Windows-style functions are built on top of that. The real work is done on
 * UTF-16: narrow strings are widened, handled and narrowed again, so case, collation and
 * formatting exist once. CP_ACP is replaced by the machine's code page at the moment of each
 * conversion. Strings from resources pass through `takeString`, whether they are asked for by
 * `LoadString` or by an id in place of a pointer.
 */
#include "platform/core/Text.h"

#include "platform/core/Machine.h"
#include "platform/core/Modules.h"
#include "platform/core/Unicode.h"
#include "platform/core/Utf8.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdlib>
#include <cstring>

namespace platform {

// ---- code pages ----

namespace {

// Code page 1252 from 0x80 to 0x9F; everywhere else it is the first 256 characters of Unicode.
constexpr char16_t western[32] = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                  0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                  0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                  0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

// `valid` is handed to the UTF-8 decoder alone and not touched otherwise, so callers set it to
// true first. CP_ACP is resolved before the test for UTF-8 because the machine's code page may be
// UTF-8 itself. Whatever remains is treated as 1252.
std::u16string decode(std::string_view text, UINT codePage, bool& valid) {
    if (codePage == CP_ACP)
        codePage = machine().codePage;
    if (codePage == CP_UTF8)
        return decodeUtf8(text, valid);
    std::u16string result(text.size(), 0);
    for (size_t i = 0; i < text.size(); ++i) {
        const auto byte = uint8_t(text[i]);
        // 0x80 becomes `western[0]`, the euro sign 0x20AC, while 0xE9 stays 0x00E9.
        result[i] = byte >= 0x80 && byte < 0xA0 ? western[byte - 0x80] : byte;
    }
    return result;
}

// `replaced` is set but never cleared here, and the UTF-8 branch leaves it alone.
std::string encode(std::u16string_view text, UINT codePage, std::string_view unknown, bool& replaced) {
    if (codePage == CP_ACP)
        codePage = machine().codePage;
    if (codePage == CP_UTF8)
        return toUtf8(text);
    std::string result;
    result.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        const char16_t unit = text[i];
        // The table also holds 0x81, 0x8D, 0x8F, 0x90 and 0x9D as themselves, so these bytes
        // survive the way there and back. The character 0x80 is not in it and gets replaced.
        const auto* special = std::find(std::begin(western), std::end(western), unit);
        if (unit < 0x80 || (unit >= 0xA0 && unit < 0x100)) {
            result += char(unit);
        } else if (special != std::end(western)) {
            result += char(0x80 + (special - western));
        } else {
            replaced = true;
            result += unknown;
            if ((unit & 0xFC00) == 0xD800 && i + 1 < text.size() && (text[i + 1] & 0xFC00) == 0xDC00)
                ++i; // one character, one replacement
        }
    }
    return result;
}

} // namespace

std::u16string fromUtf8(std::string_view text) {
    bool valid = true;
    return decodeUtf8(text, valid);
}

std::string toUtf8(std::u16string_view text) { return encodeUtf8(text); }

std::u16string widen(std::string_view text, UINT codePage) {
    bool valid = true;
    return decode(text, codePage, valid);
}

// Lossy with code page 1252: a character it lacks turns into one question mark, and nobody is
// told.
std::string narrow(std::u16string_view text, UINT codePage) {
    bool replaced = false;
    return encode(text, codePage, "?", replaced);
}

// ---- letter case ----

std::u16string lower(std::u16string_view text) {
    std::u16string result(text);
    for (char16_t& unit : result)
        unit = lower(unit);
    return result;
}

std::u16string upper(std::u16string_view text) {
    std::u16string result(text);
    for (char16_t& unit : result)
        unit = upper(unit);
    return result;
}

// Compares unit by unit in lower case, so an underscore (0x5F) sorts before the letters, whichever
// case they have. If one text begins with the other, the shorter one comes first.
int compareNoCase(std::u16string_view one, std::u16string_view other) {
    const size_t common = std::min(one.size(), other.size());
    for (size_t i = 0; i < common; ++i)
        if (one[i] != other[i] && lower(one[i]) != lower(other[i]))
            return int(lower(one[i])) - int(lower(other[i]));
    return one.size() == other.size() ? 0 : one.size() < other.size() ? -1 : 1;
}

// ---- numbers ----

namespace {

constexpr char16_t blanks[] = u" \t\r\n\v\f";

// The text without blanks and a leading plus, for std::from_chars; empty when it holds anything but ASCII.
std::string plainNumber(std::u16string_view text) {
    // Nothing but blanks gives an empty string, which `readNumber` refuses.
    const size_t first = text.find_first_not_of(blanks);
    if (first == text.npos)
        return {};
    text = text.substr(first, text.find_last_not_of(blanks) - first + 1);
    // std::from_chars takes no plus. With "+-5" the plus stays, so that the text is refused
    // instead of being read as -5.
    if (text.size() > 1 && text[0] == u'+' && text[1] != u'-')
        text.remove_prefix(1);
    // Has to come before the narrowing below, which keeps only the low byte: 0x0131, a dotless i,
    // would pass as the digit 1.
    if (std::any_of(text.begin(), text.end(), [](char16_t unit) { return unit >= 0x80; }))
        return {};
    return std::string(text.begin(), text.end());
}

// The number must fill the whole text: "12px" gives nothing, and neither does a value that T can't
// hold.
template <class T>
std::optional<T> readNumber(std::u16string_view text) {
    const std::string digits = plainNumber(text);
    T value{};
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), value);
    if (digits.empty() || error != std::errc() || end != digits.data() + digits.size())
        return std::nullopt;
    return value;
}

} // namespace

// std::from_chars also accepts "inf" and "nan"; these are refused here.
std::optional<double> readReal(std::u16string_view text) {
    const auto value = readNumber<double>(text);
    return value && std::isfinite(*value) ? value : std::nullopt;
}

std::optional<int64_t> readInteger(std::u16string_view text) { return readNumber<int64_t>(text); }

// ---- formatting ----

namespace {

// One parsed directive, such as "%-8.3d". `readDirective` fills it, the formatting functions only
// read it.
struct Directive {
    bool left = false;
    bool zeros = false;
    bool alternate = false;
    char16_t sign = 0; // written before a number that isn't negative
    size_t width = 0;
    // -1 means none was given, which differs from 0: a precision of 0 cuts a text to nothing and
    // stops zeros from filling the width of an integer.
    int precision = -1;
    // Without it an integer is cut to 32 bits before it is written, except for 'p'.
    bool wide64 = false;
    char16_t letter = 0;
};

// Reads what follows a '%'. False when the text ends within.
bool readDirective(std::u16string_view pattern, size_t& at, Directive& directive) {
    // Gives zero past the end. That is no flag, digit or size prefix, so the loops below stop
    // there by themselves.
    const auto here = [&] { return at < pattern.size() ? pattern[at] : u'\0'; };
    const auto number = [&] {
        int value = 0;
        // The cap keeps `value` from overflowing and bounds the padding: "%99999d" gets a width of
        // 4096.
        for (; here() >= u'0' && here() <= u'9'; ++at)
            value = std::min(value * 10 + (here() - u'0'), 4096);
        return value;
    };
    const auto skip = [&](std::u16string_view part) {
        const bool there = pattern.substr(at, part.size()) == part;
        at += there ? part.size() : 0;
        return there;
    };
    // A plus wins over a blank in either order. A zero here is a flag, so "%08d" means zeros and
    // width 8.
    for (;; ++at) {
        if (here() == u'-')
            directive.left = true;
        else if (here() == u'0')
            directive.zeros = true;
        else if (here() == u'#')
            directive.alternate = true;
        else if (here() == u'+' || (here() == u' ' && !directive.sign))
            directive.sign = here();
        else if (here() != u' ')
            break;
    }
    directive.width = size_t(number());
    // A point without digits means precision 0.
    if (skip(u"."))
        directive.precision = number();
    // "ll" must be tried before the loop, which would swallow both letters and lose the 64 bits. A
    // single l, h or w has no effect.
    if (skip(u"I64") || skip(u"ll"))
        directive.wide64 = true;
    else
        while (here() == u'l' || here() == u'h' || here() == u'w')
            ++at;
    directive.letter = here();
    // At the end of the pattern this leaves `at` one past it. `format` copes with that: its
    // `substr` is cut to the text and its loop ends.
    ++at;
    return directive.letter != 0;
}

int64_t integerOf(const FormatArgument& argument) {
    if (argument.kind != FormatArgument::Kind::Real)
        return argument.integer;
    // Converting a double beyond the range of int64_t is undefined; 9e18 lies just below the limit
    // of about 9.22e18.
    return std::abs(argument.real) < 9e18 ? int64_t(argument.real) : 0; // also for "not a number"
}

// Sign or "0x" apart from the digits: zeros that fill the width go between them.
struct Number {
    std::string prefix;
    std::string digits;
};

// Letters other than d, i, x, X and p come out as unsigned decimal numbers.
Number formatInteger(const Directive& directive, int64_t value) {
    const bool isSigned = directive.letter == u'd' || directive.letter == u'i';
    // Makes the upper half agree with the letter: -1 is written as 4294967295 with 'u', and
    // 0xFFFFFFFF as -1 with 'd'.
    if (!directive.wide64 && directive.letter != u'p')
        value = isSigned ? int64_t(int32_t(value)) : int64_t(uint32_t(value));
    const bool negative = isSigned && value < 0;
    // Negated as unsigned, because the smallest int64_t has no positive counterpart.
    const uint64_t amount = negative ? 0 - uint64_t(value) : uint64_t(value);
    const bool hexadecimal = directive.letter == u'x' || directive.letter == u'X' || directive.letter == u'p';
    char buffer[24];
    Number number;
    number.digits.assign(buffer, std::to_chars(buffer, std::end(buffer), amount, hexadecimal ? 16 : 10).ptr);
    if (directive.letter == u'X' || directive.letter == u'p')
        for (char& digit : number.digits)
            digit = char(upper(char16_t(digit)));
    // The precision is a least number of digits: "%.3d" writes 7 as 007. 'p' has at least 8 digits
    // and ignores the precision.
    const size_t least = size_t(directive.letter == u'p' ? 8 : std::max(directive.precision, 0));
    if (number.digits.size() < least)
        number.digits.insert(0, least - number.digits.size(), '0');
    // Minus and "0x" can't meet, since only d and i know negative values.
    if (negative)
        number.prefix = "-";
    else if (isSigned && directive.sign)
        number.prefix = char(directive.sign);
    else if (directive.alternate && hexadecimal && amount != 0)
        number.prefix = directive.letter == u'x' ? "0x" : "0X";
    return number;
}

Number formatReal(const Directive& directive, double value) {
    // The largest double has 309 digits before the point, so 400 places plus the precision hold
    // any value and std::to_chars can't run out of room.
    std::string buffer(400 + size_t(std::max(directive.precision, 6)), 0);
    const auto end =
        std::to_chars(buffer.data(), buffer.data() + buffer.size(), std::abs(value), std::chars_format::fixed,
                      directive.precision < 0 ? 6 : directive.precision);
    buffer.resize(size_t(end.ptr - buffer.data()));
    // Uses the sign bit and not a comparison, so negative zero and small values rounded to zero
    // keep their minus.
    return {std::signbit(value) ? "-" : directive.sign ? std::string(1, char(directive.sign)) : "", buffer};
}

std::u16string formatOne(const Directive& directive, const FormatArgument& argument) {
    using Kind = FormatArgument::Kind;
    std::u16string text;
    // The kind of the argument decides here, not the letter: a text is written as text even for
    // "%d". The precision counts UTF-16 units after widening.
    if (argument.kind == Kind::Wide || argument.kind == Kind::Narrow) {
        text = argument.kind == Kind::Wide ? std::u16string(argument.wide) : widen(argument.narrow);
        if (directive.precision >= 0)
            text.resize(std::min(text.size(), size_t(directive.precision)));
    } else if (directive.letter == u'c' || directive.letter == u'C') {
        text = char16_t(integerOf(argument));
    } else {
        // Argument and letter may differ: an integer is converted for 'f', and a real loses its
        // fraction for the integer letters.
        const bool real = directive.letter == u'f';
        const Number number =
            real ? formatReal(directive,
                              argument.kind == Kind::Real ? argument.real : double(argument.integer))
                 : formatInteger(directive, integerOf(argument));
        text.assign(number.prefix.begin(), number.prefix.end());
        const size_t length = number.prefix.size() + number.digits.size();
        // "%+06d" with 42 has a prefix and digits of length 3, so three zeros go between them:
        // +00042. An integer with a precision is filled with blanks instead, so "%06.3d" gives
        // three blanks and 042.
        if (directive.zeros && !directive.left && length < directive.width &&
            (real || directive.precision < 0))
            text.append(directive.width - length, u'0');
        text.append(number.digits.begin(), number.digits.end());
    }
    // Does nothing after zeros were filled in, as the text then has its full width.
    if (text.size() < directive.width)
        text.insert(directive.left ? text.size() : 0, directive.width - text.size(), u' ');
    return text;
}

} // namespace

// Arguments are taken strictly in order and "%%" uses none. Surplus arguments are ignored; "%d %d"
// with the single argument 5 gives "5 %d".
std::u16string format(std::u16string_view pattern, std::initializer_list<FormatArgument> arguments) {
    std::u16string result;
    const FormatArgument* next = arguments.begin();
    for (size_t at = 0; at < pattern.size();) {
        if (pattern[at] != u'%') {
            result += pattern[at++];
            continue;
        }
        const size_t start = at++;
        Directive directive;
        const bool complete = readDirective(pattern, at, directive);
        if (complete && directive.letter == u'%')
            result += u'%';
        else if (complete && next != arguments.end())
            result += formatOne(directive, *next++);
        else
            result += pattern.substr(start, at - start); // nothing to put there: the mistake stays visible
    }
    return result;
}

// Puts values in for "%1", "%2" and so on. Inserted text is not searched again, and just one digit
// counts: "%12" is the first value followed by a 2.
std::u16string formatNumbered(std::u16string_view pattern,
                              std::initializer_list<std::u16string_view> values) {
    std::u16string result;
    for (size_t at = 0; at < pattern.size(); ++at) {
        // 9 stands for "no number here", so at most nine values may be passed. A character below
        // '1' gives a negative difference, which becomes a huge size_t and fails the test below;
        // the percent sign is then copied as it is.
        const size_t number =
            pattern[at] == u'%' && at + 1 < pattern.size() ? size_t(pattern[at + 1] - u'1') : 9;
        if (number < values.size()) {
            result += values.begin()[number];
            ++at;
        } else {
            result += pattern[at];
        }
    }
    return result;
}

// False without such a resource; an empty one has an address all the same.
template <class Text>
static bool takeString(std::span<const std::byte> data, Text& target) {
    // `target` keeps its contents on failure; `assign` counts on that and clears first.
    if (!data.data())
        return false;
    // The resource is bare UTF-16 without a terminator, so its size alone gives the length. An odd
    // last byte is dropped.
    std::u16string text(data.size() / 2, 0);
    std::memcpy(text.data(), data.data(), text.size() * 2);
    if constexpr (std::is_same_v<Text, std::u16string>)
        target = std::move(text);
    else
        target = narrow(text);
    return true;
}

} // namespace platform

using namespace platform;

// ---- CString ----

template <class Char>
void CStringT<Char>::assign(const Char* text) {
    // A value below 0x10000 is no address but the id of a string resource, as MAKEINTRESOURCE
    // makes it. Null falls in this range too and gives an empty string.
    const auto number = reinterpret_cast<uintptr_t>(text);
    if (number >= 0x10000) {
        content = Text(text); // which may point into the old contents
        return;
    }
    // Needed before loading: with an unknown id the string ends up empty and doesn't keep its old
    // text.
    content.clear();
    if (number != 0)
        LoadString(UINT(number));
}

template <class Char>
void CStringT<Char>::assign(const Other* text) {
    if (!text)
        content.clear();
    else if constexpr (isWide)
        content = widen(text);
    else
        content = narrow(text);
}

// Positions are brought into range because `substr` throws when the start lies past the end. "abc"
// from -1 with count 2 gives "ab".
template <class Char>
CStringT<Char> CStringT<Char>::Mid(int first, int count) const {
    const size_t start = std::min(size_t(std::max(first, 0)), content.size());
    return CStringT(content.substr(start, size_t(std::max(count, 0))));
}

template <class Char>
CStringT<Char> CStringT<Char>::Right(int count) const {
    return Mid(std::max(GetLength() - std::max(count, 0), 0));
}

// `start` carries the position from call to call and becomes -1 once no token is left, so loop
// until then. Separators in a row count as one: "a,,b" gives "a" with `start` 2, then "b" with
// `start` 4, then -1.
template <class Char>
CStringT<Char> CStringT<Char>::Tokenize(const Char* separators, int& start) const {
    const size_t first = start < 0 ? Text::npos : content.find_first_not_of(separators, size_t(start));
    if (first == Text::npos) {
        start = -1;
        return CStringT();
    }
    const size_t end = std::min(content.find_first_of(separators, first), content.size());
    start = int(std::min(end + 1, content.size()));
    return CStringT(content.substr(first, end - first));
}

// "Not found" is the largest size_t, which turns into -1 as an int.
template <class Char>
int CStringT<Char>::Find(Char character, int start) const {
    return start < 0 ? -1 : int(content.find(character, size_t(start)));
}

template <class Char>
int CStringT<Char>::Find(const Char* part, int start) const {
    return start < 0 || !part ? -1 : int(content.find(part, size_t(start)));
}

// `other` must not be null, since it is read without a test.
template <class Char>
int CStringT<Char>::CompareNoCase(const Char* other) const {
    if constexpr (isWide)
        return compareNoCase(content, other);
    else
        return compareNoCase(widen(content), widen(other));
}

template <class Char>
int CStringT<Char>::Collate(const Char* other) const {
    if constexpr (isWide)
        return lstrcmpW(*this, other);
    else
        return lstrcmpW(widen(content).c_str(), widen(other).c_str());
}

// A narrow string makes a detour over UTF-16. An upper-case form that the code page lacks comes
// back as a question mark.
template <class Char>
CStringT<Char>& CStringT<Char>::MakeUpper() {
    if constexpr (isWide)
        content = upper(content);
    else
        content = narrow(upper(widen(content)));
    return *this;
}

template <class Char>
CStringT<Char>& CStringT<Char>::MakeLower() {
    if constexpr (isWide)
        content = lower(content);
    else
        content = narrow(lower(widen(content)));
    return *this;
}

template <class Char>
CStringT<Char>& CStringT<Char>::TrimLeft() {
    // Copies the blanks into the string's own character type. The array's closing zero is copied
    // too, but the overload below reads only up to it.
    return TrimLeft(Text(std::begin(blanks), std::end(blanks)).c_str());
}

template <class Char>
CStringT<Char>& CStringT<Char>::TrimLeft(const Char* set) {
    // If all characters are in the set, the search gives `npos` and everything is erased.
    content.erase(0, content.find_first_not_of(set));
    return *this;
}

template <class Char>
CStringT<Char>& CStringT<Char>::TrimRight() {
    return TrimRight(Text(std::begin(blanks), std::end(blanks)).c_str());
}

template <class Char>
CStringT<Char>& CStringT<Char>::TrimRight(const Char* set) {
    // With nothing to keep, `npos + 1` wraps to 0 and the whole string goes.
    content.erase(content.find_last_not_of(set) + 1);
    return *this;
}

template <class Char>
int CStringT<Char>::Replace(Char former, Char replacement) {
    const auto count = std::count(content.begin(), content.end(), former);
    std::replace(content.begin(), content.end(), former, replacement);
    return int(count);
}

template <class Char>
int CStringT<Char>::Replace(const Char* former, const Char* replacement) {
    // Copies, because both pointers may lead into `content`, which changes during the loop. Null
    // or empty `former` replaces nothing; null `replacement` deletes.
    const Text from = former ? former : Text();
    const Text to = replacement ? replacement : Text();
    int count = 0;
    // Continues behind the inserted text, so replacing "a" by "aa" comes to an end.
    for (size_t at = 0; !from.empty() && (at = content.find(from, at)) != Text::npos;
         at += to.size(), ++count)
        content.replace(at, from.size(), to);
    return count;
}

// A negative index counts as 0, and a count beyond the end is cut. Returns the new length in any
// case.
template <class Char>
int CStringT<Char>::Delete(int index, int count) {
    const size_t start = size_t(std::max(index, 0));
    if (start < content.size() && count > 0)
        content.erase(start, size_t(count));
    return GetLength();
}

template <class Char>
BOOL CStringT<Char>::LoadString(UINT id) {
    return takeString(findCurrentResource(ResourceType::String, id), content);
}

template <class Char>
BOOL CStringT<Char>::LoadString(HINSTANCE module, UINT id) {
    return takeString(findResource(module, ResourceType::String, id), content);
}

// Never shortens, and the old text stays in front. After writing, `ReleaseBuffer` has to set the
// true length, or the filling zeros remain part of the string.
template <class Char>
Char* CStringT<Char>::GetBuffer(int length) {
    content.resize(std::max(content.size(), size_t(std::max(length, 0))));
    return content.data();
}

// Unlike `GetBuffer`, this also cuts a longer string.
template <class Char>
Char* CStringT<Char>::GetBufferSetLength(int length) {
    content.resize(size_t(std::max(length, 0)));
    return content.data();
}

// A negative length means up to the first zero: after `GetBuffer(260)` and writing "abc" with its
// terminator, the length becomes 3. Other lengths are taken as given.
template <class Char>
void CStringT<Char>::ReleaseBuffer(int length) {
    content.resize(length < 0 ? std::char_traits<Char>::length(content.c_str()) : size_t(length));
}

// The result is complete before `content` is replaced, so arguments may point into this very
// string.
template <class Char>
void CStringT<Char>::formatTyped(const Char* pattern, std::initializer_list<FormatArgument> arguments) {
    if constexpr (isWide)
        content = format(pattern ? pattern : u"", arguments);
    else
        content = narrow(format(widen(pattern ? pattern : ""), arguments));
}

template class CStringT<WCHAR>;
template class CStringT<char>;

// Fields count from 0: index 1 of "a;b;c" is "b". An empty text still has an empty field 0.
// `field` is emptied before `text` is read, so `text` must not point into it; after FALSE it is
// empty.
BOOL AfxExtractSubString(CString& field, LPCWSTR text, int index, WCHAR separator) {
    field.Empty();
    std::u16string_view rest = text ? text : u"";
    for (; index > 0; --index) {
        const size_t end = rest.find(separator);
        if (end == rest.npos)
            return FALSE;
        rest.remove_prefix(end + 1);
    }
    if (!text || index < 0)
        return FALSE;
    field = CString(rest.substr(0, rest.find(separator)));
    return TRUE;
}

// Lets the functions below treat null as an empty text.
static std::u16string_view viewOf(LPCWSTR text) { return text ? text : u""; }

// An unknown id leaves the pattern empty, and so the result. A "%2" in the pattern stays as it is.
void AfxFormatString1(CString& result, UINT id, LPCWSTR first) {
    CString pattern;
    pattern.LoadString(id);
    result = formatNumbered(pattern.view(), {viewOf(first)});
}

void AfxFormatString2(CString& result, UINT id, LPCWSTR first, LPCWSTR second) {
    CString pattern;
    pattern.LoadString(id);
    result = formatNumbered(pattern.view(), {viewOf(first), viewOf(second)});
}

// ---- plain functions ----

// Copies what was converted, or returns the size it needs.
template <class Char>
static int deliver(const std::basic_string<Char>& converted, Char* result, int size) {
    const int length = int(converted.size());
    // Size 0 is the question for the length and no error. Otherwise all is copied or nothing; a
    // terminator is there only if it was part of what was converted.
    if (size == 0)
        return length;
    if (!result || size < length) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return 0;
    }
    std::copy(converted.begin(), converted.end(), result);
    return length;
}

static bool isKnownCodePage(UINT codePage) {
    if (codePage == CP_ACP || codePage == CP_UTF8 || codePage == 1252)
        return true;
    SetLastError(ERROR_INVALID_PARAMETER);
    return false;
}

int MultiByteToWideChar(UINT codePage, DWORD flags, LPCSTR text, int length, LPWSTR result, int size) {
    if (!text || !isKnownCodePage(codePage))
        return 0;
    bool valid = true;
    // With a negative length the terminator is converted and counted too: "abc" gives 4, but 3
    // with length 3.
    const auto converted =
        decode({text, length < 0 ? std::strlen(text) + 1 : size_t(length)}, codePage, valid);
    if (!valid && (flags & MB_ERR_INVALID_CHARS)) {
        SetLastError(ERROR_NO_UNICODE_TRANSLATION);
        return 0;
    }
    return deliver(converted, result, size);
}

int lstrlenW(LPCWSTR text) { return int(viewOf(text).size()); }

// `size` includes the terminator, which is always written: "hello" with size 4 becomes "hel".
LPWSTR lstrcpynW(LPWSTR target, LPCWSTR source, int size) {
    if (!target || size <= 0)
        return nullptr;
    const auto part = viewOf(source).substr(0, size_t(size) - 1);
    std::copy(part.begin(), part.end(), target);
    target[part.size()] = 0;
    return target;
}

// The copy comes from std::malloc and belongs to the caller, who releases it with std::free.
LPWSTR _wcsdup(LPCWSTR text) {
    if (!text)
        return nullptr;
    const size_t size = size_t(lstrlenW(text)) + 1;
    auto* const copy = static_cast<LPWSTR>(std::malloc(size * sizeof(WCHAR)));
    // std::copy_n returns the end of the copy, so `size` is taken off to get back to its start.
    return copy ? std::copy_n(text, size, copy) - size : nullptr;
}

// Collation may rank different texts as equal; the second comparison then decides, so 0 means
// equal but for case.
int lstrcmpiW(LPCWSTR one, LPCWSTR other) {
    const int order = collateNoCase(viewOf(one), viewOf(other));
    return order != 0 ? order : compareNoCase(viewOf(one), viewOf(other));
}

int lstrcmpW(LPCWSTR one, LPCWSTR other) {
    const int order = lstrcmpiW(one, other);
    // The operands are swapped on purpose to put small letters first: "A" compared with "a" is
    // negative, so "a" sorts before "A". Only identical texts give 0.
    return order != 0 ? order : viewOf(other).compare(viewOf(one));
}

int _wcsnicmp(LPCWSTR one, LPCWSTR other, size_t count) {
    return compareNoCase(viewOf(one).substr(0, count), viewOf(other).substr(0, count));
}

// Reads blanks, one sign and digits up to the first other character: "12ab" is 12, and without
// digits the result is 0.
int _wtoi(LPCWSTR text) {
    std::u16string_view rest = viewOf(text);
    rest.remove_prefix(std::min(rest.find_first_not_of(blanks), rest.size()));
    const bool negative = rest.starts_with(u'-');
    if (negative || rest.starts_with(u'+'))
        rest.remove_prefix(1);
    int64_t value = 0;
    for (const char16_t digit : rest) {
        if (digit < u'0' || digit > u'9')
            break;
        // Held at 2147483648, one more than an int can take, so that the smallest int can still be
        // reached with a minus. Positive values are cut by one more below.
        value = std::min(value * 10 + (digit - u'0'), int64_t(INT32_MAX) + 1);
    }
    return int(negative ? -value : std::min(value, int64_t(INT32_MAX)));
}
