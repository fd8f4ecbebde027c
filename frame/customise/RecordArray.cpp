#include "frame/customise/RecordArray.h"

#include "frame/control/LibraryId.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Machine.h"

HRESULT CreateSafeVector(ULONG count, VARTYPE type, const GUID* record, SAFEARRAY** array) {
    if (!array)
        return E_POINTER;
    *array = nullptr;
    CComPtr<IRecordInfo> info;
    if (record && *record != GUID_NULL) {
        const HRESULT result =
            GetRecordInfoFromGuids(LIBID_LumericLib, LUMERIC_TYPELIB_MAJOR, LUMERIC_TYPELIB_MINOR,
                                   GetUserDefaultLCID(), *record, &info);
        if (FAILED(result))
            return result;
    }
    const SAFEARRAYBOUND bound{count, 0};
    *array = SafeArrayCreateEx(type, 1, &bound, info);
    return S_OK;
}

bool HoldsRecords(SAFEARRAY* array, REFGUID record) {
    CComPtr<IRecordInfo> info;
    GUID type{};
    return array && SafeArrayGetDim(array) == 1 && SUCCEEDED(SafeArrayGetRecordInfo(array, &info)) && info &&
           SUCCEEDED(info->GetGuid(&type)) && type == record;
}
