// The sample without a window: scans go through the workflow into a text file.
#pragma once

#include <string>
#include <vector>

// The languages in which new documents are read, by the names of the recognition library's data: "deu+eng".
// False when one is unknown.
bool ChooseReadingLanguages(const std::string& codes);

// Whether that file is a picture or saved document, so that nothing may be written in its place.
bool HoldsScans(const std::u16string& file);

// Loads, recognises and exports: in the first format whose extension `output` has, else as UTF-8 text; but
// not under the name of a picture or another kind of file, nor in the place of a picture or saved document. A
// file or page that fails is named on standard error and the others go on. Returns the exit status: 0 when
// nothing failed.
int ExportPictures(const std::vector<std::u16string>& files, const std::u16string& output);
