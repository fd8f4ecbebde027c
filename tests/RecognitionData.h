// Makes it look as if just these recognition data were installed, whatever the machine has: "eng", "deu" …
#pragma once

#include "tests/ScratchFolder.h"

#include <cstdlib>
#include <fstream>

class RecognitionData {
public:
    explicit RecognitionData(std::initializer_list<const char*> names) {
        for (const char* name : names)
            std::ofstream(folder.path() + "/" + name + ".traineddata") << "only to be listed";
        setenv(variable, folder.path().c_str(), 1);
    }
    ~RecognitionData() { setenv(variable, before.c_str(), 1); }

private:
    static constexpr char variable[] = "TESSDATA_PREFIX";
    const std::string before = std::getenv(variable);
    const ScratchFolder folder;
};
