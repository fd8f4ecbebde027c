// Arrays of the type library's records, in which hosts and controls exchange custom tool bars, menus and tool
// tips.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/com/Arrays.h"

#include <type_traits>
#include <utility>

// `record` is GUID_NULL for arrays of plain values. Returns S_OK even if no array could be created; it is
// null then.
HRESULT CreateSafeVector(ULONG count, VARTYPE type, const GUID* record, SAFEARRAY** array);
// Whether the array has one dimension and records of this type.
bool HoldsRecords(SAFEARRAY* array, REFGUID record);

// A reference to an array variable, for functions that work on any type of record.
struct CRecordSlot {
    SAFEARRAY*& array; // may be null
    REFGUID record;
};

// Owns an array, whose records can be iterated and changed in place.
template <class Record>
class CRecordArray {
public:
    CRecordArray() = default;
    explicit CRecordArray(ULONG count) { CreateSafeVector(count, VT_RECORD, &__uuidof(Record), &m_pArray); }
    ~CRecordArray() { SafeArrayDestroy(m_pArray); }
    CRecordArray(const CRecordArray&) = delete;
    CRecordArray& operator=(const CRecordArray&) = delete;

    // For use as an output parameter.
    SAFEARRAY** operator&() {
        SafeArrayDestroy(std::exchange(m_pArray, nullptr));
        return &m_pArray;
    }
    operator SAFEARRAY*() const { return m_pArray; }
    SAFEARRAY* Detach() { return std::exchange(m_pArray, nullptr); }
    void Swap(CRecordArray& other) { std::swap(m_pArray, other.m_pArray); }
    CRecordSlot GetSlot() { return {m_pArray, __uuidof(Record)}; }
    // Whether the array exists and holds such records.
    bool IsValid() const {
        return m_pArray && m_pArray->cDims == 1 && m_pArray->cbElements == sizeof(Record);
    }

    ULONG GetCount() const { return IsValid() ? m_pArray->rgsabound[0].cElements : 0; }
    Record* begin() const { return IsValid() ? static_cast<Record*>(m_pArray->pvData) : nullptr; }
    Record* end() const { return begin() + GetCount(); }
    Record& operator[](size_t index) const { return begin()[index]; }

private:
    SAFEARRAY* m_pArray = nullptr;
};
