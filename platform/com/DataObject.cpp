/*
 * Numbers clipboard formats by name, releases storage media, and supplies helpers for matching a
 * request with an offer, listing formats and copying global memory. The registered names live in
 * one list for the whole program, under its own lock. The blocks that makeGlobal and copyGlobal
 * return belong to the caller.
 */
#include "platform/com/DataObject.h"

#include "platform/com/Listing.h"
#include "platform/core/Files.h"
#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "platform/gdi/Context.h"

#include <cstring>
#include <mutex>

using namespace platform;

namespace {

constexpr UINT firstRegistered = 0xC000;

struct FormatNames {
    std::mutex lock;
    std::vector<std::u16string> names; // by number, from `firstRegistered`
};
FormatNames& formatNames() {
    static FormatNames& only = platform::lasting<FormatNames>();
    return only;
}

void copyFormat(const FORMATETC& from, FORMATETC& to) { to = from; }

} // namespace

UINT RegisterClipboardFormatW(LPCWSTR name) {
    if (!name || !*name)
        return 0;
    FormatNames& all = formatNames();
    std::lock_guard guard(all.lock);
    const auto known = std::find_if(all.names.begin(), all.names.end(),
                                    [&](const std::u16string& other) { return sameText(other, name); });
    // The number follows from the position in the list, which for a new name is the end: the third
    // name gets 0xC002. Names must therefore never be removed or reordered.
    const UINT number = firstRegistered + UINT(known - all.names.begin());
    if (known == all.names.end()) {
        // After 16384 names the range up to 0xFFFF is used up and registration gives 0.
        if (number > 0xFFFF)
            return 0;
        all.names.emplace_back(name);
    }
    return number;
}

void ReleaseStgMedium(STGMEDIUM* medium) {
    if (!medium)
        return;
    // Empties the caller's medium before anything is released, so releasing it a second time does
    // nothing.
    const STGMEDIUM former = std::exchange(*medium, STGMEDIUM{});
    // A stream or storage is always released; other media belong to pUnkForRelease, if that is set.
    if (former.tymed == TYMED_ISTREAM && former.pstm)
        former.pstm->Release();
    else if (former.tymed == TYMED_ISTORAGE && former.pstg)
        former.pstg->Release();
    else if (!former.pUnkForRelease) {
        if (former.tymed == TYMED_HGLOBAL && former.hGlobal)
            GlobalFree(former.hGlobal);
        else if (former.tymed == TYMED_GDI && former.hBitmap)
            DeleteObject(former.hBitmap);
        else if (former.tymed == TYMED_FILE)
            CoTaskMemFree(former.lpszFileName);
    }
    if (former.pUnkForRelease)
        former.pUnkForRelease->Release();
}

namespace platform {

// Aspect and medium are bit masks where one shared bit is enough: an offer of 5 (global memory or
// stream) meets a request for 4. `ptd` and `lindex` aren't compared.
HRESULT matches(const FORMATETC& offered, const FORMATETC& asked) {
    if (offered.cfFormat != asked.cfFormat)
        return DV_E_CLIPFORMAT;
    if (!(offered.dwAspect & asked.dwAspect))
        return DV_E_DVASPECT;
    return offered.tymed & asked.tymed ? S_OK : DV_E_TYMED;
}

CComPtr<IEnumFORMATETC> makeFormatList(std::vector<FORMATETC> formats) {
    return make<Listing<IEnumFORMATETC, FORMATETC, FORMATETC, copyFormat>>(std::move(formats)).p;
}

std::vector<uint8_t> globalBytes(HGLOBAL memory) {
    std::vector<uint8_t> bytes(memory ? GlobalSize(memory) : 0);
    if (const void* data = bytes.empty() ? nullptr : GlobalLock(memory)) {
        std::memcpy(bytes.data(), data, bytes.size());
        GlobalUnlock(memory);
    }
    return bytes;
}

// Gives null if the allocation fails; for an empty span it allocates a block of size 0 and skips
// the lock.
HGLOBAL makeGlobal(std::span<const uint8_t> bytes) {
    const HGLOBAL memory = GlobalAlloc(GMEM_MOVEABLE | GMEM_SHARE, bytes.size());
    if (void* data = memory && !bytes.empty() ? GlobalLock(memory) : nullptr) {
        std::memcpy(data, bytes.data(), bytes.size());
        GlobalUnlock(memory);
    }
    return memory;
}

HGLOBAL copyGlobal(HGLOBAL memory) {
    // An unknown handle has size 0 too; locking tells them apart.
    if (!memory || !GlobalLock(memory))
        return nullptr;
    // Undoes the lock made by the test above; globalBytes takes its own.
    GlobalUnlock(memory);
    return makeGlobal(globalBytes(memory));
}

} // namespace platform
