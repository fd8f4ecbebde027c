/*
 * Settles where a step writes and which file it may replace there: `expected` holds that file's
 * stamp, or an empty one if no file may be there.
 */
#include "toolkit/host/OutputFile.h"

#include "platform/core/Text.h"

#include <algorithm>

OutputFile OutputFile::fixed(std::u16string path, Written& last, const PageSet& pages) {
    OutputFile file(path);
    file.wanted = std::move(path);
    file.last = &last;
    file.expected = platform::FileStamp();
    // With last pages 1 and 2, an output of 1, 2 and 3 may replace the file, but one of 1 and 3
    // may not.
    if (last.stamp && platform::stampOf(last.path) == last.stamp &&
        std::ranges::includes(pages, last.pages, std::owner_less<>())) {
        file.path = last.path;
        file.expected = last.stamp;
    } else if (platform::stampOf(file.path)) {
        file.takeNextName();
    }
    return file;
}

OutputFile OutputFile::own(std::u16string path, std::u16string fixedPath) {
    OutputFile file(std::move(path));
    file.wanted = std::move(fixedPath);
    return file;
}

bool OutputFile::takeNextName() {
    if (!last)
        return false;
    const platform::PathParts parts = platform::splitPath(wanted);
    // "Report.pdf" leads to "Report (2).pdf", then "Report (3).pdf", always counted from the
    // wanted name.
    int number = 2;
    do
        path = platform::format(u"%s%s (%d)%s", {parts.folder, parts.name, number++, parts.extension});
    while (platform::stampOf(path));
    expected = platform::FileStamp();
    return true;
}

void OutputFile::remember(const platform::FileStamp& stamp, PageSet pages) const {
    if (last)
        *last = {path, stamp, std::move(pages)};
}
