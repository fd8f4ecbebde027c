// The installed dictionary of a language, for any thread. Speller.cpp is the only file that knows Hunspell.
#pragma once

#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <vector>

class Hunspell;

class Speller {
public:
    // Loads the dictionary when it is first asked for; null for a language without one. Dictionaries are
    // looked for in "dictionaries" in the kernel's home folder, then where the system keeps them.
    static std::shared_ptr<Speller> of(int language);
    static bool isInstalled(int language); // without loading it
    static bool isDamaged(int language);   // such a language counts as having no dictionary
    static void unloadAll();

    // `base` is the path of the two files without ".aff" and ".dic".
    explicit Speller(const std::string& base);
    ~Speller();

    bool knows(std::u16string_view word);
    std::vector<std::u16string> suggest(std::u16string_view word); // the best first

private:
    std::unique_ptr<Hunspell> hunspell;
    std::string encoding;
    std::mutex inUse; // a lookup uses the dictionary's own buffers
};
