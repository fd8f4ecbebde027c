/*
 * Describes IVisualHelp as an interface without members, and the callback as its class's default
 * event source.
 */
#include "controls/auxiliary/VisualHelp.h"

#include "platform/com/TypeRows.h"

INTERFACE_TABLE(IVisualHelp, "IVisualHelp Interface") = {};
CLASS_TABLE(VisualHelp, "VisualHelp Class", DEFAULT_INTERFACE(IVisualHelp),
            DEFAULT_SOURCE(ICmnVisualUIHelperCallback))

TYPE_LIST(GetVisualHelpTypes, IVisualHelp, VisualHelp)
