/*
 * Converts strings between bytes and wide letters, walks the things found under a point, and gives
 * errors a readable text. A list is filled first and then read from either end. Its cursors only
 * move forward, so each walk can be made once.
 */
#include "toolkit/engine/LLERecords.h"

#include "platform/core/Translation.h"

#include <algorithm>

using platform::tr;
using platform::translatable;

namespace {

// Indexed by LLE_ERROR, so the order must follow that enum. The texts are translated only when an
// exception is built.
constexpr const char16_t* errorTexts[LLE_ERROR_COUNT] = {translatable(u"The document cannot be opened."),
                                                         translatable(u"The page cannot be opened."),
                                                         translatable(u"The data is damaged."),
                                                         translatable(u"There is not enough memory."),
                                                         translatable(u"The command cannot be carried out."),
                                                         translatable(u"The page cannot be stored.")};

} // namespace

LLEString::LLEString(const char* ansi, int length)
    : CString(ansi && length > 0 ? platform::widen({ansi, size_t(length)}) : std::u16string()) {}

CStringA LLEString::GetAnsiString(int count) const {
    // The cut comes before the conversion, so `count` means wide letters, not bytes; a negative
    // one takes all.
    return platform::narrow(count < 0 ? view() : view().substr(0, size_t(count)));
}

int LLEObjectList::DetermineTypes() const {
    int types = pastLineEnd ? LLE_OBJECT_PASTLINEEND : 0;
    for (const LLEObject& object : objects)
        types |= object.kind;
    return types;
}

const LLEObject* LLEObjectList::GetNextObject(int mask) {
    // Objects that don't fit the mask are used up too: a later call with another mask won't return
    // to them.
    while (takenFromHead < objects.size())
        if (const LLEObject& object = objects[takenFromHead++]; object.kind & mask)
            return &object;
    return nullptr;
}

const LLEObject* LLEObjectList::GetPrevObject(int mask) {
    // Of three objects the first call looks at index 3 - 1 = 2. The head's counter is separate, so
    // both walks can return the same object.
    while (takenFromTail < objects.size())
        if (const LLEObject& object = objects[objects.size() - ++takenFromTail]; object.kind & mask)
            return &object;
    return nullptr;
}

LLEException::LLEException(LLE_ERROR code, const CString& text)
    : code(code), text(text.IsEmpty() ? CString(tr(errorTexts[code])) : text) {}

// A null cause gives LLE_ERROR_COMMAND. The engine's own text is set first and stays when the
// cause has no message.
LLEException::LLEException(CException* cause)
    : LLEException(dynamic_cast<CMemoryException*>(cause) ? LLE_ERROR_MEMORY : LLE_ERROR_COMMAND) {
    WCHAR message[512] = {};
    if (cause && cause->GetErrorMessage(message, UINT(std::size(message))) && *message)
        text = message;
}
