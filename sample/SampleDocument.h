// The document that the sample opens: pages drawn here, or pictures that somebody names.
#pragma once

#include "toolkit/host/HostObjects.h"

#include <string>
#include <vector>

// Letters, an invoice, an article … some recognised, some not, with notes and bookmarks.
void OpenSamplePages(IHDocument* document);
void PutSamplePaperOnScanner(IHApplication* application);
// Opens what can be opened. Returns a line for each other file, with its name and the reason.
std::u16string OpenPictures(IHDocument* document, const std::vector<std::string>& files);
