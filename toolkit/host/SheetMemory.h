// The rows of a sheet, on their way from the program that drives scanners. They lie in memory that both
// processes reach, so that a large scan isn't sent.
#pragma once

#include "toolkit/support/Descriptor.h"

#include <cstdint>
#include <memory>
#include <span>

class SheetMemory {
public:
    SheetMemory() = default;
    explicit SheetMemory(toolkit::Descriptor file) : file(std::move(file)) {}

    bool write(size_t place, std::span<const uint8_t> bytes);     // false when memory is short
    bool read(size_t place, std::span<uint8_t> bytes) const;      // false when there are fewer
    std::shared_ptr<const uint8_t> firstBytes(size_t size) const; // in place; null when there are fewer
    int descriptor() const { return *file; }                      // negative before the first byte is written

private:
    toolkit::Descriptor file;
};
