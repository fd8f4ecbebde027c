/*
 * Puts data on the clipboard in two ways, as memory blocks and as a data object, and reads it back
 * in both. Blocks need the clipboard opened, and emptying it makes the opening window its owner. A
 * data object is asked for its contents only when someone wants them or when the clipboard is
 * flushed. The tests follow who holds what through return values, reference counts and the
 * source's own counter.
 */
#include "platform/com/Clipboard.h"
#include "platform/core/Files.h"
#include "platform/user/Window.h"
#include "tests/platform/com/Data.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

// Takes the whole block and doesn't stop at a zero, so comparisons also cover the end of a text
// and its exact length.
std::string bytes(HANDLE data) {
    const auto all = globalBytes(data);
    return {all.begin(), all.end()};
}

// Two tests call this. Registering the class a second time fails, but the class is still there, so
// the result isn't looked at.
HWND makeWindow() {
    WNDCLASSW description{};
    description.lpfnWndProc = DefWindowProcW;
    description.lpszClassName = u"Plain";
    RegisterClassW(&description);
    return CreateWindowExW(0, u"Plain", u"", WS_POPUP, 0, 0, 10, 10, nullptr, nullptr, nullptr, nullptr);
}

} // namespace

// Registered formats lie between 0xC000 and 0xFFFF, apart from the predefined ones. The case of
// the name doesn't matter.
TEST(ClipboardFormats, SameTextSameNumber) {
    const UINT pages = RegisterClipboardFormat(u"Pages");
    EXPECT_GE(pages, 0xC000u);
    EXPECT_LE(pages, 0xFFFFu);
    EXPECT_EQ(RegisterClipboardFormat(u"PAGES"), pages);
    EXPECT_NE(RegisterClipboardFormat(u"Page"), pages);
    EXPECT_EQ(RegisterClipboardFormat(u""), 0u);
}

TEST(Clipboard, HoldsBlocksAndConvertsTexts) {
    const HWND window = makeWindow();
    EXPECT_EQ(SetClipboardData(CF_TEXT, makeGlobal({})), nullptr) << "it isn't open";
    ASSERT_TRUE(OpenClipboard(window));
    EXPECT_FALSE(OpenClipboard(nullptr));
    EXPECT_TRUE(EmptyClipboard());
    EXPECT_EQ(GetClipboardOwner(), window);
    const char text[] = "caf\xE9\0behind"; // in code page 1252; what follows the zero doesn't count
    // sizeof counts all 12 bytes: four letters, the zero, "behind" and the zero that the compiler
    // adds.
    const HGLOBAL block = makeGlobal({reinterpret_cast<const uint8_t*>(text), sizeof text});
    // From here on the block belongs to the clipboard, so the test doesn't free it.
    EXPECT_EQ(SetClipboardData(CF_TEXT, block), block);
    // Four letters and the end at two bytes each make 10. The \xE9 keeps its value, because code
    // page 1252 and Unicode agree on it.
    EXPECT_EQ(bytes(GetClipboardData(CF_UNICODETEXT)), std::string("c\0a\0f\0\xE9\0\0\0", 10));
    EXPECT_EQ(GetClipboardData(CF_DIB), nullptr);
    EXPECT_TRUE(CloseClipboard());
    // Reading needs the clipboard open; asking whether a format is available, as below, doesn't.
    EXPECT_EQ(GetClipboardData(CF_TEXT), nullptr);
    EXPECT_TRUE(IsClipboardFormatAvailable(CF_UNICODETEXT));

    // The same through a data object, without an end of the text: it ends with its block.
    ASSERT_TRUE(OpenClipboard(window));
    EmptyClipboard();
    // Five bytes are two whole characters and half of a third. The half is dropped, and the
    // conversion adds the missing zero: "ab\0".
    SetClipboardData(CF_UNICODETEXT, makeGlobal(std::vector<uint8_t>{'a', 0, 'b', 0, 'c'}));
    CloseClipboard();
    CComPtr<IDataObject> data;
    ASSERT_EQ(OleGetClipboard(&data), S_OK);
    FORMATETC format = globalFormat(CF_TEXT);
    STGMEDIUM medium{};
    ASSERT_EQ(data->GetData(&format, &medium), S_OK);
    EXPECT_EQ(bytes(medium.hGlobal), std::string("ab\0", 3));
    ReleaseStgMedium(&medium);
    format.tymed = TYMED_FILE;
    EXPECT_EQ(data->QueryGetData(&format), DV_E_TYMED);

    DestroyWindow(window);
    EXPECT_EQ(GetClipboardOwner(), nullptr);
}

TEST(Clipboard, FlushRendersAllAndLetsTheSourceGo) {
    const UINT pages = RegisterClipboardFormat(u"Pages");
    // Two formats, so a flush has to ask twice. In "1\0002" the escape takes three octal digits,
    // which leaves the bytes '1', 0 and '2'.
    auto source = make<TextData>(
        std::map<UINT, std::string>{{pages, std::string("1\0002", 3)}, {CF_TEXT, std::string("t\0", 2)}});
    ASSERT_EQ(OleSetClipboard(source), S_OK);
    EXPECT_EQ(OleIsCurrentClipboard(source), S_OK);
    EXPECT_EQ(source->asked, 0) << "nobody wanted anything yet";
    EXPECT_TRUE(IsClipboardFormatAvailable(pages));

    ASSERT_EQ(OleFlushClipboard(), S_OK);
    EXPECT_EQ(source->asked, 2);
    EXPECT_EQ(OleIsCurrentClipboard(source), S_FALSE);
    // AddRef returns the new count: 2 is this call and the test's own reference, so the clipboard
    // holds none. The Release puts the count back.
    EXPECT_EQ(source->AddRef(), 2u);
    source->Release();

    ASSERT_TRUE(OpenClipboard(nullptr));
    EXPECT_EQ(bytes(GetClipboardData(pages)), std::string("1\0002", 3));
    CloseClipboard();

    // Emptied, the clipboard lets go of a source it never asked.
    ASSERT_EQ(OleSetClipboard(source), S_OK);
    ASSERT_EQ(OleSetClipboard(nullptr), S_OK);
    // Still the two from the flush: emptying must not render anything.
    EXPECT_EQ(source->asked, 2);
    EXPECT_EQ(source->AddRef(), 2u);
    source->Release();
    EXPECT_EQ(CountClipboardFormats(), 0);
}

// The object only gives. For DATADIR_SET it still returns a list, but an empty one, so the first
// Next answers S_FALSE.
TEST(Clipboard, ItsDataObjectAcceptsNoFormat) {
    ASSERT_TRUE(OpenClipboard(makeWindow()));
    EmptyClipboard();
    SetClipboardData(CF_DIB, platform::makeGlobal(std::vector<uint8_t>{1}));
    CloseClipboard();
    CComPtr<IDataObject> data;
    ASSERT_EQ(OleGetClipboard(&data), S_OK);
    for (const DWORD direction : {DATADIR_GET, DATADIR_SET}) {
        CComPtr<IEnumFORMATETC> formats;
        ASSERT_EQ(data->EnumFormatEtc(direction, &formats), S_OK);
        FORMATETC format;
        EXPECT_EQ(formats->Next(1, &format, nullptr), direction == DATADIR_GET ? S_OK : S_FALSE);
    }
}
