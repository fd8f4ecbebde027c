// An open file, connection or process of the system, closed with its owner.
#pragma once

#include <utility>

#include <unistd.h>

namespace toolkit {

class Descriptor {
public:
    Descriptor() = default;
    explicit Descriptor(int number) : number(number) {}
    Descriptor(Descriptor&& other) noexcept : number(std::exchange(other.number, none)) {}
    Descriptor& operator=(Descriptor&& other) noexcept {
        std::swap(number, other.number);
        return *this;
    }
    ~Descriptor() {
        if (number >= 0)
            close(number);
    }

    explicit operator bool() const { return number >= 0; }
    int operator*() const { return number; }

private:
    static constexpr int none = -1;
    int number = none;
};

} // namespace toolkit
