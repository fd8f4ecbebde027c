// The icons with which the views of pages show a page's state: a sheet at the left, the state at the right.
#pragma once

#include "platform/mfc/Graphics.h"

inline constexpr int STATUSIMAGE_WIDTH = 32, STATUSIMAGE_HEIGHT = 16;

// Indexes into the image list.
enum StatusImage {
    IMAGE_NONE = -1,
    IMAGE_UNRECOGNIZED,
    IMAGE_RECOGNIZED,
    IMAGE_RECOGNIZEDPROOFED,
    IMAGE_MODIFIED,
    IMAGE_MODIFIEDPROOFED,
    IMAGE_PENDING,
    IMAGE_SAVED,
    IMAGE_BOOKMARK,
    IMAGE_ACTIVE, // from here on the first seven again, for the active page
};

// For a status of CSmrtPage. Proofreading shows on recognized and modified pages only.
StatusImage GetStatusImage(int nStatus, bool bProofed, bool bActive);

// Each view has a bookmark bitmap of its own. A missing bitmap gives an empty image, so the indexes hold.
void CreateStatusImages(CImageList& images, UINT nBookmarkID);
