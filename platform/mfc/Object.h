// The root class with its run-time class descriptions, the containers (thin covers of the standard ones that
// check every index) and the exceptions that the class library throws.
#pragma once

#include "platform/core/Text.h"
#include "platform/core/Types.h"

#include <list>
#include <map>
#include <utility>
#include <vector>

// ---- run-time classes -------------------------------------------------------------------------------------

class CObject;

struct CRuntimeClass {
    LPCSTR m_lpszClassName;
    int m_nObjectSize;
    UINT m_wSchema;
    CObject* (*m_pfnCreateObject)(); // null where the class can't be created by its description
    const CRuntimeClass* m_pBaseClass;

    CObject* CreateObject() const { return m_pfnCreateObject ? m_pfnCreateObject() : nullptr; }
    BOOL IsDerivedFrom(const CRuntimeClass* base) const;
};

class CObject {
public:
    static CRuntimeClass classCObject;
    virtual CRuntimeClass* GetRuntimeClass() const { return &classCObject; }
    virtual ~CObject() = default;
    BOOL IsKindOf(const CRuntimeClass* description) const {
        return GetRuntimeClass()->IsDerivedFrom(description);
    }
};

#define RUNTIME_CLASS(name) (&name::class##name)

#define DECLARE_DYNAMIC(name)                                                                                \
public:                                                                                                      \
    static CRuntimeClass class##name;                                                                        \
    CRuntimeClass* GetRuntimeClass() const override { return &class##name; }

#define DECLARE_DYNCREATE(name)                                                                              \
    DECLARE_DYNAMIC(name)                                                                                    \
    static CObject* CreateObject() { return new name; }

#define IMPLEMENT_DYNAMIC(name, base)                                                                        \
    CRuntimeClass name::class##name { #name, int(sizeof(name)), 0xFFFF, nullptr, &base::class##base };
#define IMPLEMENT_DYNCREATE(name, base)                                                                      \
    CRuntimeClass name::class##name {                                                                        \
#name, int(sizeof(name)), 0xFFFF, &name::CreateObject, &base::class##base                            \
    };

template <class T>
T* platformDownCast(const CRuntimeClass* description, const CObject* object) {
    return object && object->IsKindOf(description) ? static_cast<T*>(const_cast<CObject*>(object)) : nullptr;
}
#define DYNAMIC_DOWNCAST(name, object) platformDownCast<name>(RUNTIME_CLASS(name), object)
#define STATIC_DOWNCAST(name, object)  (static_cast<name*>(object))

// ---- exceptions -------------------------------------------------------------------------------------------

// Thrown as pointers. The common ones are made once and never freed; whoever catches calls `Delete` all the
// same.
class CException : public CObject {
    DECLARE_DYNAMIC(CException)
public:
    explicit CException(BOOL autoDelete = TRUE) : m_bAutoDelete(autoDelete) {}
    void Delete() {
        if (m_bAutoDelete)
            delete this;
    }
    virtual BOOL GetErrorMessage(LPWSTR text, UINT size, UINT* helpContext = nullptr) const;

protected:
    BOOL m_bAutoDelete;
};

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
[[noreturn]] void AfxThrowMemoryException();
[[noreturn]] void AfxThrowNotSupportedException();
[[noreturn]] void AfxThrowResourceException();
[[noreturn]] void AfxThrowUserException();

// ---- containers -------------------------------------------------------------------------------------------

template <class TYPE, class ARG_TYPE = const TYPE&>
class CArray : public CObject {
public:
    INT_PTR GetSize() const { return INT_PTR(items.size()); }
    INT_PTR GetCount() const { return GetSize(); }
    BOOL IsEmpty() const { return items.empty(); }
    INT_PTR GetUpperBound() const { return GetSize() - 1; }
    void SetSize(INT_PTR size, INT_PTR = -1) {
        check(size >= 0);
        items.resize(size_t(size));
    }
    void FreeExtra() { items.shrink_to_fit(); }
    void RemoveAll() { items = {}; }

    const TYPE& GetAt(INT_PTR index) const { return at(index); }
    TYPE& GetAt(INT_PTR index) { return ElementAt(index); }
    void SetAt(INT_PTR index, ARG_TYPE element) { ElementAt(index) = element; }
    TYPE& ElementAt(INT_PTR index) { return const_cast<TYPE&>(at(index)); }
    const TYPE& ElementAt(INT_PTR index) const { return at(index); }
    TYPE& operator[](INT_PTR index) { return ElementAt(index); }
    const TYPE& operator[](INT_PTR index) const { return at(index); }
    const TYPE* GetData() const { return items.empty() ? nullptr : items.data(); }
    TYPE* GetData() { return items.empty() ? nullptr : items.data(); }

    void SetAtGrow(INT_PTR index, ARG_TYPE element) {
        check(index >= 0);
        TYPE copy(element); // may lie in this array
        if (index >= GetSize())
            items.resize(size_t(index) + 1);
        items[size_t(index)] = std::move(copy);
    }
    INT_PTR Add(ARG_TYPE element) {
        items.push_back(TYPE(element));
        return GetUpperBound();
    }
    INT_PTR Append(const CArray& other) {
        const INT_PTR first = GetSize();
        const std::vector<TYPE> copy = other.items;
        items.insert(items.end(), copy.begin(), copy.end());
        return first;
    }
    void Copy(const CArray& other) { items = other.items; }
    // Behind the end the gap is filled with empty elements.
    void InsertAt(INT_PTR index, ARG_TYPE element, INT_PTR count = 1) {
        check(index >= 0 && count >= 0);
        const TYPE copy(element);
        if (index > GetSize())
            items.resize(size_t(index));
        items.insert(items.begin() + index, size_t(count), copy);
    }
    void InsertAt(INT_PTR index, CArray* other) {
        check(index >= 0 && other);
        const std::vector<TYPE> copy = other->items;
        if (index > GetSize())
            items.resize(size_t(index));
        items.insert(items.begin() + index, copy.begin(), copy.end());
    }
    void RemoveAt(INT_PTR index, INT_PTR count = 1) {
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
        check(index >= 0 && index < GetSize());
        return items[size_t(index)];
    }

    std::vector<TYPE> items;
};

// A place in a list or map. It stays valid until its own element is removed.
using POSITION = struct __POSITION*;

template <class TYPE, class ARG_TYPE = const TYPE&>
class CList : public CObject {
    struct Node {
        TYPE value;
        typename std::list<Node>::iterator self;
    };

public:
    explicit CList(INT_PTR = 10) {}
    CList(const CList& other) { AddTail(&other); }
    CList& operator=(const CList& other) {
        if (this != &other) {
            RemoveAll();
            AddTail(&other);
        }
        return *this;
    }

    INT_PTR GetCount() const { return INT_PTR(nodes.size()); }
    INT_PTR GetSize() const { return GetCount(); }
    BOOL IsEmpty() const { return nodes.empty(); }
    void RemoveAll() { nodes.clear(); }

    TYPE& GetHead() { return node(GetHeadPosition()).value; }
    const TYPE& GetHead() const { return node(GetHeadPosition()).value; }
    TYPE& GetTail() { return node(GetTailPosition()).value; }
    const TYPE& GetTail() const { return node(GetTailPosition()).value; }
    POSITION GetHeadPosition() const { return nodes.empty() ? nullptr : position(nodes.front()); }
    POSITION GetTailPosition() const { return nodes.empty() ? nullptr : position(nodes.back()); }

    TYPE& GetNext(POSITION& place) { return const_cast<TYPE&>(std::as_const(*this).GetNext(place)); }
    const TYPE& GetNext(POSITION& place) const {
        Node& here = node(place);
        const auto next = std::next(here.self);
        place = next == nodes.end() ? nullptr : position(*next);
        return here.value;
    }
    TYPE& GetPrev(POSITION& place) { return const_cast<TYPE&>(std::as_const(*this).GetPrev(place)); }
    const TYPE& GetPrev(POSITION& place) const {
        Node& here = node(place);
        place = &here == &nodes.front() ? nullptr : position(*std::prev(here.self));
        return here.value;
    }
    TYPE& GetAt(POSITION place) { return node(place).value; }
    const TYPE& GetAt(POSITION place) const { return node(place).value; }
    void SetAt(POSITION place, ARG_TYPE value) { node(place).value = value; }

    POSITION AddHead(ARG_TYPE value) { return insert(nodes.begin(), value); }
    POSITION AddTail(ARG_TYPE value) { return insert(nodes.end(), value); }
    void AddTail(const CList* other) {
        size_t left = other->nodes.size(); // `other` may be this list
        for (auto from = other->nodes.begin(); left--; ++from)
            insert(nodes.end(), from->value);
    }
    POSITION InsertBefore(POSITION place, ARG_TYPE value) {
        return place ? insert(node(place).self, value) : AddHead(value);
    }
    POSITION InsertAfter(POSITION place, ARG_TYPE value) {
        return place ? insert(std::next(node(place).self), value) : AddTail(value);
    }
    TYPE RemoveHead() { return take(GetHeadPosition()); }
    TYPE RemoveTail() { return take(GetTailPosition()); }
    void RemoveAt(POSITION place) { nodes.erase(node(place).self); }

    POSITION Find(ARG_TYPE value, POSITION after = nullptr) const {
        for (auto at = after ? std::next(node(after).self) : const_cast<CList*>(this)->nodes.begin();
             at != nodes.end(); ++at)
            if (at->value == value)
                return position(*at);
        return nullptr;
    }
    POSITION FindIndex(INT_PTR index) const {
        return index < 0 || index >= GetCount() ? nullptr : position(*std::next(nodes.begin(), index));
    }

private:
    static POSITION position(const Node& node) {
        return reinterpret_cast<POSITION>(const_cast<Node*>(&node));
    }
    static Node& node(POSITION place) {
        if (!place)
            AfxThrowInvalidArgException();
        return *reinterpret_cast<Node*>(place);
    }
    POSITION insert(typename std::list<Node>::iterator before, ARG_TYPE value) {
        const auto added = nodes.insert(before, Node{TYPE(value), {}});
        added->self = added;
        return position(*added);
    }
    TYPE take(POSITION place) {
        TYPE value = std::move(node(place).value);
        RemoveAt(place);
        return value;
    }

    std::list<Node> nodes;
};

// Kept in the order of the keys.
template <class KEY, class ARG_KEY, class VALUE, class ARG_VALUE>
class CMap : public CObject {
    using Entry = std::pair<const KEY, VALUE>;

public:
    explicit CMap(INT_PTR = 10) {}

    INT_PTR GetCount() const { return INT_PTR(entries.size()); }
    INT_PTR GetSize() const { return GetCount(); }
    BOOL IsEmpty() const { return entries.empty(); }
    void InitHashTable(UINT, BOOL = TRUE) {}

    BOOL Lookup(ARG_KEY key, VALUE& value) const {
        const auto found = entries.find(key);
        if (found == entries.end())
            return FALSE;
        value = found->second;
        return TRUE;
    }
    VALUE& operator[](ARG_KEY key) { return entries[key]; }
    void SetAt(ARG_KEY key, ARG_VALUE value) { entries[key] = value; }
    BOOL RemoveKey(ARG_KEY key) { return entries.erase(key) != 0; }
    void RemoveAll() { entries.clear(); }

    POSITION GetStartPosition() const { return position(entries.begin()); }
    void GetNextAssoc(POSITION& place, KEY& key, VALUE& value) const {
        if (!place)
            AfxThrowInvalidArgException();
        const Entry& entry = *reinterpret_cast<const Entry*>(place);
        place = position(entries.upper_bound(entry.first));
        key = entry.first;
        value = entry.second;
    }

private:
    POSITION position(typename std::map<KEY, VALUE>::const_iterator at) const {
        return at == entries.end() ? nullptr : reinterpret_cast<POSITION>(const_cast<Entry*>(&*at));
    }

    std::map<KEY, VALUE> entries;
};

class CByteArray : public CArray<BYTE, BYTE> {};
class CWordArray : public CArray<WORD, WORD> {};
class CDWordArray : public CArray<DWORD, DWORD> {};
class CUIntArray : public CArray<UINT, UINT> {};
class CPtrArray : public CArray<void*, void*> {};
class CObArray : public CArray<CObject*, CObject*> {};
class CStringArray : public CArray<CString, const CString&> {};
class CPtrList : public CList<void*, void*> {
public:
    using CList::CList;
};
class CObList : public CList<CObject*, CObject*> {
public:
    using CList::CList;
};
class CStringList : public CList<CString, const CString&> {
public:
    using CList::CList;
};

// The first argument names the untyped container that these would stand on elsewhere.
template <class BASE_CLASS, class TYPE>
class CTypedPtrArray : public CArray<TYPE, TYPE> {};
template <class BASE_CLASS, class TYPE>
class CTypedPtrList : public CList<TYPE, TYPE> {
public:
    using CList<TYPE, TYPE>::CList;
};
template <class BASE_CLASS, class KEY, class VALUE>
class CTypedPtrMap : public CMap<KEY, KEY, VALUE, VALUE> {
public:
    using CMap<KEY, KEY, VALUE, VALUE>::CMap;
};
