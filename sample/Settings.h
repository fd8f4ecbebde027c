// What the sample and its controls remember from one run to the next. All of it lies in the registry.
#pragma once

#include "platform/core/Types.h"

#include <span>
#include <string>
#include <vector>

// Keeps the registry in a file from now on. A damaged file is set aside; without this call nothing is kept.
void OpenSettings();
std::u16string SettingsFolder(); // of that file; empty while nothing is kept

int ReadSetting(LPCWSTR name, int otherwise);
void WriteSetting(LPCWSTR name, int value);
std::vector<uint8_t> ReadBytesSetting(LPCWSTR name); // empty when there is none
void WriteBytesSetting(LPCWSTR name, std::span<const uint8_t> bytes);
