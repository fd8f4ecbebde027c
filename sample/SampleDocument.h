// The document that the sample opens: pages drawn here, or pictures that somebody names.
#pragma once

#include "toolkit/host/HostObjects.h"

#include <string>
#include <vector>

// Letters, an invoice, an article … some recognised, some not, with notes and bookmarks.
void AddSamplePages(IHDocument* document);
// False names a file that is no picture, and leaves it out.
bool AddPicture(IHDocument* document, const std::string& path);
