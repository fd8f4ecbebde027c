/*
 * Implements the clipboard calls on a shared Contents object, which holds one block of data for
 * each format and perhaps a data object that can render more on request. EmptyClipboard and
 * OleSetClipboard swap in new contents; a Reader from OleGetClipboard holds on to those it was
 * made with, so a later swap doesn't change what it reads. Setting and getting by handle need the
 * clipboard opened by the same thread. One lock guards the Clipboard record and another the inside
 * of a Contents; data objects are called, and blocks freed, with neither held.
 */
#include "platform/com/Clipboard.h"

#include "platform/core/Files.h"
#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "platform/core/Thread.h"
#include "platform/gdi/Context.h"
#include "platform/user/Window.h"

#include <cstring>
#include <memory>
#include <mutex>

using namespace platform;

namespace {

struct Block {
    UINT format;
    HANDLE data;
};

// The contents between two calls of EmptyClipboard. An object from OleGetClipboard keeps them alive.
class Contents {
public:
    Contents() = default;
    explicit Contents(IDataObject* source) : source(source) {}
    // Runs when the clipboard and the last Reader have let go. Handles returned by
    // GetClipboardData end here at the latest, or earlier when put replaces them.
    ~Contents() {
        for (const Block& block : blocks)
            release(block);
    }
    Contents(const Contents&) = delete;
    Contents& operator=(const Contents&) = delete;

    // Takes ownership of the handle. A format has at most one block, so a second put replaces the
    // first.
    void put(UINT format, HANDLE data) {
        HANDLE former = nullptr;
        {
            std::lock_guard guard(lock);
            const auto known = std::find_if(blocks.begin(), blocks.end(),
                                            [&](const Block& block) { return block.format == format; });
            if (known == blocks.end())
                blocks.push_back({format, data});
            else
                former = std::exchange(known->data, data);
        }
        // Setting the same handle again must not free the block that was just stored. The release
        // waits until the lock is gone.
        if (former && former != data)
            release({format, former});
    }

    // Stored, else rendered by the source, else made from the other kind of text. Null when there is no way.
    HANDLE get(UINT format) {
        if (HANDLE data = stored(format))
            return data;
        HANDLE data = render(format);
        if (!data)
            data = convertedText(format);
        // Keeping the result means that a format is rendered once, and that the handle stays owned
        // here while the caller uses it.
        if (data)
            put(format, data);
        return data;
    }

    // Answers without rendering. Either kind of text counts as both, because get can make one from
    // the other.
    bool has(UINT format) {
        const auto all = formats();
        const auto offered = [&](UINT wanted) {
            return std::find(all.begin(), all.end(), wanted) != all.end();
        };
        return offered(format) || (format == CF_TEXT && offered(CF_UNICODETEXT)) ||
               (format == CF_UNICODETEXT && offered(CF_TEXT));
    }

    // As given, without what can be made from them.
    std::vector<UINT> formats() {
        std::vector<UINT> result;
        CComPtr<IEnumFORMATETC> list;
        const CComPtr<IDataObject> from = currentSource();
        // The source's formats come first, in its own order. Those already rendered from it are
        // also among the blocks, so both loops skip what is listed.
        if (from && SUCCEEDED(from->EnumFormatEtc(DATADIR_GET, &list)) && list) {
            FORMATETC format{};
            while (list->Next(1, &format, nullptr) == S_OK) {
                // The enumerator allocates this description for the caller, who must free it;
                // usually it is null.
                CoTaskMemFree(format.ptd);
                if (std::find(result.begin(), result.end(), format.cfFormat) == result.end())
                    result.push_back(format.cfFormat);
            }
        }
        // Locked only now, because the source's code has just been called and must not run under
        // the lock.
        std::lock_guard guard(lock);
        for (const Block& block : blocks)
            if (std::find(result.begin(), result.end(), block.format) == result.end())
                result.push_back(block.format);
        return result;
    }

    // Renders what the source offers into blocks, then drops the source. After that the contents
    // no longer depend on the object that supplied them.
    void flush() {
        for (const UINT format : formats())
            get(format);
        CComPtr<IDataObject> former; // destroyed outside the lock
        std::lock_guard guard(lock);
        former = std::move(source);
    }

    // Returns a counted reference, so the source stays alive during a caller's use even if flush
    // drops it meanwhile.
    CComPtr<IDataObject> currentSource() {
        std::lock_guard guard(lock);
        return source;
    }

private:
    // A bitmap is a GDI object; the other formats are kept as global memory. The wrong call for
    // either would not free it.
    static void release(const Block& block) {
        if (block.format == CF_BITMAP)
            DeleteObject(block.data);
        else
            GlobalFree(block.data);
    }

    HANDLE stored(UINT format) {
        std::lock_guard guard(lock);
        for (const Block& block : blocks)
            if (block.format == format)
                return block.data;
        return nullptr;
    }

    HANDLE render(UINT format) {
        const CComPtr<IDataObject> from = currentSource();
        if (!from)
            return nullptr;
        // The index -1 asks for the whole content, not for one page or part.
        FORMATETC wanted{CLIPFORMAT(format), nullptr, DVASPECT_CONTENT, -1, TYMED_HGLOBAL};
        if (format == CF_BITMAP)
            wanted.tymed = TYMED_GDI;
        STGMEDIUM medium{};
        if (FAILED(from->GetData(&wanted, &medium))) {
            // Some sources offer a format just as a stream, so that is tried second. A bitmap has
            // no such form.
            wanted.tymed = TYMED_ISTREAM;
            if (format == CF_BITMAP || FAILED(from->GetData(&wanted, &medium)))
                return nullptr;
        }
        // Who owns the medium decides what follows. A stream is read into a new block. A handle
        // without pUnkForRelease passes to us and must not be released with the medium. Global
        // memory that the source keeps is copied first, because ReleaseStgMedium gives it back.
        HANDLE data = nullptr;
        if (medium.tymed == TYMED_ISTREAM)
            data = makeGlobal(contents(medium.pstm));
        else if (!medium.pUnkForRelease)
            return medium.hGlobal; // ours now
        else if (medium.tymed == TYMED_HGLOBAL)
            data = copyGlobal(medium.hGlobal);
        ReleaseStgMedium(&medium);
        return data;
    }

    HANDLE convertedText(UINT format) {
        // Zero for formats that aren't text, which then end with null below.
        const UINT other = format == CF_TEXT ? CF_UNICODETEXT : format == CF_UNICODETEXT ? CF_TEXT : 0;
        HANDLE data = other ? stored(other) : nullptr;
        // Uses stored and render, not get: get would come back here for the other kind, which
        // would ask for this one, without end. What was rendered is kept for a later request.
        if (other && !data && (data = render(other)))
            put(other, data);
        if (!data)
            return nullptr;
        // A text ends at its first zero, or with its block.
        const std::vector<uint8_t> bytes = globalBytes(data);
        std::vector<uint8_t> result;
        if (format == CF_UNICODETEXT) {
            const auto* text = reinterpret_cast<const char*>(bytes.data());
            // The length is bounded by the block, since a terminating zero may be missing. "abc",
            // a zero and more bytes give 3 characters; with the new terminator that makes 4 units,
            // or 8 bytes.
            std::u16string wide = widen(std::string_view(text, strnlen(text, bytes.size())));
            wide += u'\0';
            result.resize(wide.size() * sizeof(char16_t));
            std::memcpy(result.data(), wide.data(), result.size());
        } else {
            // Whole units only: 7 bytes give 3 units and the odd byte is dropped.
            std::u16string wide(bytes.size() / sizeof(char16_t), 0);
            std::memcpy(wide.data(), bytes.data(), wide.size() * sizeof(char16_t));
            // Without a zero, find returns npos and substr takes the whole text.
            const std::string narrowed = narrow(wide.substr(0, wide.find(u'\0')));
            result.assign(narrowed.begin(), narrowed.end());
            result.push_back(0);
        }
        return makeGlobal(result);
    }

    std::mutex lock;
    std::vector<Block> blocks;
    CComPtr<IDataObject> source;
};

// Whether the clipboard is open is told by `openedOn`, not by `openedBy`, which is null when it
// was opened without a window.
struct Clipboard {
    std::mutex lock;
    std::shared_ptr<Contents> contents = std::make_shared<Contents>();
    HWND owner = nullptr;
    DWORD sequence = 0;
    HWND openedBy = nullptr;
    DWORD openedOn = 0; // the thread; 0: closed
};
Clipboard& clipboard() {
    static Clipboard& only = lasting<Clipboard>();
    return only;
}

// Returns a shared pointer, so the contents stay valid after the lock is released, even if another
// thread replaces them at once.
std::shared_ptr<Contents> currentContents() {
    std::lock_guard guard(clipboard().lock);
    return clipboard().contents;
}
void replaceContents(std::shared_ptr<Contents> contents, HWND owner) {
    std::lock_guard guard(clipboard().lock);
    clipboard().contents.swap(contents);
    clipboard().owner = owner;
    ++clipboard().sequence;
} // `contents`, now the old ones, are destroyed after the lock is released

bool isOpenHere() {
    std::lock_guard guard(clipboard().lock);
    return clipboard().openedOn == GetCurrentThreadId();
}

// Reads what lay on the clipboard when it was asked for.
class Reader final : public Object<IDataObject> {
public:
    explicit Reader(std::shared_ptr<Contents> contents) : contents(std::move(contents)) {}

    HRESULT GetData(FORMATETC* format, STGMEDIUM* medium) override {
        if (!format || !medium)
            return E_INVALIDARG;
        *medium = {};
        // Asks the source itself, which also knows media that can't lie on the clipboard.
        if (const CComPtr<IDataObject> source = contents->currentSource();
            source && SUCCEEDED(source->GetData(format, medium)))
            return S_OK;
        // The source didn't deliver, so the stored blocks are tried. Results other than S_OK go
        // back to the caller as they are.
        const HRESULT offered = QueryGetData(format);
        if (offered != S_OK)
            return offered;
        return answer([&]() -> HRESULT {
            const HANDLE data = contents->get(format->cfFormat);
            if (!data)
                return DV_E_FORMATETC;
            if (format->tymed & TYMED_HGLOBAL) {
                medium->tymed = TYMED_HGLOBAL;
                // The caller gets a copy to free, while the stored block stays with the contents.
                // Global memory is preferred when the caller accepts a stream as well.
                medium->hGlobal = copyGlobal(data);
                return medium->hGlobal ? S_OK : E_OUTOFMEMORY;
            }
            medium->tymed = TYMED_ISTREAM;
            medium->pstm = makeStream(globalBytes(data)).Detach();
            return S_OK;
        });
    }
    HRESULT QueryGetData(FORMATETC* format) override {
        if (!format)
            return E_INVALIDARG;
        if (const CComPtr<IDataObject> source = contents->currentSource();
            source && source->QueryGetData(format) == S_OK)
            return S_OK;
        return answer([&]() -> HRESULT {
            if (!contents->has(format->cfFormat))
                return DV_E_CLIPFORMAT;
            FORMATETC stored = globalFormat(format->cfFormat);
            // Stored blocks are offered as streams too, because GetData can wrap the bytes of a
            // block in one.
            stored.tymed |= TYMED_ISTREAM;
            return matches(stored, *format);
        });
    }
    HRESULT EnumFormatEtc(DWORD direction, IEnumFORMATETC** formats) override {
        if (!formats)
            return E_INVALIDARG;
        *formats = nullptr;
        // While there is a source, its own list is the answer. Otherwise the list is built from
        // the blocks, and for directions other than DATADIR_GET it is empty.
        if (const CComPtr<IDataObject> source = contents->currentSource())
            return source->EnumFormatEtc(direction, formats);
        return answer([&] {
            std::vector<FORMATETC> list;
            if (direction == DATADIR_GET)
                for (const UINT format : contents->formats())
                    list.push_back(globalFormat(format));
            return makeFormatList(std::move(list)).CopyTo(formats);
        });
    }

private:
    const std::shared_ptr<Contents> contents;
};

} // namespace

BOOL OpenClipboard(HWND window) {
    Clipboard& all = clipboard();
    std::lock_guard guard(all.lock);
    // The same thread may open it again with the same window; another window of that thread is
    // refused while the first one exists. Opening without a window has no window to test, so
    // others are refused until it is closed.
    const bool inUse =
        all.openedOn && (all.openedOn != GetCurrentThreadId() || all.openedBy != window) &&
        (!all.openedBy ||
         IsWindow(all.openedBy)); // a window that was destroyed with the clipboard open has lost it
    if (inUse) {
        SetLastError(ERROR_ACCESS_DENIED);
        return FALSE;
    }
    all.openedBy = window;
    all.openedOn = GetCurrentThreadId();
    return TRUE;
}
BOOL CloseClipboard() {
    // The thread that opened it has to close it. isOpenHere releases the lock before the next line
    // takes it, as the mutex can't be locked twice by one thread. Opens are not counted: one close
    // is enough.
    if (!isOpenHere())
        return FALSE;
    std::lock_guard guard(clipboard().lock);
    clipboard().openedBy = nullptr;
    clipboard().openedOn = 0;
    return TRUE;
}
// Null when it is closed, and also when it was opened without a window.
HWND GetOpenClipboardWindow() {
    std::lock_guard guard(clipboard().lock);
    return clipboard().openedBy;
}
DWORD GetClipboardSequenceNumber() {
    std::lock_guard guard(clipboard().lock);
    return clipboard().sequence;
}
HWND GetClipboardOwner() {
    std::lock_guard guard(clipboard().lock);
    // A destroyed owner is reported as none.
    return IsWindow(clipboard().owner) ? clipboard().owner : nullptr;
}

BOOL EmptyClipboard() {
    if (!isOpenHere())
        return FALSE;
    // The window that opened the clipboard becomes the owner of the new, empty contents. The old
    // ones live on as long as a Reader uses them.
    replaceContents(std::make_shared<Contents>(), GetOpenClipboardWindow());
    return TRUE;
}
HANDLE SetClipboardData(UINT format, HANDLE data) {
    if (!isOpenHere() || !format || !data)
        return nullptr;
    // On success the handle belongs to the clipboard, and the caller must not free it.
    currentContents()->put(format, data);
    return data;
}
// The handle remains the clipboard's: copy the data before closing, and don't free it. The call
// may render the format first.
HANDLE GetClipboardData(UINT format) { return isOpenHere() ? currentContents()->get(format) : nullptr; }
// Works without opening the clipboard.
BOOL IsClipboardFormatAvailable(UINT format) { return currentContents()->has(format); }
int CountClipboardFormats() { return int(currentContents()->formats().size()); }

HRESULT OleSetClipboard(IDataObject* data) {
    if (GetOpenClipboardWindow())
        return CLIPBRD_E_CANT_OPEN;
    return answer([&] {
        // Nothing is rendered yet: the object is kept and asked when a format is wanted, until
        // OleFlushClipboard or new contents replace it.
        replaceContents(std::make_shared<Contents>(data), nullptr);
        return S_OK;
    });
}
HRESULT OleGetClipboard(IDataObject** data) {
    if (!data)
        return E_INVALIDARG;
    return answer([&] {
        *data = make<Reader>(currentContents()).Detach();
        return S_OK;
    });
}
HRESULT OleFlushClipboard() {
    return answer([] {
        currentContents()->flush();
        return S_OK;
    });
}
HRESULT OleIsCurrentClipboard(IDataObject* data) {
    // Compares object identity, so another interface pointer of the same object also matches.
    // After a flush there is no source left and the answer is S_FALSE.
    return data && currentContents()->currentSource().IsEqualObject(data) ? S_OK : S_FALSE;
}

// An empty result can mean that the format is not available or that its data is empty.
std::vector<uint8_t> platform::bytesOf(IDataObject& data, UINT format) {
    FORMATETC wanted = globalFormat(format);
    STGMEDIUM medium{};
    if (FAILED(data.GetData(&wanted, &medium)))
        return {};
    std::vector<uint8_t> bytes = globalBytes(medium.hGlobal);
    // The bytes have been copied by now, so the medium can go.
    ReleaseStgMedium(&medium);
    return bytes;
}
