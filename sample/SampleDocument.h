// The document that the sample opens: pages drawn here, or pictures that somebody names.
#pragma once

#include "toolkit/host/HostObjects.h"

#include <string>
#include <vector>

// Letters, an invoice, an article … some recognised, some not, with notes and bookmarks.
void OpenSamplePages(IHDocument* document);
// Answers the file that is no picture, empty when all are open.
std::string OpenPictures(IHDocument* document, const std::vector<std::string>& files);
