// What goes into a workflow run and what comes out of it.
#pragma once

#include "toolkit/host/HostDocument.h"
#include "toolkit/host/WorkflowHandler.h"

#include <span>
#include <string>

CComPtr<IWFHandler> WorkflowOf(IHDocument* document);
CComVariant PathList(std::span<const std::u16string> paths);
// A line for each error of the latest run, with the file or page that it concerns. Empty without any.
std::u16string ErrorsOf(IWFHandler& workflow);
