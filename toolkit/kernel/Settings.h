// The kernel's settings, by name. A settings identifier stands for a full set of values; what a set doesn't
// hold is read from set 0, then from the setting's preset. Negative results are failures.
#pragma once

#include "platform/core/Types.h"

int kGetSID(); // the set that is current in the process
int kSetSID(int sid);
int KernelCopySID(int sid);  // returns the new identifier
int KernelFreeSID(int sid);  // a copy takes its changes with it; set 0 stays
void KernelForgetSettings(); // every set has the presets again

using KSETTING = struct KernelSetting*; // valid for ever

int KernelFindSetting(int reserved1, const char* name, KSETTING* setting, int reserved2);
// The setting exists afterwards; one that did keeps its preset and values.
int KernelDeclareInt(KSETTING* setting, int reserved1, int reserved2, const char* name, int reserved3,
                     int preset, int reserved4);
int KernelDeclareText(KSETTING* setting, int reserved1, const char* name, int reserved2, const WCHAR* preset);
KSETTING KernelNumberSetting(const char* name); // the same, with 0 and an empty text as presets
KSETTING KernelTextSetting(const char* name);

int KernelReadInt(int sid, KSETTING setting, int* value);
int KernelReadText(int sid, KSETTING setting, const WCHAR** text); // valid until that value is written
int KernelWriteInt(int sid, KSETTING setting, int value);
int KernelWriteText(int sid, KSETTING setting, const WCHAR* text);
int KernelSettingsRevision(); // grows with every change of a value, in any set
