// The one header that a host needs to begin with: the controls' interfaces, the window that holds a control,
// and the documents to attach it to.
#pragma once

#include "controls/auxiliary/AuxiliaryTypes.h"
#include "controls/docmanager/documentview/DvcTypes.h"
#include "controls/docmanager/pagelist/DmcTypes.h"
#include "controls/imageviewer/IvcTypes.h"
#include "controls/scanner/SpcTypes.h"
#include "controls/thumbnails/TvcTypes.h"
#include "controls/workflow/bar/WbcTypes.h"
#include "controls/workflow/control/WfcTypes.h"
#include "controls/workflow/viewer/WfvcTypes.h"
#include "editor/control/RestoreEditor.h"
#include "editor/control/TecTypes.h"
#include "platform/atl/Host.h"
#include "platform/com/Connect.h"
#include "platform/core/Modules.h"
#include "platform/core/Text.h"
#include "toolkit/host/Documents.h"
#include "toolkit/host/Hosting.h"
