// The way of a field's properties: from the engine into the sheet, and what has changed back as one undo
// step.
#include "editor/layout/HLEFormEditor.h"
#include "editor/layout/HLEFormPropertiesDlg.h"
#include "editor/layout/LLEFormNodeIterator.h"
#include "editor/layout/ResourceIds.h"
#include "editor/view/HLEView.h"

#include <numeric>

namespace {

using Node = LLEFormNode;
using Series = HLEFieldProperties::Series;

CRect GetStoredRect(const LLEFormManager& manager, const Node* pNode) {
    const LLEShape* pShape = manager.GetOriginalShape(pNode);
    CRect rect = pShape ? CRect(pShape->bound) : CRect();
    // Puts the edges in order, so that width and height are not negative.
    rect.NormalizeRect();
    return rect;
}

// Three widths of 360 give 360; 360 and 400, or no values at all, give nothing. The sheet shows
// nothing as a blank field.
std::optional<int> CommonValue(const std::vector<int>& values) {
    const bool bSame = !values.empty() && std::ranges::count(values, values.front()) == std::ssize(values);
    return bSame ? std::optional(values.front()) : std::nullopt;
}

Series SeriesOf(const std::vector<int>& sizes) { return {int(sizes.size()), CommonValue(sizes)}; }

HLEFieldProperties ReadProperties(const LLEFormManager& manager, const Node* pField) {
    HLEFieldProperties properties{.rect = GetStoredRect(manager, pField)};
    if (LLEFormData data; manager.GetFormData(pField, data))
        properties.strData = data.text;
    // A table states its columns and rows itself. For the other kinds they are measured from the
    // children below.
    if (LLETableAttr table; manager.GetTableAttr(pField, table)) {
        properties.across = SeriesOf(table.columnWidths);
        properties.down = SeriesOf(table.rowHeights);
        return properties;
    }
    std::vector<int> widths, heights, gaps;
    for (const Node* pPart : GetChildren(pField)) {
        const CRect rect = GetStoredRect(manager, pPart);
        // A gap lies between a part and the one before it, so five parts give four gaps and a
        // single part gives none.
        if (!widths.empty())
            gaps.push_back(rect.left - GetStoredRect(manager, pPart->prev).right);
        widths.push_back(rect.Width());
        heights.push_back(rect.Height());
    }
    // Both directions are filled in whatever the kind is. WriteSeries later uses the one that
    // counts: down for a fill text, across for a comb.
    properties.across = {pField->count, CommonValue(widths), CommonValue(gaps)};
    properties.down = SeriesOf(heights);
    return properties;
}

// The names of the other fields of its kind.
std::vector<CString> ListOtherGroups(const LLEFormManager& manager, Node* pTree, const Node* pField) {
    LLEFormData own, data;
    manager.GetFormData(pField, own);
    std::vector<CString> groups;
    for (LLEFormNodeIterator fields(pTree, {pField->kind}); const Node* pNode = fields.Next();) {
        // Compares with whatever data holds at the time of the call, so it must run after
        // GetFormData has read the node. The case of letters is ignored.
        const auto isSame = [&](const CString& strGroup) { return strGroup.CompareNoCase(data.text) == 0; };
        // Leaves out empty names, the field's own name and names already listed. Comparing with
        // the own name also drops the field itself, which the iterator meets on its way.
        if (manager.GetFormData(pNode, data) && !data.text.IsEmpty() && !isSame(own.text) &&
            std::ranges::none_of(groups, isSame))
            groups.push_back(data.text);
    }
    return groups;
}

// Without a size, new columns or rows repeat the last.
void ApplyTableValues(const Series& series, std::vector<int>& sizes) {
    // A size makes all columns alike. Without one, widths of 500 and 700 become 500, 700, 700, 700
    // for a count of four, and just 500 for a count of one. An empty list stays empty.
    if (series.nSize.value_or(0) > 0)
        sizes.assign(size_t(series.nCount), *series.nSize);
    else if (!sizes.empty())
        sizes.resize(size_t(series.nCount), int(sizes.back()));
}

// Starts from the table as the engine has it now, so that attributes the sheet does not edit go
// back unchanged.
LLETableAttr GetTableWith(const LLEFormManager& manager, const Node& field, const HLEFieldProperties& now) {
    LLETableAttr table;
    manager.GetTableAttr(&field, table);
    ApplyTableValues(now.across, table.columnWidths);
    ApplyTableValues(now.down, table.rowHeights);
    return table;
}

// The length of lines or elements that are laid out in this room.
int GetLength(const Series& series, int nRoom) {
    // Parts without a size share the room there is, so the length does not change. Five elements
    // of 360 with gaps of 40 need 5 * 360 + 4 * 40 = 1960; a missing gap counts as 0.
    if (!series.nSize)
        return nRoom;
    return series.nCount * *series.nSize + (series.nCount - 1) * series.nGap.value_or(0);
}

// Foretells the size the field would get from these values without running a command. A fill text
// changes only in height and a comb only in width, while a table gets the sums of its columns and
// rows.
CSize GetSizeWith(const LLEFormManager& manager, const Node& field, const HLEFieldProperties& now) {
    CSize size = GetStoredRect(manager, &field).Size();
    if (field.kind == Node::FillText)
        size.cy = GetLength(now.down, size.cy);
    if (field.kind == Node::Comb)
        size.cx = GetLength(now.across, size.cx);
    if (field.kind == Node::Table) {
        const LLETableAttr table = GetTableWith(manager, field, now);
        size.cx = std::accumulate(table.columnWidths.begin(), table.columnWidths.end(), 0);
        size.cy = std::accumulate(table.rowHeights.begin(), table.rowHeights.end(), 0);
    }
    return size;
}

BOOL WriteSeries(CHLEView& view, const LLEFormManager& manager, const Node& field,
                 const HLEFieldProperties& now) {
    // A size or gap left blank is sent as LLE_SHARE_ROOM. What is neither a fill text nor a comb
    // is written as a table.
    if (field.kind == Node::FillText)
        return view.DoCommand(LLC_TEXTLINES, field.id, now.down.nCount,
                              now.down.nSize.value_or(LLE_SHARE_ROOM), 0);
    if (field.kind == Node::Comb)
        return view.DoCommand(LLC_COMBCELLS, field.id, now.across.nCount,
                              now.across.nSize.value_or(LLE_SHARE_ROOM),
                              now.across.nGap.value_or(LLE_SHARE_ROOM));
    const LLETableAttr table = GetTableWith(manager, field, now);
    return view.DoCommand(LLC_FIELDTABLE, field.id, &table);
}

// The edges move from where new lines or cells have put them, so that both changes count.
BOOL WriteRect(CHLEView& view, const LLEFormManager& manager, const Node& field, const CRect& from,
               const CRect& to) {
    // Each edge is moved by its own difference. If the person moved a field from 1000..2000 to
    // 1100..2100 and new cells have meanwhile put its right edge at 2360, the result is
    // 1100..2460.
    const CRect by(to.left - from.left, to.top - from.top, to.right - from.right, to.bottom - from.bottom);
    const CRect base = field.kind == Node::Line ? CRect() : GetStoredRect(manager, &field);
    const LLEShape shape =
        CRect(base.left + by.left, base.top + by.top, base.right + by.right, base.bottom + by.bottom);
    return view.DoCommand(LLC_RESHAPEFIELD, field.id, &shape);
}

} // namespace

// Finds the editing method by the kind of the current field. Without a current field it ends
// quietly; a kind that is not in the table is reported as a failure.
BOOL CHLEFormEditor::EditProperties() {
    using Editor = CHLEFormEditor;
    static constexpr std::pair<int, BOOL (Editor::*)()> FUNCTIONS[] = {
        {Node::Text, &Editor::EditTextProperties},
        {Node::Line, &Editor::EditLineProperties},
        {Node::Rectangle, &Editor::EditRectangleProperties},
        {Node::Graphic, &Editor::EditGraphicProperties},
        {Node::FillText, &Editor::EditFillTextProperties},
        {Node::Comb, &Editor::EditCombProperties},
        {Node::CheckBox, &Editor::EditCheckBoxProperties},
        {Node::CircleText, &Editor::EditCircleTextProperties},
        {Node::Table, &Editor::EditTableProperties},
        {Node::Data, &Editor::EditDataFieldProperties},
        {Node::CombElement, &Editor::EditCombElementProperties},
        {Node::FillTextLine, &Editor::EditCombElementProperties}};
    if (!m_pCurrent)
        return FALSE;
    for (const auto& [nKind, pfnEdit] : FUNCTIONS)
        if (nKind == m_pCurrent->kind)
            return (this->*pfnEdit)();
    return ShowResult(FALSE);
}

BOOL CHLEFormEditor::EditTextProperties() { return RunPropertySheet(IDS_PROPERTIES_TEXT); }
BOOL CHLEFormEditor::EditLineProperties() { return RunPropertySheet(IDS_PROPERTIES_LINE); }
BOOL CHLEFormEditor::EditRectangleProperties() { return RunPropertySheet(IDS_PROPERTIES_RECTANGLE); }
BOOL CHLEFormEditor::EditGraphicProperties() { return RunPropertySheet(IDS_PROPERTIES_GRAPHIC); }

BOOL CHLEFormEditor::EditFillTextProperties() {
    // The sheet holds only a pointer to the page, so the page has to live until RunPropertySheet
    // returns.
    CHLEFormFillTextPage page;
    return RunPropertySheet(IDS_PROPERTIES_FILLTEXT, {&page});
}

BOOL CHLEFormEditor::EditCombProperties() {
    CHLEFormCombPage page;
    return RunPropertySheet(IDS_PROPERTIES_COMB, {&page});
}

BOOL CHLEFormEditor::EditCheckBoxProperties() {
    CHLEFormCheckBoxPage page(ListOtherGroups(*m_pManager, m_pTree, m_pCurrent));
    return RunPropertySheet(IDS_PROPERTIES_CHECKBOX, {&page});
}

BOOL CHLEFormEditor::EditCircleTextProperties() {
    CHLEFormCircleTextPage page(ListOtherGroups(*m_pManager, m_pTree, m_pCurrent));
    return RunPropertySheet(IDS_PROPERTIES_CIRCLETEXT, {&page});
}

BOOL CHLEFormEditor::EditTableProperties() {
    CHLEFormTableColumnsPage columns;
    CHLEFormTableRowsPage rows;
    return RunPropertySheet(IDS_PROPERTIES_TABLE, {&columns, &rows});
}

BOOL CHLEFormEditor::EditDataFieldProperties() {
    CHLEFormDataPage page;
    return RunPropertySheet(IDS_PROPERTIES_DATA, {&page});
}

// The page for size and position comes last.
BOOL CHLEFormEditor::RunPropertySheet(UINT nCaptionID, std::initializer_list<CHLEFormPage*> firstPages) {
    const Node field = *m_pCurrent; // the tree may be fetched anew between two commands
    CHLEFormPropertiesDlg sheet(nCaptionID, m_pView, ReadProperties(*m_pManager, m_pCurrent));
    // These are references into the sheet, so after DoModal `now` shows what the pages have
    // written.
    const HLEFieldProperties &former = sheet.m_initial, &now = sheet.m_data;
    for (CHLEFormPage* pPage : firstPages)
        sheet.AddPage(pPage);
    sheet.m_rectLimits = GetStoredRect(*m_pManager, FindAncestor(m_pCurrent, {Node::Form}));
    // The function refers to field, which is declared before the sheet and so outlives it.
    sheet.m_getSize = [&](const HLEFieldProperties& properties) {
        return GetSizeWith(*m_pManager, field, properties);
    };
    CHLEFormSizePosPage sizePage;
    // A graphic shows its size but does not let it be changed. A line may have no width or no
    // height, which other fields may not.
    sizePage.m_bSizeLocked = field.kind == Node::Graphic;
    sizePage.m_bMayBeFlat = field.kind == Node::Line;
    sheet.AddPage(&sizePage);
    if (!RunDialog([&] { return sheet.DoModal(); }) || !sheet.IsModified())
        return FALSE;

    const LLEFormData data{now.strData};
    // Up to three commands follow, and the group makes them one step to undo.
    CHLEView::CUndoGroup group(m_pView, LLEPropertiesLabel(field.kind));
    BOOL bDone = now.strData == former.strData || m_pView->DoCommand(LLC_FORMDATA, field.id, &data);
    // Comes before the rectangle, because WriteRect starts from the edges that the new lines or
    // cells have produced. The command stands before `&& bDone`, so it runs even if the one before
    // it failed.
    if (now.across != former.across || now.down != former.down)
        bDone = WriteSeries(*m_pView, *m_pManager, field, now) && bDone;
    if (now.rect != former.rect)
        bDone = WriteRect(*m_pView, *m_pManager, field, former.rect, now.rect) && bDone;
    // End is called first, so the group is closed even when a command has failed.
    return ShowResult(group.End() && bDone);
}

BOOL CHLEFormEditor::EditCombElementProperties() {
    LLEInputLineAttr former;
    // The attributes are needed to fill the page, so without them no dialog opens.
    if (!m_pManager->GetInputLineAttr(m_pCurrent, former))
        return ShowResult(FALSE);
    CHLEFormPropertiesDlg sheet(m_pCurrent->parent->kind == Node::FillText ? IDS_PROPERTIES_FILLTEXTLINE
                                                                           : IDS_PROPERTIES_COMBELEMENT,
                                m_pView);
    CHLEFormCombElPage page(former, m_pView->GetLLEDocument().GetGlobals().combCharacter);
    sheet.AddPage(&page);
    // If the element was not printed before and is not now, a different text alone is no change
    // and gives no undo step.
    if (!RunDialog([&] { return sheet.DoModal(); }) || page.m_line == former ||
        (!page.m_line.value && !former.value))
        return FALSE;
    CHLEView::CUndoGroup group(m_pView, LLEPropertiesLabel(Node::Comb));
    const BOOL bDone = m_pView->DoCommand(LLC_INPUTLINE, m_pCurrent->id, &page.m_line);
    return ShowResult(group.End() && bDone);
}
