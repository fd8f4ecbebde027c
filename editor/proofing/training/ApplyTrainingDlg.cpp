#include "editor/proofing/training/ApplyTrainingDlg.h"

#include "editor/view/HLEView.h"
#include "platform/dialogs/MessageBox.h"

constexpr DWORD controlTopics[] = {
    IDC_APPLY_FOLLOWING, 1091, IDC_APPLY_ALL, 1092, IDOK, 1093, IDCANCEL, 1094, 0, 0};

CApplyTrainingDlg::CApplyTrainingDlg(CHLEView* pView)
    : CHLEDialog(IDD_APPLYTRAINING, {1090, controlTopics}, pView, pView) {}

CApplyTrainingDlg::~CApplyTrainingDlg() = default;

void CApplyTrainingDlg::DoDataExchange(CDataExchange* pDX) { DDX_Control(pDX, IDC_APPLY_ICON, m_stcIcon); }

BOOL CApplyTrainingDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    m_stcIcon.SetIcon(LoadIcon(nullptr, IDI_QUESTION));
    CheckDlgButton(IDC_APPLY_FOLLOWING, BST_CHECKED);
    return TRUE;
}

void CApplyTrainingDlg::OnOK() {
    EndDialog(IsDlgButtonChecked(IDC_APPLY_FOLLOWING) == BST_CHECKED ? IDC_APPLY_FOLLOWING : IDC_APPLY_ALL);
}

void CApplyTrainingDlg::OnCancel() { EndDialog(IDC_APPLY_NONE); }
