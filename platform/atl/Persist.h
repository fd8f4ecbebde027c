// Saving and loading an object by its property map: a version word, then each row in order, little-endian and
// without names. Rows are members of the object itself (raw bytes) or properties of its automation interface
// (typed values); page rows store nothing.
#pragma once

#include "platform/com/Ole.h"
#include "platform/com/Streams.h"
#include "platform/com/Values.h"

// The pointers decide the kind of a row: with `data` it is a member, otherwise with `piidDispatch`
// a property, and with neither a page.
struct ATL_PROPMAP_ENTRY {
    LPCOLESTR szDesc; // null ends the map
    // Has a meaning only together with `piidDispatch`; the macros for members and pages put 0
    // here.
    DISPID dispid;
    // CLSID_NULL says that there is no page. The pointer itself may be null only in the closing
    // row, since propertyPages follows it without a test.
    const CLSID* pclsidPropPage;
    const IID* piidDispatch;
    void* (*data)(void* object); // where the member lies; null for properties and pages
    // The member's bytes are stored as they are, so one that holds a pointer would save an address
    // that means nothing at the next load.
    DWORD dwSizeData;
    // The type to which saving converts a property. Loading doesn't look at it, because a stored
    // value brings its own type.
    VARTYPE vt;
};

// Heads each saved stream. A stream with 0x0700 still loads, one with 0x0900 is refused; raising
// the number therefore makes new streams unreadable to libraries built with the lower one.
inline constexpr DWORD _ATL_VER = 0x0800;

// Opens a function that END_PROP_MAP closes, and leaves the access at public. The rows are static
// and shared by the objects of the class, which is why `data` is handed the object.
#define BEGIN_PROP_MAP(Class)                                                                                \
public:                                                                                                      \
    using _PropMapClass = Class;                                                                             \
    static const ATL_PROPMAP_ENTRY* GetPropertyMap() {                                                       \
        static const ATL_PROPMAP_ENTRY rows[] = {
// The name must be a literal, since it is joined to u"". The lambda captures nothing and so
// converts to a plain function pointer. Its cast from void* is valid only if the pointer was one
// to the map's class before it became void*.
#define PROP_DATA_ENTRY(name, member, type)                                                                  \
    {u"" name,                                                                                               \
     0,                                                                                                      \
     &CLSID_NULL,                                                                                            \
     nullptr,                                                                                                \
     [](void* object) -> void* { return &static_cast<_PropMapClass*>(object)->member; },                     \
     DWORD(sizeof(std::declval<_PropMapClass&>().member)),                                                   \
     type},
#define PROP_ENTRY_TYPE(name, dispid, page, type)        PROP_ENTRY_TYPE_EX(name, dispid, page, IID_IDispatch, type)
// Takes the addresses of `page` and `id`, so both must be named objects that live as long as the
// static rows.
#define PROP_ENTRY_TYPE_EX(name, dispid, page, id, type) {u"" name, dispid, &page, &id, nullptr, 0, type},
#define PROP_ENTRY(name, dispid, page)                   PROP_ENTRY_TYPE(name, dispid, page, VT_EMPTY)
// The description must not be null here, as that would end the map at this row.
#define PROP_PAGE(page)                                  {u"", 0, &page, nullptr, nullptr, 0, VT_EMPTY},
// The loops over a map have no count and stop at this null description; without it they would run
// past the array.
#define END_PROP_MAP()                                                                                       \
    { nullptr, 0, nullptr, nullptr, nullptr, 0, VT_EMPTY }                                                   \
    }                                                                                                        \
    ;                                                                                                        \
    return rows;                                                                                             \
    }

// `object` is the class that holds the map. Reading refuses a newer version and stops at the first read that
// fails; a stream that simply ends leaves the members that it doesn't reach as they are.
HRESULT AtlIPersistStreamInit_Load(IStream* stream, const ATL_PROPMAP_ENTRY* map, void* object,
                                   IUnknown* unknown);
HRESULT AtlIPersistStreamInit_Save(IStream* stream, BOOL clearDirty, const ATL_PROPMAP_ENTRY* map,
                                   void* object, IUnknown* unknown);

namespace platform {
// On success the caller owns the array in `pages` and frees it with CoTaskMemFree.
HRESULT propertyPages(const ATL_PROPMAP_ENTRY* map, CAUUID* pages);
HRESULT pageOfProperty(const ATL_PROPMAP_ENTRY* map, DISPID property, CLSID* page);
HRESULT openContents(IStorage* storage, bool create, IStream** stream);
} // namespace platform

// The class may override IPersistStreamInit_Load and IPersistStreamInit_Save; storages use them too.
template <class T>
class IPersistStreamInitImpl : public IPersistStreamInit {
public:
    HRESULT GetClassID(CLSID* clsid) override {
        if (!clsid)
            return E_POINTER;
        *clsid = T::GetObjectCLSID();
        return S_OK;
    }
    // The flag is a member of T, so IPersistStorageImpl answers from the same one.
    HRESULT IsDirty() override { return self()->m_bRequiresSave ? S_OK : S_FALSE; }
    HRESULT Load(IStream* stream) override {
        // Called through T, so a function of the same name in T hides the one below although
        // neither is virtual.
        return platform::answer([&] { return self()->IPersistStreamInit_Load(stream, T::GetPropertyMap()); });
    }
    HRESULT Save(IStream* stream, BOOL clearDirty) override {
        return platform::answer(
            [&] { return self()->IPersistStreamInit_Save(stream, clearDirty, T::GetPropertyMap()); });
    }
    HRESULT GetSizeMax(ULARGE_INTEGER* size) override {
        if (!size)
            return E_POINTER;
        // Costs a complete save into a temporary stream. FALSE keeps the dirty flag as it is. A
        // map with a single four-byte member gives 4 for the version plus 4, so 8.
        return platform::answer([&] { // exactly what would be saved now
            const CComPtr<IStream> trial = platform::makeStream();
            const HRESULT done = self()->IPersistStreamInit_Save(trial, FALSE, T::GetPropertyMap());
            size->QuadPart = platform::contents(trial).size();
            return done;
        });
    }
    HRESULT InitNew() override {
        // A new object counts as unsaved until a load succeeds or a save is asked to clear the
        // flag.
        self()->m_bRequiresSave = true;
        return S_OK;
    }

    HRESULT IPersistStreamInit_Load(IStream* stream, const ATL_PROPMAP_ENTRY* map) {
        const HRESULT done = AtlIPersistStreamInit_Load(stream, map, self(), self()->GetUnknown());
        // After a failed load the flag stays as it was, even if some rows have already changed the
        // object.
        if (SUCCEEDED(done))
            self()->m_bRequiresSave = false;
        return done;
    }
    HRESULT IPersistStreamInit_Save(IStream* stream, BOOL clearDirty, const ATL_PROPMAP_ENTRY* map) {
        const HRESULT done =
            AtlIPersistStreamInit_Save(stream, clearDirty, map, self(), self()->GetUnknown());
        // AtlIPersistStreamInit_Save sees the object only as void*, so the flag is cleared here,
        // and only when the caller asked for it.
        if (SUCCEEDED(done) && clearDirty)
            self()->m_bRequiresSave = false;
        return done;
    }

private:
    T* self() { return static_cast<T*>(this); }
};

// Keeps the same bytes in the storage's stream "Contents".
template <class T>
class IPersistStorageImpl : public IPersistStorage {
public:
    HRESULT GetClassID(CLSID* clsid) override {
        if (!clsid)
            return E_POINTER;
        *clsid = T::GetObjectCLSID();
        return S_OK;
    }
    HRESULT IsDirty() override { return static_cast<T*>(this)->m_bRequiresSave ? S_OK : S_FALSE; }
    // The storage isn't kept; Load and Save are each handed the one to use.
    HRESULT InitNew(IStorage*) override { return streamInterface()->InitNew(); }
    HRESULT Load(IStorage* storage) override {
        CComPtr<IStream> stream;
        const HRESULT opened = platform::openContents(storage, false, &stream);
        return FAILED(opened) ? opened : streamInterface()->Load(stream);
    }
    HRESULT Save(IStorage* storage, BOOL sameAsLoad) override {
        CComPtr<IStream> stream;
        const HRESULT opened = platform::openContents(storage, true, &stream);
        // Saving a copy into another storage comes with `sameAsLoad` false, so the object stays
        // dirty with regard to its own storage.
        return FAILED(opened) ? opened : streamInterface()->Save(stream, sameAsLoad);
    }

private:
    // Goes through the interface's virtual functions, so T must also derive from
    // IPersistStreamInit, and its overrides apply to storages as well.
    IPersistStreamInit* streamInterface() { return static_cast<T*>(this); }
};

// Every page that the map names, once, in order.
template <class T>
class ISpecifyPropertyPagesImpl : public ISpecifyPropertyPages {
public:
    HRESULT GetPages(CAUUID* pages) override { return platform::propertyPages(T::GetPropertyMap(), pages); }
};

template <class T>
class IPerPropertyBrowsingImpl : public IPerPropertyBrowsing {
public:
    HRESULT MapPropertyToPage(DISPID property, CLSID* page) override {
        // A listed property without a page gives S_OK and CLSID_NULL; one that isn't in the map
        // gives E_INVALIDARG.
        return platform::pageOfProperty(T::GetPropertyMap(), property, page);
    }
};
