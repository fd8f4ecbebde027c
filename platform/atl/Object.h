// COM objects made of templates: counting, interface maps, creation and class factories.
//
//     class CPainter : public CComObjectRootEx<CComSingleThreadModel>,
//                      public CComCoClass<CPainter, &CLSID_Painter>, public IPainter {
//         BEGIN_COM_MAP(CPainter)
//             COM_INTERFACE_ENTRY(IPainter) // the first one is also the object's identity
//         END_COM_MAP()
//     };
//     CComObject<CPainter>* painter;  CComObject<CPainter>::CreateInstance(&painter);  painter->AddRef();
#pragma once

#include "platform/atl/Module.h"
#include "platform/com/Unknown.h"
#include "platform/core/Thread.h"

#include <new>

// ---- threading models -------------------------------------------------------------------------------------

class CComAutoCriticalSection { // recursive
public:
    CComAutoCriticalSection() { InitializeCriticalSection(&section); }
    ~CComAutoCriticalSection() { DeleteCriticalSection(&section); }
    CComAutoCriticalSection(const CComAutoCriticalSection&) = delete;
    CComAutoCriticalSection& operator=(const CComAutoCriticalSection&) = delete;
    HRESULT Lock() {
        EnterCriticalSection(&section);
        return S_OK;
    }
    HRESULT Unlock() {
        LeaveCriticalSection(&section);
        return S_OK;
    }

private:
    CRITICAL_SECTION section;
};
using CComCriticalSection = CComAutoCriticalSection;

class CComFakeCriticalSection {}; // an object of one thread has nothing to lock

class CComSingleThreadModel {
public:
    static ULONG Increment(LONG* value) { return ULONG(++*value); }
    static ULONG Decrement(LONG* value) { return ULONG(--*value); }
    using AutoCriticalSection = CComFakeCriticalSection;
};

class CComMultiThreadModel {
public:
    static ULONG Increment(LONG* value) { return ULONG(InterlockedIncrement(value)); }
    static ULONG Decrement(LONG* value) { return ULONG(InterlockedDecrement(value)); }
    using AutoCriticalSection = CComAutoCriticalSection;
};
using CComObjectThreadModel = CComSingleThreadModel;
using CComGlobalsThreadModel = CComMultiThreadModel;

// Holds a lock for its lifetime.
template <class Lock>
class CComCritSecLock {
public:
    explicit CComCritSecLock(Lock& lock) : lock(lock) { lock.Lock(); }
    ~CComCritSecLock() { lock.Unlock(); }
    CComCritSecLock(const CComCritSecLock&) = delete;
    CComCritSecLock& operator=(const CComCritSecLock&) = delete;

private:
    Lock& lock;
};

// ---- interface maps ---------------------------------------------------------------------------------------

namespace platform {

struct InterfaceRow {
    const IID* id;
    IUnknown* (*find)(void* object); // `object` is the class that holds the map
};
HRESULT findInterface(void* object, const InterfaceRow* rows, REFIID id, void** result);

} // namespace platform

#define BEGIN_COM_MAP(Class)                                                                                 \
public:                                                                                                      \
    using _ComMapClass = Class;                                                                              \
    static const platform::InterfaceRow* _GetEntries() {                                                     \
        static const platform::InterfaceRow rows[] = {
// QueryInterface tries the rows in order.
#define COM_INTERFACE_ENTRY(Interface) COM_INTERFACE_ENTRY_IID(__uuidof(Interface), Interface)
#define COM_INTERFACE_ENTRY_IID(id, Interface)                                                               \
    {&id,                                                                                                    \
     [](void* object) -> IUnknown* { return static_cast<Interface*>(static_cast<_ComMapClass*>(object)); }},
// For an interface that several bases have: names the base to use.
#define COM_INTERFACE_ENTRY2(Interface, Branch)                                                              \
    COM_INTERFACE_ENTRY2_IID(__uuidof(Interface), Interface, Branch)
#define COM_INTERFACE_ENTRY2_IID(id, Interface, Branch)                                                      \
    {&id, [](void* object) -> IUnknown* {                                                                    \
         return static_cast<Interface*>(static_cast<Branch*>(static_cast<_ComMapClass*>(object)));           \
     }},
#define END_COM_MAP()                                                                                        \
    { nullptr, nullptr }                                                                                     \
    }                                                                                                        \
    ;                                                                                                        \
    return rows;                                                                                             \
    }                                                                                                        \
    IUnknown* GetUnknown() { return _GetEntries()->find(this); }                                             \
    HRESULT _InternalQueryInterface(REFIID id, void** object) {                                              \
        return platform::findInterface(this, _GetEntries(), id, object);                                     \
    }                                                                                                        \
    HRESULT QueryInterface(REFIID id, void** object) override = 0;                                           \
    ULONG AddRef() override = 0;                                                                             \
    ULONG Release() override = 0;                                                                            \
    template <class Q>                                                                                       \
    HRESULT QueryInterface(Q** object) {                                                                     \
        return QueryInterface(__uuidof(Q), reinterpret_cast<void**>(object));                                \
    }

// ---- the root of every object -----------------------------------------------------------------------------

template <class ThreadModel>
class CComObjectRootEx {
public:
    using _ThreadModel = ThreadModel;
    using ObjectLock = CComCritSecLock<CComObjectRootEx>;

    // FinalConstruct may fail; FinalRelease and the destructor then run at once. It may hand out references
    // to the object as long as they are gone when it returns.
    HRESULT FinalConstruct() { return S_OK; }
    void FinalRelease() {}

    void Lock() { m_critsec.Lock(); }
    void Unlock() { m_critsec.Unlock(); }

    ULONG InternalAddRef() { return ThreadModel::Increment(&m_dwRef); }
    ULONG InternalRelease() { return ThreadModel::Decrement(&m_dwRef); }
    // False while it is being destroyed, when a new reference would not keep it alive.
    bool IsAlive() const { return m_dwRef > 0; }

    static void ObjectMain(bool) {} // at the module's start and end

    LONG m_dwRef = 0;
    typename ThreadModel::AutoCriticalSection m_critsec; // recursive, or none in the single-threaded model
};
using CComObjectRoot = CComObjectRootEx<CComObjectThreadModel>;

// ---- the object itself ------------------------------------------------------------------------------------

// Each shared object has a module of its own, hence also its own copy of the code that counts its objects.
#define ATL_OWN_COPY __attribute__((visibility("hidden")))

// Adds reference counting to a class. The module counts the live objects.
template <class Base>
class ATL_OWN_COPY CComObject : public Base {
public:
    explicit CComObject(void* = nullptr) {
        if (_pAtlModule)
            _pAtlModule->Lock();
    }
    virtual ~CComObject() {
        this->m_dwRef = -0x40000000; // references taken and dropped from here on don't destroy it again
        this->FinalRelease();
        if (_pAtlModule)
            _pAtlModule->Unlock();
    }

    HRESULT QueryInterface(REFIID id, void** object) override {
        return this->_InternalQueryInterface(id, object);
    }
    using Base::QueryInterface;
    ULONG AddRef() override { return this->InternalAddRef(); }
    ULONG Release() override {
        const ULONG left = this->InternalRelease();
        if (left == 0)
            delete this;
        return left;
    }

    // The new object has a reference count of 0.
    static HRESULT CreateInstance(CComObject** result) {
        if (!result)
            return E_POINTER;
        *result = nullptr;
        auto* object = new (std::nothrow) CComObject;
        if (!object)
            return E_OUTOFMEMORY;
        object->InternalAddRef();
        const HRESULT done = object->FinalConstruct();
        object->InternalRelease();
        if (FAILED(done))
            delete object;
        else
            *result = object;
        return done;
    }
};

template <class Object>
class ATL_OWN_COPY CComCreator {
public:
    static HRESULT CreateInstance(void* outer, REFIID id, void** result) {
        if (!result)
            return E_POINTER;
        *result = nullptr;
        if (outer)
            return CLASS_E_NOAGGREGATION;
        return platform::answer([&] {
            Object* object;
            HRESULT done = Object::CreateInstance(&object);
            if (FAILED(done))
                return done;
            object->AddRef();
            done = object->QueryInterface(id, result);
            object->Release();
            return done;
        });
    }
};

// ---- class factories --------------------------------------------------------------------------------------

class CComClassFactory : public IClassFactory, public CComObjectRootEx<CComGlobalsThreadModel> {
public:
    BEGIN_COM_MAP(CComClassFactory)
    COM_INTERFACE_ENTRY(IClassFactory)
    END_COM_MAP()

    HRESULT CreateInstance(IUnknown* outer, REFIID id, void** result) override {
        if (!result)
            return E_POINTER;
        *result = nullptr;
        return outer ? CLASS_E_NOAGGREGATION : create(outer, id, result);
    }
    HRESULT LockServer(BOOL lock) override {
        if (module)
            lock ? module->Lock() : module->Unlock();
        return S_OK;
    }

    using Creator = HRESULT (*)(void* outer, REFIID id, void** result);
    Creator create = nullptr;
    CAtlModule* module = nullptr;
};

// What the object map calls: `creator` is the class's own CreateInstance, see CComClassFactory::create.
template <class Factory>
class ATL_OWN_COPY CComFactoryCreator {
public:
    static HRESULT CreateInstance(void* creator, REFIID id, void** result) {
        if (!result)
            return E_POINTER;
        *result = nullptr;
        CComObject<Factory>* factory;
        const HRESULT made = CComObject<Factory>::CreateInstance(&factory);
        if (FAILED(made))
            return made;
        CComPtr<IClassFactory> hold(factory);
        factory->create = reinterpret_cast<CComClassFactory::Creator>(creator);
        factory->module = _pAtlModule;
        return factory->QueryInterface(id, result);
    }
};

// Makes a class one that clients create by its identifier.
template <class T, const CLSID* pclsid = &CLSID_NULL>
class CComCoClass {
public:
    using _ClassFactoryCreatorClass = CComFactoryCreator<CComClassFactory>;
    using _CreatorClass = CComCreator<CComObject<T>>;

    static const CLSID& GetObjectCLSID() { return *pclsid; }
    template <class Q>
    static HRESULT CreateInstance(Q** result) {
        return T::_CreatorClass::CreateInstance(nullptr, __uuidof(Q), reinterpret_cast<void**>(result));
    }
};

#define DECLARE_REGISTRY_RESOURCEID(script)                                                                  \
    static HRESULT UpdateRegistry(BOOL enter) {                                                              \
        return _pAtlModule ? _pAtlModule->UpdateRegistryFromResource(script, enter, nullptr) : E_UNEXPECTED; \
    }
