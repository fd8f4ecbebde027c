// Arrays of the type library's records, in which hosts and controls exchange custom tool bars, menus and tool
// tips.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/com/Arrays.h"

#include <type_traits>
#include <utility>

// `record` is GUID_NULL for arrays of plain values. S_OK also when no array could be made: then it is null.
HRESULT CreateSafeVector(ULONG count, VARTYPE type, const GUID* record, SAFEARRAY** array);
// Of one dimension, whose type is known and is this one.
bool HoldsRecords(SAFEARRAY* array, REFGUID record);

// The place of an array for functions that serve all types of records.
struct CRecordSlot {
    SAFEARRAY*& array; // may be null
    REFGUID record;
};

// Owns an array, whose records can be walked through and changed in place.
template <class Record>
class CRecordArray {
public:
    CRecordArray() = default;
    explicit CRecordArray(ULONG count) { CreateSafeVector(count, VT_RECORD, &__uuidof(Record), &m_pArray); }
    ~CRecordArray() { SafeArrayDestroy(m_pArray); }
    CRecordArray(const CRecordArray&) = delete;
    CRecordArray& operator=(const CRecordArray&) = delete;

    // For functions that write an array there.
    SAFEARRAY** operator&() {
        SafeArrayDestroy(std::exchange(m_pArray, nullptr));
        return &m_pArray;
    }
    operator SAFEARRAY*() const { return m_pArray; }
    SAFEARRAY* Detach() { return std::exchange(m_pArray, nullptr); }
    void Swap(CRecordArray& other) { std::swap(m_pArray, other.m_pArray); }
    CRecordSlot GetSlot() { return {m_pArray, __uuidof(Record)}; }
    // There is an array, and of such records.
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
