/*
 * Answers the calls of the SANE interface from one FakeSane object, which a test fills with
 * options and frames. The C functions reach it through FakeSane::present, which its constructor
 * sets and its destructor clears, so it must exist before a scanner is opened and until the last
 * call. Options go through describe and control. A frame goes through sane_start, which moves on
 * to the next one if the first has been read from, then sane_get_parameters and sane_read, which
 * share the count of bytes taken so far.
 */
#include "tests/toolkit/host/sane/FakeSane.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>

namespace {

constexpr size_t textSize = 64;

// A fixed number is counted in 65536ths: 215.9 becomes 14149222. Others lose their fraction, so
// 637.5 becomes 637.
SANE_Word toWord(const FakeSane::Option& option, double number) {
    return option.isFixed ? SANE_FIX(number) : SANE_Word(number);
}

} // namespace

FakeSane::Option& FakeSane::option(const std::string& name) {
    // The name must be among the options, as there is no answer for an unknown one.
    return *std::ranges::find(options, name, &Option::name);
}

const SANE_Option_Descriptor* FakeSane::describe(size_t index) {
    // Options count from 1, so index 1 is options[0]. Null for anything beyond the last tells a
    // caller where the list ends.
    if (index == 0 || index > options.size())
        return nullptr;
    const Option& option = options[index - 1];
    // The descriptor points into this entry, which therefore has to outlive the call. Entries of a
    // std::map don't move, so describing one option leaves the pointers of the others valid;
    // describing the same one again overwrites it in place.
    auto& [described, range, words, texts] = descriptions[index];
    described = {.name = option.name.c_str(),
                 .type = option.isFixed ? SANE_TYPE_FIXED : SANE_TYPE_INT,
                 .unit = option.unit,
                 .size = sizeof(SANE_Word),
                 .cap =
                     SANE_CAP_SOFT_SELECT | SANE_CAP_SOFT_DETECT | (option.isActive ? 0 : SANE_CAP_INACTIVE)};
    if (!option.texts.empty()) {
        texts.clear();
        for (const std::string& text : option.texts)
            texts.push_back(text.c_str());
        // The list of strings has no length of its own and ends with a null pointer.
        texts.push_back(nullptr);
        described.type = SANE_TYPE_STRING;
        described.size = textSize;
        described.constraint_type = SANE_CONSTRAINT_STRING_LIST;
        described.constraint.string_list = texts.data();
    } else if (!option.listed.empty()) {
        // The first word is the count of those that follow: 1 and 16 become 2, 1, 16.
        words = {SANE_Word(option.listed.size())};
        for (const double number : option.listed)
            words.push_back(toWord(option, number));
        described.constraint_type = SANE_CONSTRAINT_WORD_LIST;
        described.constraint.word_list = words.data();
    } else {
        range = {toWord(option, option.lowest), toWord(option, option.highest), toWord(option, option.step)};
        described.constraint_type = SANE_CONSTRAINT_RANGE;
        described.constraint.range = &range;
    }
    return &described;
}

SANE_Status FakeSane::control(size_t index, SANE_Action action, void* value) {
    // A test that has set isGone fails here if the scanner's options are still touched.
    EXPECT_FALSE(isGone);
    Option& option = options.at(index - 1);
    if (!option.isActive)
        return SANE_STATUS_INVAL;
    auto* const word = static_cast<SANE_Word*>(value);
    if (action == SANE_ACTION_GET_VALUE) {
        *word = toWord(option, option.number);
        return SANE_STATUS_GOOD;
    }
    if (option.texts.empty())
        option.number = option.isFixed ? SANE_UNFIX(*word) : *word;
    else
        option.text = static_cast<const char*>(value);
    // Called after the value is stored, so that a test can let the limits of one option follow the
    // value of another, as real drivers do.
    changed();
    return SANE_STATUS_GOOD;
}

// ---- what lumeric-scanner calls ----

namespace {

FakeSane& fake() { return *FakeSane::present; }

} // namespace

SANE_Status sane_init(SANE_Int*, SANE_Auth_Callback) { return SANE_STATUS_GOOD; }
void sane_exit() {}
SANE_Status sane_get_devices(const SANE_Device*** list, SANE_Bool) {
    // The webcam is there to be left out: only the second device is a scanner.
    static const SANE_Device webcam{"v4l:/dev/video0", "Noname", "Webcam", "virtual device"},
        scanner{"fake:1", "ACME", "Acme Scan 3", "flatbed scanner"};
    static const SANE_Device* all[] = {&webcam, &scanner, nullptr};
    *list = all;
    return SANE_STATUS_GOOD;
}
SANE_Status sane_open(SANE_String_Const, SANE_Handle* handle) {
    *handle = FakeSane::present;
    return FakeSane::present ? SANE_STATUS_GOOD : SANE_STATUS_INVAL;
}
void sane_close(SANE_Handle) {}
const SANE_Option_Descriptor* sane_get_option_descriptor(SANE_Handle, SANE_Int index) {
    return fake().describe(size_t(index));
}
SANE_Status sane_control_option(SANE_Handle, SANE_Int index, SANE_Action action, void* value, SANE_Int*) {
    return fake().control(size_t(index), action, value);
}
SANE_Status sane_start(SANE_Handle) {
    FakeSane& sane = fake();
    // A frame that has been read from is dropped and the count starts again at 0. The first start
    // finds 0 and keeps its frame. One without bytes never raises the count, so it stays in front
    // and ends the stack at each attempt.
    if (std::exchange(sane.read, 0))
        sane.frames.pop_front();
    return sane.frames.empty() ? SANE_STATUS_NO_DOCS : SANE_STATUS_GOOD;
}
SANE_Status sane_get_parameters(SANE_Handle, SANE_Parameters* format) {
    *format = fake().frames.front().format;
    return SANE_STATUS_GOOD;
}
SANE_Status sane_read(SANE_Handle, SANE_Byte* data, SANE_Int most, SANE_Int* length) {
    *length = 0;
    // Success without a byte is neither progress nor an end, so the caller has to find out by
    // itself when to give up.
    if (fake().isGone)
        return SANE_STATUS_GOOD;
    constexpr size_t few = 5; // no more at once, whatever a row is long
    const std::vector<uint8_t>& bytes = fake().frames.front().bytes;
    // A row of 12 bytes arrives as 5, 5 and 2, so the reader has to put rows together from pieces.
    const size_t taken = std::min({few, size_t(most), bytes.size() - fake().read});
    std::copy_n(bytes.begin() + std::ptrdiff_t(fake().read), taken, data);
    fake().read += taken;
    *length = SANE_Int(taken);
    // Nothing left means the end of a frame that had bytes, but no paper for one that never had
    // any.
    return taken ? SANE_STATUS_GOOD : bytes.empty() ? SANE_STATUS_NO_DOCS : SANE_STATUS_EOF;
}
void sane_cancel(SANE_Handle) {}
