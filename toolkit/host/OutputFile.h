// The file that a step writes. One that is fixed in a workflow file, which runs again and again, replaces
// only what the same workflow wrote under that name for this document the last time, and only with an output
// that lacks none of its pages. Anything else keeps its place, and the step takes the next free name.
#pragma once

#include "platform/core/Files.h"
#include "toolkit/host/RunProgress.h"

#include <map>
#include <memory>
#include <string>
#include <tuple>

class OutputFile {
public:
    struct Written {
        std::u16string path;
        platform::FileStamp stamp;
        PageSet pages;
    };
    // By workflow file, the path that is fixed there, and how many steps before this one name the same.
    using Record = std::map<std::tuple<std::u16string, std::u16string, size_t>, Written>;

    OutputFile() = default;
    explicit OutputFile(std::u16string path) : path(std::move(path)) {} // whatever is there
    static OutputFile fixed(std::u16string path, Written& last, const PageSet& pages);
    // The document's own file, to which the name that is fixed in the workflow has led before.
    static OutputFile own(std::u16string path, std::u16string fixedPath);

    // After another file has taken the place of the expected one: false when the path may not be changed.
    bool takeNextName();
    void remember(const platform::FileStamp& stamp, PageSet pages) const; // once it is written
    bool isElsewhere() const { return !wanted.empty() && !platform::samePath(path, wanted); }

    std::u16string path;
    std::optional<platform::FileStamp> expected; // that it may replace

private:
    std::u16string wanted; // of a fixed one
    Written* last = nullptr;
};
