// The working file of an open document: a temporary compound file that holds its embedded files, and its
// pages once it has been closed with unsaved changes.
#pragma once

#include "toolkit/store/Document.h"
#include "toolkit/store/EmbeddedKinds.h"

#include <string>
#include <vector>

namespace HM {

// A new, empty file that only this user can read; an empty name on failure.
std::u16string createWorkingFile();
// Creates the document's when it is first asked for.
const std::u16string& workingFileOf(store::Document& document);
void deleteWorkingFile(store::Document& document);

// For toolkit::readStream and writeStream, and for the kernel. With an empty name: what all of that kind
// begin with.
std::u16string embeddedPath(store::Document& document, LONG kind, const std::u16string& name);
std::vector<std::u16string> embeddedNames(const store::Document& document, LONG kind); // sorted
// Copies the file into the document, in place of one of the same kind and name.
HRESULT embedFile(store::Document& document, LONG kind, const std::u16string& file,
                  const std::u16string& name);

} // namespace HM
