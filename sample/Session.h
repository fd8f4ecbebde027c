// The toolkit's application with its documents, one of which is active, and what the menus do to them.
#pragma once

#include "toolkit/framework/StepNames.h"
#include "toolkit/host/HostObjects.h"

bool IsDocumentFile(const std::u16string& path); // rather than a picture

class Session {
public:
    Session();

    const CComPtr<IHApplication> application;
    CComPtr<IHDocument> document; // the active one; never null

    void NewDocument();                                           // an empty one, which becomes active
    CComPtr<IHDocument> AddDocument(const std::u16string& title); // likewise
    void Follow(IHDocument* active); // after the application has activated another one
    std::vector<CComPtr<IHDocument>> Documents() const;

    CComBSTR ExportFormat() const; // the converter that is offered first
    void SetExportFormat(LPCWSTR converter);
    CComBSTR FontNames() const; // of the fonts for recognised text
    void SetFontNames(LPCWSTR names);

    void SetWindow(HWND window); // the owner of the toolkit's dialogs and error messages

    LONG Language() const;               // of the user interface: a LANGUAGE_
    void SetLanguage(LONG language);     // from now on
    void SuggestLanguage(LONG language); // until the person has chosen one

    // Starts one of the built-in workflows (STEP_), which asks for the files it needs. `option` is one of its
    // parameters that are on or off.
    void Run(LONG step, LONG pages, const char* option = nullptr);
    // Pictures, or one document file. `how` is EXECUTE or EXECUTE_AND_WAIT.
    void Load(const std::vector<std::u16string>& paths, LONG how);
    void RunFile(LPCWSTR path); // a workflow file
    void Stop();
    bool EndScans(); // as WorkflowRun does, in all documents
    bool IsRunning() const;
    bool HasPages() const;
    void SelectPageOnView(); // in place of a single other one

private:
    void setProperty(const char* name, LONG value);

    CComPtr<HM::IPropertyStore> properties; // the application's
    CComPtr<IWFHandler> workflow;           // the active document's
    int documentsMade = 0;
};
