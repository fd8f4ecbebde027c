// Tokens that stand for objects in records with 32-bit fields. A record may be forged or stale: a token that
// isn't in the table resolves to null.
#pragma once

#include "platform/com/Unknown.h"

namespace platform {

// The token is valid for the lifetime of this object, which holds a reference. For a null object it is 0.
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
