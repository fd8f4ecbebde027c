#include "frame/control/CmnVisual.h"

#include "platform/com/TypeRows.h"

ENUM_TABLE(eUnitType, "These measurement units will be used to display size") = {
    VALUE(UT_POINTS, "Points"),
    VALUE(UT_INCHES, "Inches"),
    VALUE(UT_CENTIMETERS, "Centimeters"),
};

INTERFACE_TABLE(ICmnVisual, "ICmnVisual Interface") = {
    METHOD(0x14, Int_Attach, "Attaches a document", in(VT_UNKNOWN, u"Document")),
    METHOD(0x15, Int_Detach, "Detaches the document"),
};

INTERFACE_TABLE(ICmnVisualUIHelper, "ICmnVisualUIHelper Interface") = {
    METHOD(0x14, GetMenu, "Makes a popup menu of a command", in(VT_I4, u"CommandID"), result(VT_I8, u"Menu")),
    METHOD(0x15, GetMenuString, "The text of a command in menus", in(VT_I4, u"CommandID"),
           result(VT_BSTR, u"MenuString")),
    METHOD(0x16, GetMessageString, "The text of a command in the status bar", in(VT_I4, u"CommandID"),
           result(VT_BSTR, u"MessageString")),
    METHOD(0x17, GetCommandState, "Tells whether a command can run and is checked", in(VT_I4, u"CommandID"),
           out(VT_BOOL, u"Enabled"), out(VT_BOOL, u"Checked")),
    METHOD(0x18, ExecuteCommand, "Runs a command", in(VT_I4, u"CommandID")),
    METHOD(0x19, GetHelp, "The help topic of a command", in(VT_I4, u"CommandID"), in(VT_BOOL, u"Context"),
           result(VT_I4, u"HelpID")),
    METHOD(0x1d, SetUILang, "Sets the language of the user interface", in(VT_I4, u"lID")),
};

INTERFACE_TABLE(ICmnVisualUIHelperCallback, "ICmnVisualUIHelperCallback Interface") = {
    METHOD(1, SetMessageString, "Shows a text in the status bar", in(VT_BSTR, u"MessageString")),
    METHOD(2, SetHelp, "Shows a help topic", in(VT_BOOL, u"Context"), in(VT_I4, u"ID")),
    METHOD(3, SetToolTip, "May replace a tool tip", in(VT_I4, u"ID"), inout(VT_BSTR, u"ToolTip")),
    METHOD(4, EnterModal, "A modal state begins unless it is cancelled", inout(VT_BOOL, u"Cancel")),
    METHOD(5, LeaveModal, "A modal state has ended"),
};

INTERFACE_TABLE(IVisualDataObject, "IVisualDataObject Interface") = {
    METHOD(1, GetCurrentProcessId, "The process that the data comes from", out(VT_I4, u"Id")),
};

ENUM_TABLE(RESOURCE_TYPE, "Kinds of files that the host looks after") = {
    VALUE(RES_TYPE_UNKNOWN, "None of these"),
    VALUE(RES_TYPE_WORKFLOW, "Workflow"),
    VALUE(RES_TYPE_ZONETEMPLATE, "Zone template"),
    VALUE(RES_TYPE_FORMTEMPLATE, "Form template"),
    VALUE(RES_TYPE_PREPROCESSTEMPLATE, "Preprocessing template"),
    VALUE(RES_TYPE_USERDICTIONARY, "User dictionary"),
    VALUE(RES_TYPE_TRAININGDATA, "Training data"),
    VALUE(RES_TYPE_SCANNER, "Scanner"),
    VALUE(RES_TYPE_EMBEDDEDZONETEMPLATE, "Zone template in a document"),
    VALUE(RES_TYPE_EMBEDDEDFORMTEMPLATE, "Form template in a document"),
    VALUE(RES_TYPE_EMBEDDEDPREPROCESSTEMPLATE, "Preprocessing template in a document"),
    VALUE(RES_TYPE_EMBEDDEDUSERDICTIONARY, "User dictionary in a document"),
    VALUE(RES_TYPE_EMBEDDEDTRAININGDATA, "Training data in a document"),
    VALUE(RES_TYPE_ALL, "All kinds"),
};

INTERFACE_TABLE(IResourceUser, "IResourceUser Interface") = {
    METHOD(0x16, ResourceAdded, "There is a new file", in(VT_I4, u"Type"), in(VT_VARIANT, u"Resource")),
    METHOD(0x17, ResourceChanged, "A file has changed", in(VT_I4, u"Type"), in(VT_VARIANT, u"Resource")),
    METHOD(0x18, ResourceDeleted, "A file is gone", in(VT_I4, u"Type"), in(VT_VARIANT, u"Resource")),
    METHOD(0x19, ResourceInvalidated, "Any file of a kind may have changed", in(VT_I4, u"Type")),
};

INTERFACE_TABLE(IResourceProvider, "IResourceProvider Interface") = {
    METHOD(0x14, GetResources, "The paths of all files of a kind", in(VT_I4, u"Type"),
           result(VT_VARIANT, u"Resources")),
    METHOD(0x15, ResourceCreated, "A file was written", in(VT_I4, u"Type"), in(VT_VARIANT, u"Resource")),
    METHOD(0x17, ResourceChanged, "A file has changed", in(VT_I4, u"Type"), in(VT_VARIANT, u"Resource")),
};

RECORD_TABLE(VISBUTTON, "Button struct") = {FIELD(ButtonID, VT_I4), FIELD(Enabled, VT_BOOL)};
RECORD_TABLE(VISTOOLTIP, "Tooltip struct") = {FIELD(ButtonID, VT_I4), FIELD(ToolTip, VT_BSTR)};

TYPE_LIST(GetCommonTypes, eUnitType, ICmnVisual, ICmnVisualUIHelper, ICmnVisualUIHelperCallback,
          IVisualDataObject, RESOURCE_TYPE, IResourceProvider, IResourceUser, VISBUTTON, VISTOOLTIP)
