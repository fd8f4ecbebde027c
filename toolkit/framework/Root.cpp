/*
 * Builds the root object, which hands out counted references to one event manager, one property
 * store and one factory, all made together with it. A lookup in the store tries its own entries
 * first and then, unless the name is hidden, passes to the parent, which does the same. The typed
 * getters and SetLong go through that lookup and so reach inherited entries, while adding,
 * putting, removing and clearing touch this store alone. Terminate drops the handlers and the
 * entries, after which the objects they held can let go of the root.
 */
#include "toolkit/framework/Root.h"

#include "platform/core/Text.h"
#include "toolkit/framework/EventManager.h"
#include "toolkit/framework/Factory.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/support/Calls.h"

#include <map>
#include <mutex>
#include <set>

namespace HM {
namespace {

// Read from any thread.
class PropertyStore : public platform::Object<IPropertyStore> {
public:
    // An own entry wins even when its name is hidden, because hiding only blocks the way to the
    // parent. A name that no store in the chain has ends in E_FAIL.
    HRESULT GetItem(const char* name, IDSVar** value) override {
        CComPtr<IPropertyStore> from;
        {
            std::lock_guard guard(lock);
            const auto found = entries.find(name);
            if (found != entries.end())
                return found->second.CopyTo(value);
            if (!hidden.count(name))
                from = parent;
        }
        // The parent is asked after the lock is released, so this store's lock is not held while
        // another store's is taken. The counted copy keeps the parent alive if SetParent replaces
        // it meanwhile.
        return from ? from->GetItem(name, value) : E_FAIL;
    }
    HRESULT GetLong(const char* name, LONG* value) override {
        return with(name, [&](IDSVar& entry) { return entry.GetLong(value); });
    }
    HRESULT GetString(const char* name, const WCHAR** text) override {
        return with(name, [&](IDSVar& entry) { return entry.GetWide(text); });
    }
    HRESULT GetObject(const char* name, IUnknown** object) override {
        TOOLKIT_CALL("HM::IPropertyStore::GetObject");
        return with(name, [&](IDSVar& entry) { return entry.GetObject(object); });
    }
    // The test and the insertion share one lock, so of two threads adding the same name just one
    // gets S_OK. An inherited entry doesn't count as existing: the new one shadows it.
    HRESULT AddLong(const char* name, LONG value) override {
        std::lock_guard guard(lock);
        return entries.emplace(name, makeValue(value)).second ? S_OK : E_FAIL;
    }
    // Changes the value object that the lookup finds. If that belongs to a parent, every store
    // inheriting the name sees the new number.
    HRESULT SetLong(const char* name, LONG value) override {
        return with(name, [&](IDSVar& entry) { return entry.SetAsLong(value); });
    }
    HRESULT PutString(const char* name, const WCHAR* text) override {
        return put(name, makeValue(std::u16string(text ? text : u"")));
    }
    HRESULT PutObject(const char* name, IUnknown* object) override {
        if (object)
            return put(name, makeValue(CComPtr<IUnknown>(object)));
        std::lock_guard guard(lock);
        // The node leaves the map before its value is destroyed, so a destructor that looks
        // something up here meets a consistent map.
        return entries.extract(name) ? S_OK : E_FAIL;
    }
    HRESULT SetParent(IPropertyStore* store) override {
        // Declared before the guard and therefore destroyed after it: the former parent is
        // released once the lock is free.
        CComPtr<IPropertyStore> next = store;
        std::lock_guard guard(lock);
        std::swap(parent, next);
        return S_OK;
    }
    HRESULT Hide(const char* name) override {
        std::lock_guard guard(lock);
        hidden.insert(name);
        return S_OK;
    }

    void clear() {
        // Outlives the guard, so the old values are destroyed without the lock, when the store is
        // already empty. Parent and hidden names stay.
        std::map<std::string, CComPtr<IDSVar>> former;
        std::lock_guard guard(lock);
        former.swap(entries);
    }

private:
    template <class Use>
    HRESULT with(const char* name, Use use) {
        // This reference keeps the value alive while it is used without the lock, even if another
        // thread replaces the entry.
        CComPtr<IDSVar> entry;
        const HRESULT result = GetItem(name, &entry);
        return FAILED(result) ? result : use(*entry);
    }
    // Puts a new value object in place instead of changing the old one, so whoever still holds the
    // old one keeps its former content.
    HRESULT put(const char* name, CComPtr<IDSVar> value) {
        std::lock_guard guard(lock);
        std::swap(entries[name], value);
        return S_OK;
    }

    std::recursive_mutex lock; // an entry's old value may be destroyed inside, and look something up
    std::map<std::string, CComPtr<IDSVar>> entries;
    std::set<std::string> hidden;
    CComPtr<IPropertyStore> parent;
};

class Root : public platform::Object<IHollowmere> {
public:
    HRESULT GetEventManager(IUnknown** object) override {
        return CComPtr<IUnknown>(manager.p).CopyTo(object);
    }
    HRESULT GetPropertyStore(IPropertyStore** object) override {
        return CComPtr<IPropertyStore>(properties.p).CopyTo(object);
    }
    HRESULT GetDLMManager(IDLMManager** object) override { return factory.CopyTo(object); }
    HRESULT Initialize(LONG) override { return S_OK; }
    // Handlers and properties hold objects that hold the root: only this breaks the cycle.
    HRESULT Terminate() override {
        // Releasing the handlers or entries may drop the last outside reference to the root; this
        // one keeps the members valid until the return.
        const CComPtr<IHollowmere> kept = this;
        releaseHandlers(*manager);
        properties->clear();
        return S_OK;
    }

private:
    const CComPtr<IEventManager> manager = makeEventManager();
    // Held by its class and not its interface, since Terminate needs clear(), which IPropertyStore
    // doesn't have.
    const CComPtr<PropertyStore> properties = new PropertyStore;
    const CComPtr<IDLMManager> factory = makeFactory();
};

} // namespace

CComPtr<IHollowmere> makeRoot() { return new Root; }

} // namespace HM
