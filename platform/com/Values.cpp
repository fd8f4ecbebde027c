/*
 * Allocates and frees counted texts, and copies, clears, compares and streams values that carry a
 * type tag. The text functions build on makeText, which puts the byte count in a header before the
 * first character; freeing and measuring step back to that header, so they need a text made here.
 * A VARIANT's bits alone don't show who owns what they point to: VariantCopy makes an owned
 * duplicate and VariantClear gives it up, while lend yields a borrowed view that must not be
 * cleared. CComVariant ties these to its lifetime, and its stream methods store numbers, texts,
 * empty and null.
 */
#include "platform/com/Values.h"

#include "platform/com/Arrays.h"
#include "platform/com/Streams.h"
#include "platform/com/TypeTable.h"
#include "platform/core/Text.h"

#include <cstdlib>
#include <cstring>

using namespace platform;

// ---- texts ----

namespace {

// What stands before the first character of a BSTR. Eight bytes keep the text aligned as malloc aligns.
struct TextHeader {
    uint32_t unused;
    uint32_t size; // bytes without the final zero
};
// Needs a non-null text from makeText; callers test for null first.
TextHeader* header(BSTR text) { return reinterpret_cast<TextHeader*>(text) - 1; }

BSTR makeText(const void* bytes, size_t size) {
    // Keeps the count within the 32-bit field and leaves room for adding the final zero to it, as
    // WriteToStream does.
    if (size > UINT32_MAX / 2)
        return nullptr;
    auto* start =
        static_cast<TextHeader*>(std::malloc(sizeof(TextHeader) + size + 3)); // 3: an odd size, and the zero
    if (!start)
        return nullptr;
    *start = {0, uint32_t(size)};
    auto* text = reinterpret_cast<char*>(start + 1);
    if (bytes)
        std::memcpy(text, bytes, size);
    else
        std::memset(text, 0, size);
    // Three zeros end an odd size too: after 5 bytes, the first zero completes the third character
    // and the other two form the terminator.
    std::memset(text + size, 0, 3);
    return reinterpret_cast<BSTR>(text);
}

} // namespace

BSTR SysAllocString(LPCOLESTR text) {
    return text ? makeText(text, std::char_traits<char16_t>::length(text) * sizeof(OLECHAR)) : nullptr;
}
BSTR SysAllocStringLen(LPCOLESTR text, UINT length) {
    // Widened before multiplying: with a 64-bit size_t, a length of 0x80000001 becomes 0x100000002
    // bytes, which makeText refuses, instead of wrapping to 2.
    return makeText(text, size_t(length) * sizeof(OLECHAR));
}
BSTR SysAllocStringByteLen(LPCSTR bytes, UINT size) { return makeText(bytes, size); }

// A null replacement gives an empty text, not a null one. When allocation fails, the old text
// stays in place.
BOOL SysReAllocString(BSTR* text, LPCOLESTR replacement) {
    return SysReAllocStringLen(text, replacement,
                               replacement ? UINT(std::char_traits<char16_t>::length(replacement)) : 0);
}
BOOL SysReAllocStringLen(BSTR* text, LPCOLESTR replacement, UINT length) {
    if (!text)
        return FALSE;
    const BSTR made =
        SysAllocStringLen(replacement, length); // first: the replacement may lie in the old text
    if (!made)
        return FALSE;
    SysFreeString(std::exchange(*text, made));
    return TRUE;
}
void SysFreeString(BSTR text) {
    if (text)
        std::free(header(text));
}
// Rounds down: a text of 5 bytes has 2 characters.
UINT SysStringLen(BSTR text) { return SysStringByteLen(text) / sizeof(OLECHAR); }
UINT SysStringByteLen(BSTR text) { return text ? header(text)->size : 0; }

template <>
WCHAR* CStringT<WCHAR>::AllocSysString() const {
    // Passing the length keeps zeros inside the string. The caller owns the result and frees it
    // with SysFreeString.
    return SysAllocStringLen(GetString(), UINT(GetLength()));
}

CComBSTR& CComBSTR::operator=(const CComBSTR& other) {
    if (this != std::addressof(other))
        Attach(other.Copy());
    return *this;
}
CComBSTR& CComBSTR::operator=(CComBSTR&& other) noexcept {
    if (this != std::addressof(other))
        Attach(other.Detach());
    return *this;
}
CComBSTR& CComBSTR::operator=(LPCOLESTR text) {
    // The copy is made before Attach frees the old text, so the argument may point into the middle
    // of it. Copying stops at the first zero, unlike assignment from another CComBSTR.
    if (text != m_str)
        Attach(SysAllocString(text));
    return *this;
}
bool CComBSTR::operator==(const CComBSTR& other) const { return view(m_str) == view(other.m_str); }
bool CComBSTR::operator==(LPCOLESTR text) const {
    return view(m_str) == std::u16string_view(text ? text : u"");
}
HRESULT CComBSTR::CopyTo(BSTR* target) const {
    if (!target)
        return E_POINTER;
    *target = Copy();
    // A null copy is a failure only when there was a text to copy. The target's former text is
    // overwritten without being freed.
    return m_str && !*target ? E_OUTOFMEMORY : S_OK;
}

// ---- values ----

void VariantInit(VARIANT* value) { *value = VARIANT{}; }

HRESULT VariantClear(VARIANT* value) {
    if (!value)
        return E_INVALIDARG;
    // Cleared first: an object's destructor may re-enter and look at the value.
    VARIANT former = *value;
    VariantInit(value);
    // Tested before the array flag, since a reference to an array carries both and the array
    // belongs to someone else.
    if (former.vt & VT_BYREF)
        return S_OK;
    if (former.vt & VT_ARRAY) {
        const HRESULT destroyed = SafeArrayDestroy(former.parray);
        // The array still exists, so the value gets it back rather than losing the last pointer to
        // it.
        if (FAILED(destroyed))
            *value = former;
        return destroyed;
    }
    switch (former.vt) {
    case VT_BSTR:
        SysFreeString(former.bstrVal);
        break;
    case VT_UNKNOWN:
    case VT_DISPATCH:
        if (former.punkVal)
            former.punkVal->Release();
        break;
    case VT_RECORD:
        // The record's contents are cleared while its description is still held; the memory goes
        // last, through the allocator that copyRecord uses.
        if (former.pRecInfo) {
            if (former.pvRecord)
                former.pRecInfo->RecordClear(former.pvRecord);
            former.pRecInfo->Release();
        }
        CoTaskMemFree(former.pvRecord);
        break;
    }
    return S_OK;
}

namespace {

// Turns a bitwise copy into an owned one. VariantCopy drops the copy without clearing it on
// failure, so nothing may remain held then: the memory is freed here, and the description is
// counted only once all else has succeeded.
HRESULT copyRecord(VARIANT& copy) {
    void* const source = copy.pvRecord;
    copy.pvRecord = nullptr;
    if (!copy.pRecInfo)
        return E_INVALIDARG;
    if (source) {
        ULONG size = 0;
        HRESULT done = copy.pRecInfo->GetSize(&size);
        if (FAILED(done))
            return done;
        void* const record = CoTaskMemAlloc(size);
        if (!record)
            return E_OUTOFMEMORY;
        copy.pRecInfo->RecordInit(record);
        done = copy.pRecInfo->RecordCopy(source, record);
        if (FAILED(done)) {
            CoTaskMemFree(record);
            return done;
        }
        copy.pvRecord = record;
    }
    copy.pRecInfo->AddRef();
    return S_OK;
}

} // namespace

// The target must hold a valid value, since it is cleared. The duplicate is complete before that,
// so a failure leaves the target as it was, and the source may lie inside something the target
// owns, such as an element of its array.
HRESULT VariantCopy(VARIANT* target, const VARIANT* source) {
    if (!target || !source)
        return E_INVALIDARG;
    if (target == source)
        return S_OK;
    VARIANT copy = *source;
    HRESULT done = S_OK;
    if (copy.vt & VT_BYREF)
        ;
    else if (copy.vt & VT_ARRAY)
        done = SafeArrayCopy(source->parray, &copy.parray);
    else if (copy.vt == VT_BSTR) {
        // Copied by byte count, which keeps inner zeros and odd sizes; a null text stays null.
        if (source->bstrVal)
            copy.bstrVal = SysAllocStringByteLen(reinterpret_cast<LPCSTR>(source->bstrVal),
                                                 SysStringByteLen(source->bstrVal));
        if (source->bstrVal && !copy.bstrVal)
            done = E_OUTOFMEMORY;
    } else if (isObject(copy.vt)) {
        if (copy.punkVal)
            copy.punkVal->AddRef();
    } else if (copy.vt == VT_RECORD)
        done = copyRecord(copy);
    if (FAILED(done))
        return done;
    done = VariantClear(target);
    // The target kept its value, so the finished duplicate has no owner and is given up.
    if (FAILED(done))
        VariantClear(&copy);
    else
        *target = copy;
    return done;
}

namespace platform {

// Compares the whole type, so a number with the array or reference flag also yields 0 and falls to
// the caller's other branches.
size_t numberSize(VARTYPE type) {
    switch (type) {
    case VT_I1:
    case VT_UI1:
        return 1;
    case VT_I2:
    case VT_UI2:
    case VT_BOOL:
        return 2;
    case VT_I4:
    case VT_UI4:
    case VT_INT:
    case VT_UINT:
    case VT_ERROR:
    case VT_R4:
        return 4;
    case VT_I8:
    case VT_UI8:
    case VT_R8:
    case VT_CY:
    case VT_DATE:
        return 8;
    }
    return 0;
}

HRESULT lend(const VARIANT& source, VARIANT& value) {
    // Set before any check, so the caller can read the type even when this fails.
    value = source;
    if (!(source.vt & VT_BYREF))
        return S_OK;
    const VARTYPE type = source.vt & ~VT_BYREF;
    // A record keeps its pointer and description in the value itself, so dropping the flag is
    // enough.
    if (type == VT_RECORD) {
        value.vt = type;
        return S_OK;
    }
    if (!source.byref)
        return E_INVALIDARG;
    if (type == VT_VARIANT) { // one step only, or a value could refer to itself
        const VARIANT inner = *source.pvarVal;
        // For example, a reference to a VARIANT that refers to a VT_I4 ends as a plain VT_I4; a
        // second reference to a VARIANT is refused.
        return inner.vt == (VT_BYREF | VT_VARIANT) ? E_INVALIDARG : lend(inner, value);
    }
    const size_t size = isPointer(type) ? sizeof(void*) : numberSize(type);
    if (!size)
        return DISP_E_BADVARTYPE;
    VariantInit(&value);
    value.vt = type;
    // For texts, objects and arrays this copies the pointer itself, without counting or
    // duplicating.
    std::memcpy(&value.llVal, source.byref, size);
    return S_OK;
}

} // namespace platform

HRESULT VariantCopyInd(VARIANT* target, const VARIANT* source) {
    if (!target || !source)
        return E_INVALIDARG;
    VARIANT value;
    // The view is a separate local, so target and source may be the same: VariantCopy's shortcut
    // for equal addresses doesn't apply, and the reference is replaced by its value.
    const HRESULT found = lend(*source, value);
    return FAILED(found) ? found : VariantCopy(target, &value);
}

// ---- CComVariant ----

namespace {
template <class T>
VARIANT make(VARTYPE type, T VARIANT::*member, T value) {
    VARIANT result{};
    result.vt = type;
    result.*member = value;
    return result;
}
} // namespace

// Starts empty because VariantCopy clears its target; if copying fails, the object stays empty.
CComVariant::CComVariant(const VARIANT& other) : CComVariant() { VariantCopy(this, &other); }
CComVariant::CComVariant(CComVariant&& other) noexcept : VARIANT(other) { VariantInit(&other); }
CComVariant::CComVariant(LPCOLESTR text)
    : VARIANT(::make(VT_BSTR, &VARIANT::bstrVal, SysAllocString(text))) {}
CComVariant::CComVariant(const CComBSTR& text) : VARIANT(::make(VT_BSTR, &VARIANT::bstrVal, text.Copy())) {}
CComVariant::CComVariant(bool value)
    : VARIANT(::make(VT_BOOL, &VARIANT::boolVal, value ? VARIANT_TRUE : VARIANT_FALSE)) {}
CComVariant::CComVariant(int value, VARTYPE type) : VARIANT(::make(type, &VARIANT::lVal, value)) {}
CComVariant::CComVariant(ULONG value, VARTYPE type) : VARIANT(::make(type, &VARIANT::ulVal, value)) {}
CComVariant::CComVariant(SHORT value, VARTYPE type) : VARIANT(::make(type, &VARIANT::iVal, value)) {}
CComVariant::CComVariant(DOUBLE value, VARTYPE type) : VARIANT(::make(type, &VARIANT::dblVal, value)) {}
CComVariant::CComVariant(IDispatch* object) : VARIANT(::make(VT_DISPATCH, &VARIANT::pdispVal, object)) {
    if (object)
        object->AddRef();
}
CComVariant::CComVariant(IUnknown* object) : VARIANT(::make(VT_UNKNOWN, &VARIANT::punkVal, object)) {
    if (object)
        object->AddRef();
}

CComVariant& CComVariant::operator=(const VARIANT& other) {
    VariantCopy(this, &other);
    return *this;
}
CComVariant& CComVariant::operator=(CComVariant&& other) noexcept {
    Attach(&other);
    return *this;
}

bool CComVariant::operator==(const CComVariant& other) const {
    if (vt != other.vt)
        return false;
    if (vt == VT_EMPTY || vt == VT_NULL)
        return true;
    if (vt == VT_BSTR)
        return view(bstrVal) == view(other.bstrVal);
    // Compares bytes, not numeric values: 0.0 and -0.0 differ, while two NaNs with the same bits
    // are equal.
    if (const size_t size = numberSize(vt))
        return std::memcmp(&llVal, &other.llVal, size) == 0;
    // The pointers share storage, so this also covers arrays, records and references: equal
    // contents at different addresses count as different.
    return punkVal == other.punkVal;
}

HRESULT CComVariant::Attach(VARIANT* source) {
    if (!source)
        return E_INVALIDARG;
    if (source == this)
        return S_OK;
    // If the old value can't be cleared, both sides keep what they had. Otherwise the bits move
    // and the source is emptied, so one owner remains.
    const HRESULT cleared = Clear();
    if (SUCCEEDED(cleared)) {
        static_cast<VARIANT&>(*this) = *source;
        VariantInit(source);
    }
    return cleared;
}
HRESULT CComVariant::Detach(VARIANT* target) {
    if (!target)
        return E_POINTER;
    // The target is cleared, so it must already hold a valid value.
    const HRESULT cleared = VariantClear(target);
    if (SUCCEEDED(cleared)) {
        *target = *this;
        VariantInit(this);
    }
    return cleared;
}

HRESULT CComVariant::WriteToStream(IStream* stream) const {
    if (!stream)
        return E_POINTER;
    VARIANT value;
    HRESULT done = lend(*this, value);
    const size_t size = numberSize(value.vt);
    // Checked before the first write, so an unsupported type leaves the stream untouched.
    if (SUCCEEDED(done) && !size && value.vt != VT_BSTR && value.vt != VT_EMPTY && value.vt != VT_NULL)
        done = DISP_E_BADVARTYPE;
    if (SUCCEEDED(done))
        done = writeFully(stream, &value.vt, sizeof value.vt);
    if (FAILED(done) || value.vt != VT_BSTR)
        return FAILED(done) || !size ? done : writeFully(stream, &value.llVal, ULONG(size));
    // "ab" gives 6, for 12 bytes in all with the type and the size field. An empty text gives 2,
    // which keeps it apart from a null one.
    const ULONG bytes = value.bstrVal ? SysStringByteLen(value.bstrVal) + ULONG(sizeof(OLECHAR)) : 0;
    done = writeFully(stream, &bytes, sizeof bytes);
    return FAILED(done) ? done : writeFully(stream, value.bstrVal, bytes);
}

namespace {

// The text stays null unless everything succeeds. Growing the buffer may throw, so the caller
// wraps this in answer.
HRESULT readText(IStream* stream, BSTR& text) {
    ULONG size = 0;
    HRESULT done = readFully(stream, &size, sizeof size);
    if (FAILED(done) || size == 0)
        return done;
    if (size % sizeof(OLECHAR) != 0)
        return STG_E_READFAULT;
    // Piece by piece: a forged size costs no more memory than there are bytes.
    std::vector<char> bytes;
    while (bytes.size() < size) {
        const size_t start = bytes.size();
        // A size of 150000 is read as 65536, 65536 and 18928 bytes.
        const size_t piece = std::min<size_t>(size - start, 0x10000);
        bytes.resize(start + piece);
        done = readFully(stream, bytes.data() + start, ULONG(piece));
        if (FAILED(done))
            return done;
    }
    // The stored size includes the final zero, which makeText adds anew. The size is even and not
    // 0 here, so the subtraction can't wrap.
    text = SysAllocStringByteLen(bytes.data(), size - ULONG(sizeof(OLECHAR)));
    return text ? S_OK : E_OUTOFMEMORY;
}

} // namespace

HRESULT CComVariant::ReadFromStream(IStream* stream) {
    if (!stream)
        return E_POINTER;
    HRESULT done = Clear();
    VARIANT value{};
    if (SUCCEEDED(done))
        done = readFully(stream, &value.vt, sizeof value.vt);
    if (FAILED(done))
        return done;
    // Reads into a local that is taken over only on success, so a partly read number doesn't show.
    // Types with the array or reference flag match no branch and are refused, so no pointer is
    // taken from the stream.
    if (const size_t size = numberSize(value.vt))
        done = readFully(stream, &value.llVal, ULONG(size));
    else if (value.vt == VT_BSTR)
        done = answer([&] { return readText(stream, value.bstrVal); });
    else if (value.vt != VT_EMPTY && value.vt != VT_NULL)
        done = DISP_E_BADVARTYPE;
    if (SUCCEEDED(done))
        static_cast<VARIANT&>(*this) = value;
    return done;
}
