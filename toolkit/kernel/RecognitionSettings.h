// The settings with which pages are recognised and proofread, as typed views of the named settings
// (Settings.h). 0 is success. A text that doesn't fit its buffer is a failure, never cut off.
#pragma once

#include "toolkit/kernel/Languages.h"
#include "toolkit/kernel/Settings.h"

#include <string>
#include <vector>

// The one language that is on, else LANGUAGE_NONE or LANGUAGE_SEVERAL. At first it is English.
int KernelGetLanguage(int sid, tagLANGUAGES* language);
// `flags` has LANGUAGE_COUNT elements, 1 for a language that is on.
int KernelGetLanguages(int sid, int* flags);
int KernelSetLanguages(int sid, const int* flags);
int KernelSetLanguages(int sid, const std::vector<int>& codes);
// The codes that are on, ascending.
std::vector<int> KernelLanguagesOf(int sid);
// The names of their Tesseract data, each once, whether installed or not, in the order in which they are
// tried.
std::vector<std::string> KernelReadingLanguages(int sid);
std::vector<std::string> KernelReadingLanguages(std::vector<int> codes);

// `section` may be null.
int KernelGetUserDictionaryName(int sid, WCHAR* file, int fileSize, char* section, int sectionSize);
int KernelSetUserDictionary(int sid, const WCHAR* file, const char* section);
std::u16string KernelUserDictionaryOf(int sid); // empty without one

inline constexpr int DICTIONARY_NAME_SIZE = 64;
using KernelDictionaryName = char[DICTIONARY_NAME_SIZE];
// `count` brings the room in `names` and receives the number of dictionaries; without `names` only the
// latter.
int KernelGetProfDictionaries(int sid, KernelDictionaryName* names, int& count);
int KernelSetProfDictionaries(int sid, const KernelDictionaryName* names, int count);
std::u16string KernelProfDictionariesOf(int sid); // "A;B;"

int KernelGetTrainingFile(int sid, WCHAR* file, int size);
int KernelSetTrainingFile(int sid, const WCHAR* file);
std::u16string KernelTrainingFileOf(int sid); // empty without one

// The fonts that recognised text may have, separated by ';'. At first there are none, which allows all.
int KernelSetFontNames(int sid, const WCHAR* names);
std::vector<std::u16string> KernelFontNames(int sid);

// What stands for an unreadable letter where text is shown or exported; at first '~'.
int KernelGetRejectionChar(int sid, WCHAR* character);
int KernelSetRejectionChar(int sid, WCHAR character);

inline constexpr int PROCESSING_AUTOMATIC = 0x40404, PROCESSING_SINGLECOLUMN = 0x40102,
                     PROCESSING_MULTICOLUMN = 0x40104, PROCESSING_TABLE = 0x40402,
                     PROCESSING_SPREADSHEET = 0x10201, PROCESSING_FORM = 0x1000000,
                     PROCESSING_CUSTOM = 0x10101;
// Every mode but the form's has a byte each for columns, tables and pictures. These bits have them looked
// for.
inline constexpr int PROCESSING_FINDCOLUMNS = 0x4, PROCESSING_ONETABLE = 0x200, PROCESSING_FINDTABLES = 0x400,
                     PROCESSING_FINDPICTURES = 0x40000;
int KernelGetProcessingMode(int sid, int* mode);
int KernelSetProcessingMode(int sid, int mode);
bool KernelIsLegalPleading(int sid); // one column, with line numbers in the margin
