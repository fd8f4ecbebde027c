// The text of a resource script as tokens: comments gone, headers included, named constants replaced.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <stdexcept>
#include <string>
#include <vector>

namespace rc {

struct Place {
    std::string file;
    int line = 0;
};

// What is wrong, as compilers say it: "file:line: error: text".
class Fault : public std::runtime_error {
public:
    Fault(const Place& place, const std::string& text)
        : std::runtime_error(place.file + ":" + std::to_string(place.line) + ": error: " + text) {}
};

struct Token {
    enum class Kind { End, Name, Number, Text, Sign } kind = Kind::End;
    Place place;
    std::string spelling; // of names and signs
    std::u16string text;
    int64_t number = 0;

    bool is(std::string_view wanted) const {
        return (kind == Kind::Name || kind == Kind::Sign) && spelling == wanted;
    }
};

// Where files are looked for, and which ones were read.
class Files {
public:
    std::vector<std::string> folders;
    std::set<std::string> read;

    // Looks beside the file that names it first, then in the folders. Throws a Fault at `place` when it is
    // not found.
    std::string find(const std::string& name, const Place& place) const;
    std::string load(const std::string& path, const Place& place);
};

// Hands out one token after the other. Headers may hold `#define` and the constants of C++ (`constexpr`,
// `enum`), so that a control's code and its resources share them.
class Source {
public:
    Source(Files& files, const std::string& path);

    const Token& next() const { return tokens[position]; }
    Token take();
    bool takeIf(std::string_view wanted);
    void expect(std::string_view wanted);

    // Numbers, names of constants, + - * / % << >> & | ^ ~ and parentheses, with C's precedence.
    int64_t expression();
    // A single operand with its unary operators: what stands between the bars of a style.
    int64_t operand();

    Files& files;

private:
    void readFile(const std::string& path, const Place& place);
    void readHeader(std::vector<Token> header);
    void readDirective(const std::vector<Token>& line);
    void define(const Token& name, int64_t value);
    int64_t binary(int level);

    std::vector<Token> tokens;
    size_t position = 0;
    std::map<std::string, int64_t> constants;
    std::set<std::string> included;
};

// The public names of styles, keys and standard ids. False for an unknown name.
bool findSystemConstant(const std::string& name, int64_t& value);

} // namespace rc
