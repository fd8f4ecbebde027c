// The languages that the kernel knows, by their codes.
#pragma once

#include "platform/core/Types.h"
#include "toolkit/kernel/Results.h"

// Every number below LANGUAGE_COUNT is a language; only those that code refers to have a name here.
enum tagLANGUAGES : int {
    LANGUAGE_SEVERAL = -2,
    LANGUAGE_NONE = -1,
    LANGUAGE_ENGLISH = 0,
    LANGUAGE_GERMAN = 1,
    LANGUAGE_FRENCH = 2,
    LANGUAGE_DUTCH = 3,
    LANGUAGE_SWEDISH = 5,
    LANGUAGE_SPANISH = 10,
    LANGUAGE_ITALIAN = 13,
    LANGUAGE_ROMANIAN = 16,
    LANGUAGE_HUNGARIAN = 17,
    LANGUAGE_CZECH = 19,
    LANGUAGE_RUSSIAN = 36,
    LANGUAGE_BRAZILIAN = 45,
};
inline constexpr int LANGUAGE_COUNT = 123;

struct KernelLanguage {
    const char16_t* name;               // in English; to be translated
    const char* locale;                 // "de_DE"; also the name of its Hunspell dictionary
    const char* readerData;             // "deu", the name of its Tesseract data; empty where none exists
    const char* dictionaryPackage = ""; // Debian's, which brings the dictionary; empty where there is none
};

// Null for a number that is no language.
const KernelLanguage* KernelFindLanguage(int language);
// The system's 16-bit id of the language. Fails for one that has none.
int ChrGetLanguageInfo(int language, LANGID& id);
