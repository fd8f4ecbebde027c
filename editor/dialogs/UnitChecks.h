// Reading, stepping and checking what a person has typed into the fields of the editor's dialogs.
#pragma once

#include "editor/view/controls/HLEUnitEdit.h"

inline constexpr int HLE_MAX_LENGTH = 31680; // 22 inches, in twips

// Makes the field show lengths in that unit, with two decimals.
void HLESetEditUnit(CHLEUnitEdit& edit, int nUnit);
bool HLEIsBlank(const CWnd& field);

// As CHLEUnitEdit::GetValue, but a field that nobody has edited gives back exactly the value that it was
// given, although it shows it rounded.
int HLEReadUnitEdit(CHLEUnitEdit& edit, int& nTwips);

// Answers UDN_DELTAPOS: moves the field to the next step, by default that of its unit. Returns the new value.
int HLESpinUnitEdit(CHLEUnitEdit& edit, const NMHDR* pSpin, int nLower, int nUpper, int nStep = 0);
bool HLEIsSpinUp(const NMHDR* pSpin);

// TRUE with the value when the field holds a length within the limits; an empty field counts as 0.
// Otherwise the field is refused.
BOOL HLEValidateUnitEdit(CHLEUnitEdit& edit, int nLower, int nUpper, int& nTwips);

// These say what is wrong, then select the field's text and give it the focus. They return FALSE.
BOOL HLERefuseField(CWnd& field, UINT nMessageID);
BOOL HLERefuseField(CWnd& field, UINT nMessageID, const CString& strLower, const CString& strUpper);
BOOL HLERefuseField(CWnd& field, UINT nMessageID, int nLower, int nUpper);
void HLESelectField(CWnd& field);
