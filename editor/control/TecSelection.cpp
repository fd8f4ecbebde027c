// The selected text, and those of its formats that travel as a VARIANT. Without an open page they read as
// empty, and putting them does nothing; nor does a value that the view refuses.
#include "editor/control/Tec.h"
#include "editor/shell/EditorView.h"
#include "toolkit/engine/LLESelection.h"

#include <algorithm>

constexpr LogChannel traceChannel = LogChannel::Editor;

namespace {

// If the view reports no font name, the result is VT_EMPTY and not an empty string, so a host can
// tell the two apart.
CComVariant GetFontName(CHLEView& view) {
    CString strName;
    return view.GetSelFontName(strName) ? CComVariant(strName) : CComVariant();
}
// Reads bstrVal without a test, since PutSelectionFormat has already refused whatever isn't a BSTR
// with text in it.
void SetFontName(CHLEView& view, const VARIANT& name) { view.SetSelFontName(CStringA(name.bstrVal)); }

// A negative size means that there is none to report and becomes VT_EMPTY; 0 and above go out as
// VT_I4.
CComVariant GetFontSize(CHLEView& view) {
    const LONG lPoints = view.GetSelFontSize();
    return lPoints >= 0 ? CComVariant(lPoints) : CComVariant();
}

// The view's getter is a template argument, so text and background colours share this code and
// still fit the plain function pointer in formats. COLORREF(-1) becomes VT_EMPTY, and the engine's
// automatic colour is swapped for the control's constant. Pure red, RGB(255, 0, 0), goes out as
// 255.
template <auto get>
CComVariant GetColor(CHLEView& view) {
    const COLORREF color = (view.*get)();
    return color == COLORREF(-1) ? CComVariant()
                                 : CComVariant(LONG(color == LLE_COLOUR_AUTO ? TEC_COLOR_AUTOTEXT : color));
}
// The reverse of GetColor. lVal is signed and OLE_COLOR isn't, hence the cast before the
// comparison.
template <auto set>
void SetColor(CHLEView& view, const VARIANT& color) {
    (view.*set)(OLE_COLOR(color.lVal) == TEC_COLOR_AUTOTEXT ? LLE_COLOUR_AUTO : COLORREF(color.lVal));
}

// The position in the array is the TECALIGNMENTS value, so the two must keep the same order,
// starting from 0.
constexpr int alignments[] = {LLE_ALIGN_LEFT, LLE_ALIGN_CENTRE, LLE_ALIGN_RIGHT,
                              LLE_ALIGN_JUSTIFIED}; // by TECALIGNMENTS

// Asks the view about each alignment in turn and returns the first that it confirms. If it
// confirms none, the result is VT_EMPTY.
CComVariant GetAlignment(CHLEView& view) {
    for (LONG lAlignment = TEC_ALIGN_LEFT; lAlignment <= TEC_ALIGN_JUSTIFIED; ++lAlignment)
        if (view.IsSelAlignment(alignments[lAlignment]))
            return lAlignment;
    return {};
}
// The cast to ULONG lets one comparison catch both ends: -1 becomes 4294967295, which like 4 is
// not below the table's size of 4, so both fall back to left.
void SetAlignment(CHLEView& view, const VARIANT& alignment) {
    view.SetSelAlignment(ULONG(alignment.lVal) < std::size(alignments) ? alignments[alignment.lVal]
                                                                       : LLE_ALIGN_LEFT);
}

// Unlike the font size, these numbers have no value that stands for "none": with an open page the
// result is VT_I4, negative or not.
template <auto get>
CComVariant GetNumber(CHLEView& view) {
    return LONG((view.*get)());
}
template <auto set>
void SetNumber(CHLEView& view, const VARIANT& number) {
    (view.*set)(number.lVal);
}

// The setters of numbers don't convert: hosts pass VT_I4.
constexpr struct CSelectionFormat {
    // The key for FindFormat, which takes the first match, so an id may have only one row.
    DISPID id;
    const char *name, *argument; // in the log
    CComVariant (*get)(CHLEView& view);
    void (*set)(CHLEView& view, const VARIANT& value);
} formats[] = {
    {DISPID_TEC_SELFONTNAME, "SelFontName", "Name", GetFontName, SetFontName},
    {DISPID_TEC_SELFONTSIZE, "SelFontSize", "Size", GetFontSize, SetNumber<&CHLEView::SetSelFontSize>},
    {DISPID_TEC_SELCOLOR, "SelColor", "Color", GetColor<&CHLEView::GetSelColor>,
     SetColor<&CHLEView::SetSelColor>},
    {DISPID_TEC_SELBKCOLOR, "SelBkColor", "Color", GetColor<&CHLEView::GetSelBkColor>,
     SetColor<&CHLEView::SetSelBkColor>},
    {DISPID_TEC_SELALIGNMENT, "SelAlignment", "Alignment", GetAlignment, SetAlignment},
    {DISPID_TEC_SELLEFTINDENT, "SelLeftIndent", "Indent", GetNumber<&CHLEView::GetSelLeftIndent>,
     SetNumber<&CHLEView::SetSelLeftIndent>},
    {DISPID_TEC_SELRIGHTINDENT, "SelRightIndent", "Indent", GetNumber<&CHLEView::GetSelRightIndent>,
     SetNumber<&CHLEView::SetSelRightIndent>},
    {DISPID_TEC_SELHANGINGINDENT, "SelHangingIndent", "Indent", GetNumber<&CHLEView::GetSelHangingIndent>,
     SetNumber<&CHLEView::SetSelHangingIndent>},
};

// The id must be that of a row in formats, as a miss isn't tested for. A property that is to go
// through GetSelectionFormat or PutSelectionFormat needs its row first.
const CSelectionFormat& FindFormat(DISPID id) {
    return *std::ranges::find(formats, id, &CSelectionFormat::id);
}

} // namespace

HRESULT CTec::GetSelectionFormat(DISPID id, VARIANT* pVal) {
    const CSelectionFormat& format = FindFormat(id);
    const CAccessorTrace trace({logName, logChannel}, ".get_", format.name);
    trace.EnterGet(format.argument, pVal);
    if (!pVal) {
        trace.InvalidPointer(format.argument);
        return trace.Return(E_POINTER);
    }
    const CEditorCall call(*this);
    // An out parameter may arrive with random contents, and Detach clears its target before it
    // fills it. VariantInit makes that harmless and also leaves VT_EMPTY as the answer when no
    // page is open.
    VariantInit(pVal);
    if (HasOpenPage())
        format.get(*m_pView).Detach(pVal);
    // Only numbers and strings have a value to log; an empty result gets no line.
    if (pVal->vt == VT_I4)
        trace.Value(LogToken::Detail, format.argument, pVal->lVal);
    else if (pVal->vt == VT_BSTR)
        TRACE_MESSAGE(Detail, "Tec.get_", format.name, ": <", format.argument, " = ", pVal->bstrVal, ">");
    return trace.Return(S_OK);
}

HRESULT CTec::PutSelectionFormat(DISPID id, const VARIANT& newVal) {
    const CSelectionFormat& format = FindFormat(id);
    const CAccessorTrace trace({logName, logChannel}, ".put_", format.name);
    trace.EnterPut(format.argument, newVal.vt);
    // The order of the tests matters: bstrVal means something only once vt is VT_BSTR, and it must
    // be non-null before its first character is read. A VT_I4 is refused by the first test. The
    // other formats pass with whatever type they have.
    if (id == DISPID_TEC_SELFONTNAME && (newVal.vt != VT_BSTR || !newVal.bstrVal || !*newVal.bstrVal)) {
        trace.InvalidPointer(format.argument);
        return trace.Return(E_INVALIDARG);
    }
    const CEditorCall call(*this);
    if (HasOpenPage())
        format.set(*m_pView, newVal);
    return trace.Return(S_OK);
}

HRESULT CTec::get_SelText(BSTR* Text) {
    TRACE_SCOPE("Tec.get_SelText", "Text = 0x%x", Text);
    // Set to null before the page is looked for, so the caller gets a valid BSTR in either case;
    // COM takes a null one as an empty string. The caller frees it.
    if (!Text)
        return RefuseArgument(trace, E_POINTER, "Text");
    *Text = nullptr;
    if (HasOpenPage()) {
        *Text = m_pView->GetSelection()->GetText().AllocSysString();
        TRACE_MESSAGE(Detail, "Tec.get_SelText: <Text = ", *Text, ">");
    }
    return trace.LogReturn(S_OK);
}

HRESULT CTec::put_SelText(BSTR Text) {
    TRACE_SCOPE("Tec.put_SelText", "Text = %ws", Text);
    // Null is refused, but a BSTR of length 0 is accepted and reaches the view as a replacement of
    // no characters.
    if (!Text)
        return RefuseArgument(trace, E_INVALIDARG, "Text");
    // The length comes from the BSTR's own prefix, so a null character inside the text doesn't cut
    // it short.
    const CEditorCall call(*this);
    if (HasOpenPage())
        m_pView->ReplaceSelText(Text, int(SysStringLen(Text)));
    return trace.LogReturn(S_OK);
}
