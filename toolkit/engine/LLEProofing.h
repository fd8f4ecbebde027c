// Proofreading the open page, and the learned shapes that correct it. Bodies: proofing/.
#pragma once

#include "platform/com/Unknown.h"
#include "toolkit/engine/LLERecords.h"
#include "toolkit/engine/tree/Words.h"
#include "toolkit/kernel/Languages.h"
#include "toolkit/learn/Trust.h"

#include <memory>
#include <vector>

class LLEDocument;

namespace engine {
class Proofreader;
}

// Keys are words without punctuation; soft hyphens in them don't count. Find returns the index, or -1.
class LLESortedStringArray {
public:
    int Find(LPCWSTR text) const;
    int Add(LPCWSTR text);
    void Remove(LPCWSTR text);
    void RemoveAll() { texts.clear(); }
    int GetSize() const { return int(texts.size()); }

private:
    std::vector<LLEString> texts;
};

class LLESortedStringPairArray {
public:
    int Find(LPCWSTR text, LLEString& replacement) const;
    int Add(LPCWSTR text, LPCWSTR replacement);
    void Remove(LPCWSTR text);
    void RemoveAll();
    int GetSize() const { return keys.GetSize(); }

private:
    LLESortedStringArray keys;
    std::vector<LLEString> replacements;
};

// A word with any LLE_SUSPECT_ kind and no ignored letter is suspect. A range means the word at its start.
class LLEProofing {
public:
    explicit LLEProofing(LLEDocument* document);
    virtual ~LLEProofing();

    BOOL IsUpdateProofingRequired();
    BOOL UpdateProofing(BOOL full);              // renews changed paragraphs, or all; TRUE when marks changed
    BOOL MarkNonDictionaryWords(LLERange range); // {0, 0}: the page; TRUE when marks changed
    BOOL RecheckPage();                          // as if no word had ever been ignored, here or on all pages

    BOOL FindFirstSuspectWord(int reserved, LLEString& word, LLERange& range);
    BOOL FindNextSuspectWord(int reserved, LLEString& word, LLERange& range);
    BOOL GetSuspectWordInfo(LLERange range, int reserved, LLERange& word, LLELetterArray& letters,
                            DWORD& kinds);
    int GetSuspectWordCount();
    // Of these kinds, on a page that isn't open, with the marks that opening it would give.
    BOOL HasSuspectWord(_LS_OBJID page, DWORD kinds) const;
    // Each can take the place of the whole word: it has the word's punctuation.
    BOOL GetSuggestions(LLERange range, CArray<LLEString>& suggestions);

    // Which of the letters a learned shape may replace. They may be other ones than the page has.
    std::vector<learn::Trust> GetTrust(const LLELetterArray& letters) const;

    LLERange GetFoundWord() const; // by the last search on this page, where it is now; else {-1, -1}
    // What was typed last in place of something else; {-1, -1} once the caret has moved.
    LLERange GetCorrection() const;
    BOOL IgnoreSuspectWord(LLERange range, BOOL all);
    BOOL IgnoreAllSuspectWords();
    BOOL ChangeSuspectWord(LLERange range, LPCWSTR text, BOOL train, BOOL all);
    LLESortedStringArray& GetIgnoreAllList();
    LLESortedStringPairArray& GetChangeAllList();

    int GetSuspectCharThreshold() const;
    BOOL SetSuspectCharThreshold(int threshold);
    LLEString GetUserDictionary() const;
    BOOL SetUserDictionary(LPCWSTR path);      // reads it anew; FALSE for a damaged one
    LLEString GetVerticalDictionaries() const; // "A;B;"
    BOOL SetVerticalDictionaries(LPCWSTR names);
    std::vector<tagLANGUAGES> GetDefaultLanguages() const;
    BOOL SetDefaultLanguages(const tagLANGUAGES* languages, int count);

    // They return how many letters were removed or replaced.
    static int StripPunctuations(LLEString& text);
    static int ReplaceRejectedChar(LLEString& text, WCHAR replacement);
    static int RemoveSoftHyphen(LLEString& text);
    static int RemoveSoftHyphen(LLELetterArray& letters);

    engine::Proofreader& proofreader() const { return *state; } // for the engine's own classes

private:
    const std::unique_ptr<engine::Proofreader> state;
};

// A face of the one set of learned shapes that the process has. Paths are UTF-8.
class LLETrainingDataHandler {
public:
    using Listener = void (*)(LPARAM context);
    using FriendlyNameCallback = CString (*)(LPARAM context);

    explicit LLETrainingDataHandler(LLEDocument* document);
    virtual ~LLETrainingDataHandler();

    BOOL Load(const char* path); // empty: no data
    BOOL Save(const char* path);
    void Clear();
    BOOL IsModified() const;
    BOOL IsDataAvailable() const;
    BOOL IsEmbedded() const; // its path lies inside a compound file
    LPCWSTR GetName();
    void SetOrigin(LPCWSTR name, BOOL modified); // takes back a Save whose file has not been kept
    LPCWSTR GetFriendlyName(); // the callback's name for the data, if it has one; else GetName
    void SetFriendlyNameCallBack(FriendlyNameCallback callback, LPARAM context);
    GUID GetGuid() const;
    void SetGuid(const GUID& guid);
    // Listeners are called during a successful Load, through whichever handler.
    void NotifyAdd(int reserved, Listener listener, LPARAM context);
    void NotifyRemove(int reserved, Listener listener);

private:
    FriendlyNameCallback nameCallback = nullptr;
    LPARAM nameContext = 0;
    CString friendlyName;
};

enum { LLE_DEBUG_RECORDING = 0x1 };
enum { LLE_RECORD_AUTOMATIC, LLE_RECORD_IGNOREALL, LLE_RECORD_CHANGEALL };

// While it is recording, the changes that proofreading makes by itself are written down here. Each
// operation replaces the records of the one before.
struct LLEDebugSettings {
    struct Record {
        int kind;
        LLEString source, target;
        LLEObject begin, end;
    };

    static LLEDebugSettings& GetDebugSettings();

    DWORD flags = 0;
    std::vector<Record> records;
};
