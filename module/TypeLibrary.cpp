/*
 * Joins the lists of the common types and of the controls into one and registers it under the
 * library's id and version. RegisterTypeLibrary has to run before anything looks up these types,
 * and ForgetTypeLibrary withdraws them under the same id.
 */
#include "module/TypeLibrary.h"

#include "controls/auxiliary/AuxiliaryTypes.h"
#include "controls/auxiliary/VisualHelp.h"
#include "controls/docmanager/documentview/DvcTypes.h"
#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/imageviewer/IvcTypes.h"
#include "controls/scanner/SpcTypes.h"
#include "controls/thumbnails/TvcTypes.h"
#include "controls/workflow/bar/WbcTypes.h"
#include "controls/workflow/control/WfcTypes.h"
#include "controls/workflow/viewer/WfvcTypes.h"
#include "editor/control/TecTypes.h"
#include "frame/control/CmnVisual.h"
#include "frame/control/LibraryId.h"
#include "frame/control/Platform.h"

// One list a control, defined beside its tables.
// clang-format off
static constexpr decltype(&GetCommonTypes) typeLists[] = {
    GetCommonTypes,
    GetTvcTypes,
    GetDmcTypes,
    GetDvcTypes,
    GetWfcTypes,
    GetWfvcTypes,
    GetTecTypes,
    GetSpcTypes,
    GetIvcTypes,
    GetAuxiliaryTypes,
    GetWbcTypes,
    GetVisualHelpTypes,
};
// clang-format on

void RegisterTypeLibrary() {
    // The types keep the order of the lists above, and within each list its own order.
    ground::TypeList types;
    for (const auto getList : typeLists)
        for (const auto* type : getList())
            types.push_back(type);
    ground::registerTypes(LIBID_LumericLib, LUMERIC_TYPELIB_MAJOR, LUMERIC_TYPELIB_MINOR, std::move(types));
}

// The id alone is enough here, so a new version number needs no change in this place.
void ForgetTypeLibrary() { ground::forgetTypes(LIBID_LumericLib); }
