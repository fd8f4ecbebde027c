#include "toolkit/kernel/Languages.h"

#include "platform/core/Unicode.h"

#include <iterator>

namespace {

// The codes are stored in documents and settings: never reorder the rows.
constexpr KernelLanguage languages[] = {
    {u"English", "en_US", "eng"},                   // 0
    {u"German", "de_DE", "deu"},                    // 1
    {u"French", "fr_FR", "fra"},                    // 2
    {u"Dutch", "nl_NL", "nld"},                     // 3
    {u"Danish", "da_DK", "dan"},                    // 4
    {u"Swedish", "sv_SE", "swe"},                   // 5
    {u"Norwegian", "nb_NO", "nor"},                 // 6
    {u"Icelandic", "is_IS", "isl"},                 // 7
    {u"Faroese", "fo_FO", "fao"},                   // 8
    {u"Finnish", "fi_FI", "fin"},                   // 9
    {u"Spanish", "es_ES", "spa"},                   // 10
    {u"Portuguese", "pt_PT", "por"},                // 11
    {u"Catalan", "ca_ES", "cat"},                   // 12
    {u"Italian", "it_IT", "ita"},                   // 13
    {u"Galician", "gl_ES", "glg"},                  // 14
    {u"Basque", "eu_ES", "eus"},                    // 15
    {u"Romanian", "ro_RO", "ron"},                  // 16
    {u"Hungarian", "hu_HU", "hun"},                 // 17
    {u"Polish", "pl_PL", "pol"},                    // 18
    {u"Czech", "cs_CZ", "ces"},                     // 19
    {u"Slovak", "sk_SK", "slk"},                    // 20
    {u"Slovenian", "sl_SI", "slv"},                 // 21
    {u"Croatian", "hr_HR", "hrv"},                  // 22
    {u"Bosnian", "bs_BA", "bos"},                   // 23
    {u"Serbian (Latin)", "sr_Latn_RS", "srp_latn"}, // 24
    {u"Albanian", "sq_AL", "sqi"},                  // 25
    {u"Estonian", "et_EE", "est"},                  // 26
    {u"Latvian", "lv_LV", "lav"},                   // 27
    {u"Lithuanian", "lt_LT", "lit"},                // 28
    {u"Turkish", "tr_TR", "tur"},                   // 29
    {u"Greek", "el_GR", "ell"},                     // 30
    {u"Bulgarian", "bg_BG", "bul"},                 // 31
    {u"Macedonian", "mk_MK", "mkd"},                // 32
    {u"Serbian (Cyrillic)", "sr_RS", "srp"},        // 33
    {u"Ukrainian", "uk_UA", "ukr"},                 // 34
    {u"Belarusian", "be_BY", "bel"},                // 35
    {u"Russian", "ru_RU", "rus"},                   // 36
    {u"Irish", "ga_IE", "gle"},                     // 37
    {u"Welsh", "cy_GB", "cym"},                     // 38
    {u"Afrikaans", "af_ZA", "afr"},                 // 39
    {u"Aragonese", "an_ES", ""},                    // 40
    {u"Asturian", "ast_ES", ""},                    // 41
    {u"Aymara", "ay_BO", ""},                       // 42
    {u"Azerbaijani", "az_AZ", "aze"},               // 43
    {u"Bambara", "bm_ML", ""},                      // 44
    {u"Portuguese (Brazil)", "pt_BR", "por"},       // 45
    {u"Bashkir", "ba_RU", ""},                      // 46
    {u"Bemba", "bem_ZM", ""},                       // 47
    {u"Breton", "br_FR", "bre"},                    // 48
    {u"Cebuano", "ceb_PH", "ceb"},                  // 49
    {u"Chechen", "ce_RU", ""},                      // 50
    {u"Chuvash", "cv_RU", ""},                      // 51
    {u"Cornish", "kw_GB", ""},                      // 52
    {u"Corsican", "co_FR", "cos"},                  // 53
    {u"Esperanto", "eo", "epo"},                    // 54
    {u"Ewe", "ee_GH", ""},                          // 55
    {u"Fijian", "fj_FJ", ""},                       // 56
    {u"Filipino", "fil_PH", "fil"},                 // 57
    {u"Frisian", "fy_NL", "fry"},                   // 58
    {u"Friulian", "fur_IT", ""},                    // 59
    {u"Fulah", "ff_SN", ""},                        // 60
    {u"Ganda", "lg_UG", ""},                        // 61
    {u"Greenlandic", "kl_GL", ""},                  // 62
    {u"Guarani", "gn_PY", ""},                      // 63
    {u"Haitian Creole", "ht_HT", "hat"},            // 64
    {u"Hausa", "ha_NG", ""},                        // 65
    {u"Hawaiian", "haw_US", ""},                    // 66
    {u"Igbo", "ig_NG", ""},                         // 67
    {u"Indonesian", "id_ID", "ind"},                // 68
    {u"Interlingua", "ia", ""},                     // 69
    {u"Javanese", "jv_ID", "jav"},                  // 70
    {u"Kazakh", "kk_KZ", "kaz"},                    // 71
    {u"Kikuyu", "ki_KE", ""},                       // 72
    {u"Kinyarwanda", "rw_RW", ""},                  // 73
    {u"Kirundi", "rn_BI", ""},                      // 74
    {u"Kurdish", "kmr_Latn", "kmr"},                // 75
    {u"Kyrgyz", "ky_KG", "kir"},                    // 76
    {u"Latin", "la", "lat"},                        // 77
    {u"Lingala", "ln_CD", ""},                      // 78
    {u"Low German", "nds_DE", ""},                  // 79
    {u"Luxembourgish", "lb_LU", "ltz"},             // 80
    {u"Malagasy", "mg_MG", ""},                     // 81
    {u"Malay", "ms_MY", "msa"},                     // 82
    {u"Maltese", "mt_MT", "mlt"},                   // 83
    {u"Manx", "gv_IM", ""},                         // 84
    {u"Maori", "mi_NZ", "mri"},                     // 85
    {u"Mongolian", "mn_MN", "mon"},                 // 86
    {u"Northern Sami", "se_NO", ""},                // 87
    {u"Norwegian (Nynorsk)", "nn_NO", "nor"},       // 88
    {u"Nyanja", "ny_MW", ""},                       // 89
    {u"Occitan", "oc_FR", "oci"},                   // 90
    {u"Oromo", "om_ET", ""},                        // 91
    {u"Ossetian", "os_RU", ""},                     // 92
    {u"Papiamento", "pap_CW", ""},                  // 93
    {u"Quechua", "qu_PE", "que"},                   // 94
    {u"Romansh", "rm_CH", ""},                      // 95
    {u"Samoan", "sm_WS", ""},                       // 96
    {u"Sango", "sg_CF", ""},                        // 97
    {u"Sardinian", "sc_IT", ""},                    // 98
    {u"Scottish Gaelic", "gd_GB", "gla"},           // 99
    {u"Shona", "sn_ZW", ""},                        // 100
    {u"Somali", "so_SO", ""},                       // 101
    {u"Sorbian", "hsb_DE", ""},                     // 102
    {u"Sotho", "st_ZA", ""},                        // 103
    {u"Sundanese", "su_ID", "sun"},                 // 104
    {u"Swahili", "sw_TZ", "swa"},                   // 105
    {u"Swazi", "ss_ZA", ""},                        // 106
    {u"Tajik", "tg_TJ", "tgk"},                     // 107
    {u"Tatar", "tt_RU", "tat"},                     // 108
    {u"Tongan", "to_TO", "ton"},                    // 109
    {u"Tswana", "tn_ZA", ""},                       // 110
    {u"Turkmen", "tk_TM", ""},                      // 111
    {u"Uzbek", "uz_UZ", "uzb"},                     // 112
    {u"Vietnamese", "vi_VN", "vie"},                // 113
    {u"Walloon", "wa_BE", ""},                      // 114
    {u"Wolof", "wo_SN", ""},                        // 115
    {u"Xhosa", "xh_ZA", ""},                        // 116
    {u"Yoruba", "yo_NG", "yor"},                    // 117
    {u"Zulu", "zu_ZA", ""},                         // 118
    {u"Japanese", "ja_JP", "jpn"},                  // 119
    {u"Korean", "ko_KR", "kor"},                    // 120
    {u"Chinese (Simplified)", "zh_CN", "chi_sim"},  // 121
    {u"Chinese (Traditional)", "zh_TW", "chi_tra"}, // 122
};
static_assert(std::size(languages) == LANGUAGE_COUNT);

} // namespace

const KernelLanguage* KernelFindLanguage(int language) {
    return language >= 0 && language < LANGUAGE_COUNT ? &languages[language] : nullptr;
}

int ChrGetLanguageInfo(int language, LANGID& id) {
    const KernelLanguage* const row = KernelFindLanguage(language);
    const LANGID found = row ? platform::languageIdOf(row->locale) : 0;
    if (found == 0)
        return KERNEL_FAILED;
    id = found;
    return 0;
}
