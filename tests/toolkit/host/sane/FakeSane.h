// A SANE with one scanner, which takes the place of the real one in this program. The test says what its
// options are and what it answers.
#pragma once

#include <sane/sane.h>

#include <deque>
#include <functional>
#include <map>
#include <string>
#include <vector>

class FakeSane {
public:
    struct Option {
        std::string name;
        SANE_Unit unit = SANE_UNIT_NONE;
        std::vector<std::string> texts = {}; // with some, it is a text
        bool isFixed = false;
        std::vector<double> listed = {}; // else a range:
        double lowest = 0, highest = 0, step = 0;
        double number = 0;
        std::string text = {};
        bool isActive = true;
    };
    struct Frame {
        SANE_Parameters format;
        std::vector<uint8_t> bytes;
    };

    explicit FakeSane(std::vector<Option> options) : options(std::move(options)) { present = this; }
    ~FakeSane() { present = nullptr; }
    FakeSane(const FakeSane&) = delete;
    FakeSane& operator=(const FakeSane&) = delete;

    Option& option(const std::string& name);
    const SANE_Option_Descriptor* describe(size_t index);
    SANE_Status control(size_t index, SANE_Action action, void* value);

    std::vector<Option> options;
    std::function<void()> changed = [] {}; // after each setting
    std::deque<Frame> frames;              // one without bytes ends the stack, and so does the last one
    size_t read = 0;                       // bytes of the first frame
    bool isGone = false;                   // it delivers nothing, and must be asked for nothing else

    static inline FakeSane* present = nullptr;

private:
    struct Description {
        SANE_Option_Descriptor option{};
        SANE_Range range{};
        std::vector<SANE_Word> words;
        std::vector<const char*> texts;
    };
    std::map<size_t, Description> descriptions;
};
