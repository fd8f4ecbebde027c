#include "sample/TrainingFiles.h"

#include "platform/core/Translation.h"
#include "platform/dialogs/CommonDialog.h"
#include "sample/Dialogs.h"
#include "toolkit/framework/EventNames.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/learn/TrainingSet.h"

namespace {

using platform::tr;

constexpr int longestPath = 1024;

// Empty when the person cancels.
std::u16string askForFile(HWND owner, BOOL (*ask)(OPENFILENAMEW* request), LPCWSTR title, DWORD flags) {
    using namespace std::string_literals;
    const std::u16string filter = tr(u"Training Files (*.tre)") + u"\0*.tre\0"s;
    WCHAR file[longestPath] = {};
    OPENFILENAMEW request{.lStructSize = sizeof request,
                          .hwndOwner = owner,
                          .lpstrFilter = filter.c_str(),
                          .lpstrFile = file,
                          .nMaxFile = longestPath,
                          .lpstrTitle = title,
                          .Flags = flags | OFN_HIDEREADONLY,
                          .lpstrDefExt = u"tre"};
    return ask(&request) ? file : u"";
}

// The editor is notified of the new setting and reads the file.
void setTrainingFile(Session& session, LPCWSTR file) {
    const auto model = StoreOf(session.document);
    KernelSetTrainingFile(model->data.settingsId, file);
    model->settingsChanged(HM::CD_TRAINING);
}

} // namespace

void SaveTraining(HWND owner, Session& session, ITec& editor) {
    const std::u16string file =
        askForFile(owner, GetSaveFileNameW, tr(u"Save Training"), OFN_OVERWRITEPROMPT);
    if (file.empty())
        return;
    editor.SaveTrainingData(CComBSTR(file.c_str()), VARIANT_FALSE);
    VARIANT_BOOL unsaved = VARIANT_FALSE; // the call above reports no failure
    editor.IsTrainingDataModified(&unsaved);
    if (!unsaved && learn::TrainingSet::load(file))
        setTrainingFile(session, file.c_str());
    else
        Tell(owner, tr(u"The training could not be saved."));
}

void LoadTraining(HWND owner, Session& session) {
    const std::u16string file = askForFile(owner, GetOpenFileNameW, tr(u"Load Training"), OFN_FILEMUSTEXIST);
    if (file.empty())
        return;
    if (learn::TrainingSet::load(file))
        setTrainingFile(session, file.c_str());
    else
        Tell(owner, tr(u"This file holds no training, or it is damaged."));
}
