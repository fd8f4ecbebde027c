/*
 * Describes DORVCHARACTER to COM as a table of fields with their VARIANT types, and registers it
 * under the document model's library id and version.
 */
#include "toolkit/host/CharacterProperties.h"

#include "platform/com/TypeRows.h"

// The rows keep the order of the struct's members, with Size between Right and Bottom.
RECORD_TABLE(DORVCHARACTER, "Character properties struct") = {
    FIELD(Code, VT_I4),       FIELD(Left, VT_I4),      FIELD(Top, VT_I4),         FIELD(Right, VT_I4),
    FIELD(Size, VT_I4),       FIELD(Bottom, VT_I4),    FIELD(Color, VT_I4),       FIELD(BkColor, VT_I4),
    FIELD(Attributes, VT_I4), FIELD(State, VT_I4),     FIELD(Confidence, VT_I4),  FIELD(Language, VT_I4),
    FIELD(Line, VT_I4),       FIELD(Paragraph, VT_I4), FIELD(EndOfLine, VT_BOOL),
};

void toolkit::registerDocumentModelTypes() {
    platform::registerTypes(LIBID_DocumentModel, DOCUMENTMODEL_TYPELIB_MAJOR, DOCUMENTMODEL_TYPELIB_MINOR,
                            platform::typeList<DORVCHARACTER>());
}
