/*
 * Keeps a process-wide list of type libraries and answers COM type queries from the tables in it.
 * registerTypes changes the list under the exclusive lock; lookups take the shared lock, copy out
 * a shared pointer to a const Library and go on without the lock. TypeLib and TypeInfo objects are
 * made anew for a request and hold that pointer, so they keep their entry even after forgetTypes
 * or a replacement. LoadRegTypeLib checks that the registry has the version's key but takes the
 * types from the list, so registerTypes must have run first.
 */
#include "platform/com/TypeTable.h"

#include "platform/com/Texts.h"
#include "platform/core/Lasting.h"
#include "platform/core/Machine.h"
#include "platform/core/Registry.h"
#include "platform/core/Text.h"

#include <cstring>
#include <deque>
#include <memory>
#include <mutex>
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

// ---- the libraries ----

struct Library {
    GUID guid;
    WORD major;
    WORD minor;
    // The shared pointer to a Library keeps this list alive, not the tables it points to; those
    // must outlast whoever uses them.
    std::vector<const Type*> types;
};
struct Libraries {
    std::shared_mutex lock;
    std::vector<std::shared_ptr<const Library>> all;
};
Libraries& libraries() {
    static Libraries& only = lasting<Libraries>();
    return only;
}

// Returns a counted copy, so the library stays valid after the lock is dropped, even if another
// thread forgets or replaces it. Null when no library has the guid.
std::shared_ptr<const Library> findLibrary(REFGUID guid) {
    std::shared_lock guard(libraries().lock);
    for (const auto& library : libraries().all)
        if (library->guid == guid)
            return library;
    return nullptr;
}

// The library that has the type, and the type's place in it.
std::shared_ptr<const Library> libraryOf(REFGUID type, size_t* place) {
    // Writes *place just on a match, so callers must test the returned pointer before they use the
    // place. If two libraries list the same type, the one nearer the front of the list wins.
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

// ---- type information ----

// Constants and fields have no numbers of their own; as members they count from here.
constexpr DISPID firstVariable = 0x40000000;

// Declared ahead because TypeInfo leads back to its library while TypeLib creates TypeInfo, so
// each class needs the other.
CComPtr<ITypeLib> makeLibrary(std::shared_ptr<const Library> library);

// A function's description together with all that it points to.
struct FunctionDescription : FUNCDESC {
    std::vector<ELEMDESC> parameters;
    // A deque, because descriptions point at elements in here and emplace_back on a deque leaves
    // existing elements in place. A vector could move them and leave those pointers dangling.
    std::deque<TYPEDESC> innerTypes;

    TYPEDESC wrap(VARTYPE outer, const TYPEDESC& inner) {
        return {&innerTypes.emplace_back(inner), 0, outer};
    }
};

WORD parameterFlags(Way way) {
    // Indexed by Way, so the order must stay In, Out, InOut, Result.
    constexpr WORD flags[] = {PARAMFLAG_FIN, PARAMFLAG_FOUT, PARAMFLAG_FIN | PARAMFLAG_FOUT,
                              PARAMFLAG_FOUT | PARAMFLAG_FRETVAL};
    return flags[int(way)];
}

class TypeInfo final : public Object<ITypeInfo> {
public:
    // The parameter has been moved from by the time type is set, hence this->library. This also
    // needs the members declared in the order library, place, type, since that is the order in
    // which they are initialised.
    TypeInfo(std::shared_ptr<const Library> library, size_t place)
        : library(std::move(library)), place(place), type(*this->library->types[place]) {}

    HRESULT GetTypeAttr(TYPEATTR** facts) override {
        if (!facts)
            return E_INVALIDARG;
        // Indexed by Type::Kind and so in its order, which differs from that of TYPEKIND. Events
        // are reported as TKIND_DISPATCH.
        static constexpr TYPEKIND kinds[] = {TKIND_INTERFACE, TKIND_DISPATCH, TKIND_ENUM, TKIND_RECORD,
                                             TKIND_COCLASS};
        *facts = new (std::nothrow) TYPEATTR{
            type.guid,         kinds[int(type.kind)],        type.size,      WORD(functions().size()),
            WORD(variables()), WORD(type.interfaces.size()), library->major, library->minor};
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
            // The third constant or field gets 0x40000002, which GetDocumentation turns back into
            // index 2.
            made->memid = firstVariable + DISPID(index);
            if (type.kind == Type::Kind::Enumeration) {
                // The range check above counts constants and fields together, so this index relies
                // on an enumeration having no fields. For a record the value stays null.
                made->lpvarValue = new CComVariant(type.constants[index].value);
                made->wVarFlags = type.constants[index].hidden ? VARFLAG_FHIDDEN : WORD(0);
            }
            *variable = made.release();
            return S_OK;
        });
    }
    void ReleaseVarDesc(VARDESC* variable) override {
        // The value was allocated as a CComVariant and has to be deleted as one for its destructor
        // to run.
        if (variable)
            delete static_cast<CComVariant*>(variable->lpvarValue);
        delete variable;
    }

    HRESULT GetFuncDesc(UINT index, FUNCDESC** function) override {
        if (!function)
            return E_INVALIDARG;
        *function = nullptr;
        return answer([&] {
            const std::vector<Function> all = functions();
            if (index >= all.size())
                return TYPE_E_ELEMENTNOTFOUND;
            *function = describe(all[index]).release();
            return S_OK;
        });
    }
    // Takes just what GetFuncDesc returned: the object is really a FunctionDescription, and
    // FUNCDESC has no virtual destructor. The cast makes the delete free the parameters and inner
    // types too.
    void ReleaseFuncDesc(FUNCDESC* function) override { delete static_cast<FunctionDescription*>(function); }

    // An interface outside this library still gives S_OK, with a reference equal to the number of
    // types. GetRefTypeInfo then answers TYPE_E_ELEMENTNOTFOUND for it.
    HRESULT GetRefTypeOfImplType(UINT index, HREFTYPE* reference) override {
        if (!reference || index >= type.interfaces.size())
            return reference ? TYPE_E_ELEMENTNOTFOUND : E_INVALIDARG;
        *reference = referenceTo(*type.interfaces[index].guid);
        return S_OK;
    }
    HRESULT GetImplTypeFlags(UINT index, int* flags) override {
        if (!flags || index >= type.interfaces.size())
            return flags ? TYPE_E_ELEMENTNOTFOUND : E_INVALIDARG;
        *flags = type.interfaces[index].flags;
        return S_OK;
    }
    // A reference is an index into the library's types, so a temporary TypeLib can resolve it and
    // check it for range and a null target. The TypeInfo it makes holds the library itself and
    // outlives that TypeLib.
    HRESULT GetRefTypeInfo(HREFTYPE reference, ITypeInfo** info) override {
        return answer([&] { return makeLibrary(library)->GetTypeInfo(reference, info); });
    }

    HRESULT GetDocumentation(DISPID id, BSTR* name, BSTR* help, DWORD* context, BSTR* file) override {
        const char16_t* nameText = type.name;
        const char16_t* helpText = type.help;
        if (id != MEMBERID_NIL) {
            // An id of 0x40000002 gives index 2. A smaller id wraps round to a huge number, which
            // the tests below keep from being used. Members are tried first, so a member with such
            // an id would hide the constant or field.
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

    // The index is written even when result is null, although the call then returns E_INVALIDARG.
    HRESULT GetContainingTypeLib(ITypeLib** result, UINT* index) override {
        if (index)
            *index = UINT(place);
        return result ? answer([&] { return makeLibrary(library).CopyTo(result); }) : E_INVALIDARG;
    }

private:
    struct Function {
        const Member* member;
        INVOKEKIND kind;
    };
    // Defines the numbering that GetFuncDesc uses and the count in GetTypeAttr. A readable and
    // writable property followed by a method gives three entries: 0 the getter, 1 the setter, 2
    // the method. An index here is therefore not an index into type.members.
    std::vector<Function> functions() const {
        std::vector<Function> all;
        for (const Member& member : type.members) {
            all.push_back({&member, member.get ? INVOKE_PROPERTYGET : INVOKE_FUNC});
            if (member.put)
                all.push_back({&member, INVOKE_PROPERTYPUT});
        }
        return all;
    }

    // A type's place in the library; beyond its end for a type that isn't there.
    HREFTYPE referenceTo(REFGUID guid) const {
        HREFTYPE index = 0;
        while (index < library->types.size() && library->types[index]->guid != guid)
            ++index;
        return index;
    }

    // Builds each parameter's type from the inside out. An Out parameter of VT_ARRAY | VT_I4
    // starts as VT_I4, is wrapped in VT_SAFEARRAY and then in VT_PTR, so a reader follows lptdesc
    // from pointer to array to element.
    std::unique_ptr<FunctionDescription> describe(const Function& function) const {
        const Member& member = *function.member;
        auto made = std::make_unique<FunctionDescription>();
        for (int i = 0; i < member.count; i++) {
            const ValueType& value = member.parameters[i].type;
            // The last parameter is the property's own value. A setter receives it, so it counts
            // as In there whatever the table says; with one index and a value, count is 2 and this
            // holds for i == 1.
            const bool written = function.kind == INVOKE_PROPERTYPUT && i == member.count - 1;
            const Way way = written ? Way::In : member.parameters[i].way;
            const GUID* const named = value.enumeration ? value.enumeration : value.record;
            TYPEDESC described = named ? TYPEDESC{nullptr, referenceTo(*named), VT_USERDEFINED}
                                       : TYPEDESC{nullptr, 0, VARTYPE(value.type & ~VT_ARRAY)};
            if (value.type & VT_ARRAY)
                described = made->wrap(VT_SAFEARRAY, described);
            // A single record goes by pointer even as input. An array of records has VT_ARRAY set
            // as well, so it fails this comparison and gets a pointer only when it isn't In.
            if (way != Way::In || value.type == VT_RECORD)
                described = made->wrap(VT_PTR, described);
            made->parameters.push_back({described, {parameterFlags(way)}});
        }
        // Assigns the base part alone, leaving the two containers untouched. It has to follow the
        // loop, because push_back may move the parameters and data() would then point to freed
        // memory.
        static_cast<FUNCDESC&>(*made) = {member.id, made->parameters.data(), function.kind,
                                         SHORT(member.count)};
        return made;
    }

    size_t variables() const {
        return type.constants.size() + type.fields.size();
    } // a type has one kind of them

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

CComPtr<ITypeLib> makeLibrary(std::shared_ptr<const Library> library) {
    // The returned pointer takes its own reference before the temporary from make gives up the
    // first one.
    return make<TypeLib>(std::move(library)).p;
}

std::u16string libraryKey(REFGUID library) { return u"TypeLib\\" + guidText(library); }
// Both numbers are hexadecimal, so version 1.10 ends in \1.a.
std::u16string versionKey(REFGUID library, WORD major, WORD minor) {
    return libraryKey(library) + format(u"\\%x.%x", {major, minor});
}

} // namespace

void registerTypes(REFGUID guid, WORD major, WORD minor, TypeList types) {
    auto library = std::make_shared<const Library>(Library{guid, major, minor, std::move(types)});
    std::unique_lock guard(libraries().lock);
    auto& all = libraries().all;
    // A guid appears at most once in the list: registering it again replaces the earlier entry,
    // whatever its version. Removal and insertion share one lock, so no reader finds the library
    // missing in between.
    std::erase_if(all, [&](const auto& other) { return other->guid == guid; });
    all.push_back(std::move(library));
}
void forgetTypes(REFGUID guid) {
    std::unique_lock guard(libraries().lock);
    std::erase_if(libraries().all, [&](const auto& library) { return library->guid == guid; });
}

// The version comes from the registered tables, so this fails with TYPE_E_ELEMENTNOTFOUND before
// registerTypes or after forgetTypes.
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
// Removes the library's whole key with all versions below it and needs no tables. A key that is
// already gone counts as success, so the call can be repeated.
HRESULT deleteTypeLibraryKey(REFGUID guid) {
    const LSTATUS done = RegDeleteTreeW(HKEY_CLASSES_ROOT, libraryKey(guid).c_str());
    return done == LSTATUS(ERROR_FILE_NOT_FOUND) ? S_OK : HRESULT_FROM_WIN32(DWORD(done));
}

// The result points into the registering module's tables and holds no reference, so it is good
// only as long as they are.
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

} // namespace platform

using namespace platform;

HRESULT LoadRegTypeLib(REFGUID guid, WORD major, WORD minor, LCID, ITypeLib** result) {
    if (!result)
        return E_INVALIDARG;
    *result = nullptr;
    return answer([&]() -> HRESULT {
        CRegKey key;
        const auto library = findLibrary(guid);
        // The major version must match and the minor be at least the one asked for: with 2.3 in
        // the list, 2.1 succeeds while 2.4 and 1.0 fail. The key is looked up under the listed
        // minor, here 2.3, not the requested one.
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
        // The kind is checked too, so the guid of an enumeration or interface gives
        // TYPE_E_ELEMENTNOTFOUND. The minor version plays no part.
        for (const Type* candidate : library->types)
            if (candidate->guid == type && candidate->kind == Type::Kind::Record) {
                *info = makeRecordInfo(*candidate).Detach();
                return S_OK;
            }
        return TYPE_E_ELEMENTNOTFOUND;
    });
}
