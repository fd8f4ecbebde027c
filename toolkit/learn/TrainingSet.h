// The training data: shapes of ink with the text that each stands for, and their file.
#pragma once

#include "platform/com/Unknown.h"
#include "toolkit/learn/Glyph.h"

#include <memory>
#include <optional>
#include <string>

using HART = DWORD; // names a learned shape; 0 is none

namespace learn {

inline constexpr int longestText = 20;

struct Shape {
    HART handle = 0;
    std::u16string text, misread; // what it stands for, and what was read there; the latter may be unknown
    std::shared_ptr<const Glyph> glyph;
    SIZE dpi{0, 0}; // of the page that it was cut from
};

// 1 to `longestText` characters that the kernel can read, without white space.
bool isLearnable(std::u16string_view text);

// A copy is cheap and independent, so another thread may read it.
class TrainingSet {
public:
    // Nothing for a file that is missing or damaged. The path may name a stream of a compound file.
    static std::optional<TrainingSet> load(const std::u16string& path);
    bool save(const std::u16string& path); // on success the set has that name and is unmodified

    std::span<const Shape> shapes() const { return learned; } // the oldest first; handles ascend
    const Shape* find(HART handle) const;
    // The new shape's handle; 0 for an empty glyph, a text that is not learnable or a full set.
    HART add(Glyph glyph, std::u16string_view text, SIZE dpi, std::u16string_view misread = {});
    bool setText(HART handle, std::u16string_view text);
    bool remove(HART handle);
    void clear();

    std::u16string name; // the path of its file; empty without one
    GUID guid{};         // pages note it, to tell whether this data was applied to them

    bool isModified() const; // it differs from its file; without one, from an empty set
    void setModified(bool modified);

private:
    struct Content {
        GUID guid{};
        std::vector<Shape> shapes;
    };
    std::vector<Shape> learned;
    std::optional<Content> stored = Content(); // nothing when no file holds what it should
};

// The set of the process: the one that the editor trains. For the application's thread.
TrainingSet& currentSet();

} // namespace learn
