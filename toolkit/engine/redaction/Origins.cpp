#include "toolkit/engine/redaction/Origins.h"

#include "platform/core/Files.h"
#include "toolkit/engine/LLERedaction.h"
#include "toolkit/engine/formats/DocumentFile.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/learn/TrainingSet.h"
#include "toolkit/support/AllCores.h"

#include <algorithm>

using namespace store;

namespace engine {

// What a scan may say of its own name: often not the extension. Two or three letters stand in any picture by
// chance.
static std::u16string nameWithin(const std::u16string& scan) {
    const std::u16string name = platform::splitPath(scan).name;
    return name.size() > 3 ? name : platform::fileName(scan);
}

std::shared_ptr<Picture> withoutFileName(std::shared_ptr<Picture> picture, const std::u16string& file) {
    if (picture && !file.empty() && picture->mentions(nameWithin(file)))
        if (auto plain = picture->withoutOriginal())
            return plain;
    return picture;
}

size_t threadsToRepack(const std::vector<std::shared_ptr<Picture>>& pictures) {
    constexpr size_t bytesOfPixel = 12; // in colour: unpacked, changed and packed
    size_t mostPixels = 1;
    for (const auto& picture : pictures)
        if (picture)
            mostPixels = std::max(mostPixels, size_t(picture->width()) * size_t(picture->height()));
    return toolkit::threadsFor(mostPixels * bytesOfPixel);
}

static void forgetScans(const Document& document) {
    PageList named;
    std::ranges::copy_if(document.pages, std::back_inserter(named),
                         [](const PageRef& page) { return !page->sourceFile.empty(); });
    std::vector<std::shared_ptr<Picture>> pictures;
    for (const PageRef& page : named)
        pictures.push_back(page->picture);
    toolkit::onAllCores(
        named.size(), threadsToRepack(pictures),
        [&](size_t index, const auto&) {
            Page& page = *named[index];
            page.picture = withoutFileName(page.picture, page.sourceFile);
        },
        [](int) { return true; });
    for (const PageRef& page : document.pages) {
        page->sourceFile.clear();
        page->numberInFile = 0;
    }
}

static void forgetLearnedLetters(const Document& document) {
    const std::u16string training =
        document.workingFile + toolkit::streamSeparator + std::u16string(trainingStorage);
    if (document.workingFile.empty())
        return;
    if (KernelTrainingFileOf(document.settingsId).starts_with(training))
        KernelSetTrainingFile(document.settingsId, u"");
    // What the person has taught the program stays in it, but nowhere else. It counts as unsaved, so that
    // replacing it asks first.
    if (learn::TrainingSet& inUse = learn::currentSet(); inUse.name.starts_with(training)) {
        inUse.name.clear();
        inUse.setModified(true);
    }
    toolkit::CompoundReader former(document.workingFile);
    toolkit::CompoundWriter rest;
    if (former.names(trainingStorage).empty() || !rest.copy(former))
        return;
    rest.remove(trainingStorage);
    rest.save(document.workingFile);
}

} // namespace engine

void LLEFinishRedaction(Document& document, const PageList& redacted) {
    for (const PageRef& page : redacted)
        *page->redacted = true;
    document.modified = true;
    document.isRedacted = true; // its file gets no training data any more
    engine::forgetScans(document);
    engine::forgetLearnedLetters(document);
}
