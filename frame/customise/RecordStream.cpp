#include "frame/customise/RecordStream.h"

#include "frame/control/LibraryId.h"
#include "platform/com/Streams.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Machine.h"

#include <limits>
#include <vector>

namespace {

std::vector<CComBSTR> GetFieldNames(IRecordInfo& info) {
    ULONG count = 0;
    info.GetFieldNames(&count, nullptr);
    std::vector<BSTR> texts(count);
    if (FAILED(info.GetFieldNames(&count, texts.data())))
        return {};
    std::vector<CComBSTR> names(texts.size());
    for (size_t i = 0; i < names.size(); ++i)
        names[i].Attach(texts[i]);
    return names;
}

BYTE* GetRecord(SAFEARRAY* array, ULONG index) {
    return static_cast<BYTE*>(array->pvData) + size_t(index) * array->cbElements;
}

// ---- saving -----------------------------------------------------------------------------------------------

HRESULT Write(IStream* pStream, const void* data, ULONG size) {
    ULONG done = 0;
    const HRESULT result = pStream->Write(data, size, &done);
    return FAILED(result) ? result : done == size ? S_OK : E_FAIL;
}

HRESULT SaveArray(IStream* pStream, SAFEARRAY* array) {
    if (!array)
        return Write(pStream, &GUID_NULL, sizeof GUID_NULL);
    CComPtr<IRecordInfo> info;
    GUID type{};
    if (FAILED(SafeArrayGetRecordInfo(array, &info)) || FAILED(info->GetGuid(&type)))
        return E_FAIL;
    const std::vector<CComBSTR> fields = GetFieldNames(*info);
    if (fields.empty())
        return E_FAIL;

    const SAFEARRAYBOUND& bound = array->rgsabound[0];
    HRESULT result = Write(pStream, &type, sizeof type);
    if (SUCCEEDED(result))
        result = Write(pStream, &bound, sizeof bound);
    for (ULONG i = 0; i < bound.cElements; ++i)
        for (const CComBSTR& field : fields) {
            CComVariant value;
            if (SUCCEEDED(result))
                result = info->GetField(GetRecord(array, i), field, &value);
            if (SUCCEEDED(result))
                result = value.WriteToStream(pStream);
        }
    return result;
}

// ---- loading ----------------------------------------------------------------------------------------------

bool Read(IStream* pStream, void* data, ULONG size) {
    ULONG done = 0;
    return SUCCEEDED(pStream->Read(data, size, &done)) && done == size;
}

// Reads all values first and allocates as they arrive, because the stored bound can't be trusted.
bool LoadArray(IStream* pStream, const CRecordSlot& slot) {
    GUID type{};
    SAFEARRAYBOUND bound{};
    if (!Read(pStream, &type, sizeof type))
        return false;
    if (type == GUID_NULL)
        return true;
    CComPtr<IRecordInfo> info;
    if (!Read(pStream, &bound, sizeof bound) || type != slot.record ||
        int64_t(bound.lLbound) + bound.cElements > std::numeric_limits<LONG>::max() ||
        FAILED(GetRecordInfoFromGuids(LIBID_LumericLib, LUMERIC_TYPELIB_MAJOR, LUMERIC_TYPELIB_MINOR,
                                      GetUserDefaultLCID(), slot.record, &info)))
        return false;
    const std::vector<CComBSTR> fields = GetFieldNames(*info);
    std::vector<CComVariant> values;
    for (uint64_t left = uint64_t(bound.cElements) * fields.size(); left > 0; --left)
        if (FAILED(values.emplace_back().ReadFromStream(pStream)))
            return false;

    SAFEARRAY* loaded = SafeArrayCreateEx(VT_RECORD, 1, &bound, info);
    bool good = loaded != nullptr;
    auto value = values.begin();
    for (ULONG i = 0; good && i < bound.cElements; ++i)
        for (const CComBSTR& field : fields) {
            CComVariant blank; // tells the field's type
            good = good && SUCCEEDED(info->GetField(GetRecord(loaded, i), field, &blank)) &&
                   blank.vt == value->vt &&
                   SUCCEEDED(info->PutField(0, GetRecord(loaded, i), field, &*value));
            ++value;
        }
    if (good)
        std::swap(slot.array, loaded);
    SafeArrayDestroy(loaded);
    return good;
}

} // namespace

HRESULT SaveRecordArrays(IStream* pStream, std::span<const CRecordSlot> slots) {
    HRESULT result = S_OK;
    for (const CRecordSlot& slot : slots)
        if (SUCCEEDED(result))
            result = SaveArray(pStream, slot.array);
    return result;
}

void LoadRecordArrays(IStream* pStream, std::span<const CRecordSlot> slots) {
    for (const CRecordSlot& slot : slots)
        if (!LoadArray(pStream, slot))
            return;
}
