// How a control follows the language of its document.
#pragma once

#include "toolkit/framework/Root.h"

// To be called at the end of attaching, and for each "DocumentCDChange" that IsUILangChange names. Without a
// root or a setting the language is English. Returns the language that was asked for.
LONG FollowUILanguage(HM::IHollowmere* root);

// Whether the document's event "DocumentCDChange" reports a new language.
bool IsUILangChange(HM::_IEvent* event);
