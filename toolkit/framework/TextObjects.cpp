/*
 * Wraps an engine identifier or one character of a text in a counted object. Both are copied when
 * the object is made and never change afterwards, so the pointers handed out lead into the object
 * and last as long as it is held.
 */
#include "toolkit/framework/TextObjects.h"

#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/Character.h"
#include "toolkit/support/Outputs.h"

#include <array>
#include <bit>

namespace HM {
namespace {

class EngineObject : public platform::Object<IEngineObject> {
public:
    explicit EngineObject(_LS_OBJID id) : id(id) {}
    HRESULT GetObjectID(const _LS_OBJID** target) override { return toolkit::give(target, &id); }

private:
    const _LS_OBJID id;
};

class Character : public platform::Object<ICharacterObject, ICharacter> {
public:
    explicit Character(const CharacterRecord& record) : record(record) {}
    // The object is its own properties object. With two interfaces there are two ways to IUnknown,
    // and the cast picks one.
    HRESULT GetProperties(LONG, IUnknown** properties, LONG) override {
        return CComPtr<IUnknown>(static_cast<ICharacterObject*>(this)).CopyTo(properties);
    }
    HRESULT GetRecord(const CharacterRecord** target) override { return toolkit::give(target, &record); }

private:
    const CharacterRecord record;
};

} // namespace

CComPtr<IEngineObject> makeEngineObject(_LS_OBJID id) { return new EngineObject(id); }

CComPtr<IUnknown> makeCharacter(const store::PageText& text, int index) {
    std::array<int, LLE_INFO_SIZE> info{}; // in the order of the record's fields
    if (!LLEGetCharacter(text, index, info.data()))
        return nullptr;
    // The bit_cast compiles only if the record has exactly the size of the array, so a field added
    // to one side alone is caught at compile time.
    return static_cast<ICharacterObject*>(new Character(std::bit_cast<CharacterRecord>(info)));
}

} // namespace HM
