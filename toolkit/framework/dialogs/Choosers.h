// Two dialogs that end with a text: the fonts that recognition may give to letters, and a folder.
#pragma once

#include "toolkit/framework/Dialogs.h"

namespace HM {

CComPtr<IUnknown> makeFontMapDialog(); // names are separated by ';'
CComPtr<IUnknown>
makeFolderDialog(); // filters are patterns separated by ';': the files to show beside the folders

} // namespace HM
