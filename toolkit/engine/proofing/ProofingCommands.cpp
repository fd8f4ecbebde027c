#include "toolkit/engine/proofing/ProofingCommands.h"

#include "toolkit/engine/LLEDocument.h"
#include "toolkit/engine/proofing/Proofreader.h"

namespace engine {

namespace {

Proofreader& proofreaderOf(Session& session) { return session.owner.GetProofingHandler()->proofreader(); }

} // namespace

bool addWord(Session& session, const char16_t* word, LLEAddWordCallback callback, void* context) {
    // Outside the edit: the callback may ask the host for a dictionary, and hands that to the engine.
    const std::u16string added = word;
    if (!callback(TRUE, added.c_str(), context))
        return false;
    return session.edit(LLC_ADDWORD, [&](Change& change) {
        change.actions.push_back([=](bool redo) { callback(redo, added.c_str(), context); });
    });
}

bool wordAdded(Session& session, const char16_t* word) {
    return proofreaderOf(session).unmarkAddedWord(word);
}

bool correctWord(Session& session, const char16_t* text) {
    return proofreaderOf(session).correctAtCaret(text);
}

bool correctPage(Session& session) { return proofreaderOf(session).rereadDoubtfulWords(); }

} // namespace engine
