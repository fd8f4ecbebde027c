/*
 * Holds the fixed table of languages and answers queries by code, where the code is simply the
 * row's index. A row gives the name to be translated, the locale, the name of the recognition data
 * and, where there is one, the dictionary package. KernelFindLanguage is the checked way into the
 * table: ChrGetLanguageInfo uses it to get from a code to a system language identifier, and
 * InstalledLanguages uses it for data and packages. The table is constant, so lookups share no
 * changing state.
 */
#include "toolkit/kernel/Languages.h"

#include "platform/core/Translation.h"
#include "platform/core/Unicode.h"

#include <iterator>

namespace {

using platform::translatable;

// The codes are stored in documents and settings: never reorder the rows.
constexpr KernelLanguage languages[] = {
    {translatable(u"English"), "en_US", "eng", "hunspell-en-us"},                // 0
    {translatable(u"German"), "de_DE", "deu", "hunspell-de-de"},                 // 1
    {translatable(u"French"), "fr_FR", "fra", "hunspell-fr"},                    // 2
    {translatable(u"Dutch"), "nl_NL", "nld", "hunspell-nl"},                     // 3
    {translatable(u"Danish"), "da_DK", "dan", "hunspell-da"},                    // 4
    {translatable(u"Swedish"), "sv_SE", "swe", "hunspell-sv"},                   // 5
    {translatable(u"Norwegian"), "nb_NO", "nor", "hunspell-no"},                 // 6
    {translatable(u"Icelandic"), "is_IS", "isl", "hunspell-is"},                 // 7
    {translatable(u"Faroese"), "fo_FO", "fao", "myspell-fo"},                    // 8
    {translatable(u"Finnish"), "fi_FI", "fin"},                                  // 9
    {translatable(u"Spanish"), "es_ES", "spa", "hunspell-es"},                   // 10
    {translatable(u"Portuguese"), "pt_PT", "por", "hunspell-pt-pt"},             // 11
    {translatable(u"Catalan"), "ca_ES", "cat", "hunspell-ca"},                   // 12
    {translatable(u"Italian"), "it_IT", "ita", "hunspell-it"},                   // 13
    {translatable(u"Galician"), "gl_ES", "glg", "hunspell-gl"},                  // 14
    {translatable(u"Basque"), "eu_ES", "eus", "hunspell-eu"},                    // 15
    {translatable(u"Romanian"), "ro_RO", "ron", "hunspell-ro"},                  // 16
    {translatable(u"Hungarian"), "hu_HU", "hun", "hunspell-hu"},                 // 17
    {translatable(u"Polish"), "pl_PL", "pol", "hunspell-pl"},                    // 18
    {translatable(u"Czech"), "cs_CZ", "ces", "hunspell-cs"},                     // 19
    {translatable(u"Slovak"), "sk_SK", "slk", "hunspell-sk"},                    // 20
    {translatable(u"Slovenian"), "sl_SI", "slv", "hunspell-sl"},                 // 21
    {translatable(u"Croatian"), "hr_HR", "hrv", "hunspell-hr"},                  // 22
    {translatable(u"Bosnian"), "bs_BA", "bos", "hunspell-bs"},                   // 23
    {translatable(u"Serbian (Latin)"), "sr_Latn_RS", "srp_latn", "hunspell-sr"}, // 24
    {translatable(u"Albanian"), "sq_AL", "sqi", "myspell-sq"},                   // 25
    {translatable(u"Estonian"), "et_EE", "est", "myspell-et"},                   // 26
    {translatable(u"Latvian"), "lv_LV", "lav", "hunspell-lv"},                   // 27
    {translatable(u"Lithuanian"), "lt_LT", "lit", "hunspell-lt"},                // 28
    {translatable(u"Turkish"), "tr_TR", "tur", "hunspell-tr"},                   // 29
    {translatable(u"Greek"), "el_GR", "ell", "hunspell-el"},                     // 30
    {translatable(u"Bulgarian"), "bg_BG", "bul", "hunspell-bg"},                 // 31
    {translatable(u"Macedonian"), "mk_MK", "mkd"},                               // 32
    {translatable(u"Serbian (Cyrillic)"), "sr_RS", "srp", "hunspell-sr"},        // 33
    {translatable(u"Ukrainian"), "uk_UA", "ukr", "hunspell-uk"},                 // 34
    {translatable(u"Belarusian"), "be_BY", "bel", "hunspell-be"},                // 35
    {translatable(u"Russian"), "ru_RU", "rus", "hunspell-ru"},                   // 36
    {translatable(u"Irish"), "ga_IE", "gle", "myspell-ga"},                      // 37
    {translatable(u"Welsh"), "cy_GB", "cym"},                                    // 38
    {translatable(u"Afrikaans"), "af_ZA", "afr", "hunspell-af"},                 // 39
    {translatable(u"Aragonese"), "an_ES", "", "hunspell-an"},                    // 40
    {translatable(u"Asturian"), "ast_ES", ""},                                   // 41
    {translatable(u"Aymara"), "ay_BO", ""},                                      // 42
    {translatable(u"Azerbaijani"), "az_AZ", "aze"},                              // 43
    {translatable(u"Bambara"), "bm_ML", ""},                                     // 44
    {translatable(u"Portuguese (Brazil)"), "pt_BR", "por", "hunspell-pt-br"},    // 45
    {translatable(u"Bashkir"), "ba_RU", ""},                                     // 46
    {translatable(u"Bemba"), "bem_ZM", ""},                                      // 47
    {translatable(u"Breton"), "br_FR", "bre", "hunspell-br"},                    // 48
    {translatable(u"Cebuano"), "ceb_PH", "ceb"},                                 // 49
    {translatable(u"Chechen"), "ce_RU", ""},                                     // 50
    {translatable(u"Chuvash"), "cv_RU", ""},                                     // 51
    {translatable(u"Cornish"), "kw_GB", ""},                                     // 52
    {translatable(u"Corsican"), "co_FR", "cos"},                                 // 53
    {translatable(u"Esperanto"), "eo", "epo", "myspell-eo"},                     // 54
    {translatable(u"Ewe"), "ee_GH", ""},                                         // 55
    {translatable(u"Fijian"), "fj_FJ", ""},                                      // 56
    {translatable(u"Filipino"), "fil_PH", "fil"},                                // 57
    {translatable(u"Frisian"), "fy_NL", "fry"},                                  // 58
    {translatable(u"Friulian"), "fur_IT", ""},                                   // 59
    {translatable(u"Fulah"), "ff_SN", ""},                                       // 60
    {translatable(u"Ganda"), "lg_UG", ""},                                       // 61
    {translatable(u"Greenlandic"), "kl_GL", ""},                                 // 62
    {translatable(u"Guarani"), "gn_PY", ""},                                     // 63
    {translatable(u"Haitian Creole"), "ht_HT", "hat"},                           // 64
    {translatable(u"Hausa"), "ha_NG", ""},                                       // 65
    {translatable(u"Hawaiian"), "haw_US", ""},                                   // 66
    {translatable(u"Igbo"), "ig_NG", ""},                                        // 67
    {translatable(u"Indonesian"), "id_ID", "ind", "hunspell-id"},                // 68
    {translatable(u"Interlingua"), "ia", ""},                                    // 69
    {translatable(u"Javanese"), "jv_ID", "jav"},                                 // 70
    {translatable(u"Kazakh"), "kk_KZ", "kaz", "hunspell-kk"},                    // 71
    {translatable(u"Kikuyu"), "ki_KE", ""},                                      // 72
    {translatable(u"Kinyarwanda"), "rw_RW", ""},                                 // 73
    {translatable(u"Kirundi"), "rn_BI", ""},                                     // 74
    {translatable(u"Kurdish"), "kmr_Latn", "kmr", "hunspell-kmr"},               // 75
    {translatable(u"Kyrgyz"), "ky_KG", "kir"},                                   // 76
    {translatable(u"Latin"), "la", "lat"},                                       // 77
    {translatable(u"Lingala"), "ln_CD", ""},                                     // 78
    {translatable(u"Low German"), "nds_DE", ""},                                 // 79
    {translatable(u"Luxembourgish"), "lb_LU", "ltz"},                            // 80
    {translatable(u"Malagasy"), "mg_MG", ""},                                    // 81
    {translatable(u"Malay"), "ms_MY", "msa"},                                    // 82
    {translatable(u"Maltese"), "mt_MT", "mlt"},                                  // 83
    {translatable(u"Manx"), "gv_IM", ""},                                        // 84
    {translatable(u"Maori"), "mi_NZ", "mri"},                                    // 85
    {translatable(u"Mongolian"), "mn_MN", "mon", "hunspell-mn"},                 // 86
    {translatable(u"Northern Sami"), "se_NO", ""},                               // 87
    {translatable(u"Norwegian (Nynorsk)"), "nn_NO", "nor", "hunspell-no"},       // 88
    {translatable(u"Nyanja"), "ny_MW", ""},                                      // 89
    {translatable(u"Occitan"), "oc_FR", "oci", "hunspell-oc"},                   // 90
    {translatable(u"Oromo"), "om_ET", ""},                                       // 91
    {translatable(u"Ossetian"), "os_RU", ""},                                    // 92
    {translatable(u"Papiamento"), "pap_CW", ""},                                 // 93
    {translatable(u"Quechua"), "qu_PE", "que"},                                  // 94
    {translatable(u"Romansh"), "rm_CH", ""},                                     // 95
    {translatable(u"Samoan"), "sm_WS", ""},                                      // 96
    {translatable(u"Sango"), "sg_CF", ""},                                       // 97
    {translatable(u"Sardinian"), "sc_IT", ""},                                   // 98
    {translatable(u"Scottish Gaelic"), "gd_GB", "gla", "hunspell-gd"},           // 99
    {translatable(u"Shona"), "sn_ZW", ""},                                       // 100
    {translatable(u"Somali"), "so_SO", ""},                                      // 101
    {translatable(u"Sorbian"), "hsb_DE", ""},                                    // 102
    {translatable(u"Sotho"), "st_ZA", ""},                                       // 103
    {translatable(u"Sundanese"), "su_ID", "sun"},                                // 104
    {translatable(u"Swahili"), "sw_TZ", "swa", "hunspell-sw"},                   // 105
    {translatable(u"Swazi"), "ss_ZA", ""},                                       // 106
    {translatable(u"Tajik"), "tg_TJ", "tgk"},                                    // 107
    {translatable(u"Tatar"), "tt_RU", "tat"},                                    // 108
    {translatable(u"Tongan"), "to_TO", "ton"},                                   // 109
    {translatable(u"Tswana"), "tn_ZA", ""},                                      // 110
    {translatable(u"Turkmen"), "tk_TM", ""},                                     // 111
    {translatable(u"Uzbek"), "uz_UZ", "uzb", "hunspell-uz"},                     // 112
    {translatable(u"Vietnamese"), "vi_VN", "vie", "hunspell-vi"},                // 113
    {translatable(u"Walloon"), "wa_BE", ""},                                     // 114
    {translatable(u"Wolof"), "wo_SN", ""},                                       // 115
    {translatable(u"Xhosa"), "xh_ZA", ""},                                       // 116
    {translatable(u"Yoruba"), "yo_NG", "yor"},                                   // 117
    {translatable(u"Zulu"), "zu_ZA", ""},                                        // 118
    {translatable(u"Japanese"), "ja_JP", "jpn"},                                 // 119
    {translatable(u"Korean"), "ko_KR", "kor", "hunspell-ko"},                    // 120
    {translatable(u"Chinese (Simplified)"), "zh_CN", "chi_sim"},                 // 121
    {translatable(u"Chinese (Traditional)"), "zh_TW", "chi_tra"},                // 122
};
// Ties the table to the public count, which KernelFindLanguage relies on as its upper bound. With
// codes 0 to 122 the count is 123. A new language goes at the end, with the count raised by one,
// or the build stops here. The check sees only the number of rows: two swapped rows would still
// compile, and stored codes would then mean other languages.
static_assert(std::size(languages) == LANGUAGE_COUNT);

} // namespace

// Gives the row of a code, or null for a code outside the table, so callers have to test the
// result before using it. The row lives as long as the program and belongs to the table: it may be
// kept, but not freed. A row being there says nothing about what is installed; its recognition
// data may even be an empty string, as for Aragonese, 40, which still has a dictionary package.
const KernelLanguage* KernelFindLanguage(int language) {
    // Both bounds are tested before the index is used. Code 122 gives Chinese (Traditional), while
    // -1 and 123 give null.
    return language >= 0 && language < LANGUAGE_COUNT ? &languages[language] : nullptr;
}

// Translates a code into a language identifier by way of the row's locale: code 1 leads to
// "de_DE", and that to the identifier. Codes and identifiers are different numbers and must not be
// mixed, since only the codes index the table. The locale, not the name of the recognition data,
// is what counts here, so Portuguese, 11, and Portuguese (Brazil), 45, are looked up separately as
// "pt_PT" and "pt_BR" although both are read with "por".
int ChrGetLanguageInfo(int language, LANGID& id) {
    const KernelLanguage* const row = KernelFindLanguage(language);
    // An unknown code has no row and so no locale to look up; it becomes 0 here, which lets one
    // test below cover it together with a locale that yields no identifier.
    const LANGID found = row ? platform::languageIdOf(row->locale) : 0;
    if (found == 0)
        return KERNEL_FAILED;
    // Written only on success, so after a failure the caller's variable still holds what it held
    // before.
    id = found;
    return 0;
}
