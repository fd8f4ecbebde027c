// UTF-16 text: CString and its 8-bit counterpart, formatting, code pages, letter case. Nothing here depends
// on the process's locale.
#pragma once

#include "platform/core/Types.h"

#include <compare>
#include <concepts>
#include <functional>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>

namespace platform {

std::u16string fromUtf8(std::string_view text);
std::string toUtf8(std::u16string_view text);
// Converts through a code page: CP_ACP (the machine's setting), 1252 or CP_UTF8. Characters that it lacks
// become '?'.
std::u16string widen(std::string_view text, UINT codePage = 0);
std::string narrow(std::u16string_view text, UINT codePage = 0);

// Letter case of Latin, Greek and Cyrillic; other characters stay as they are.
char16_t upper(char16_t character);
char16_t lower(char16_t character);
std::u16string upper(std::u16string_view text);
std::u16string lower(std::u16string_view text);
// Below 0, 0 or above 0. By code unit, ignoring case.
int compareNoCase(std::u16string_view one, std::u16string_view other);
inline bool sameText(std::u16string_view one, std::u16string_view other) {
    return compareNoCase(one, other) == 0;
}
// For maps whose keys are names.
struct LessNoCase {
    using is_transparent = void;
    bool operator()(std::u16string_view one, std::u16string_view other) const {
        return compareNoCase(one, other) < 0;
    }
};

// The whole text, but for blanks around it, must be the number; the decimal sign is a point.
std::optional<double> readReal(std::u16string_view text);
std::optional<int64_t> readInteger(std::u16string_view text);

// A value to be formatted, with its type: a pattern that doesn't fit can't read foreign memory.
class FormatArgument {
public:
    enum class Kind { Integer, Real, Wide, Narrow, Address };

    template <class T>
    requires(std::integral<T> || std::is_enum_v<T>) FormatArgument(T value)
        : kind(Kind::Integer), integer(int64_t(value)) {}
    FormatArgument(double value) : kind(Kind::Real), real(value) {}
    FormatArgument(const char16_t* value) : kind(Kind::Wide), wide(value ? value : u"(null)") {}
    FormatArgument(const char* value) : kind(Kind::Narrow), narrow(value ? value : "(null)") {}
    FormatArgument(const std::u16string& value) : kind(Kind::Wide), wide(value) {}
    FormatArgument(const std::string& value) : kind(Kind::Narrow), narrow(value) {}
    FormatArgument(const void* value)
        : kind(Kind::Address), integer(int64_t(reinterpret_cast<intptr_t>(value))) {}

    Kind kind;
    int64_t integer = 0;
    double real = 0;
    std::u16string_view wide;
    std::string_view narrow;
};

// %d %i %u %x %X %c %s %S %ws %ls %hs %p %f with flags, width and precision. Numbers are taken as 32 bits,
// after "ll" or "I64" as 64. A text is written in its actual width, whichever conversion letter is used.
std::u16string format(std::u16string_view pattern, std::initializer_list<FormatArgument> arguments);
// %1 to %9, as texts of resources have them. A number without a value stays as written.
std::u16string formatNumbered(std::u16string_view pattern, std::initializer_list<std::u16string_view> values);

} // namespace platform

template <class Char>
class CStringT {
    static constexpr bool isWide = std::is_same_v<Char, WCHAR>;
    using Other = std::conditional_t<isWide, char, WCHAR>;
    using Text = std::basic_string<Char>;
    using View = std::basic_string_view<Char>;

public:
    CStringT() = default;
    // Null gives an empty text; a resource id (MAKEINTRESOURCE) loads that string.
    CStringT(const Char* text) { assign(text); }
    CStringT(const Char* text, int length) : content(text, size_t(length)) {}
    CStringT(const Text& text) : content(text) {}
    CStringT(Text&& text) : content(std::move(text)) {}
    CStringT(const Other* text) { assign(text); } // through the code page of the machine
    explicit CStringT(View text) : content(text) {}
    explicit CStringT(Char character, int count = 1) : content(size_t(count < 0 ? 0 : count), character) {}

    CStringT& operator=(const Char* text) {
        if (text != content.c_str())
            assign(text);
        return *this;
    }
    CStringT& operator=(const Other* text) {
        assign(text);
        return *this;
    }

    operator const Char*() const { return content.c_str(); }
    const Char* GetString() const { return content.c_str(); }
    const Text& text() const { return content; }
    View view() const { return content; }

    int GetLength() const { return int(content.size()); }
    bool IsEmpty() const { return content.empty(); }
    void Empty() { content.clear(); }
    void SetAt(int index, Char character) { content.at(size_t(index)) = character; }
    template <std::integral Index>
    Char operator[](Index index) const {
        return content.c_str()[index];
    }

    CStringT& operator+=(const CStringT& other) {
        content += other.content;
        return *this;
    }
    CStringT& operator+=(const Char* text) {
        if (text)
            content += Text(text);
        return *this;
    }
    CStringT& operator+=(Char character) {
        content += character;
        return *this;
    }

    // Parts beyond the text are cut off.
    CStringT Mid(int first) const { return Mid(first, GetLength()); }
    CStringT Mid(int first, int count) const;
    CStringT Left(int count) const { return Mid(0, count); }
    CStringT Right(int count) const;
    CStringT SpanIncluding(const Char* set) const {
        return CStringT(view().substr(0, content.find_first_not_of(set)));
    }
    CStringT SpanExcluding(const Char* set) const {
        return CStringT(view().substr(0, content.find_first_of(set)));
    }
    // The next piece between separators, from `start`; at the end an empty text and -1.
    CStringT Tokenize(const Char* separators, int& start) const;

    int Find(Char character, int start = 0) const;
    int Find(const Char* part, int start = 0) const;
    int ReverseFind(Char character) const { return int(content.rfind(character)); }
    int FindOneOf(const Char* set) const { return int(content.find_first_of(set)); }

    int Compare(const Char* other) const { return view().compare(other); }
    int CompareNoCase(const Char* other) const;
    int Collate(const Char* other) const;

    CStringT& MakeUpper();
    CStringT& MakeLower();
    CStringT& Trim() { return TrimLeft().TrimRight(); }
    CStringT& Trim(const Char* set) { return TrimLeft(set).TrimRight(set); }
    CStringT& TrimLeft();
    CStringT& TrimLeft(const Char* set);
    CStringT& TrimRight();
    CStringT& TrimRight(const Char* set);
    CStringT& TrimRight(Char character) { return TrimRight(Text(1, character).c_str()); }

    // Returns the number of replacements; Insert and Delete return the new length.
    int Replace(Char former, Char replacement);
    int Replace(const Char* former, const Char* replacement);
    int Remove(Char character) { return int(std::erase(content, character)); }
    int Delete(int index, int count = 1);

    template <class... Arguments>
    void Format(const Char* pattern, const Arguments&... arguments) {
        formatTyped(pattern, {argument(arguments)...});
    }
    template <class... Arguments>
    void Format(UINT patternId, const Arguments&... arguments) {
        CStringT pattern;
        pattern.LoadString(patternId);
        formatTyped(pattern, {argument(arguments)...});
    }
    template <class... Arguments>
    void AppendFormat(const Char* pattern, const Arguments&... arguments) {
        CStringT more;
        more.Format(pattern, arguments...);
        content += more.content;
    }

    // FALSE, and the text stays, when neither the current language nor the library has it.
    BOOL LoadString(UINT id);
    BOOL LoadString(HINSTANCE module, UINT id);

    // Writable memory for at least `length` characters. ReleaseBuffer ends the text at its first null or at
    // `length`.
    Char* GetBuffer(int length = 0);
    Char* GetBufferSetLength(int length);
    void ReleaseBuffer(int length = -1);

    // A BSTR copy of the text; defined in platform/com.
    WCHAR* AllocSysString() const;

    friend CStringT operator+(const CStringT& one, const CStringT& other) {
        return CStringT(one.content + other.content);
    }
    friend CStringT operator+(const CStringT& one, const Char* other) { return CStringT(one) += other; }
    friend CStringT operator+(const Char* one, const CStringT& other) { return CStringT(one) += other; }
    friend CStringT operator+(const CStringT& one, Char other) { return CStringT(one) += other; }
    friend CStringT operator+(Char one, const CStringT& other) { return CStringT(one) += other; }
    friend bool operator==(const CStringT& one, const CStringT& other) {
        return one.content == other.content;
    }
    friend bool operator==(const CStringT& one, const Char* other) {
        return one.view() == (other ? View(other) : View());
    }
    friend auto operator<=>(const CStringT& one, const CStringT& other) {
        return one.content <=> other.content;
    }

private:
    void assign(const Char* text);
    void assign(const Other* text);
    void formatTyped(const Char* pattern, std::initializer_list<platform::FormatArgument> arguments);

    // Classes that convert to a text, such as CComBSTR, are accepted as one.
    template <class T>
    static platform::FormatArgument argument(const T& value) {
        if constexpr (std::is_class_v<T> && std::is_convertible_v<const T&, const WCHAR*>)
            return static_cast<const WCHAR*>(value);
        else
            return value;
    }
    template <class T>
    static platform::FormatArgument argument(const CStringT<T>& value) {
        return value.text();
    }

    Text content;
};

using CStringW = CStringT<WCHAR>;
using CStringA = CStringT<char>;
using CString = CStringW;

template <>
WCHAR* CStringT<WCHAR>::AllocSysString() const;
extern template class CStringT<WCHAR>;
extern template class CStringT<char>;

template <class Char>
struct std::hash<CStringT<Char>> {
    size_t operator()(const CStringT<Char>& text) const {
        return hash<basic_string_view<Char>>()(text.view());
    }
};

// Field `index` of a text whose fields are separated by `separator`. FALSE and an empty field when there are
// fewer.
BOOL AfxExtractSubString(CString& field, LPCWSTR text, int index, WCHAR separator = u'\n');
// The string of the resources with %1 and %2 replaced.
void AfxFormatString1(CString& result, UINT id, LPCWSTR first);
void AfxFormatString2(CString& result, UINT id, LPCWSTR first, LPCWSTR second);

inline constexpr UINT CP_ACP = 0;
inline constexpr UINT CP_UTF8 = 65001;
inline constexpr DWORD MB_PRECOMPOSED = 1;
inline constexpr DWORD MB_ERR_INVALID_CHARS = 8;

// A length of -1 includes the terminating null; a size of 0 asks for the length that is needed.
int MultiByteToWideChar(UINT codePage, DWORD flags, LPCSTR text, int length, LPWSTR result, int size);

// Lengths count code units; null is an empty text.
int lstrlenW(LPCWSTR text);
inline int lstrlen(LPCWSTR text) { return lstrlenW(text); }
// At most `size` units with the terminating null.
LPWSTR lstrcpynW(LPWSTR target, LPCWSTR source, int size);
inline LPWSTR lstrcpyn(LPWSTR target, LPCWSTR source, int size) { return lstrcpynW(target, source, size); }
// As lists are sorted: ignoring case first; texts that differ in nothing else have the small letter first.
int lstrcmpW(LPCWSTR one, LPCWSTR other);
int lstrcmpiW(LPCWSTR one, LPCWSTR other);
inline int lstrcmpi(LPCWSTR one, LPCWSTR other) { return lstrcmpiW(one, other); }
LPWSTR _wcsdup(LPCWSTR text); // the caller frees it with `free`; null for null
int _wcsnicmp(LPCWSTR one, LPCWSTR other, size_t count);
int _wtoi(LPCWSTR text); // 0 without a number, the nearest int for one that is too large
