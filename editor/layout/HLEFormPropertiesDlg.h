// The property sheet of a form field, and its pages. A page checks its fields when it is left and then writes
// them into the sheet's record; nothing reaches the engine from here. Lengths are twips.
#pragma once

#include "editor/dialogs/HLEDialog.h"
#include "editor/view/controls/HLEUnicodeEdit.h"
#include "editor/view/controls/HLEUnitEdit.h"

#include <deque>
#include <functional>

struct HLEFieldProperties {
    // Lines of a fill text, elements of a comb, columns or rows of a table.
    struct Series {
        int nCount = 0;
        std::optional<int> nSize, nGap; // where it is the same for all
        bool operator==(const Series&) const = default;
    };

    CRect rect;
    CString strData;
    Series across, down;
    bool operator==(const HLEFieldProperties&) const = default;
};

class CHLEFormPropertiesDlg : public CHLEPropertySheet {
public:
    CHLEFormPropertiesDlg(UINT nCaptionID, CHLEView* pView, const HLEFieldProperties& properties = {})
        : CHLEPropertySheet(nCaptionID, pView, 0), m_initial(properties), m_data(properties) {}

    BOOL IsModified() const { return m_data != m_initial; }
    // Whether new lines, elements or cells would push the field out of its form at the right, or else below.
    bool LeavesForm(bool bAtRight) const;

    const HLEFieldProperties m_initial;
    HLEFieldProperties m_data;
    CRect m_rectLimits; // of the form; all zero: none
    // How large the lines, elements or cells of these properties make the field.
    std::function<CSize(const HLEFieldProperties&)> m_getSize;
};

// Knows the length fields with their spin buttons, and a field for text in any script.
class CHLEFormPage : public CHLEPropertyPage {
protected:
    using CHLEPropertyPage::CHLEPropertyPage;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* pResult) override;

    struct CLengthField {
        CHLEUnitEdit edit;
        int nLower = 0;
    };
    CHLEFormPropertiesDlg& GetSheet() const { return GetSheetAs<CHLEFormPropertiesDlg>(); }
    void AddLength(int nID, std::optional<int> nTwips, int nLower = 0); // without a value it is empty
    BOOL ReadLength(CLengthField& field, std::optional<int>& nTwips);
    void AddText(int nID, const CString& strText);

    std::deque<CLengthField> m_lengths; // in the order of adding
    CFont m_font;
    CHLEUnicodeEdit m_editText;
};

class CHLEFormSizePosPage : public CHLEFormPage {
public:
    CHLEFormSizePosPage();

    BOOL m_bSizeLocked = FALSE;
    BOOL m_bMayBeFlat = FALSE; // a line

protected:
    BOOL OnInitDialog() override;
    BOOL OnKillActive() override;
};

// A count and the sizes that go with it, on some pages also the field's name.
class CHLEFormSeriesPage : public CHLEFormPage {
protected:
    struct Layout {
        UINT nTemplate;
        HLEHelpTopics help;
        HLEFieldProperties::Series HLEFieldProperties::*pSeries;
        int nDataID, nCountID, nSizeID, nGapID; // 0: the page lacks it
        int nLargestCount, nSmallestSize;
    };
    static const Layout FILL_TEXT, COMB, TABLE_COLUMNS, TABLE_ROWS;

    explicit CHLEFormSeriesPage(const Layout& layout)
        : CHLEFormPage(layout.nTemplate, layout.help), m_layout(layout) {}
    BOOL OnInitDialog() override;
    BOOL OnKillActive() override;

private:
    BOOL RefuseSeries(const HLEFieldProperties::Series& refused, const HLEFieldProperties::Series& former);

    const Layout& m_layout;
};

struct CHLEFormFillTextPage : CHLEFormSeriesPage {
    CHLEFormFillTextPage() : CHLEFormSeriesPage(FILL_TEXT) {}
};
struct CHLEFormCombPage : CHLEFormSeriesPage {
    CHLEFormCombPage() : CHLEFormSeriesPage(COMB) {}
};
struct CHLEFormTableColumnsPage : CHLEFormSeriesPage {
    CHLEFormTableColumnsPage() : CHLEFormSeriesPage(TABLE_COLUMNS) {}
};
struct CHLEFormTableRowsPage : CHLEFormSeriesPage {
    CHLEFormTableRowsPage() : CHLEFormSeriesPage(TABLE_ROWS) {}
};

class CHLEFormDataPage : public CHLEFormPage {
public:
    CHLEFormDataPage();

protected:
    BOOL OnInitDialog() override;
    BOOL OnKillActive() override;
};

// Check boxes, or circle texts, with the same name form a group.
class CHLEFormGroupDataPage : public CHLEFormPage {
protected:
    CHLEFormGroupDataPage(const HLEHelpTopics& help, std::vector<CString> otherGroups);
    BOOL OnInitDialog() override;
    BOOL OnKillActive() override;

private:
    const std::vector<CString> m_otherGroups;
    CComboBox m_comboGroup;
};

struct CHLEFormCheckBoxPage : CHLEFormGroupDataPage {
    explicit CHLEFormCheckBoxPage(std::vector<CString> otherGroups);
};
struct CHLEFormCircleTextPage : CHLEFormGroupDataPage {
    explicit CHLEFormCircleTextPage(std::vector<CString> otherGroups);
};

// A character that is printed in one element of a comb. It doesn't use the sheet's record.
class CHLEFormCombElPage : public CHLEFormPage {
public:
    CHLEFormCombElPage(const LLEInputLineAttr& line, WCHAR defaultCharacter);

    LLEInputLineAttr m_line;

protected:
    BOOL OnInitDialog() override;
    BOOL OnKillActive() override;
    afx_msg void OnPrintedClicked();
    DECLARE_MESSAGE_MAP()

private:
    const CString m_strDefault;
};
