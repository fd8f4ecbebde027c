/*
 * Implements the variant value and the containers built on it: vector, map and named parameters. A
 * value holds nothing, a number, a truth value, a text or an object, and guards it with its own
 * lock; the containers have none. Values given to a container by a caller are copied on the way
 * in, but what a getter hands out is the container's own value object, so a change made through it
 * shows in the container.
 */
#include "platform/core/Text.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/support/Outputs.h"

#include <map>
#include <mutex>
#include <optional>
#include <vector>

namespace HM {
namespace {

using toolkit::give;

std::u16string textOf(const WCHAR* text) { return text ? text : u""; }

// May be read and written by several threads.
class Value : public platform::Object<IDSVar> {
public:
    explicit Value(Content content) : content(std::move(content)) {}

    // Doesn't convert texts, which is left to Convert; a truth value is read as 1 or 0.
    HRESULT GetLong(LONG* value) override {
        std::lock_guard guard(lock);
        if (const auto* number = std::get_if<LONG>(&content))
            return give(value, *number);
        const auto* truth = std::get_if<bool>(&content);
        return truth ? give(value, *truth) : E_FAIL;
    }
    // Any number but zero counts as true, so 5 is read as 1.
    HRESULT GetBool(BYTE* value) override {
        std::lock_guard guard(lock);
        if (const auto* truth = std::get_if<bool>(&content))
            return give(value, *truth);
        const auto* number = std::get_if<LONG>(&content);
        return number ? give(value, *number != 0) : E_FAIL;
    }
    // The narrow form is made at the first request and kept, so repeated calls give the same
    // address until the content is set again.
    HRESULT GetString(const char** text) override {
        std::lock_guard guard(lock);
        const auto* wide = std::get_if<std::u16string>(&content);
        if (!wide)
            return E_FAIL;
        if (!narrow) // a reader already holds its address
            narrow = platform::narrow(*wide);
        return give(text, narrow->c_str());
    }
    // The text belongs to the value: the pointer is good until the content is next set or the
    // value is destroyed, so copy it to keep it longer.
    HRESULT GetWide(const WCHAR** text) override {
        std::lock_guard guard(lock);
        const auto* wide = std::get_if<std::u16string>(&content);
        return wide ? give(text, wide->c_str()) : E_FAIL;
    }
    HRESULT GetObject(IUnknown** object) override {
        std::lock_guard guard(lock);
        const auto* held = std::get_if<CComPtr<IUnknown>>(&content);
        // A held null pointer counts as no object and gives E_FAIL.
        return held && *held ? held->CopyTo(object) : E_FAIL;
    }
    HRESULT SetAsLong(LONG value) override { return set(value); }
    HRESULT SetAsBool(BYTE value) override { return set(value != 0); }
    HRESULT SetAsWide(const WCHAR* text) override { return set(textOf(text)); }

    HRESULT Convert(LONG type) override {
        // Works on a copy, because set() takes the lock itself and the mutex isn't recursive. If
        // the conversion fails, the content stays as it was.
        const Content now = get();
        const auto* text = std::get_if<std::u16string>(&now);
        const auto* truth = std::get_if<bool>(&now);
        const auto* held = std::get_if<LONG>(&now);
        const bool empty = std::holds_alternative<std::monostate>(now);
        const bool isNumber = truth || held;
        // Truth values become 1 or 0, and an empty value keeps the 0 from here, so it converts to
        // 0, false or an empty text.
        LONG number = held ? *held : truth && *truth;
        switch (type) {
        case DSV_LONG:
        case DSV_BOOL:
            if (text) {
                const auto read = platform::readInteger(*text);
                // A text that isn't an integer or doesn't fit a LONG is refused: "3000000000" lies
                // above 2147483647 and gives E_FAIL.
                if (!read || *read < INT32_MIN || *read > INT32_MAX)
                    return E_FAIL;
                number = LONG(*read);
            } else if (!isNumber && !empty) {
                return E_FAIL;
            }
            // The text "2" becomes 2 as a number and true as a truth value.
            return type == DSV_LONG ? set(number) : set(number != 0);
        case DSV_TEXT:
            if (!text && !isNumber && !empty)
                return E_FAIL;
            // A text stays as it is; true turns into "1", since truth values pass through the
            // number.
            return text ? S_OK : set(isNumber ? platform::format(u"%d", {number}) : std::u16string());
        case DSV_OBJECT:
            // Nothing can be turned into an object, so this merely checks that the value is one
            // already.
            return std::holds_alternative<CComPtr<IUnknown>>(now) ? S_OK : E_FAIL;
        }
        return E_INVALIDARG;
    }

    Content get() const {
        std::lock_guard guard(lock);
        return content;
    }
    // The old content is destroyed after the new one is set and the lock is released: its destructor may
    // re-enter here.
    HRESULT set(Content next) {
        std::lock_guard guard(lock);
        std::swap(content, next);
        // The narrow form belonged to the old text; without this GetString would go on giving it.
        narrow.reset();
        return S_OK;
    }

private:
    mutable std::mutex lock;
    Content content;
    std::optional<std::string> narrow;
};

// Collections keep copies, since callers reuse one value for all entries.
CComPtr<IDSVar> copyOf(IDSVar* value) {
    // Null, or a value of another class, fails the cast and yields an empty value. Of an object
    // only the reference is copied, so the copy leads to the same object.
    if (const auto* own = dynamic_cast<Value*>(value))
        return makeValue(own->get());
    return makeValue();
}

class Vector : public platform::Object<IDSC_Vector> {
public:
    HRESULT GetCount(LONG* count) override { return give(count, LONG(items.size())); }
    HRESULT GetItem(LONG index, IDSVar** value, LONG) override {
        return has(index) ? items[size_t(index)].CopyTo(value) : E_INVALIDARG;
    }
    HRESULT PushBack(IDSVar* value, LONG) override {
        items.push_back(copyOf(value));
        return S_OK;
    }

private:
    bool has(LONG index) const { return index >= 0 && size_t(index) < items.size(); }

    std::vector<CComPtr<IDSVar>> items;
};

// Keeps the order of insertion, by which GetEntry counts, and searches linearly. Inserting a, b
// and a again leaves two entries, with the new value of a still at index 0.
class Map : public platform::Object<IDSC_Map> {
public:
    HRESULT Insert(const WCHAR* key, IDSVar* value, LONG, LONG) override {
        if (auto* present = find(textOf(key)))
            present->value = copyOf(value);
        else
            entries.push_back({textOf(key), copyOf(value)});
        return S_OK;
    }
    HRESULT GetCount(LONG* count) override { return give(count, LONG(entries.size())); }
    HRESULT GetEntry(LONG index, const WCHAR** key, IDSVar** value) override {
        if (index < 0 || size_t(index) >= entries.size())
            return E_INVALIDARG;
        const HRESULT result = entries[size_t(index)].value.CopyTo(value);
        // The key points into the entry. Inserting a new key may move the entries, so copy the
        // text before the next Insert.
        return FAILED(result) ? result : give(key, entries[size_t(index)].key.c_str());
    }

private:
    struct Entry {
        std::u16string key;
        CComPtr<IDSVar> value;
    };
    // The result is good only until an entry is added, since the vector may then move its
    // elements.
    Entry* find(const std::u16string& key) {
        for (auto& entry : entries)
            if (entry.key == key)
                return &entry;
        return nullptr;
    }

    std::vector<Entry> entries;
};

class Params : public platform::Object<IHMParams> {
public:
    HRESULT GetBool(const char* name, BYTE* value) override {
        return with(name, [&](IDSVar& entry) { return entry.GetBool(value); });
    }
    HRESULT GetLong(const char* name, LONG* value) override {
        return with(name, [&](IDSVar& entry) { return entry.GetLong(value); });
    }
    HRESULT GetString(const char* name, const WCHAR** text) override {
        return with(name, [&](IDSVar& entry) { return entry.GetWide(text); });
    }
    // Succeeds only if the entry holds an object that gives an IDSC_Vector; otherwise the error of
    // the failing step is returned.
    HRESULT GetList(const char* name, IDSC_Vector** list) override {
        return with(name, [&](IDSVar& entry) {
            CComPtr<IUnknown> object;
            const HRESULT result = entry.GetObject(&object);
            return FAILED(result) ? result : object->QueryInterface(list);
        });
    }
    HRESULT PutItem(const char* name, IDSVar* value) override { return put(name, copyOf(value)); }
    HRESULT PutString(const char* name, const WCHAR* text) override {
        return put(name, makeValue(textOf(text)));
    }
    // Unlike in the property store, null doesn't remove the entry: the name stays, with a value
    // whose GetObject fails.
    HRESULT PutObject(const char* name, IUnknown* object) override {
        return put(name, makeValue(CComPtr<IUnknown>(object)));
    }

    // Takes the value over without copying it, so callers pass one that nobody else will change.
    HRESULT put(const char* name, CComPtr<IDSVar> value) {
        std::swap(entries[name], value);
        return S_OK;
    }

private:
    template <class Read>
    HRESULT with(const char* name, Read read) {
        const auto found = entries.find(name);
        return found == entries.end() ? E_FAIL : read(*found->second);
    }

    std::map<std::string, CComPtr<IDSVar>> entries;
};

} // namespace

CComPtr<IDSVar> makeValue(Content content) { return new Value(std::move(content)); }
// The source's lock is released before the target's is taken, so copying a value onto itself
// doesn't block. If either is of another class, nothing happens.
void copyValue(IDSVar& from, IDSVar& to) {
    const auto* source = dynamic_cast<Value*>(&from);
    auto* target = dynamic_cast<Value*>(&to);
    if (source && target)
        target->set(source->get());
}
CComPtr<IDSC_Vector> makeVector() { return new Vector; }
CComPtr<IDSC_Vector> makeVector(const std::vector<LONG>& numbers) {
    CComPtr<IDSC_Vector> vector = makeVector();
    for (const LONG number : numbers)
        vector->PushBack(makeValue(number), 1);
    return vector;
}
CComPtr<IDSC_Map> makeMap() { return new Map; }
CComPtr<IHMParams> makeParams(std::initializer_list<std::pair<const char*, Content>> entries) {
    CComPtr<Params> params = new Params;
    // A name listed twice keeps its last content.
    for (const auto& [name, content] : entries)
        params->put(name, makeValue(content));
    return params.p;
}

} // namespace HM
