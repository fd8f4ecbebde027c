// The table of all commands: when each is enabled, and what runs it.
#include "toolkit/engine/commands/Commands.h"

#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/engine/proofing/ProofingCommands.h"

#include <algorithm>
#include <set>

using namespace store;

namespace engine {

// Both bounds are allowed values.
int Call::number(int least, int most) {
    const int given = number();
    require(given >= least && given <= most);
    return given;
}

std::u16string_view Call::text() {
    const WCHAR* units = optional<const WCHAR*>();
    // The count is read even behind a null pointer, so that the next argument is found at its
    // place; it must then be 0. A count of -1 means that the text ends with a zero, and anything
    // below is refused.
    const int count = units ? number(-1, INT32_MAX) : number(0, 0);
    return count < 0 ? std::u16string_view(units) : std::u16string_view(units, size_t(count));
}

std::vector<_LS_OBJID> Call::ids() {
    std::vector<_LS_OBJID> distinct;
    // The ids keep the order in which they first appear: 5, 3, 5 becomes 5, 3. Commands that
    // depend on the order can rely on that.
    std::set<std::pair<LONG, LONG>> seen;
    for (const _LS_OBJID id : array<_LS_OBJID>())
        if (seen.emplace(id.first, id.second).second)
            distinct.push_back(id);
    require(!distinct.empty());
    return distinct;
}

namespace {

// ---- when commands are enabled; a page is open ----

bool always(Session&) { return true; }
bool editable(Session& session) { return session.isEditable(); }
bool inText(Session& session) { return editable(session) && session.selection().hasText(); }
bool isPlain(Session& session) { return session.format() == ViewFormat::Plain; }
// For a plain page neither the selection nor isEditable is asked.
bool inTextOrPlain(Session& session) { return isPlain(session) || inText(session); }
bool inFormattedText(Session& session) { return !isPlain(session) && inText(session); }
bool inLink(Session& session) {
    // A negative start is the answer for no link.
    return inText(session) && session.selection().link(session.tree()).start >= 0;
}
bool inTable(Session& session) { return editable(session) && session.selection().table(session.tree()); }
bool inOneCell(Session& session) {
    return inTable(session) && session.selection().ranges(session.tree()).size() == 1;
}
// In an editable table exactly one of inOneCell and inSeveralCells holds, so splitting and merging
// are never enabled together.
bool inSeveralCells(Session& session) { return inTable(session) && !inOneCell(session); }
bool canUndo(Session& session) { return editable(session) && !session.history.undoable().empty(); }
bool canRedo(Session& session) { return editable(session) && !session.history.redoable().empty(); }

bool canDelete(Session& session) {
    // The type is a set of bits, and one of these three is enough. A mere caret doesn't enable
    // deletion.
    return editable(session) &&
           session.selection().type & (LLE_SELECTION_TEXT | LLE_SELECTION_CELLS | LLE_SELECTION_PICTURE);
}
bool hasForms(Session& session) {
    const auto isForm = [](const NodePlace& place) { return place.node->kind == LayoutKind::Form; };
    return editable(session) && std::ranges::any_of(session.tree().nodes(), isForm);
}
bool hasTraining(Session& session) {
    return editable(session) && session.owner.GetTrainingDataHandler()->IsDataAvailable();
}

// ---- commands that only pass the call on ----

void beginGroup(Call& call) {
    // Read in a statement of its own, because the order in which the arguments of one function
    // call are evaluated isn't fixed, and the label comes first in the list.
    const int label = call.number();
    call.session.beginGroup(label, call.number() == LLE_GROUP_KEEPS_ACTION);
}
// An end without an open group is refused, and DoCommandV returns FALSE.
void endGroup(Call& call) { require(call.session.endGroup()); }

// A group that its caller has left open ends here.
void undo(Call& call) {
    call.session.endAllGroups();
    call.session.undo();
}
void redo(Call& call) {
    call.session.endAllGroups();
    // The condition in the table was tested before the groups were ended, so it is asked again for
    // the history as it is now.
    require(canRedo(call.session));
    call.session.redo();
}

void addToDictionary(Call& call) {
    // Word, callback and the optional pointer for it must be read in this order; the last may be
    // null.
    const auto word = call.pointer<const WCHAR*>();
    const auto callback = call.pointer<LLEAddWordCallback>();
    require(addWord(call.session, word, callback, call.optional<void*>()));
}
void acceptWord(Call& call) { require(wordAdded(call.session, call.pointer<const WCHAR*>())); }
void correct(Call& call) { require(correctWord(call.session, call.pointer<const WCHAR*>())); }
void correctAll(Call& call) { require(correctPage(call.session)); }

// One row of the table. The condition sees only the session, so it can't judge the arguments; run
// refuses those.
struct Command {
    int code;
    bool (*isEnabled)(Session&);
    void (*run)(Call&);
};

// Searched from the top for the code; a code without a row is never enabled. One function may
// serve several codes, as groupElements does, and can tell them apart by the code in its call.
constexpr Command commands[] = {
    {LLC_BEGIN, always, beginGroup},
    {LLC_END, always, endGroup},
    {LLC_UNDO, canUndo, undo},
    {LLC_REDO, canRedo, redo},

    {LLC_DELETE, canDelete, deleteSelection},
    {LLC_TYPE, inText, type},
    {LLC_TEXT, inText, insertText},
    {LLC_PAGESTREAM, inText, pastePageStream},
    {LLC_RTF, inText, pasteRichText},
    {LLC_LETTERS, editable, replaceLetters},
    {LLC_PROOF, editable, replaceText},
    {LLC_LINK, inText, setLink},
    {LLC_UNLINK, inLink, removeLink},
    {LLC_MARK, editable, mark},
    {LLC_REDACT, editable, redactText},

    {LLC_FONT, inTextOrPlain, setFont},
    {LLC_CHARFORMAT, inTextOrPlain, setCharFormat},
    {LLC_STYLEBIT, inTextOrPlain, setStyleBit},
    {LLC_PARAFORMAT, inFormattedText, setParaFormat},
    {LLC_PARASTYLE, inFormattedText, applyParaStyle},
    {LLC_CHARSTYLE, inFormattedText, applyCharStyle},
    {LLC_ADDPARASTYLE, editable, addParaStyle},
    {LLC_ADDCHARSTYLE, editable, addCharStyle},
    {LLC_EDITPARASTYLE, editable, editParaStyle},
    {LLC_EDITCHARSTYLE, editable, editCharStyle},

    {LLC_BORDERS, inTable, setCellBorders},
    {LLC_TABLESIZE, inTable, setTableSize},
    {LLC_MERGECELLS, inSeveralCells, mergeCells},
    {LLC_SPLITCELLS, inOneCell, splitCell},
    {LLC_CELLALIGN, inTable, alignCells},

    {LLC_CONVERT, editable, convertElements},
    {LLC_FRAME, editable, groupElements},
    {LLC_COLUMNS, editable, groupElements},
    {LLC_UNGROUP, editable, ungroupElements},
    {LLC_REORDER, editable, reorderElements},
    {LLC_ERASE, editable, eraseElements},
    {LLC_RESHAPE, editable, reshapeNode},
    {LLC_TOPART, editable, moveElementsToPart},
    {LLC_ELEMENTBORDER, editable, setNodeBorder},
    {LLC_OUTLINE, editable, moveInOutline},

    {LLC_NEWFIELD, hasForms, newField}, // and the codes of the other kinds
    {LLC_ALIGNFIELDS, hasForms, alignFields},
    {LLC_FIELDORDER, hasForms, orderFields},
    {LLC_TABORDER, hasForms, setTabOrder},
    {LLC_ERASEFIELDS, hasForms, eraseFields},
    {LLC_RESHAPEFIELD, hasForms, reshapeNode},
    {LLC_FIELDBORDER, hasForms, setNodeBorder},
    {LLC_FORMDATA, hasForms, setFormData},
    {LLC_INPUTLINE, hasForms, setInputLine},
    {LLC_TEXTLINES, hasForms, setTextLines},
    {LLC_COMBCELLS, hasForms, setCombCells},
    {LLC_FIELDTABLE, hasForms, setFieldTable},

    {LLC_ADDWORD, always, addToDictionary},
    {LLC_WORDADDED, always, acceptWord},
    {LLC_CORRECT, inText, correct},
    {LLC_CORRECTPAGE, hasTraining, correctAll},
};

const Command* enabledCommand(Session& session, int code) {
    // All codes from LLC_NEWTEXT to LLC_NEWDATA share the row of LLC_NEWFIELD. The call still
    // carries the code that was given, so newField can see which kind is wanted.
    const auto command = std::ranges::find(
        commands, code >= LLC_NEWTEXT && code <= LLC_NEWDATA ? LLC_NEWFIELD : code, &Command::code);
    // The order matters: the conditions look at selection and tree and count on an open page.
    return command != std::end(commands) && session.isPageOpen() && command->isEnabled(session) ? command
                                                                                                : nullptr;
}

int labelAt(const std::deque<Step>& steps, int depth) {
    // Depth 0 is the newest step, at the back: of 5 steps, depth 0 is index 4 and depth 4 is index
    // 0. A negative depth turns into a huge size_t and gives LLC_NONE like any other beyond the
    // end.
    return size_t(depth) < steps.size() ? steps[steps.size() - 1 - size_t(depth)].label : LLC_NONE;
}

} // namespace

} // namespace engine

// Judges the session as it stands. DoCommandV calls followStore first and may therefore come to
// another answer.
BOOL LLEDocument::IsCommandEnabled(int code) { return engine::enabledCommand(*state, code) != nullptr; }

BOOL LLEDocument::DoCommandList(int code, ...) {
    // The destructor ends the list also when DoCommandV throws.
    struct List {
        va_list arguments;
        ~List() { va_end(arguments); }
    } list;
    va_start(list.arguments, code);
    return DoCommandV(code, list.arguments);
}

BOOL LLEDocument::DoCommandV(int code, va_list arguments) {
    // While the session is notifying, no command runs, undo and grouping included.
    if (state->isNotifying())
        return FALSE;
    try {
        // Comes before the lookup, so that the conditions judge the page after this step and not
        // before it.
        state->followStore();
        const engine::Command* command = engine::enabledCommand(*state, code);
        if (!command)
            return FALSE;
        // The call reads from a copy of the list, so the caller's own stays its to end.
        engine::Call call(*state, code, arguments);
        command->run(call);
        return TRUE;
    } catch (const engine::Refused&) {
        // A refusal is an ordinary answer: groups that the caller has opened stay open, unlike
        // after the failures below.
        return FALSE;
    } catch (const std::bad_alloc&) {
        state->endAllGroups();
        state->fail(LLE_ERROR_MEMORY);
    } catch (...) {
        state->endAllGroups(); // the caller may never get to it
        throw;
    }
}

int LLEDocument::GetUndoLevels() const { return IsPageOpened() ? int(state->history.undoable().size()) : 0; }
int LLEDocument::GetRedoLevels() const { return IsPageOpened() ? int(state->history.redoable().size()) : 0; }

int LLEDocument::GetUndoCommand(int depth) const {
    return IsPageOpened() ? engine::labelAt(state->history.undoable(), depth) : LLC_NONE;
}
int LLEDocument::GetRedoCommand(int depth) const {
    return IsPageOpened() ? engine::labelAt(state->history.redoable(), depth) : LLC_NONE;
}

void LLEDocument::EmptyUndoRedoBuffer() { state->forgetHistory(); }
int LLEDocument::GetPagesLeftOut() const { return state->pagesLeftOut(); }
