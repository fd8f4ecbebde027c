/*
 * Lists the engines in one box and the chosen engine's voices in another, with one entry for each
 * variant of a voice, and shows the manager's rate and volume on two sliders. m_choices runs
 * parallel to the voice box, so the selected index leads back to the names that the manager needs.
 * Choosing another engine refills the voices and leaves the sliders alone. OnOK hands the choice
 * to the manager and saves it.
 */
#include "editor/view/TTSSettingDlg.h"

#include "editor/view/HLESpeech.h"
#include "editor/view/HLEView.h"
#include "editor/view/ViewResourceIds.h"

#include <algorithm>

namespace {

constexpr DWORD HELP_TOPIC = 9310;
// clang-format off
constexpr DWORD CONTROL_TOPICS[] = {
    IDC_TTS_ENGINE, 9311, IDC_TTS_VOICE, 9312, IDC_TTS_DEFAULTS, 9315, IDOK, 9316,
    IDC_TTS_RATE, 9313, IDC_TTS_RATE_LABEL, 9313, IDC_TTS_RATE_MIN, 9313, IDC_TTS_RATE_MIN_TWIN, 9313,
    IDC_TTS_RATE_MAX, 9313, IDC_TTS_RATE_MAX_TWIN, 9313,
    IDC_TTS_VOLUME, 9314, IDC_TTS_VOLUME_LABEL, 9314, IDC_TTS_VOLUME_MIN, 9314, IDC_TTS_VOLUME_MIN_TWIN, 9314,
    IDC_TTS_VOLUME_MAX, 9314, IDC_TTS_VOLUME_MAX_TWIN, 9314, 0, 0};
// clang-format on

// In the order of their texts.
constexpr LPCWSTR NAMED_LANGUAGES[] = {u"ENG", u"ENU", u"ENA", u"FRF", u"GED",
                                       u"DUN", u"SWS", u"ITI", u"PTB", u"SPE"};

// Settings store the engine's own names of its variants.
CString GetVariantTitle(const CString& strVariant) {
    // A variant other than these two is shown under its own name.
    return strVariant == u"Male"     ? HLELoadString(IDS_TTS_MALE)
           : strVariant == u"Female" ? HLELoadString(IDS_TTS_FEMALE)
                                     : strVariant;
}

CString Describe(const TTSVoice& voice, const CString& strVariant) {
    const CString strTitle = GetVariantTitle(strVariant);
    CString strText = voice.name + _T(" (") + strTitle + _T(")");
    // A listed language replaces the whole text by its own string, with the variant's title in it:
    // FRF has index 3, so string 25753 is used. The ten languages take the ids up to 25759 and
    // IDS_TTS_MALE is 25760, so one more needs other ids.
    for (UINT i = 0; i < std::size(NAMED_LANGUAGES); ++i)
        if (voice.language.CompareNoCase(NAMED_LANGUAGES[i]) == 0)
            AfxFormatString1(strText, IDS_TTS_LANGUAGE_FIRST + i, strTitle);
    return strText;
}

// An upright slider has its least position at the top, so values are mirrored within the range:
// from 0 to 100, the value 30 is at position 70. Mirroring twice gives the value back, so this
// serves both for showing and for reading.
int Inverted(const CSliderCtrl& slider, int nValue) {
    return slider.GetRangeMin() + slider.GetRangeMax() - nValue;
}

} // namespace

BEGIN_MESSAGE_MAP(CTTSSettingDlg, CHLEDialog)
ON_CBN_SELCHANGE(IDC_TTS_ENGINE, &CTTSSettingDlg::FillVoices)
ON_BN_CLICKED(IDC_TTS_DEFAULTS, &CTTSSettingDlg::OnDefaults)
END_MESSAGE_MAP()

CTTSSettingDlg::CTTSSettingDlg(CHLEView* pView, ITTSManager& manager)
    : CHLEDialog(IDD_TTS_SETTINGS, {HELP_TOPIC, CONTROL_TOPICS}, pView, pView), m_manager(manager) {}

void CTTSSettingDlg::DoDataExchange(CDataExchange* pDX) {
    DDX_Control(pDX, IDC_TTS_ENGINE, m_comboEngine);
    DDX_Control(pDX, IDC_TTS_VOICE, m_comboVoice);
    DDX_Control(pDX, IDC_TTS_RATE, m_sliderRate);
    DDX_Control(pDX, IDC_TTS_VOLUME, m_sliderVolume);
}

BOOL CTTSSettingDlg::OnInitDialog() {
    CHLEDialog::OnInitDialog();
    CString strCurrent;
    std::vector<CString> engines;
    m_manager.GetCurrentEngine(strCurrent);
    m_manager.GetEngines(engines);
    for (const CString& strEngine : engines)
        m_comboEngine.AddString(strEngine);
    // An engine that is not in the list gives -1, which becomes the first entry. SetCurSel sends
    // no CBN_SELCHANGE, so the voices must be filled by a call.
    m_comboEngine.SetCurSel(std::max(m_comboEngine.FindStringExact(-1, strCurrent), 0));
    FillVoices();
    if (!m_choices.empty())
        ShowRateAndVolume();
    return TRUE;
}

void CTTSSettingDlg::FillVoices() {
    const CString strEngine = HLEGetText(m_comboEngine);
    CString strCurrentVoice, strCurrentVariant;
    std::vector<TTSVoice> voices;
    m_manager.GetCurrentVoice(strCurrentVoice);
    m_manager.GetCurrentVariant(strCurrentVariant);
    m_manager.GetVoices(strEngine, voices);

    m_comboVoice.ResetContent();
    m_choices.clear();
    // The first entry stays selected when the current voice and variant are not among those of
    // this engine.
    int nSelected = 0;
    for (const TTSVoice& voice : voices) {
        std::vector<CString> variants;
        m_manager.GetVariants(strEngine, voice.name, variants);
        for (const CString& strVariant : variants) {
            // The box must not sort its entries: m_choices grows in the order of insertion, and an
            // index has to mean the same in both.
            const int nItem = m_comboVoice.AddString(Describe(voice, strVariant));
            m_choices.push_back({strEngine, voice.name, strVariant});
            if (voice.name == strCurrentVoice && strVariant == strCurrentVariant)
                nSelected = nItem;
        }
    }
    m_comboVoice.SetCurSel(nSelected);
}

// Each end of a slider has two labels, for the layouts of different languages.
void CTTSSettingDlg::SetSlider(CSliderCtrl& slider, int nFirstLabelID, int nMin, int nMax, int nValue) {
    // The range comes first, since Inverted reads it and SetPos is limited by it.
    slider.SetRange(nMin, nMax, TRUE);
    // About ten steps between the ticks' ends: a range of 200 gives a tick at every 20, and one
    // below 10 would give 0, so 1 is the least.
    slider.SetTicFreq(std::max((nMax - nMin) / 10, 1));
    slider.SetPos(Inverted(slider, nValue));
    // Relies on four consecutive ids, two for the least value and then two for the greatest, as
    // from 25714 to 25717 for the rate.
    for (int nLabel = 0; nLabel < 4; ++nLabel)
        SetDlgItemInt(nFirstLabelID + nLabel, UINT(nLabel < 2 ? nMin : nMax));
}

void CTTSSettingDlg::ShowRateAndVolume() {
    int nMin = 0, nMax = 0;
    m_manager.GetRateRange(nMin, nMax);
    SetSlider(m_sliderRate, IDC_TTS_RATE_MIN, nMin, nMax, m_manager.GetRate());
    m_manager.GetVolumeRange(nMin, nMax);
    SetSlider(m_sliderVolume, IDC_TTS_VOLUME_MIN, nMin, nMax, m_manager.GetVolume());
}

// Only the sliders change, so that Cancel still leaves all as it was.
void CTTSSettingDlg::OnDefaults() {
    // ShowRateAndVolume reads from the manager, so the defaults must be set there for a moment;
    // these two values are put back afterwards.
    const int nRate = m_manager.GetRate(), nVolume = m_manager.GetVolume();
    m_manager.SetDefaultRate();
    m_manager.SetDefaultVolume();
    ShowRateAndVolume();
    m_manager.SetRate(nRate);
    m_manager.SetVolume(nVolume);
}

void CTTSSettingDlg::OnOK() {
    // Without a selection the index is -1, which as size_t is beyond any size, so nothing is
    // changed.
    if (const size_t nItem = size_t(m_comboVoice.GetCurSel()); nItem < m_choices.size()) {
        const Choice& choice = m_choices[nItem];
        // A step that fails stops the later ones, and then neither rate and volume nor the
        // settings are stored. The dialog closes in either case.
        if (m_manager.SelectEngine(choice.strEngine) && m_manager.SelectVoice(choice.strVoice) &&
            m_manager.SelectVariant(choice.strVariant)) {
            m_manager.SetRate(Inverted(m_sliderRate, m_sliderRate.GetPos()));
            m_manager.SetVolume(Inverted(m_sliderVolume, m_sliderVolume.GetPos()));
            CHLESpeech::SaveSettings(m_manager);
        }
    }
    CHLEDialog::OnOK();
}

void CHLEView::ShowSpeechSettings() {
    ITTSManager& manager = *GetSpeechManager();
    if (const std::vector<TTSLanguageEntry> entries = manager.GetLanguageEntries(); !entries.empty())
        m_pSpeech->KeepChanges(entries.front().language);
    ShowModal([&] { return CTTSSettingDlg(this, manager).DoModal(); });
}
