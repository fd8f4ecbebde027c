/*
 * Gives the shared settings object its storage for the whole run.
 */
#include "toolkit/support/AppHelper.h"

CAppHelper CAppHelper::m_this;
