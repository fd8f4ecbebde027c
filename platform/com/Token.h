// Numbers that stand for objects in records with 32-bit fields. A record may come back from anywhere, forged
// or stale: a number that isn't in the table leads to nothing.
#pragma once

#include "platform/com/Unknown.h"

namespace platform {

// The number is good as long as this stands; it holds the object. Without an object it is 0.
class ObjectToken {
public:
    explicit ObjectToken(IUnknown* object = nullptr);
    ~ObjectToken();
    ObjectToken(ObjectToken&& other) noexcept : number(std::exchange(other.number, 0)) {}
    ObjectToken& operator=(ObjectToken other) noexcept {
        std::swap(number, other.number);
        return *this;
    }

    DWORD value() const { return number; }

private:
    DWORD number;
};

CComPtr<IUnknown> objectOf(DWORD token);

} // namespace platform
