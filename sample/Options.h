// The command line.
#pragma once

#include <optional>
#include <string>
#include <vector>

struct Options {
    bool help = false;
    std::string picture;     // the file that gets what the window would show
    std::u16string exported; // the file that gets the text of the pictures
    std::string languages;   // in which they are read: "deu+eng"
    std::vector<std::u16string> files;
};

extern const char usage[];

std::optional<Options> ParseOptions(int count, char** arguments); // none when they make no sense
