/*
 * Turns a registration script into registry changes, or takes them back. Parser first reads the
 * whole text into a tree of Entry, filling in the %names% as it takes each token, and `run` gives
 * up before touching the registry if anything didn't fit. The tree is then walked from its root
 * keys, by `enter` to write or by `leave` to remove. Both work inside one RegistryTransaction,
 * which is kept only when the walk ends without an exception. Scripts from resources are converted
 * from UTF-8 and take the same path. Replacements must be added before the run that needs them.
 */
#include "platform/atl/Registrar.h"

#include "platform/core/Modules.h"
#include "platform/core/Registry.h"

#include <optional>
#include <vector>

using namespace platform;

namespace {

struct Value {
    DWORD type = REG_SZ;
    std::u16string text;
    DWORD number = 0;
};

// A key with what is below it, or a value of the key around it.
struct Entry {
    std::u16string name;
    bool isValue = false;
    bool noRemove = false;
    bool forceRemove = false;
    // After a good parse a value entry has this set; a key has it only if "=" followed its name.
    std::optional<Value> value;
    std::vector<Entry> below;
};

using Replacements = std::map<std::u16string, std::u16string, LessNoCase>;

// Reads a whole script before anything is written. `good` is false once something didn't fit.
class Parser {
public:
    // Keeps a view and a reference, so the script and the replacements must outlive the parser.
    Parser(std::u16string_view script, const Replacements& replacements)
        : rest(script), replacements(replacements) {}

    std::vector<Entry> readScript() {
        std::vector<Entry> roots;
        // The parser looks one token ahead: readEntry expects `token` to be the first of its entry
        // and leaves it on the first one after.
        for (next(); good && !token.empty();)
            roots.push_back(readEntry(maximumDepth));
        return roots;
    }

    bool good = true;

private:
    // Bounds the recursion here and in `enter` and `leave`. Roots start at 50 and each level
    // passes on one less, so 50 levels fit and an entry on the 51st is refused.
    static constexpr int maximumDepth = 50;
    // The byte order mark counts as a blank, so a script may begin with one.
    static constexpr std::u16string_view blanks = u" \t\r\n\uFEFF";

    // A token is a word, a text in quotation marks, or one of { } =.
    void next() {
        token.clear();
        quoted = false;
        rest.remove_prefix(std::min(rest.find_first_not_of(blanks), rest.size()));
        if (rest.empty())
            return;
        if (rest[0] == u'\'') {
            readQuoted();
            return;
        }
        // A sign is one character long; a word runs up to the next blank, sign or quotation mark.
        // HKCR{ therefore gives HKCR and then {.
        const size_t end = std::u16string_view(u"{}=").find(rest[0]) != rest.npos
                               ? 1
                               : std::min(rest.find_first_of(u" \t\r\n{}='"), rest.size());
        // Names are replaced after the token's end is found, so a value with blanks in it stays
        // one token.
        token = replaced(rest.substr(0, end));
        rest.remove_prefix(end);
    }

    void readQuoted() {
        quoted = true;
        std::u16string text;
        // In 'it''s' the mark at 3 has another behind it, so one mark is added and both are
        // passed; the mark at 6 stands alone and closes the text, giving it's.
        for (size_t at = 1; at < rest.size(); ++at) {
            if (rest[at] == u'\'' && (at + 1 == rest.size() || rest[at + 1] != u'\'')) {
                rest.remove_prefix(at + 1);
                token = replaced(text);
                return;
            }
            text += rest[at];
            at += rest[at] == u'\''; // a doubled mark stands for itself
        }
        // The closing mark is missing. Dropping the rest keeps the parser from going on in the
        // middle of a text.
        good = false;
        rest = {};
    }

    std::u16string replaced(std::u16string_view text) {
        std::u16string result;
        // Inserted values aren't searched again, as `text` only moves forward. With X standing for
        // 1%, a%%b%X% becomes a%b1%. A lone percent sign or an unknown name spoils the script.
        for (size_t start = text.find(u'%'); start != text.npos; start = text.find(u'%')) {
            const size_t end = text.find(u'%', start + 1);
            const auto name = text.substr(start + 1, end == text.npos ? end : end - start - 1);
            const auto found = replacements.find(std::u16string(name));
            result += text.substr(0, start);
            if (end == text.npos || (!name.empty() && found == replacements.end())) {
                good = false;
                return result;
            }
            result += name.empty() ? u"%" : found->second;
            text.remove_prefix(end + 1);
        }
        return result += text;
    }

    // Quoted tokens are neither signs nor keywords, so a key may be called '}' or 'val'.
    bool is(std::u16string_view sign) const { return !quoted && token == sign; }
    bool isWord(std::u16string_view word) const { return !quoted && sameText(token, word); }
    bool takeWord(std::u16string_view word) {
        const bool there = isWord(word);
        if (there)
            next();
        return there;
    }

    Entry readEntry(int depth) {
        Entry entry;
        entry.isValue = takeWord(u"val");
        entry.noRemove = !entry.isValue && takeWord(u"NoRemove");
        entry.forceRemove = !entry.isValue && takeWord(u"ForceRemove");
        // An empty name passes only after `val`. A script that ends right there gets through too,
        // but then fails below for want of a value.
        if ((token.empty() && !entry.isValue) || is(u"{") || is(u"}") || is(u"=") || depth == 0) {
            good = false;
            return entry;
        }
        entry.name = token;
        next();
        if (is(u"=")) {
            next();
            entry.value = readValue();
        }
        good = good && (!entry.isValue || entry.value);
        if (entry.isValue || !is(u"{"))
            return entry;
        // If the script ends before the closing brace, readEntry meets an empty token and clears
        // `good`, which ends the loop.
        for (next(); good && !is(u"}");)
            entry.below.push_back(readEntry(depth - 1));
        next();
        return entry;
    }

    Value readValue() {
        Value value;
        const bool isNumber = isWord(u"d");
        good = good && (isNumber || isWord(u"s"));
        next();
        value.text = token;
        if (isNumber) {
            const auto number = readInteger(token);
            // Both signed and unsigned spellings of 32 bits are accepted: -1 is stored as
            // 4294967295, while 4294967296 is refused.
            good = good && number && *number >= INT32_MIN && *number <= UINT32_MAX;
            value.type = REG_DWORD;
            value.number = good ? DWORD(*number) : 0;
        }
        next();
        return value;
    }

    std::u16string_view rest;
    const Replacements& replacements;
    std::u16string token; // empty at the end, or as an empty text
    bool quoted = false;
};

void check(LSTATUS result) {
    // The exception carries the HRESULT out of the recursion to `run`, which returns it.
    if (result != ERROR_SUCCESS)
        throw HRESULT_FROM_WIN32(DWORD(result));
}

void write(CRegKey& key, const std::u16string& name, const Value& value) {
    check(value.type == REG_DWORD ? key.SetDWORDValue(name.c_str(), value.number)
                                  : key.SetStringValue(name.c_str(), value.text.c_str()));
}

void enter(CRegKey& parent, const std::vector<Entry>& entries) {
    for (const Entry& entry : entries) {
        if (entry.isValue) {
            write(parent, entry.name, *entry.value);
            continue;
        }
        // The result is ignored, because on a first registration there is no such key to delete.
        if (entry.forceRemove)
            parent.RecurseDeleteKey(entry.name.c_str());
        CRegKey key;
        check(key.Create(parent, entry.name.c_str()));
        if (entry.value)
            write(key, u"", *entry.value);
        enter(key, entry.below);
    }
}

// A key that is missing already needs no removal.
void leave(CRegKey& parent, const std::vector<Entry>& entries) {
    // Results of deletions are ignored here, so entries that are already gone don't stop the rest
    // from being removed.
    for (const Entry& entry : entries) {
        if (entry.isValue) {
            parent.DeleteValue(entry.name.c_str());
        } else if (entry.forceRemove) {
            parent.RecurseDeleteKey(entry.name.c_str());
        } else {
            CRegKey key;
            if (key.Open(parent, entry.name.c_str()) == ERROR_SUCCESS)
                leave(key, entry.below);
            // Comes after the entries below are removed, since a key that still has sub-keys isn't
            // deleted.
            if (!entry.noRemove)
                parent.DeleteSubKey(entry.name.c_str()); // fails while others have keys below it
        }
    }
}

HKEY rootOf(const std::u16string& name) {
    constexpr const char16_t* names[][2] = {{u"HKCR", u"HKEY_CLASSES_ROOT"},
                                            {u"HKCU", u"HKEY_CURRENT_USER"},
                                            {u"HKLM", u"HKEY_LOCAL_MACHINE"},
                                            {u"HKU", u"HKEY_USERS"}};
    const HKEY keys[] = {HKEY_CLASSES_ROOT, HKEY_CURRENT_USER, HKEY_LOCAL_MACHINE, HKEY_USERS};
    for (size_t i = 0; i < std::size(keys); ++i)
        if (sameText(name, names[i][0]) || sameText(name, names[i][1]))
            return keys[i];
    throw E_INVALIDARG;
}

} // namespace

HRESULT CRegObject::AddReplacement(LPCWSTR name, LPCWSTR value) {
    if (!name || !value)
        return E_INVALIDARG;
    // Adding a name again, in whatever case, replaces its earlier value.
    replacements[name] = value;
    return S_OK;
}

HRESULT CRegObject::run(LPCWSTR script, bool isEntering) {
    // A null script is read as an empty one, has no roots and ends as E_INVALIDARG.
    Parser parser(script ? script : u"", replacements);
    const std::vector<Entry> roots = parser.readScript();
    if (!parser.good || roots.empty())
        return E_INVALIDARG;
    RegistryTransaction transaction;
    try {
        for (const Entry& root : roots) {
            CRegKey key(rootOf(root.name));
            // Only what lies below a root is written or removed; the root itself is just opened
            // under its predefined handle.
            isEntering ? enter(key, root.below) : leave(key, root.below);
        }
    } catch (const HRESULT failure) {
        return failure;
    }
    transaction.keep();
    return S_OK;
}

HRESULT CRegObject::runResource(HINSTANCE module, UINT id, bool isEntering) {
    const auto script = findResource(module, ResourceType::Registry, id);
    if (!script.data())
        return HRESULT_FROM_WIN32(ERROR_RESOURCE_DATA_NOT_FOUND);
    const auto text = fromUtf8({reinterpret_cast<const char*>(script.data()), script.size()});
    return run(text.c_str(), isEntering);
}
