// Where the sample keeps the files that the workflow bar asks its host for: a folder for each kind, beside
// the settings.
#pragma once

#include "frame/control/CmnVisual.h"

#include <string>
#include <vector>

// Creates the folders and names them in the settings that the bar's dialogs start from.
void OpenResourceFolders();

std::u16string ResourceFolder(RESOURCE_TYPE type);             // empty while no settings are kept
std::vector<std::u16string> ResourceFiles(RESOURCE_TYPE type); // full paths, sorted
