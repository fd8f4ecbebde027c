/*
 * Keeps streams and storages in memory. A storage maps names to shared byte buffers, and each
 * stream opened on a name gets the same buffer with a position of its own. Reads, writes and seeks
 * hold the buffer's lock, because its size can change through another stream. Removing or
 * replacing a name only drops the storage's share, so open streams go on working. The free
 * functions at the end use nothing but the IStream interface, so they serve other implementations
 * too.
 */
#include "platform/com/Streams.h"

#include "platform/core/Text.h"

#include <algorithm>
#include <cstring>
#include <map>
#include <mutex>

namespace platform {

namespace {

// Shared by a storage and the streams opened on it, which may be on several threads.
struct Contents {
    std::mutex lock;
    std::vector<uint8_t> bytes;
};

// No write may end beyond this offset.
constexpr uint64_t largest = INT32_MAX;

class MemoryStream final : public Object<IStream> {
public:
    explicit MemoryStream(std::shared_ptr<Contents> contents) : contents(std::move(contents)) {}

    HRESULT Read(void* data, ULONG size, ULONG* done) override {
        if (!data)
            return STG_E_INVALIDPOINTER;
        std::lock_guard guard(contents->lock);
        const auto& bytes = contents->bytes;
        // A position past the end reads nothing; testing it first keeps the unsigned subtraction
        // from wrapping. With 10 bytes, position 8 and size 4, the count is 2.
        const size_t count = position < bytes.size() ? std::min<size_t>(size, bytes.size() - position) : 0;
        // An empty vector may have a null data pointer, which memcpy must not get.
        if (count)
            std::memcpy(data, bytes.data() + position, count);
        position += count;
        if (done)
            *done = ULONG(count);
        return S_OK;
    }

    HRESULT Write(const void* data, ULONG size, ULONG* done) override {
        // Set before the checks, so that every failure reports 0 bytes written.
        if (done)
            *done = 0;
        if (size == 0)
            return S_OK;
        if (!data)
            return STG_E_INVALIDPOINTER;
        // Seek keeps the position within the range of int64_t, so adding a 32-bit size can't wrap.
        if (position + size > largest)
            return STG_E_MEDIUMFULL;
        return answer([&] {
            std::lock_guard guard(contents->lock);
            // Grows but never shrinks, and fills a gap left by seeking past the end with zeros: 3
            // bytes, position 5 and a write of 2 give 7 bytes, of which 3 and 4 are zero. If
            // memory runs out here, position and bytes are unchanged.
            if (contents->bytes.size() < position + size)
                contents->bytes.resize(position + size);
            std::memcpy(contents->bytes.data() + position, data, size);
            position += size;
            if (done)
                *done = size;
            return S_OK;
        });
    }

    HRESULT Seek(LARGE_INTEGER move, DWORD origin, ULARGE_INTEGER* result) override {
        std::lock_guard guard(contents->lock);
        int64_t start = 0;
        if (origin == STREAM_SEEK_CUR)
            start = int64_t(position);
        else if (origin == STREAM_SEEK_END)
            start = int64_t(contents->bytes.size());
        else if (origin != STREAM_SEEK_SET)
            return STG_E_INVALIDFUNCTION;
        int64_t target = 0;
        // Overflow or a target before the start fails and leaves the position alone. A target past
        // the end is accepted; the bytes grow only when something is written there.
        if (__builtin_add_overflow(start, move.QuadPart, &target) || target < 0)
            return STG_E_INVALIDFUNCTION;
        position = uint64_t(target);
        if (result)
            result->QuadPart = position;
        return S_OK;
    }

    HRESULT Commit(DWORD) override { return S_OK; }

private:
    void* find(REFIID iid) override {
        return iid == IID_ISequentialStream ? static_cast<ISequentialStream*>(this) : nullptr;
    }

    // Shared ownership keeps the bytes alive after the storage has dropped their name or is gone
    // itself.
    const std::shared_ptr<Contents> contents;
    uint64_t position = 0;
};

class MemoryStorage final : public Object<IStorage> {
public:
    HRESULT CreateStream(LPCWSTR name, DWORD mode, DWORD, DWORD, IStream** stream) override {
        if (!name || !stream)
            return STG_E_INVALIDPOINTER;
        *stream = nullptr;
        return answer([&]() -> HRESULT {
            // Of the mode, only STGM_CREATE matters here: it lets a new, empty stream take the
            // place of an existing one.
            if (streams.count(std::u16string_view(name)) && !(mode & STGM_CREATE))
                return STG_E_FILEALREADYEXISTS;
            auto contents = std::make_shared<Contents>(); // whoever has the old stream open keeps its bytes
            streams[name] = contents;
            *stream = make<MemoryStream>(std::move(contents)).Detach();
            return S_OK;
        });
    }

    HRESULT OpenStream(LPCWSTR name, void*, DWORD, DWORD, IStream** stream) override {
        if (!name || !stream)
            return STG_E_INVALIDPOINTER;
        *stream = nullptr;
        return answer([&]() -> HRESULT {
            // The new stream starts at position 0 and sees what other streams write to the same
            // name.
            const auto found = streams.find(std::u16string_view(name));
            if (found == streams.end())
                return STG_E_FILENOTFOUND;
            *stream = make<MemoryStream>(found->second).Detach();
            return S_OK;
        });
    }

    HRESULT DestroyElement(LPCWSTR name) override {
        // A null name is treated like an unknown one.
        const auto found = name ? streams.find(std::u16string_view(name)) : streams.end();
        if (found == streams.end())
            return STG_E_FILENOTFOUND;
        streams.erase(found);
        return S_OK;
    }

    HRESULT RenameElement(LPCWSTR name, LPCWSTR newName) override {
        if (!name || !newName)
            return STG_E_INVALIDPOINTER;
        return answer([&]() -> HRESULT {
            const auto found = streams.find(std::u16string_view(name));
            if (found == streams.end())
                return STG_E_FILENOTFOUND;
            // Inserted before the old entry is erased, so a taken name changes nothing. Insertion
            // leaves map iterators valid, so found can still be erased. Renaming to an equal name
            // fails too.
            if (!streams.emplace(newName, found->second).second)
                return STG_E_FILEALREADYEXISTS;
            streams.erase(found);
            return S_OK;
        });
    }

private:
    std::map<std::u16string, std::shared_ptr<Contents>, LessNoCase> streams;
};

} // namespace

CComPtr<IStream> makeStream(std::span<const uint8_t> bytes) {
    auto contents = std::make_shared<Contents>();
    // The bytes are copied, so the caller's buffer may go away afterwards.
    contents->bytes.assign(bytes.begin(), bytes.end());
    return make<MemoryStream>(std::move(contents)).p;
}

CComPtr<IStorage> makeStorage() { return make<MemoryStorage>().p; }

std::vector<uint8_t> contents(IStream* stream) {
    std::vector<uint8_t> bytes;
    ULARGE_INTEGER former{};
    // A null stream, or one that can't seek, gives an empty result.
    if (!stream || FAILED(stream->Seek({}, STREAM_SEEK_CUR, &former)) ||
        FAILED(stream->Seek({}, STREAM_SEEK_SET, nullptr)))
        return bytes;
    uint8_t piece[4096];
    // The end shows as a successful read of 0 bytes: 10000 bytes arrive as 4096, 4096, 1808 and
    // then 0. A failing read ends the loop with what was gathered so far.
    for (ULONG done = 0; SUCCEEDED(stream->Read(piece, sizeof piece, &done)) && done > 0;)
        bytes.insert(bytes.end(), piece, piece + done);
    LARGE_INTEGER back;
    back.QuadPart = LONGLONG(former.QuadPart);
    stream->Seek(back, STREAM_SEEK_SET, nullptr);
    return bytes;
}

HRESULT readFully(IStream* stream, void* data, ULONG size) {
    // Nothing is called for size 0, so the pointers don't matter then.
    if (size == 0)
        return S_OK;
    ULONG done = 0;
    const HRESULT result = stream->Read(data, size, &done);
    // A short read counts as success for Read but as a failure here; the bytes that did arrive are
    // already in data, and the position has moved.
    return FAILED(result) ? result : done == size ? S_OK : STG_E_READFAULT;
}

HRESULT writeFully(IStream* stream, const void* data, ULONG size) {
    if (size == 0)
        return S_OK;
    ULONG done = 0;
    const HRESULT result = stream->Write(data, size, &done);
    return FAILED(result) ? result : done == size ? S_OK : STG_E_WRITEFAULT;
}

} // namespace platform
