/*
 * Builds a table of installed programs from desktop entries and answers from it which programs
 * there are, what they are called and which one opens an extension. The table is read when first
 * needed and kept; asking for the full list reads it again, unless `setPrograms` has supplied one.
 * An entry must pass several tests to get in: it takes a file, needs no terminal and names a
 * program that can be run. Table order matters, since a lookup returns the first match and the
 * user's own folder comes before the system's.
 */
#include "toolkit/support/AppUtils.h"

#include "platform/core/Files.h"
#include "toolkit/support/DataFolders.h"

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <optional>
#include <sstream>

#include <unistd.h>

namespace toolkit {
namespace {

namespace fs = std::filesystem;

// Types that are not listed here add no extension; a program that opens only such types is still
// in the table, but is never found by extension.
constexpr std::pair<const char*, const char16_t*> extensionOfMediaType[] = {
    {"image/bmp", u".bmp"},  {"image/x-ms-bmp", u".bmp"},  {"image/png", u".png"},  {"image/jpeg", u".jpg"},
    {"image/tiff", u".tif"}, {"application/rtf", u".rtf"}, {"text/plain", u".txt"}, {"text/csv", u".csv"}};

std::vector<std::string> split(const std::string& text, char separator) {
    std::vector<std::string> parts;
    std::istringstream stream(text);
    // A separator at the end adds no empty part, so "image/png;image/bmp;" gives two; one in the
    // middle does, so "a;;b" gives three.
    for (std::string part; std::getline(stream, part, separator);)
        parts.push_back(part);
    return parts;
}

std::string environment(const char* name, const std::string& preset) {
    const char* value = std::getenv(name);
    // A variable that is set but empty counts as missing.
    return value && *value ? value : preset;
}

// The keys of the file's main group.
std::map<std::string, std::string> readKeys(const fs::path& file) {
    std::map<std::string, std::string> keys;
    std::ifstream input(file);
    bool inMainGroup = false;
    for (std::string line; std::getline(input, line);) {
        if (line.starts_with('['))
            inMainGroup = line == "[Desktop Entry]";
        else if (const size_t equals = line.find('='); inMainGroup && equals != line.npos)
            keys[line.substr(0, equals)] = line.substr(equals + 1);
    }
    return keys;
}

// The full path of a command line's program; empty when it is not installed.
std::string programOf(const std::string& command) {
    const bool quoted = command.starts_with('"');
    // For `"/opt/My App/run" %f` the name starts after the first quote and ends before the second.
    // Without quotes it ends at the first space, or with the command if there is none.
    const std::string name = command.substr(quoted, command.find(quoted ? '"' : ' ', 1) - quoted);
    for (const std::string& folder : split(environment("PATH", "/usr/bin"), ':')) {
        const fs::path path = fs::path(folder) / name; // an absolute name replaces the folder
        // Relative folders in PATH are passed over, so the result does not depend on the current
        // folder.
        if (path.is_absolute() && access(path.c_str(), X_OK) == 0)
            return path;
    }
    return {};
}

// "flatpak run org.paint %f", "env LANG=C paint %f": that program alone would open nothing.
bool onlyStartsAnother(const std::string& command) {
    const size_t end = command.starts_with('"') ? command.find('"', 1) : command.find(' ');
    const std::string rest = end == command.npos ? "" : command.substr(end + 1);
    // Only options, field codes such as %f and arguments that begin with @ may follow the program,
    // with or without quotes. In "flatpak run org.paint %f" the word "run" is enough to refuse the
    // entry. Empty parts, as between two spaces, do not count.
    return std::ranges::any_of(split(rest, ' '), [](const std::string& argument) {
        const size_t first = argument.find_first_not_of("\"'");
        return first != argument.npos && std::string_view("-%@").find(argument[first]) == argument.npos;
    });
}

std::optional<Program> readDesktopEntry(const fs::path& file) {
    auto keys = readKeys(file);
    // A missing key reads as an empty text here, so an entry without Exec fails the test for '%',
    // and `programOf` never gets an empty command.
    if (keys["Terminal"] == "true" || keys["Hidden"] == "true" ||
        keys["Exec"].find('%') == std::string::npos || onlyStartsAnother(keys["Exec"]))
        return std::nullopt;
    Program program{platform::fromUtf8(programOf(keys["Exec"])), platform::fromUtf8(keys["Name"]), {}};
    if (program.path.empty())
        return std::nullopt;
    const auto types = split(keys["MimeType"], ';');
    for (const auto& [type, extension] : extensionOfMediaType)
        if (std::ranges::count(types, type) > 0)
            program.extensions.push_back(extension);
    return program;
}

std::vector<Program> installedPrograms() {
    std::vector<std::string> folders = dataFolders();
    folders.insert(folders.begin(), environment("XDG_DATA_HOME", environment("HOME", "") + "/.local/share"));
    std::vector<Program> programs;
    for (const std::string& folder : folders)
        for (Program& program : readDesktopEntries(folder + "/applications"))
            if (std::ranges::count(programs, program.path, &Program::path) == 0)
                programs.push_back(std::move(program));
    return programs;
}

// Guards both `table` and `isGiven`.
std::mutex tableLock;
std::optional<std::vector<Program>> table;
bool isGiven = false; // by setPrograms

std::vector<Program> programs(bool afresh = false) {
    const std::lock_guard guard(tableLock);
    if (!table || (afresh && !isGiven))
        table = installedPrograms();
    // A copy, so that callers can go through it without the lock while another thread replaces the
    // table.
    return *table;
}

} // namespace

void setPrograms(std::vector<Program> programs) {
    const std::lock_guard guard(tableLock);
    table = std::move(programs);
    isGiven = true;
}

std::vector<Program> readDesktopEntries(const std::string& folder) {
    std::error_code failure;
    std::vector<fs::path> files;
    // A missing folder sets `failure` at once and gives an empty list; a later failure ends the
    // search but keeps the files found so far.
    for (fs::directory_iterator at(folder, failure); !failure && at != fs::end(at); at.increment(failure))
        if (at->path().extension() == ".desktop")
            files.push_back(at->path());
    // Folders list their files in no fixed order; sorting makes it repeatable which of two entries
    // for the same program wins.
    std::ranges::sort(files);

    std::vector<Program> programs;
    for (const fs::path& file : files)
        if (auto program = readDesktopEntry(file))
            programs.push_back(std::move(*program));
    return programs;
}

} // namespace toolkit

BOOL CAppUtils::GetFullAppExeNameList(CStringArray& paths) {
    paths.RemoveAll();
    for (const auto& program : toolkit::programs(true)) // some may have been installed meanwhile
        paths.Add(program.path);
    return TRUE;
}

CString CAppUtils::GetFriendlyAppName(LPCWSTR path) {
    if (!path)
        return {};
    // A program from the table gives its name even when that is empty; only paths outside the
    // table fall back to the file name.
    for (const auto& program : toolkit::programs())
        if (platform::samePath(program.path, path))
            return program.name;
    const DWORD attributes = GetFileAttributesW(path);
    if (attributes == INVALID_FILE_ATTRIBUTES || (attributes & FILE_ATTRIBUTE_DIRECTORY))
        return {};
    return platform::splitPath(path).name;
}

// When several programs open the extension, the first in the table is returned. A null extension
// matches nothing.
CString CAppUtils::GetTargetAppFromExtension(LPCWSTR extension) {
    for (const auto& program : toolkit::programs())
        for (const auto& known : program.extensions)
            if (extension && platform::sameText(known, extension))
                return program.path;
    return {};
}
