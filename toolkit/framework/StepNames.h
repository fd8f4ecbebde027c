// The types of workflow steps and the names of their parameters. Names that begin with s are given to
// IWFHandler::SetParam; those that begin with a are what an activity shows, each only on its own step.
#pragma once

#include "platform/com/Unknown.h"

namespace HM {

// ---- step types; IWFDescription::GetStep gives them as texts in braces ----
inline constexpr GUID STEPTYPE_LoadFiles = platform::guidFromText("d7e9e9f1-5de4-4c90-a5cf-33cdd622971a");
// The literals lack the braces that GetStep's texts have, so the two don't match as plain texts;
// compare them as GUID values or allow for the braces.
inline constexpr GUID STEPTYPE_ScanImages = platform::guidFromText("dbc4c185-6645-4ed2-a6b0-05dbca5a1c2a");
// Loading from a place and saving to it are separate types: a test for this one doesn't cover
// STEPTYPE_SaveToSharePoint. The same holds for the other pairs below.
inline constexpr GUID STEPTYPE_LoadFromSharePoint =
    platform::guidFromText("3003de08-a39c-46bd-840f-5c3a60449192");
// Since the constants are constexpr, their texts are parsed at compile time, and they can be used
// during static initialisation in any source file.
inline constexpr GUID STEPTYPE_LoadFromFTP = platform::guidFromText("8e85df37-f89b-4a63-a652-3da32d87d310");
inline constexpr GUID STEPTYPE_OpenKWY = platform::guidFromText("1d363120-92f1-4091-b6f0-29bf13124a39");
inline constexpr GUID STEPTYPE_EnhanceImages = platform::guidFromText("e02e7a44-aca8-450f-a408-95734b65b734");
inline constexpr GUID STEPTYPE_ZoneImages = platform::guidFromText("6ef2f020-ff88-4d1e-a5ec-9885a1cf34f1");
inline constexpr GUID STEPTYPE_Recognize = platform::guidFromText("dd740fa2-0109-4eaa-9e18-4e90664e25e1");
inline constexpr GUID STEPTYPE_CorrectResult = platform::guidFromText("d293cf43-c3b1-42d4-b55c-13e8893ad561");
inline constexpr GUID STEPTYPE_SaveToSharePoint =
    platform::guidFromText("3fc889c6-290b-441c-80f2-c50232d70571");
inline constexpr GUID STEPTYPE_SendInMail = platform::guidFromText("1a203343-2813-4036-9735-910d908b903d");
inline constexpr GUID STEPTYPE_SaveToFTP = platform::guidFromText("e814496e-0e53-49e5-851a-278e149973f9");
inline constexpr GUID STEPTYPE_Save = platform::guidFromText("0d616758-7e2f-4634-9016-57679d7cd198");
inline constexpr GUID STEPTYPE_SaveAsKWY = platform::guidFromText("d0db0f3c-e6ac-48e2-a27c-44332b71b216");
inline constexpr GUID STEPTYPE_SaveToClipboard =
    platform::guidFromText("8fb8c3e2-93f6-4e4b-921a-35e00bf8d32b");
inline constexpr GUID STEPTYPE_SaveToODMA = platform::guidFromText("f809e7b6-f53a-465a-9bfe-7a33fd7213da");
inline constexpr GUID STEPTYPE_LoadFromODMA = platform::guidFromText("6f1c3f90-b612-49ff-aa5b-cbb12a491dd9");
inline constexpr GUID STEPTYPE_LoadFromLotusNotes =
    platform::guidFromText("2b4473ea-4bde-456b-b43c-038d1e194082");
// A type of its own, which a test for STEPTYPE_LoadFiles doesn't match.
inline constexpr GUID STEPTYPE_LoadDigitalCameraFiles =
    platform::guidFromText("1ed8c868-5330-437e-907f-46e567caf124");
inline constexpr GUID STEPTYPE_LoadFromHummingBird =
    platform::guidFromText("9b24850d-9fd7-4836-b2ad-034f34a759e9");
inline constexpr GUID STEPTYPE_SaveToHummingBird =
    platform::guidFromText("370ae8ec-7d91-439b-947a-f15fe9fb7882");
inline constexpr GUID STEPTYPE_LoadFromIManage =
    platform::guidFromText("0ebf05b6-66f5-49c8-a5ef-076392b90bb3");
inline constexpr GUID STEPTYPE_SaveToIManage = platform::guidFromText("07ea03bb-5b6a-4374-92c7-55d36111a241");
inline constexpr GUID STEPTYPE_MarkText = platform::guidFromText("4ff1a277-b023-4a8c-94d7-70e3ae86a026");
inline constexpr GUID STEPTYPE_ExtractFormData =
    platform::guidFromText("8e06805b-013a-4c57-be40-66ba276b5d34");
inline constexpr GUID STEPTYPE_UnflaggedStep = platform::guidFromText("72beb0ed-1baa-4430-86d1-eff1fd8282b8");
inline constexpr GUID STEPTYPE_LoadFromClipboard =
    platform::guidFromText("557ec6af-b07f-4409-a4da-3f8a42392b5d");

// ---- load, scan ----
inline constexpr char SP_DIGITALCAMERA[] = "sliDDigitalCamera";
// Spelling and case follow no single pattern, as sliSingleSelect and sliADVANCED show. Where a
// name serves as a key in the IHMParams of Values.cpp it is compared character by character, so
// use the constant: a misspelt literal compiles and is simply not found.
inline constexpr char SP_SINGLESELECT[] = "sliSingleSelect";
inline constexpr char SP_ADVANCED[] = "sliADVANCED";
inline constexpr char SP_SCANNERNAME[] = "sscSCNAME";

// ---- preprocess ----
inline constexpr char SP_PREPROCESSMANUAL[] = "sipMANUAL";
inline constexpr char SP_PREPROCESSTEMPLATE[] = "sipFILENAME";
inline constexpr char SP_PREPROCESSTEMPLATES[] = "sipFILELIST";
inline constexpr char SP_PREPROCESSFOLDER[] = "sipINITDIR";
// Differs from SP_PREPROCESSMANUAL in the first letter only, yet the two are separate keys: a
// value put under one isn't found under the other.
inline constexpr char AP_PREPROCESSMANUAL[] = "aipMANUAL";

// ---- zone ----
inline constexpr char AP_MANUALZONING[] = "atmMANZONE";
// The marking names further down begin with atm too, so the prefix alone doesn't tell which step a
// name belongs to.
inline constexpr char AP_ZONETEMPLATE[] = "atmZoneTemplateFile";
inline constexpr char AP_ZONETEMPLATES[] = "atmTemplateFileList";
inline constexpr char AP_ZONETEMPLATEFOLDER[] = "atmInitDir";

// ---- recognise ----
inline constexpr char SP_RECOGNISEAGAIN[] = "srcReRec";
// Carries the prefix of the proofreading name sprTrFileArray, although it stands among the
// recognition names.
inline constexpr char SP_PROOFREADNEXT[] = "sprAutoPR";
// The s and a names aren't mirror images: this is srcUDictArray, while the shown one is arcUDICT.
// Don't derive one from the other by changing the first letter.
inline constexpr char SP_USERDICTIONARIES[] = "srcUDictArray";
inline constexpr char AP_HEADERSFOOTERS[] = "arcLHDFT";
inline constexpr char AP_USERDICTIONARY[] = "arcUDICT";
inline constexpr char AP_PROFDICTIONARIES[] = "arcPDICT";
inline constexpr char AP_LANGUAGES[] = "arcLANG";
inline constexpr char AP_REJECTCHARACTER[] = "arcREJCH";

// ---- proofread ----
inline constexpr char SP_TRAININGFILES[] = "sprTrFileArray";
inline constexpr char AP_PROOFMODE[] = "aprPrMode";
// Begins with neither s nor a, so code that sorts names by their first letter has to treat it
// separately.
inline constexpr char AP_CURRENTPAGE[] = "crPage"; // of every task in which the user has the turn
inline constexpr char AP_MARKNONDICTWORDS[] = "aprMarkNDictW";
inline constexpr char AP_USEMENDQUILL[] = "aprUseMendquill";
inline constexpr char AP_TRAININGFILE[] = "aprTrFile";
inline constexpr LONG PROOFMODE_OPENDIALOG = 1;

// ---- mark, redact ----
inline constexpr char SP_REDACTDOCUMENT[] = "stmRedactDocument";
// Again only the first letter separates this from the name given to the handler.
inline constexpr char AP_REDACTDOCUMENT[] = "atmRedactDocument";
inline constexpr char AP_MATCHCASE[] = "atmMatchCase";
inline constexpr char AP_WHOLEWORD[] = "atmWholeWord";
inline constexpr char AP_HIGHLIGHTLIST[] = "atmHighlightList";
inline constexpr char AP_STRIKEOUTLIST[] = "atmStrikeoutList";
inline constexpr char AP_REDACTTEXT[] = "atmRedactText";
inline constexpr char AP_REDACTLIST[] = "atmRedactList";
inline constexpr char AP_BOOKMARKPAGE[] = "atmBookmarkPage";
// These are successive numbers and not flags: 1 | 2 gives 3, which is none of them. As
// TEXTMARK_MARK is 0, an action left at zero reads as a mark.
inline constexpr LONG TEXTMARK_MARK = 0, TEXTMARK_REDRAW = 1, TEXTMARK_RELOAD = 2; // EPN_TM_ACTION

// ---- export, save ----
inline constexpr char SP_CONVERTER[] = "sxpConvName";
inline constexpr char SP_FORMATLEVEL[] = "sxpFmtLev";
inline constexpr char SP_LAUNCH[] = "sxpHSaveLaunch";  // open the result
inline constexpr char SP_OUTPUTFILE[] = "sxpFileName"; // in a workflow file; without it the step asks
// Converter names are wide texts, whereas parameter names are narrow. PutString takes a narrow
// name and a wide text, so a converter fits as the value and the compiler rejects it as the name.
inline constexpr WCHAR CONVERTER_TEXT[] = u"converters.text.text";
inline constexpr WCHAR CONVERTER_UNICODE[] = u"converters.text.utext";
inline constexpr WCHAR CONVERTER_UTF8[] = u"converters.text.utf8";
inline constexpr WCHAR CONVERTER_CSV[] = u"converters.text.csv";
// All five converters share the beginning "converters.text.", this one and CSV included, so only
// the last part tells them apart.
inline constexpr WCHAR CONVERTER_RTF[] = u"converters.text.rtf6";

// ---- of a whole workflow, and of the objects of a run ----
inline constexpr char WFP_NAME[] = "frname";      // IWFManager::Open
inline constexpr char WFP_OPTIONS[] = "crwfhopt"; // IWFDescription::GetOptions
// A single bit, to be tested with & because other bits may be set beside it: options of 0x6
// contain it, as 0x6 & 0x4 is 0x4, and options of 0x3 don't.
inline constexpr LONG WFOPTION_SHOW = 0x4;        // in WFP_OPTIONS: a workflow file, which a bar shows
inline constexpr char WFP_FILENAME[] = "fname";   // IWFFileIn, IWFFileOut

} // namespace HM
