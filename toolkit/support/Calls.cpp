/*
 * Keeps a journal of named calls, failures to inject and actions to run, all behind one lock.
 * `callsAreWatched` stands outside the lock, so that an operation can skip `noteCall` cheaply
 * while nothing is set up. `noteCall` first writes the journal, then runs the action, and last
 * looks for a failure.
 */
#include "toolkit/support/Calls.h"

#include "platform/core/Lasting.h"

#include <map>
#include <mutex>
#include <utility>

namespace toolkit {

std::atomic<bool> callsAreWatched = false;

namespace {

struct Failure {
    HRESULT result;
    int times;
};
struct Watch {
    std::mutex lock;
    bool writes = false;
    std::vector<std::string> journal;
    std::map<std::string, Failure> failures;
    std::map<std::string, std::function<void()>> actions;
    bool isUsed() const { return writes || !failures.empty() || !actions.empty(); }
};
Watch& watch() {
    static Watch& instance = platform::lasting<Watch>();
    return instance;
}

} // namespace

std::vector<std::string> takeJournal() {
    std::lock_guard guard(watch().lock);
    watch().writes = callsAreWatched = true;
    return std::exchange(watch().journal, {});
}

void failCall(const std::string& name, HRESULT result, int times) {
    std::lock_guard guard(watch().lock);
    if (FAILED(result) && times > 0)
        watch().failures[name] = {result, times};
    else
        watch().failures.erase(name);
    // Ending a failure must not switch off a journal or actions still in use, so the flag is
    // worked out anew.
    callsAreWatched = watch().isUsed();
}

void duringCall(const std::string& name, std::function<void()> action) {
    std::lock_guard guard(watch().lock);
    watch().actions[name] = std::move(action);
    callsAreWatched = true;
}

void forgetCalls() {
    std::lock_guard guard(watch().lock);
    callsAreWatched = watch().writes = false;
    watch().journal.clear();
    watch().failures.clear();
    watch().actions.clear();
}

HRESULT noteCall(const char* name) {
    std::unique_lock guard(watch().lock);
    if (watch().writes)
        watch().journal.push_back(name);
    // The action is taken out before it runs, so a nested call of the same name does not start it
    // again.
    if (const auto action = watch().actions.extract(name)) {
        guard.unlock(); // it may call the same operation again
        action.mapped()();
        guard.lock();
    }
    // Looked up only after the action, which may itself set or end failures.
    const auto found = watch().failures.find(name);
    if (found == watch().failures.end())
        return S_OK;
    const HRESULT result = found->second.result;
    // With `times` 2, two calls fail and the third finds no entry.
    if (--found->second.times == 0)
        watch().failures.erase(found);
    return result;
}

} // namespace toolkit
