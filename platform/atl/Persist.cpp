// Reading and writing the rows of a property map.
#include "platform/atl/Persist.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <vector>

static_assert(std::endian::native == std::endian::little, "members are stored as they lie in memory");

namespace {

// A read that comes out short leaves the target alone and is no failure: older streams end earlier.
HRESULT readMember(IStream* stream, void* target, DWORD size) {
    // The bytes go through a buffer so that a short read can't half overwrite the target. If two
    // bytes are left for a four-byte member, the member keeps its old four.
    std::vector<uint8_t> bytes(size);
    ULONG done = 0;
    const HRESULT read = stream->Read(bytes.data(), size, &done);
    if (SUCCEEDED(read) && done == size)
        std::memcpy(target, bytes.data(), size);
    return FAILED(read) ? read : S_OK;
}

// Null comes back when there is no object or when it doesn't offer the row's interface. The row
// must have a `piidDispatch`, so callers test that first.
CComPtr<IDispatch> dispatchOf(IUnknown* unknown, const ATL_PROPMAP_ENTRY& row) {
    CComPtr<IDispatch> found;
    if (unknown)
        unknown->QueryInterface(*row.piidDispatch, reinterpret_cast<void**>(&found));
    return found;
}

} // namespace

HRESULT AtlIPersistStreamInit_Load(IStream* stream, const ATL_PROPMAP_ENTRY* map, void* object,
                                   IUnknown* unknown) {
    if (!stream || !map)
        return E_INVALIDARG;
    DWORD version = 0;
    // An empty stream leaves the version at 0, which passes the check below.
    HRESULT done = readMember(stream, &version, sizeof version);
    if (FAILED(done))
        return done;
    if (version > _ATL_VER)
        return E_FAIL;
    for (const ATL_PROPMAP_ENTRY* row = map; row->szDesc; ++row) {
        if (row->data) {
            // Neither name nor size is stored, so a row that is moved, inserted or resized shifts
            // the meaning of the bytes after it.
            done = readMember(stream, row->data(object), row->dwSizeData);
        } else if (row->piidDispatch) {
            CComVariant value;
            done = value.ReadFromStream(stream);
            if (SUCCEEDED(done)) {
                const CComPtr<IDispatch> properties = dispatchOf(unknown, *row);
                if (!properties || FAILED(platform::putProperty(properties, row->dispid, value)))
                    done = E_FAIL;
            }
        }
        // Rows read before the failure stay applied; nothing restores their former values.
        if (FAILED(done))
            return done;
    }
    return S_OK;
}

HRESULT AtlIPersistStreamInit_Save(IStream* stream, BOOL, const ATL_PROPMAP_ENTRY* map, void* object,
                                   IUnknown* unknown) {
    if (!stream || !map)
        return E_INVALIDARG;
    const DWORD version = _ATL_VER;
    HRESULT done = platform::writeFully(stream, &version, sizeof version);
    for (const ATL_PROPMAP_ENTRY* row = map; row->szDesc && SUCCEEDED(done); ++row) {
        if (row->data) {
            done = platform::writeFully(stream, row->data(object), row->dwSizeData);
        } else if (row->piidDispatch) {
            CComVariant value;
            const CComPtr<IDispatch> properties = dispatchOf(unknown, *row);
            // With VT_EMPTY the value is stored in whatever type the property returned. Another
            // type forces a conversion first, and a value that can't be converted fails the save.
            if (!properties || FAILED(platform::getProperty(properties, row->dispid, &value)) ||
                (row->vt != VT_EMPTY && FAILED(value.ChangeType(row->vt))))
                return E_FAIL;
            done = value.WriteToStream(stream);
        }
    }
    return done;
}

namespace platform {

HRESULT propertyPages(const ATL_PROPMAP_ENTRY* map, CAUUID* pages) {
    if (!pages)
        return E_POINTER;
    *pages = {0, nullptr};
    // Pages keep the order of their first appearance: rows naming A, CLSID_NULL, B and A give A,
    // B.
    std::vector<GUID> found;
    for (; map->szDesc; ++map)
        if (*map->pclsidPropPage != CLSID_NULL &&
            std::find(found.begin(), found.end(), *map->pclsidPropPage) == found.end())
            found.push_back(*map->pclsidPropPage);
    if (found.empty())
        return S_OK;
    // The array comes from the COM task allocator because the caller frees it. The count is set
    // last, so a failed allocation still reports no elements.
    pages->pElems = static_cast<GUID*>(CoTaskMemAlloc(found.size() * sizeof(GUID)));
    if (!pages->pElems)
        return E_OUTOFMEMORY;
    std::copy(found.begin(), found.end(), pages->pElems);
    pages->cElems = ULONG(found.size());
    return S_OK;
}

HRESULT pageOfProperty(const ATL_PROPMAP_ENTRY* map, DISPID property, CLSID* page) {
    if (!page)
        return E_POINTER;
    // Member and page rows carry dispid 0 too, so the test of `piidDispatch` keeps them from
    // answering for a property whose id is 0.
    for (; map->szDesc; ++map)
        if (map->piidDispatch && map->dispid == property) {
            *page = *map->pclsidPropPage;
            return S_OK;
        }
    *page = CLSID_NULL;
    return E_INVALIDARG;
}

HRESULT openContents(IStorage* storage, bool create, IStream** stream) {
    if (!storage)
        return E_POINTER;
    const LPCWSTR name = u"Contents";
    // STGM_CREATE replaces an existing stream, so a shorter save leaves no old bytes at the end.
    return create ? storage->CreateStream(name, STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_CREATE, 0, 0,
                                          stream)
                  : storage->OpenStream(name, nullptr, STGM_READ | STGM_SHARE_EXCLUSIVE, 0, stream);
}

} // namespace platform
