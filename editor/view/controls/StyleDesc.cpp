/*
 * Puts a paragraph style into words and finds the name under which a style is shown.
 * HLEDescribeStyle appends one piece for each property that is known and unusual; the helpers
 * return each piece with a trailing comma and space, or an empty text, so that pieces can simply
 * be joined. The last separator is cut off at the end.
 */
#include "editor/view/controls/StyleDesc.h"

#include "editor/dialogs/ResourceIds.h"
#include "editor/view/controls/ResourceIds.h"
#include "frame/text/HLEMeasure.h"

namespace {

// A missing resource gives an empty text.
CString Text(UINT nID) {
    CString text;
    text.LoadString(nID);
    return text;
}

// A length with its label, and the bit in the format's mask that tells whether it is known.
struct CLength {
    DWORD dwMask;
    UINT nLabelID;
    int nTwips;
};

// "Indent: Left 1 cm Right 2 cm, ", of the lengths that are known and not 0.
CString DescribeLengths(const LLEParaFormat& format, const CString& title, int nUnit,
                        std::initializer_list<CLength> lengths) {
    CString text;
    for (const CLength& length : lengths)
        if ((format.mask & length.dwMask) && length.nTwips != 0)
            text += u" " + Text(length.nLabelID) + u" " + HLEFormatMeasure(length.nTwips, nUnit, 2);
    // The title appears only when at least one length was added, so no bare "Indent:" is left
    // behind.
    return text.IsEmpty() ? text : title + text + u", ";
}

CString DescribeLineSpacing(const LLELineSpacing& spacing) {
    constexpr UINT names[] = {IDS_STYLE_LINES_SINGLE,  IDS_STYLE_LINES_DOUBLE,  IDS_STYLE_LINES_ONEANDAHALF,
                              IDS_STYLE_LINES_ATLEAST, IDS_STYLE_LINES_EXACTLY, IDS_STYLE_LINES_MULTIPLE};
    // Single spacing is the usual one and goes unmentioned. The same test keeps unknown rules from
    // indexing past the end of `names`.
    if (spacing.rule <= LLE_SPACING_SINGLE || spacing.rule > LLE_SPACING_MULTIPLE)
        return {};
    CString text = Text(IDS_STYLE_LINES) + u" " + Text(names[spacing.rule]);
    // A multiple has a field of its own and counts lines. At least and exactly use `amount`, in
    // points whatever the user's unit; one and a half and double need no number.
    if (spacing.rule == LLE_SPACING_MULTIPLE)
        text += u" " + HLEFormatMeasureValue(spacing.multiple, HLE_LINES, 1);
    else if (spacing.rule >= LLE_SPACING_ATLEAST)
        text += u" " + HLEFormatMeasure(spacing.amount, HLE_POINTS, 2);
    return text + u", ";
}

CString DescribeTab(const LLETab& tab, int nUnit) {
    constexpr LPCWSTR leaders[] = {u"", u" ...", u" ---", u" ___", u" ___"};
    CString text = HLEFormatMeasure(tab.position, nUnit, 2);
    if (tab.type != LLE_TAB_LEFT)
        text += u" " + Text(tab.type == LLE_TAB_CENTRE  ? IDS_STYLE_TAB_CENTRE
                            : tab.type == LLE_TAB_RIGHT ? IDS_STYLE_TAB_RIGHT
                                                        : IDS_STYLE_TAB_DECIMAL);
    // The cast turns a negative leader into a huge number, so one comparison rejects values on
    // both sides of the table.
    if (size_t(tab.leader) < std::size(leaders))
        text += leaders[tab.leader];
    return text + u", ";
}

} // namespace

CString CStyleDesc::GetTitle() const {
    // The first paragraph style and the first character style of the standard sheet are the ones
    // whose stored names are replaced by words from the resources.
    const auto usual = store::StyleSheet::standard();
    if (IsParagraph())
        return GetName() == usual->paragraphs[0].name ? Text(IDS_NORMAL_PARA_STYLE) : GetName();
    return GetName() == usual->characters[0].name ? Text(IDS_DEFAULT_CHAR_STYLE) : GetName();
}

void HLEDescribeStyle(const LLEParaStyle& style, int nUnit, CString& text) {
    const LLEParaFormat& format = style.format;
    // A negative first line is a hanging indent and is shown without its sign. "Left" then means
    // where the first line starts: left 720 with first line -360 reads as left 360, hanging 360.
    // With left 360 the sum is 0 and "Left" is omitted.
    const UINT nFirstLineID = format.firstLine < 0 ? IDS_STYLE_INDENT_HANGING : IDS_STYLE_INDENT_FIRSTLINE;
    text +=
        DescribeLengths(format, Text(IDS_STYLE_INDENT) + u":", nUnit,
                        {{LLE_PARA_LEFT, IDS_STYLE_INDENT_LEFT, format.left + std::min(format.firstLine, 0)},
                         {LLE_PARA_RIGHT, IDS_STYLE_INDENT_RIGHT, format.right},
                         {LLE_PARA_FIRSTLINE, nFirstLineID, std::abs(format.firstLine)}});
    // The range check also keeps the id computed below within the four alignment words.
    if ((format.mask & LLE_PARA_ALIGNMENT) && format.alignment > LLE_ALIGN_LEFT &&
        format.alignment <= LLE_ALIGN_JUSTIFIED)
        text += Text(UINT(IDS_STYLE_ALIGN_LEFT + format.alignment - LLE_ALIGN_LEFT)) + u", ";
    text += DescribeLengths(format, Text(IDS_STYLE_SPACE), HLE_POINTS,
                            {{LLE_PARA_BEFORE, IDS_STYLE_SPACE_BEFORE, format.before},
                             {LLE_PARA_AFTER, IDS_STYLE_SPACE_AFTER, format.after}});
    if (format.mask & LLE_PARA_LINESPACING)
        text += DescribeLineSpacing(format.lineSpacing);
    if ((format.mask & LLE_PARA_BULLETS) && format.bullets.kind == LLE_LIST_BULLET)
        text += Text(IDS_STYLE_BULLETED) + u", ";
    if ((format.mask & LLE_PARA_TABS) && !format.tabs.empty()) {
        text += Text(IDS_STYLE_TABS) + u": ";
        for (const LLETab& tab : format.tabs)
            text += DescribeTab(tab, nUnit);
    }
    // Strips all commas and spaces at the end, also those that `text` had before the call if
    // nothing was appended.
    text.TrimRight(u", ");
}
