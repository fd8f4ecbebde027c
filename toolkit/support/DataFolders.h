// Where packages install what all programs of a desktop share: application entries, dictionaries.
#pragma once

#include <string>
#include <vector>

namespace toolkit {

std::vector<std::string> dataFolders(); // as $XDG_DATA_DIRS names them

} // namespace toolkit
