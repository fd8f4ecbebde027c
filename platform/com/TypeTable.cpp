#include "platform/com/TypeTable.h"

#include "platform/core/Machine.h"
#include "platform/core/Registry.h"
#include "platform/core/Text.h"

#include <cstring>
#include <memory>
#include <shared_mutex>
#include <vector>

namespace platform {

const Member* Type::find(DISPID id) const {
    for (const Member& member : members)
        if (member.id == id)
            return &member;
    return nullptr;
}
const Member* Type::find(std::u16string_view name) const {
    for (const Member& member : members)
        if (sameText(member.name, name))
            return &member;
    return nullptr;
}

namespace {

// ---- the libraries ----------------------------------------------------------------------------------------------

struct Library {
    GUID guid;
    WORD major;
    WORD minor;
    std::vector<const Type*> types;
};
struct Libraries {
    std::shared_mutex lock;
    std::vector<std::shared_ptr<const Library>> all;
};
Libraries& libraries() {
    static Libraries libraries;
    return libraries;
}

std::shared_ptr<const Library> findLibrary(REFGUID guid) {
    std::shared_lock guard(libraries().lock);
    for (const auto& library : libraries().all)
        if (library->guid == guid)
            return library;
    return nullptr;
}

// The library that has the type, and the type's place in it.
std::shared_ptr<const Library> libraryOf(REFGUID type, size_t* place) {
    std::shared_lock guard(libraries().lock);
    for (const auto& library : libraries().all)
        for (size_t i = 0; i < library->types.size(); i++)
            if (library->types[i]->guid == type) {
                *place = i;
                return library;
            }
    return nullptr;
}

BSTR copyText(const char16_t* text) { return SysAllocString(text ? text : u""); }

// ---- type information -------------------------------------------------------------------------------------------

// Constants and fields have no numbers of their own; as members they count from here.
constexpr DISPID firstVariable = 0x40000000;

CComPtr<ITypeLib> makeLibrary(std::shared_ptr<const Library> library);

class TypeInfo final : public Object<ITypeInfo> {
  public:
    TypeInfo(std::shared_ptr<const Library> library, size_t place)
        : library(std::move(library)), place(place), type(*this->library->types[place]) {}

    HRESULT GetTypeAttr(TYPEATTR** facts) override {
        if (!facts)
            return E_INVALIDARG;
        static constexpr TYPEKIND kinds[] = {TKIND_INTERFACE, TKIND_DISPATCH, TKIND_ENUM, TKIND_RECORD, TKIND_COCLASS};
        *facts = new (std::nothrow) TYPEATTR{type.guid,
                                             kinds[int(type.kind)],
                                             type.size,
                                             WORD(type.members.size()),
                                             WORD(variables()),
                                             library->major,
                                             library->minor};
        return *facts ? S_OK : E_OUTOFMEMORY;
    }
    void ReleaseTypeAttr(TYPEATTR* facts) override { delete facts; }

    HRESULT GetVarDesc(UINT index, VARDESC** variable) override {
        if (!variable)
            return E_INVALIDARG;
        *variable = nullptr;
        if (index >= variables())
            return TYPE_E_ELEMENTNOTFOUND;
        return answer([&] {
            auto made = std::make_unique<VARDESC>();
            made->memid = firstVariable + DISPID(index);
            if (type.kind == Type::Kind::Enumeration) {
                made->lpvarValue = new CComVariant(type.constants[index].value);
                made->wVarFlags = type.constants[index].hidden ? VARFLAG_FHIDDEN : WORD(0);
            }
            *variable = made.release();
            return S_OK;
        });
    }
    void ReleaseVarDesc(VARDESC* variable) override {
        if (variable)
            delete static_cast<CComVariant*>(variable->lpvarValue);
        delete variable;
    }

    HRESULT GetIDsOfNames(LPOLESTR* names, UINT count, DISPID* ids) override {
        return idsOfNames(type, names, count, ids);
    }
    HRESULT Invoke(void* object, DISPID id, WORD flags, DISPPARAMS* arguments, VARIANT* result, EXCEPINFO* exception,
                   UINT* wrongArgument) override {
        return invoke(type, object, id, flags, arguments, result, exception, wrongArgument);
    }

    HRESULT GetDocumentation(DISPID id, BSTR* name, BSTR* help, DWORD* context, BSTR* file) override {
        const char16_t* nameText = type.name;
        const char16_t* helpText = type.help;
        if (id != MEMBERID_NIL) {
            const size_t index = size_t(id) - firstVariable;
            if (const Member* member = type.find(id)) {
                nameText = member->name;
                helpText = member->help;
            } else if (id >= firstVariable && index < type.constants.size()) {
                nameText = type.constants[index].name;
                helpText = type.constants[index].help;
            } else if (id >= firstVariable && index < type.fields.size()) {
                nameText = type.fields[index].name;
                helpText = nullptr;
            } else
                return TYPE_E_ELEMENTNOTFOUND;
        }
        if (name)
            *name = copyText(nameText);
        if (help)
            *help = copyText(helpText);
        if (context)
            *context = 0;
        if (file)
            *file = nullptr;
        return S_OK;
    }

    HRESULT GetContainingTypeLib(ITypeLib** result, UINT* index) override {
        if (index)
            *index = UINT(place);
        return result ? answer([&] { return makeLibrary(library).CopyTo(result); }) : E_INVALIDARG;
    }

  private:
    size_t variables() const { return type.constants.size() + type.fields.size(); } // a type has one kind of them

    const std::shared_ptr<const Library> library;
    const size_t place;
    const Type& type;
};

class TypeLib final : public Object<ITypeLib> {
  public:
    explicit TypeLib(std::shared_ptr<const Library> library) : library(std::move(library)) {}

    UINT GetTypeInfoCount() override { return UINT(library->types.size()); }
    HRESULT GetTypeInfo(UINT index, ITypeInfo** info) override {
        if (!info)
            return E_INVALIDARG;
        *info = nullptr;
        if (index >= library->types.size())
            return TYPE_E_ELEMENTNOTFOUND;
        return answer([&] {
            *info = make<TypeInfo>(library, index).Detach();
            return S_OK;
        });
    }
    HRESULT GetTypeInfoOfGuid(REFGUID guid, ITypeInfo** info) override {
        for (UINT i = 0; i < GetTypeInfoCount(); i++)
            if (library->types[i]->guid == guid)
                return GetTypeInfo(i, info);
        if (info)
            *info = nullptr;
        return info ? TYPE_E_ELEMENTNOTFOUND : E_INVALIDARG;
    }

  private:
    const std::shared_ptr<const Library> library;
};

CComPtr<ITypeLib> makeLibrary(std::shared_ptr<const Library> library) { return make<TypeLib>(std::move(library)).p; }

// ---- records ----------------------------------------------------------------------------------------------------

class RecordInfo final : public Object<IRecordInfo> {
  public:
    explicit RecordInfo(const Type& type) : type(type) {}

    HRESULT RecordInit(void* record) override {
        if (!record)
            return E_INVALIDARG;
        std::memset(record, 0, type.size);
        return S_OK;
    }
    HRESULT RecordClear(void* record) override {
        if (!record)
            return E_INVALIDARG;
        for (const Field& field : type.fields) {
            VARIANT value = taken(record, field);
            VariantClear(&value);
        }
        return RecordInit(record);
    }
    HRESULT RecordCopy(void* source, void* target) override {
        if (!source || !target)
            return E_INVALIDARG;
        if (source == target)
            return S_OK;
        RecordClear(target);
        for (const Field& field : type.fields) {
            const VARIANT value = taken(source, field);
            VARIANT copy{};
            const HRESULT copied = VariantCopy(&copy, &value);
            if (FAILED(copied)) {
                RecordClear(target);
                return copied;
            }
            store(target, field, copy);
        }
        return S_OK;
    }

    HRESULT GetGuid(GUID* guid) override {
        if (!guid)
            return E_INVALIDARG;
        *guid = type.guid;
        return S_OK;
    }
    HRESULT GetName(BSTR* name) override {
        if (!name)
            return E_INVALIDARG;
        *name = copyText(type.name);
        return S_OK;
    }
    HRESULT GetSize(ULONG* size) override {
        if (!size)
            return E_INVALIDARG;
        *size = type.size;
        return S_OK;
    }
    HRESULT GetTypeInfo(ITypeInfo** info) override {
        return info ? typeInfo(type.guid).CopyTo(info) : E_INVALIDARG;
    }

    HRESULT GetField(void* record, LPCOLESTR name, VARIANT* value) override {
        const Field* const field = find(name);
        if (!record || !value)
            return E_INVALIDARG;
        if (!field)
            return DISP_E_UNKNOWNNAME;
        const VARIANT content = taken(record, *field);
        return VariantCopy(value, &content);
    }
    HRESULT PutField(ULONG, void* record, LPCOLESTR name, VARIANT* value) override {
        const Field* const field = find(name);
        if (!record || !value)
            return E_INVALIDARG;
        if (!field)
            return DISP_E_UNKNOWNNAME;
        VARIANT converted{};
        const HRESULT done = VariantChangeType(&converted, value, 0, field->type);
        if (FAILED(done))
            return done;
        VARIANT former = taken(record, *field);
        store(record, *field, converted);
        return VariantClear(&former);
    }
    HRESULT GetFieldNames(ULONG* count, BSTR* names) override {
        if (!count)
            return E_INVALIDARG;
        if (!names) {
            *count = ULONG(type.fields.size());
            return S_OK;
        }
        *count = std::min(*count, ULONG(type.fields.size()));
        for (ULONG i = 0; i < *count; i++)
            names[i] = copyText(type.fields[i].name);
        return S_OK;
    }
    BOOL IsMatchingType(IRecordInfo* other) override {
        GUID guid{};
        return other && SUCCEEDED(other->GetGuid(&guid)) && guid == type.guid;
    }

  private:
    const Field* find(LPCOLESTR name) const {
        for (const Field& field : type.fields)
            if (name && sameText(field.name, name))
                return &field;
        return nullptr;
    }
    using Object::find;

    static size_t sizeOf(const Field& field) { return isPointer(field.type) ? sizeof(void*) : numberSize(field.type); }
    // The field as a value that still belongs to the record.
    static VARIANT taken(const void* record, const Field& field) {
        VARIANT value{};
        const void* const place = static_cast<const char*>(record) + field.offset;
        if (field.type == VT_VARIANT)
            return *static_cast<const VARIANT*>(place);
        value.vt = field.type;
        std::memcpy(&value.llVal, place, sizeOf(field));
        return value;
    }
    static void store(void* record, const Field& field, const VARIANT& value) {
        void* const place = static_cast<char*>(record) + field.offset;
        if (field.type == VT_VARIANT)
            *static_cast<VARIANT*>(place) = value;
        else
            std::memcpy(place, &value.llVal, sizeOf(field));
    }

    const Type& type;
};

std::u16string libraryKey(REFGUID library) {
    WCHAR text[39];
    StringFromGUID2(library, text, 39);
    return std::u16string(u"TypeLib\\") + text;
}
std::u16string versionKey(REFGUID library, WORD major, WORD minor) {
    return libraryKey(library) + format(u"\\%x.%x", {major, minor});
}

} // namespace

void registerTypes(REFGUID guid, WORD major, WORD minor, std::initializer_list<const Type*> types) {
    auto library = std::make_shared<const Library>(Library{guid, major, minor, types});
    std::unique_lock guard(libraries().lock);
    auto& all = libraries().all;
    std::erase_if(all, [&](const auto& other) { return other->guid == guid; });
    all.push_back(std::move(library));
}
void forgetTypes(REFGUID guid) {
    std::unique_lock guard(libraries().lock);
    std::erase_if(libraries().all, [&](const auto& library) { return library->guid == guid; });
}

HRESULT writeTypeLibraryKey(REFGUID guid, LPCWSTR file) {
    const auto library = findLibrary(guid);
    if (!library)
        return TYPE_E_ELEMENTNOTFOUND;
    CRegKey key;
    LSTATUS done = key.Create(HKEY_CLASSES_ROOT,
                              (versionKey(guid, library->major, library->minor) + u"\\0\\win32").c_str());
    if (done == LSTATUS(ERROR_SUCCESS))
        done = key.SetStringValue(nullptr, file ? file : u"");
    return HRESULT_FROM_WIN32(DWORD(done));
}
HRESULT deleteTypeLibraryKey(REFGUID guid) {
    const LSTATUS done = RegDeleteTreeW(HKEY_CLASSES_ROOT, libraryKey(guid).c_str());
    return done == LSTATUS(ERROR_FILE_NOT_FOUND) ? S_OK : HRESULT_FROM_WIN32(DWORD(done));
}

const Type* findType(REFGUID guid) {
    size_t place = 0;
    const auto library = libraryOf(guid, &place);
    return library ? library->types[place] : nullptr;
}
CComPtr<ITypeInfo> typeInfo(REFGUID guid) {
    size_t place = 0;
    auto library = libraryOf(guid, &place);
    return library ? make<TypeInfo>(std::move(library), place).p : nullptr;
}
CComPtr<IRecordInfo> recordInfo(REFGUID guid) {
    const Type* const type = findType(guid);
    return type && type->kind == Type::Kind::Record ? make<RecordInfo>(*type).p : nullptr;
}

// ---- calls ------------------------------------------------------------------------------------------------------

HRESULT idsOfNames(const Type& type, LPOLESTR* names, UINT count, DISPID* ids) {
    if (!names || !ids || count == 0)
        return E_INVALIDARG;
    std::fill_n(ids, count, DISPID_UNKNOWN);
    const Member* const member = names[0] ? type.find(std::u16string_view(names[0])) : nullptr;
    if (!member)
        return DISP_E_UNKNOWNNAME;
    ids[0] = member->id;
    HRESULT result = S_OK;
    for (UINT i = 1; i < count; i++) { // the others name parameters
        for (int p = 0; p < member->count; p++)
            if (names[i] && sameText(member->parameters[p].name, names[i]))
                ids[i] = p;
        if (ids[i] == DISPID_UNKNOWN)
            result = DISP_E_UNKNOWNNAME;
    }
    return result;
}

namespace {

// The value that a function gets for one parameter: lent by the caller where it fits as it is, else made for it.
class Slot {
  public:
    VARIANT value{};

    ~Slot() {
        if (owned)
            VariantClear(&value);
    }
    void lend(const VARIANT& source) { value = source; }
    void own(const VARIANT& source) {
        value = source;
        owned = true;
    }
    // For the function to write to: empty, or of the declared type and all zero.
    void prepare(VARTYPE type) {
        value.vt = type == VT_VARIANT ? VT_EMPTY : type;
        owned = true;
    }
    VARIANT take() {
        owned = false;
        return value;
    }

  private:
    bool owned = false;
};

bool holdsRecord(SAFEARRAY* array, REFGUID record) {
    CComPtr<IRecordInfo> info;
    GUID guid{};
    return !array || (SUCCEEDED(SafeArrayGetRecordInfo(array, &info)) && SUCCEEDED(info->GetGuid(&guid)) && guid == record);
}

HRESULT bringIn(const VARIANT& argument, const Parameter& parameter, Slot& slot) {
    const VARTYPE type = parameter.type.type;
    VARIANT value{};
    HRESULT done = lend(argument, value);
    if (FAILED(done))
        return done;
    if (isObject(type) && parameter.wanted) {
        VARIANT found{};
        found.vt = type;
        if (!isObject(value.vt) ||
            (value.punkVal && FAILED(value.punkVal->QueryInterface(*parameter.wanted, reinterpret_cast<void**>(&found.punkVal)))))
            return DISP_E_TYPEMISMATCH;
        slot.own(found);
        return S_OK;
    }
    if (value.vt == type || type == VT_VARIANT) {
        if (parameter.type.record && !holdsRecord(value.parray, *parameter.type.record))
            return DISP_E_TYPEMISMATCH;
        slot.lend(value);
        return S_OK;
    }
    VARIANT converted{};
    done = VariantChangeType(&converted, &value, 0, type);
    slot.own(converted);
    return done;
}

// Hands what the function wrote to the place that the caller referred to.
HRESULT bringOut(Slot& slot, const VARIANT& argument, bool replaces) {
    if (argument.vt == (VT_BYREF | VT_VARIANT)) {
        VariantClear(argument.pvarVal);
        *argument.pvarVal = slot.take();
        return S_OK;
    }
    const VARTYPE type = argument.vt & ~VT_BYREF;
    VARIANT converted{};
    const HRESULT done = VariantChangeType(&converted, &slot.value, 0, type);
    if (FAILED(done))
        return done;
    if (!isPointer(type)) {
        std::memcpy(argument.byref, &converted.llVal, numberSize(type));
        return S_OK;
    }
    VARIANT former{};
    former.vt = type;
    former.byref = std::exchange(*static_cast<void**>(argument.byref), converted.byref);
    return replaces ? VariantClear(&former) : S_OK; // what stands in a mere output is nobody's
}

Call callFor(const Member& member, WORD flags) {
    if (flags & (DISPATCH_PROPERTYPUT | DISPATCH_PROPERTYPUTREF))
        return member.put;
    if ((flags & DISPATCH_METHOD) && member.method)
        return member.method;
    return flags & DISPATCH_PROPERTYGET ? member.get : nullptr;
}

} // namespace

HRESULT invoke(const Type& type, void* object, DISPID id, WORD flags, DISPPARAMS* arguments, VARIANT* result,
               EXCEPINFO* exception, UINT* wrongArgument) {
    static const DISPPARAMS none{};
    const DISPPARAMS& given = arguments ? *arguments : none;
    const Member* const member = type.find(id);
    const Call call = member ? callFor(*member, flags) : nullptr;
    if (!call || !object)
        return DISP_E_MEMBERNOTFOUND;
    // Only the value of a property may be named.
    const bool puts = call == member->put;
    if (given.cNamedArgs > (puts ? 1u : 0u) || (given.cNamedArgs && given.rgdispidNamedArgs[0] != DISPID_PROPERTYPUT))
        return DISP_E_NONAMEDARGS;

    const auto wayOf = [&](int index) { return puts ? Way::In : member->parameters[index].way; };
    UINT expected = 0;
    for (int i = 0; i < member->count; i++)
        expected += wayOf(i) != Way::Result;
    if (given.cArgs != expected)
        return DISP_E_BADPARAMCOUNT;

    Slot slots[Member::limit];
    const VARIANT* sources[Member::limit] = {};
    UINT next = given.cArgs;
    for (int i = 0; i < member->count; i++) {
        const Parameter& parameter = member->parameters[i];
        const Way way = wayOf(i);
        if (way == Way::Result) {
            slots[i].prepare(parameter.type.type);
            continue;
        }
        const VARIANT& argument = *(sources[i] = &given.rgvarg[--next]);
        HRESULT done = S_OK;
        if (way == Way::In)
            done = bringIn(argument, parameter, slots[i]);
        else if (!(argument.vt & VT_BYREF) || !argument.byref)
            done = DISP_E_TYPEMISMATCH;
        else if (way == Way::Out)
            slots[i].prepare(parameter.type.type);
        else { // the function may free what it replaces, so it gets a copy
            VARIANT copy{};
            done = parameter.type.type == VT_VARIANT ? VariantCopyInd(&copy, &argument)
                                                     : VariantChangeType(&copy, &argument, 0, parameter.type.type);
            slots[i].own(copy);
        }
        if (FAILED(done)) {
            if (wrongArgument)
                *wrongArgument = next;
            return done;
        }
    }

    VARIANT values[Member::limit];
    for (int i = 0; i < member->count; i++)
        values[i] = slots[i].value;
    const HRESULT done = answer([&] { return call(object, values); });
    for (int i = 0; i < member->count; i++)
        if (wayOf(i) != Way::In)
            slots[i].value = values[i];
    if (FAILED(done)) {
        if (!exception)
            return DISP_E_EXCEPTION;
        *exception = {};
        exception->scode = done;
        return DISP_E_EXCEPTION;
    }
    for (int i = 0; i < member->count; i++) {
        const Way way = wayOf(i);
        if (way == Way::Result && result)
            *result = slots[i].take();
        else if (way == Way::Out || way == Way::InOut) {
            const HRESULT stored = bringOut(slots[i], *sources[i], way == Way::InOut);
            if (FAILED(stored))
                return stored;
        }
    }
    return done;
}

HRESULT getProperty(IDispatch* object, DISPID id, VARIANT* value) {
    DISPPARAMS none{};
    if (!object || !value)
        return E_INVALIDARG;
    VariantClear(value);
    return object->Invoke(id, IID_NULL, LOCALE_USER_DEFAULT, DISPATCH_PROPERTYGET, &none, value, nullptr, nullptr);
}
HRESULT putProperty(IDispatch* object, DISPID id, const VARIANT& value) {
    if (!object)
        return E_INVALIDARG;
    DISPID named = DISPID_PROPERTYPUT;
    DISPPARAMS arguments{const_cast<VARIANT*>(&value), &named, 1, 1};
    return object->Invoke(id, IID_NULL, LOCALE_USER_DEFAULT, DISPATCH_PROPERTYPUT, &arguments, nullptr, nullptr, nullptr);
}
HRESULT callMethod(IDispatch* object, DISPID id, std::initializer_list<CComVariant> arguments, VARIANT* result) {
    if (!object)
        return E_INVALIDARG;
    return answer([&] {
        std::vector<CComVariant> reversed(std::rbegin(arguments), std::rend(arguments));
        DISPPARAMS parameters{reversed.data(), nullptr, UINT(reversed.size()), 0};
        return object->Invoke(id, IID_NULL, LOCALE_USER_DEFAULT, DISPATCH_METHOD, &parameters, result, nullptr, nullptr);
    });
}

} // namespace platform

using namespace platform;

HRESULT LoadRegTypeLib(REFGUID guid, WORD major, WORD minor, LCID, ITypeLib** result) {
    if (!result)
        return E_INVALIDARG;
    *result = nullptr;
    return answer([&]() -> HRESULT {
        CRegKey key;
        const auto library = findLibrary(guid);
        if (!library || library->major != major || library->minor < minor ||
            key.Open(HKEY_CLASSES_ROOT, versionKey(guid, major, library->minor).c_str(), KEY_READ) !=
                LSTATUS(ERROR_SUCCESS))
            return TYPE_E_LIBNOTREGISTERED;
        return makeLibrary(library).CopyTo(result);
    });
}

HRESULT GetRecordInfoFromGuids(REFGUID guid, ULONG major, ULONG, LCID, REFGUID type, IRecordInfo** info) {
    if (!info)
        return E_INVALIDARG;
    *info = nullptr;
    return answer([&]() -> HRESULT {
        const auto library = findLibrary(guid);
        if (!library || library->major != major)
            return TYPE_E_LIBNOTREGISTERED;
        for (const Type* candidate : library->types)
            if (candidate->guid == type && candidate->kind == Type::Kind::Record) {
                *info = make<RecordInfo>(*candidate).Detach();
                return S_OK;
            }
        return TYPE_E_ELEMENTNOTFOUND;
    });
}
