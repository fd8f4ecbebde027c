// The selection of a document's open page, and the moves that lead from one place of it to another.
#pragma once

#include "toolkit/engine/LLERecords.h"

class LLEDocument;

namespace engine {
class Session;
}

enum { LLE_BOUND_LEFT, LLE_BOUND_TOP, LLE_BOUND_RIGHT, LLE_BOUND_BOTTOM };

// Runs from the anchor to the cursor. Bodies: LLESelection.cpp.
class LLESelection {
public:
    explicit LLESelection(LLEDocument* document);
    virtual ~LLESelection() = default;

    int GetType() const;        // LLE_SELECTION_
    int GetTypeEx() const;      // LLE_SELECTION_REDACTED when all that is selected is redacted
    int GetCopiedTypes() const; // of elements: what they hold, text or pictures
    BOOL HasPictures() const;   // a picture alone, or among text
    std::vector<_LS_OBJID> GetElements() const; // without text, or selected as a whole; in reading order

    BOOL GetRange(LLEObject& anchor, LLEObject& cursor) const;
    BOOL GetRangeInOrder(LLEObject& begin, LLEObject& end) const;
    LLEObject GetBeginPos(BOOL ordered) const;
    LLEObject GetEndPos(BOOL ordered) const;
    // FALSE when a place is gone. `beside`: further elements that are selected together with this one.
    BOOL SetRange(const LLEObject& anchor, const LLEObject& cursor,
                  const std::vector<_LS_OBJID>& beside = {});
    BOOL SetRangeEnd(); // collapses onto the cursor
    BOOL SetRangeNone();
    void Show(BOOL show, BOOL redraw);

    // Of an object without text: where its text would begin. -1 when it is gone.
    int GetTextPosition(const LLEObject& object, BOOL = TRUE) const;
    LLEObject GetLLEObject(int position) const;
    BOOL IsObjectIncluded(const LLEObject& object) const;
    LLEString GetText() const; // as GetPageText: one letter a position

    // Results by reference or pointer hold until the same function is called again.
    const LLEContext& GetContext();
    const LLETextAttr* GetTextAttr() const;
    BOOL GetCrossRefAttr(LLECrossRefAttr& link) const;
    // `before`: the paragraph directly before, with LLE_PARA_NUMBERED when it has a number. `list`: the last
    // numbered paragraph anywhere before; FALSE without one.
    BOOL GetNumberingInfo(LLEParaFormat& before, LLEParaFormat& list) const;
    int GetNumberingLastNumber() const; // of that paragraph; 0: none
    // How far the table may reach: left and top come in `first`, right and bottom in `second`.
    BOOL CalculateLineBounds(int bound, int& first, int& second) const;

private:
    engine::Session& session;
    LLEContext context;
};

// The recogniser's word is all between white space; for the user punctuation is a word of its own.
enum { LLE_WORD_RECOGNISED = 1, LLE_WORD_USER = 3 };

// Moves an object in place. First…, Last…, Begin…, End…, Topmost… and Lowest… return TRUE also when it stands
// there already; the others return FALSE and leave it when there is nothing more. But PrevObject and
// AboveObject return TRUE at the text's very start, NextObject and BelowObject at its very end: a selection
// of all text collapses there.
class LLEMoveTo {
public:
    explicit LLEMoveTo(LLEDocument* document);
    virtual ~LLEMoveTo() = default;

    // ---- through the text (LLEMoveTo.cpp) ----
    BOOL FirstObject(LLEObject& object) const;
    BOOL LastObject(LLEObject& object) const;
    BOOL PrevObject(LLEObject& object) const;
    BOOL NextObject(LLEObject& object) const;
    BOOL FirstPara(LLEObject& object) const;
    BOOL LastPara(LLEObject& object) const;
    BOOL PrevPara(LLEObject& object) const;
    BOOL NextPara(LLEObject& object) const;
    BOOL BeginOfWord(LLEObject& object, int wordKind) const;
    BOOL EndOfWord(LLEObject& object, int wordKind) const;
    BOOL PrevWord(LLEObject& object, int wordKind) const;
    BOOL NextWord(LLEObject& object, int wordKind) const;
    BOOL PrevSentence(LLEObject& object) const;
    BOOL NextSentence(LLEObject& object) const;
    BOOL PrevCell(LLEObject& object) const;
    BOOL NextCell(LLEObject& object) const;
    BOOL FirstCell(LLEObject& object) const; // of the row
    BOOL LastCell(LLEObject& object) const;
    BOOL TopmostCell(LLEObject& object) const; // of the column
    BOOL LowestCell(LLEObject& object) const;

    // ---- by lines (layout/LLEMoveToLines.cpp); `column` in document pixels ----
    BOOL AboveObject(LLEObject& object, int column) const;
    BOOL BelowObject(LLEObject& object, int column) const;
    BOOL FirstChar(LLEObject& object) const; // of the line
    BOOL LastChar(LLEObject& object) const;
    BOOL FirstLine(LLEObject& object) const; // of the paragraph
    BOOL LastLine(LLEObject& object) const;
    BOOL NextLine(LLEObject& object) const;

private:
    engine::Session& session;
};
