/*
 * Carries speech from the caller's thread to a worker through one queue that outlives each
 * Speaker. `say` cuts a text into sentences; `speakUntilClosed` takes them one by one and
 * synthesizes each with the lock released, while `deliver` passes the samples on as the output
 * finds room. `stop` empties the queue and makes `deliver` refuse the rest of the current
 * sentence.
 */
#include "toolkit/speech/Speaker.h"

#include "platform/core/Text.h"
#include "platform/core/Unicode.h"
#include "toolkit/speech/SoundOutput.h"

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>

namespace speech {

namespace {

// A quarter of a second, 5512 samples.
constexpr size_t samplesAhead = sampleRate / 4;
// The output does not signal when it has played something, so `deliver` must look again.
constexpr std::chrono::milliseconds outputPollTime{20};

struct Queue {
    std::mutex mutex; // guards all below, and every call of the output
    std::condition_variable changed;
    std::shared_ptr<SoundOutput> output;
    std::deque<std::u16string> sentences;
    Manner manner;
    bool speaking = false;    // the thread has taken a sentence...
    bool interrupted = false; // ...and shall drop its rest
    bool paused = false;
    bool closing = false;
};
Queue& queue = *new Queue; // never destroyed: a program may exit while the thread runs

// Up to the first sentence end or line end. Speaking in such pieces lets a new rate take effect soon.
std::u16string_view firstSentence(std::u16string_view text) {
    // Looks at a character and its predecessor: "Hi. You" is cut after the blank, "3.5" is not
    // cut.
    for (size_t end = 1; end < text.size(); ++end)
        if (text[end] == u'\n' || (std::u16string_view(u".!?").find(text[end - 1]) != text.npos &&
                                   platform::isWhiteSpace(text[end])))
            return text.substr(0, end + 1);
    return text;
}

// Waits until the output has room. False when the sentence is no longer wanted.
bool deliver(std::span<const int16_t> samples) {
    std::unique_lock lock(queue.mutex);
    while (!queue.interrupted && queue.output && (queue.paused || queue.output->waiting() > samplesAhead))
        queue.changed.wait_for(lock, outputPollTime);
    if (queue.interrupted || !queue.output)
        return false;
    queue.output->play(samples);
    return true;
}

void speakUntilClosed(Synthesizer& synthesizer) {
    std::unique_lock lock(queue.mutex);
    for (;;) {
        // Closing is tested first, so sentences still queued are dropped.
        queue.changed.wait(lock, [] { return queue.closing || !queue.sentences.empty(); });
        if (queue.closing)
            return;
        const std::u16string sentence = std::move(queue.sentences.front());
        const Manner manner = queue.manner;
        queue.sentences.pop_front();
        // Set under the same lock as the removal, or `waitUntilSpoken` could see an empty queue
        // and no speech in between.
        queue.speaking = true;
        // A stop concerns only the sentence spoken at the time.
        queue.interrupted = false;
        lock.unlock();
        // `deliver` locks the mutex itself, so it must be free here.
        synthesizer.synthesize(platform::toUtf8(sentence), manner, deliver);
        lock.lock();
        queue.speaking = false;
        queue.changed.notify_all();
    }
}

} // namespace

void setSoundOutput(std::shared_ptr<SoundOutput> output) {
    const std::lock_guard lock(queue.mutex);
    queue.output = std::move(output);
}

void waitUntilSpoken() {
    std::unique_lock lock(queue.mutex);
    queue.changed.wait(lock, [] { return queue.paused || (queue.sentences.empty() && !queue.speaking); });
}

Speaker::Speaker(Synthesizer& synthesizer) : synthesizer(synthesizer) {
    const std::lock_guard lock(queue.mutex);
    // The previous Speaker left this set, and a new thread would end at once.
    queue.closing = false;
}

Speaker::~Speaker() {
    // Frees a `deliver` that waits for room or for the end of a pause; otherwise the join could
    // hang.
    stop();
    {
        const std::lock_guard lock(queue.mutex);
        queue.closing = true;
        queue.changed.notify_all();
    }
    if (thread.joinable())
        thread.join();
}

void Speaker::setManner(const Manner& manner) {
    const std::lock_guard lock(queue.mutex);
    queue.manner = manner;
}

void Speaker::say(std::u16string_view text) {
    const std::lock_guard lock(queue.mutex);
    if (!queue.output || !synthesizer.start())
        return;
    queue.output->announce(text);
    // Each piece has at least one character, so the loop ends.
    for (; !text.empty(); text.remove_prefix(queue.sentences.back().size()))
        queue.sentences.emplace_back(firstSentence(text));
    if (!thread.joinable())
        thread = std::thread(speakUntilClosed, std::ref(synthesizer));
    queue.changed.notify_all();
}

void Speaker::pause(bool paused) {
    const std::lock_guard lock(queue.mutex);
    queue.paused = paused;
    if (queue.output)
        queue.output->pause(paused);
    queue.changed.notify_all();
}

bool Speaker::isPaused() const {
    const std::lock_guard lock(queue.mutex);
    return queue.paused;
}

void Speaker::stop() {
    {
        const std::lock_guard lock(queue.mutex);
        queue.sentences.clear();
        queue.interrupted = true;
        if (queue.output)
            queue.output->discard();
    }
    // After the block, because `pause` takes the same mutex. It also wakes those who wait.
    pause(false);
}

} // namespace speech
