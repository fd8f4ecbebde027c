// An interface as controls have them: indexed properties with record arrays, outputs, commands with help
// texts.
#include "platform/com/TypeRows.h"
#include "platform/core/Registry.h"

#include <gtest/gtest.h>

using namespace platform;

// Holds nothing that needs freeing. The row in RECORD_TABLE below has to give each field the VT
// code that fits its C++ type.
struct ENTRY {
    LONG Id;
    VARIANT_BOOL Enabled;
};
TYPE_ID(ENTRY, "51a4b1f0-6b0e-4c65-b1ce-11a5ce2cbe01")
struct TIP {
    LONG Id;
    // Owned by the record: clearing the record frees the string, and a deep copy gets a string of
    // its own.
    BSTR Text;
};
TYPE_ID(TIP, "51a4b1f0-6b0e-4c65-b1ce-11a5ce2cbe02")
enum COMMAND { CMD_SEPARATOR = -1, CMD_UNDO = 10, CMD_STATUS = 800 };
TYPE_ID(COMMAND, "51a4b1f0-6b0e-4c65-b1ce-11a5ce2cbe03")

INTERFACE_ID(IEditor, "51a4b1f0-6b0e-4c65-b1ce-11a5ce2cbe04")
struct IEditor : IDispatch {
    virtual HRESULT Attach(IUnknown* document) = 0;
    virtual HRESULT GetCommandState(COMMAND command, VARIANT_BOOL* checked, VARIANT_BOOL* enabled) = 0;
    virtual HRESULT Replace(BSTR text, BSTR* word, LONG* count) = 0;
    virtual HRESULT put_Zoom(LONG zoom) = 0;
    virtual HRESULT get_Zoom(LONG* zoom) = 0;
    virtual HRESULT put_Font(VARIANT font) = 0;
    virtual HRESULT get_Font(VARIANT* font) = 0;
    virtual HRESULT get_PageCount(LONG* count) = 0;
    // The index comes before the value, and the getter below follows the same order with its
    // output last.
    virtual HRESULT put_Entries(COMMAND group, SAFEARRAY* entries) = 0;
    virtual HRESULT get_Entries(COMMAND group, SAFEARRAY** entries) = 0;
};
EVENTS_ID(_IEditorEvents, "51a4b1f0-6b0e-4c65-b1ce-11a5ce2cbe05")
struct _IEditorEvents : IDispatch {};
CLASS_ID(Editor, "51a4b1f0-6b0e-4c65-b1ce-11a5ce2cbe06")

INTERFACE_TABLE(IEditor, "IEditor Interface") = {
    METHOD(20, Attach, "Attaches a document", in(VT_UNKNOWN, u"Document")),
    METHOD(23, GetCommandState, "Gets the state of the given command", in(VT_I4, u"Command"),
           out(VT_BOOL, u"Checked"), out(VT_BOOL, u"Enabled")),
    METHOD(24, Replace, "Replaces a word", in(VT_BSTR, u"Text"), inout(VT_BSTR, u"Word"), result(VT_I4)),
    PROPERTY(51, Zoom, "Sets/returns the size of a page in percent", VT_I4),
    PROPERTY(52, Font, "Sets/returns the font of the selection", VT_VARIANT),
    READ_ONLY(53, PageCount, "Returns how many pages there are", VT_I4),
    PROPERTY(70, Entries, "Sets/returns which item is in the given group", arrayOf<ENTRY>,
             in(VT_I4, u"Group")),
};
EVENTS_TABLE(_IEditorEvents, "_IEditorEvents Interface") = {
    EVENT(1, SelChange, "Fired when the selection has changed"),
    EVENT(2, Zoomed, "Fired after the size has changed", in(VT_I4, u"Percent")),
};
// The order of the rows is the order in which GetVarDesc later hands out the values, and a hidden
// one is still listed, with VARFLAG_FHIDDEN set.
ENUM_TABLE(COMMAND, "These are the available command values") = {
    VALUE(CMD_SEPARATOR, "Separator"),
    VALUE(CMD_UNDO, "Takes the last change back"),
    HIDDEN_VALUE(CMD_STATUS, "Status indicator"),
};
RECORD_TABLE(ENTRY, "Entry struct") = {FIELD(Id, VT_I4), FIELD(Enabled, VT_BOOL)};
RECORD_TABLE(TIP, "Tip struct") = {FIELD(Id, VT_I4), FIELD(Text, VT_BSTR)};
CLASS_TABLE(Editor, "Editor Control")

namespace {

constexpr GUID library = guidFromText("51a4b1f0-6b0e-4c65-b1ce-11a5ce2cbe00");

// Implements IDispatch by handing each call, with the interface's table, to the shared functions.
// These find the row, convert the arguments and call the typed methods below, so the tests reach
// those methods as a script would.
class EditorObject final : public Object<IEditor> {
public:
    // The array is null unless put_Entries has stored one, so null arrives here too.
    ~EditorObject() override { SafeArrayDestroy(entries); }

    HRESULT GetTypeInfoCount(UINT*) override { return E_NOTIMPL; }
    HRESULT GetTypeInfo(UINT, LCID, ITypeInfo** info) override {
        return typeInfo(__uuidof(IEditor)).CopyTo(info);
    }
    HRESULT GetIDsOfNames(REFIID, LPOLESTR* names, UINT count, LCID, DISPID* ids) override {
        return idsOfNames(typeTable<IEditor>(), names, count, ids);
    }
    HRESULT Invoke(DISPID id, REFIID, LCID, WORD flags, DISPPARAMS* arguments, VARIANT* result,
                   EXCEPINFO* exception, UINT* wrong) override {
        return invoke(typeTable<IEditor>(), static_cast<IEditor*>(this), id, flags, arguments, result,
                      exception, wrong);
    }

    HRESULT Attach(IUnknown* document) override { return document ? S_OK : E_INVALIDARG; }
    HRESULT GetCommandState(COMMAND command, VARIANT_BOOL* checked, VARIANT_BOOL* enabled) override {
        // The caller's variable holds 17 at this moment, yet 0 must arrive: an output carries
        // nothing in.
        EXPECT_EQ(*checked, 0);
        *checked = command == CMD_UNDO ? VARIANT_TRUE : VARIANT_FALSE;
        *enabled = VARIANT_TRUE;
        return S_OK;
    }
    HRESULT Replace(BSTR text, BSTR* word, LONG* count) override {
        *count = LONG(SysStringLen(*word));
        // Frees the former string and stores a new one, so the length has to be taken before it.
        // With "old" in the place, count becomes 3 and word becomes "newer".
        return SysReAllocString(word, text) ? S_OK : E_OUTOFMEMORY;
    }
    HRESULT put_Zoom(LONG value) override {
        zoom = value;
        // The success code has to reach the caller as it is instead of being flattened to S_OK.
        return S_FALSE; // unchanged is no failure
    }
    HRESULT get_Zoom(LONG* value) override {
        *value = zoom;
        return S_OK;
    }
    HRESULT put_Font(VARIANT value) override {
        // The parameter is a shallow copy whose string still belongs to the caller; assigning it
        // to a CComVariant makes a copy that the editor owns.
        font = value;
        return S_OK;
    }
    // VariantCopy clears its target first, so the place must hold a valid VARIANT, even if an
    // empty one.
    HRESULT get_Font(VARIANT* value) override { return VariantCopy(value, &font); }
    // Something that isn't even a std::exception, so that nothing but a catch of everything stops
    // it on its way to the caller.
    HRESULT get_PageCount(LONG*) override { throw 1; }
    HRESULT put_Entries(COMMAND group, SAFEARRAY* value) override {
        // Proves that the index lands in the first parameter although DISPPARAMS holds the
        // arguments in reverse.
        EXPECT_EQ(group, CMD_UNDO);
        SafeArrayDestroy(entries);
        // The caller keeps its own array and may destroy it right after the call, so a deep copy
        // is stored.
        return SafeArrayCopy(value, &entries);
    }
    // The group is ignored, since one array is kept whatever the index. The caller gets a copy and
    // has to free it.
    HRESULT get_Entries(COMMAND, SAFEARRAY** value) override { return SafeArrayCopy(entries, value); }

    LONG zoom = 100;
    CComVariant font;
    SAFEARRAY* entries = nullptr;
};

// The editor is a member, so it is made before the constructor's body registers the types and
// released after the destructor's body has forgotten them.
class Types : public testing::Test {
protected:
    Types() {
        // Version 6.0 must agree with the numbers given to GetRecordInfoFromGuids and
        // LoadRegTypeLib in the tests.
        registerTypes(library, 6, 0,
                      {&typeTable<IEditor>(), &typeTable<_IEditorEvents>(), &typeTable<COMMAND>(),
                       &typeTable<ENTRY>(), &typeTable<TIP>(), &typeTable<Editor>()});
    }
    ~Types() override { forgetTypes(library); }

    template <class Record>
    SAFEARRAY* records(ULONG count) {
        CComPtr<IRecordInfo> info;
        EXPECT_EQ(GetRecordInfoFromGuids(library, 6, 0, 0x400, __uuidof(Record), &info), S_OK);
        // The array takes its own reference to the record info, so the local pointer may go.
        // Elements start zeroed, which makes a TIP that was never set hold a null text.
        return SafeArrayCreateVectorEx(VT_RECORD, 0, count, info.p);
    }

    const CComPtr<EditorObject> editor = make<EditorObject>();
};

// Owns nothing: the place must outlive the call, and as a plain VARIANT it has no destructor that
// would clear anything.
VARIANT reference(VARTYPE type, void* place) {
    VARIANT value{};
    value.vt = VARTYPE(VT_BYREF | type);
    value.byref = place;
    return value;
}

} // namespace

TEST_F(Types, CallsByNumberConvertTheirArguments) {
    CComVariant value;
    // The row says VT_I4, so the text "150" arrives in put_Zoom as the number 150.
    EXPECT_EQ(putProperty(editor, 51, CComVariant(u"150")), S_FALSE);
    EXPECT_EQ(getProperty(editor, 51, &value), S_OK);
    EXPECT_TRUE(value == CComVariant(150));
    // The conversion fails before put_Zoom is called, hence the zoom stays at 150.
    EXPECT_EQ(putProperty(editor, 51, CComVariant(u"wide")), DISP_E_TYPEMISMATCH);
    EXPECT_EQ(editor->zoom, 150);

    // A VT_VARIANT property takes the value unconverted, so a text remains a text.
    EXPECT_EQ(putProperty(editor, 52, CComVariant(u"Serif")), S_OK);
    EXPECT_EQ(getProperty(editor, 52, &value), S_OK);
    EXPECT_TRUE(value == CComVariant(u"Serif"));

    // Outputs go to the places that the caller refers to, whatever number they have there.
    VARIANT_BOOL checked = 17;
    // Referred to as a VT_VARIANT, it receives the type along with the value and turns from empty
    // into a VT_BOOL.
    CComVariant enabled;
    EXPECT_EQ(
        callMethod(editor, 23, {CMD_UNDO, reference(VT_BOOL, &checked), reference(VT_VARIANT, &enabled)}),
        S_OK);
    EXPECT_EQ(checked, VARIANT_TRUE);
    EXPECT_TRUE(enabled == CComVariant(true));

    CComBSTR word(u"old");
    // Two arguments serve three parameters: the count is the result and comes back in value. The
    // reference is to the CComBSTR's own pointer, so it owns the replaced string afterwards.
    EXPECT_EQ(callMethod(editor, 24, {u"newer", reference(VT_BSTR, &word.m_str)}, &value), S_OK);
    EXPECT_TRUE(word == u"newer");
    EXPECT_TRUE(value == CComVariant(3));
}

TEST_F(Types, WrongCallsAreRefused) {
    CComVariant value;
    VARIANT_BOOL flag = 0;
    EXPECT_EQ(getProperty(editor, 99, &value), DISP_E_MEMBERNOTFOUND);
    EXPECT_EQ(putProperty(editor, 53, CComVariant(1)), DISP_E_MEMBERNOTFOUND); // read only
    EXPECT_EQ(callMethod(editor, 51), DISP_E_MEMBERNOTFOUND);                  // no method
    EXPECT_EQ(callMethod(editor, 20), DISP_E_BADPARAMCOUNT);
    // A number can't be made into the IUnknown that the row asks for.
    EXPECT_EQ(callMethod(editor, 20, {1}), DISP_E_TYPEMISMATCH);
    EXPECT_EQ(callMethod(editor, 23, {10, reference(VT_BOOL, &flag), true}),
              DISP_E_TYPEMISMATCH); // nowhere to write

    // What the function says comes in the exception, also when it throws.
    DISPPARAMS none{};
    EXCEPINFO exception{};
    // The thrown int becomes E_UNEXPECTED in scode, while Invoke itself returns DISP_E_EXCEPTION.
    EXPECT_EQ(editor->Invoke(53, IID_NULL, 0, DISPATCH_PROPERTYGET, &none, &value, &exception, nullptr),
              DISP_E_EXCEPTION);
    EXPECT_EQ(exception.scode, E_UNEXPECTED);
    // A null pointer still has the right type, VT_UNKNOWN, so the call gets as far as Attach,
    // which refuses it with E_INVALIDARG.
    CComVariant nothing(static_cast<IUnknown*>(nullptr));
    DISPPARAMS one{&nothing, nullptr, 1, 0};
    EXPECT_EQ(editor->Invoke(20, IID_NULL, 0, DISPATCH_METHOD, &one, nullptr, &exception, nullptr),
              DISP_E_EXCEPTION);
    EXPECT_EQ(exception.scode, E_INVALIDARG);
}

TEST_F(Types, IndexedPropertiesTakeArraysOfTheirRecord) {
    SAFEARRAY* const entries = records<ENTRY>(2);
    elements<ENTRY>(entries)[1] = {10, VARIANT_TRUE};
    SAFEARRAY* const tips = records<TIP>(1);
    // In a property put the new value is the one named argument and stands first. Arguments run
    // backwards, so arguments[0] is the array and arguments[1] the group.
    DISPID named = DISPID_PROPERTYPUT;
    VARIANT arguments[2] = {};
    // These are plain VARIANTs that nothing clears, so both arrays remain the test's to destroy.
    arguments[0].vt = VT_ARRAY | VT_RECORD;
    arguments[1] = CComVariant(CMD_UNDO);
    DISPPARAMS parameters{arguments, &named, 2, 1};

    // Starts at a number that can't be right, to show that Invoke writes the position of the
    // refused argument, here 0 for the array.
    UINT wrong = 9;
    // Both arrays have the type VT_ARRAY | VT_RECORD; what tells them apart is the record they are
    // made of.
    arguments[0].parray = tips;
    EXPECT_EQ(editor->Invoke(70, IID_NULL, 0, DISPATCH_PROPERTYPUT, &parameters, nullptr, nullptr, &wrong),
              DISP_E_TYPEMISMATCH);
    EXPECT_EQ(wrong, 0u);
    arguments[0].parray = entries;
    EXPECT_EQ(editor->Invoke(70, IID_NULL, 0, DISPATCH_PROPERTYPUT, &parameters, nullptr, nullptr, nullptr),
              S_OK);
    // Destroyed before the property is read back, so the getter can't succeed on borrowed memory.
    SafeArrayDestroy(entries);
    SafeArrayDestroy(tips);

    CComVariant value;
    // Skips the array and passes the group alone.
    DISPPARAMS group{arguments + 1, nullptr, 1, 0};
    EXPECT_EQ(editor->Invoke(70, IID_NULL, 0, DISPATCH_PROPERTYGET, &group, &value, nullptr, nullptr), S_OK);
    ASSERT_EQ(elements<ENTRY>(value.parray).size(), 2u);
    EXPECT_EQ(elements<ENTRY>(value.parray)[1].Id, 10);
}

TEST_F(Types, NamesLeadToNumbers) {
    // The first name is the member, found whatever its case; those after it are its parameters.
    // Command is 0 and Checked is 1, so Enabled gives 2.
    std::u16string names[] = {u"getcommandstate", u"Enabled", u"Colour"};
    LPOLESTR texts[] = {names[0].data(), names[1].data(), names[2].data()};
    DISPID ids[3] = {};
    EXPECT_EQ(editor->GetIDsOfNames(IID_NULL, texts, 2, 0, ids), S_OK);
    EXPECT_EQ(ids[0], 23);
    EXPECT_EQ(ids[1], 2);
    EXPECT_EQ(editor->GetIDsOfNames(IID_NULL, texts, 3, 0, ids), DISP_E_UNKNOWNNAME);
    EXPECT_EQ(ids[2], DISPID_UNKNOWN);
    // Standing first, Enabled is looked up as a member, and a parameter's name is none.
    EXPECT_EQ(editor->GetIDsOfNames(IID_NULL, texts + 1, 1, 0, ids), DISP_E_UNKNOWNNAME);
}

TEST_F(Types, EnumerationsAreReadThroughTheRegisteredLibrary) {
    CComPtr<ITypeLib> types;
    // Registering the types in the process isn't enough for LoadRegTypeLib, which needs the
    // library's key as well.
    EXPECT_EQ(LoadRegTypeLib(library, 6, 0, 0, &types), TYPE_E_LIBNOTREGISTERED);
    ASSERT_EQ(writeTypeLibraryKey(library, u"editor.dll"), S_OK);
    EXPECT_EQ(LoadRegTypeLib(library, 5, 0, 0, &types), TYPE_E_LIBNOTREGISTERED);
    ASSERT_EQ(LoadRegTypeLib(library, 6, 0, 0, &types), S_OK);

    CComPtr<ITypeInfo> info;
    ASSERT_EQ(types->GetTypeInfoOfGuid(__uuidof(COMMAND), &info), S_OK);
    std::vector<std::u16string> seen;
    VARDESC* variable = nullptr;
    // GetVarDesc fails for the index after the last value, which ends the loop.
    for (UINT i = 0; SUCCEEDED(info->GetVarDesc(i, &variable)); i++) {
        CComBSTR name, help;
        EXPECT_EQ(info->GetDocumentation(variable->memid, &name, &help, nullptr, nullptr), S_OK);
        seen.push_back(std::u16string(name) + (variable->wVarFlags & VARFLAG_FHIDDEN ? u" hidden " : u" ") +
                       help.m_str);
        EXPECT_EQ(variable->lpvarValue->lVal, i == 0 ? -1 : i == 1 ? 10 : 800);
        // The description belongs to the type info and must go back to it, after its last use.
        info->ReleaseVarDesc(variable);
    }
    EXPECT_EQ(seen,
              (std::vector<std::u16string>{u"CMD_SEPARATOR Separator", u"CMD_UNDO Takes the last change back",
                                           u"CMD_STATUS hidden Status indicator"}));
    EXPECT_EQ(deleteTypeLibraryKey(library), S_OK);
    EXPECT_EQ(LoadRegTypeLib(library, 6, 0, 0, &types), TYPE_E_LIBNOTREGISTERED);
}

// The leak checker sees whether all texts are freed.
TEST_F(Types, RecordArraysCopyDeepAndFreeTheirTexts) {
    SAFEARRAY* const tips = records<TIP>(2);
    ASSERT_NE(tips, nullptr);
    EXPECT_EQ(tips->cbElements, sizeof(TIP));
    // The array takes over the string, so the test doesn't free this one.
    elements<TIP>(tips)[0] = {1, SysAllocString(u"first")};
    SAFEARRAY* copy = nullptr;
    ASSERT_EQ(SafeArrayCopy(tips, &copy), S_OK);

    TIP tip{2, SysAllocString(u"second")};
    LONG index = 0;
    // Copies the record with a new string and must free "first", which the element held until now.
    EXPECT_EQ(SafeArrayPutElement(tips, &index, &tip), S_OK);
    EXPECT_TRUE(CComBSTR(elements<TIP>(tips)[0].Text) == u"second");
    EXPECT_NE(elements<TIP>(tips)[0].Text, tip.Text);
    // Frees the test's own string; the element has another, as the different pointers show.
    SysFreeString(tip.Text);
    EXPECT_EQ(SafeArrayDestroy(tips), S_OK);

    EXPECT_TRUE(CComBSTR(elements<TIP>(copy)[0].Text) == u"first");
    EXPECT_EQ(elements<TIP>(copy)[1].Text, nullptr);
    index = 2;
    // Two elements end at index 1, so 2 is out of range.
    EXPECT_EQ(SafeArrayPutElement(copy, &index, &tip), DISP_E_BADINDEX);
    EXPECT_EQ(SafeArrayDestroy(copy), S_OK);

    SAFEARRAY* const none = records<TIP>(0);
    LONG upper = 7;
    EXPECT_EQ(SafeArrayGetUBound(none, 1, &upper), S_OK);
    // The upper bound is lower bound plus count minus 1: 0 + 0 - 1 = -1.
    EXPECT_EQ(upper, -1);
    EXPECT_EQ(SafeArrayCopy(none, &copy), S_OK);
    SafeArrayDestroy(copy);
    SafeArrayDestroy(none);
}

TEST_F(Types, RecordsAreReadAndWrittenByName) {
    const auto info = recordInfo(__uuidof(TIP));
    ULONG count = 0;
    // Without an array for the names, the call reports how many there are, which is the room the
    // second call needs.
    ASSERT_EQ(info->GetFieldNames(&count, nullptr), S_OK);
    ASSERT_EQ(count, 2u);
    CComBSTR names[2];
    // A CComBSTR consists of a single BSTR, so the array can be filled as plain strings, which its
    // destructors then free.
    ASSERT_EQ(info->GetFieldNames(&count, reinterpret_cast<BSTR*>(names)), S_OK);
    EXPECT_TRUE(names[0] == u"Id" && names[1] == u"Text");

    TIP tip{};
    CComVariant id(u"7"), text(u"seven"), value;
    // The text "7" is converted to the field's VT_I4.
    EXPECT_EQ(info->PutField(0, &tip, u"Id", &id), S_OK);
    EXPECT_EQ(info->PutField(0, &tip, u"Text", &text), S_OK);
    EXPECT_EQ(info->PutField(0, &tip, u"Text", &text), S_OK); // frees the former one
    EXPECT_EQ(info->PutField(0, &tip, u"Title", &text), DISP_E_UNKNOWNNAME);
    EXPECT_EQ(tip.Id, 7);
    EXPECT_EQ(info->GetField(&tip, u"text", &value), S_OK);
    EXPECT_TRUE(value == text);

    // As a value, a record is copied with all it owns.
    VARIANT record{};
    record.vt = VT_RECORD;
    record.pvRecord = &tip;
    record.pRecInfo = info;
    // Makes a record of its own with its own text, which is why it survives the clearing of tip
    // below.
    CComVariant copy(record);
    EXPECT_EQ(info->RecordClear(&tip), S_OK);
    EXPECT_EQ(tip.Text, nullptr);
    EXPECT_TRUE(CComBSTR(static_cast<TIP*>(copy.pvRecord)->Text) == u"seven");
}
