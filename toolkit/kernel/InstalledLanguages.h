// Which languages this machine can read and check, and the Debian packages that bring what is missing.
#pragma once

#include "toolkit/kernel/Languages.h"

#include <string>
#include <vector>

// As things are when the object is made.
class InstalledLanguages {
public:
    InstalledLanguages();

    bool canRead(int language) const;
    // Empty for what is installed, and for what no package brings.
    std::string missingData(int language) const;
    std::string missingDictionary(int language) const;
    // The same as sentences for the person.
    std::u16string dataNotice(int language) const;
    std::u16string dictionaryNotice(int language) const;

private:
    const std::vector<std::string> readerData;
};
