// SAFEARRAY, for passing arrays between components: one dimension, any lower bound, and elements that they
// own: texts are copied and freed with the array, objects counted, records handled by their own description.
#pragma once

#include "platform/com/Values.h"

#include <span>

struct SAFEARRAYBOUND {
    ULONG cElements;
    LONG lLbound;
};

// Create it only with the functions below: they keep more data than this record shows.
struct SAFEARRAY {
    USHORT cDims;
    USHORT fFeatures;
    ULONG cbElements;
    ULONG cLocks;
    void* pvData;
    SAFEARRAYBOUND rgsabound[1];
};
using LPSAFEARRAY = SAFEARRAY*;

// `extra` is the record description for VT_RECORD. Null when the type can't be an element or memory runs out.
SAFEARRAY* SafeArrayCreateEx(VARTYPE type, UINT dimensions, const SAFEARRAYBOUND* bounds, void* extra);
SAFEARRAY* SafeArrayCreateVector(VARTYPE type, LONG lowerBound, ULONG elements);
SAFEARRAY* SafeArrayCreateVectorEx(VARTYPE type, LONG lowerBound, ULONG elements, void* extra);
HRESULT SafeArrayDestroy(SAFEARRAY* array);
HRESULT SafeArrayCopy(SAFEARRAY* source, SAFEARRAY** copy);

UINT SafeArrayGetDim(SAFEARRAY* array);
UINT SafeArrayGetElemsize(SAFEARRAY* array);
HRESULT SafeArrayGetLBound(SAFEARRAY* array, UINT dimension, LONG* bound); // dimensions count from 1
HRESULT SafeArrayGetUBound(SAFEARRAY* array, UINT dimension, LONG* bound); // the last index, not one past it
HRESULT SafeArrayGetRecordInfo(SAFEARRAY* array, IRecordInfo** info);

// Elements are copied in and out: for VT_BSTR, VT_UNKNOWN and VT_DISPATCH `element` is the text or object
// itself when putting and the place for it when getting.
HRESULT SafeArrayGetElement(SAFEARRAY* array, const LONG* index, void* element);
HRESULT SafeArrayPutElement(SAFEARRAY* array, const LONG* index, const void* element);

namespace platform {

// The elements in place; none when the array is null or its elements have another size.
template <class T>
std::span<T> elements(SAFEARRAY* array) {
    if (!array || SafeArrayGetDim(array) != 1 || array->cbElements != sizeof(T))
        return {};
    return {static_cast<T*>(array->pvData), array->rgsabound[0].cElements};
}

} // namespace platform
