// The library's small controls: scanner settings, converter options, fonts, folders, characters. Each is
// created when it is needed.
#pragma once

#include "platform/atl/Host.h"
#include "sample/Session.h"

#include <string>

void ChooseScanner(HWND owner, Session& session);
void ShowScannerSettings(HWND owner, Session& session);
void ShowScannerProperties(HWND owner);
bool IsScannerSimulated(const Session& session);
void PutPaperOnScanner(HWND owner, Session& session); // the simulated one; the pictures of a folder
std::vector<std::shared_ptr<store::Picture>> PaperIn(const std::u16string& folder);
void ChooseExportFormat(HWND owner, Session& session);
void ChooseFonts(HWND owner, Session& session);
// Opens `window`, or closes it when it is open. The character chosen in it goes to the clipboard.
void ShowCharacters(HWND owner, Session& session, CAxWindow& window);
