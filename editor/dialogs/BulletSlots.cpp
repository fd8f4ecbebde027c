/*
 * Holds the bullet and numbering formats that the whole process shares, converts them to and from
 * paragraph formats, and keeps them in the application's profile. The live tables start as copies
 * of the built-in ones. Each is paired with a record of what was last loaded or saved, and loading
 * replaces only those values that still equal this record, so an unsaved change survives. Saving
 * writes the live values and makes them the new record. Stored data is checked before it reaches a
 * table.
 */
#include "editor/dialogs/BulletSlots.h"

#include "editor/dialogs/UnitChecks.h"
#include "platform/mfc/App.h"

#include <bit>
#include <memory>

namespace {

constexpr int builtInDistance = 360;

// The position stays 0 and isExplicit stays off, so a built-in slot follows the paragraph it is
// applied to. Its text and its wrapped lines both begin at 360 twips, a quarter of an inch.
constexpr CHLEBulletSlot BuiltIn(int nKind, WCHAR bullet, WCHAR after) {
    CHLEBulletSlot slot;
    slot.kind = nKind;
    slot.character = bullet;
    slot.after[0] = after;
    slot.reserved[2] = 1;
    slot.distance = slot.left = builtInDistance;
    return slot;
}
constexpr CHLEBulletSlot Bullet(WCHAR bullet) { return BuiltIn(LLE_LIST_BULLET, bullet, 0); }
constexpr CHLEBulletSlot Number(int nKind, WCHAR after) { return BuiltIn(nKind, 0, after); }

} // namespace

// The index matters: it is part of the name under which a slot is stored, and it picks the default
// that replaces an unusable one.
constexpr HLESlotTable DefaultBulletSlots = {CHLEBulletSlot(), Bullet(u'•'), Bullet(u'o'), Bullet(u'▪'),
                                             Bullet(u'❑'),     Bullet(u'❖'), Bullet(u'➢'), Bullet(u'✓')};
constexpr HLESlotTable DefaultNumberingSlots = {CHLEBulletSlot(),
                                                Number(LLE_LIST_DECIMAL, u'.'),
                                                Number(LLE_LIST_DECIMAL, u')'),
                                                Number(LLE_LIST_CAPITALROMAN, u'.'),
                                                Number(LLE_LIST_CAPITALLETTERS, u'.'),
                                                Number(LLE_LIST_SMALLLETTERS, u')'),
                                                Number(LLE_LIST_SMALLLETTERS, u'.'),
                                                Number(LLE_LIST_SMALLROMAN, u'.')};

// These must start equal to the known values in StoredTable. Otherwise the first load would take
// the difference for an unsaved change and ignore what is stored.
HLESlotTable BulletSlotTable = DefaultBulletSlots, NumberingSlotTable = DefaultNumberingSlots;
int LastBulletSlot = 1, LastNumberingSlot = 1;

// The index is not checked here, so whoever sets it must keep it from 0 to 7.
void GetLastBulletsFormat(CHLEBulletSlot& slot) { slot = BulletSlotTable[size_t(LastBulletSlot)]; }
void GetLastNumberingFormat(CHLEBulletSlot& slot) { slot = NumberingSlotTable[size_t(LastNumberingSlot)]; }

// IsUsable applies this limit too: a stored lettered slot that starts at 781 gives way to the
// built-in one.
int HLEGetMaxStartNumber(int nKind) {
    return nKind == LLE_LIST_SMALLLETTERS || nKind == LLE_LIST_CAPITALLETTERS ? 780 : 32767;
}

// ---- paragraphs ----

void ParaFormatToBullets(const LLEParaFormat& format, CHLEBulletSlot& slot) {
    slot = {};
    if (format.mask & LLE_PARA_LEFT)
        slot.left = format.left;
    // firstLine is relative to the left indent, while position counts from the margin: 720 and
    // -360 give 360. So left has to be read first.
    if (format.mask & LLE_PARA_FIRSTLINE)
        slot.position = slot.left + format.firstLine;
    // Assigns the base part only, which keeps the positions just read.
    if (format.mask & LLE_PARA_BULLETS)
        static_cast<_LS_BULLETS&>(slot) = format.bullets;
}

void BulletsToParaFormat(LLEParaFormat& format, const CHLEBulletSlot& slot) {
    // Read before the mask is widened below; after that, fields that were never set would pass for
    // valid ones.
    CHLEBulletSlot present;
    ParaFormatToBullets(format, present);
    format.mask |= LLE_PARA_BULLETS | LLE_PARA_LEFT | LLE_PARA_FIRSTLINE;
    if (slot.kind == LLE_LIST_NONE || !slot.isExplicit)
        format.mask |= LLE_PARA_KEEPEDGE; // the selected paragraphs may have different indents
    if (slot.kind == LLE_LIST_NONE) {
        format.bullets = {};
        // All lines move to where the first one began: a left indent of 720 with a first line of
        // -360 becomes 360 and 0.
        format.left = present.position;
        format.firstLine = 0;
        return;
    }
    format.bullets = slot;
    // With a present position of 360 and a distance of 360, an automatic slot gives 720 and -360,
    // so the number stays at 360. An explicit slot at 200 with left 500 gives 500 and -300.
    format.left = slot.isExplicit ? slot.left : present.position + slot.distance;
    format.firstLine = slot.isExplicit ? slot.position - slot.left : -slot.distance;
}

// ---- settings ----

namespace {

// A slot is stored as it lies in memory.
using StoredSlot = std::array<BYTE, 76>;
// ReadSlot rejects data of any other size, so a new member would discard what users have stored.
// Members that merely change places are not noticed here.
static_assert(sizeof(CHLEBulletSlot) == sizeof(StoredSlot) && std::endian::native == std::endian::little);

struct StoredTable {
    LPCWSTR pszSlots, pszLast;
    HLESlotTable& slots;
    const HLESlotTable& defaults;
    int& nLast;
    // As last loaded or saved. Whatever differs from these is a change that is not saved yet.
    HLESlotTable knownSlots = defaults;
    int nKnownLast = 1;

    CString GetSlotName(size_t nSlot) const {
        CString strName;
        strName.Format(u"%s%d", pszSlots, nSlot);
        return strName;
    }
};
StoredTable bullets{u"BulData", u"BulLast", BulletSlotTable, DefaultBulletSlots, LastBulletSlot};
StoredTable numbering{u"NumData", u"NumLast", NumberingSlotTable, DefaultNumberingSlots, LastNumberingSlot};

bool IsWithin(int nValue, int nLower, int nUpper) { return nValue >= nLower && nValue <= nUpper; }

// The range of kinds relies on the numbering constants being consecutive. The distance may be
// twice the maximum because it can span from the lowest position to the highest.
bool IsUsable(const CHLEBulletSlot& slot, bool bNumbered) {
    const bool bKind = bNumbered ? IsWithin(slot.kind, LLE_LIST_DECIMAL, LLE_LIST_CAPITALLETTERS)
                                 : slot.kind == LLE_LIST_BULLET && IsWithin(slot.character, 1, 0xFFFF);
    return bKind && IsWithin(slot.start, 0, HLEGetMaxStartNumber(slot.kind)) &&
           IsWithin(slot.distance, 0, 2 * HLE_MAX_LENGTH) &&
           IsWithin(slot.position, -HLE_MAX_LENGTH, HLE_MAX_LENGTH) &&
           IsWithin(slot.left, -HLE_MAX_LENGTH, HLE_MAX_LENGTH);
}

CHLEBulletSlot ReadSlot(LPCWSTR pszSection, LPCWSTR pszName, const CHLEBulletSlot& builtIn) {
    BYTE* pData = nullptr;
    UINT nSize = 0;
    AfxGetApp()->GetProfileBinary(pszSection, pszName, &pData, &nSize);
    // GetProfileBinary allocates the buffer with new[] and leaves it to the caller; this frees it
    // on every return.
    const std::unique_ptr<BYTE[]> owner(pData);
    StoredSlot bytes;
    if (!pData || nSize != bytes.size())
        return builtIn;
    std::copy_n(pData, nSize, bytes.begin());
    auto slot = std::bit_cast<CHLEBulletSlot>(bytes);
    // Stored texts may lack their final zero, and reading them would then run past the array.
    slot.before[std::size(slot.before) - 1] = slot.after[std::size(slot.after) - 1] = 0;
    return IsUsable(slot, builtIn.IsNumbered()) ? slot : builtIn;
}

template <class Value>
void TakeUnlessChanged(Value& live, Value& known, const Value& stored) {
    // With known 1, live 4 and stored 2, live stays 4 and known becomes 2, so the change still
    // counts as unsaved at the next load. Had live been 1, it would now be 2.
    if (live == known)
        live = stored;
    known = stored;
}

void Load(LPCWSTR pszSection, StoredTable& table) {
    for (size_t n = 1; n < HLE_SLOT_COUNT; ++n)
        TakeUnlessChanged(table.slots[n], table.knownSlots[n],
                          ReadSlot(pszSection, table.GetSlotName(n), table.defaults[n]));
    // A stored value outside 1 to 7, such as 9, becomes 1.
    const int nLast = int(AfxGetApp()->GetProfileInt(pszSection, table.pszLast, 1));
    TakeUnlessChanged(table.nLast, table.nKnownLast, IsWithin(nLast, 1, HLE_SLOT_COUNT - 1) ? nLast : 1);
}

void Save(LPCWSTR pszSection, StoredTable& table) {
    // From here on nothing counts as changed, so a later load may replace any of these values.
    table.knownSlots = table.slots;
    table.nKnownLast = table.nLast;
    for (size_t n = 1; n < HLE_SLOT_COUNT; ++n) {
        auto bytes = std::bit_cast<StoredSlot>(table.slots[n]);
        AfxGetApp()->WriteProfileBinary(pszSection, table.GetSlotName(n), bytes.data(), UINT(bytes.size()));
    }
    AfxGetApp()->WriteProfileInt(pszSection, table.pszLast, table.nLast);
}

} // namespace

void LoadBulletsSettings(LPCWSTR pszSection) { Load(pszSection, bullets); }
void LoadNumberingSettings(LPCWSTR pszSection) { Load(pszSection, numbering); }
void SaveBulletsSettings(LPCWSTR pszSection) { Save(pszSection, bullets); }
void SaveNumberingSettings(LPCWSTR pszSection) { Save(pszSection, numbering); }
