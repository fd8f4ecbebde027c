// Starting and stopping the kernel, and its folders. 0 is success, failures are negative.
#pragma once

#include "platform/core/Types.h"

#include <string>

// Counted: the last stop releases the dictionaries. A stop without a start is harmless.
int krnInitPart(int reserved1, int reserved2);
int KernelQuitPart();

// The folder in which the toolkit is installed, and that of temporary files; with a separator at the end.
std::u16string KernelHomeFolder();
int krnGetHomePathW(WCHAR* path, int size);
int krnGetTmpPathW(WCHAR* path, int size);
