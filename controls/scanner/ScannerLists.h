// The drop-down lists of the scanner's windows. Every entry carries its value as item data.
#pragma once

#include "frame/control/CmnVisual.h"
#include "platform/mfc/Controls.h"

CString LoadText(UINT nID);
int AddEntry(CComboBox& combo, LPCWSTR text, LONG nData); // returns its index
LONG SelectedData(const CComboBox& combo);                // -1 without a selection
int FindData(const CComboBox& combo, LONG nData);         // -1 when no entry has it
void FillUnitList(CComboBox& combo, eUnitType eSelected);
// Makes the dropped list 200 pixels high and wide enough for its entries.
void SizeComboBox(CComboBox& combo);
