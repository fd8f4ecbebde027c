// A stream that breaks off: it reads ones and discards what is written until `room` bytes have passed, and
// fails from then on.
#pragma once

#include "platform/com/Streams.h"

#include <cstring>

class FailingStream final : public platform::Object<IStream> {
public:
    explicit FailingStream(ULONG room) : room(room) {}

    HRESULT Read(void* data, ULONG size, ULONG* done) override {
        if (!pass(size, done))
            return STG_E_READFAULT;
        std::memset(data, 1, size);
        return S_OK;
    }
    HRESULT Write(const void*, ULONG size, ULONG* done) override {
        return pass(size, done) ? S_OK : STG_E_MEDIUMFULL;
    }
    HRESULT Seek(LARGE_INTEGER, DWORD, ULARGE_INTEGER*) override { return STG_E_INVALIDFUNCTION; }
    HRESULT Commit(DWORD) override { return S_OK; }

private:
    bool pass(ULONG size, ULONG* done) {
        const bool fits = size <= room;
        room = fits ? room - size : 0;
        if (done)
            *done = fits ? size : 0;
        return fits;
    }

    ULONG room;
};
