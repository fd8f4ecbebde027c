/*
 * Tests the values that travel between components: strings, variants, and the streams and storages
 * that hold them. Variants are converted, copied and dereferenced, then written to a memory stream
 * and read back, also from bytes that are cut short or forged. The recurring rule is that a
 * failure leaves a defined state: a failed conversion keeps the target's old value, a failed read
 * leaves it empty. Comparisons look at the type as well as the value, so expected values have to
 * be built with the exact type.
 */
#include "platform/com/Streams.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Text.h"

#include <gtest/gtest.h>

#include <limits>

using namespace platform;

namespace {

// Describes a value for failure messages: texts in quotes, others as type number and text, as in
// 3:17, with a question mark if there is no conversion. Texts go by their stored length, so inner
// zeros are kept.
std::string show(const CComVariant& value) {
    CComVariant text;
    if (value.vt == VT_BSTR)
        return "\"" + toUtf8({value.bstrVal ? value.bstrVal : u"", SysStringLen(value.bstrVal)}) + "\"";
    return std::to_string(value.vt) + ":" +
           (SUCCEEDED(text.ChangeType(VT_BSTR, &value)) ? toUtf8(text.bstrVal) : std::string("?"));
}

const CComVariant yes(true), no(false), empty;
CComVariant null() {
    CComVariant value;
    value.vt = VT_NULL;
    return value;
}
// An int literal would become a VT_I4, which isn't equal to the VT_I2 that a conversion yields.
SHORT small(int value) { return SHORT(value); }

} // namespace

TEST(Texts, CarryZerosAndTellNullFromEmpty) {
    const std::u16string text(u"a\0b", 3);
    const CComBSTR one(3, text.c_str());
    const CComBSTR copy(one);
    EXPECT_EQ(copy.Length(), 3u);
    // Reads one character past the length to see that the terminator was copied too.
    EXPECT_EQ(std::u16string(copy.m_str, 4), text + u'\0');
    EXPECT_FALSE(one == u"a");

    const CComBSTR none, empty(u"");
    EXPECT_TRUE(none == empty);
    CComVariant value;
    // Copies the variant onto itself: clearing the target first would destroy the source. The null
    // string must also stay null.
    EXPECT_EQ(value.Copy(&(value = CComVariant(none))), S_OK);
    EXPECT_EQ(value.bstrVal, nullptr);
    EXPECT_NE(CComBSTR(empty).m_str, nullptr);
}

TEST(Variants, Convert) {
    // Halves round to the even neighbour, so 2.5 gives 2 and 3.5 gives 4. True is -1 as a number,
    // hence 0xFFFFFFFF when unsigned and "-1" as a text.
    const struct {
        CComVariant from;
        VARTYPE type;
        HRESULT result;
        CComVariant to;
    } cases[] = {
        {5, VT_BSTR, S_OK, u"5"},
        {-5, VT_UI4, DISP_E_OVERFLOW, {}},
        {-5, VT_I2, S_OK, small(-5)},
        {40000, VT_I2, DISP_E_OVERFLOW, {}},
        {4000000000u, VT_I4, DISP_E_OVERFLOW, {}},
        {4000000000u, VT_BSTR, S_OK, u"4000000000"},
        {2.5, VT_I4, S_OK, 2},
        {3.5, VT_I4, S_OK, 4},
        {-2.5, VT_I4, S_OK, -2},
        {1e10, VT_I4, DISP_E_OVERFLOW, {}},
        {std::numeric_limits<double>::quiet_NaN(), VT_I4, DISP_E_OVERFLOW, {}},
        {0.1, VT_BSTR, S_OK, u"0.1"},
        {1e20, VT_BSTR, S_OK, u"1E+20"},
        {yes, VT_I4, S_OK, -1},
        {yes, VT_UI4, S_OK, 0xFFFFFFFFu},
        {yes, VT_BSTR, S_OK, u"-1"},
        {1, VT_BOOL, S_OK, yes},
        {0.0, VT_BOOL, S_OK, no},
        {u"12", VT_I4, S_OK, 12},
        {u" 2.5 ", VT_R8, S_OK, 2.5},
        {u"2,5", VT_R8, DISP_E_TYPEMISMATCH, {}},
        {u"true", VT_BOOL, S_OK, yes},
        {u"False", VT_I4, S_OK, 0},
        {u"", VT_I4, DISP_E_TYPEMISMATCH, {}},
        {u"x", VT_BOOL, DISP_E_TYPEMISMATCH, {}},
        {empty, VT_I4, S_OK, 0},
        {empty, VT_BSTR, S_OK, u""},
        {null(), VT_I4, DISP_E_TYPEMISMATCH, {}},
        {7, VT_DISPATCH, DISP_E_TYPEMISMATCH, {}},
        {7, VT_RECORD, DISP_E_BADVARTYPE, {}},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(show(each.from) + " as " + std::to_string(each.type));
        CComVariant value(17); // stays on failure
        EXPECT_EQ(value.ChangeType(each.type, &each.from), each.result);
        const CComVariant expected = SUCCEEDED(each.result) ? each.to : CComVariant(17);
        EXPECT_TRUE(value == expected) << show(value) << " instead of " << show(expected);
    }
}

TEST(Variants, ReferencesBecomeValuesOnlyWhenAsked) {
    LONG number = 5;
    VARIANT reference{};
    reference.vt = VT_BYREF | VT_I4;
    reference.plVal = &number;
    CComVariant copy(reference), value;
    // A plain copy of a reference shares the address; VariantCopyInd below fetches the value
    // behind it.
    EXPECT_EQ(copy.plVal, &number);
    EXPECT_EQ(VariantCopyInd(&value, &reference), S_OK);
    EXPECT_TRUE(value == CComVariant(5));
    EXPECT_EQ(value.ChangeType(VT_BSTR, &reference), S_OK);
    EXPECT_TRUE(value == CComVariant(u"5"));

    // One that refers to itself is refused.
    reference.vt = VT_BYREF | VT_VARIANT;
    // Following such a reference would never come to an end.
    reference.pvarVal = &reference;
    EXPECT_EQ(VariantCopyInd(&value, &reference), E_INVALIDARG);
}

TEST(Variants, TravelThroughStreams) {
    const auto stream = makeStream();
    const CComVariant values[] = {7, true, u"Text", CComVariant(CComBSTR()), 2.5, CComVariant()};
    for (const CComVariant& value : values)
        ASSERT_EQ(value.WriteToStream(stream), S_OK);
    const std::vector<uint8_t> bytes = contents(stream);
    // The number and the truth value, then the text with its size in bytes.
    const std::vector<uint8_t> start{3, 0, 7, 0, 0, 0, 11, 0, 255, 255, 8, 0, 10, 0, 0, 0, 'T', 0, 'e', 0};
    EXPECT_TRUE(std::equal(start.begin(), start.end(), bytes.begin()));

    const auto back = makeStream(bytes);
    for (const CComVariant& value : values) {
        CComVariant read(1);
        ASSERT_EQ(read.ReadFromStream(back), S_OK);
        EXPECT_TRUE(read == value) << show(value);
    }
    // Cut anywhere, the last value fails and is left empty; nothing is read past the end.
    for (size_t size = 11; size < 26; size++) {
        const auto cut = makeStream({bytes.data() + 10, size - 10});
        CComVariant read(1);
        EXPECT_EQ(read.ReadFromStream(cut), STG_E_READFAULT) << size;
        EXPECT_EQ(read.vt, VT_EMPTY);
    }
}

TEST(Variants, ForgedStreamsAreRefused) {
    // The second text has all 3 bytes it announces, so the odd size is its sole fault.
    const std::vector<uint8_t> cases[] = {
        {8, 0, 0xFE, 0xFF, 0xFF, 0xFF, 'a', 0}, // a text of 4 GB
        {8, 0, 3, 0, 0, 0, 'a', 0, 0},          // half a character
        {9, 0, 1, 2, 3, 4, 5, 6, 7, 8},         // an object
        {8, 0x40, 1, 2, 3, 4, 5, 6, 7, 8},      // a reference
        {8, 0x20, 1, 2, 3, 4, 5, 6, 7, 8},      // an array
        {36, 0, 1, 2, 3, 4, 5, 6, 7, 8},        // a record
    };
    for (const auto& bytes : cases) {
        CComVariant read;
        EXPECT_TRUE(FAILED(read.ReadFromStream(makeStream(bytes)))) << int(bytes[0]);
        EXPECT_EQ(read.vt, VT_EMPTY);
    }
}

TEST(Streams, ReadShortAtTheEndAndKeepTheirOwnPlace) {
    const uint8_t bytes[] = {1, 2, 3, 4, 5};
    const auto stream = makeStream(bytes);
    uint8_t read[8] = {};
    // Differs from any possible count here, so a Read that doesn't set it is noticed.
    ULONG done = 9;
    LARGE_INTEGER place;
    place.QuadPart = 3;
    ASSERT_EQ(stream->Seek(place, STREAM_SEEK_SET, nullptr), S_OK);
    EXPECT_EQ(stream->Read(read, 8, &done), S_OK);
    // From place 3 of 5 bytes, 2 are left. A short read is still S_OK, so callers have to look at
    // the count.
    EXPECT_EQ(done, 2u);
    EXPECT_EQ(stream->Read(read, 8, &done), S_OK);
    EXPECT_EQ(done, 0u);
    ASSERT_EQ(stream->Seek(place, STREAM_SEEK_SET, nullptr), S_OK);
    EXPECT_EQ(readFully(stream, read, 2), S_OK);
    EXPECT_EQ(read[0], 4);
    // Unlike Read, readFully treats missing bytes as a failure.
    EXPECT_EQ(readFully(stream, read, 1), STG_E_READFAULT);

    place.QuadPart = -1;
    EXPECT_EQ(stream->Seek(place, STREAM_SEEK_SET, nullptr), STG_E_INVALIDFUNCTION);
    // A place beyond the end is allowed and reads nothing, but 5 more bytes would overflow the
    // position, so the write is refused.
    place.QuadPart = std::numeric_limits<LONGLONG>::max();
    ASSERT_EQ(stream->Seek(place, STREAM_SEEK_SET, nullptr), S_OK);
    EXPECT_EQ(stream->Read(read, 8, &done), S_OK);
    EXPECT_EQ(done, 0u);
    EXPECT_EQ(stream->Write(bytes, 5, nullptr), STG_E_MEDIUMFULL);
}

TEST(Storages, HoldNamedStreams) {
    const auto storage = makeStorage();
    CComPtr<IStream> stream;
    EXPECT_EQ(storage->OpenStream(u"Contents", nullptr, STGM_READ, 0, &stream), STG_E_FILENOTFOUND);
    ASSERT_EQ(storage->CreateStream(u"Contents", STGM_WRITE, 0, 0, &stream), S_OK);
    EXPECT_EQ(writeFully(stream, "abc", 3), S_OK);
    // Names are compared without regard to case, so "contents" already exists and also opens the
    // stream written as "Contents".
    EXPECT_EQ(storage->CreateStream(u"contents", STGM_WRITE, 0, 0, &stream), STG_E_FILEALREADYEXISTS);
    ASSERT_EQ(storage->OpenStream(u"contents", nullptr, STGM_READ, 0, &stream), S_OK);
    EXPECT_EQ(contents(stream), (std::vector<uint8_t>{'a', 'b', 'c'}));
}
