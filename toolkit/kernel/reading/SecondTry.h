// Pages that would come out spoilt as a whole. Most that lie upside down are known by a few of their lines,
// and are read turned at once. When little or nothing of a page could be read, it is read once more,
// straightened, smoothed or turned, and the surer reading stays. All others are read just once.
#pragma once

#include "toolkit/kernel/ReadPage.h"
#include "toolkit/kernel/reading/words/Findings.h"

namespace reading {

struct PageFindings {
    std::vector<Element> elements;
    bool isUpsideDown = false; // the elements are those of the picture turned by 180 degrees
    bool isDoubtful = false;   // nearly nothing of what is printed there could be read
    bool hasNoText = false;    // though something is there, be it a photograph
    // Where the page lay askew: the picture of which all this is said.
    Straightened straight = {};
};

// `progress` as for PageReader, which it uses.
PageFindings readPage(const ReadingJob& job, const std::function<bool(int percent)>& progress);

} // namespace reading
