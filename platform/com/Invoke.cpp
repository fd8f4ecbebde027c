// Calls by name and number: arguments are converted to what the table says, outputs handed to where the
// caller wants them.
#include "platform/com/TypeTable.h"

#include "platform/core/Machine.h"
#include "platform/core/Text.h"

#include <cstring>
#include <vector>

namespace platform {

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

// The value that a function gets for one parameter: borrowed from the caller if its type fits, otherwise
// converted.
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

// Whether a record, or an array of them, is of that type.
bool holdsRecord(const VARIANT& value, REFGUID record) {
    CComPtr<IRecordInfo> info;
    GUID guid{};
    if (value.vt == VT_RECORD)
        info = value.pRecInfo;
    else if (!value.parray)
        return true;
    else
        SafeArrayGetRecordInfo(value.parray, &info);
    return info && SUCCEEDED(info->GetGuid(&guid)) && guid == record;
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
            (value.punkVal && FAILED(value.punkVal->QueryInterface(
                                  *parameter.wanted, reinterpret_cast<void**>(&found.punkVal)))))
            return DISP_E_TYPEMISMATCH;
        slot.own(found);
        return S_OK;
    }
    // Scripts have no unsigned numbers: the colour 0x80000005 arrives as a negative one.
    if (value.vt == VT_I4 && type == VT_UI4)
        value.vt = VT_UI4;
    if (value.vt == type || type == VT_VARIANT) {
        if (parameter.type.record && !holdsRecord(value, *parameter.type.record))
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
    return replaces ? VariantClear(&former) : S_OK; // the old value of an output-only parameter is not owned
}

// Passes the arguments into one call and its outputs back.
class Exchange {
public:
    Exchange(const Member& member, bool puts, const DISPPARAMS& given)
        : member(member), puts(puts), given(given) {}

    bool hasAll() const {
        UINT expected = 0;
        for (int i = 0; i < member.count; i++)
            expected += wayOf(i) != Way::Result;
        return given.cArgs == expected;
    }

    // The arguments are stored last one first.
    HRESULT bringAllIn(UINT* wrongArgument) {
        UINT next = given.cArgs;
        for (int i = 0; i < member.count; i++) {
            if (wayOf(i) == Way::Result) {
                slots[i].prepare(member.parameters[i].type.type);
                continue;
            }
            sources[i] = &given.rgvarg[--next];
            const HRESULT done = bringOneIn(i);
            if (FAILED(done)) {
                if (wrongArgument)
                    *wrongArgument = next;
                return done;
            }
        }
        return S_OK;
    }

    HRESULT run(Call call, void* object) {
        VARIANT values[Member::limit];
        for (int i = 0; i < member.count; i++)
            values[i] = slots[i].value;
        const HRESULT done = answer([&] { return call(object, values); });
        for (int i = 0; i < member.count; i++)
            if (wayOf(i) != Way::In)
                slots[i].value = values[i];
        return done;
    }

    HRESULT bringAllOut(VARIANT* result) {
        for (int i = 0; i < member.count; i++) {
            const Way way = wayOf(i);
            if (way == Way::Result && result)
                *result = slots[i].take();
            if (way != Way::Out && way != Way::InOut)
                continue;
            const HRESULT done = bringOut(slots[i], *sources[i], way == Way::InOut);
            if (FAILED(done))
                return done;
        }
        return S_OK;
    }

private:
    Way wayOf(int index) const { return puts ? Way::In : member.parameters[index].way; }

    HRESULT bringOneIn(int index) {
        const Parameter& parameter = member.parameters[index];
        const VARTYPE type = parameter.type.type;
        const VARIANT& argument = *sources[index];
        if (wayOf(index) == Way::In)
            return bringIn(argument, parameter, slots[index]);
        if (!(argument.vt & VT_BYREF) || !argument.byref)
            return DISP_E_TYPEMISMATCH;
        if (wayOf(index) == Way::Out) {
            slots[index].prepare(type);
            return S_OK;
        }
        VARIANT copy{}; // the function may free what it replaces
        const HRESULT done = type == VT_VARIANT ? VariantCopyInd(&copy, &argument)
                                                : VariantChangeType(&copy, &argument, 0, type);
        slots[index].own(copy);
        return done;
    }

    const Member& member;
    const bool puts;
    const DISPPARAMS& given;
    Slot slots[Member::limit];
    const VARIANT* sources[Member::limit] = {};
};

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
    if (given.cNamedArgs > (puts ? 1u : 0u) ||
        (given.cNamedArgs && given.rgdispidNamedArgs[0] != DISPID_PROPERTYPUT))
        return DISP_E_NONAMEDARGS;

    Exchange exchange(*member, puts, given);
    if (!exchange.hasAll())
        return DISP_E_BADPARAMCOUNT;
    const HRESULT ready = exchange.bringAllIn(wrongArgument);
    if (FAILED(ready))
        return ready;
    const HRESULT done = exchange.run(call, object);
    if (FAILED(done)) {
        if (exception) {
            *exception = {};
            exception->scode = done;
        }
        return DISP_E_EXCEPTION;
    }
    const HRESULT stored = exchange.bringAllOut(result);
    return FAILED(stored) ? stored : done;
}

HRESULT getProperty(IDispatch* object, DISPID id, VARIANT* value) {
    DISPPARAMS none{};
    if (!object || !value)
        return E_INVALIDARG;
    VariantClear(value);
    return object->Invoke(id, IID_NULL, LOCALE_USER_DEFAULT, DISPATCH_PROPERTYGET, &none, value, nullptr,
                          nullptr);
}
HRESULT putProperty(IDispatch* object, DISPID id, const VARIANT& value) {
    if (!object)
        return E_INVALIDARG;
    DISPID named = DISPID_PROPERTYPUT;
    DISPPARAMS arguments{const_cast<VARIANT*>(&value), &named, 1, 1};
    return object->Invoke(id, IID_NULL, LOCALE_USER_DEFAULT, DISPATCH_PROPERTYPUT, &arguments, nullptr,
                          nullptr, nullptr);
}
HRESULT callMethod(IDispatch* object, DISPID id, std::initializer_list<CComVariant> arguments,
                   VARIANT* result) {
    if (!object)
        return E_INVALIDARG;
    return answer([&] {
        std::vector<CComVariant> reversed(std::rbegin(arguments), std::rend(arguments));
        DISPPARAMS parameters{reversed.data(), nullptr, UINT(reversed.size()), 0};
        if (result)
            VariantClear(result);
        return object->Invoke(id, IID_NULL, LOCALE_USER_DEFAULT, DISPATCH_METHOD, &parameters, result,
                              nullptr, nullptr);
    });
}

} // namespace platform
