// Between numbers, truth values and texts, the same in every locale.
#include "platform/com/TypeTable.h"
#include "platform/com/Values.h"
#include "platform/core/Text.h"

#include <charconv>
#include <cmath>
#include <cstring>
#include <limits>

using namespace platform;

namespace {

// Any number that a value can hold: whole ones exactly.
struct Number {
    // Tells which of the two fields counts: `integer` if true, else `real`. 128 bits hold the
    // signed and the unsigned 64-bit range alike.
    bool whole = true;
    __int128 integer = 0;
    double real = 0;
};

// An empty variant counts as 0, while null, objects and other types without a case give a type
// mismatch.
HRESULT readNumber(const VARIANT& value, Number& number) {
    const auto whole = [&](__int128 integer) {
        number.integer = integer;
        return S_OK;
    };
    const auto real = [&](double value) {
        number.whole = false;
        number.real = value;
        return S_OK;
    };
    switch (value.vt) {
    case VT_EMPTY:
        return whole(0);
    case VT_I1:
        return whole(static_cast<signed char>(value.cVal));
    case VT_UI1:
        return whole(value.bVal);
    case VT_I2:
    // A truth value is read through the 16-bit field, so True comes out as -1.
    case VT_BOOL:
        return whole(value.iVal);
    case VT_UI2:
        return whole(value.uiVal);
    case VT_I4:
    case VT_INT:
        return whole(value.lVal);
    case VT_UI4:
    case VT_UINT:
        return whole(value.ulVal);
    case VT_I8:
        return whole(value.llVal);
    case VT_UI8:
        return whole(value.ullVal);
    case VT_R4:
        return real(value.fltVal);
    case VT_R8:
    case VT_DATE:
        return real(value.dblVal);
    case VT_BSTR: {
        const auto text = view(value.bstrVal);
        // Whole numbers are tried before decimals, so that a long one such as 9007199254740993
        // isn't rounded by passing through a double.
        if (const auto integer = readInteger(text))
            return whole(*integer);
        if (const auto decimal = readReal(text))
            return real(*decimal);
        if (sameText(text, u"True") || sameText(text, u"#TRUE#"))
            return whole(VARIANT_TRUE);
        if (sameText(text, u"False") || sameText(text, u"#FALSE#"))
            return whole(VARIANT_FALSE);
        return DISP_E_TYPEMISMATCH;
    }
    }
    return DISP_E_TYPEMISMATCH;
}

template <class T>
HRESULT storeInteger(const Number& number, T& target) {
    constexpr __int128 lowest = std::numeric_limits<T>::min(), highest = std::numeric_limits<T>::max();
    __int128 integer = number.integer;
    if (!number.whole) {
        const double rounded =
            std::nearbyint(number.real); // halves to even: nobody changes the rounding mode
        // Written as a negated condition so that NaN, which fails both comparisons, is refused
        // before the cast.
        if (!(rounded >= double(lowest) && rounded <= double(highest)))
            return DISP_E_OVERFLOW;
        integer = __int128(rounded);
    }
    // Reals need this test too: the highest signed 64-bit value, 2^63 - 1, becomes 2^63 as a
    // double, so a real of exactly 2^63 passes the test above and is caught here.
    if (integer < lowest || integer > highest)
        return DISP_E_OVERFLOW;
    target = T(integer);
    return S_OK;
}

// `digits` counts significant digits and matters for reals only. Adding 0.0 turns negative zero
// into plain zero, and an exponent gets a capital E: 1e20 with 15 digits gives 1E+20.
std::u16string numberText(const Number& number, int digits) {
    char text[40];
    std::to_chars_result end{};
    if (number.whole) // only 64-bit numbers come here
        end = number.integer < 0 ? std::to_chars(text, std::end(text), int64_t(number.integer))
                                 : std::to_chars(text, std::end(text), uint64_t(number.integer));
    else
        end = std::to_chars(text, std::end(text), number.real + 0.0, std::chars_format::general, digits);
    std::u16string result(text, end.ptr);
    for (char16_t& c : result)
        c = c == u'e' ? u'E' : c;
    return result;
}

// An empty variant gives an empty string. True becomes a word only with VARIANT_ALPHABOOL;
// otherwise it goes through readNumber and gives -1.
HRESULT convertToText(const VARIANT& source, USHORT flags, VARIANT& target) {
    std::u16string text;
    if (source.vt == VT_DATE)
        return DISP_E_TYPEMISMATCH;
    if (source.vt == VT_BOOL && (flags & VARIANT_ALPHABOOL))
        text = source.boolVal ? std::u16string(u"True") : std::u16string(u"False");
    else if (source.vt != VT_EMPTY) {
        Number number;
        const HRESULT read = readNumber(source, number);
        if (FAILED(read))
            return read;
        // A float carries about seven digits: 0.1 stored as a float would show as
        // 0.100000001490116 with 15.
        text = numberText(number, source.vt == VT_R4 ? 7 : 15);
    }
    target.bstrVal = SysAllocStringLen(text.data(), UINT(text.size()));
    return target.bstrVal ? S_OK : E_OUTOFMEMORY;
}

HRESULT convert(const VARIANT& source, USHORT flags, VARIANT& target) {
    if (target.vt == VT_BSTR)
        return convertToText(source, flags, target);
    if (isObject(target.vt)) {
        if (!isObject(source.vt))
            return DISP_E_TYPEMISMATCH;
        // The caller passes a zeroed target with only its type set, so a null object converts to a
        // null object without further work.
        if (!source.punkVal)
            return S_OK;
        const HRESULT found =
            source.punkVal->QueryInterface(target.vt == VT_UNKNOWN ? IID_IUnknown : IID_IDispatch,
                                           reinterpret_cast<void**>(&target.punkVal));
        return FAILED(found) ? DISP_E_TYPEMISMATCH : S_OK;
    }
    if (target.vt == VT_EMPTY || target.vt == VT_NULL)
        return source.vt == VT_EMPTY || source.vt == VT_NULL ? S_OK : DISP_E_TYPEMISMATCH;
    Number number;
    const HRESULT read = readNumber(source, number);
    if (FAILED(read))
        return read;
    // True has all bits set in unsigned numbers too.
    if (source.vt == VT_BOOL && source.boolVal && numberSize(target.vt) && target.vt != VT_R4 &&
        target.vt != VT_R8 && target.vt != VT_DATE) {
        // storeInteger would refuse -1 for the unsigned types; filling the bytes gives 255 for
        // VT_UI1 and still -1 for signed types.
        std::memset(&target.llVal, 0xFF, numberSize(target.vt));
        return S_OK;
    }
    switch (target.vt) {
    case VT_I1: {
        signed char value = 0;
        const HRESULT stored = storeInteger(number, value);
        target.cVal = CHAR(value);
        return stored;
    }
    case VT_UI1:
        return storeInteger(number, target.bVal);
    case VT_I2:
        return storeInteger(number, target.iVal);
    case VT_UI2:
        return storeInteger(number, target.uiVal);
    case VT_I4:
    case VT_INT:
        return storeInteger(number, target.lVal);
    case VT_UI4:
    case VT_UINT:
        return storeInteger(number, target.ulVal);
    case VT_I8:
        return storeInteger(number, target.llVal);
    case VT_UI8:
        return storeInteger(number, target.ullVal);
    case VT_R4:
        // The result is tested rather than the input, since 1e39 is finite as a double but not as
        // a float.
        target.fltVal = number.whole ? float(number.integer) : float(number.real);
        return std::isfinite(target.fltVal) ? S_OK : DISP_E_OVERFLOW;
    case VT_R8:
    case VT_DATE:
        target.dblVal = number.whole ? double(number.integer) : number.real;
        return S_OK;
    case VT_BOOL:
        // Nothing is rounded here, so 0.4 is True.
        target.boolVal =
            (number.whole ? number.integer != 0 : number.real != 0) ? VARIANT_TRUE : VARIANT_FALSE;
        return S_OK;
    }
    return DISP_E_BADVARTYPE;
}

} // namespace

// Converts into a separate `result` and replaces the target only after success, so a failed
// conversion leaves the target as it was, and target and source may be the same variant.
HRESULT VariantChangeType(VARIANT* target, const VARIANT* source, USHORT flags, VARTYPE type) {
    if (!target || !source)
        return E_INVALIDARG;
    VARIANT value;
    HRESULT done = lend(*source, value);
    if (FAILED(done))
        return done;
    VARIANT result{};
    if (value.vt == type)
        done = VariantCopy(&result, &value);
    else if ((type | value.vt) & (VT_ARRAY | VT_BYREF))
        done = DISP_E_TYPEMISMATCH;
    else {
        result.vt = type;
        done = answer([&] { return convert(value, flags, result); });
    }
    // `result` is dropped without VariantClear, so a conversion that fails must leave nothing in
    // it that needs freeing.
    if (FAILED(done))
        return done;
    done = VariantClear(target);
    if (FAILED(done))
        VariantClear(&result);
    else
        *target = result;
    return done;
}
