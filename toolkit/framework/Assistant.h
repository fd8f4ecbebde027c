// Making and changing workflow files, and the links through which pages come from and go to other places.
#pragma once

#include "toolkit/framework/Workflow.h"

namespace HM {

// What ModifyWorkflow doesn't let the user do.
inline constexpr LONG EDIT_DENY_NONE = 0, EDIT_DENY_STEPCHANGE = 1, EDIT_DENY_SETTINGCHANGE = 2,
                      EDIT_DENY_NEXTBACK = 4;
// The selectors that IWFDescription::GetStepEntry is called with.
inline constexpr LONG STEPENTRY_SELECTOR1 = -2, STEPENTRY_SELECTOR2 = -3;
inline constexpr WCHAR WORKFLOW_EXTENSION[] = u".xwf";

// Class CLSID_WorkflowMgr. The assistant is a modal dialog over PROP_APPWINDOW. It fires EN_VALIDATEWORKFLOW
// on the root for each step type before it offers it. Cancelled, it returns S_FALSE.
INTERFACE_ID(IWFManager, "3361df44-4d97-43c8-9d40-344a22adc6e5")
inline constexpr const IID& IID_WFManager = IID_IWFManager;
struct IWFManager : IUnknown {
    // `known`, which may be null, lists the paths of workflows whose names are taken.
    virtual HRESULT Initialize(IP<IHollowmere> root, const WCHAR* folder, IDSC_Vector* known,
                               LONG reserved) = 0;
    // Without a path the file is named after the workflow and goes into the folder.
    virtual HRESULT CreateWorkflow(const WCHAR* path, IP<IUnknown> reserved1, LONG reserved2) = 0;
    // Without a path it shows the root's built-in workflow, and writes nothing.
    virtual HRESULT ModifyWorkflow(const WCHAR* path, LONG reserved1, LONG reserved2, LONG editMode,
                                   LONG firstStep) = 0;
    virtual HRESULT GetResults(IDSC_Map** pathsByName) = 0; // the files written since Initialize
    // Needs no Initialize; fails for a damaged file. The parameters hold WFP_NAME.
    virtual HRESULT Open(const WCHAR* path, LONG reserved, IHMParams** parameters, IWFFile** file) = 0;
    virtual HRESULT Close() = 0;
};

inline constexpr GUID LINKCATEGORY_WORKFLOW = platform::guidFromText("c50be847-f1c0-4b48-a9b6-b14933560b11");
inline constexpr LONG LINK_IN = 1, LINK_OUT = 2;

// A link's id, as a text in braces, is the `in` or `out` of IWFHandler::SelectStep.
INTERFACE_ID(ILink, "6a91c318-f061-4281-893f-368b2295dbf6")
struct ILink : IUnknown {
    virtual HRESULT GetId(GUID* id) = 0;
};

// Class CLSID_Links.
INTERFACE_ID(ILinkRegistry, "49d00856-6c09-4bff-b3e6-ea98f2f3df0c")
struct ILinkRegistry : IUnknown {
    virtual HRESULT GetLinks(REFGUID category, LONG direction, IDSC_Vector** links) = 0; // of ILink
};

// Made by IDLMManager::CreateInstance(CLSID_Links, the link's id). The caller deletes the bitmaps: large ones
// are 28 x 28 pixels, small ones 26 x 20; `alpha` is white where the picture is opaque.
INTERFACE_ID(ILinkStep, "39ec61d7-6c5a-4f62-bf61-8d8a6207b948")
struct ILinkStep : IUnknown {
    virtual HRESULT SetLanguage(LONG language) = 0;
    virtual HRESULT GetName(BSTR* name) = 0;
    virtual HRESULT GetDescription(BSTR* description) = 0;
    virtual HRESULT GetLargeBitmaps(HBITMAP* colour, HBITMAP* alpha) = 0;
    virtual HRESULT GetSmallBitmaps(HBITMAP* colour, HBITMAP* alpha) = 0;
};

} // namespace HM
