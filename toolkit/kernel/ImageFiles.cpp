/*
 * Moves pictures between files and kernel pages. Opening a file loads its pictures into a handle
 * table, from which single pages are then made by number; closing removes the entry. A page file
 * skips the table and gives its first picture directly. Saving goes the other way, cutting an area
 * out of a page's image and writing it as BMP.
 */
#include "toolkit/kernel/ImageFiles.h"

#include "platform/core/Files.h"
#include "platform/core/Handle.h"
#include "platform/core/Lasting.h"
#include "platform/core/Text.h"
#include "toolkit/store/KernelPages.h"
#include "toolkit/store/PictureFile.h"
#include "toolkit/support/CompoundFile.h"
#include "toolkit/support/OrNothing.h"

namespace {

constexpr int failed = -1;

platform::HandleTable<store::LoadedPictures>& openFiles() {
    static auto& table =
        platform::lasting<platform::HandleTable<store::LoadedPictures>>(platform::tokenHandles);
    return table;
}

// A page that the caller loads is unpacked now, so that damage is reported here.
int givePage(const CImage& picture, HPAGE& page) {
    // On failure `page` keeps its old value, so the caller must go by the return code.
    if (!picture || !picture->pixels())
        return failed;
    page = store::createKernelPage(picture);
    return 0;
}

CImage pictureInStream(const std::u16string& path) {
    auto bytes = toolkit::readStream(path);
    if (!bytes)
        return nullptr;
    // The store's own picture format is tried first. This call must leave the bytes intact,
    // because the general loader below takes them over.
    if (CImage stored = store::Picture::fromBytes(*bytes))
        return stored;
    const store::LoadedPictures loaded = store::loadPictures(std::move(*bytes));
    return loaded.pictures.empty() ? nullptr : loaded.pictures.front();
}

} // namespace

int krnSaveImgF(int sid, const WCHAR* file, int format, HPAGE page, IMAGEINDEX image, int append) {
    // The huge rectangle stands for the whole image, as the area is clipped to the picture anyway.
    return krnSaveImgAreaF(sid, file, format, page, image, {0, 0, INT32_MAX, INT32_MAX}, append);
}

int krnSaveImgAreaF(int, const WCHAR* file, int format, HPAGE page, IMAGEINDEX image, const RECT& area, int) {
    const CImage picture = CPage(page).GetImage(image);
    if (!picture || !file || format != FF_BMP)
        return failed;
    const RECT whole{0, 0, picture->width(), picture->height()};
    RECT part;
    // Clips the area to the picture: {50, 50, 300, 300} on a picture of 200 by 100 becomes {50,
    // 50, 200, 100}. An area wholly outside is a failure, not an empty file.
    if (!IntersectRect(&part, &area, &whole))
        return failed;
    const auto bytes = toolkit::orNothing([&] {
        return picture->pixels().part(part).toBmp({picture->xDpi, picture->yDpi});
    });
    // Empty bytes mean that the conversion failed; testing them first keeps an existing file from
    // being replaced by nothing.
    return !bytes.empty() && platform::replaceFile(file, bytes) ? 0 : failed;
}

int krnOpenImgFile(const WCHAR* path, HIMGFILE& file, int mode, int) {
    if (!path || mode != IMGFILE_READ)
        return failed;
    const auto loaded = std::make_shared<store::LoadedPictures>(store::loadPictures(path));
    // A file without a readable picture gets no handle, so every handle in the table has at least
    // page 0.
    if (loaded->pictures.empty())
        return failed;
    file = platform::handleFrom<HIMGFILE>(openFiles().add(loaded));
    return 0;
}

int krnLoadImg(int, HIMGFILE file, HPAGE& page, int pageInFile) {
    const auto loaded = openFiles().find(file);
    // Pages count from 0. The test for negative numbers must come before the cast, which would
    // turn -1 into a huge index.
    if (!loaded || pageInFile < 0 || size_t(pageInFile) >= loaded->pictures.size())
        return failed;
    return givePage(loaded->pictures[size_t(pageInFile)], page);
}

int krnCloseImgFile(HIMGFILE file) { return openFiles().remove(file) ? 0 : failed; }

int krnOpenPageFile(int, const char* utf8Path, HPAGE& page) {
    if (!utf8Path)
        return failed;
    // A stream that can't be read or holds no picture arrives as null, which givePage reports as a
    // failure.
    return givePage(toolkit::orNothing([&] { return pictureInStream(platform::fromNativePath(utf8Path)); }),
                    page);
}

int krnFreePage(HPAGE page) { return store::freeKernelPage(page) ? 0 : failed; }
