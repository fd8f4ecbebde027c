/*
 * Keeps the calling thread's watches as a chain through `former`; they must end in reverse order
 * of their creation.
 */
#include "platform/gdi/TextWatch.h"

#include <utility>

namespace platform {

static thread_local const TextWatch* newest = nullptr;

TextWatch::TextWatch(std::function<void(const DrawnText&)> report)
    : report(std::move(report)), former(std::exchange(newest, this)) {}

TextWatch::~TextWatch() { newest = former; }

const TextWatch* TextWatch::current() { return newest; }

} // namespace platform
