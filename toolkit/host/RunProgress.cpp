/*
 * Carries progress over to a workflow that was edited, and tells where a run goes on and whether
 * it has input at all. Steps are matched by type and settings rather than by place, so one that
 * only moved finds its progress again.
 */
#include "toolkit/host/WorkflowPlan.h"

#include <algorithm>

using namespace HM;

namespace {

bool isSame(const Step& one, const Step& other) {
    return one.type == other.type && std::ranges::all_of(one.type->settings, [&](const SettingType& setting) {
               return one.valueOf(setting) == other.valueOf(setting);
           });
}

bool bringsPages(const Step& step) { return step.type->stage == Stage::Input; }

} // namespace

size_t RunProgress::firstStep() const {
    // With all steps done this is steps.size(), which is no valid index.
    return size_t(std::ranges::find(steps, false, &StepProgress::isDone) - steps.begin());
}

void RunProgress::follow(const std::vector<Step>& former, const std::vector<Step>& changed) {
    if (std::ranges::equal(former, changed, isSame))
        return;
    std::vector<std::pair<const Step*, StepProgress>> known;
    for (size_t i = 0; i < std::min(former.size(), steps.size()); ++i)
        known.emplace_back(&former[i], std::move(steps[i]));
    steps.assign(changed.size(), {});
    for (size_t i = 0; i < changed.size(); ++i) {
        // An input step takes over from the first former one still in the list, whatever its
        // settings.
        const auto found = std::ranges::find_if(known, [&](const auto& entry) {
            return bringsPages(changed[i]) ? bringsPages(*entry.first) : isSame(*entry.first, changed[i]);
        });
        if (found == known.end())
            continue;
        steps[i] = std::move(found->second);
        // Only an input step can stay done; another one runs again, with its `finished` pages
        // kept.
        steps[i].isDone &= bringsPages(changed[i]);
        // Of two equal steps each thus gets its own progress, and what remains belongs to lost
        // steps.
        known.erase(found);
    }
    // A step that hides other texts now still has to look at the pictures that were redacted before.
    for (auto& [lost, progress] : known)
        if (const auto next = std::ranges::find(changed, lost->type, &Step::type); next != changed.end())
            steps[size_t(next - changed.begin())].unchecked.merge(progress.unchecked);
}

bool WorkflowPlan::hasInput() const {
    const auto hasFiles = [](const StepProgress& step) { return !step.files.empty(); };
    return !files.empty() || data || !document.empty() || std::ranges::any_of(progress.steps, hasFiles);
}
