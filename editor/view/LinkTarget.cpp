/*
 * Sorts an address by its text first, and asks the disk about it only when it has passed as a
 * local document path. Comparison is in lower case, but the trimmed address is returned in its own
 * case.
 */
#include "editor/view/LinkTarget.h"

#include "frame/control/Platform.h"
#include "platform/dialogs/Shell.h"

#include <algorithm>

namespace {

constexpr std::u16string_view SCHEMES[] = {u"http://", u"https://", u"mailto:"};
// Scripts, shortcuts and installers start programs without being one, so documents are known by name.
constexpr std::u16string_view DOCUMENT_TYPES[] = {
    u".txt", u".rtf", u".csv",  u".pdf", u".xps",  u".htm", u".html", u".xml", u".epub",
    u".kwy", u".doc", u".docx", u".xls", u".xlsx", u".ppt", u".pptx", u".odt", u".ods",
    u".odp", u".bmp", u".gif",  u".jpg", u".jpeg", u".png", u".tif",  u".tiff"};

bool IsLocalDocument(const CString& strPath, std::u16string_view lowerPath) {
    // Counts the leading slashes: a drive path gives 0, while two slashes before a server name
    // give 2 and mean the network. Text without any other character gives npos, which is also
    // above 1.
    const bool bOnNetwork = lowerPath.find_first_not_of(u"\\/") > 1;
    const bool bDocument =
        std::ranges::any_of(DOCUMENT_TYPES, [&](auto type) { return lowerPath.ends_with(type); });
    if (bOnNetwork || !bDocument || !ground::isAbsolutePath(strPath.view()))
        return false;
    // GetBinaryType succeeds for executable images, so a program that bears a document's extension
    // is refused too.
    DWORD dwType = 0;
    return ::GetFileAttributesW(strPath) != INVALID_FILE_ATTRIBUTES && !::GetBinaryTypeW(strPath, &dwType);
}

} // namespace

CString GetSafeLinkTarget(LPCWSTR pszAddress) {
    CString strAddress(pszAddress);
    strAddress.Trim();
    CString strLower = strAddress;
    const std::u16string_view lower = strLower.MakeLower().view();

    if (lower.starts_with(u"www."))
        return _T("http://") + strAddress;
    const bool bAddress =
        std::ranges::any_of(SCHEMES, [&](auto scheme) { return lower.starts_with(scheme); });
    return bAddress || IsLocalDocument(strAddress, lower) ? strAddress : CString();
}
