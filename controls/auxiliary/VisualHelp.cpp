#include "controls/auxiliary/VisualHelp.h"

#include "platform/com/TypeRows.h"

INTERFACE_TABLE(IVisualHelp, "IVisualHelp Interface") = {};
CLASS_TABLE(VisualHelp, "VisualHelp Class")
