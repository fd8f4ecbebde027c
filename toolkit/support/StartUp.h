// Three small libraries that the text editor starts and stops: default locations, image blocks and the
// document formatter. Starts are counted, a negative result is a failure, and a stop without a start is
// harmless. Every call is in the journal under its own name, and the starts can be made to fail (Calls.h).
#pragma once

#include "platform/core/Types.h"

#include <string>

using HPAGE = struct HPAGE__*;

// ---- default locations: sets of paths by kind ----

enum ELocation { LOCATION_IMAGEBLOCK_INI = 1 };

void* CreateDefaultLocationId();
bool SetDefaultLocationW(LPCWSTR path, ELocation kind, void* set,
                         bool persistent); // false for an unknown set
void FreeDefaultLocationId(void* set);

// ---- image blocks: the page images of a document file that the editor has opened by itself ----

int L_InitVesko(void* locations);
int L_QuitVesko();

enum ImageBlockRequest { IMAGEBLOCK_RECOGNITION = 0, IMAGEBLOCK_VIEW = 1, IMAGEBLOCK_RELEASE = 2 };
inline constexpr int IMAGEBLOCK_ALL_REQUESTS = 3;
// Loads the image of a page, counted from 1, into `image`, or releases the one that it holds.
using ImageBlockCallBack = int (*)(int request, int, int pageNumber, HPAGE* image, void*);

// A callback that was added twice stays until it is removed twice.
int L_AddImageBlockCallBack(ImageBlockCallBack callback, int requests);
int L_RemoveImageBlockCallBack(ImageBlockCallBack callback);
// Passes the request to the callback that was added last; false when there is none.
bool L_RequestImageBlock(ImageBlockRequest request, int pageNumber, HPAGE* image);

// ---- formatter ----

int InitFormatter();
int QuitFormatter();

namespace toolkit {

struct StartedLibraries {
    int locationSets = 0, imageBlocks = 0, formatter = 0;
    bool operator==(const StartedLibraries&) const = default;
};
StartedLibraries startedLibraries();
std::u16string defaultLocation(ELocation kind); // in the newest set that has one

} // namespace toolkit
