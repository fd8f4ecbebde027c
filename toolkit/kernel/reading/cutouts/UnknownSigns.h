// The data of many languages lack everyday signs: Spanish has no "@" and no "&", Swedish no "%", and Russian
// no Latin letters for a mail address. Words that may hold one, misread, are read again with the English
// data.
#pragma once

#include "toolkit/kernel/reading/cutouts/OpticalReader.h"

namespace reading {

// Without a "@" no addresses can be read.
std::u16string unknownSigns(const OpticalReader& reader);

void readUnknownSigns(Line& line, const std::u16string& unknown, const Cutout& cutout, OpticalReader& reader);

} // namespace reading
