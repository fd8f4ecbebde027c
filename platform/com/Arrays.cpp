/*
 * Implements arrays of one dimension that own their elements. The public header is the front part
 * of a larger Array that also knows the element type and the record description, and the functions
 * cast back to it. Creation hands out zeroed elements; copying, getting and putting share
 * copyElement, while clearElement frees what a slot owns, both choosing by type. Get and put first
 * have find turn the caller's index into an address.
 */
#include "platform/com/Arrays.h"

#include "platform/com/TypeTable.h"

#include <cstdlib>
#include <cstring>

using namespace platform;

namespace {

// Callers hold a pointer to the SAFEARRAY part, and full() casts it back. That is valid just for
// arrays made by SafeArrayCreateEx, which allocates the whole record.
struct Array : SAFEARRAY {
    VARTYPE type = VT_EMPTY;
    CComPtr<IRecordInfo> record;

    size_t count() const { return rgsabound[0].cElements; }
    char* at(size_t index) const { return static_cast<char*>(pvData) + index * cbElements; }
};
Array* full(SAFEARRAY* array) { return static_cast<Array*>(array); }

// Zero means that the type can't be an element, and creation then returns null. A record without a
// description, or one whose size can't be learned, ends there too.
ULONG elementSize(VARTYPE type, IRecordInfo* record) {
    ULONG size = 0;
    if (type == VT_RECORD)
        return record && SUCCEEDED(record->GetSize(&size)) ? size : 0;
    if (type == VT_VARIANT)
        return sizeof(VARIANT);
    return ULONG(isPointer(type) && !(type & VT_ARRAY) ? sizeof(void*) : numberSize(type));
}

// Memory for elements that are all empty.
void* makeData(size_t count, ULONG size) {
    // Refuses more than INT32_MAX bytes. An empty array still gets room for one element, so that a
    // null result can mean nothing but failure.
    return count * size > INT32_MAX ? nullptr : std::calloc(count ? count : 1, size);
}

// Leaves the slot empty for the types that own something, so clearing it twice does no harm. Plain
// numbers own nothing and are left as they are.
void clearElement(const Array& array, void* element) {
    switch (array.type) {
    case VT_BSTR:
        SysFreeString(std::exchange(*static_cast<BSTR*>(element), nullptr));
        break;
    case VT_UNKNOWN:
    case VT_DISPATCH:
        if (IUnknown* object = std::exchange(*static_cast<IUnknown**>(element), nullptr))
            object->Release();
        break;
    case VT_VARIANT:
        VariantClear(static_cast<VARIANT*>(element));
        break;
    case VT_RECORD:
        array.record->RecordClear(element);
        break;
    }
}

// The target is empty.
HRESULT copyElement(const Array& array, const void* source, void* target) {
    switch (array.type) {
    case VT_BSTR: {
        const BSTR text = *static_cast<const BSTR*>(source);
        BSTR& copy = *static_cast<BSTR*>(target);
        // Copied by length in bytes, so zeros inside the text and odd lengths survive. A null text
        // stays null and is no failure.
        copy = text ? SysAllocStringByteLen(reinterpret_cast<LPCSTR>(text), SysStringByteLen(text)) : nullptr;
        return text && !copy ? E_OUTOFMEMORY : S_OK;
    }
    case VT_UNKNOWN:
    case VT_DISPATCH: {
        IUnknown* const object = *static_cast<IUnknown* const*>(source);
        if (object)
            object->AddRef();
        *static_cast<IUnknown**>(target) = object;
        return S_OK;
    }
    case VT_VARIANT:
        return VariantCopy(static_cast<VARIANT*>(target), static_cast<const VARIANT*>(source));
    case VT_RECORD:
        return array.record->RecordCopy(const_cast<void*>(source), target);
    }
    std::memcpy(target, source, array.cbElements);
    return S_OK;
}

void clearElements(const Array& array) {
    for (size_t i = 0; i < array.count(); i++)
        clearElement(array, array.at(i));
}

HRESULT find(SAFEARRAY* array, const LONG* index, void** element) {
    if (!array || !index || !element)
        return E_INVALIDARG;
    // Counted in 64 bits, since the difference of two LONGs may not fit in one. With lower bound
    // 5, index 7 is place 2 and index 4 gives -1, which is refused.
    const int64_t place = int64_t(*index) - array->rgsabound[0].lLbound;
    if (place < 0 || place >= int64_t(array->rgsabound[0].cElements))
        return DISP_E_BADINDEX;
    *element = full(array)->at(size_t(place));
    return S_OK;
}

} // namespace

SAFEARRAY* SafeArrayCreateEx(VARTYPE type, UINT dimensions, const SAFEARRAYBOUND* bounds, void* extra) {
    // `extra` is ignored for types other than VT_RECORD.
    auto* const record = type == VT_RECORD ? static_cast<IRecordInfo*>(extra) : nullptr;
    const ULONG size = elementSize(type, record);
    if (dimensions != 1 || !bounds || size == 0)
        return nullptr;
    void* const data = makeData(bounds->cElements, size);
    if (!data)
        return nullptr;
    auto* array = new (std::nothrow) Array;
    if (!array) {
        std::free(data);
        return nullptr;
    }
    static_cast<SAFEARRAY&>(*array) = {1, 0, size, 0, data, {*bounds}};
    array->type = type;
    // The array keeps its own reference to the description for as long as it lives; clearing and
    // copying records need it.
    array->record = record;
    return array;
}
SAFEARRAY* SafeArrayCreateVectorEx(VARTYPE type, LONG lowerBound, ULONG elements, void* extra) {
    const SAFEARRAYBOUND bound{elements, lowerBound};
    return SafeArrayCreateEx(type, 1, &bound, extra);
}
SAFEARRAY* SafeArrayCreateVector(VARTYPE type, LONG lowerBound, ULONG elements) {
    return SafeArrayCreateVectorEx(type, lowerBound, elements, nullptr);
}

HRESULT SafeArrayDestroy(SAFEARRAY* array) {
    if (!array)
        return S_OK;
    // Elements go first: freeing them needs both the data block and the record description, which
    // the next two steps give up.
    clearElements(*full(array));
    std::free(array->pvData);
    delete full(array);
    return S_OK;
}

HRESULT SafeArrayCopy(SAFEARRAY* source, SAFEARRAY** copy) {
    if (!copy)
        return E_INVALIDARG;
    *copy = nullptr;
    if (!source)
        return S_OK;
    const Array& from = *full(source);
    SAFEARRAY* const made = SafeArrayCreateEx(from.type, 1, from.rgsabound, from.record.p);
    if (!made)
        return E_OUTOFMEMORY;
    for (size_t i = 0; i < from.count(); i++) {
        const HRESULT copied = copyElement(from, from.at(i), full(made)->at(i));
        if (FAILED(copied)) {
            // Frees the copies made so far. If element 3 fails, 0 to 2 are released, and the later
            // ones are still zero.
            SafeArrayDestroy(made);
            return copied;
        }
    }
    *copy = made;
    return S_OK;
}

UINT SafeArrayGetDim(SAFEARRAY* array) { return array ? array->cDims : 0; }
UINT SafeArrayGetElemsize(SAFEARRAY* array) { return array ? array->cbElements : 0; }
HRESULT SafeArrayGetLBound(SAFEARRAY* array, UINT dimension, LONG* bound) {
    if (!array || !bound)
        return E_INVALIDARG;
    if (dimension != 1)
        return DISP_E_BADINDEX;
    *bound = array->rgsabound[0].lLbound;
    return S_OK;
}
HRESULT SafeArrayGetUBound(SAFEARRAY* array, UINT dimension, LONG* bound) {
    const HRESULT found = SafeArrayGetLBound(array, dimension, bound);
    // Lower bound 1 with 3 elements gives 3. An empty array gives one less than its lower bound,
    // so a loop from lower to upper bound doesn't run.
    if (SUCCEEDED(found))
        *bound = LONG(int64_t(*bound) + array->rgsabound[0].cElements - 1);
    return found;
}
HRESULT SafeArrayGetRecordInfo(SAFEARRAY* array, IRecordInfo** info) {
    if (!array || !info)
        return E_INVALIDARG;
    *info = nullptr;
    // The caller receives a reference of its own and must release it.
    return full(array)->record ? full(array)->record.CopyTo(info) : E_INVALIDARG;
}

HRESULT SafeArrayGetElement(SAFEARRAY* array, const LONG* index, void* element) {
    void* place = nullptr;
    const HRESULT found = element ? find(array, index, &place) : E_INVALIDARG;
    if (FAILED(found))
        return found;
    std::memset(element, 0, array->cbElements); // the target's old contents are not owned
    return copyElement(*full(array), place, element);
}

HRESULT SafeArrayPutElement(SAFEARRAY* array, const LONG* index, const void* element) {
    void* place = nullptr;
    const HRESULT found = find(array, index, &place);
    if (FAILED(found))
        return found;
    const Array& to = *full(array);
    // For these types `element` is the value itself, so its address stands in for the slot that
    // copyElement reads from. A null is then a valid value, while other types need a real address.
    const bool isItself = isPointer(to.type);
    if (!isItself && !element)
        return E_INVALIDARG;
    // Copied before the old element is freed: the new one may be a part of it.
    alignas(std::max_align_t) char small[64] = {};
    // Elements of up to 64 bytes use the local buffer; a record of 80 goes to the heap. Both are
    // zeroed because copyElement expects an empty target.
    const std::unique_ptr<char[]> large(
        to.cbElements > sizeof small ? new (std::nothrow) char[to.cbElements]() : nullptr);
    char* const copy = large ? large.get() : small;
    if (to.cbElements > sizeof small && !large)
        return E_OUTOFMEMORY;
    const HRESULT copied = copyElement(to, isItself ? static_cast<const void*>(&element) : element, copy);
    // The old element is still in place, so a failed put changes nothing.
    if (FAILED(copied))
        return copied;
    clearElement(to, place);
    // Moves ownership as plain bytes. The buffer must not be cleared afterwards, or the array
    // would be left with a freed text or object.
    std::memcpy(place, copy, to.cbElements);
    return S_OK;
}
