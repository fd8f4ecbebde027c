// The root class with its run-time class descriptions, the containers (thin wrappers of the standard ones
// that check every index) and the exceptions that the class library throws.
#pragma once

#include "platform/core/Text.h"
#include "platform/core/Types.h"

#include <map>
#include <utility>
#include <vector>

// ---- run-time classes -------------------------------------------------------------------------------------

class CObject;

// One static description exists per class, and its address is the identity of the class. The base
// pointers form a chain that ends with null at CObject.
struct CRuntimeClass {
    LPCSTR m_lpszClassName;
    int m_nObjectSize;
    UINT m_wSchema;
    CObject* (*m_pfnCreateObject)(); // null where the class can't be created by its description
    const CRuntimeClass* m_pBaseClass;

    // The caller owns the new object. Null means that the class was declared without
    // DECLARE_DYNCREATE, or its factory returned null.
    CObject* CreateObject() const { return m_pfnCreateObject ? m_pfnCreateObject() : nullptr; }
    BOOL IsDerivedFrom(const CRuntimeClass* base) const;
};

class CObject {
public:
    static CRuntimeClass classCObject;
    // Virtual, so IsKindOf starts from the object's real class even when called through a base
    // pointer. A class without DECLARE_DYNAMIC reports its nearest base that has it.
    virtual CRuntimeClass* GetRuntimeClass() const { return &classCObject; }
    virtual ~CObject() = default;
    BOOL IsKindOf(const CRuntimeClass* description) const {
        return GetRuntimeClass()->IsDerivedFrom(description);
    }
};

#define RUNTIME_CLASS(name) (&name::class##name)

// Leaves the access at public, so members declared after it are public until the next access
// label.
#define DECLARE_DYNAMIC(name)                                                                                \
public:                                                                                                      \
    static CRuntimeClass class##name;                                                                        \
    CRuntimeClass* GetRuntimeClass() const override { return &class##name; }

// Needs a default constructor. The static function is what IMPLEMENT_DYNCREATE stores as the
// factory.
#define DECLARE_DYNCREATE(name)                                                                              \
    DECLARE_DYNAMIC(name)                                                                                    \
    static CObject* CreateObject() { return new name; }

// The base must have a description of its own, or this doesn't compile. Only its address is
// stored, so the order in which source files are initialized doesn't matter.
#define IMPLEMENT_DYNAMIC(name, base)                                                                        \
    CRuntimeClass name::class##name { #name, int(sizeof(name)), 0xFFFF, nullptr, &base::class##base };
#define IMPLEMENT_DYNCREATE(name, base)                                                                      \
    CRuntimeClass name::class##name {                                                                        \
#name, int(sizeof(name)), 0xFFFF, &name::CreateObject, &base::class##base                            \
    };

template <class T>
T* platformDownCast(const CRuntimeClass* description, const CObject* object) {
    // Null goes in and comes out as null, and so does an object of another class. The const is
    // cast away, so the caller must remember whether the object may be changed.
    return object && object->IsKindOf(description) ? static_cast<T*>(const_cast<CObject*>(object)) : nullptr;
}
#define DYNAMIC_DOWNCAST(name, object) platformDownCast<name>(RUNTIME_CLASS(name), object)

// ---- exceptions -------------------------------------------------------------------------------------------

// Thrown as pointers. The common ones are created once and never freed; the catcher must call `Delete` all
// the same.
class CException : public CObject {
    DECLARE_DYNAMIC(CException)
public:
    // The default suits exceptions made with `new`; a static one must pass FALSE, or Delete would
    // free memory that never came from the heap.
    explicit CException(BOOL autoDelete = TRUE) : m_bAutoDelete(autoDelete) {}
    // The catcher must not touch the exception after this call, as the object may be gone.
    void Delete() {
        if (m_bAutoDelete)
            delete this;
    }
    // The base version reports no text: it empties the buffer, sets the help context to 0 and
    // returns FALSE.
    virtual BOOL GetErrorMessage(LPWSTR text, UINT size, UINT* helpContext = nullptr) const;

protected:
    BOOL m_bAutoDelete;
};

// The constructors are inherited, so each class takes the same autoDelete argument as CException.
#define PLATFORM_SIMPLE_EXCEPTION(name)                                                                      \
    class name : public CException {                                                                         \
        DECLARE_DYNAMIC(name)                                                                                \
    public:                                                                                                  \
        using CException::CException;                                                                        \
    };
PLATFORM_SIMPLE_EXCEPTION(CInvalidArgException)
PLATFORM_SIMPLE_EXCEPTION(CMemoryException)
PLATFORM_SIMPLE_EXCEPTION(CNotSupportedException)
PLATFORM_SIMPLE_EXCEPTION(CResourceException)
PLATFORM_SIMPLE_EXCEPTION(CUserException)
#undef PLATFORM_SIMPLE_EXCEPTION

[[noreturn]] void AfxThrowInvalidArgException();
// Like its neighbours, throws a pointer to a shared object, so catch by pointer.
[[noreturn]] void AfxThrowNotSupportedException();
[[noreturn]] void AfxThrowResourceException();
[[noreturn]] void AfxThrowUserException();

// ---- containers -------------------------------------------------------------------------------------------

template <class TYPE, class ARG_TYPE = const TYPE&>
class CArray : public CObject {
public:
    INT_PTR GetSize() const { return INT_PTR(items.size()); }
    BOOL IsEmpty() const { return items.empty(); }
    // -1 for an empty array, which works because sizes are signed here.
    INT_PTR GetUpperBound() const { return GetSize() - 1; }
    void RemoveAll() { items = {}; }

    // The const_cast only undoes the const that at() adds; this array itself isn't const.
    TYPE& ElementAt(INT_PTR index) { return const_cast<TYPE&>(at(index)); }
    TYPE& operator[](INT_PTR index) { return ElementAt(index); }
    const TYPE& operator[](INT_PTR index) const { return at(index); }
    // Null for an empty array. The pointer is void as soon as an addition makes the vector move
    // its elements.
    TYPE* GetData() { return items.empty() ? nullptr : items.data(); }

    INT_PTR Add(ARG_TYPE element) {
        items.push_back(TYPE(element));
        // The index of the element just added.
        return GetUpperBound();
    }
    void Copy(const CArray& other) { items = other.items; }
    void RemoveAt(INT_PTR index, INT_PTR count = 1) {
        // Subtracting instead of adding index and count keeps a huge count from overflowing. With
        // 5 elements, index 3 and count 2 pass, count 3 throws, and index 5 with count 0 removes
        // nothing.
        check(index >= 0 && count >= 0 && index <= GetSize() && count <= GetSize() - index);
        items.erase(items.begin() + index, items.begin() + index + count);
    }

    auto begin() { return items.begin(); }
    auto end() { return items.end(); }
    auto begin() const { return items.begin(); }
    auto end() const { return items.end(); }

private:
    static void check(bool valid) {
        if (!valid)
            AfxThrowInvalidArgException();
    }
    const TYPE& at(INT_PTR index) const {
        // A negative index must be caught before the cast to size_t, which would turn it into a
        // huge number.
        check(index >= 0 && index < GetSize());
        return items[size_t(index)];
    }

    std::vector<TYPE> items;
};

// A place in a map. It stays valid until its own element is removed.
using POSITION = struct __POSITION*;

// Kept in the order of the keys.
template <class KEY, class ARG_KEY, class VALUE, class ARG_VALUE>
class CMap : public CObject {
    using Entry = std::pair<const KEY, VALUE>;

public:
    // The argument is accepted for callers that pass a block size, and ignored.
    explicit CMap(INT_PTR = 10) {}

    BOOL IsEmpty() const { return entries.empty(); }

    BOOL Lookup(ARG_KEY key, VALUE& value) const {
        const auto found = entries.find(key);
        if (found == entries.end())
            return FALSE;
        // Reached only on success; when the key is missing, `value` keeps what the caller had in
        // it.
        value = found->second;
        return TRUE;
    }
    // Adds the key or overwrites its value. A new entry is default-constructed first, so VALUE
    // needs a default constructor.
    void SetAt(ARG_KEY key, ARG_VALUE value) { entries[key] = value; }

    POSITION GetStartPosition() const { return position(entries.begin()); }
    // Hands out the entry at `place` and moves `place` to the next one, or to null after the last.
    // Start with GetStartPosition and loop while it isn't null.
    void GetNextAssoc(POSITION& place, KEY& key, VALUE& value) const {
        if (!place)
            AfxThrowInvalidArgException();
        const Entry& entry = *reinterpret_cast<const Entry*>(place);
        // A place is the address of an entry, not an iterator, so the next one is searched by key.
        // With the keys 1, 3 and 7, the place of 3 moves to 7, and that of 7 to null.
        place = position(entries.upper_bound(entry.first));
        key = entry.first;
        value = entry.second;
    }

private:
    POSITION position(typename std::map<KEY, VALUE>::const_iterator at) const {
        // The end has no entry to point at, so it becomes null. Entries of a std::map don't move,
        // which keeps a place valid while others are added or removed.
        return at == entries.end() ? nullptr : reinterpret_cast<POSITION>(const_cast<Entry*>(&*at));
    }

    std::map<KEY, VALUE> entries;
};

// Takes its elements by value, as a DWORD is no larger than a reference.
class CDWordArray : public CArray<DWORD, DWORD> {};
class CStringArray : public CArray<CString, const CString&> {};
