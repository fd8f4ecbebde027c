/*
 * Cuts a place out of the picture, enlarges it, has it read as a single line and maps the words
 * back to the page.
 */
#include "toolkit/kernel/WordReader.h"

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

using namespace reading;

KernelWordReader::KernelWordReader(const store::Picture& picture, std::vector<std::string> languages)
    : picture(picture), languages(std::move(languages)) {}

// Stands here because the header only declares OpticalReader, and unique_ptr needs the whole type
// to delete it.
KernelWordReader::~KernelWordReader() = default;

std::vector<KernelWordReader::Word> KernelWordReader::wordsAt(const RECT& place, int larger) {
    constexpr int margin = 30; // twips
    const RECT area = picture.inPixels(grown(place, margin));
    const Pixels part = picture.pixels().part(area),
                 enlarged = part.scaled({larger * part.width(), larger * part.height()});
    if (!enlarged)
        throw std::bad_alloc();
    if (!library)
        library = std::make_unique<OpticalReader>(languages);
    std::vector<Word> words;
    // The resolution grows with the picture, so letters keep their size in print.
    for (const reading::Word& word : library->readLine(enlarged, larger * picture.xDpi, enlarged.bounds())) {
        // Divided before it's moved, since `area` is in pixels that weren't enlarged: at 3 times,
        // 60 becomes 20, then `area.left` is added.
        RECT box{word.box.left / larger, word.box.top / larger, word.box.right / larger,
                 word.box.bottom / larger};
        OffsetRect(&box, area.left, area.top);
        words.push_back({word.text(), picture.inTwips(box)});
    }
    return words;
}

std::u16string KernelWordReader::read(const RECT& place, int larger) {
    std::u16string text;
    for (const Word& word : wordsAt(place, larger))
        text += (text.empty() ? u"" : u" ") + word.text;
    return text;
}
