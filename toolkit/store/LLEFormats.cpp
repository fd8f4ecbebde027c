#include "toolkit/store/LLEFormats.h"

#include <algorithm>
#include <deque>
#include <mutex>

namespace {

struct Formats {
    std::mutex lock;
    std::deque<LLELetterFormat> all{LLELetterFormat()}; // references stay good while it grows
};
Formats& formats() {
    static Formats instance;
    return instance;
}

} // namespace

int LLEFormatNumber(const LLELetterFormat& format) {
    std::lock_guard guard(formats().lock);
    auto& all = formats().all;
    const auto found = std::find(all.begin(), all.end(), format);
    const int number = int(found - all.begin());
    if (found == all.end())
        all.push_back(format);
    return number;
}

const LLELetterFormat& LLEFormatOf(int number) {
    std::lock_guard guard(formats().lock);
    auto& all = formats().all;
    return all[number >= 0 && size_t(number) < all.size() ? size_t(number) : 0];
}
