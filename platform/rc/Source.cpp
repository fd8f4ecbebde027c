// Reading of scripts and headers.
#include "platform/rc/Source.h"

#include "platform/core/Utf8.h"

#include <algorithm>
#include <cctype>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <sstream>
#include <utility>

namespace rc {

using platform::encodeUtf8;

namespace {

// Cuts a file into tokens. A line that starts with # is marked by a sign "#" before and "\n" after its
// tokens.
class Scanner {
public:
    // `content` is kept by reference, so the string must outlive the scanner. The three bytes are
    // the UTF-8 byte order mark, which would otherwise be refused as an unexpected character.
    Scanner(const std::string& content, const std::string& file) : content(content), place{file, 1} {
        if (content.starts_with("\xEF\xBB\xBF"))
            at = 3;
    }

    // Good for one call, because the tokens are moved out at the end.
    std::vector<Token> run() {
        // The comma makes the blanks go first, so the test for the end sees whether a token really
        // follows.
        while (skipBlanks(), at < content.size())
            scanToken();
        // A directive in the last line may lack a line break. It still gets its closing "\n" here,
        // which the loop in readFile waits for.
        endDirective();
        return std::move(tokens);
    }

private:
    // Yields '\0' past the end, so the loops that look ahead stop there without a check of their
    // own.
    char here(size_t ahead = 0) const { return at + ahead < content.size() ? content[at + ahead] : '\0'; }

    // Uses the current line as the place. Callers fill in `number` or `text` afterwards through
    // tokens.back().
    void add(Token::Kind kind, const std::string& spelling) {
        Token token;
        token.kind = kind;
        token.place = place;
        token.spelling = spelling;
        tokens.push_back(std::move(token));
        lineIsEmpty = false;
    }

    // The order matters: add() clears lineIsEmpty, so it is set again only after the closing "\n"
    // is in.
    void endDirective() {
        if (inDirective)
            add(Token::Kind::Sign, "\n");
        inDirective = false;
        lineIsEmpty = true;
    }

    void skipBlanks() {
        while (at < content.size()) {
            if (here() == '\n') {
                // Comes before the line is counted, so the "\n" token still carries the line of
                // its directive.
                endDirective();
                ++place.line;
                ++at;
            } else if (std::isspace(uint8_t(here()))) {
                // Takes '\r' as well, so files with Windows line ends give the same tokens.
                ++at;
            } else if (here() == '/' && here(1) == '/') {
                // Stops before the line break and leaves it to the next round, which ends the
                // directive and counts the line.
                while (at < content.size() && here() != '\n')
                    ++at;
            } else if (here() == '/' && here(1) == '*') {
                skipComment();
            } else {
                return;
            }
        }
    }

    void skipComment() {
        const Place start = place;
        const size_t end = content.find("*/", at + 2);
        if (end == std::string::npos)
            throw Fault(start, "comment without end");
        // Walks through the comment only to count its lines. endDirective() is not called, so a
        // directive goes on behind a comment that spans several lines.
        for (; at < end + 2; ++at)
            place.line += here() == '\n';
    }

    void scanToken() {
        const char first = here();
        if (std::isalpha(uint8_t(first)) || first == '_') {
            const size_t start = at;
            while (std::isalnum(uint8_t(here())) || here() == '_')
                ++at;
            add(Token::Kind::Name, content.substr(start, at - start));
        } else if (std::isdigit(uint8_t(first))) {
            scanNumber();
        } else if (first == '"') {
            scanText();
        } else {
            scanSign();
        }
    }

    // Takes in every letter and digit first and judges afterwards, so "12abc" is one faulty number
    // and not a number with a name behind it. "1'000u" loses its separator and suffix and becomes
    // 1000.
    void scanNumber() {
        const size_t start = at;
        while (std::isalnum(uint8_t(here())) || (here() == '\'' && std::isalnum(uint8_t(here(1)))))
            ++at;
        std::string digits = content.substr(start, at - start);
        std::erase(digits, '\'');
        while (digits.size() > 1 && std::string("uUlL").find(digits.back()) != std::string::npos)
            digits.pop_back();
        const bool hexadecimal = digits.starts_with("0x") || digits.starts_with("0X");
        size_t used = 0;
        int64_t value = 0;
        try {
            // The base is 10 unless 0x stands in front, so "010" is ten here, not eight as in C.
            value = std::stoll(digits, &used, hexadecimal ? 16 : 10);
        } catch (const std::exception&) {
        }
        // When stoll throws, `used` is still 0 and differs from the length, so this test catches
        // that case too. "0xFFFFFFFF" passes as 4294967295; "4294967296" is one too many.
        if (used != digits.size() || value > UINT32_MAX)
            throw Fault(place, "'" + content.substr(start, at - start) + "' is no number of 32 bits");
        add(Token::Kind::Number, digits);
        tokens.back().number = value;
    }

    void scanText() {
        const Place start = place;
        std::u16string text;
        ++at;
        while (true) {
            if (at >= content.size() || here() == '\n')
                throw Fault(start, "text without closing quotation mark");
            // Must be tested before the single quotation mark. "a""b" is therefore one text with a
            // quotation mark inside; two texts to be joined need a blank between them.
            if (here() == '"' && here(1) == '"') {
                text += u'"';
                at += 2;
            } else if (here() == '"') {
                ++at;
                break;
            } else if (here() == '\\') {
                ++at;
                scanEscape(text);
            } else {
                text += scanPlain();
            }
        }
        // As in C, texts that follow each other are one.
        if (!tokens.empty() && tokens.back().kind == Token::Kind::Text) {
            // The joined token keeps the place of its first part. Within a file, texts meant to
            // stay apart need another token between them, such as a comma.
            tokens.back().text += text;
            return;
        }
        add(Token::Kind::Text, "");
        tokens.back().text = std::move(text);
    }

    void scanEscape(std::u16string& text) {
        static const std::map<char, char16_t> plain = {{'n', u'\n'},  {'t', u'\t'}, {'r', u'\r'},
                                                       {'\\', u'\\'}, {'"', u'"'},  {'0', u'\0'}};
        // At the end of the file this is '\0', which is not the '0' in the table, so it ends in
        // the fault below.
        const char kind = here();
        ++at;
        if (const auto found = plain.find(kind); found != plain.end()) {
            text += found->second;
        } else if (kind == 'x') {
            unsigned value = 0;
            int digits = 0;
            // Stops after four digits, so the value fits one UTF-16 unit: \x20AC is one character,
            // and in \x20AC5 the 5 is plain text again.
            for (; digits < 4 && std::isxdigit(uint8_t(here())); ++digits, ++at)
                value = value * 16 + unsigned(std::stoi(std::string(1, here()), nullptr, 16));
            if (digits == 0)
                throw Fault(place, "\\x needs hexadecimal digits");
            text += char16_t(value);
        } else {
            throw Fault(place, std::string("unknown escape \\") + kind);
        }
    }

    // Up to the next character that means something in a text.
    std::u16string scanPlain() {
        // `start` receives the old position while `at` moves on to the next special character or
        // the end. scanText has ruled out those characters at `at`, so at least one byte is
        // consumed.
        const size_t start = std::exchange(at, std::min(content.find_first_of("\"\\\n", at), content.size()));
        bool valid = true;
        std::u16string text = platform::decodeUtf8({content.data() + start, at - start}, valid);
        if (!valid)
            throw Fault(place, "text is not UTF-8");
        return text;
    }

    void scanSign() {
        if (here() == '#' && lineIsEmpty)
            inDirective = true;
        // Pairs are tried first, so "<<" does not fall into two signs. Other pairs stay single:
        // "--5" gives two minus signs and a number.
        const std::string two = content.substr(at, 2);
        const std::string sign = two == "<<" || two == ">>" || two == "::" ? two : two.substr(0, 1);
        if (std::string("#,;:=(){}<>|&^~+-*/%").find(sign[0]) == std::string::npos)
            throw Fault(place, "unexpected character '" + sign + "'");
        at += sign.size();
        add(Token::Kind::Sign, sign);
    }

    const std::string& content;
    size_t at = 0;
    Place place;
    std::vector<Token> tokens;
    bool inDirective = false;
    // No token yet in this line. Blanks and comments leave it set, so a # may follow them and
    // still start a directive.
    bool lineIsEmpty = true;
};

// Words a token for the "expected …, not …" faults.
std::string spell(const Token& token) {
    switch (token.kind) {
    case Token::Kind::End:
        return "the end of the file";
    case Token::Kind::Text:
        return "\"" + encodeUtf8(token.text) + "\"";
    default:
        return "'" + token.spelling + "'";
    }
}

} // namespace

// The path is normalized because Source tells included files apart by this string:
// "ui/../res/ids.h" and "res/ids.h" must come out the same.
std::string Files::find(const std::string& name, const Place& place) const {
    std::vector<std::filesystem::path> places = {std::filesystem::path(place.file).parent_path()};
    places.insert(places.end(), folders.begin(), folders.end());
    for (const auto& folder : places) {
        const auto path = folder / name;
        if (std::filesystem::is_regular_file(path))
            return path.lexically_normal().string();
    }
    throw Fault(place, "no file '" + name + "'");
}

std::string Files::load(const std::string& path, const Place& place) {
    std::ifstream file(path, std::ios::binary);
    std::ostringstream content;
    // Inserting an empty buffer sets the fail bit of `content`, so an empty file would look like
    // an error. The look at EOF lets it pass.
    if (!file || !(content << file.rdbuf() || file.peek() == EOF))
        throw Fault(place, "cannot read '" + path + "'");
    // Noted only after reading has succeeded; main writes its dependency rule from this set.
    read.insert(path);
    return content.str();
}

Source::Source(Files& files, const std::string& path) : files(files) {
    readFile(path, {path, 1});
    tokens.push_back({});
    tokens.back().place = tokens.size() > 1 ? tokens[tokens.size() - 2].place : Place{path, 1};
}

// Collects tokens in `plain` up to each directive. In a script they join `tokens`; in a header
// they are evaluated for constants at once and leave no tokens behind.
void Source::readFile(const std::string& path, const Place& place) {
    const std::string content = files.load(path, place);
    std::vector<Token> file = Scanner(content, path).run();
    const bool isHeader = std::filesystem::path(path).extension() == ".h";
    std::vector<Token> plain;
    const auto use = [&] {
        if (isHeader)
            readHeader(std::exchange(plain, {}));
        else
            std::move(plain.begin(), plain.end(), std::back_inserter(tokens));
        plain.clear();
    };
    for (size_t i = 0; i < file.size(); ++i) {
        if (!file[i].is("#")) {
            plain.push_back(std::move(file[i]));
            continue;
        }
        use(); // a directive may name constants that stand before it
        std::vector<Token> line;
        for (++i; !file[i].is("\n"); ++i)
            line.push_back(std::move(file[i]));
        line.push_back(std::move(file[i])); // so that a directive that breaks off has a place
        readDirective(line);
    }
    use();
}

// The line holds at least its closing "\n", so line[0] exists even for a lone #. With nothing
// behind the first word, `argument` is that closing token, and the tests of its kind lead to the
// fault.
void Source::readDirective(const std::vector<Token>& line) {
    const Token& what = line[0];
    const Token& argument = line[line.size() > 1 ? 1 : 0];
    if (what.is("include") && argument.kind == Token::Kind::Text) {
        const std::string path = files.find(encodeUtf8(argument.text), argument.place);
        // A header counts once per Source. Other files are taken out again after reading so they
        // can be included repeatedly, but they are in the set while being read, which stops a file
        // from including itself without end.
        if (included.insert(path).second) {
            readFile(path, argument.place);
            if (std::filesystem::path(path).extension() != ".h") // what several dialogs have in common
                included.erase(path);
        }
    } else if (what.is("define") && argument.kind == Token::Kind::Name) {
        // The value is an expression of its own; it is worked out at once.
        auto outer = std::pair(std::move(tokens), position);
        // expression() reads from `tokens`, so the line takes their place for a while. Working the
        // value out at once differs from C's replacement of text: with B defined as 1 + 2, B * 2
        // is 6, not 5.
        tokens.assign(line.begin() + 2, line.end());
        position = 0;
        const int64_t value = expression();
        expect("\n");
        std::tie(tokens, position) = std::move(outer);
        define(argument, value);
    } else if (!what.is("pragma")) {
        throw Fault(what.place, "only #include \"file\", #define NAME value and #pragma are understood here");
    }
}

// The constants of a C++ header. Anything else has no place in a header that scripts share.
void Source::readHeader(std::vector<Token> header) {
    if (header.empty())
        return;
    // Gives the piece its own End, where the loop below stops and beyond which take() does not go.
    header.push_back({});
    header.back().place = header[header.size() - 2].place;
    // The tokens of the script gathered so far are set aside and put back at the end. A fault
    // skips that, but it also ends the constructor, so no half-changed Source remains.
    auto outer = std::pair(std::move(tokens), position);
    tokens = std::move(header);
    position = 0;

    const auto defineNext = [this](int64_t defaultValue) {
        const Token name = take();
        if (name.kind != Token::Kind::Name)
            throw Fault(name.place, "expected the name of a constant, not " + spell(name));
        const int64_t value = takeIf("=") ? expression() : defaultValue;
        define(name, value);
        return value;
    };
    while (next().kind != Token::Kind::End) {
        if (takeIf("namespace")) {
            // The names of namespaces and enums are dropped and constants are known by their bare
            // name. Equal names in two namespaces must therefore have equal values.
            while (next().kind == Token::Kind::Name || next().is("::"))
                take();
            expect("{");
        } else if (takeIf("enum")) {
            while (next().kind == Token::Kind::Name || next().is(":"))
                take();
            expect("{");
            // Counts on from the last value as C++ does: { A, B = 5, C } gives 0, 5 and 6. The
            // test for "}" also allows a comma after the last name.
            for (int64_t value = 0; !next().is("}"); ++value) {
                value = defineNext(value);
                if (!takeIf(","))
                    break;
            }
            expect("}");
            // A closing brace is taken wherever it stands, without counting, since a directive may
            // split a header so that a namespace opens in one piece and closes in another.
            expect(";");
        } else if (takeIf("inline") || takeIf("static") || takeIf("}")) {
            continue;
        } else {
            expect("constexpr");
            // Looks one token ahead to find where the type ends. In "std::uint32_t Id = 7" it
            // takes tokens until Id is next, because "=" follows that.
            while (tokens[position + 1].kind == Token::Kind::Name || tokens[position + 1].is("::") ||
                   next().is("::"))
                take(); // the type
            do {
                if (!tokens[position + 1].is("="))
                    throw Fault(next().place, "a constant needs a value");
                // The 0 is never used, as "=" has just been checked.
                defineNext(0);
            } while (takeIf(","));
            expect(";");
        }
    }
    std::tie(tokens, position) = std::move(outer);
}

// Repeating a definition is fine as long as the value agrees. Values are compared with 64 bits, so
// -1 and 0xFFFFFFFF count as different.
void Source::define(const Token& name, int64_t value) {
    const auto [known, isNew] = constants.emplace(name.spelling, value);
    if (!isNew && known->second != value)
        throw Fault(name.place,
                    "'" + name.spelling + "' already stands for " + std::to_string(known->second));
}

// Stays on the last token and returns it again, so next() remains valid however often a caller
// takes.
Token Source::take() {
    const Token token = tokens[position];
    if (position + 1 < tokens.size())
        ++position;
    return token;
}

bool Source::takeIf(std::string_view wanted) {
    if (!next().is(wanted))
        return false;
    take();
    return true;
}

void Source::expect(std::string_view wanted) {
    if (!takeIf(wanted)) {
        const std::string what = wanted == "\n" ? "the end of the line" : "'" + std::string(wanted) + "'";
        throw Fault(next().place, "expected " + what + ", not " + spell(next()));
    }
}

int64_t Source::expression() { return binary(0); }

// Signs apply to the operand directly behind them, before any binary operator: -2 * 3 is (-2) * 3.
int64_t Source::operand() {
    if (takeIf("(")) {
        const int64_t value = expression();
        expect(")");
        return value;
    }
    // Negated as unsigned, because the lowest 64-bit value has no positive counterpart and would
    // overflow.
    if (takeIf("-"))
        return int64_t(-uint64_t(operand()));
    if (takeIf("+"))
        return operand();
    if (takeIf("~"))
        return ~operand();

    const Token token = take();
    if (token.kind == Token::Kind::Number)
        return token.number;
    int64_t value = 0;
    if (token.kind != Token::Kind::Name)
        throw Fault(token.place, "expected a number or constant, not " + spell(token));
    // Constants of the scripts and headers come first and so win over a system constant of the
    // same name.
    if (const auto known = constants.find(token.spelling); known != constants.end())
        return known->second;
    if (!findSystemConstant(token.spelling, value))
        throw Fault(token.place, "unknown constant '" + token.spelling + "'");
    return value;
}

// Level 0 binds loosest. Each level gets its operands from the next one, and past the last stands
// operand(). So 1 | 2 + 3 adds first and gives 5. The loop works from the left: 10 - 4 - 3 is 6 -
// 3.
int64_t Source::binary(int level) {
    static const std::vector<std::vector<std::string>> levels = {{"|"},        {"^"},      {"&"},
                                                                 {"<<", ">>"}, {"+", "-"}, {"*", "/", "%"}};
    if (level == int(levels.size()))
        return operand();
    int64_t value = binary(level + 1);
    while (true) {
        const Token sign = next();
        bool found = false;
        for (const std::string& candidate : levels[size_t(level)])
            found = found || sign.is(candidate);
        if (!found)
            return value;
        take();
        const int64_t right = binary(level + 1);
        // One character is enough: of the signs in the table only "<<" and ">>" have two, and they
        // differ in the first.
        const char kind = sign.spelling[0];
        if ((kind == '/' || kind == '%') && right == 0)
            throw Fault(sign.place, "division by zero");
        if ((kind == '<' || kind == '>') && (right < 0 || right > 31))
            throw Fault(sign.place, "a shift must lie between 0 and 31");
        // Everything is cut to 32 bits in the end, so unsigned arithmetic gives the right digits without
        // overflow.
        const auto a = uint64_t(value), b = uint64_t(right);
        switch (kind) {
        case '|':
            value |= right;
            break;
        case '^':
            value ^= right;
            break;
        case '&':
            value &= right;
            break;
        case '<':
            value = int64_t(a << b);
            break;
        case '>':
            // Shifts the signed 64-bit value: -1 >> 4 stays -1, while 0xFFFFFFFF is positive here
            // and becomes 0x0FFFFFFF.
            value >>= right;
            break;
        case '+':
            value = int64_t(a + b);
            break;
        case '-':
            value = int64_t(a - b);
            break;
        case '*':
            value = int64_t(a * b);
            break;
        case '/':
            // Dividing the lowest 64-bit value by -1 would overflow, so it is negated as unsigned
            // instead. The remainder by -1 is 0 for every value and is not computed, for the same
            // reason.
            value = right == -1 ? int64_t(-a) : value / right;
            break;
        default:
            value = right == -1 ? 0 : value % right;
            break;
        }
    }
}

} // namespace rc
