/*
 * Runs Tesseract over rectangles of one picture and turns its symbols into paragraphs of letters
 * with places in twips. The constructor loads the English data and hands over the whole picture as
 * grey bytes; every read then sets a new rectangle on that image and recognises it. Both share the
 * Engine, which is dropped when the data can't be loaded, so read checks for it first.
 */
#include "toolkit/kernel/OpticalReader.h"

#include "platform/core/Text.h"
#include "toolkit/store/LLEFormats.h"

#include <tesseract/capi.h>

#include <algorithm>

using namespace store;
using namespace tesseract;

namespace {

constexpr float readable = 25; // per cent; below it a letter counts as not readable
constexpr float doubtful = 80;

LLELetter letterFrom(const char* text, float confidence, const RECT& place, int format) {
    LLELetter letter;
    const std::u16string units = platform::fromUtf8(text);
    letter.unit = units.empty() || confidence < readable ? u'\xFFFD' : units[0];
    // The low seven bits hold the confidence scaled from 0-100 to 0-127 and the top bit marks
    // doubt: 90 gives 114, while 50 gives 63 with 0x80 added, that is 191.
    letter.confidence = BYTE(confidence * 127 / 100) | (confidence < doubtful ? 0x80 : 0);
    letter.place = place;
    letter.format = format;
    return letter;
}

} // namespace

struct OpticalReader::Engine {
    TessBaseAPI* const reader = TessBaseAPICreate();
    std::vector<uint8_t> grey; // looked at until the end

    ~Engine() {
        TessBaseAPIEnd(reader);
        TessBaseAPIDelete(reader);
    }
};

OpticalReader::OpticalReader(Picture& picture) : picture(picture), engine(std::make_unique<Engine>()) {
    if (TessBaseAPIInit3(engine->reader, nullptr, "eng") != 0) {
        engine = nullptr;
        return;
    }
    engine->grey.resize(size_t(picture.width()) * size_t(picture.height()));
    auto to = engine->grey.begin();
    for (int y = 0; y < picture.height(); ++y)
        for (int x = 0; x < picture.width(); ++x)
            *to++ = picture.pixels()->row(y)[x * 4 + 1];
    TessBaseAPISetImage(engine->reader, engine->grey.data(), picture.width(), picture.height(), 1,
                        picture.width());
    // Has to follow SetImage, as Tesseract keeps the resolution with the current image.
    TessBaseAPISetSourceResolution(engine->reader, picture.yDpi);
}

// Defined here because unique_ptr needs the complete Engine to delete it.
OpticalReader::~OpticalReader() = default;

std::vector<std::shared_ptr<const Paragraph>> OpticalReader::read(const RECT& place) {
    std::vector<std::shared_ptr<const Paragraph>> paragraphs;
    if (!engine)
        return paragraphs;
    // The reader needs some white around the letters.
    const int margin = picture.xDpi / 15;
    // At 300 dpi the margin is 20 pixels; a place that begins at pixel 12 would start at -8 and is
    // cut to 0.
    const RECT area{std::max(0, toPixels(place.left, picture.xDpi) - margin),
                    std::max(0, toPixels(place.top, picture.yDpi) - margin),
                    std::min(picture.width(), toPixels(place.right, picture.xDpi) + margin),
                    std::min(picture.height(), toPixels(place.bottom, picture.yDpi) + margin)};
    TessBaseAPISetRectangle(engine->reader, area.left, area.top, area.right - area.left,
                            area.bottom - area.top);
    TessResultIterator* const results =
        TessBaseAPIRecognize(engine->reader, nullptr) == 0 ? TessBaseAPIGetIterator(engine->reader) : nullptr;
    if (!results)
        return paragraphs;
    const TessPageIterator* const pages = TessResultIteratorGetPageIteratorConst(results);
    const int format = LLEFormatNumber({});
    std::shared_ptr<Paragraph> paragraph;
    do {
        // The first word of a paragraph gets no space. Later words get one, with an empty place
        // and full confidence, because the iterator steps from symbol to symbol and skips the
        // gaps.
        if (!paragraph || TessPageIteratorIsAtBeginningOf(pages, RIL_PARA))
            paragraphs.push_back(paragraph = std::make_shared<Paragraph>());
        else if (TessPageIteratorIsAtBeginningOf(pages, RIL_WORD) && !paragraph->letters.empty())
            paragraph->letters.push_back(letterFrom(" ", 100, {}, format));
        int left = 0, top = 0, right = 0, bottom = 0;
        TessPageIteratorBoundingBox(pages, RIL_SYMBOL, &left, &top, &right, &bottom);
        char* const text = TessResultIteratorGetUTF8Text(results, RIL_SYMBOL);
        // In a do-while, continue goes on to the condition, so the iterator still advances.
        if (!text)
            continue;
        // Bounding boxes refer to the whole image, not to the rectangle, so no offset is added.
        paragraph->letters.push_back(letterFrom(text, TessResultIteratorConfidence(results, RIL_SYMBOL),
                                                {toTwips(left, picture.xDpi), toTwips(top, picture.yDpi),
                                                 toTwips(right, picture.xDpi), toTwips(bottom, picture.yDpi)},
                                                format));
        TessDeleteText(text);
        if (TessPageIteratorIsAtFinalElement(pages, RIL_TEXTLINE, RIL_SYMBOL))
            paragraph->letters.back().flags |= LETTER_LINEEND;
    } while (TessResultIteratorNext(results, RIL_SYMBOL));
    TessResultIteratorDelete(results);
    // A paragraph is listed before its first letter is known, so those whose symbols had no text
    // are taken out here.
    std::erase_if(paragraphs, [](const auto& item) { return item->letters.empty(); });
    return paragraphs;
}
