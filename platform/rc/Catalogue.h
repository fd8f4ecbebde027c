// Gettext catalogues: the translations that are applied to a script's texts, and the template that lists
// those texts for translators.
#pragma once

#include "platform/rc/Source.h"

#include <map>
#include <string>
#include <vector>

namespace rc {

struct Message {
    std::u16string context; // tells equal English texts apart; mostly empty
    std::u16string text;
    auto operator<=>(const Message&) const = default;
};

// An entry of a .po or .pot file.
struct Entry {
    Message message;
    std::u16string translation;
    std::string files; // that use the message
    bool fuzzy = false;
};
std::vector<Entry> readEntries(Files& files, const std::string& path);

class Catalogue {
public:
    void read(Files& files, const std::string& path);

    // English stays where the translation is missing, empty or marked fuzzy.
    std::u16string translate(const Message& message, const std::string& usedIn);
    // Every message that was asked for, in order of first use, in the form of a .pot file.
    std::string templateText() const;

private:
    std::map<Message, std::u16string> translations;
    std::vector<Message> used;
    std::map<Message, std::string> firstUse;
};

} // namespace rc
