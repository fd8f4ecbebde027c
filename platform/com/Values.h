// Texts and values that are passed between components: BSTR, a counted text that may hold zeros, and VARIANT,
// a value that knows its type.
#pragma once

#include "platform/com/Unknown.h"

#include <string_view>

struct IDispatch;
struct IRecordInfo;
struct IStream;
struct SAFEARRAY;

using OLECHAR = WCHAR;
using LPOLESTR = OLECHAR*;
using LPCOLESTR = const OLECHAR*;
using BSTR = OLECHAR*;
using SCODE = int32_t;
using DATE = double;
using DISPID = LONG;
using VARTYPE = uint16_t;
using VARIANT_BOOL = int16_t; // true only at -1
inline constexpr VARIANT_BOOL VARIANT_TRUE = -1;
inline constexpr VARIANT_BOOL VARIANT_FALSE = 0;

// The length in bytes is stored before the first character, a zero after the last. Null counts as empty, but
// is preserved as null.
BSTR SysAllocString(LPCOLESTR text);
BSTR SysAllocStringLen(LPCOLESTR text, UINT length); // null text: room for `length` characters, all zero
BSTR SysAllocStringByteLen(LPCSTR bytes, UINT size);
BOOL SysReAllocString(BSTR* text, LPCOLESTR replacement);
BOOL SysReAllocStringLen(BSTR* text, LPCOLESTR replacement, UINT length);
void SysFreeString(BSTR text);
UINT SysStringLen(BSTR text);
UINT SysStringByteLen(BSTR text);

inline constexpr VARTYPE VT_EMPTY = 0, VT_NULL = 1, VT_I2 = 2, VT_I4 = 3, VT_R4 = 4, VT_R8 = 5, VT_CY = 6,
                         VT_DATE = 7, VT_BSTR = 8, VT_DISPATCH = 9, VT_ERROR = 10, VT_BOOL = 11,
                         VT_VARIANT = 12, VT_UNKNOWN = 13, VT_I1 = 16, VT_UI1 = 17, VT_UI2 = 18, VT_UI4 = 19,
                         VT_I8 = 20, VT_UI8 = 21, VT_INT = 22, VT_UINT = 23, VT_VOID = 24, VT_HRESULT = 25,
                         VT_PTR = 26, VT_SAFEARRAY = 27, VT_USERDEFINED = 29, VT_RECORD = 36;
inline constexpr VARTYPE VT_ARRAY = 0x2000, VT_BYREF = 0x4000, VT_TYPEMASK = 0x0FFF;

struct tagVARIANT {
    VARTYPE vt;
    WORD wReserved1;
    WORD wReserved2;
    WORD wReserved3;
    union {
        LONGLONG llVal;
        ULONGLONG ullVal;
        LONG lVal;
        ULONG ulVal;
        INT intVal;
        UINT uintVal;
        SHORT iVal;
        USHORT uiVal;
        CHAR cVal;
        BYTE bVal;
        FLOAT fltVal;
        DOUBLE dblVal;
        DATE date;
        VARIANT_BOOL boolVal;
        SCODE scode;
        BSTR bstrVal;
        IUnknown* punkVal;
        IDispatch* pdispVal;
        SAFEARRAY* parray;
        void* byref;
        LONGLONG* pllVal;
        LONG* plVal;
        ULONG* pulVal;
        SHORT* piVal;
        USHORT* puiVal;
        BYTE* pbVal;
        FLOAT* pfltVal;
        DOUBLE* pdblVal;
        VARIANT_BOOL* pboolVal;
        BSTR* pbstrVal;
        IUnknown** ppunkVal;
        IDispatch** ppdispVal;
        SAFEARRAY** pparray;
        tagVARIANT* pvarVal;
        struct {
            void* pvRecord;
            IRecordInfo* pRecInfo;
        };
    };
};
using VARIANT = tagVARIANT;
using VARIANTARG = VARIANT;

inline constexpr HRESULT DISP_E_UNKNOWNINTERFACE = HRESULT(0x80020001);
inline constexpr HRESULT DISP_E_MEMBERNOTFOUND = HRESULT(0x80020003);
inline constexpr HRESULT DISP_E_PARAMNOTFOUND = HRESULT(0x80020004);
inline constexpr HRESULT DISP_E_TYPEMISMATCH = HRESULT(0x80020005);
inline constexpr HRESULT DISP_E_UNKNOWNNAME = HRESULT(0x80020006);
inline constexpr HRESULT DISP_E_NONAMEDARGS = HRESULT(0x80020007);
inline constexpr HRESULT DISP_E_BADVARTYPE = HRESULT(0x80020008);
inline constexpr HRESULT DISP_E_EXCEPTION = HRESULT(0x80020009);
inline constexpr HRESULT DISP_E_OVERFLOW = HRESULT(0x8002000A);
inline constexpr HRESULT DISP_E_BADINDEX = HRESULT(0x8002000B);
inline constexpr HRESULT DISP_E_BADPARAMCOUNT = HRESULT(0x8002000E);
inline constexpr HRESULT DISP_E_PARAMNOTOPTIONAL = HRESULT(0x8002000F);

inline constexpr USHORT VARIANT_NOVALUEPROP = 1, VARIANT_ALPHABOOL = 2;

void VariantInit(VARIANT* value);
HRESULT VariantClear(VARIANT* value); // what is by reference is left alone
// Texts, arrays and records are copied, objects counted. VariantCopy keeps a by-reference value as a
// reference; VariantCopyInd dereferences it.
HRESULT VariantCopy(VARIANT* target, const VARIANT* source);
HRESULT VariantCopyInd(VARIANT* target, const VARIANT* source);
// Between the numbers, BOOL and BSTR, with a point for decimals whatever the locale; halves go to the even
// neighbour. The target stays as it was on failure; target and source may be the same.
HRESULT VariantChangeType(VARIANT* target, const VARIANT* source, USHORT flags, VARTYPE type);

namespace platform {
inline std::u16string_view view(BSTR text) { return {text ? text : u"", SysStringLen(text)}; }
// Bytes of a number as it lies in memory; 0 for types that own or refer to something.
size_t numberSize(VARTYPE type);
inline bool isObject(VARTYPE type) { return type == VT_UNKNOWN || type == VT_DISPATCH; }
inline bool isPointer(VARTYPE type) { return type & VT_ARRAY || type == VT_BSTR || isObject(type); }
// A borrowed view of the value that `source` holds or refers to; ownership does not change.
HRESULT lend(const VARIANT& source, VARIANT& value);
} // namespace platform

class CComBSTR {
public:
    BSTR m_str = nullptr;

    CComBSTR() = default;
    CComBSTR(std::nullptr_t) {}
    CComBSTR(LPCOLESTR text) : m_str(SysAllocString(text)) {}
    CComBSTR(int length, LPCOLESTR text) : m_str(SysAllocStringLen(text, UINT(length))) {}
    CComBSTR(const CComBSTR& other) : m_str(other.Copy()) {}
    CComBSTR(CComBSTR&& other) noexcept : m_str(other.Detach()) {}
    ~CComBSTR() { SysFreeString(m_str); }

    CComBSTR& operator=(const CComBSTR& other);
    CComBSTR& operator=(CComBSTR&& other) noexcept;
    CComBSTR& operator=(LPCOLESTR text);

    operator BSTR() const { return m_str; }
    // For output parameters; frees the old text.
    BSTR* operator&() {
        Empty();
        return &m_str;
    }
    bool operator!() const { return !m_str; }
    bool operator==(const CComBSTR& other) const; // null equals empty
    bool operator==(LPCOLESTR text) const;

    UINT Length() const { return SysStringLen(m_str); }
    UINT ByteLength() const { return SysStringByteLen(m_str); }
    void Empty() { SysFreeString(std::exchange(m_str, nullptr)); }
    void Attach(BSTR text) { SysFreeString(std::exchange(m_str, text)); }
    BSTR Detach() { return std::exchange(m_str, nullptr); }
    BSTR Copy() const {
        return m_str ? SysAllocStringByteLen(reinterpret_cast<LPCSTR>(m_str), ByteLength()) : nullptr;
    }
    HRESULT CopyTo(BSTR* target) const;
};

class CComVariant : public VARIANT {
public:
    CComVariant() { VariantInit(this); }
    CComVariant(const VARIANT& other);
    CComVariant(const CComVariant& other) : CComVariant(static_cast<const VARIANT&>(other)) {}
    CComVariant(CComVariant&& other) noexcept;
    CComVariant(LPCOLESTR text);
    CComVariant(const CComBSTR& text);
    CComVariant(bool value);
    CComVariant(int value, VARTYPE type = VT_I4); // VT_I4, VT_INT or VT_ERROR
    CComVariant(ULONG value, VARTYPE type = VT_UI4);
    CComVariant(SHORT value, VARTYPE type = VT_I2);  // VT_I2 or VT_BOOL
    CComVariant(DOUBLE value, VARTYPE type = VT_R8); // VT_R8 or VT_DATE
    CComVariant(IDispatch* object);
    CComVariant(IUnknown* object);
    ~CComVariant() { VariantClear(this); }

    CComVariant& operator=(const VARIANT& other);
    CComVariant& operator=(const CComVariant& other) { return *this = static_cast<const VARIANT&>(other); }
    CComVariant& operator=(CComVariant&& other) noexcept;
    template <class T>
    CComVariant& operator=(const T& value) {
        return *this = CComVariant(value);
    }

    bool operator==(const CComVariant& other) const; // same type and value, without conversion

    HRESULT Clear() { return VariantClear(this); }
    HRESULT Copy(const VARIANT* source) { return VariantCopy(this, source); }
    HRESULT Attach(VARIANT* source); // takes ownership of the value; the source becomes empty
    HRESULT Detach(VARIANT* target);
    HRESULT ChangeType(VARTYPE type, const VARIANT* source = nullptr) {
        return VariantChangeType(this, source ? source : this, 0, type);
    }

    // The type in two bytes, then the value little-endian; a text as its size in bytes with the final zero,
    // then its characters, a null text as size 0. Reading truncated data, or a size beyond the stream's end,
    // fails and leaves the value empty.
    HRESULT WriteToStream(IStream* stream) const;
    HRESULT ReadFromStream(IStream* stream);
};
