// The readers of data that comes from outside, in the form that a fuzzer needs.
#pragma once

#include "tests/ScratchFolder.h"
#include "tests/controls/HostedControl.h"
#include "tests/editor/RecognisedDocument.h"

#include <span>
#include <string>
#include <vector>

namespace fuzz {

using Input = std::string;

// What readers need around them. Temporary files go into its folder.
struct Bench {
    Bench();
    ~Bench();
    std::u16string fileWith(const Input& contents) const; // returns its path

    const ScratchFolder folder;
    const std::u16string formerTemporaryFolder;
    platform::Robot robot;
    const RegisteredLibrary library;
    const RecognisedDocument document; // for the controls to show
    bool isSearching = false;          // a target may then spare most inputs its slowest steps
};

struct Target {
    const char* name;
    // Reads the input, and uses what was read as the program would. False when the reader refuses it.
    bool (*read)(Bench& bench, const Input& input);
    // Sound inputs to start from, made by our own writers where there are any.
    std::vector<Input> (*seeds)(Bench& bench);
};

std::span<const Target> targets();

// The contents of the files in a folder below tests/; none when it is missing.
std::vector<Input> inputsIn(const std::string& folder);

} // namespace fuzz
