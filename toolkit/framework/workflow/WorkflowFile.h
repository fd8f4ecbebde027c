// Workflow files, in UTF-8. Everything in them is checked when they are read.
//
//     workflow 1
//     name=Letters
//     steps=2
//     load
//     export
//       sxpConvName=converters.text.rtf6
//
// The name and the number of steps are optional. A list is one line for each of its texts.
#pragma once

#include "toolkit/framework/workflow/StepTypes.h"

namespace HM {

inline constexpr size_t mostSteps = 64;

// Fails with the system's "file not found", or with E_FAIL for a damaged file. Without a name of its own the
// workflow is named after the file.
HRESULT readWorkflow(const std::u16string& path, WorkflowDefinition& workflow);
// The file is replaced whole or not at all.
HRESULT writeWorkflow(const std::u16string& path, const WorkflowDefinition& workflow);

// Tells the user why `readWorkflow` failed.
void showUnreadableWorkflow(HWND owner, const std::u16string& path, HRESULT failure);

CComPtr<IWFFile> makeWorkflowFile(std::u16string name);

} // namespace HM
