// Type descriptions: one table a type, from which calls by name or number, type information, records in
// arrays and tests all take what they need. Tables are written with the rows of TypeRows.h.
#pragma once

#include "platform/com/Arrays.h"
#include "platform/com/Values.h"

#include <initializer_list>
#include <span>
#include <vector>

struct ITypeInfo;

inline constexpr DISPID DISPID_VALUE = 0, DISPID_UNKNOWN = -1, DISPID_PROPERTYPUT = -3;
inline constexpr WORD DISPATCH_METHOD = 1, DISPATCH_PROPERTYGET = 2, DISPATCH_PROPERTYPUT = 4,
                      DISPATCH_PROPERTYPUTREF = 8;

struct DISPPARAMS {
    VARIANTARG* rgvarg; // last argument first; named ones before all others
    DISPID* rgdispidNamedArgs;
    UINT cArgs;
    UINT cNamedArgs;
};
struct EXCEPINFO {
    WORD wCode;
    WORD wReserved;
    BSTR bstrSource;
    BSTR bstrDescription;
    BSTR bstrHelpFile;
    DWORD dwHelpContext;
    void* pvReserved;
    HRESULT (*pfnDeferredFillIn)(EXCEPINFO*);
    SCODE scode;
};

INTERFACE_ID(IDispatch, "00020400-0000-0000-c000-000000000046")
struct IDispatch : IUnknown {
    virtual HRESULT GetTypeInfoCount(UINT* count) = 0;
    virtual HRESULT GetTypeInfo(UINT index, LCID locale, ITypeInfo** info) = 0;
    virtual HRESULT GetIDsOfNames(REFIID reserved, LPOLESTR* names, UINT count, LCID locale, DISPID* ids) = 0;
    virtual HRESULT Invoke(DISPID id, REFIID reserved, LCID locale, WORD flags, DISPPARAMS* arguments,
                           VARIANT* result, EXCEPINFO* exception, UINT* wrongArgument) = 0;
};

inline constexpr HRESULT TYPE_E_ELEMENTNOTFOUND = HRESULT(0x8002802B);
inline constexpr HRESULT TYPE_E_LIBNOTREGISTERED = HRESULT(0x8002801D);

enum TYPEKIND { TKIND_ENUM, TKIND_RECORD, TKIND_MODULE, TKIND_INTERFACE, TKIND_DISPATCH, TKIND_COCLASS };
inline constexpr WORD VARFLAG_FHIDDEN = 0x40;
inline constexpr DISPID MEMBERID_NIL = -1;

struct TYPEATTR {
    GUID guid;
    TYPEKIND typekind;
    ULONG cbSizeInstance;
    WORD cFuncs;
    WORD cVars;
    WORD cImplTypes;
    WORD wMajorVerNum;
    WORD wMinorVerNum;
};
struct VARDESC {
    DISPID memid;
    VARIANT* lpvarValue; // of an enumeration's constant
    WORD wVarFlags;
};

using HREFTYPE = DWORD; // for GetRefTypeInfo
inline constexpr int IMPLTYPEFLAG_FDEFAULT = 1, IMPLTYPEFLAG_FSOURCE = 2;
inline constexpr WORD PARAMFLAG_FIN = 1, PARAMFLAG_FOUT = 2, PARAMFLAG_FRETVAL = 8;
enum INVOKEKIND { INVOKE_FUNC = 1, INVOKE_PROPERTYGET = 2, INVOKE_PROPERTYPUT = 4 };

struct TYPEDESC {
    TYPEDESC* lptdesc; // what a VT_PTR points to, or a VT_SAFEARRAY holds
    HREFTYPE hreftype; // of a VT_USERDEFINED: an enumeration or record
    VARTYPE vt;
};
struct PARAMDESC {
    WORD wParamFlags;
};
struct ELEMDESC {
    TYPEDESC tdesc;
    PARAMDESC paramdesc;
};
struct FUNCDESC {
    DISPID memid;
    ELEMDESC* lprgelemdescParam;
    INVOKEKIND invkind;
    SHORT cParams;
};

struct ITypeLib;
INTERFACE_ID(ITypeInfo, "00020401-0000-0000-c000-000000000046")
struct ITypeInfo : IUnknown {
    virtual HRESULT GetTypeAttr(TYPEATTR** facts) = 0;
    virtual HRESULT GetVarDesc(UINT index, VARDESC** variable) = 0;   // constants or fields in order
    virtual HRESULT GetFuncDesc(UINT index, FUNCDESC** function) = 0; // a property's get and put are two
    // The interfaces and event sources of a class.
    virtual HRESULT GetRefTypeOfImplType(UINT index, HREFTYPE* reference) = 0;
    virtual HRESULT GetImplTypeFlags(UINT index, int* flags) = 0;
    virtual HRESULT GetRefTypeInfo(HREFTYPE reference, ITypeInfo** info) = 0;
    // Of a member, or of the type itself for MEMBERID_NIL. Any target may be null.
    virtual HRESULT GetDocumentation(DISPID member, BSTR* name, BSTR* help, DWORD* context, BSTR* file) = 0;
    virtual HRESULT GetContainingTypeLib(ITypeLib** library, UINT* index) = 0;
    virtual void ReleaseTypeAttr(TYPEATTR* facts) = 0;
    virtual void ReleaseFuncDesc(FUNCDESC* function) = 0;
    virtual void ReleaseVarDesc(VARDESC* variable) = 0;
};

INTERFACE_ID(ITypeLib, "00020402-0000-0000-c000-000000000046")
struct ITypeLib : IUnknown {
    virtual UINT GetTypeInfoCount() = 0;
    virtual HRESULT GetTypeInfo(UINT index, ITypeInfo** info) = 0;
    virtual HRESULT GetTypeInfoOfGuid(REFGUID guid, ITypeInfo** info) = 0;
};

INTERFACE_ID(IRecordInfo, "0000002f-0000-0000-c000-000000000046")
struct IRecordInfo : IUnknown {
    virtual HRESULT RecordInit(void* record) = 0;
    virtual HRESULT RecordClear(void* record) = 0;
    virtual HRESULT RecordCopy(void* source, void* target) = 0; // frees what the target held
    virtual HRESULT GetGuid(GUID* guid) = 0;
    virtual HRESULT GetSize(ULONG* size) = 0;
    virtual HRESULT GetField(void* record, LPCOLESTR name, VARIANT* value) = 0;
    virtual HRESULT PutField(ULONG flags, void* record, LPCOLESTR name,
                             VARIANT* value) = 0; // converts the value
    // Without `names` only the number of fields; else as many as there is room for, in order.
    virtual HRESULT GetFieldNames(ULONG* count, BSTR* names) = 0;
};

// Needs the library's entry in the registry (HKCR\TypeLib).
HRESULT LoadRegTypeLib(REFGUID library, WORD major, WORD minor, LCID locale, ITypeLib** result);
// Needs only the tables, so that controls can be made before anything is registered.
HRESULT GetRecordInfoFromGuids(REFGUID library, ULONG major, ULONG minor, LCID locale, REFGUID type,
                               IRecordInfo** info);

namespace platform {

// A type as it is passed in a VARIANT; for records, arrays of them and enumerations also which one.
struct ValueType {
    VARTYPE type = VT_EMPTY;
    const GUID* record = nullptr;
    const GUID* enumeration = nullptr;
    constexpr ValueType() = default;
    constexpr ValueType(VARTYPE type, const GUID* record = nullptr, const GUID* enumeration = nullptr)
        : type(type), record(record), enumeration(enumeration) {}
};

enum class Way : uint8_t { In, Out, InOut, Result };

struct Parameter {
    const char16_t* name = nullptr;
    ValueType type;
    Way way = Way::In;
    const GUID* wanted =
        nullptr; // the interface that the function takes, when it is more than IDispatch or IUnknown
};

// Calls a member function with one value per parameter, in the function's order.
using Call = HRESULT (*)(void* object, VARIANT* values);

// A method, or a property with its getter and setter. A property's own value is the last parameter; those
// before it are its indexes.
struct Member {
    static constexpr int limit = 12;
    DISPID id = 0;
    const char16_t* name = nullptr;
    const char16_t* help = nullptr;
    int count = 0;
    Parameter parameters[limit];
    Call method = nullptr;
    Call get = nullptr;
    Call put = nullptr;
};

struct Constant {
    const char16_t* name;
    int32_t value;
    const char16_t* help;
    bool hidden;
};

struct Field {
    const char16_t* name;
    VARTYPE type;
    uint32_t offset;
};

// An interface that a class implements or calls.
struct Implemented {
    const GUID* guid;
    int flags; // IMPLTYPEFLAG_x
};

struct Type {
    enum class Kind : uint8_t { Interface, Events, Enumeration, Record, Class };
    Kind kind = Kind::Interface;
    GUID guid;
    const char16_t* name = nullptr;
    const char16_t* help = nullptr;
    std::span<const Member> members;         // interface, events
    std::span<const Constant> constants;     // enumeration
    std::span<const Field> fields;           // record
    uint32_t size = 0;                       // record
    std::span<const Implemented> interfaces; // class

    const Member* find(DISPID id) const;
    const Member* find(std::u16string_view name) const; // ignoring case
};

// The table that TypeRows.h wrote for T, wherever that file lies.
template <class T>
const Type& typeTable();

using TypeList = std::vector<const Type*>;

// Registers a library's types, and unregisters them. Call both from the module that holds the tables, at its
// start and its end.
void registerTypes(REFGUID library, WORD major, WORD minor, TypeList types);
void forgetTypes(REFGUID library);
// The entry that LoadRegTypeLib asks for; part of registering a module.
HRESULT writeTypeLibraryKey(REFGUID library, LPCWSTR file);
HRESULT deleteTypeLibraryKey(REFGUID library);
const Type* findType(REFGUID guid); // in any library; null when unknown
CComPtr<ITypeInfo> typeInfo(REFGUID guid);
CComPtr<IRecordInfo> recordInfo(REFGUID guid);
CComPtr<IRecordInfo> makeRecordInfo(const Type& type);

// The implementation of IDispatch on a table. `object` is the pointer to the described interface itself.
HRESULT idsOfNames(const Type& type, LPOLESTR* names, UINT count, DISPID* ids);
HRESULT invoke(const Type& type, void* object, DISPID id, WORD flags, DISPPARAMS* arguments, VARIANT* result,
               EXCEPINFO* exception, UINT* wrongArgument);

// For callers: a property or method of any object by id. Arguments in the order of the declaration.
HRESULT getProperty(IDispatch* object, DISPID id, VARIANT* value);
HRESULT putProperty(IDispatch* object, DISPID id, const VARIANT& value);
HRESULT callMethod(IDispatch* object, DISPID id, std::initializer_list<CComVariant> arguments = {},
                   VARIANT* result = nullptr);

} // namespace platform

// Declares the function that returns a group of types, which TYPE_LIST defines beside their tables.
#define DECLARE_TYPE_LIST(Function) platform::TypeList Function();
