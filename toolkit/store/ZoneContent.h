// What a zone holds and how it was written, as the framework and the kernel name it.
#pragma once

#include "platform/core/Types.h"

namespace HM {

// IZone::GetFilling: how the zone was written.
inline constexpr LONG ZFILL_DEFAULT = 0x1, ZFILL_TESSARAN = 0x2, ZFILL_DRAFTDOT9 = 0x4, ZFILL_BARCODE = 0x8,
                      ZFILL_OMR = 0x10, ZFILL_HANDPRINT = 0x20, ZFILL_OTHER = 0x40, ZFILL_DRAFTDOT24 = 0x80,
                      ZFILL_OCRA = 0x100, ZFILL_OCRB = 0x200, ZFILL_MICR = 0x400, ZFILL_BARCODE2D = 0x800,
                      ZFILL_DOTDIGIT = 0x1000, ZFILL_DASHDIGIT = 0x2000, ZFILL_ASIAN = 0x4000,
                      ZFILL_NOOCR = 0x8000;
// IZone::GetContent: which characters it may hold.
inline constexpr LONG ZFILTER_DIGIT = 0x1, ZFILTER_UPPERCASE = 0x2, ZFILTER_LOWERCASE = 0x4,
                      ZFILTER_PUNCTUATION = 0x8, ZFILTER_MISCELLANEOUS = 0x10, ZFILTER_PLUS = 0x20;

} // namespace HM
