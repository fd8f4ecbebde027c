// What the kernel's functions return besides 0, which is success. Failures are negative.
#pragma once

inline constexpr int KERNEL_FAILED = -1;
inline constexpr int KERNEL_WORD_KNOWN = int(0x8004D00D); // the user dictionary has the word already
inline constexpr int KERNEL_WORD_ABSENT = 0x4D00B;        // it doesn't have the word that was to be removed
