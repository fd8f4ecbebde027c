// Checksums would stop a fuzzer at the door, though not a forger. So inputs come without them, and the
// targets add the right ones.
#include "tests/fuzz/Targets.h"

#include "controls/imageviewer/IvcTypes.h"
#include "editor/control/TecTypes.h"
#include "editor/proofing/training/Etalon.h"
#include "frame/customise/RecordArray.h"
#include "platform/core/Bytes.h"
#include "platform/core/Files.h"
#include "platform/core/Machine.h"
#include "platform/core/Registry.h"
#include "platform/core/ResourceFile.h"
#include "platform/gdi/Bitmap.h"
#include "platform/gdi/BmpFile.h"
#include "platform/user/Menu.h"
#include "platform/user/Resource.h"
#include "tests/Fixture.h"
#include "tests/SmallDocument.h"
#include "tests/toolkit/engine/formats/SampleTexts.h"
#include "tests/toolkit/engine/layout/ShownPage.h"
#include "toolkit/engine/formats/PageStream.h"
#include "toolkit/engine/formats/TextWriter.h"
#include "toolkit/framework/DocumentFiles.h"
#include "toolkit/framework/ExportFormats.h"
#include "toolkit/framework/WorkingFile.h"
#include "toolkit/framework/workflow/Templates.h"
#include "toolkit/framework/workflow/WorkflowFile.h"
#include "toolkit/kernel/Dictionaries.h"
#include "toolkit/learn/TrainingSet.h"
#include "toolkit/store/PictureFile.h"
#include "toolkit/support/CompoundFile.h"

#include <algorithm>
#include <filesystem>
#include <fstream>

namespace fuzz {
namespace {

using Inputs = std::vector<Input>;
using platform::ByteReader;
using platform::ByteWriter;

// Turns a fuzzer's bytes into files, streams and clipboard pieces and has the program read them.
// The table pairs each reader with a function that makes its seeds; the driver picks one pair by
// name and calls the reader for every input. A reader returns false for input that is refused, and
// otherwise goes on to use what was loaded. Where a result must be storable or readable again,
// require() aborts if it is not. The Bench lends its folder and document to all inputs of a run,
// and each input file replaces the one before.
std::span<const std::byte> bytesIn(const Input& input) { return std::as_bytes(std::span(input)); }
// Gives the receiver bytes of its own, independent of the input.
toolkit::Bytes copyOf(std::span<const std::byte> bytes) { return {bytes.begin(), bytes.end()}; }

template <class Bytes>
Input inputOf(const Bytes& bytes) {
    // The size counts elements, so this fits only containers whose elements are one byte.
    return {reinterpret_cast<const char*>(bytes.data()), bytes.size()};
}

// Fails with an exception if the file cannot be read, so a missing seed does not go unnoticed.
Input contentsOf(const std::u16string& file) { return inputOf(platform::readFile(file).value()); }

Input checksumOf(const Input& input) {
    ByteWriter sum;
    // Written as a number of eight bytes, the same length that withoutChecksum cuts off.
    sum.number(platform::checksum(bytesIn(input)));
    return inputOf(sum.bytes);
}
Input withChecksum(const Input& input) { return input + checksumOf(input); }
// The file must end with its checksum. Seeds pass through here because their readers append a
// fresh one; left in, the old one would count as contents.
Input withoutChecksum(const Input& file) { return file.substr(0, file.size() - sizeof(uint64_t)); }

// What was read must be as good as what was made here.
void require(bool condition, const char* what) {
    // For what must hold whatever the input is. Aborting makes libFuzzer keep the input as a
    // failure, whereas input that is merely refused returns false from its reader.
    if (condition)
        return;
    std::fprintf(stderr, "Not so: %s\n", what);
    std::abort();
}

// ---- texts ----

void draw(ShownPage& page) { page.picture({0, 0, 300, 200}); }

// Into the middle of a paragraph; then shown, exported and stored.
bool paste(LLE_COMMAND command, const Input& input) {
    ShownPage page(std::make_shared<store::PageText>(
                       samples::page({samples::box({samples::paragraph(u"ab")}, {100, 100, 6000, 3000})})),
                   formattedFormat);
    // An empty selection between a and b, so the paste has to split the paragraph.
    page.select(1, 1);
    if (!page.document.DoCommand(command, input.data(), int(input.size())))
        return false;
    draw(page);
    // The output is thrown away; the writers only have to cope with what was pasted.
    for (const auto format : {engine::ExportFormat::Csv, engine::ExportFormat::RichText})
        engine::writeExport(page.stored.pages, format, 0, [](std::string_view) { return true; });
    // An empty stream is let through, but one that was written has to be readable.
    const Input stored = inputOf(engine::writePageStream(*page.stored.at(0)->text));
    require(stored.empty() || engine::readPageStream(samples::bytesOf(stored)),
            "a pasted text can be stored");
    // Comes last, so that export and storing still see the pasted text.
    page.document.DoCommand(LLC_UNDO);
    return true;
}

bool readRichText(Bench&, const Input& input) { return paste(LLC_RTF, input); }

Inputs richTexts(Bench&) {
    Inputs seeds{contentsOf(platform::fromUtf8(fixturePath("toolkit/engine/formats/libreoffice.rtf")))};
    // Written by the program's own writer, these reach other parts of the format than the file of
    // a foreign program.
    for (const store::PageText& text : {samples::letter(), samples::page({samples::table()})})
        seeds.push_back(engine::writePiece(text, LLE_RTF, 0).value());
    return seeds;
}

// A page stream is a piece on the clipboard, or a whole page of a document.
bool readPageStream(Bench&, const Input& input) {
    const store::TextRef text = engine::readPageStream(samples::bytesOf(input));
    if (!text)
        return false;
    // The result is ignored, since a stream that can be read as a page need not be accepted as a
    // piece.
    paste(LLC_PAGESTREAM, input);
    for (const DWORD format : {plainFormat, faithfulFormat}) {
        ShownPage page(text, format);
        draw(page);
        // Selects from the first position to the last, so that deleting meets whatever structure
        // the input has built.
        page.select(0, page.document.GetPageText().GetLength());
        page.document.DoCommand(LLC_DELETE);
    }
    return true;
}

Inputs pageStreams(Bench&) {
    Inputs seeds;
    store::PageText everything = samples::everything();
    // Sets parts that the sample may leave empty, so that the seed holds them too.
    everything.markedInk = everything.unmarkedInk = {{100, 100, 900, 300}};
    for (const store::PageText& text :
         {everything, samples::page({samples::table()}), *smallDocument::form(),
          samples::page(
              {samples::box({samples::paragraph(u"a\tb", {}, samples::listItem(LLE_LIST_BULLET))})})})
        seeds.push_back(inputOf(engine::writePageStream(text)));
    return seeds;
}

// ---- documents ----

// The input is the streams of a file of one page, with this between them.
constexpr std::string_view streamEnd = "<end of stream>";
// Both the seeds and the reader follow this order. Changing it would give stored inputs another
// meaning.
constexpr const char16_t* documentStreams[] = {u"Document|Data", u"Document|Page1|Data",
                                               u"Document|Page1|Text", u"Document|Page1|Image"};

bool readDocument(Bench& bench, const Input& input) {
    toolkit::CompoundWriter file;
    size_t start = 0;
    for (const char16_t* name : documentStreams) {
        // Without a further mark, find() returns npos and the stream takes the rest. "a", the mark
        // and "b" give two streams of one byte; the start is then held at the size of the input,
        // and the other two streams are empty.
        const size_t end = std::min(input.find(streamEnd, start), input.size());
        // The container is built anew around the streams, so its own checksums are right and the
        // input reaches the readers behind it.
        file.put(name, copyOf(bytesIn(input).subspan(start, end - start)));
        start = std::min(end + streamEnd.size(), input.size());
    }
    const std::u16string path = bench.folder.file(u"input.kwy");
    file.save(path);

    const RecognisedDocument opened;
    if (FAILED(HM::openDocument(opened.model(), path)))
        return false;
    for (const store::PageRef& page : opened.model().data.pages) {
        // Statistics and turning go through the page as loaded, before it is saved over the same
        // file.
        opened.model().updateStatistics(*page);
        opened.model().rotate(*page, 1);
    }
    require(HM::saveDocument(opened.model(), path) == S_OK, "an opened document can be saved");
    return true;
}

Inputs documents(Bench& bench) {
    const RecognisedDocument document;
    HM::DocumentModel& model = document.model();
    const store::PageRef page = model.newPage(samples::picture(80, 110));
    model.insert(-1, {page});
    HM::ZoneModel zones(model.shared_from_this(), page);
    zones.create({0, 0, 2000, 2000}, HM::ZT_TABLE, false);
    // A line in the table's grid makes the seed hold more than an empty zone.
    zones.zones().order[0]->data.grid.insert(store::TableGrid::Columns, 700, {0, 0});
    zones.create({1000, 1000, 4000, 4000}, HM::ZT_TEXT, false);
    model.setText(*page, std::make_shared<store::PageText>(samples::page({samples::table()})), 0);
    model.setNote(*page, u"A note");
    page->markedInk = {{100, 100, 900, 300}};

    const std::u16string path = bench.folder.file(u"seed.kwy");
    HM::saveDocument(model, path);
    // Takes the streams out of a real file, so the seed follows the format as the program writes
    // it.
    toolkit::CompoundReader file(path);
    Input seed;
    for (const char16_t* name : documentStreams)
        seed.append(inputOf(file.read(name).value())).append(streamEnd);
    return {seed};
}

// The header is a signature, the size of the directory, and its checksum.
bool readCompoundFile(Bench& bench, const Input& input) {
    constexpr size_t field = sizeof(uint64_t);
    Input forged = input;
    // The three fields take 24 bytes: the size of the directory is at 8, its checksum at 16, and
    // the directory begins at 24. Shorter input goes on unchanged.
    if (input.size() >= 3 * field) {
        const auto directorySize = ByteReader(bytesIn(input).subspan(field)).number<uint64_t>();
        // substr() stops at the end of the input, so a directory size that is far too large does
        // no harm here and is passed on for the reader to judge.
        forged.replace(2 * field, field, checksumOf(input.substr(3 * field, directorySize)));
    }
    toolkit::CompoundReader file(bench.fileWith(forged));
    // Copying reads the streams themselves, where opening might need only the directory.
    return file && toolkit::CompoundWriter().copy(file);
}

Inputs compoundFiles(Bench& bench) {
    toolkit::CompoundWriter file;
    // bytesIn() points into a string that lives only until the end of the statement, so the bytes
    // are copied.
    file.put(u"One|Data", copyOf(bytesIn("first")));
    file.put(u"Two", copyOf(bytesIn("second")));
    file.save(bench.folder.file(u"seed"));
    return {contentsOf(bench.folder.file(u"seed"))};
}

// ---- workflows, templates, training and words ----

bool readWorkflow(Bench& bench, const Input& input) {
    const std::u16string path = bench.fileWith(input);
    HM::WorkflowDefinition workflow;
    if (FAILED(HM::readWorkflow(path, workflow)))
        return false;
    CComPtr<IWFHandler> handler;
    bench.document.host->GetWorkflowHost(&handler);
    // The same file goes through the COM interface as well, whose result does not matter here.
    handler->Load(CComBSTR(path.c_str()), 0);
    require(HM::writeWorkflow(path, workflow) == S_OK && HM::readWorkflow(path, workflow) == S_OK,
            "a workflow can be written and read again");
    return true;
}

// Every step, with every setting changed so that it is written.
Inputs workflows(Bench& bench) {
    // One overload for each type of setting: a flag is inverted, and a number goes up by one. A
    // text becomes the converter of the last export format, a name that exists. A type that none
    // of them takes would not compile.
    struct Changed {
        HM::Setting operator()(bool flag) const { return !flag; }
        HM::Setting operator()(LONG number) const { return number + 1; }
        HM::Setting operator()(const std::u16string&) const { return HM::exportFormats().back().converter; }
        HM::Setting operator()(const HM::Texts&) const { return HM::Texts{u"one", u"two"}; }
        HM::Setting operator()(const HM::Numbers&) const {
            return HM::Numbers{LANGUAGE_GERMAN, LANGUAGE_RUSSIAN};
        }
    };
    HM::WorkflowDefinition workflow{u"Letters"};
    for (const HM::StepType& type : HM::stepTypes()) {
        HM::Step& step = workflow.steps.emplace_back(HM::Step{&type});
        // Starts from the preset, so each value keeps the type its setting expects.
        for (const HM::SettingType& setting : type.settings)
            step.settings[setting.name] = std::visit(Changed(), setting.preset);
    }
    HM::writeWorkflow(bench.folder.file(u"seed"), workflow);
    return {contentsOf(bench.folder.file(u"seed"))};
}

// The two kinds differ in their first bytes, so one search serves both.
bool readTemplate(Bench& bench, const Input& input) {
    const std::u16string path = bench.fileWith(input);
    const auto zones = HM::readZoneTemplate(path);
    // Puts the zones to use on a real picture, since they could be readable and still not fit it.
    if (zones)
        zones->zonesFor(*bench.document[0].picture);
    // The second reader gets its turn only if the first has refused the file.
    return zones || HM::readEnhancementTemplate(path);
}

Inputs templateFiles(Bench& bench) {
    const std::u16string path = bench.folder.file(u"seed");
    Inputs seeds;
    // Pages without zones would give empty templates. The same file serves all of them, so it is
    // read before the next one is written.
    for (const store::PageRef& page : bench.document.model().data.pages)
        if (!page->zones->order.empty() && HM::writeZoneTemplate(path, *page))
            seeds.push_back(contentsOf(path));
    HM::writeEnhancementTemplate(path, {});
    seeds.push_back(contentsOf(path));
    return seeds;
}

learn::Glyph cross() {
    // A plus sign in a field of 3 by 3, as a fixed partner for comparing.
    const POINT ink[] = {{0, 1}, {1, 0}, {1, 1}, {1, 2}, {2, 1}};
    return learn::Glyph(ink);
}

bool readTraining(Bench& bench, const Input& input) {
    const auto set = learn::TrainingSet::load(bench.fileWith(withChecksum(input)));
    if (!set)
        return false;
    for (const learn::Shape& shape : set->shapes()) {
        // Compared in both orders, since the two sides may differ in size and either could lead
        // the computation. The results are not used.
        learn::difference(cross(), *shape.glyph);
        learn::difference(*shape.glyph, cross());
    }
    return true;
}

Inputs trainingFiles(Bench& bench) {
    learn::TrainingSet set;
    // A single letter and a pair of letters for the same picture, so both lengths of text are in
    // the seed.
    for (const char16_t* text : {u"t", u"fi"})
        set.add(cross(), text, {300, 300});
    set.save(bench.folder.file(u"seed"));
    return {withoutChecksum(contentsOf(set.name))};
}

bool readReference(Bench& bench, const Input& input) {
    const CString recognised = u"The qnick brown fox";
    CEtalonData reference;
    if (!reference.Load(bench.fileWith(input).c_str()))
        return false;
    // Characters 4 to 8 are "qnick", the misread word. The reference line that was found decides
    // what is aligned with it, and it comes from the input.
    GetAlignedText(reference.FindLine(recognised), recognised, 4, 9);
    return true;
}

bool readDictionary(Bench& bench, const Input& input) {
    return KernelReadWordFile(bench.fileWith(input)).has_value();
}

// Serves both reference and dictionary. The first text has a letter outside ASCII; the second has
// a byte order mark, line ends of two characters, an empty line and no end to its last line.
Inputs wordFiles(Bench&) { return {"quick\nbrown\nGrüße\n", "\xEF\xBB\xBFThe quick brown fox\r\n\r\njumps"}; }

// ---- pictures ----

bool readPicture(Bench&, const Input& input) {
    // A BmpFault is the expected answer to a bad file. Anything else that is thrown leaves the
    // function and counts as a failure. The input then goes on to the other reader in any case.
    try {
        platform::readBmp(bytesIn(input)); // the reader behind LoadImage
    } catch (const platform::BmpFault&) {
    }
    // 4194304 pixels, such as 2048 by 2048. The product is taken in 64 bits so that large sides
    // cannot overflow and slip below the limit.
    constexpr int64_t mostPixels = 1 << 22; // larger pictures are sound, and only slow the search down
    const store::LoadedPictures loaded = store::loadPictures(copyOf(bytesIn(input)));
    for (const auto& picture : loaded.pictures)
        if (int64_t(picture->width()) * picture->height() <= mostPixels) {
            // Loading alone need not touch the pixels; these three calls do, and their results are
            // dropped.
            picture->blackWhite()->pixels();
            picture->thumbnail(16);
            picture->toBytes();
        }
    return !loaded.pictures.empty();
}

Inputs pictureFiles(Bench&) {
    Inputs seeds = inputsIn("toolkit/store/pictures");
    // Adds a small bitmap, which gives the first of the two readers something to accept.
    seeds.push_back(inputOf(samples::picture(8, 4)->pixels().toBmp({300, 300})));
    return seeds;
}

// ---- the library's own data ----

// The input's first byte says whose stream the rest is.
constexpr LPCWSTR controlNames[] = {u"Lumeric.Tvc",  u"Lumeric.Dmc", u"Lumeric.Dvc", u"Lumeric.Wfc",
                                    u"Lumeric.Wfvc", u"Lumeric.Tec", u"Lumeric.Spc", u"Lumeric.Ivc",
                                    u"Lumeric.Cmc",  u"Lumeric.Csc", u"Lumeric.Fmc", u"Lumeric.Wbc",
                                    u"Lumeric.Bff"};

CComPtr<IPersistStreamInit> newControl(LPCWSTR name) {
    CLSID id{};
    CComPtr<IPersistStreamInit> control;
    // A failure here says nothing about the input, so it stops the run instead of refusing.
    require(CLSIDFromProgID(name, &id) == S_OK && control.CoCreateInstance(id) == S_OK,
            "the control can be created");
    return control;
}

// Once created from the stream, and once more loaded from it while it shows a document.
void show(Bench& bench, LPCWSTR name, std::span<const BYTE> stream) {
    RECT place{0, 0, 300, 200};
    CAxWindow window;
    window.Create(nullptr, place, nullptr, WS_POPUP | WS_VISIBLE);
    CComPtr<IUnknown> control;
    // Each load gets a stream of its own, because reading leaves a stream at its end.
    require(window.CreateControlEx(name, platform::makeStream(stream), nullptr, &control) == S_OK,
            "a control that has loaded can be shown");
    // Not every control has this interface; the others are shown without the document.
    if (const CComQIPtr<ICmnVisual> visual(control); visual)
        visual->Int_Attach(bench.document.host);
    // Lets the painting and the posted messages happen before the second load replaces the state
    // they work on.
    bench.robot.idle();
    CComQIPtr<IPersistStreamInit>(control)->Load(platform::makeStream(stream));
    bench.robot.idle();
    window.DestroyWindow();
}

bool readControlStream(Bench& bench, const Input& input) {
    if (input.empty())
        return false;
    // The remainder keeps any byte within the 13 names: 18 gives 5, the sixth. Without the cast,
    // bytes from 128 on could be negative where char is signed.
    const LPCWSTR name = controlNames[BYTE(input[0]) % std::size(controlNames)];
    const std::span<const BYTE> stream = samples::bytesOf(input).subspan(1);
    const auto control = newControl(name);
    if (FAILED(control->Load(platform::makeStream(stream))))
        return false;
    const CComPtr<IStream> again = platform::makeStream();
    // The second load uses a fresh control, so nothing left in the first can hide a fault in what
    // was saved.
    require(control->Save(again, TRUE) == S_OK &&
                newControl(name)->Load(platform::makeStream(platform::contents(again))) == S_OK,
            "a loaded control can be saved and loaded again");

    // Showing takes a hundred times as long as loading. The input decides, so that a failure can be repeated.
    constexpr int oneShownIn = 61;
    // A single file is always shown, so a failure found in either way can be repeated with it.
    if (!bench.isSearching || platform::checksum(bytesIn(input)) % oneShownIn == 0)
        show(bench, name, stream);
    return true;
}

// Without custom tool bars, menus and tool tips, the streams would hold no records.
void customise(IUnknown* control) {
    CRecordArray<VISBUTTON> buttons(2);
    CRecordArray<VISTOOLTIP> tips(1);
    // The command differs because each control knows only its own; the separator and the tip are
    // the same for both.
    const auto choose = [&](LONG command) {
        buttons[0] = {command, VARIANT_TRUE};
        buttons[1] = {TEC_SEPARATOR, VARIANT_TRUE};
        tips[0] = {command, SysAllocString(u"A tip")};
    };
    // Stays true for controls that offer neither interface and so have nothing to customise.
    bool accepted = true;
    if (const CComQIPtr<ITec> editor(control); editor) {
        choose(TEC_CMD_UNDO);
        accepted = editor->put_CustomToolbarButtons(TEC_GRP_MAIN, buttons) == S_OK &&
                   editor->put_CustomMenuItems(TEC_GRP_MAIN, buttons) == S_OK &&
                   editor->put_CustomTooltips(tips) == S_OK &&
                   editor->put_CustomToolbarVisible(VARIANT_TRUE) == S_OK;
    } else if (const CComQIPtr<IIvc> viewer(control); viewer) {
        choose(IVC_GRP_ZOOM);
        accepted = viewer->put_ToolbarButtons(IVC_GRP_MAIN, buttons) == S_OK &&
                   viewer->put_MenuItems(IVC_GRP_MAIN, buttons) == S_OK && viewer->put_Tooltips(tips) == S_OK;
    }
    require(accepted, "the control can be customised");
}

Inputs controlStreams(Bench&) {
    Inputs seeds;
    for (const LPCWSTR name : controlNames) {
        const HostedControl<IDispatch> hosted(name, {0, 0, 300, 200});
        customise(hosted.control);
        // The number of seeds so far is also the index of this name, and becomes the first byte: 0
        // for the first control, 5 for the sixth. The reader turns it back into the same name.
        seeds.push_back(char(seeds.size()) + inputOf(saved(hosted.control)));
    }
    return seeds;
}

bool readResources(Bench&, const Input& input) {
    const auto file = platform::ResourceFile::read(copyOf(bytesIn(withChecksum(input))));
    if (!file)
        return false;
    // Registered under a name, the file can be reached through the ordinary loading functions.
    const HMODULE module = platform::registerModule({.name = u"Input.dll", .resources = file});
    for (const platform::ResourceFile::Entry& entry : file->entries()) {
        // Each number is tried with each kind of resource, whatever the entry's real type is. A
        // wrong kind must simply find nothing.
        const LPCWSTR name = MAKEINTRESOURCE(WORD(entry.id));
        // Short on purpose of long strings: what does not fit in 15 characters and the final zero
        // has to be cut off.
        WCHAR text[16];
        LoadStringW(module, entry.id, text, std::size(text));
        DestroyMenu(LoadMenuW(module, name));
        DeleteObject(LoadBitmapW(module, name));
        DestroyIcon(LoadIconW(module, name));
    }
    // Frees the name for the next input, which registers its own module under it.
    platform::removeModule(u"Input.dll");
    return true;
}

// A file for each type of resource, with the smallest few of the English module.
Inputs resourceFiles(Bench&) {
    using Entry = platform::ResourceFile::Entry;
    const auto english = platform::ResourceFile::load(
        std::filesystem::canonical("/proc/self/exe").replace_filename("LmResEng.dll"));
    std::vector<Entry> entries = english->entries();
    // Smallest first, so the first three of a type are its smallest. Being stable, the sort keeps
    // equal sizes in the order of the file, and each run chooses the same seeds.
    std::ranges::stable_sort(entries, {}, [](const Entry& entry) { return entry.data.size(); });
    std::map<platform::ResourceType, std::vector<Entry>> chosen;
    for (const Entry& entry : entries)
        if (chosen[entry.type].size() < 3)
            chosen[entry.type].push_back(entry);
    Inputs seeds;
    // One file for each type, so that a change to one seed stays within one kind of resource.
    for (const auto& [type, ofType] : chosen)
        seeds.push_back(withoutChecksum(inputOf(platform::ResourceFile::build(ofType))));
    return seeds;
}

bool readRegistry(Bench& bench, const Input& input) {
    const std::u16string path = bench.fileWith(withChecksum(input));
    if (!platform::openRegistryFile(path))
        return false;
    CRegKey key;
    // The same key and value names as in the seed, so that inputs close to it are really queried.
    key.Create(HKEY_CURRENT_USER, u"Software\\Seed");
    // Room for the seed's "abc" and little more: a longer value from the input has to be refused
    // without being written past the end.
    WCHAR text[8];
    ULONG length = std::size(text);
    DWORD number = 0;
    key.QueryStringValue(u"Text", text, &length);
    key.QueryDWORDValue(u"Number", number);
    // Changes the contents, so that saving has something new to write: the seed's 1 becomes 2.
    key.SetDWORDValue(u"Number", number + 1);
    // Saving has to come first, since the file is then opened again from the same path.
    require(platform::saveRegistry() && platform::openRegistryFile(path), "the registry can be read again");
    return true;
}

Inputs registryFiles(Bench& bench) {
    const std::u16string path = bench.folder.file(u"seed");
    // Makes this path the registry's file, which saveRegistry() writes below.
    platform::openRegistryFile(path);
    CRegKey key;
    key.Create(HKEY_CURRENT_USER, u"Software\\Seed");
    key.SetStringValue(u"Text", u"abc");
    key.SetDWORDValue(u"Number", 1);
    platform::saveRegistry();
    return {withoutChecksum(contentsOf(path))};
}

// clang-format off
constexpr Target table[] = {
    {"rich_text",      readRichText,      richTexts},
    {"page_stream",    readPageStream,    pageStreams},
    {"document",       readDocument,      documents},
    {"compound_file",  readCompoundFile,  compoundFiles},
    {"workflow",       readWorkflow,      workflows},
    {"template",       readTemplate,      templateFiles},
    {"training",       readTraining,      trainingFiles},
    {"reference",      readReference,     wordFiles},
    {"dictionary",     readDictionary,    wordFiles},
    {"picture",        readPicture,       pictureFiles},
    {"control_stream", readControlStream, controlStreams},
    {"resources",      readResources,     resourceFiles},
    {"registry",       readRegistry,      registryFiles},
};
// clang-format on

void setTemporaryFolder(const std::u16string& folder) {
    platform::changeMachine([&](platform::Machine& machine) { machine.temporaryFolder = folder; });
}

} // namespace

// The former folder is noted before the body replaces it, so that the destructor can put it back.
// Temporary files of the readers land in the bench's own folder meanwhile.
Bench::Bench() : formerTemporaryFolder(platform::machine().temporaryFolder) {
    setTemporaryFolder(folder.file(u""));
    document.add(u"The *qnick fox");
    // Controls attached to this document then have a current page to show.
    document.goTo(0);
}

Bench::~Bench() { setTemporaryFolder(formerTemporaryFolder); }

std::u16string Bench::fileWith(const Input& contents) const {
    // The stream is a temporary and closes at the end of the statement, so the file is complete
    // when its path is returned. The name is the same each time: a path stays good, but its
    // contents only until the next call.
    std::ofstream(folder.path() + "/input", std::ios::binary) << contents;
    return folder.file(u"input");
}

std::span<const Target> targets() { return table; }

Inputs inputsIn(const std::string& folder) {
    Inputs inputs;
    // With this argument a folder that does not exist gives an empty list instead of an exception.
    std::error_code missing;
    for (const auto& file : std::filesystem::directory_iterator(fixturePath(folder), missing))
        inputs.push_back(contentsOf(platform::fromUtf8(file.path().string())));
    return inputs;
}

} // namespace fuzz
