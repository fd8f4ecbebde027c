// Property maps, byte for byte.
#include "platform/atl/Persist.h"
#include "platform/atl/Dispatch.h"
#include "platform/atl/Object.h"
#include "platform/com/TypeRows.h"
#include "tests/FailingStream.h"

#include <gtest/gtest.h>

using Bytes = std::vector<uint8_t>;

CLASS_ID(Settings, "7e0c5b6a-2f43-4c8e-8a11-5d9b3c2e4f01")
CLASS_ID(ColourPage, "7e0c5b6a-2f43-4c8e-8a11-5d9b3c2e4f02")
CLASS_ID(UnitPage, "7e0c5b6a-2f43-4c8e-8a11-5d9b3c2e4f03")
INTERFACE_ID(ISettings, "7e0c5b6a-2f43-4c8e-8a11-5d9b3c2e4f04")
struct ISettings : IDispatch {
    virtual HRESULT put_Title(BSTR title) = 0;
    virtual HRESULT get_Title(BSTR* title) = 0;
};
// The 5 here is the number that the property map gives for "Title", so loading and saving reach
// the text through put_Title and get_Title. Both numbers must stay the same.
INTERFACE_TABLE(ISettings, "ISettings Interface") = {PROPERTY(5, Title, "Its title", VT_BSTR)};

namespace {

// Mixes both kinds of stored values: PROP_DATA_ENTRY names a member whose bytes are copied as they
// are, PROP_ENTRY_TYPE names a property that goes through IDispatch. The PROP_PAGE entries store
// nothing and matter only to GetPages.
class CSettings : public CComObjectRootEx<CComSingleThreadModel>,
                  public CComCoClass<CSettings, &CLSID_Settings>,
                  public IDispatchImpl<ISettings>,
                  public IPersistStreamInitImpl<CSettings>,
                  public IPersistStorageImpl<CSettings>,
                  public ISpecifyPropertyPagesImpl<CSettings> {
public:
    // The persistence templates expect a member of this name and keep the dirty state in it;
    // IsDirty answers from it.
    bool m_bRequiresSave = false;
    DWORD colour = 0x00804020;
    VARIANT_BOOL visible = VARIANT_TRUE;
    CComBSTR title = u"Ab";
    DWORD unit = 7;

    BEGIN_COM_MAP(CSettings)
    COM_INTERFACE_ENTRY(ISettings)
    COM_INTERFACE_ENTRY(IDispatch)
    COM_INTERFACE_ENTRY(IPersistStreamInit)
    COM_INTERFACE_ENTRY(IPersistStorage)
    COM_INTERFACE_ENTRY(ISpecifyPropertyPages)
    END_COM_MAP()
    BEGIN_PROP_MAP(CSettings)
    PROP_DATA_ENTRY("Colour", colour, VT_UI4)
    PROP_PAGE(CLSID_ColourPage)
    PROP_DATA_ENTRY("Visible", visible, VT_BOOL)
    PROP_ENTRY_TYPE("Title", 5, CLSID_UnitPage, VT_BSTR)
    PROP_DATA_ENTRY("Unit", unit, VT_UI4)
    PROP_PAGE(CLSID_ColourPage)
    END_PROP_MAP()

    HRESULT put_Title(BSTR text) override {
        // S_FALSE is a success code, so a load has to go on to Unit after it. Code that compared
        // with S_OK would stop here, and ReadsThemBack would miss its 9.
        title = text;
        return S_FALSE; // counts as done
    }
    HRESULT get_Title(BSTR* text) override { return title.CopyTo(text); }
};

// The tests patch this by offset: version at 0, colour at 4, visible at 8, the text's type at 10,
// its length at 12, its characters at 16 and unit at 22, 26 bytes in all. Numbers are
// little-endian, so 0x00804020 starts with 0x20. Raw members carry no type in front; only the
// property does. The order is that of the property map.
const Bytes plain{0x00, 0x08, 0,    0,                    // version
                  0x20, 0x40, 0x80, 0,                    // colour
                  0xFF, 0xFF,                             // visible
                  8,    0,    6,    0, 0, 0,              // a text of 6 bytes with its end
                  'A',  0,    'b',  0, 0, 0, 7, 0, 0, 0}; // "Ab", unit

struct Persist : testing::Test {
    CComObject<CSettings>* settings = nullptr;
    CComPtr<IPersistStreamInit> stream;

    // CreateInstance hands out an object with a count of zero. The assignment to stream takes the
    // first reference, so the plain pointer in settings is valid only while stream holds on.
    void SetUp() override {
        CComObject<CSettings>::CreateInstance(&settings);
        stream = settings;
    }
    HRESULT load(const Bytes& bytes) { return stream->Load(platform::makeStream(bytes)); }
    // Each call writes to a new stream, so the result holds exactly the bytes of one save.
    Bytes save(BOOL clearDirty = TRUE) {
        const CComPtr<IStream> target = platform::makeStream();
        EXPECT_EQ(stream->Save(target, clearDirty), S_OK);
        return platform::contents(target);
    }
};

} // namespace

TEST_F(Persist, WritesRawMembersAndTypedProperties) {
    EXPECT_EQ(stream->InitNew(), S_OK);
    EXPECT_EQ(stream->IsDirty(), S_OK);
    // Saving with FALSE must leave the dirty state alone, as for a copy; only the save with TRUE
    // below resets it.
    EXPECT_EQ(save(FALSE), plain);
    EXPECT_EQ(stream->IsDirty(), S_OK);
    save(TRUE);
    EXPECT_EQ(stream->IsDirty(), S_FALSE);
    ULARGE_INTEGER size;
    EXPECT_EQ(stream->GetSizeMax(&size), S_OK);
    EXPECT_EQ(size.QuadPart, plain.size());
}

TEST_F(Persist, ReadsThemBack) {
    Bytes other = plain;
    // Each patch hits one value: 0x21 is the low byte of colour, the two zeros turn visible to
    // VARIANT_FALSE, 'X' replaces the first letter and 9 is the low byte of unit.
    other[4] = 0x21;
    other[8] = other[9] = 0;
    other[16] = 'X';
    other[22] = 9;
    // Set by hand, so that S_FALSE from IsDirty afterwards shows that loading cleared it.
    settings->m_bRequiresSave = true;
    EXPECT_EQ(load(other), S_OK);
    EXPECT_EQ(settings->colour, 0x00804021u);
    EXPECT_EQ(settings->visible, VARIANT_FALSE);
    EXPECT_TRUE(settings->title == u"Xb");
    EXPECT_EQ(settings->unit, 9u);
    EXPECT_EQ(stream->IsDirty(), S_FALSE);
    EXPECT_EQ(save(), other);
}

TEST_F(Persist, AStreamThatEndsEarlyLeavesTheRestAlone) {
    Bytes other(plain.begin(), plain.end());
    std::fill(other.begin() + 4, other.begin() + 10, uint8_t(0x11));
    // The last member cut in half, and no text at all: only whole members count.
    other[22] = 9;
    // 24 bytes end after two of the four bytes of unit. Loading still succeeds, and unit keeps its
    // 7 instead of taking half of the 9.
    EXPECT_EQ(load(Bytes(other.begin(), other.begin() + 24)), S_OK);
    EXPECT_EQ(settings->colour, 0x11111111u);
    EXPECT_EQ(settings->unit, 7u);
    // A value that is cut short is damaged.
    EXPECT_LT(load(Bytes(other.begin(), other.begin() + 19)), 0);
    EXPECT_TRUE(settings->title == u"Ab");
}

TEST_F(Persist, RefusesNewerAndUnreadableStreams) {
    Bytes newer = plain;
    // The version reads as 0x00000800, and this makes it 0x00000801, the smallest newer one. The
    // changed colour byte would show up in the member if anything were read before the version is
    // checked.
    newer[0] = 1;
    newer[4] = 0x99;
    EXPECT_EQ(load(newer), E_FAIL);
    EXPECT_EQ(settings->colour, 0x00804020u);

    // Reading ends at the first read that fails; what came before it stays.
    const auto broken = platform::make<FailingStream>(0);
    DWORD members[2] = {0, 0};
    // A map built by hand needs no object: each function turns the base pointer into the address
    // of a member, here the two DWORDs of the array. The empty entry at the end stops the walk.
    const ATL_PROPMAP_ENTRY map[] = {
        {u"one", 0, &CLSID_NULL, nullptr, [](void* all) -> void* { return all; }, 4, VT_UI4},
        {u"two", 0, &CLSID_NULL, nullptr, [](void* all) -> void* { return static_cast<DWORD*>(all) + 1; }, 4,
         VT_UI4},
        {}};
    EXPECT_EQ(AtlIPersistStreamInit_Load(broken, map, members, nullptr), STG_E_READFAULT);
    EXPECT_EQ(stream->Save(broken, TRUE), STG_E_MEDIUMFULL);
}

TEST_F(Persist, AStorageHoldsTheSameBytes) {
    const CComPtr<IStorage> storage = platform::makeStorage();
    const CComQIPtr<IPersistStorage> persist(settings);
    // The storage is still empty, so the stream "Contents" that Load looks for doesn't exist.
    EXPECT_EQ(persist->Load(storage), STG_E_FILENOTFOUND);
    ASSERT_EQ(persist->Save(storage, TRUE), S_OK);
    CComPtr<IStream> inside;
    ASSERT_EQ(storage->OpenStream(u"Contents", nullptr, STGM_READ, 0, &inside), S_OK);
    EXPECT_EQ(platform::contents(inside), plain);
    // Changed after saving, so that the 7 below can only come from the storage.
    settings->unit = 1;
    EXPECT_EQ(persist->Load(storage), S_OK);
    EXPECT_EQ(settings->unit, 7u);
}

// The map names the colour page twice and the unit page once, through the entry of Title. The
// pages come in the order of their first mention, and the entries for raw members add none.
TEST_F(Persist, TheMapNamesEachPageOnce) {
    CAUUID pages;
    ASSERT_EQ(CComQIPtr<ISpecifyPropertyPages>(settings)->GetPages(&pages), S_OK);
    ASSERT_EQ(pages.cElems, 2u);
    EXPECT_EQ(pages.pElems[0], CLSID_ColourPage);
    EXPECT_EQ(pages.pElems[1], CLSID_UnitPage);
    // The array belongs to the caller, who frees it with the COM allocator.
    CoTaskMemFree(pages.pElems);
}
