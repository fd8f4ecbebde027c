#include "toolkit/kernel/WordReader.h"

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

using namespace reading;

KernelWordReader::KernelWordReader(const store::Picture& picture, std::vector<std::string> languages)
    : picture(picture), languages(std::move(languages)) {}

KernelWordReader::~KernelWordReader() = default;

std::u16string KernelWordReader::read(const RECT& place, int larger) {
    constexpr int margin = 30; // twips
    const Pixels page = picture.pixels();
    if (!page)
        throw std::bad_alloc();
    if (!library)
        library = std::make_unique<OpticalReader>(languages);
    const Pixels word = page.part(picture.inPixels(grown(place, margin))),
                 enlarged = word.scaled({larger * word.width(), larger * word.height()});
    std::u16string text;
    for (const Word& part : library->readLine(enlarged, larger * picture.xDpi, enlarged.bounds()))
        text += (text.empty() ? u"" : u" ") + part.text();
    return text;
}
