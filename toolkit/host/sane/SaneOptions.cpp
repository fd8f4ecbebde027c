/*
 * Finds a scanner's options by name and translates between SANE's words and plain numbers or
 * texts. Every query goes through find() first. For numbers, set() lets limits() and nearest()
 * choose a value that the option accepts, and both kinds of set() end in write(), which refuses
 * options that are inactive or can't be set.
 */
#include "toolkit/host/sane/SaneOptions.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace {

double toNumber(const SANE_Option_Descriptor& option, SANE_Word word) {
    return option.type == SANE_TYPE_FIXED ? SANE_UNFIX(word) : word;
}

// Fixed-point words count in 1/65536, so 25.4 becomes 1664614; for a whole-number option it is
// rounded to 25.
SANE_Word toWord(const SANE_Option_Descriptor& option, double number) {
    return option.type == SANE_TYPE_FIXED ? SANE_FIX(number) : SANE_Word(std::lround(number));
}

// An option may hold a whole array of words. Only single ones pass, because number() and set()
// give the driver room for just one.
bool isNumber(const SANE_Option_Descriptor& option) {
    return (option.type == SANE_TYPE_INT || option.type == SANE_TYPE_FIXED ||
            option.type == SANE_TYPE_BOOL) &&
           option.size == sizeof(SANE_Word);
}

} // namespace

SaneOptions::Option SaneOptions::find(const char* name) const {
    // Option 0 holds the number of options, so the search starts at 1. It ends at the first index
    // without a descriptor, which gives a null description; options without a name are passed
    // over.
    for (SANE_Int index = 1;; ++index) {
        const SANE_Option_Descriptor* const description = sane_get_option_descriptor(handle, index);
        if (!description || (description->name && std::string(name) == description->name))
            return {index, description};
    }
}

std::vector<std::string> SaneOptions::texts(const char* name) const {
    const auto option = find(name).description;
    std::vector<std::string> texts;
    if (option && option->type == SANE_TYPE_STRING && option->constraint_type == SANE_CONSTRAINT_STRING_LIST)
        for (const SANE_String_Const* text = option->constraint.string_list; *text; ++text)
            texts.emplace_back(*text);
    return texts;
}

// From 50 in steps of 25, 110 is 2.4 steps and becomes 100. Rounding up can pass the highest
// value, so clamping comes last. Of two listed values equally near, the first wins.
double SaneOptions::Limits::nearest(double value) const {
    if (!listed.empty())
        return *std::ranges::min_element(listed, {}, [&](double each) { return std::abs(each - value); });
    const double steps = step > 0 ? std::round((value - lowest) / step) * step + lowest : value;
    return std::clamp(steps, lowest, highest);
}

SaneOptions::Limits SaneOptions::limits(const char* name) const {
    const auto option = find(name).description;
    if (!option || !isNumber(*option))
        return {};
    if (option->constraint_type == SANE_CONSTRAINT_RANGE) {
        const SANE_Range& range = *option->constraint.range;
        const double lowest = toNumber(*option, range.min);
        // The highest is never below the lowest, as std::clamp() in nearest() requires.
        return {lowest, std::max(lowest, toNumber(*option, range.max)), toNumber(*option, range.quant), {}};
    }
    Limits limits;
    if (option->constraint_type == SANE_CONSTRAINT_WORD_LIST) // which begins with its length
        for (SANE_Word i = 1; i <= option->constraint.word_list[0]; ++i)
            limits.listed.push_back(toNumber(*option, option->constraint.word_list[i]));
    // Without a constraint only the present value is known, so it becomes the sole one listed.
    // This also keeps the list from being empty, which min and max below don't allow.
    if (limits.listed.empty())
        limits.listed.push_back(number(name));
    std::tie(limits.lowest, limits.highest) =
        std::pair(std::ranges::min(limits.listed), std::ranges::max(limits.listed));
    return limits;
}

// An option that is inactive or can't be read gives 0 as well, so 0 doesn't prove that it is
// missing.
double SaneOptions::number(const char* name) const {
    const Option option = find(name);
    SANE_Word word = 0;
    return option.description && isNumber(*option.description) &&
                   SANE_OPTION_IS_ACTIVE(option.description->cap) &&
                   sane_control_option(handle, option.index, SANE_ACTION_GET_VALUE, &word, nullptr) ==
                       SANE_STATUS_GOOD
               ? toNumber(*option.description, word)
               : 0;
}

bool SaneOptions::isActive(const char* name) const {
    const auto option = find(name).description;
    return option && SANE_OPTION_IS_ACTIVE(option->cap);
}

bool SaneOptions::isInPixels(const char* name) const {
    const auto option = find(name).description;
    return option && option->unit == SANE_UNIT_PIXEL;
}

bool SaneOptions::set(const char* name, double value) const {
    const Option option = find(name);
    if (!option.description || !isNumber(*option.description))
        return false;
    // An unconstrained value is passed on as it is, since limits() knows only the present one and
    // nearest() would never let it change.
    const bool isLimited = option.description->constraint_type != SANE_CONSTRAINT_NONE;
    SANE_Word word = toWord(*option.description, isLimited ? limits(name).nearest(value) : value);
    return write(option, &word);
}

bool SaneOptions::set(const char* name, const std::string& text) const {
    const Option option = find(name);
    // The size includes the closing zero: an option of size 8 takes at most 7 bytes of text.
    if (!option.description || option.description->type != SANE_TYPE_STRING ||
        text.size() >= size_t(option.description->size))
        return false;
    std::string buffer = text;
    buffer.resize(size_t(option.description->size)); // the scanner may write into it
    return write(option, buffer.data());
}

bool SaneOptions::write(const Option& option, void* value) const {
    const SANE_Int abilities = option.description->cap;
    SANE_Int changes = 0; // some drivers write it unasked
    return SANE_OPTION_IS_ACTIVE(abilities) && SANE_OPTION_IS_SETTABLE(abilities) &&
           sane_control_option(handle, option.index, SANE_ACTION_SET_VALUE, value, &changes) ==
               SANE_STATUS_GOOD;
}
