#include "module/ObjectMap.h"

#include "controls/auxiliary/Bff.h"
#include "controls/auxiliary/Cmc.h"
#include "controls/auxiliary/Csc.h"
#include "controls/auxiliary/Fmc.h"
#include "controls/auxiliary/VisualHelp.h"
#include "controls/docmanager/documentview/Dvc.h"
#include "controls/docmanager/pagelist/Dmc.h"
#include "controls/docmanager/pagelist/DmcColumnsProps.h"
#include "controls/docmanager/pagelist/DmcGeneralProps.h"
#include "controls/imageviewer/Ivc.h"
#include "controls/imageviewer/IvcProps.h"
#include "controls/scanner/Spc.h"
#include "controls/scanner/SpcProps.h"
#include "controls/thumbnails/Tvc.h"
#include "controls/thumbnails/TvcProps.h"
#include "controls/workflow/bar/Wbc.h"
#include "controls/workflow/control/Wfc.h"
#include "controls/workflow/control/WfcProps.h"
#include "controls/workflow/viewer/WfvProps.h"
#include "controls/workflow/viewer/Wfvc.h"
#include "editor/control/Tec.h"
#include "editor/control/TecProps.h"

// Order: Tvc TvcProps, Dmc DmcGeneralProps DmcColumnsProps, Dvc, Wfc WfcProps, Wfvc WfvColorProps
// WfvGeneralProps, Tec and its six pages, Spc SpcProps, Ivc and its five pages, Cmc CmcProps, Csc, Fmc, Wbc,
// Bff, VisualHelp.
// clang-format off
const _ATL_OBJMAP_ENTRY g_ObjectMap[] = {
    OBJECT_ENTRY(CLSID_Tvc, CTvc)
    OBJECT_ENTRY(CLSID_TvcProps, CTvcProps)
    OBJECT_ENTRY(CLSID_Dmc, CDmc)
    OBJECT_ENTRY(CLSID_DmcGeneralProps, CDmcGeneralProps)
    OBJECT_ENTRY(CLSID_DmcColumnsProps, CDmcColumnsProps)
    OBJECT_ENTRY(CLSID_Dvc, CDvc)
    OBJECT_ENTRY(CLSID_Wfc, CWfc)
    OBJECT_ENTRY(CLSID_WfcProps, CWfcProps)
    OBJECT_ENTRY(CLSID_Wfvc, CWfvc)
    OBJECT_ENTRY(CLSID_WfvColorProps, CWfvColorProps)
    OBJECT_ENTRY(CLSID_WfvGeneralProps, CWfvGeneralProps)
    OBJECT_ENTRY(CLSID_Tec, CTec)
    OBJECT_ENTRY(CLSID_TecPropsGeneral, CTecPropsGeneral)
    OBJECT_ENTRY(CLSID_TecPropsProofing, CTecPropsProofing)
    OBJECT_ENTRY(CLSID_TecPropsColor, CTecPropsColor)
    OBJECT_ENTRY(CLSID_TecPropsToolbar, CTecPropsToolbar)
    OBJECT_ENTRY(CLSID_TecPropsMenu, CTecPropsMenu)
    OBJECT_ENTRY(CLSID_TecPropsTooltips, CTecPropsTooltips)
    OBJECT_ENTRY(CLSID_Spc, CSpc)
    OBJECT_ENTRY(CLSID_SpcProps, CSpcProps)
    OBJECT_ENTRY(CLSID_Ivc, CIvc)
    OBJECT_ENTRY(CLSID_IvcPropsColor, CIvcPropsColor)
    OBJECT_ENTRY(CLSID_IvcPropsGeneral, CIvcPropsGeneral)
    OBJECT_ENTRY(CLSID_IvcPropsToolbar, CIvcPropsToolbar)
    OBJECT_ENTRY(CLSID_IvcPropsMenu, CIvcPropsMenu)
    OBJECT_ENTRY(CLSID_IvcPropsTooltips, CIvcPropsTooltips)
    OBJECT_ENTRY(CLSID_Cmc, CCmc)
    OBJECT_ENTRY(CLSID_CmcProps, CCmcProps)
    OBJECT_ENTRY(CLSID_Csc, CCsc)
    OBJECT_ENTRY(CLSID_Fmc, CFmc)
    OBJECT_ENTRY(CLSID_Wbc, CWbc)
    OBJECT_ENTRY(CLSID_Bff, CBff)
    OBJECT_ENTRY(CLSID_VisualHelp, CVisualHelp)
    {},
};
// clang-format on
