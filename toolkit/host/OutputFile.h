// The file that a step writes. One that is fixed in a workflow file, which runs again and again, replaces
// only what the same step wrote for this document the last time; anything else keeps its place, and the step
// takes the next free name.
#pragma once

#include "platform/core/Files.h"

#include <map>
#include <memory>
#include <string>
#include <utility>

class OutputFile {
public:
    struct Written {
        std::u16string path;
        platform::FileStamp stamp;
    };
    using Record = std::map<std::pair<std::u16string, size_t>, Written>; // by workflow file and step

    OutputFile() = default;
    explicit OutputFile(std::u16string path) : path(std::move(path)) {} // whatever is there
    static OutputFile fixed(std::u16string path, const Written& last);

    // After another file has taken the place of the expected one: false when the path may not be changed.
    bool takeNextName();
    bool isFixed() const { return !wanted.empty(); }
    bool isElsewhere() const { return !wanted.empty() && path != wanted; }

    std::u16string path;
    std::optional<platform::FileStamp> expected; // that it may replace

private:
    std::u16string wanted; // of a fixed one
};
