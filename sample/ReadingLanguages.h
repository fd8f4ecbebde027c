// The languages in which documents are read. The person's choice is kept and given to each new document.
#pragma once

#include "sample/Session.h"

void UseKeptLanguages();                            // for the documents to come
void ChooseLanguages(HWND owner, Session& session); // for the active document and those to come
// At the first start: for reading and for the interface, if it is installed for both.
void StartInDesktopLanguage(Session& session);
