/*
 * Asks the person for a training file, has the editor write it or checks that it can be read, and
 * then makes it the document's training setting. SaveTraining and MayDropTraining meet in saveTo,
 * while LoadTraining goes its own way. Both ways call setTrainingFile only after TrainingSet::load
 * has accepted the file, so a failure leaves the document with its earlier setting.
 */
#include "sample/TrainingFiles.h"

#include "platform/core/Files.h"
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
    // The s suffix keeps the nulls inside the literal; as a plain literal it would end at the
    // first one. The dialog needs label, null, pattern, null and one more null, which c_str()
    // adds.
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
    // The setting has to be written before the notice goes out, since the editor looks it up then.
    KernelSetTrainingFile(model->data.settingsId, file);
    model->settingsChanged(HM::CD_TRAINING);
}

bool isUnsaved(ITec& editor) {
    VARIANT_BOOL unsaved = VARIANT_FALSE;
    editor.IsTrainingDataModified(&unsaved);
    return unsaved;
}

bool saveTo(HWND owner, Session& session, ITec& editor, const std::u16string& file) {
    editor.SaveTrainingData(CComBSTR(file.c_str()), VARIANT_FALSE); // reports no failure
    // Success is judged by two signs: the editor no longer counts its data as modified, and the
    // file can be loaded again.
    const bool saved = !isUnsaved(editor) && learn::TrainingSet::load(file);
    if (saved)
        setTrainingFile(session, file.c_str());
    else
        Tell(owner, tr(u"The training could not be saved."));
    return saved;
}

} // namespace

bool SaveTraining(HWND owner, Session& session, ITec& editor) {
    const std::u16string file =
        askForFile(owner, GetSaveFileNameW, tr(u"Save Training"), OFN_OVERWRITEPROMPT);
    return !file.empty() && saveTo(owner, session, editor, file);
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

bool MayDropTraining(HWND owner, Session& session, ITec& editor) {
    const learn::TrainingSet& training = learn::currentSet();
    // A name with '|' is taken as a place inside a document, not a file of its own. The file stays
    // empty then, so saving has to ask for one.
    const bool isInDocument = training.name.find(u'|') != std::u16string::npos;
    const std::u16string file = isInDocument ? u"" : training.name;
    // Without a file and without shapes there is nothing to lose. With a file, even a set that has
    // been emptied is asked about, because that is a change too.
    if (!isUnsaved(editor) || (file.empty() && training.shapes().empty()))
        return true;
    const std::u16string name = file.empty() ? tr(u"Training") : platform::splitPath(file).name;
    const int answer =
        Tell(owner, platform::format(tr(u"Do you want to save the changes to \"%s\"?"), {name.c_str()}),
             MB_YESNOCANCEL | MB_ICONEXCLAMATION);
    // No gives true and lets the training go; Cancel gives false.
    if (answer != IDYES)
        return answer == IDNO;
    // After Yes the training may be dropped only once it is saved: a cancelled file dialog or a
    // failed save gives false as well.
    return file.empty() ? SaveTraining(owner, session, editor) : saveTo(owner, session, editor, file);
}
