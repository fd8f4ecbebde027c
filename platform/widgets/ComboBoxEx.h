// A combo box whose entries have images: class "ComboBoxEx32". Its first child is a real combo box, which
// handles the CB_ messages; the CBN_ notifications come from the outer window.
#pragma once

#include "platform/widgets/ComboBox.h"

inline constexpr LPCWSTR WC_COMBOBOXEXW = u"ComboBoxEx32", WC_COMBOBOXEX = WC_COMBOBOXEXW;

inline constexpr UINT CBEM_SETIMAGELIST = 0x402, CBEM_GETCOMBOCONTROL = 0x406, CBEM_INSERTITEMW = 0x40B,
                      CBEM_GETITEMW = 0x40D, CBEM_DELETEITEM = CB_DELETESTRING;
inline constexpr UINT CBEIF_TEXT = 1, CBEIF_IMAGE = 2, CBEIF_SELECTEDIMAGE = 4, CBEIF_INDENT = 0x10,
                      CBEIF_LPARAM = 0x20;
inline constexpr UINT CBEN_GETDISPINFOW = UINT(-807);

struct COMBOBOXEXITEMW {
    UINT mask;
    INT_PTR iItem;  // -1 when inserting: at the end
    LPWSTR pszText; // or LPSTR_TEXTCALLBACKW
    int cchTextMax;
    int iImage;
    int iSelectedImage;
    int iOverlay;
    int iIndent; // in steps of 10 pixels
    LPARAM lParam;
};
struct NMCOMBOBOXEXW {
    NMHDR hdr;
    COMBOBOXEXITEMW ceItem;
};
