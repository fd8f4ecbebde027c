// The library's controls that only open a dialog: scanner settings, converter options, fonts, folders. Each
// is created when it is needed.
#pragma once

#include "sample/Session.h"

#include <string>

void ShowScannerSettings(HWND owner, Session& session);
void ShowScannerProperties(HWND owner);
void PutPaperOnScanner(HWND owner, Session& session); // the pictures of a folder
void ChooseExportFormat(HWND owner, Session& session);
void ChooseFonts(HWND owner, Session& session);
