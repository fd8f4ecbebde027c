// The options of a converter, and the dialog that changes them. The options are the format and encoding of
// the file, which the converter's name stands for.
#pragma once

#include "toolkit/framework/Dialogs.h"

#include <string>

namespace HM {

CComPtr<IUnknown> makeExportOptions(std::u16string converter); // IExportOptions
CComPtr<IUnknown> makeConverterOptionsDialog();
CComPtr<IUnknown> makeLanguageUser();

} // namespace HM
