// What has been done so far, a line an action. It is on the disk at once, since the next action may be the
// last.
#pragma once

#include "platform/core/Text.h"

#include <fstream>
#include <string>

class Journal {
public:
    explicit Journal(const std::string& path) : file(path) {}

    // What happens while this stands is indented below its title.
    class Entry {
    public:
        Entry(Journal& journal, const std::string& title) : journal(journal) {
            journal.file << '\n' << std::string(2 * journal.depth++, ' ') << title << std::flush;
        }
        ~Entry() { --journal.depth; }

    private:
        Journal& journal;
    };

    void detail(const std::string& text) { file << ' ' << text << std::flush; }
    void detail(std::u16string_view text) { detail(platform::toUtf8(text)); }
    void detail(int number) { detail(std::to_string(number)); }

private:
    std::ofstream file;
    size_t depth = 0;
};
