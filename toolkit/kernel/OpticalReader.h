// The recognition library, seen by one class.
#pragma once

#include "toolkit/store/PageText.h"
#include "toolkit/store/Picture.h"

#include <memory>
#include <vector>

// Reads the areas of one picture. What needs long to start is started once.
class OpticalReader {
public:
    explicit OpticalReader(store::Picture& picture);
    ~OpticalReader();

    // The paragraphs within `place` (twips). Empty where nothing is found or the library's language data is
    // missing.
    std::vector<std::shared_ptr<const store::Paragraph>> read(const RECT& place);

private:
    struct Engine;

    store::Picture& picture;
    std::unique_ptr<Engine> engine; // null without language data
};
