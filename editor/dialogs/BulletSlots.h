// The seven bullet formats and seven numbering formats that the editor remembers, for the whole process.
#pragma once

#include "toolkit/store/LLEFormats.h"

#include <array>

// A list format with its positions, in twips from the left margin.
struct CHLEBulletSlot : _LS_BULLETS {
    int position = 0;   // of the bullet or number
    int left = 0;       // of the wrapped lines
    int isExplicit = 0; // the positions were chosen by the user; otherwise they follow the paragraph

    bool operator==(const CHLEBulletSlot&) const = default;
};

inline constexpr int HLE_SLOT_COUNT = 8; // slot 0 stands for no list
using HLESlotTable = std::array<CHLEBulletSlot, HLE_SLOT_COUNT>;

extern const HLESlotTable DefaultBulletSlots, DefaultNumberingSlots;
extern HLESlotTable BulletSlotTable, NumberingSlotTable;
extern int LastBulletSlot, LastNumberingSlot;

void GetLastBulletsFormat(CHLEBulletSlot& slot);
void GetLastNumberingFormat(CHLEBulletSlot& slot);

void ParaFormatToBullets(const LLEParaFormat& format, CHLEBulletSlot& slot);
// Sets the list and both left indents. A slot without a list leaves the first line where it is.
void BulletsToParaFormat(LLEParaFormat& format, const CHLEBulletSlot& slot);

// A stored slot that is missing or damaged becomes the built-in one. What another editor has changed and not
// yet saved stays.
void LoadBulletsSettings(LPCWSTR pszSection);
void LoadNumberingSettings(LPCWSTR pszSection);
void SaveBulletsSettings(LPCWSTR pszSection);
void SaveNumberingSettings(LPCWSTR pszSection);

int HLEGetMaxStartNumber(int nKind);
