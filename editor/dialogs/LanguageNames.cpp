/*
 * Finds the text that names a language by adding its offset within a run of numbers to the first
 * string id of that run.
 */
#include "editor/dialogs/LanguageNames.h"

namespace {

// Runs of languages whose names have consecutive string ids.
constexpr struct {
    int nFirst, nLast;
    UINT nFirstID;
} runs[] = {{0, 36, 27689},   {37, 37, 27735},   {38, 38, 27753},  {39, 47, 27726},
            {48, 64, 27736},  {65, 70, 27754},   {71, 97, 27761},  {98, 98, 27789},
            {99, 112, 27791}, {113, 113, 27405}, {114, 118, 27806}};

} // namespace

CString GetLanguageName(int nLanguage) {
    CString strName;
    // Language 40 lies in the run from 39, so its id is 27726 + 1 = 27727.
    for (const auto& run : runs)
        if (nLanguage >= run.nFirst && nLanguage <= run.nLast)
            strName.LoadString(run.nFirstID + UINT(nLanguage - run.nFirst));
    return strName;
}
