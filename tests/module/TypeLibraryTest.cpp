// What a designer or a script engine reads about the classes.
#include "controls/thumbnails/TvcTypes.h"
#include "tests/LoadedLibrary.h"

#include <string>

namespace {

// Turns what a type library says into short strings, so that a test can compare a whole
// description in one expectation. InterfacesOf lists the interfaces of a type with their flags,
// ParametersOf the types of its parameters, and both take their names from the NameOf overloads. A
// reference that cannot be resolved becomes "?" instead of an error, and the last test searches
// the whole library for that mark.
std::u16string NameOf(ITypeInfo& from, HREFTYPE reference) {
    CComPtr<ITypeInfo> type;
    CComBSTR name;
    if (FAILED(from.GetRefTypeInfo(reference, &type)))
        return u"?";
    type->GetDocumentation(MEMBERID_NIL, &name, nullptr, nullptr, nullptr);
    return name.m_str;
}

// "*eUnitType" for a pointer to that; "." for any plain type.
std::u16string NameOf(ITypeInfo& from, const TYPEDESC& type) {
    if (type.lptdesc)
        return u"*" + NameOf(from, *type.lptdesc);
    return type.vt == VT_USERDEFINED ? NameOf(from, type.hreftype) : u".";
}

std::u16string InterfacesOf(ITypeInfo& type) {
    std::u16string text;
    HREFTYPE reference = 0;
    // The first index that is refused ends the list, so no count is asked for beforehand.
    for (UINT i = 0; SUCCEEDED(type.GetRefTypeOfImplType(i, &reference)); ++i) {
        int flags = 0;
        type.GetImplTypeFlags(i, &flags);
        text += flags & IMPLTYPEFLAG_FDEFAULT ? u"default " : u"";
        text += (flags & IMPLTYPEFLAG_FSOURCE ? u"source " : u"") + NameOf(type, reference) + u"; ";
    }
    return text;
}

std::u16string ParametersOf(ITypeInfo& type, DISPID id) { // of every function with that id; 0: of all
    std::u16string text;
    FUNCDESC* function = nullptr;
    for (UINT i = 0; SUCCEEDED(type.GetFuncDesc(i, &function)); ++i) {
        // The id is tested in the loop condition, so a function with another id adds nothing but
        // still reaches ReleaseFuncDesc below.
        for (int k = 0; k < function->cParams && (!id || function->memid == id); ++k)
            text += NameOf(type, function->lprgelemdescParam[k].tdesc) + u" ";
        type.ReleaseFuncDesc(function);
    }
    return text;
}

TEST(TypeLibrary, AClassListsItsInterfacesAndEventSources) {
    const LoadedLibrary library;
    EXPECT_EQ(InterfacesOf(*platform::typeInfo(CLSID_Tvc)),
              u"default ITvc; default source _ITvcEvents; source ITvcEvents; ICmnVisual; ");
}

TEST(TypeLibrary, EnumerationParametersHaveTheirType) {
    const LoadedLibrary library;
    const CComPtr<ITypeInfo> type = platform::typeInfo(IID_ITvc);
    constexpr DISPID getCommandState = 0x17;
    EXPECT_EQ(ParametersOf(*type, getCommandState), u"TVCCOMMAND *. *. ");
    // Reading and writing a property are two functions with one id: the getter contributes the
    // pointer for its result, the setter the plain value.
    EXPECT_EQ(ParametersOf(*type, DISPID_TVC_MEASUREMENTUNITS), u"*eUnitType eUnitType ");
}

TEST(TypeLibrary, EveryTypeThatIsNamedIsInTheLibrary) {
    const LoadedLibrary library;
    CComPtr<ITypeLib> types;
    ASSERT_EQ(platform::typeInfo(IID_ITvc)->GetContainingTypeLib(&types, nullptr), S_OK);
    for (UINT i = 0; i < types->GetTypeInfoCount(); ++i) {
        CComPtr<ITypeInfo> type;
        ASSERT_EQ(types->GetTypeInfo(i, &type), S_OK);
        // Both strings are joined so that one search covers implemented interfaces and parameters;
        // the id 0 takes in every function of the type.
        EXPECT_EQ((InterfacesOf(*type) + ParametersOf(*type, 0)).find(u'?'), std::u16string::npos)
            << platform::toUtf8(NameOf(*type, i));
    }
}

} // namespace
