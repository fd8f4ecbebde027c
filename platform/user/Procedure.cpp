/*
 * Lets a window procedure carry an object. bind stores function and object in a slot and returns a
 * number from a reserved range in the shape of a procedure pointer; CallWindowProcW recognizes
 * that range, looks up the slot and calls the function with its object. ProcedureLayer builds on
 * this to put itself on top of a window's procedure and to withdraw later in any order. Binding
 * and releasing take a lock, calling takes none.
 */
#include "platform/user/Procedure.h"

#include "platform/core/Handle.h"
#include "platform/user/WindowRecord.h"

#include <atomic>
#include <cstdio>
#include <deque>
#include <mutex>

namespace platform {

namespace {

// Every message passes several tokens, so they are looked up without a lock: a number indexes its slot
// directly, and a reused slot has a new number.
struct Token {
    std::atomic<uint32_t> number{0};
    std::atomic<BoundProcedure> function{nullptr};
    std::atomic<void*> object{nullptr};
};
constexpr uint32_t chunkSize = 1024, chunkCount = 128, capacity = chunkSize * chunkCount;
// Slots are not reused at once, so that a stale token stays invalid for a long time.
constexpr size_t resting = 4096;

// Chunks are allocated on demand and never freed or moved, so a pointer to a slot stays valid
// without the lock.
struct Tokens {
    std::atomic<Token*> chunks[chunkCount] = {};
    std::mutex lock; // for those who bind and release
    uint32_t used = 0;
    std::deque<uint32_t> released;

    Token* at(uint32_t number) {
        // Numbers that differ by `capacity` share a slot: first + 5 and first + 131077 both give
        // place 5. The comparison below tells them apart.
        const uint32_t place = (number - procedureHandles.first) % capacity;
        Token* chunk = chunks[place / chunkSize].load(std::memory_order_acquire);
        return chunk && chunk[place % chunkSize].number == number ? chunk + place % chunkSize : nullptr;
    }
};
Tokens tokens;

bool isToken(WNDPROC procedure) {
    const auto number = reinterpret_cast<uintptr_t>(procedure);
    return number >= procedureHandles.first && number <= procedureHandles.last;
}
Token* findToken(WNDPROC procedure) {
    return isToken(procedure) ? tokens.at(handleNumber(procedure)) : nullptr;
}

// Here the object is itself the procedure below, left behind by a layer that was removed.
LRESULT passOn(void* next, HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return CallWindowProcW(reinterpret_cast<WNDPROC>(next), window, message, wParam, lParam);
}

} // namespace

WNDPROC bind(BoundProcedure function, void* object) {
    std::lock_guard guard(tokens.lock);
    uint32_t number;
    // Unused slots are preferred until enough released ones are resting; after that the one
    // released longest ago comes first. Once all slots have been used, released ones are taken
    // however few there are.
    if (tokens.used < capacity && tokens.released.size() < resting) {
        const uint32_t place = tokens.used++;
        if (!tokens.chunks[place / chunkSize])
            tokens.chunks[place / chunkSize] = new Token[chunkSize];
        number = procedureHandles.first + place;
        tokens.chunks[place / chunkSize][place % chunkSize].number = number;
    } else if (!tokens.released.empty()) {
        const uint32_t former = tokens.released.front();
        tokens.released.pop_front();
        // Adding `capacity` keeps the place and changes the number. Past the end of the range it
        // returns to the first number of the same place.
        number = former + capacity;
        if (number > procedureHandles.last)
            number = procedureHandles.first + (number - procedureHandles.first) % capacity;
        // The slot can be found only by its former number until this line, and only by the new one
        // after it.
        tokens.at(former)->number = number;
    } else {
        return nullptr;
    }
    Token& token = *tokens.at(number);
    // The object is stored before the function, as callers take a null function to mean that there
    // is nothing to call.
    token.object = object;
    token.function = function;
    return handleFrom<WNDPROC>(number);
}

void release(WNDPROC procedure) {
    std::lock_guard guard(tokens.lock);
    Token* token = findToken(procedure);
    // A token already released has no function; queueing it again would give its slot to two
    // owners.
    if (!token || !token->function)
        return;
    token->function = nullptr;
    tokens.released.push_back(handleNumber(procedure));
}

bool ProcedureLayer::enter(HWND window, BoundProcedure function, void* object) {
    // A layer sits on one window at a time. If entering fails, it is on none.
    leave();
    const auto record = findWindow(window);
    if (!record)
        return false;
    token = bind(function, object);
    if (!token)
        return false;
    on = window;
    former = record->procedure;
    record->procedure = token;
    return true;
}

void ProcedureLayer::leave() {
    if (!token)
        return;
    const auto record = findWindow(on);
    // Whoever came on top may still call this token as the one below, so it can't be released. It
    // is turned into a pass-through and handed to the window's record.
    if (record && record->procedure != token) {
        Token& below = *findToken(token);
        // No function is set while the object is exchanged, so a call that starts in between gives
        // 0.
        below.function = nullptr;
        below.object = reinterpret_cast<void*>(former);
        below.function = passOn;
        record->passOn.push_back(token);
    } else {
        if (record)
            record->procedure = former;
        release(token);
    }
    on = nullptr;
    token = former = nullptr;
}

LRESULT ProcedureLayer::next(UINT message, WPARAM wParam, LPARAM lParam) const {
    // After leave() `former` is null, and the result is 0.
    return CallWindowProcW(former, on, message, wParam, lParam);
}

bool ProcedureLayer::onTop() const {
    const auto record = findWindow(on);
    return record && record->procedure == token;
}

void reportException(UINT message) {
    try {
        // Rethrows the exception being handled to learn its type, so this must be called from
        // within a catch block.
        throw;
    } catch (const std::exception& exception) {
        std::fprintf(stderr, "Message %04x ended with an error: %s\n", message, exception.what());
    } catch (...) {
        std::fprintf(stderr, "Message %04x ended with an exception\n", message);
    }
}

} // namespace platform

// No exception leaves a window procedure: whoever sent the message may be another module or thread.
LRESULT CallWindowProcW(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam) try {
    using namespace platform;
    if (!isToken(procedure))
        return procedure ? procedure(window, message, wParam, lParam) : 0;
    const Token* token = tokens.at(handleNumber(procedure));
    // Loaded once, so the pointer that is tested is also the one that is called. A stale or
    // released token gives 0.
    const BoundProcedure function = token ? token->function.load() : nullptr;
    return function ? function(token->object, window, message, wParam, lParam) : 0;
} catch (...) {
    platform::reportException(message);
    return 0;
}
