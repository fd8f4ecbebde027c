// The options of an open scanner, by their well-known names. Setting one may change others, so each call
// looks at them anew.
#pragma once

#include <sane/sane.h>

#include <string>
#include <vector>

class SaneOptions {
public:
    explicit SaneOptions(SANE_Handle handle) : handle(handle) {}

    bool has(const char* name) const { return find(name).description; }
    std::vector<std::string> texts(const char* name) const; // that it may take
    struct Limits {
        double lowest = 0, highest = 0, step = 0;
        std::vector<double> listed; // if not empty, it takes only these

        double nearest(double value) const;
    };
    Limits limits(const char* name) const;
    double number(const char* name) const; // 0 without such an option
    bool isActive(const char* name) const; // with the others as they are
    bool isInPixels(const char* name) const;

    // False when there is no such option, or it has no effect with the others as they are.
    bool set(const char* name, double value) const; // takes the nearest possible one
    bool set(const char* name, const std::string& text) const;

private:
    struct Option {
        SANE_Int index = 0;
        const SANE_Option_Descriptor* description = nullptr;
    };
    Option find(const char* name) const;
    bool write(const Option& option, void* value) const;

    const SANE_Handle handle;
};
