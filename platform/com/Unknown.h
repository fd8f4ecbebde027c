// Objects: identifiers, reference counting, asking for interfaces, and creating objects by class.
//
// One line beside each type gives it an identifier, which __uuidof(Type) reads:
//     INTERFACE_ID(IPainter, "6b0f1f0e-…")   struct IPainter : IUnknown { … };     also IID_IPainter
//     EVENTS_ID(_IPainterEvents, "…")        struct _IPainterEvents : IDispatch {}; also DIID__IPainterEvents
//     CLASS_ID(Painter, "…")                                                       also CLSID_Painter
//     TYPE_ID(PAINTMODE, "…")                after an enumeration or record
#pragma once

#include "platform/core/Types.h"

#include <atomic>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

struct GUID {
    DWORD Data1;
    WORD Data2;
    WORD Data3;
    BYTE Data4[8];
    constexpr bool operator==(const GUID&) const = default;
};
using IID = GUID;
using CLSID = GUID;
using REFGUID = const GUID&;
using REFIID = const IID&;
using REFCLSID = const CLSID&;
inline constexpr GUID GUID_NULL{};
inline constexpr IID IID_NULL{};
inline constexpr CLSID CLSID_NULL{};

namespace platform {

template <class T>
struct Tag {};

// Reads "00000000-0000-0000-c000-000000000046"; a wrong text doesn't compile.
consteval GUID guidFromText(const char* text) {
    uint8_t bytes[16] = {};
    int digits = 0;
    for (int i = 0; i < 36; i++) {
        const char c = text[i];
        if (i == 8 || i == 13 || i == 18 || i == 23) {
            if (c != '-')
                throw "a dash is missing";
            continue;
        }
        const int value = c >= '0' && c <= '9'   ? c - '0'
                          : c >= 'a' && c <= 'f' ? c - 'a' + 10
                          : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                                 : throw "not a hexadecimal digit";
        bytes[digits / 2] = uint8_t(bytes[digits / 2] << 4 | value);
        digits++;
    }
    if (text[36] != 0)
        throw "the text is too long";
    GUID guid{DWORD(bytes[0]) << 24 | DWORD(bytes[1]) << 16 | DWORD(bytes[2]) << 8 | bytes[3],
              WORD(bytes[4] << 8 | bytes[5]),
              WORD(bytes[6] << 8 | bytes[7]),
              {}};
    for (int i = 0; i < 8; i++)
        guid.Data4[i] = bytes[8 + i];
    return guid;
}

} // namespace platform

#define NAMED_ID(Constant, Type, text)                                                                       \
    inline constexpr GUID Constant = platform::guidFromText(text);                                           \
    [[maybe_unused]] constexpr const GUID& guidOf(platform::Tag<Type>) { return Constant; }
#define INTERFACE_ID(Type, text)                                                                             \
    struct Type;                                                                                             \
    NAMED_ID(IID_##Type, Type, text)
#define EVENTS_ID(Type, text)                                                                                \
    struct Type;                                                                                             \
    NAMED_ID(DIID_##Type, Type, text)
#define CLASS_ID(Type, text)                                                                                 \
    struct Type;                                                                                             \
    NAMED_ID(CLSID_##Type, Type, text)
#define TYPE_ID(Type, text) NAMED_ID(TYPEID_##Type, Type, text)

#define __uuidof(Type) guidOf(platform::Tag<Type>{})

INTERFACE_ID(IUnknown, "00000000-0000-0000-c000-000000000046")
struct IUnknown {
    virtual HRESULT QueryInterface(REFIID iid, void** object) = 0;
    virtual ULONG AddRef() = 0;
    virtual ULONG Release() = 0;

    template <class Q>
    HRESULT QueryInterface(Q** object) {
        return QueryInterface(__uuidof(Q), reinterpret_cast<void**>(object));
    }

protected:
    ~IUnknown() = default; // an object is destroyed by its last Release
};
using LPUNKNOWN = IUnknown*;

INTERFACE_ID(IClassFactory, "00000001-0000-0000-c000-000000000046")
struct IClassFactory : IUnknown {
    virtual HRESULT CreateInstance(IUnknown* outer, REFIID iid, void** object) = 0;
    virtual HRESULT LockServer(BOOL lock) = 0;
};

inline constexpr HRESULT CLASS_E_NOAGGREGATION = HRESULT(0x80040110);
inline constexpr HRESULT CLASS_E_CLASSNOTAVAILABLE = HRESULT(0x80040111);
inline constexpr HRESULT REGDB_E_CLASSNOTREG = HRESULT(0x80040154);
inline constexpr HRESULT CO_E_CLASSSTRING = HRESULT(0x800401F3);
inline constexpr HRESULT CO_E_DLLNOTFOUND = HRESULT(0x800401F8);
inline constexpr HRESULT CO_E_ERRORINDLL = HRESULT(0x800401F9);

inline constexpr DWORD CLSCTX_INPROC_SERVER = 1;
inline constexpr DWORD CLSCTX_ALL = 23;

// A class is found through the registry (CLSID, InprocServer32), its library through the module table, and
// its factory through the library's DllGetClassObject. The library stays loaded until CoFreeUnusedLibraries
// finds that its DllCanUnloadNow agrees.
HRESULT CoGetClassObject(REFCLSID clsid, DWORD context, void* server, REFIID iid, void** object);
HRESULT CoCreateInstance(REFCLSID clsid, IUnknown* outer, DWORD context, REFIID iid, void** object);
void CoFreeUnusedLibraries();

HRESULT CoCreateGuid(GUID* guid);
// "{00000000-0000-0000-C000-000000000046}". StringFromGUID2 returns the units written with the final zero, 0
// when there is no room.
int StringFromGUID2(REFGUID guid, LPWSTR text, int size);
HRESULT CLSIDFromString(LPCWSTR text, CLSID* clsid); // also takes a ProgID
HRESULT CLSIDFromProgID(LPCWSTR name, CLSID* clsid);

void* CoTaskMemAlloc(size_t size);
void CoTaskMemFree(void* memory);

// Holds one reference. `&pointer` is for output parameters; it releases the old reference.
template <class T>
class CComPtr {
public:
    T* p = nullptr;

    CComPtr() = default;
    CComPtr(std::nullptr_t) {}
    CComPtr(T* object) : p(object) {
        if (p)
            p->AddRef();
    }
    CComPtr(const CComPtr& other) : CComPtr(other.p) {}
    CComPtr(CComPtr&& other) noexcept : p(std::exchange(other.p, nullptr)) {}
    ~CComPtr() { Release(); }

    CComPtr& operator=(T* object) {
        if (object)
            object->AddRef();
        Attach(object);
        return *this;
    }
    CComPtr& operator=(const CComPtr& other) { return *this = other.p; }
    CComPtr& operator=(CComPtr&& other) noexcept {
        if (std::addressof(other) != this)
            Attach(other.Detach());
        return *this;
    }

    operator T*() const { return p; }
    T* operator->() const { return p; }
    T& operator*() const { return *p; }
    T** operator&() {
        Release();
        return &p;
    }
    bool operator!() const { return !p; }

    // The pointer is cleared before the reference is released, since the object's destructor may re-enter
    // here.
    void Release() {
        if (T* former = std::exchange(p, nullptr))
            former->Release();
    }
    void Attach(T* object) {
        if (T* former = std::exchange(p, object))
            former->Release();
    }
    T* Detach() { return std::exchange(p, nullptr); }
    HRESULT CopyTo(T** target) const {
        if (!target)
            return E_POINTER;
        if (p)
            p->AddRef();
        *target = p;
        return S_OK;
    }
    template <class Q>
    HRESULT QueryInterface(Q** object) const {
        if (!p)
            return E_POINTER;
        return p->QueryInterface(__uuidof(Q), reinterpret_cast<void**>(object));
    }
    HRESULT CoCreateInstance(REFCLSID clsid, IUnknown* outer = nullptr, DWORD context = CLSCTX_ALL) {
        return ::CoCreateInstance(clsid, outer, context, __uuidof(T), reinterpret_cast<void**>(operator&()));
    }
    // The same object may return different pointers for its interfaces; only IUnknown is its identity.
    bool IsEqualObject(IUnknown* other) const {
        if (!p || !other)
            return !p && !other;
        CComPtr<IUnknown> one, two;
        p->QueryInterface(IID_IUnknown, reinterpret_cast<void**>(&one));
        other->QueryInterface(IID_IUnknown, reinterpret_cast<void**>(&two));
        return one.p == two.p;
    }
};

// Queries whatever it is given for the interface; empty when that fails.
template <class T, const IID* iid = &__uuidof(T)>
class CComQIPtr : public CComPtr<T> {
public:
    CComQIPtr() = default;
    template <class Other>
    CComQIPtr(Other* object) {
        assign(object);
    }
    template <class Other>
    CComQIPtr(const CComPtr<Other>& other) {
        assign(other.p);
    }
    CComQIPtr(const CComQIPtr& other) = default;
    CComQIPtr(CComQIPtr&& other) noexcept = default;

    template <class Other>
    CComQIPtr& operator=(Other* object) {
        assign(object);
        return *this;
    }
    template <class Other>
    CComQIPtr& operator=(const CComPtr<Other>& other) {
        return *this = other.p;
    }
    CComQIPtr& operator=(const CComQIPtr& other) = default;
    CComQIPtr& operator=(CComQIPtr&& other) noexcept = default;

private:
    template <class Other>
    void assign(Other* object) {
        if constexpr (std::is_same_v<Other, T>) {
            CComPtr<T>::operator=(object);
        } else {
            T* found = nullptr;
            if (object && FAILED(object->QueryInterface(*iid, reinterpret_cast<void**>(&found))))
                found = nullptr;
            this->Attach(found);
        }
    }
};

namespace platform {

// Wraps the body of a COM method that might throw: exceptions become an HRESULT.
template <class Body>
HRESULT answer(Body&& body) {
    try {
        return body();
    } catch (const std::bad_alloc&) {
        return E_OUTOFMEMORY;
    } catch (...) {
        return E_UNEXPECTED;
    }
}

// Reference counting and QueryInterface for objects that don't use the class library. Implements the listed
// interfaces; `find` adds others, such as their bases or the identifier of an event interface. Create it with
// `make` only.
template <class First, class... Others>
class Object : public First, public Others... {
public:
    HRESULT QueryInterface(REFIID iid, void** object) override {
        if (!object)
            return E_POINTER;
        *object = nullptr;
        if (iid == IID_IUnknown || iid == __uuidof(First))
            *object = static_cast<First*>(this);
        else if (!((iid == __uuidof(Others) && (*object = static_cast<Others*>(this))) || ...))
            *object = find(iid);
        if (!*object)
            return E_NOINTERFACE;
        AddRef();
        return S_OK;
    }
    template <class Q>
    HRESULT QueryInterface(Q** object) {
        return QueryInterface(__uuidof(Q), reinterpret_cast<void**>(object));
    }
    ULONG AddRef() override { return ++references; }
    ULONG Release() override {
        const ULONG left = --references;
        if (left == 0) {
            references = 1; // a reference taken and dropped in the destructor must not destroy it again
            delete this;
        }
        return left;
    }
    IUnknown* identity() { return static_cast<First*>(this); }

protected:
    virtual ~Object() = default;
    virtual void* find(REFIID) { return nullptr; }

private:
    std::atomic<ULONG> references = 0;
};

template <class T, class... Arguments>
CComPtr<T> make(Arguments&&... arguments) {
    return CComPtr<T>(new T(std::forward<Arguments>(arguments)...));
}

} // namespace platform
