// The commands of LLEDocument::DoCommand, a file for each group. A command is called only when it is enabled.
// It reads its arguments from the call and gives up by throwing Refused.
#pragma once

#include "toolkit/engine/LLECommands.h"
#include "toolkit/engine/editing/Session.h"

#include <cstdarg>

namespace engine {

class Call {
public:
    Call(Session& session, int code, va_list list) : session(session), code(code) {
        va_copy(arguments, list);
    }
    ~Call() { va_end(arguments); }
    Call(const Call&) = delete;
    Call& operator=(const Call&) = delete;

    Session& session;
    const int code;

    // Each takes the next argument. Null pointers and numbers out of range are refused.
    int number() { return va_arg(arguments, int); }
    int number(int least, int most);
    _LS_OBJID id() { return va_arg(arguments, _LS_OBJID); }
    template <class Pointer>
    Pointer optional() {
        return va_arg(arguments, Pointer);
    }
    template <class Pointer>
    Pointer pointer() {
        const Pointer given = optional<Pointer>();
        require(given != nullptr);
        return given;
    }
    template <class Record>
    const Record& record() {
        return *pointer<const Record*>();
    }
    template <class Item>
    std::span<const Item> array() { // a pointer and a count
        const Item* items = optional<const Item*>();
        return {items, size_t(number(0, items ? INT32_MAX : 0))};
    }
    std::u16string_view text();   // a pointer and a count, which may be -1
    std::vector<_LS_OBJID> ids(); // at least one, none twice

    // As an undo step named after the command.
    void edit(const std::function<void(Change&)>& make) { require(session.edit(code, make)); }

private:
    va_list arguments;
};

// TextCommands.cpp
void deleteSelection(Call& call);
void type(Call& call);
void insertText(Call& call);
void replaceLetters(Call& call);
void replaceText(Call& call);
void mark(Call& call);
void setLink(Call& call);
void removeLink(Call& call);
// Returns the position that is left. `forText`: text comes there, which takes the place of selected tables.
int eraseSelected(Change& change, const Selection& selection, bool forText);
// What comes to this range replaces that, and what the passage around it has replaced so far.
Retyping retypedAt(const Change& change, const Session& session, LLERange range);

// PasteCommands.cpp
void pastePageStream(Call& call);
void pasteRichText(Call& call);

// FormatCommands.cpp
void setFont(Call& call);
void setCharFormat(Call& call);
void setStyleBit(Call& call);
void setParaFormat(Call& call);
void applyCharStyle(Call& call);
void applyParaStyle(Call& call);
void addCharStyle(Call& call);
void addParaStyle(Call& call);
void editCharStyle(Call& call);
void editParaStyle(Call& call);

// ../redaction/Redaction.cpp
void redactText(Call& call);

// TableCommands.cpp
void setCellBorders(Call& call);
void setTableSize(Call& call);
void mergeCells(Call& call);
void splitCell(Call& call);
void alignCells(Call& call);
Grid gridFrom(POINT corner, const LLETableAttr& sizes); // refuses sizes that make no table

// LayoutCommands.cpp
void convertElements(Call& call);
void groupElements(Call& call);
void ungroupElements(Call& call);
void reorderElements(Call& call);
void eraseElements(Call& call);
void moveElementsToPart(Call& call);
void moveInOutline(Call& call);
// For elements and fields alike.
void reshapeNode(Call& call);
void setNodeBorder(Call& call);
void requireOnPage(const RECT& bound); // ordered, and not absurdly far out

// FormCommands.cpp
void newField(Call& call);
void alignFields(Call& call);
void orderFields(Call& call);
void setTabOrder(Call& call);
void eraseFields(Call& call);
void setFormData(Call& call);
void setInputLine(Call& call);
void setTextLines(Call& call);
void setCombCells(Call& call);
void setFieldTable(Call& call);

} // namespace engine
