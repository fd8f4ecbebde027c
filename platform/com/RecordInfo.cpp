// Records by their tables: what they own is copied and freed, fields are read and written by name.
#include "platform/com/TypeTable.h"

#include "platform/core/Text.h"

#include <cstring>

namespace platform {

namespace {

// Every field passes through a VARIANT, so VariantCopy and VariantClear do the work of owning
// strings, objects and arrays. taken and store move bits only: neither adds a reference nor frees
// anything, so each method settles who owns the value.
class RecordInfo final : public Object<IRecordInfo> {
public:
    explicit RecordInfo(const Type& type) : type(type) {}

    HRESULT RecordInit(void* record) override {
        if (!record)
            return E_INVALIDARG;
        // Frees nothing, so it suits raw memory; a record that already owns values goes through
        // RecordClear.
        std::memset(record, 0, type.size);
        return S_OK;
    }
    HRESULT RecordClear(void* record) override {
        if (!record)
            return E_INVALIDARG;
        // Each field must hold a valid value or zeros, since whatever it points to is released
        // here.
        for (const Field& field : type.fields) {
            VARIANT value = taken(record, field);
            VariantClear(&value);
        }
        // Zeroed again so that no freed pointer stays behind and a second clear finds nothing to
        // free.
        return RecordInit(record);
    }
    HRESULT RecordCopy(void* source, void* target) override {
        if (!source || !target)
            return E_INVALIDARG;
        // Clearing the target would otherwise destroy the source before it is copied.
        if (source == target)
            return S_OK;
        RecordClear(target);
        for (const Field& field : type.fields) {
            const VARIANT value = taken(source, field);
            VARIANT copy{};
            const HRESULT copied = VariantCopy(&copy, &value);
            if (FAILED(copied)) {
                // Fields copied so far are freed; the later ones are still zero from the clear
                // above, so the target ends up empty, not half filled.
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
    HRESULT GetSize(ULONG* size) override {
        if (!size)
            return E_INVALIDARG;
        *size = type.size;
        return S_OK;
    }

    HRESULT GetField(void* record, LPCOLESTR name, VARIANT* value) override {
        const Field* const field = find(name);
        if (!record || !value)
            return E_INVALIDARG;
        if (!field)
            return DISP_E_UNKNOWNNAME;
        const VARIANT content = taken(record, *field);
        // The caller gets a copy of its own. VariantCopy clears the destination first, so it must
        // be an initialized VARIANT.
        return VariantCopy(value, &content);
    }
    HRESULT PutField(ULONG, void* record, LPCOLESTR name, VARIANT* value) override {
        const Field* const field = find(name);
        if (!record || !value)
            return E_INVALIDARG;
        if (!field)
            return DISP_E_UNKNOWNNAME;
        VARIANT converted{};
        // Converted before the record is touched, so a value that doesn't fit the field's type
        // leaves the old one in place.
        const HRESULT done = VariantChangeType(&converted, value, 0, field->type);
        if (FAILED(done))
            return done;
        // The old bits are saved before store overwrites them, and freed only once the record
        // holds the new value.
        VARIANT former = taken(record, *field);
        store(record, *field, converted);
        return VariantClear(&former);
    }
    HRESULT GetFieldNames(ULONG* count, BSTR* names) override {
        if (!count)
            return E_INVALIDARG;
        // Without an array the call only asks how many names there are.
        if (!names) {
            *count = ULONG(type.fields.size());
            return S_OK;
        }
        *count = std::min(*count, ULONG(type.fields.size()));
        // The caller frees these strings. With room for 5 and 3 fields, 3 are written and the
        // count becomes 3.
        for (ULONG i = 0; i < *count; i++)
            names[i] = SysAllocString(type.fields[i].name);
        return S_OK;
    }

private:
    const Field* find(LPCOLESTR name) const {
        for (const Field& field : type.fields)
            if (name && sameText(field.name, name))
                return &field;
        return nullptr;
    }
    using Object::find;

    static size_t sizeOf(const Field& field) {
        return isPointer(field.type) ? sizeof(void*) : numberSize(field.type);
    }
    // The field as a value that still belongs to the record.
    static VARIANT taken(const void* record, const Field& field) {
        VARIANT value{};
        const void* const place = static_cast<const char*>(record) + field.offset;
        // Such a field carries its own type tag, so it is returned as it is, not wrapped in
        // another VARIANT.
        if (field.type == VT_VARIANT)
            return *static_cast<const VARIANT*>(place);
        value.vt = field.type;
        // Copies only the field's own width: 2 bytes for a VT_BOOL, a pointer's size for a string.
        // The rest of the value stays zero.
        std::memcpy(&value.llVal, place, sizeOf(field));
        return value;
    }
    // The record takes over what the value owns. The former content is overwritten, not freed.
    static void store(void* record, const Field& field, const VARIANT& value) {
        void* const place = static_cast<char*>(record) + field.offset;
        if (field.type == VT_VARIANT)
            *static_cast<VARIANT*>(place) = value;
        else
            std::memcpy(place, &value.llVal, sizeOf(field));
    }

    // Held by reference, so the table must outlive this object.
    const Type& type;
};

} // namespace

CComPtr<IRecordInfo> makeRecordInfo(const Type& type) { return make<RecordInfo>(type).p; }

CComPtr<IRecordInfo> recordInfo(REFGUID guid) {
    const Type* const type = findType(guid);
    // A GUID that belongs to an interface, enumeration or class gives null as well.
    return type && type->kind == Type::Kind::Record ? makeRecordInfo(*type) : nullptr;
}

} // namespace platform
