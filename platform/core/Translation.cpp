/*
 * Looks a text up in the string resources of the current language module, under an id hashed from
 * its context and English wording, and returns the English pointer itself wherever a step finds
 * nothing. A translation that is found is copied into a set that outlives the module, so callers
 * neither own nor free it.
 */
#include "platform/core/Translation.h"

#include "platform/core/Lasting.h"
#include "platform/core/Modules.h"
#include "platform/core/ResourceFile.h"

#include <cstring>
#include <mutex>
#include <set>
#include <string>

namespace platform {
namespace {

// A language module is freed when the language changes; the texts that were handed out must stay.
const char16_t* keep(std::u16string text) {
    static std::mutex mutex;
    static auto& kept = lasting<std::set<std::u16string>>();
    const std::lock_guard lock(mutex);
    // Elements of a std::set never move, so the pointer stays good as texts are added, and a
    // repeated text yields the stored one.
    return kept.insert(std::move(text)).first->c_str();
}

} // namespace

const char16_t* tr(const char16_t* english, const char16_t* context) {
    const HMODULE language = resourceHandles().templates;
    const auto module = language ? findModule(language) : nullptr;
    if (!module || !module->resources)
        return english;
    const auto bytes = module->resources->find(ResourceType::String, translationId(english, context));
    if (bytes.empty())
        return english;
    std::u16string text(bytes.size() / sizeof(char16_t), 0);
    std::memcpy(text.data(), bytes.data(), bytes.size());
    return keep(std::move(text));
}

} // namespace platform
