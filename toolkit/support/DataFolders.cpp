#include "toolkit/support/DataFolders.h"

#include <cstdlib>
#include <sstream>

std::vector<std::string> toolkit::dataFolders() {
    const char* named = std::getenv("XDG_DATA_DIRS");
    std::istringstream names(named && *named ? named : "/usr/local/share:/usr/share");
    std::vector<std::string> folders;
    for (std::string folder; std::getline(names, folder, ':');)
        folders.push_back(folder);
    return folders;
}
