// The tokens by which the recognition kernel knows pictures. Pictures never change, so pixels that are put
// into a kernel page make a new picture, which the token refers to until it is taken.
#pragma once

#include "toolkit/store/Picture.h"

namespace store {

// A token that keeps its picture, if any, alive until it is freed.
HPAGE createKernelPage(std::shared_ptr<Picture> picture);
bool freeKernelPage(HPAGE page); // false for a picture's own token

bool setEditedPicture(HPAGE page, std::shared_ptr<Picture> picture);
// Null when nothing was put. A picture's own token then refers to that picture again.
std::shared_ptr<Picture> takeEditedPicture(HPAGE page);

// For Picture: a token that doesn't keep it alive.
HPAGE addPictureToken(std::weak_ptr<Picture> picture);
void removePictureToken(HPAGE page);

} // namespace store
