// Every class of the library, from its registration to the unloading of the library.
#include "platform/com/Ole.h"
#include "platform/com/Streams.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Registry.h"
#include "platform/robot/Robot.h"
#include "tests/LoadedLibrary.h"

namespace {

// Takes each class in one table through its whole life: found by name, created, used, stored,
// released, and the library then free to unload. The fixture Registered loads and registers the
// library, and EveryClass runs once for each row. The kind of a row picks the checks: pages go to
// expectPage, the others to expectLateBinding, and controls after that to expectControl. The last
// test compares the number of registered versioned names with the table, so a class added to the
// library needs a row here.
enum Kind { Control, Page, Helper };

// An empty value means that the member is only invoked and no property is compared. Pages and
// helpers can leave the member null, because expectControl is not called for them.
struct Class {
    LPCWSTR name;
    Kind kind;
    LPCWSTR member = nullptr; // of a control: a stored property, or else any member without arguments
    CComVariant value = {};   // for that property: not its default
};

// Defined before the table that copies it, since objects of one source file are initialised in the
// order of their definitions.
const CComVariant no(false);

// clang-format off
const Class classes[] = {
    {u"Tvc",               Control, u"EnablePageDrag", no},
    {u"TvcProps",          Page},
    {u"Dmc",               Control, u"ShowWords", no},
    {u"DmcGeneralProps",   Page},
    {u"DmcColumnsProps",   Page},
    {u"Dvc",               Control, u"Count"},
    {u"Wfc",               Control, u"ShowScanImages", no},
    {u"WfcProps",          Page},
    {u"Wfvc",              Control, u"TabStop", no},
    {u"WfvColorProps",     Page},
    {u"WfvGeneralProps",   Page},
    {u"Tec",               Control, u"Zoom", 150},
    {u"TecPropsGeneral",   Page},
    {u"CTecPropsProofing", Page},
    {u"CTecPropsColor",    Page},
    {u"TecPropsToolbar",   Page},
    {u"TecPropsMenu",      Page},
    {u"TecPropsTooltips",  Page},
    {u"Spc",               Control, u"ShowContrast", no},
    {u"SpcProps",          Page},
    {u"Ivc",               Control, u"ZonesVisible", no},
    {u"IvcPropsColor",     Page},
    {u"IvcPropsGeneral",   Page},
    {u"IvcPropsToolbar",   Page},
    {u"IvcPropsMenu",      Page},
    {u"IvcPropsTooltips",  Page},
    {u"Cmc",               Control, u"Detach"},
    {u"CmcProps",          Page},
    {u"Csc",               Control, u"Detach"},
    {u"Fmc",               Control, u"Detach"},
    {u"Wbc",               Control, u"Detach"},
    {u"Bff",               Control, u"Detach"},
    {u"VisualHelp",        Helper},
};
// clang-format on

void PrintTo(const Class& row, std::ostream* output) { *output << platform::toUtf8(row.name); }

DISPID idOf(IDispatch* object, LPCWSTR name) {
    // Stays DISPID_UNKNOWN when the name is not found, so a caller goes on with an id that names
    // no member.
    DISPID id = DISPID_UNKNOWN;
    EXPECT_EQ(object->GetIDsOfNames(IID_NULL, const_cast<LPOLESTR*>(&name), 1, 0, &id), S_OK);
    return id;
}

CComVariant propertyOf(IDispatch* object, LPCWSTR name) {
    CComVariant value;
    EXPECT_EQ(platform::getProperty(object, idOf(object, name), &value), S_OK);
    return value;
}

std::vector<uint8_t> saved(IUnknown* control) {
    const CComPtr<IStream> stream = platform::makeStream();
    // TRUE asks the control to regard itself as unchanged after the saving.
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(control)->Save(stream, TRUE), S_OK);
    return platform::contents(stream);
}

// Each member that the object's description lists is found by its name.
void expectLateBinding(IDispatch* object) {
    CComPtr<ITypeInfo> description;
    ASSERT_EQ(object->GetTypeInfo(0, 0, &description), S_OK);
    FUNCDESC* function = nullptr;
    for (UINT i = 0; SUCCEEDED(description->GetFuncDesc(i, &function)); ++i) {
        CComBSTR name;
        description->GetDocumentation(function->memid, &name, nullptr, nullptr, nullptr);
        // A getter and a setter share one id and one name, so such a property is simply checked
        // twice. The id is read before the description is given back, as the pointer is not valid
        // after that.
        EXPECT_EQ(idOf(object, name), function->memid);
        description->ReleaseFuncDesc(function);
    }
    // An id that no member is expected to have must be refused with this very code, not merely
    // with some failure.
    EXPECT_EQ(platform::callMethod(object, 0x7FFF), DISP_E_MEMBERNOTFOUND);
}

void expectControl(const Class& row, const CLSID& clsid, IDispatch* control) {
    // Without a value the member may be a method or a property, so both flags are passed. Any
    // success code will do, S_FALSE included, hence the comparison with S_OK by size.
    if (row.value.vt == VT_EMPTY) {
        EXPECT_GE(control->Invoke(idOf(control, row.member), IID_NULL, 0,
                                  DISPATCH_METHOD | DISPATCH_PROPERTYGET, nullptr, nullptr, nullptr, nullptr),
                  S_OK);
    } else {
        // The value must differ from the default. Otherwise the second control would show it at
        // the end even if nothing had been stored.
        EXPECT_FALSE(propertyOf(control, row.member) == row.value);
        EXPECT_EQ(platform::putProperty(control, idOf(control, row.member), row.value), S_OK);
    }
    const std::vector<uint8_t> bytes = saved(control);
    CComPtr<IDispatch> second;
    ASSERT_EQ(second.CoCreateInstance(clsid), S_OK);
    EXPECT_EQ(CComQIPtr<IPersistStreamInit>(second)->Load(platform::makeStream(bytes)), S_OK);
    // The second control must write the same bytes that it has read, which covers the stored state
    // beyond the one property of the row.
    EXPECT_EQ(saved(second), bytes);
    if (row.value.vt != VT_EMPTY) {
        EXPECT_TRUE(propertyOf(second, row.member) == row.value);
    }
}

// A page has neither automation nor anything to store; it describes itself to its frame.
void expectPage(IUnknown* object) {
    const CComQIPtr<IPropertyPage> page(object);
    ASSERT_TRUE(page);
    // The size of the structure is filled in before the call, as the page may look at it; the
    // other fields start as zero.
    PROPPAGEINFO facts{.cb = sizeof facts};
    ASSERT_EQ(page->GetPageInfo(&facts), S_OK);
    EXPECT_TRUE(facts.pszTitle && *facts.pszTitle);
    EXPECT_TRUE(facts.size.cx > 0 && facts.size.cy > 0);
    // The caller owns these strings. CoTaskMemFree accepts null, so a page without a description
    // or a help file needs no special case.
    for (const LPOLESTR text : {facts.pszTitle, facts.pszDocString, facts.pszHelpFile})
        CoTaskMemFree(text);
}

// The library is a member and therefore loaded before the constructor's body registers it. The
// destructor's body runs before the members go, so COM lets go of its unused libraries while this
// fixture still holds its own.
struct Registered : testing::Test {
    Registered() { EXPECT_EQ(library.call("DllRegisterServer"), S_OK); }
    ~Registered() override { CoFreeUnusedLibraries(); }

    platform::Robot robot;
    const LoadedLibrary library;
};

struct EveryClass : Registered, testing::WithParamInterface<Class> {};

TEST_P(EveryClass, IsCreatedByNameUsedStoredAndReleased) {
    const Class& row = GetParam();
    // For the row Tvc the names are "Lumeric.Tvc" and "Lumeric.Tvc.16", and both must lead to the
    // same class.
    const CString name = CString(u"Lumeric.") + row.name;
    CLSID clsid, versioned;
    ASSERT_EQ(CLSIDFromProgID(name, &clsid), S_OK);
    ASSERT_EQ(CLSIDFromProgID(name + u".16", &versioned), S_OK);
    EXPECT_EQ(clsid, versioned);

    CComPtr<IUnknown> object;
    ASSERT_EQ(object.CoCreateInstance(clsid), S_OK);
    // A living object must keep the library from being unloaded, which the same call after the
    // release answers the other way.
    EXPECT_EQ(library.call("DllCanUnloadNow"), S_FALSE);
    if (row.kind == Page) {
        expectPage(object);
    } else {
        const CComQIPtr<IDispatch> automation(object);
        ASSERT_TRUE(automation);
        expectLateBinding(automation);
        if (row.kind == Control)
            expectControl(row, clsid, automation);
    }
    // The automation pointer has gone with its block, so this gives up the last reference held
    // here; the next check depends on that.
    object.Release();
    EXPECT_EQ(library.call("DllCanUnloadNow"), S_OK);
}

// The test names are made by PrintTo, so each name in the table has to be unique and fit for a
// test name.
INSTANTIATE_TEST_SUITE_P(Host, EveryClass, testing::ValuesIn(classes), testing::PrintToStringParamName());

TEST_F(Registered, AreTheseClassesAndNoOthers) {
    size_t count = 0;
    WCHAR name[100];
    // The call replaces the length by that of the name it found, so the full 100 is put back
    // before each step. Otherwise a short name would leave too little room for a longer one.
    for (DWORD i = 0, length = std::size(name); RegEnumKeyExW(HKEY_CLASSES_ROOT, i, name, &length, nullptr,
                                                              nullptr, nullptr, nullptr) == ERROR_SUCCESS;
         ++i, length = std::size(name))
        count += std::u16string_view(name).ends_with(u".16");
    EXPECT_EQ(count, std::size(classes));
}

} // namespace
