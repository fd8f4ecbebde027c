/*
 * Manages the one training set that currentSet() returns, so handlers share it whatever document
 * they were made with. The listeners are in one list too: a successful Load through one handler
 * also calls those that were registered through others. Only the callback for the friendly name
 * belongs to the single handler.
 */
#include "toolkit/engine/LLEProofing.h"
#include "toolkit/learn/TrainingSet.h"
#include "toolkit/support/CompoundFile.h"

#include <algorithm>

using learn::currentSet;
using learn::TrainingSet;

namespace {

struct Subscription {
    const LLETrainingDataHandler* handler;
    LLETrainingDataHandler::Listener listener;
    LPARAM context;
    bool operator==(const Subscription&) const = default;
};
std::vector<Subscription> subscriptions;

} // namespace

LLETrainingDataHandler::LLETrainingDataHandler(LLEDocument* document) {}

// Entries are told apart by the handler's address, so a later handler at the same address would
// otherwise own these.
LLETrainingDataHandler::~LLETrainingDataHandler() {
    std::erase_if(subscriptions, [&](const Subscription& entry) { return entry.handler == this; });
}

// A null or empty path starts an empty set and still notifies. If loading fails, the current set
// stays and no listener is called.
BOOL LLETrainingDataHandler::Load(const char* path) {
    auto loaded = path && *path ? TrainingSet::load(platform::fromUtf8(path)) : TrainingSet();
    if (!loaded)
        return FALSE;
    currentSet() = std::move(*loaded);
    // Goes through a copy, since a listener may add or remove entries and so invalidate iterators
    // into the list.
    for (const Subscription& entry : std::vector(subscriptions))
        if (std::ranges::count(subscriptions, entry)) // an earlier listener may have removed it
            entry.listener(entry.context);
    return TRUE;
}

BOOL LLETrainingDataHandler::Save(const char* path) {
    return path && *path && currentSet().save(platform::fromUtf8(path));
}

void LLETrainingDataHandler::Clear() { currentSet().clear(); }
BOOL LLETrainingDataHandler::IsModified() const { return currentSet().isModified(); }
BOOL LLETrainingDataHandler::IsDataAvailable() const { return !currentSet().shapes().empty(); }
// A name with a stream part points into a compound file.
BOOL LLETrainingDataHandler::IsEmbedded() const {
    return !toolkit::StreamPath(currentSet().name).stream.empty();
}
LPCWSTR LLETrainingDataHandler::GetName() { return currentSet().name.c_str(); }

void LLETrainingDataHandler::SetOrigin(LPCWSTR name, BOOL modified) {
    currentSet().name = name;
    currentSet().setModified(modified);
}

LPCWSTR LLETrainingDataHandler::GetFriendlyName() {
    // Kept in a member so that the returned pointer stays valid after the call; the next call
    // replaces it.
    friendlyName = nameCallback ? nameCallback(nameContext) : CString();
    return friendlyName.IsEmpty() ? GetName() : friendlyName.GetString();
}

void LLETrainingDataHandler::SetFriendlyNameCallBack(FriendlyNameCallback callback, LPARAM context) {
    nameCallback = callback;
    nameContext = context;
}

GUID LLETrainingDataHandler::GetGuid() const { return currentSet().guid; }

void LLETrainingDataHandler::SetGuid(const GUID& guid) { currentSet().guid = guid; }

void LLETrainingDataHandler::NotifyAdd(int reserved, Listener listener, LPARAM context) {
    // Registering the same listener twice means two calls for one Load.
    if (listener)
        subscriptions.push_back({this, listener, context});
}

void LLETrainingDataHandler::NotifyRemove(int reserved, Listener listener) {
    // The context is not compared, so one call removes the listener with whatever contexts this
    // handler gave it.
    std::erase_if(subscriptions, [&](const Subscription& entry) {
        return entry.handler == this && entry.listener == listener;
    });
}
