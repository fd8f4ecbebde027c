// Classes that the framework's factory makes, and the kinds of activity in a workflow.
#pragma once

#include "platform/com/Unknown.h"

namespace HM {

CLASS_ID(DataShop, "a8bd7d51-9142-4bd8-a8f3-1855e720af90")    // IDSVar, IDSC_Vector, IDSC_Map
CLASS_ID(DocMgr, "7faf4e40-db46-4047-9dae-46eeb5272e58")      // IShape
CLASS_ID(Hollowmere, "65b1b2bd-9a98-44be-a80a-4deb99b9b336")  // a private root
CLASS_ID(WorkflowMgr, "ec625013-5053-482b-8f4e-b0715f5e9edf") // the assistant
CLASS_ID(WFView, "92cb9a1e-8383-4b72-b166-70dc0f24cb5f")
CLASS_ID(QVSteps, "41badd14-45d2-43b7-b573-901f7c636ce7") // IQVWFState and the dialogs
CLASS_ID(
    Links,
    "661e5754-3500-445e-bba9-d1707c7545c9") // ILinkRegistry; with a link's id as the interface, its ILinkStep

// An activity kind is a pair of class and interface.
CLASS_ID(QVUIA, "4ac04d82-bafb-49f3-8bb9-eb3a8a545a88")
CLASS_ID(ZoneUIA, "243f5d82-f22d-4e1e-b120-cb08a0d6a858")
CLASS_ID(RecA, "dba32cae-24ec-4dd4-9669-23d941b18c12")
INTERFACE_ID(WFUIA_Proof, "5f5698cd-f7bf-4067-84d4-7bdba631e181")
INTERFACE_ID(WFUIA_Zone, "0456d9e8-ac98-4c56-8e39-b54d37764a46")
INTERFACE_ID(WFA_RecImg, "beceb87d-eba7-4e86-926c-9ef2fe8d77df")

} // namespace HM
