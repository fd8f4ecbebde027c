// The languages in which documents are read. The person's choice is kept and given to each new document.
#pragma once

#include "sample/Session.h"

void UseKeptLanguages();                            // for the documents to come
void ChooseLanguages(HWND owner, Session& session); // for the active document and those to come
// For the interface and for reading, each until the person has chosen another. Pages are read in it once its
// recognition data are installed, and in English beside it where it is written in other letters than Latin
// ones.
void StartInDesktopLanguage(Session& session);
