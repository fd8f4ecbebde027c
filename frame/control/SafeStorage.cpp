/*
 * Saves a control into a second stream of the storage and swaps that in by renaming, only after
 * save and commit have succeeded. Until then the former contents stay untouched under their own
 * name.
 */
#include "frame/control/SafeStorage.h"

namespace {

constexpr WCHAR contentsName[] = u"Contents", newName[] = u"Contents.new", formerName[] = u"Contents.old";

HRESULT WriteNewStream(IStorage& storage, IPersistStreamInit& control) {
    CComPtr<IStream> pStream; // closed on return: an open stream can't be renamed
    HRESULT result =
        storage.CreateStream(newName, STGM_READWRITE | STGM_SHARE_EXCLUSIVE | STGM_CREATE, 0, 0, &pStream);
    if (SUCCEEDED(result))
        result = control.Save(pStream, FALSE);
    return FAILED(result) ? result : pStream->Commit(0);
}

// Renaming never overwrites, so the old stream is renamed first.
HRESULT PutNewStreamInPlace(IStorage& storage) {
    // Succeeds at once when the storage has no contents yet; only a name collision leads to the
    // swap below.
    HRESULT result = storage.RenameElement(newName, contentsName);
    if (result != STG_E_FILEALREADYEXISTS)
        return result;
    storage.DestroyElement(formerName); // left by a save that was interrupted
    result = storage.RenameElement(contentsName, formerName);
    if (FAILED(result))
        return result;
    result = storage.RenameElement(newName, contentsName);
    // The former stream is destroyed only once the new one has its name; otherwise it is renamed
    // back.
    if (SUCCEEDED(result))
        storage.DestroyElement(formerName);
    else
        storage.RenameElement(formerName, contentsName);
    return result;
}

} // namespace

HRESULT ReplaceContents(IStorage* pStorage, IPersistStreamInit& control) {
    if (!pStorage)
        return E_POINTER;
    HRESULT result = WriteNewStream(*pStorage, control);
    if (SUCCEEDED(result))
        result = PutNewStreamInPlace(*pStorage);
    // Removes the unfinished or unplaced stream; the caller still gets the earlier failure.
    if (FAILED(result))
        pStorage->DestroyElement(newName);
    return result;
}
