// Kernel pages from and into picture files. 0 is success.
#pragma once

#include "toolkit/kernel/PageImages.h"

using HIMGFILE = struct HIMGFILE__*;

inline constexpr int FF_BMP = 10;   // the one format that is written
inline constexpr int FF_ANY = 0x27; // for reading: BMP, PNG, JPEG or TIFF, told by the contents
inline constexpr int IMGFILE_READ = 0;

int krnSaveImgF(int sid, const WCHAR* file, int format, HPAGE page, IMAGEINDEX image, int append);
int krnSaveImgAreaF(int sid, const WCHAR* file, int format, HPAGE page, IMAGEINDEX image, const RECT& area,
                    int append);

int krnOpenImgFile(const WCHAR* path, HIMGFILE& file, int mode, int format);
int krnLoadImg(int sid, HIMGFILE file, HPAGE& page, int pageInFile);
int krnCloseImgFile(HIMGFILE file);
// The first page of a picture file, or of a stream that is named "file|storage|stream".
int krnOpenPageFile(int sid, const char* utf8Path, HPAGE& page);
int krnFreePage(HPAGE page); // only pages that the caller loaded
