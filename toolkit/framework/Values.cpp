#include "platform/core/Text.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/support/Calls.h"

#include <map>
#include <vector>

namespace HM {
namespace {

std::u16string textOf(const WCHAR* text) { return text ? text : u""; }

class Value : public platform::Object<IDSVar> {
public:
    explicit Value(Content content) : content(std::move(content)) {}

    HRESULT GetLong(LONG* value) override {
        TOOLKIT_CALL("IDSVar::GetLong");
        if (const auto* number = std::get_if<LONG>(&content))
            *value = *number;
        else if (const auto* truth = std::get_if<bool>(&content))
            *value = *truth;
        else
            return E_FAIL;
        return S_OK;
    }
    HRESULT GetBool(BYTE* value) override {
        TOOLKIT_CALL("IDSVar::GetBool");
        if (const auto* truth = std::get_if<bool>(&content))
            *value = *truth;
        else if (const auto* number = std::get_if<LONG>(&content))
            *value = *number != 0;
        else
            return E_FAIL;
        return S_OK;
    }
    HRESULT GetString(const char** text) override {
        TOOLKIT_CALL("IDSVar::GetString");
        const auto* wide = std::get_if<std::u16string>(&content);
        if (!wide)
            return E_FAIL;
        narrow = platform::narrow(*wide);
        *text = narrow.c_str();
        return S_OK;
    }
    HRESULT GetWide(const WCHAR** text) override {
        TOOLKIT_CALL("IDSVar::GetWide");
        const auto* wide = std::get_if<std::u16string>(&content);
        if (!wide)
            return E_FAIL;
        *text = wide->c_str();
        return S_OK;
    }
    HRESULT GetObject(IUnknown** object) override {
        TOOLKIT_CALL("IDSVar::GetObject");
        const auto* held = std::get_if<CComPtr<IUnknown>>(&content);
        return held && *held ? held->CopyTo(object) : E_FAIL;
    }
    HRESULT SetAsLong(LONG value) override { return set(value); }
    HRESULT SetAsBool(BYTE value) override { return set(value != 0); }
    HRESULT SetAsWide(const WCHAR* text) override { return set(textOf(text)); }
    HRESULT SetAsObject(IUnknown* object) override { return set(CComPtr<IUnknown>(object)); }

    HRESULT Convert(LONG type) override {
        TOOLKIT_CALL("IDSVar::Convert");
        LONG number = 0;
        const bool isNumber = SUCCEEDED(GetLong(&number));
        const auto* text = std::get_if<std::u16string>(&content);
        switch (type) {
        case DSV_LONG:
        case DSV_BOOL:
            if (text) {
                const auto read = platform::readInteger(*text);
                if (!read || *read < INT32_MIN || *read > INT32_MAX)
                    return E_FAIL;
                number = LONG(*read);
            } else if (!isNumber && !empty()) {
                return E_FAIL;
            }
            return type == DSV_LONG ? set(number) : set(number != 0);
        case DSV_TEXT:
            if (!text && !isNumber && !empty())
                return E_FAIL;
            return text ? S_OK : set(isNumber ? platform::format(u"%d", {number}) : std::u16string());
        case DSV_OBJECT:
            return std::holds_alternative<CComPtr<IUnknown>>(content) ? S_OK : E_FAIL;
        }
        return E_INVALIDARG;
    }

    const Content& get() const { return content; }
    // The former content ends after the new one stands: its end may come back here.
    HRESULT set(Content next) {
        std::swap(content, next);
        return S_OK;
    }

private:
    bool empty() const { return std::holds_alternative<std::monostate>(content); }
    Content content;
    std::string narrow;
};

// Collections keep copies, since callers reuse one value for all entries.
CComPtr<IDSVar> copyOf(IDSVar* value) {
    if (const auto* own = dynamic_cast<Value*>(value))
        return makeValue(own->get());
    return makeValue();
}

class Vector : public platform::Object<IDSC_Vector> {
public:
    HRESULT GetCount(LONG* count) override {
        TOOLKIT_CALL("IDSC_Vector::GetCount");
        *count = LONG(items.size());
        return S_OK;
    }
    HRESULT GetItem(LONG index, IDSVar** value, LONG) override {
        TOOLKIT_CALL("IDSC_Vector::GetItem");
        return has(index) ? items[size_t(index)].CopyTo(value) : E_INVALIDARG;
    }
    HRESULT PushBack(IDSVar* value, LONG) override {
        TOOLKIT_CALL("IDSC_Vector::PushBack");
        items.push_back(copyOf(value));
        return S_OK;
    }
    HRESULT SetCount(LONG count) override {
        TOOLKIT_CALL("IDSC_Vector::SetCount");
        if (count < 0)
            return E_INVALIDARG;
        return platform::answer([&] {
            while (LONG(items.size()) < count)
                items.push_back(makeValue());
            items.resize(size_t(count));
            return S_OK;
        });
    }
    HRESULT SetItem(LONG index, IDSVar* value, LONG) override {
        TOOLKIT_CALL("IDSC_Vector::SetItem");
        if (!has(index))
            return E_INVALIDARG;
        items[size_t(index)] = copyOf(value);
        return S_OK;
    }

private:
    bool has(LONG index) const { return index >= 0 && size_t(index) < items.size(); }

    std::vector<CComPtr<IDSVar>> items;
};

class Map : public platform::Object<IDSC_Map> {
public:
    HRESULT Insert(const WCHAR* key, IDSVar* value, LONG, LONG) override {
        TOOLKIT_CALL("IDSC_Map::Insert");
        if (auto* present = find(textOf(key)))
            present->value = copyOf(value);
        else
            entries.push_back({textOf(key), copyOf(value)});
        return S_OK;
    }
    HRESULT GetItem(const WCHAR* key, IDSVar** value) override {
        TOOLKIT_CALL("IDSC_Map::GetItem");
        const auto* entry = find(textOf(key));
        return entry ? entry->value.CopyTo(value) : E_FAIL;
    }
    HRESULT GetCount(LONG* count) override {
        TOOLKIT_CALL("IDSC_Map::GetCount");
        *count = LONG(entries.size());
        return S_OK;
    }
    HRESULT GetEntry(LONG index, const WCHAR** key, IDSVar** value) override {
        TOOLKIT_CALL("IDSC_Map::GetEntry");
        if (index < 0 || size_t(index) >= entries.size())
            return E_INVALIDARG;
        *key = entries[size_t(index)].key.c_str();
        return entries[size_t(index)].value.CopyTo(value);
    }

private:
    struct Entry {
        std::u16string key;
        CComPtr<IDSVar> value;
    };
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
    HRESULT GetItem(const char* name, IDSVar** value) override {
        TOOLKIT_CALL("IHMParams::GetItem");
        const auto found = entries.find(name);
        return found == entries.end() ? E_FAIL : found->second.CopyTo(value);
    }
    HRESULT GetBool(const char* name, BYTE* value) override {
        TOOLKIT_CALL("IHMParams::GetBool");
        return with(name, [&](IDSVar& entry) { return entry.GetBool(value); });
    }
    HRESULT GetLong(const char* name, LONG* value) override {
        TOOLKIT_CALL("IHMParams::GetLong");
        return with(name, [&](IDSVar& entry) { return entry.GetLong(value); });
    }
    HRESULT GetString(const char* name, const WCHAR** text) override {
        TOOLKIT_CALL("IHMParams::GetString");
        return with(name, [&](IDSVar& entry) { return entry.GetWide(text); });
    }
    HRESULT GetList(const char* name, IDSC_Vector** list) override {
        TOOLKIT_CALL("IHMParams::GetList");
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
    HRESULT PutObject(const char* name, IUnknown* object) override {
        return put(name, makeValue(CComPtr<IUnknown>(object)));
    }

    HRESULT put(const char* name, CComPtr<IDSVar> value) {
        TOOLKIT_CALL("IHMParams::Put");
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
    for (const auto& [name, content] : entries)
        params->put(name, makeValue(content));
    return params.p;
}

} // namespace HM
