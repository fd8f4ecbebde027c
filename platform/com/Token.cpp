/*
 * Maps 32-bit numbers to COM references: creating a token adds an entry, destroying it removes the
 * entry, and objectOf looks one up and returns a reference of its own.
 */
#include "platform/com/Token.h"

#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"

namespace platform {
namespace {

HandleTable<CComPtr<IUnknown>>& tokens() {
    static auto& table = lasting<HandleTable<CComPtr<IUnknown>>>(tokenHandles);
    return table;
}

} // namespace

ObjectToken::ObjectToken(IUnknown* object)
    : number(object ? tokens().add(std::make_shared<CComPtr<IUnknown>>(object)) : 0) {}

ObjectToken::~ObjectToken() {
    // 0 means no entry, after a null object or a move.
    if (number)
        tokens().remove(number);
}

CComPtr<IUnknown> objectOf(DWORD token) {
    const auto object = tokens().find(token);
    return object ? *object : CComPtr<IUnknown>();
}

} // namespace platform
