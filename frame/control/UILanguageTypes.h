// The languages in which the library speaks: the one list for the build, the library and its hosts.
#pragma once

#include "platform/core/Types.h"
#include "toolkit/kernel/Languages.h"

struct UILanguage {
    LONG id;               // the value of the document's setting HM::PROP_UILANGUAGE
    const char* catalogue; // resources/translations/NAME.po; English is what the texts are written in
    LPCWSTR module;
    LPCWSTR name; // in the language itself, for somebody who can't read the present one
};

// The build reads these rows too (cmake/Resources.cmake): one a line.
inline constexpr UILanguage UI_LANGUAGES[] = {
    {LANGUAGE_ENGLISH, "en", u"LmResEng.dll", u"English"},
    {LANGUAGE_GERMAN, "de", u"LmResGer.dll", u"Deutsch"},
    {LANGUAGE_FRENCH, "fr", u"LmResFre.dll", u"Français"},
    {LANGUAGE_DUTCH, "nl", u"LmResDut.dll", u"Nederlands"},
    {LANGUAGE_ITALIAN, "it", u"LmResIta.dll", u"Italiano"},
    {LANGUAGE_BRAZILIAN, "pt_BR", u"LmResBra.dll", u"Português (Brasil)"},
    {LANGUAGE_SWEDISH, "sv", u"LmResSwe.dll", u"Svenska"},
    {LANGUAGE_SPANISH, "es", u"LmResSpa.dll", u"Español"},
    {LANGUAGE_RUSSIAN, "ru", u"LmResRus.dll", u"Русский"},
};
