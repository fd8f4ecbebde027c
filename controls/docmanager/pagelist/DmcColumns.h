// The columns of the page list. This one table gives the control its 60 column properties, their type
// descriptions and their stored form, and the list its titles and cells.
#pragma once

#include "platform/core/Types.h"

// A column's id is also its usual display position. The page number always stands first, and has no
// properties.
enum DMLVCOLUMN : LONG {
    DMLV_CPAGE = 1,
    DMLV_CSTATUS,
    DMLV_CCHARACTERS,
    DMLV_CSUSPECTWORDS,
    DMLV_CREJECTCHAR,
    DMLV_CWORDS,
    DMLV_CACCURACY,
    DMLV_CWORDSPERMINUTE,
    DMLV_CRECOGNITIONTIME,
    DMLV_CIMAGESOURCE,
    DMLV_CACQUISITIONTIME,
    DMLV_CIMAGERESOLUTION,
    DMLV_CIMAGESIZE,
    DMLV_CIMAGETYPE,
    DMLV_CNOTE,
    DMLV_CRECOGNIZED,
    DMLV_CMODIFIED,
    DMLV_CPROOFED,
    DMLV_CSAVED,
    DMLV_CPENDING,
    DMLV_CBOOKMARKED,
};

inline constexpr int _DMListViewColumnCount = 21;
inline constexpr int DMC_OPTIONALCOLUMNS = _DMListViewColumnCount - 1;

// ROW(slot, Name, NAME, place, width, cell)
//   slot   the order of the accessors in IDmc
//   Name   as in ShowName, WidthName and OrderName
//   NAME   as in DMLV_CNAME and IDS_DMC_NAME
//   place  the order of the dispatch ids and of the stored values
//   width  at first, in pixels
//   cell   a text of the row, or the image that stands for a page state
// clang-format off
#define DMC_COLUMNS(ROW)                                                                             \
    ROW( 0, Status,          STATUS,           0, 60, Text(&tagITEMINFO::csStatus))                  \
    ROW( 1, Characters,      CHARACTERS,       3, 45, Text(&tagITEMINFO::csCharacters))              \
    ROW( 2, SuspectWords,    SUSPECTWORDS,     2, 45, Text(&tagITEMINFO::csSuspectWords))            \
    ROW( 3, RejectChar,      REJECTCHAR,       1, 45, Text(&tagITEMINFO::csRejectChar))              \
    ROW( 4, Words,           WORDS,            4, 45, Text(&tagITEMINFO::csWords))                   \
    ROW( 5, Accuracy,        ACCURACY,         5, 45, Text(&tagITEMINFO::csAccuracy))                \
    ROW( 6, WordsPerMinute,  WORDSPERMINUTE,   6, 45, Text(&tagITEMINFO::csWordsPerMinute))          \
    ROW( 7, RecognitionTime, RECOGNITIONTIME,  7, 45, Text(&tagITEMINFO::csRecognitionTime))         \
    ROW( 8, ImageSource,     IMAGESOURCE,      8, 45, Text(&tagITEMINFO::csImageSource))             \
    ROW( 9, AcquisitionTime, ACQUISITIONTIME,  9, 45, Text(&tagITEMINFO::csAcquisitionTime))         \
    ROW(10, ImageResolution, IMAGERESOLUTION, 10, 45, Text(&tagITEMINFO::csImageResolution))         \
    ROW(11, ImageSize,       IMAGESIZE,       11, 45, Text(&tagITEMINFO::csImageSize))               \
    ROW(12, ImageType,       IMAGETYPE,       12, 45, Text(&tagITEMINFO::csImageType))               \
    ROW(13, Recognized,      RECOGNIZED,      14, 45, Icon(HM::PS_RECOGNISED, IMAGE_RECOGNIZED))     \
    ROW(14, Modified,        MODIFIED,        15, 45, Icon(HM::PS_MODIFIED, IMAGE_MODIFIED))         \
    ROW(15, Proofed,         PROOFED,         16, 45, Icon(HM::PS_PROOFED, IMAGE_RECOGNIZEDPROOFED)) \
    ROW(16, Saved,           SAVED,           17, 45, Icon(HM::PS_SAVED, IMAGE_SAVED))               \
    ROW(17, Pending,         PENDING,         18, 45, Icon(HM::PS_PENDING, IMAGE_PENDING))           \
    ROW(18, Note,            NOTE,            13, 45, Text(&tagITEMINFO::csNote))                    \
    ROW(19, Bookmarked,      BOOKMARKED,      19, 45, Icon(HM::PS_BOOKMARKED, IMAGE_BOOKMARK))
// clang-format on
