// User and professional dictionaries. Both are word files: UTF-8 text with one word a line. A user dictionary
// may lie anywhere, also inside a compound file; the professional dictionary "Law" is the file "Law.words" in
// the kernel's dictionary folder. 0 is success.
#pragma once

#include "toolkit/kernel/RecognitionSettings.h"

#include <functional>
#include <optional>
#include <set>
#include <string>

using KernelWords = std::set<std::u16string, std::less<>>;

// Nothing for a file that is missing, too large or no word file.
std::optional<KernelWords> KernelReadWordFile(const std::u16string& path);

// Opens the user dictionary that the settings name for changes; a file that doesn't exist yet opens empty,
// a damaged one not at all. Changes reach a file only through KernelWriteUserDictionary.
int KernelOpenUserDictionary(int sid);
int KernelAddWord(int sid, int section, const WCHAR* word, int attributes);    // or KERNEL_WORD_KNOWN
int KernelRemoveWord(int sid, int section, const WCHAR* word, int attributes); // or KERNEL_WORD_ABSENT
int KernelWriteUserDictionary(int sid, const WCHAR* file, int format);
int KernelCloseUserDictionary(int sid);

std::u16string KernelDictionaryFolder();
// Nothing when no professional dictionary of that name is installed. Case doesn't matter.
std::optional<KernelWords> KernelReadProfDictionary(const std::u16string& name);
// The installed professional dictionaries in the order of their names. Both fail when there is no more.
int ChkGetFirstLangExtDict(KernelDictionaryName name, int& handle, int& count);
int ChkGetNextLangExtDict(int& handle, KernelDictionaryName name);
