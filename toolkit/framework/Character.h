// One letter of a page's text, as IPage::GetCharacter gives it: a snapshot that later edits don't change.
#pragma once

#include "platform/com/Unknown.h"

namespace HM {

struct CharacterRecord {
    LONG unit;
    RECT place; // twips on the page's picture
    LONG size;  // 1/100 pt
    COLORREF textColour, background;
    DWORD look;  // LLE_LOOK_ bits of toolkit/engine/LLEPages.h
    DWORD state; // LLE_STATE_ bits
    LONG confidence, language, line, paragraph;
};
static_assert(offsetof(CharacterRecord, look) == 0x20 && sizeof(CharacterRecord) == 0x38);

INTERFACE_ID(ICharacterObject, "3b0f6c52-8d1e-4f7a-9c43-5a27e1d9b604")
struct ICharacterObject : IUnknown {
    virtual HRESULT GetProperties(LONG reserved1, IUnknown** properties,
                                  LONG reserved2) = 0; // answers ICharacter
};

INTERFACE_ID(ICharacter, "a94e2d17-6b35-4c80-b1f2-0e8c7d45f3a9")
struct ICharacter : IUnknown {
    virtual HRESULT GetRecord(const CharacterRecord** record) = 0; // valid while the object is held
};

} // namespace HM
