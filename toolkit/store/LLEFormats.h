// Formats of letters. Equal formats have equal numbers in the whole process, so a letter carries its format
// with it wherever it goes.
#pragma once

#include "platform/core/Text.h"

struct LLEFontAttr {
    CString name = _T("Times New Roman");
    int family = 0;
    int pitch = 0;
    bool operator==(const LLEFontAttr&) const = default;
};

// `mask` says which of the members are valid, in their order: 0x1 size, 0x2 style …
struct LLECharFormat {
    DWORD mask = 0xFFF;
    int size = 1000; // in 1/100 pt
    int style = 0;   // 1 bold, 2 italic
    int underline = 0;
    int strikeOut = 0;
    int position = 1; // 1 normal, 2 sub-, 3 superscript
    int textColour = int(0x80000000);
    int background = int(0xFF000002);
    int language = -1;
    int spacing = 0;  // twips
    int scale = 1000; // 1/10 %
    int unused = 0;
    int smallCapitals = 0;
    bool operator==(const LLECharFormat&) const = default;
};

struct LLELetterFormat {
    LLEFontAttr font;
    LLECharFormat character;
    bool operator==(const LLELetterFormat&) const = default;
};

int LLEFormatNumber(const LLELetterFormat& format);
const LLELetterFormat& LLEFormatOf(int number); // the first format for an unknown number
