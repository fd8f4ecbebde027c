// What the sample and its controls remember from one run to the next. All of it lies in the registry.
#pragma once

#include "platform/com/Streams.h"

#include <string>

// Keeps the registry in a file from now on; without this call nothing is kept. A damaged file is set aside:
// returns its new path, else nothing.
std::u16string OpenSettings();
std::u16string SettingsFolder(); // of that file; empty while nothing is kept

int ReadSetting(LPCWSTR name, int otherwise);
void WriteSetting(LPCWSTR name, int value);
std::u16string ReadTextSetting(LPCWSTR name, LPCWSTR otherwise = u"");
void WriteTextSetting(LPCWSTR name, LPCWSTR text);

// The properties of a control. A null control is passed over.
CComPtr<IStream> SavedProperties(LPCWSTR name); // null when there are none
void LoadControl(LPCWSTR name, IUnknown* control);
void SaveControl(LPCWSTR name, IUnknown* control);
