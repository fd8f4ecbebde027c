#include "toolkit/host/OutputFile.h"

#include "platform/core/Text.h"

OutputFile OutputFile::fixed(std::u16string path, const Written& last) {
    OutputFile file(path);
    file.wanted = std::move(path);
    file.expected = platform::FileStamp();
    if (last.stamp && platform::stampOf(last.path) == last.stamp) {
        file.path = last.path;
        file.expected = last.stamp;
    } else if (platform::stampOf(file.path)) {
        file.takeNextName();
    }
    return file;
}

bool OutputFile::takeNextName() {
    if (wanted.empty())
        return false;
    const platform::PathParts parts = platform::splitPath(wanted);
    int number = 2;
    do
        path = platform::format(u"%s%s (%d)%s", {parts.folder, parts.name, number++, parts.extension});
    while (platform::stampOf(path));
    expected = platform::FileStamp();
    return true;
}
