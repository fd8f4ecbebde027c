// Texts that a dialog gets after it has been made from its template.
#pragma once

#include "platform/core/Types.h"

// After a change of language: gives each control the text that it has in the current language's template. A
// control that has no text there, or no id, stays as it is. All languages share the places of the controls.
void ReloadTemplateTexts(HWND hDialog, UINT nTemplateID);

// For a label or button whose text is a string. Its translator has not seen the dialog, so where the mnemonic
// is that of another label or button, it moves to a free letter.
void SetDialogLabel(HWND hControl, UINT nStringID);
