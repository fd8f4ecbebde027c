/*
 * Has the derived class scan a sheet, turns it into a bitmap in memory and only then writes the
 * file; a failed scan leaves the path untouched.
 */
#include "toolkit/host/ScanBatch.h"

#include "platform/core/Files.h"
#include "toolkit/host/ScanFailures.h"
#include "toolkit/store/Leptonica.h"

HRESULT ScanBatch::scanTo(const std::u16string& path) {
    Sheet sheet;
    if (const HRESULT answer = scan(sheet); FAILED(answer))
        return answer;
    const std::vector<std::byte> file =
        store::toBmp(std::move(sheet.pixels), {sheet.resolution, sheet.resolution});
    if (file.empty())
        return E_FAIL;
    return platform::replaceFile(path, file) ? S_OK : failureOfSheetFile();
}
