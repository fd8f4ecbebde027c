/*
 * Saves documents to a scratch folder, opens them in a second host and compares the two, then does
 * the same with files that are damaged, forged, locked, changed by others or too big for the disk.
 * Most tests go through saveDocument and openDocument. Some take the steps one by one, so that
 * something can happen between writing or reading a file and handing the result to the model.
 * Others use the engine's own reader and writer, which work without a model. What recurs is that a
 * failure must leave both the file on disk and the open document as they were.
 */
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Rectangles.h"
#include "tests/Fixture.h"
#include "tests/ScratchFolder.h"
#include "tests/toolkit/engine/formats/SampleTexts.h"
#include "tests/toolkit/framework/EventLog.h"
#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/StepNames.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/ZoneModel.h"
#include "toolkit/host/HostObjects.h"
#include "toolkit/kernel/RecognitionSettings.h"
#include "toolkit/store/PictureFile.h"
#include "toolkit/support/CompoundFile.h"

#include <csignal>
#include <fstream>

#include <sys/resource.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

using namespace samples;

// The members are initialised in the order they are declared, and each needs an earlier one. The
// model and its data are references into the host's store; the tests go on using them after the
// host has closed its document.
struct Host {
    CComPtr<IHApplication> application = CreateHostApplication();
    CComPtr<IHDocument> host = CreateHostDocument(application);
    HM::DocumentModel& model = *StoreOf(host);
    Document& data = model.data;
    CComPtr<EventLog> log = EventLog::on(model.root);
};

// Uses EXPECT because ASSERT returns without a value, which a function with a result does not
// allow.
std::u16string workingFileOf(const Host& one) {
    CComBSTR name;
    EXPECT_EQ(one.host->get_WorkingFileName(&name), S_OK);
    return name.m_str;
}

// Flips one bit in the middle of a stream without changing the length of anything. The stream is
// found by searching the file for its contents, so it must lie there in one piece and just as
// readStream returns it. A failed ASSERT ends this helper but not the test that called it.
void damage(const std::u16string& file, const std::u16string& stream) {
    const auto part = toolkit::readStream(file + u"|" + stream).value();
    auto bytes = platform::readFile(file).value();
    const auto place = std::search(bytes.begin(), bytes.end(), part.begin(), part.end());
    ASSERT_NE(place, bytes.end());
    place[std::ssize(part) / 2] ^= std::byte(1);
    std::ofstream(platform::nativePath(file), std::ios::binary)
        .write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
}

bool exists(const std::u16string& file) { return GetFileAttributes(file.c_str()) != INVALID_FILE_ATTRIBUTES; }

// Two pages: a bare picture, and one with text, a note and zones.
struct DocumentFile : testing::Test, Host {
    DocumentFile() {
        // Working files get a scratch folder apart from the one for saved files, because a test
        // counts the files in the latter.
        platform::changeMachine(
            [&](platform::Machine& machine) { machine.temporaryFolder = temporary.file(u""); });
        model.insert(-1, {model.newPage(picture(40, 20)), model.newPage(picture(80, 110))});
        HM::ZoneModel zones(model.shared_from_this(), data.at(1));
        zones.create({0, 0, 2000, 2000}, HM::ZT_TABLE, false);
        zones.zones().order[0]->data.grid.insert(TableGrid::Columns, 700, {0, 0});
        zones.zones().order[0]->data.grid.insert(TableGrid::Rows, 900, {1, 1});
        // The text is set with the revision that the zones have now. The zone created next moves
        // that revision on, so the page is stored with zones newer than its text, and a test
        // checks that this difference survives.
        model.setText(*data.at(1), std::make_shared<PageText>(everything()), zones.zones().revision);
        zones.create({1000, 1000, 4000, 4000}, HM::ZT_TEXT, false);
        model.setNote(*data.at(1), u"two\nlines");
        model.goTo(1, false);
        // Drops the events of the preparations, so that a test sees its own only.
        log->take();
    }
    ScratchFolder folder, temporary;
    const std::u16string file = folder.file(u"Report.kwy");
};

TEST_F(DocumentFile, GivesItsWholeNameToTheDocument) {
    // The dots of a date must not pass for an extension: ".2024" stays in the title, while ".kwy"
    // is taken off.
    for (const LPCWSTR name : {u"Letter 14.03.2024", u"Letter 14.03.2024.kwy"}) {
        ASSERT_EQ(HM::saveDocument(model, folder.file(name)), S_OK);
        EXPECT_EQ(data.title, u"Letter 14.03.2024");
        Host other;
        ASSERT_EQ(HM::openDocument(other.model, folder.file(name)), S_OK);
        EXPECT_EQ(other.data.title, u"Letter 14.03.2024");
    }
}

TEST_F(DocumentFile, BringsBackPagesPicturesZonesNotesTextStylesAndForms) {
    Page& page = *data.at(1);
    page.sourceFile = u"/scans/a.tif";
    page.numberInFile = 3;
    page.trainingGuid = IID_IHDocument;
    page.recognitionTime = 1234;
    // The time was set directly on the page, so the document's totals, compared below, have to be
    // brought up to date here.
    model.updateStatistics(page);
    model.setState(page, page.state | HM::PS_BOOKMARKED);
    // The sheet is shared, so a copy is changed and put in its place.
    StyleSheet styles = *data.styles;
    styles.paragraphs.push_back({2, u"Quote", {.left = 500}, {0, u"", {.size = 900}}});
    styles.characters.push_back({3, u"Code", {}, {u"Courier New"}});
    data.styles = std::make_shared<StyleSheet>(styles);
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);

    Host other;
    ASSERT_EQ(HM::openDocument(other.model, file), S_OK);
    ASSERT_EQ(other.data.count(), 2);
    EXPECT_EQ(other.data.active, 1);
    EXPECT_TRUE(*other.data.styles == styles && other.data.title == u"Report" && other.data.file == file &&
                !other.data.modified);
    EXPECT_EQ(other.data.totals, data.totals);
    // A page without text comes back with a null pointer, not with an empty text.
    EXPECT_FALSE(other.data.at(0)->text);
    expectSamePixels(*other.data.at(0)->picture, *data.at(0)->picture);

    const Page& back = *other.data.at(1);
    const auto facts = [](const Page& one) {
        return std::tie(one.note, one.sourceFile, one.numberInFile, one.trainingGuid);
    };
    EXPECT_TRUE(facts(back) == facts(page));
    // The state is compared after saving, so it includes what saving itself set. Opening adds the
    // selection of the active page.
    EXPECT_EQ(back.state, page.state | HM::PS_SELECTED);
    EXPECT_EQ(findPage(back.id).get(), &back);
    expectSame(*page.text, *back.text);
    ASSERT_EQ(back.zones->order.size(), 2u);
    EXPECT_NE(back.zones->revision, back.zones->recognisedRevision);
    for (const size_t i : {0, 1}) {
        const Zone &one = *page.zones->order[i], &twin = *back.zones->order[i];
        EXPECT_TRUE(one.id == twin.id && one.data.type == twin.data.type && one.data.grid == twin.data.grid &&
                    isSame(one.data.shape, twin.data.shape))
            << i;
    }
}

TEST_F(DocumentFile, SavingAndOpeningFireTheirEvents) {
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    // Keeps the name of each event and cuts its arguments. A line without a space stays whole,
    // since substr accepts npos as a length.
    for (std::string& line : log->lines)
        line = line.substr(0, line.find(' '));
    // One PSChanged for each of the two pages, which saving marks as saved.
    EXPECT_EQ(log->take(), "BeginSave; PSChanged; PSChanged; EN_SAVEKWY_FILENAME; EndSave");
    EXPECT_TRUE(data.at(0)->state & HM::PS_SAVED);
    // The model still holds its document, so that one is closed first, and the new one begins
    // after it.
    ASSERT_EQ(HM::openDocument(model, file), S_OK);
    EXPECT_EQ(log->take(), "BeginCloseDoc; EndCloseDoc; NewDoc; BeginLoad; EndLoad; ActPChanged OldIndex=-1 "
                           "NewIndex=1 ForceFlag=0");
}

TEST_F(DocumentFile, AFailureAtAnyWriteLeavesTheOldFileWhole) {
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    const auto old = platform::readFile(file).value();
    model.setNote(*data.at(0), u"changed");
    log->take();

    rlimit unlimited;
    getrlimit(RLIMIT_FSIZE, &unlimited);
    // Writing past the limit raises SIGXFSZ, which would end the process. Once it is ignored, the
    // write fails with an error instead, as on a full disk.
    std::signal(SIGXFSZ, SIG_IGN);
    // About forty attempts, each with room for a little more of the file. With 10,000 bytes the
    // limits would be 0, 250, 500 and so on up to 10,000. Even the last is too small, because the
    // added note makes the new file longer than the old one.
    for (size_t room = 0; room <= old.size(); room += old.size() / 40) {
        // Lowers the soft limit only. Without privileges a lowered hard limit could not be raised
        // again.
        const rlimit full{room, unlimited.rlim_max};
        setrlimit(RLIMIT_FSIZE, &full);
        const HRESULT result = HM::saveDocument(model, file);
        setrlimit(RLIMIT_FSIZE, &unlimited);
        EXPECT_EQ(result, HRESULT_FROM_WIN32(ERROR_DISK_FULL));
        EXPECT_EQ(log->take(), "BeginSave; EndSave");
        // A single file in the folder means that no half-written one was left behind, and the
        // document still counts as modified.
        EXPECT_TRUE(platform::readFile(file) == old && folder.fileCount() == 1 && data.modified) << room;
    }
}

TEST_F(DocumentFile, NoFileIsWrittenThatCouldNotBeOpened) {
    // A table without cells is not valid. It is put straight into the page, and saving must notice
    // it before a file appears.
    data.at(1)->text = std::make_shared<PageText>(page({parent(LayoutKind::Table, {})}));
    EXPECT_EQ(HM::saveDocument(model, file), HRESULT_FROM_WIN32(ERROR_INVALID_DATA));
    EXPECT_FALSE(exists(file));
}

TEST_F(DocumentFile, KeepsEmbeddedFilesTrainingAndSettings) {
    const std::u16string source = folder.file(u"source");
    // The span of a literal includes its closing zero, so these are 7 bytes, and the same 7 must
    // come back below.
    const auto contents = std::as_bytes(std::span("shapes"));
    ASSERT_TRUE(platform::replaceFile(source, contents));
    ASSERT_EQ(host->AddEmbedded(HM::EMBEDDED_ZONETEMPLATE, CComBSTR(source.c_str()), CComBSTR(u"Invoice")),
              S_OK);
    EXPECT_TRUE(FAILED(host->AddEmbedded(HM::EMBEDDED_WORKFLOW, CComBSTR(u"/missing"), CComBSTR(u"Daily"))));
    host->SetZoneTemplate(CComBSTR(u"Invoice"), VARIANT_TRUE);
    ASSERT_EQ(host->TakeTraining(HM::EMBEDDED_TRAINING, CComBSTR(u"Gothic"), CComBSTR(source.c_str())), S_OK);
    EXPECT_EQ(log->take(), "DocumentCDChange ChangeType=8; DocumentCDChange ChangeType=2");
    // One flag for each language number: 1 and 2 are on, which is the list {1, 2} read back later.
    const int languages[LANGUAGE_COUNT] = {0, 1, 1};
    KernelSetLanguages(data.settingsId, languages);
    KernelSetUserDictionary(data.settingsId, u"/home/me/.profile", nullptr);
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    // With the source deleted and the document closed, the contents can come from nowhere but the
    // saved file.
    DeleteFile(source.c_str());
    host->Close();

    Host other;
    ASSERT_EQ(HM::openDocument(other.model, file), S_OK);
    CComBSTR name, zoneTemplate, training;
    VARIANT_BOOL templateEmbedded = VARIANT_FALSE, trainingEmbedded = VARIANT_FALSE;
    // Starts at -1 so that a call that fails is not mistaken for a count of 0. The workflow that
    // could not be read must not have left an entry.
    LONG workflows = -1;
    other.host->GetEmbeddedCount(HM::EMBEDDED_WORKFLOW, &workflows);
    other.host->GetEmbeddedName(HM::EMBEDDED_ZONETEMPLATE, 0, &name);
    other.host->GetZoneTemplate(&zoneTemplate, &templateEmbedded);
    other.host->GetTrainingName(&training, &trainingEmbedded);
    EXPECT_EQ(workflows, 0);
    EXPECT_TRUE(CString(name) == u"Invoice" && CString(zoneTemplate) == u"Invoice" &&
                CString(training) == u"Gothic");
    EXPECT_TRUE(templateEmbedded && trainingEmbedded);
    EXPECT_EQ(KernelLanguagesOf(other.data.settingsId), (std::vector{1, 2}));
    // Settings 0 are not this document's, and opening a file must leave them as they were.
    EXPECT_EQ(KernelLanguagesOf(0), std::vector{0});

    WCHAR path[MAX_PATH];
    KernelGetTrainingFile(other.data.settingsId, path, MAX_PATH);
    // The path is read with readStream because it may lead to a stream inside another file.
    EXPECT_TRUE(std::ranges::equal(toolkit::readStream(path).value(), contents));
    KernelGetUserDictionaryName(other.data.settingsId, path, MAX_PATH, nullptr, 0);
    EXPECT_EQ(path[0], 0) << "a file does not choose where words are written";
}

// Such a page has no text until it is read again.
TEST_F(DocumentFile, KeepsWhatWasMarkedForRedactionOnATurnedPage) {
    const RECT ink{100, 200, 900, 500};
    // The second rectangle reaches 67,108,864 to the right, far beyond the page. Turning and
    // saving have to cope with such a number too.
    data.at(0)->markedInk = {ink, {50, 50, 1 << 26, 60}};
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    Host other;
    ASSERT_EQ(HM::openDocument(other.model, file), S_OK);
    Page& page = *other.data.at(0);
    ASSERT_EQ(page.markedInk.size(), 2u);
    EXPECT_TRUE(EqualRect(&page.markedInk[0], &ink));
    // Four quarter turns bring the page back to where it began, with a save after each of them.
    for (int turn = 0; turn < 4; ++turn) {
        EXPECT_TRUE(other.model.rotate(page, 90));
        EXPECT_EQ(HM::saveDocument(other.model, file), S_OK);
    }
    // Compares the part that the mark shares with the original ink. The mark may have grown while
    // turning, but must not have lost any of it.
    const RECT covered = platform::common(page.markedInk[0], ink);
    EXPECT_TRUE(EqualRect(&covered, &ink));
}

// In a stopped workflow, among the words that the person has added, and in the names of folders.
TEST_F(DocumentFile, KeepsNothingThatMayNameWhatWasRedacted) {
    const std::u16string source = folder.file(u"source");
    ASSERT_TRUE(platform::replaceFile(source, std::as_bytes(std::span("redact\n  atmRedactList=Marlowe\n"))));
    constexpr LONG words = 3;
    for (const LONG kind : {HM::EMBEDDED_WORKFLOW, words})
        ASSERT_EQ(host->AddEmbedded(kind, CComBSTR(source.c_str()), CComBSTR(u"Daily")), S_OK);
    const std::u16string path = u"/cases/Marlowe/form";
    KernelSetUserDictionary(data.settingsId, HM::embeddedPath(data, words, u"Daily").c_str(), nullptr);
    KernelSetTrainingFile(data.settingsId, path.c_str());
    host->SetZoneTemplate(CComBSTR(path.c_str()), VARIANT_FALSE);
    // Saves and looks for the name in the raw bytes of the whole file. Leaving out zero bytes
    // makes a name in UTF-16 look the same as one in 8 bits. The name must be found before
    // redaction, which proves that the search works, and be gone afterwards.
    const auto nameInFile = [&] {
        ASSERT_EQ(HM::saveDocument(model, file), S_OK);
        std::string bytes;
        const toolkit::Bytes saved = platform::readFile(file).value();
        for (const std::byte byte : saved)
            if (byte != std::byte(0)) // as in UTF-16
                bytes += char(byte);
        EXPECT_EQ(bytes.find("Marlowe") == bytes.npos, data.isRedacted);
    };
    nameInFile();
    data.isRedacted = true;
    nameInFile();
    EXPECT_TRUE(toolkit::CompoundReader(file).names(engine::embeddedStorage).empty());
    // What was left out of the file stays in the open document, which nevertheless counts as
    // saved.
    EXPECT_FALSE(data.modified);
    EXPECT_EQ(data.zoneTemplate.name, path);
}

// The editor saves without the framework, and takes them over from the file.
TEST_F(DocumentFile, ADamagedEmbeddedFileIsNamedAndTheRestIsSaved) {
    for (const char16_t* name : {u"Invoice", u"Order"}) {
        const std::u16string source = folder.file(name);
        const std::string contents = "zones of " + platform::toUtf8(name);
        ASSERT_TRUE(platform::replaceFile(source, std::as_bytes(std::span(contents))));
        host->AddEmbedded(HM::EMBEDDED_ZONETEMPLATE, CComBSTR(source.c_str()), CComBSTR(name));
    }
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    const std::vector<std::u16string> streams = toolkit::CompoundReader(file).names(engine::embeddedStorage);
    // The name of a stream contains more than the name it was embedded under, so this looks for a
    // part of it.
    const auto invoice = std::ranges::find_if(
        streams, [](const std::u16string& name) { return name.find(u"Invoice") != name.npos; });
    ASSERT_NE(invoice, streams.end());
    damage(file, *invoice);

    LLE_ERROR error{};
    const auto opened = engine::readDocumentFile(file, error);
    // The result is optional: a list, here with the one lost name, says that the file was written,
    // and no value that it was not.
    const auto lost = engine::rewriteDocumentFile(*opened, folder.file(u"copy.kwy"));
    EXPECT_EQ(lost, std::vector<std::u16string>{u"Invoice"});
    EXPECT_EQ(toolkit::CompoundReader(folder.file(u"copy.kwy")).names(engine::embeddedStorage).size(), 1u);
}

// The file is written while the user goes on working.
TEST_F(DocumentFile, ADocumentClosedWhileItIsSavedHasNothingToDoWithTheFile) {
    // Saving has three steps: the constructor takes what it needs from the model, write() works
    // without the model, and finish() tells the model about the result. The document is closed
    // between the last two, so finish() succeeds but must not give the file's name to the now
    // empty document.
    HM::DocumentSaving saving(model, file);
    saving.write();
    host->Close();
    EXPECT_EQ(saving.finish(model), S_OK);
    EXPECT_TRUE(exists(file) && data.file.empty() && data.title != u"Report");

    // Closing removed the pages, so the second half needs a new one.
    model.insert(-1, {model.newPage(picture(40, 20))});
    HM::DocumentSaving second(model, file);
    second.write();
    const std::u16string source = folder.file(u"source");
    ASSERT_TRUE(platform::replaceFile(source, std::as_bytes(std::span("zones"))));
    host->AddEmbedded(HM::EMBEDDED_ZONETEMPLATE, CComBSTR(source.c_str()), CComBSTR(u"Invoice"));
    second.finish(model);
    EXPECT_TRUE(data.modified) << "the file lacks what was embedded meanwhile";
}

TEST_F(DocumentFile, ARedactedDocumentHoldsNoTraining) {
    const std::u16string source = folder.file(u"source");
    ASSERT_TRUE(platform::replaceFile(source, std::as_bytes(std::span("shapes"))));
    const auto embed = [&] {
        return host->TakeTraining(HM::EMBEDDED_TRAINING, CComBSTR(u"Gothic"), CComBSTR(source.c_str()));
    };
    ASSERT_EQ(embed(), S_OK);
    // Set directly, so the training taken before is still there when the document is saved, and
    // saving has to leave it out.
    data.isRedacted = true; // as if the working file couldn't be written then
    EXPECT_EQ(embed(), E_ACCESSDENIED);
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    EXPECT_TRUE(toolkit::CompoundReader(file).names(engine::trainingStorage).empty());
    host->Close();
    EXPECT_FALSE(data.isRedacted);

    Host other;
    ASSERT_EQ(HM::openDocument(other.model, file), S_OK);
    EXPECT_EQ(KernelTrainingFileOf(other.data.settingsId), u"");
}

TEST_F(DocumentFile, UnsavedPagesStayInTheWorkingFileAndSavedOnesDoNot) {
    // Asked for before closing, since the name is needed to open the unsaved pages again.
    const std::u16string first = workingFileOf(*this);
    ASSERT_EQ(host->Close(), S_OK);
    ASSERT_EQ(HM::openDocument(model, first), S_OK);
    EXPECT_TRUE(data.count() == 2 && data.at(1)->note == u"two\nlines");

    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    model.setNote(*data.at(0), u"unsaved");
    const std::u16string second = workingFileOf(*this);
    // Opens the same file over the changed document. The unsaved note must then be in the working
    // file that the document had until now.
    ASSERT_EQ(HM::openDocument(model, file), S_OK);
    LLE_ERROR error;
    EXPECT_TRUE(engine::readDocumentFile(second, error)->at(0)->note == u"unsaved");

    const std::u16string third = workingFileOf(*this);
    EXPECT_TRUE(third != second && exists(third));
    // Nothing has changed since the file was opened, so this working file is not needed and goes
    // away.
    ASSERT_EQ(host->Close(), S_OK);
    EXPECT_FALSE(exists(third));
}

TEST_F(DocumentFile, ADocumentStaysOpenWhenItsUnsavedPagesCannotBeKept) {
    // The folder does not exist, so the unsaved pages cannot be written, and closing has to fail
    // rather than lose them.
    platform::changeMachine([](platform::Machine& machine) { machine.temporaryFolder = u"/missing/"; });
    EXPECT_TRUE(FAILED(host->Close()));
    EXPECT_EQ(data.count(), 2);
}

TEST_F(DocumentFile, TheEngineOpensAFileByItsPath) {
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    LLEDocument document;
    // The part behind the bars names a stream inside the file. The engine accepts the path with it
    // and still opens the whole document.
    ASSERT_TRUE(document.Open((file + u"|Document|Data").c_str()));
    EXPECT_EQ(document.GetPageCount(), 2);
    document.OpenPage(1);
    EXPECT_TRUE(document.GetPageText(0, 4) == u"Read");
}

TEST_F(DocumentFile, RedactedWordsAreInNoSavedOrExportedFile) {
    Paragraph line = paragraph(u"my QQQQ");
    // Skips "my " and marks the four letters behind it. Their place covers the top left inch of
    // the page, and the link repeats the word, so the word has to go from the text, the links and
    // the picture.
    for (LLELetter& letter : std::span(line.letters).subspan(3)) {
        letter.flags = LETTER_REDACTIONMARK;
        letter.place = {0, 0, 1440, 1440};
        letter.link = LLELinkNumber(u"https://QQQQ");
    }
    model.setText(*data.at(1), std::make_shared<PageText>(page({box({line})})), 0);
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    ASSERT_TRUE(LLERedactPage(data.at(1)->id));
    EXPECT_TRUE(data.modified);
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);

    // Looks for a single byte, which finds the letter in UTF-16 as well as in 8-bit text. "my "
    // contains none.
    const auto holdsWord = [](const std::u16string& path) {
        return std::ranges::count(toolkit::readStream(path).value(), std::byte('Q')) > 0;
    };
    // Streams count pages from one: Page2 is data.at(1).
    EXPECT_FALSE(holdsWord(file + u"|Document|Page2|Text"));
    for (const auto converter : {HM::CONVERTER_TEXT, HM::CONVERTER_UNICODE, HM::CONVERTER_UTF8,
                                 HM::CONVERTER_CSV, HM::CONVERTER_RTF}) {
        ASSERT_EQ(HM::TextExport(data.pages, folder.file(u"export"), converter).write(), S_OK);
        EXPECT_FALSE(holdsWord(folder.file(u"export")));
    }
    ASSERT_EQ(HM::openDocument(model, file), S_OK);
    EXPECT_EQ(data.at(1)->picture->pixels().colourAt(5, 5), RGB(0, 0, 0));
}

TEST_F(DocumentFile, AFileThatIsNoneIsRefusedAndTheDocumentStays) {
    EXPECT_EQ(HM::openDocument(model, file), HRESULT_FROM_WIN32(ERROR_FILE_NOT_FOUND));
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    log->take();
    auto bytes = platform::readFile(file).value();
    bytes[40] ^= std::byte(1); // in the directory of streams
    platform::replaceFile(file, bytes);
    EXPECT_EQ(HM::openDocument(model, file), HM::HM_E_DAMAGED);

    // That a file may not be read is another matter. Root may read everything.
    const uid_t user = geteuid();
    chmod(platform::nativePath(file).c_str(), 0);
    // Root gives up its rights for one call, because the file's mode would not stop it. Any other
    // user sets the ID it already has, which changes nothing.
    ASSERT_EQ(seteuid(user == 0 ? 12345 : user), 0);
    EXPECT_EQ(HM::openDocument(model, file), HRESULT_FROM_WIN32(ERROR_ACCESS_DENIED));
    ASSERT_EQ(seteuid(user), 0);
    // A refused file fires no events, not even those for closing the open document.
    EXPECT_EQ(log->take(), "");
    EXPECT_EQ(data.count(), 2);
}

TEST_F(DocumentFile, OneDamagedStreamCostsThatStreamOnly) {
    for (const std::u16string stream : {u"Image", u"Text", u"Data"}) {
        SCOPED_TRACE(platform::toUtf8(stream));
        // Writes a sound file again in each round. This is not refused as a change by others
        // because the stamp is cleared at the end of the round before.
        ASSERT_EQ(HM::saveDocument(model, file), S_OK);
        damage(file, u"Document|Page2|" + stream);

        Host other;
        // Opening in steps: read() works without the model, finish() puts the pages into it, and
        // the pictures follow in the same two stages. Damage to any of the three streams must be
        // reported by the time they are done.
        HM::DocumentOpening opening(file);
        opening.read();
        ASSERT_EQ(opening.finish(other.model), S_OK);
        opening.readPictures([](int) { return true; });
        opening.finishPictures(other.model);
        ASSERT_EQ(other.data.count(), 2);
        EXPECT_EQ(opening.damagedPages(), store::PageList{other.data.at(1)});
        expectSamePixels(*other.data.at(0)->picture, *data.at(0)->picture);
        const Page& page = *other.data.at(1);
        ASSERT_TRUE(page.picture && page.picture->pixels());
        // A damaged image is replaced by a picture of another width, so the widths agree in the
        // two other rounds only.
        EXPECT_EQ(page.picture->width() == data.at(1)->picture->width(), stream != u"Image");
        EXPECT_EQ(page.text != nullptr, stream != u"Text");
        EXPECT_EQ(page.note.empty(), stream == u"Data");
        // Saving asks for a name: the damaged file may still be repaired.
        EXPECT_TRUE(other.data.file.empty() && !other.data.modified);
        EXPECT_EQ(HM::saveDocument(other.model, folder.file(u"repaired.kwy")), S_OK);
        data.stamp = {}; // changed above
    }
}

TEST_F(DocumentFile, PagesAreThereBeforeTheirPictures) {
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    Host other;
    HM::DocumentOpening opening(file);
    opening.read();
    ASSERT_EQ(opening.finish(other.model), S_OK);
    // Deleted before any pixels are asked for, so these have to come from what was kept of the
    // file when it was opened. The width is known without them.
    DeleteFile(file.c_str());
    const store::Picture& picture = *other.data.at(1)->picture;
    EXPECT_EQ(picture.width(), 80);
    expectSamePixels(picture, *data.at(1)->picture); // comes when it is asked for
    EXPECT_EQ(HM::saveDocument(other.model, file), S_OK);
}

// Reading measures the letters where the resolution is a guess.
TEST_F(DocumentFile, KnowsWhetherAResolutionIsAGuess) {
    const auto scan = Picture::from(data.at(0)->picture->pixels(), 96, 96);
    // The same pixels go through a bitmap that states no resolution, so the loader has to guess
    // one.
    const auto screenshot = store::loadPictures(scan->pixels().toBmp({0, 0})).pictures.at(0);
    const std::vector<RECT> secret{{0, 0, 100, 100}};
    for (const auto& [original, isGuess] : {std::pair(scan, false), std::pair(screenshot, true)})
        for (const auto& picture : {original, original->blackened(secret)->withoutOriginal()}) {
            ASSERT_EQ(picture->hasGuessedDpi(), isGuess);
            model.setPicture(*data.at(0), picture);
            ASSERT_EQ(HM::saveDocument(model, file), S_OK);
            Host other;
            ASSERT_EQ(HM::openDocument(other.model, file), S_OK);
            EXPECT_EQ(other.data.at(0)->picture->hasGuessedDpi(), isGuess);
        }
}

// "version1.kwy" was written before files had the facts of their pictures.
TEST_F(DocumentFile, AnEarlierFileOpensAndIsSaved) {
    const std::u16string former = platform::fromUtf8(fixturePath("toolkit/engine/formats/version1.kwy"));
    // Works on a copy, since the test saves over the file.
    platform::replaceFile(file, platform::readFile(former).value());
    // The first round reads the earlier format and saves it, the second reads what was saved and
    // expects the same.
    for (int round = 0; round < 2; ++round) {
        Host other;
        ASSERT_EQ(HM::openDocument(other.model, file), S_OK);
        ASSERT_EQ(other.data.count(), 2);
        LLEDocument text;
        ASSERT_TRUE(text.Open(file.c_str()) && text.OpenPage(0));
        EXPECT_TRUE(text.GetPageText(0, 9) == u"Greetings");
        EXPECT_EQ(other.data.at(1)->note, u"Fußnote");
        EXPECT_EQ(other.data.at(1)->zones->order.size(), 1u);
        EXPECT_EQ(other.data.active, 1);
        const SIZE size = other.data.at(1)->picture->sizeInTwips();
        // Allows 20 twips, a seventy-second of an inch, as a size counted in whole pixels rarely
        // gives round twips.
        EXPECT_TRUE(std::abs(size.cx - 4000) < 20 && std::abs(size.cy - 2000) < 20);
        EXPECT_GT(other.data.at(0)->picture->pixels().inDepth(1).countInk({0, 0, 270, 130}), 100);
        EXPECT_EQ(HM::embeddedNames(other.data, HM::EMBEDDED_ZONETEMPLATE),
                  std::vector{std::u16string(u"Invoice")});
        ASSERT_EQ(HM::saveDocument(other.model, file), S_OK);
    }
}

// Packing a picture takes long, so what a file holds is copied from there, but never from a changed file.
TEST_F(DocumentFile, PicturesAreCopiedFromTheFileThatHoldsThem) {
    const std::u16string second = folder.file(u"second.kwy"), stream = u"|Document|Page2|Image";
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    const auto stored = toolkit::readStream(file + stream).value();
    // After saving, the picture knows where in the file its packed form lies.
    ASSERT_TRUE(data.at(1)->picture->storedCopy());
    ASSERT_EQ(HM::saveDocument(model, second), S_OK);
    EXPECT_EQ(toolkit::readStream(second + stream), stored);

    // Overwrites the file saved last. The next save must produce the same bytes as before, not
    // copy what now lies at the old place.
    std::ofstream(platform::nativePath(second)) << "something else";
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    EXPECT_EQ(toolkit::readStream(file + stream), stored);
}

TEST_F(DocumentFile, TheFileOfAnotherProgramIsNotReplaced) {
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    Host other;
    ASSERT_EQ(HM::openDocument(other.model, file), S_OK);
    other.model.setNote(*other.data.at(0), u"theirs");
    ASSERT_EQ(HM::saveDocument(other.model, file), S_OK);

    model.setNote(*data.at(0), u"mine");
    // The file is no longer the one this document saved, so it is refused here, while another name
    // is accepted below.
    EXPECT_EQ(HM::saveDocument(model, file), HM::HM_E_CHANGED);
    EXPECT_TRUE(data.modified);
    LLE_ERROR error;
    EXPECT_EQ(engine::readDocumentFile(file, error)->at(0)->note, u"theirs");
    ASSERT_EQ(HM::saveDocument(model, folder.file(u"mine.kwy")), S_OK);

    // The editor's own way of saving keeps to it too.
    const auto opened = engine::readDocumentFile(file, error);
    other.model.setNote(*other.data.at(0), u"theirs again");
    ASSERT_EQ(HM::saveDocument(other.model, file), S_OK);
    EXPECT_FALSE(engine::rewriteDocumentFile(*opened, file));
    EXPECT_TRUE(engine::rewriteDocumentFile(*opened, folder.file(u"third.kwy")));
    // The second time the file exists already, but it is the one written just before, so it may be
    // replaced.
    EXPECT_TRUE(engine::rewriteDocumentFile(*opened, folder.file(u"third.kwy")));
}

// Checksums find accidents. Here they are right, as in a forged file.
TEST_F(DocumentFile, SurvivesMutationOfItsStreams) {
    ASSERT_EQ(HM::saveDocument(model, file), S_OK);
    // Opened before the first forgery and used in all rounds, so each one starts from the sound
    // streams although the file itself is overwritten.
    toolkit::CompoundReader sound(file);
    // A fixed seed gives the same mutations in every run.
    std::mt19937 random(1);
    int refused = 0;
    for (const std::u16string name : {u"Document|Data", u"Document|Page2|Data", u"Document|Page1|Image"})
        for (int round = 0; round < 60; ++round) {
            const auto stream = sound.read(name).value();
            const std::string changed =
                mutated({reinterpret_cast<const char*>(stream.data()), stream.size()}, random);
            const auto changedBytes = std::as_bytes(std::span(changed));
            toolkit::CompoundWriter forged;
            forged.copy(sound);
            // Replaces one stream in the copy of the sound file, and save() writes it like any
            // other.
            forged.put(name, toolkit::Bytes(changedBytes.begin(), changedBytes.end()));
            ASSERT_TRUE(forged.save(file));
            if (FAILED(HM::openDocument(model, file))) {
                ++refused;
                continue;
            }
            for (const PageRef& one : data.pages) {
                // What was accepted has to be usable as well: its pixels can be asked for, and
                // each grid has at least one cell.
                one->picture->pixels();
                for (const ZoneRef& zone : one->zones->order)
                    EXPECT_FALSE(zone->data.grid.cells().empty());
            }
        }
    // Three streams with 60 rounds each make 180. Some must be refused and some accepted, or the
    // test would exercise one path only.
    EXPECT_TRUE(refused > 0 && refused < 180) << refused;
}

} // namespace
