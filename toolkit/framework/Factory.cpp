/*
 * Makes a new object for a pair of class and interface ids, and translates between the ids of a
 * workflow activity and its numeric code. One table drives the creation and another both
 * translations, so a new kind is a new row. Link steps are the exception: they are asked for only
 * after the table has no match. The factory keeps no state, so its calls need no order.
 */
#include "toolkit/framework/Factory.h"

#include "toolkit/framework/Ids.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/framework/Shape.h"
#include "toolkit/framework/Workflow.h"
#include "toolkit/framework/dialogs/Choosers.h"
#include "toolkit/framework/dialogs/ConverterOptions.h"
#include "toolkit/framework/workflow/FileDialogs.h"
#include "toolkit/framework/workflow/Links.h"
#include "toolkit/framework/workflow/Manager.h"
#include "toolkit/framework/workflow/View.h"
#include "toolkit/framework/workflow/WorkflowState.h"
#include "toolkit/support/Calls.h"
#include "toolkit/support/Outputs.h"

namespace HM {
namespace {

using toolkit::give;

// Gives makers of different types the one signature that the table needs. The result takes its own
// reference before `object` gives up its one.
template <class Made>
CComPtr<IUnknown> asUnknown(CComPtr<Made> object) {
    return object.p;
}

// The pair is the key, not the class alone: CLSID_DataShop occurs with three interfaces. The
// makers without a lambda already return a plain IUnknown.
const struct {
    REFCLSID clsid;
    REFIID iid;
    CComPtr<IUnknown> (*make)();
} classes[] = {
    {CLSID_DataShop, IID_IDSVar, [] { return asUnknown(makeValue()); }},
    {CLSID_DataShop, IID_IDSC_Vector, [] { return asUnknown(makeVector()); }},
    {CLSID_DataShop, IID_IDSC_Map, [] { return asUnknown(makeMap()); }},
    {CLSID_DocMgr, IID_IShape, [] { return asUnknown(makeShape()); }},
    {CLSID_Hollowmere, IID_IHollowmere, [] { return asUnknown(makeRoot()); }},
    {CLSID_WorkflowMgr, IID_IWFManager, [] { return asUnknown(makeWorkflowManager()); }},
    {CLSID_WFView, IID_IWFView, [] { return asUnknown(makeWorkflowView()); }},
    {CLSID_Links, IID_ILinkRegistry, [] { return asUnknown(makeLinkRegistry()); }},
    {CLSID_QVSteps, IID_IQVWFState, [] { return asUnknown(makeWorkflowState()); }},
    {CLSID_QVSteps, IID__IFileDlg, [] { return asUnknown(makeFileDialog()); }},
    {CLSID_QVSteps, IID__IImportDlg, [] { return asUnknown(makeImportDialog()); }},
    {CLSID_QVSteps, IID_ILanguageUser, makeLanguageUser},
    {CLSID_QVSteps, IID__IAdvConvOptionsDlg, makeConverterOptionsDialog},
    {CLSID_QVSteps, IID_IFontMapDlg, makeFontMapDialog},
    {CLSID_QVSteps, IID_IFolderDlg, makeFolderDialog},
};

const struct {
    REFGUID activityClass;
    REFGUID activityInterface;
    LONG code;
} activities[] = {
    {CLSID_QVUIA, IID_WFUIA_Proof, WF_PROOFREAD},
    {CLSID_ZoneUIA, IID_WFUIA_Zone, WF_ZONE},
    {CLSID_RecA, IID_WFA_RecImg, WF_RECOGNISE},
};

class Factory : public platform::Object<IDLMManager> {
public:
    HRESULT CreateInstance(REFCLSID clsid, REFIID iid, void** object) override {
        TOOLKIT_CALL("HM::IDLMManager::CreateInstance");
        // The maker's temporary pointer holds the object until the query is done. The caller's
        // reference then keeps it alive; if the query fails, the object goes with the temporary.
        for (const auto& entry : classes)
            if (entry.clsid == clsid && entry.iid == iid)
                return entry.make()->QueryInterface(iid, object);
        // Here `iid` tells which link is wanted, so the query names IID_ILinkStep instead. The
        // registry has the same class, but its row was found above.
        if (const auto link = clsid == CLSID_Links ? makeLinkStep(iid) : nullptr)
            return link->QueryInterface(IID_ILinkStep, object);
        return REGDB_E_CLASSNOTREG;
    }
    HRESULT GetTypeCode(REFGUID activityClass, REFGUID activityInterface, LONG* code) override {
        for (const auto& activity : activities)
            if (activity.activityClass == activityClass && activity.activityInterface == activityInterface) {
                return give(code, activity.code);
            }
        return E_FAIL;
    }
    // Goes by the code alone and returns no interface, so each code may stand in one row only; of
    // two, the first would win.
    HRESULT GetClassId(LONG code, GUID* activityClass) override {
        for (const auto& activity : activities)
            if (activity.code == code) {
                return give(activityClass, activity.activityClass);
            }
        return E_FAIL;
    }
};

} // namespace

CComPtr<IDLMManager> makeFactory() { return new Factory; }

} // namespace HM
