// The framework's modal dialogs, all of class CLSID_QVSteps.
#pragma once

#include "platform/com/Values.h"
#include "toolkit/framework/Root.h"

namespace HM {

// Filters are "text|patterns|text|patterns|", with ';' between patterns.
struct IFileChooser : IUnknown {
    // `open` 0 asks where to save. `flags` are OFN_ bits. `text` is the filter of a file dialog and the title
    // of an import dialog. Any of the texts may be null.
    virtual HRESULT Initialize(IP<IHollowmere> root, LONG open, const WCHAR* defaultExtension,
                               const WCHAR* fileName, LONG flags, const WCHAR* text, HWND owner) = 0;
    virtual HRESULT SetTitle(const WCHAR* title) = 0;
    virtual HRESULT SetFolder(const WCHAR* folder) = 0;
    virtual HRESULT SetFilter(const WCHAR* filter) = 0;
    virtual HRESULT SetOption(LONG helpId) = 0;
    virtual LONG DoModal() = 0;                   // IDOK or IDCANCEL
    virtual HRESULT GetResult(IDSVar** path) = 0; // fails unless a file was chosen
};
INTERFACE_ID(_IFileDlg, "3d13a092-0b66-434e-9022-c6ea61d01ef9")
struct _IFileDlg : IFileChooser {};
// Copies the chosen workflow into the folder of SetFolder, if it lies elsewhere; the result is the copy.
INTERFACE_ID(_IImportDlg, "b858b28c-e854-4ccf-a624-39c00cedef53")
struct _IImportDlg : IFileChooser {};

// Run returns S_FALSE when the dialog was cancelled.
INTERFACE_ID(IFontMapDlg, "a2292e35-0fcb-4c0c-b0a3-d56943adfc72")
struct IFontMapDlg : IUnknown {
    virtual HRESULT Initialize(IP<IHollowmere> root, HWND owner) = 0;
    virtual HRESULT SetNames(BSTR fontNames) = 0;
    virtual HRESULT SetOption(LONG reserved) = 0;
    virtual HRESULT Run() = 0;
    virtual HRESULT GetWindow(HWND* window) = 0;
    virtual HRESULT GetResult(IDSVar** fontNames) = 0;
};
INTERFACE_ID(IFolderDlg, "d8f30c26-79b7-4ae2-a950-8393441ef255")
struct IFolderDlg : IUnknown {
    virtual HRESULT Initialize(IP<IHollowmere> root, HWND owner) = 0;
    virtual HRESULT SetFilters(BSTR filters) = 0;
    virtual HRESULT SetOption(LONG reserved) = 0;
    virtual HRESULT Run() = 0;
    virtual HRESULT GetWindow(HWND* window) = 0;
    virtual HRESULT GetResult(IDSVar** folder) = 0;
};

INTERFACE_ID(ILanguageUser, "988c9543-5115-4516-9438-8a16e5536b21")
struct ILanguageUser : IUnknown {
    virtual HRESULT SetLanguage(LONG language) = 0;
};

// The options of one converter, and what they are the options of.
INTERFACE_ID(IConverterDescription, "f3ead626-9681-4d79-9564-407583d434ea")
struct IConverterDescription : IUnknown {
    virtual HRESULT GetName(BSTR* name) = 0;
};
INTERFACE_ID(IExportOptions, "06172245-1246-4b4e-a538-6099b26a458d")
struct IExportOptions : IUnknown {
    virtual HRESULT GetDescription(IConverterDescription** description) = 0;
};
INTERFACE_ID(IExportManager, "938918f5-2a7e-4de3-8781-2faade53db13") // PROP_EXPORTMANAGER
struct IExportManager : IUnknown {};

INTERFACE_ID(_IAdvConvOptionsDlg, "2499d532-752b-4f46-aaea-c7a2c37fa0ed")
struct _IAdvConvOptionsDlg : IUnknown {
    virtual HRESULT ShowAttached(LONG dialogValue, IP<IHollowmere> root, IP<IExportOptions> options,
                                 IP<ILanguageUser> language, HWND owner, LONG reserved, LONG* button) = 0;
    virtual HRESULT ShowNew(IP<IExportOptions> options, IP<ILanguageUser> language, HWND owner) = 0;
    virtual HRESULT GetOptions(IUnknown** options) = 0; // IExportOptions
};

} // namespace HM
