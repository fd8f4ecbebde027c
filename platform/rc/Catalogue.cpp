/*
 * Reads gettext entries into a table of translations and writes a template of the messages that
 * were asked for. readEntries turns the lines of a file into entries, Catalogue::read keeps the
 * usable ones, and translate looks a message up and notes its first use. templateText lists these
 * notes, so it must run after the translate calls whose messages it is to contain. unquote and
 * quote undo each other by way of the same two parallel strings.
 */
#include "platform/rc/Catalogue.h"

#include "platform/core/Utf8.h"

#include <algorithm>
#include <sstream>

namespace rc {
namespace {

// The characters that a backslash stands before, and what they mean then.
constexpr std::string_view escaped = "ntr\"\\", meant = "\n\t\r\"\\";

std::u16string unquote(std::string_view line, const Place& place) {
    const size_t first = line.find('"'), last = line.rfind('"');
    if (first == last)
        throw Fault(place, "expected a text in quotation marks");
    std::string text;
    // A backslash right before the closing quotation mark moves i to last and is refused, so the
    // mark itself is never taken into the text.
    for (size_t i = first + 1; i < last; ++i) {
        if (line[i] != '\\')
            text += line[i];
        else if (const size_t kind = escaped.find(line[++i]); kind != escaped.npos && i < last)
            text += meant[kind];
        else
            throw Fault(place, std::string("unknown escape \\") + line[i]);
    }
    bool valid = true;
    std::u16string result = platform::decodeUtf8(text, valid);
    if (!valid)
        throw Fault(place, "text is not UTF-8");
    return result;
}

std::string quote(std::u16string_view text) {
    std::string result = "\"";
    for (const char c : platform::encodeUtf8(text)) {
        if (const size_t kind = meant.find(c); kind != meant.npos)
            result += {'\\', escaped[kind]};
        else
            result += c;
    }
    return result + '"';
}

} // namespace

std::vector<Entry> readEntries(Files& files, const std::string& path) {
    Place place{path, 0};
    std::vector<Entry> entries(1);
    std::u16string* field = nullptr; // that a line with nothing but a text continues
    std::istringstream lines(files.load(path, {path, 1}));
    for (std::string line; ++place.line, std::getline(lines, line);) {
        if (line.find_first_not_of(" \t\r") == line.npos)
            continue;
        // Once a translation has begun, any line but a continuation opens a new entry, so comments
        // ahead of a msgid belong to that msgid. field points into the last entry, which
        // emplace_back may move, so it is cleared at once.
        if (field == &entries.back().translation && !line.starts_with('"')) {
            entries.emplace_back();
            field = nullptr;
        }
        Entry& entry = entries.back();
        if (line.starts_with('#')) {
            entry.fuzzy |= line.starts_with("#,") && line.find("fuzzy") != line.npos;
            // The first reference loses its space and later ones keep it as a separator: "#: a.rc"
            // and "#: b.rc" give "a.rc b.rc".
            if (line.starts_with("#: "))
                entry.files += line.substr(entry.files.empty() ? 3 : 2);
            continue;
        }
        if (line.starts_with("msgctxt "))
            field = &entry.message.context;
        else if (line.starts_with("msgid "))
            field = &entry.message.text;
        else if (line.starts_with("msgstr "))
            field = &entry.translation;
        else if (!field || !line.starts_with('"'))
            throw Fault(place, "expected msgctxt, msgid or msgstr");
        *field += unquote(line, place);
    }
    return entries;
}

void Catalogue::read(Files& files, const std::string& path) {
    for (const Entry& entry : readEntries(files, path))
        if (!entry.fuzzy && !entry.translation.empty())
            translations[entry.message] = entry.translation;
}

std::u16string Catalogue::translate(const Message& message, const std::string& usedIn) {
    if (message.text.empty()) // the catalogue's header stands under that key
        return {};
    // The map tells whether the message is new, and the vector keeps the order. Later places of
    // use are not recorded.
    if (firstUse.emplace(message, usedIn).second)
        used.push_back(message);
    const auto found = translations.find(message);
    return found == translations.end() ? message.text : found->second;
}

std::string Catalogue::templateText() const {
    std::string result = "msgid \"\"\nmsgstr \"Content-Type: text/plain; charset=UTF-8\\n\"\n";
    for (const Message& message : used) {
        result += "\n#: " + firstUse.at(message) + "\n";
        if (!message.context.empty())
            result += "msgctxt " + quote(message.context) + "\n";
        result += "msgid " + quote(message.text) + "\nmsgstr \"\"\n";
    }
    return result;
}

} // namespace rc
