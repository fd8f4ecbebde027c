// Stands in for the two speech engines and for the person who talks to them. While a Microphone exists the
// engines are installed, and they hear what it has been told to say. Their functions can be made to fail by
// name (toolkit/support/Calls.h).
#pragma once

#include <string>
#include <vector>

namespace toolkit {

struct Utterance {
    std::u16string text;
    int score = 9000;
};

class Microphone {
public:
    explicit Microphone(const std::string& missingEntryPoint = {}); // by its exported name
    ~Microphone();
    Microphone(const Microphone&) = delete;
    Microphone& operator=(const Microphone&) = delete;

    // Waits in a queue until a recogniser listens. It hears only the alternatives that its grammar has.
    void say(std::vector<Utterance> alternatives);
    void say(const std::u16string& text) { say({Utterance{text}}); }

    // Faults of the engines.
    void reportOnce(int audioStatus);     // with the next samples
    void hangOnce(unsigned milliseconds); // the next time that the first engine listens by itself
    void reportAbsurdSizes();             // for lists and texts, from now on

    int openHandles() const; // of all kinds
};

} // namespace toolkit
