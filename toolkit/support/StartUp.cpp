#include "toolkit/support/StartUp.h"

#include "toolkit/support/Calls.h"

#include <algorithm>
#include <list>
#include <map>
#include <mutex>
#include <vector>

namespace {

using LocationSet = std::map<ELocation, std::u16string>;

std::mutex lock;
std::list<LocationSet> locationSets; // a set's address is its identifier
std::vector<ImageBlockCallBack> callbacks;
int imageBlockStarts = 0, formatterStarts = 0;

int count(int& starts, int change) {
    const std::lock_guard guard(lock);
    starts = std::max(0, starts + change);
    return 0;
}

} // namespace

void* CreateDefaultLocationId() {
    const std::lock_guard guard(lock);
    return &locationSets.emplace_front();
}

bool SetDefaultLocationW(LPCWSTR path, ELocation kind, void* set, bool) {
    if (!path)
        return false;
    const std::lock_guard guard(lock);
    const auto found = std::ranges::find_if(locationSets, [&](const auto& known) { return &known == set; });
    if (found == locationSets.end())
        return false;
    (*found)[kind] = path;
    return true;
}

void FreeDefaultLocationId(void* set) {
    const std::lock_guard guard(lock);
    locationSets.remove_if([&](const auto& known) { return &known == set; });
}

int L_InitVesko(void*) { return count(imageBlockStarts, 1); }
int L_QuitVesko() { return count(imageBlockStarts, -1); }
int InitFormatter() {
    TOOLKIT_CALL("InitFormatter");
    return count(formatterStarts, 1);
}
int QuitFormatter() { return count(formatterStarts, -1); }

int L_AddImageBlockCallBack(ImageBlockCallBack callback, int) {
    if (!callback)
        return E_POINTER;
    const std::lock_guard guard(lock);
    callbacks.insert(callbacks.begin(), callback);
    return 0;
}

int L_RemoveImageBlockCallBack(ImageBlockCallBack callback) {
    const std::lock_guard guard(lock);
    if (const auto found = std::ranges::find(callbacks, callback); found != callbacks.end())
        callbacks.erase(found);
    return 0;
}

bool L_RequestImageBlock(ImageBlockRequest request, int pageNumber, HPAGE* image) {
    std::unique_lock guard(lock);
    if (callbacks.empty())
        return false;
    const ImageBlockCallBack callback = callbacks.front();
    guard.unlock();
    return callback(request, 0, pageNumber, image, nullptr) != 0;
}

toolkit::StartedLibraries toolkit::startedLibraries() {
    const std::lock_guard guard(lock);
    return {int(locationSets.size()), imageBlockStarts, formatterStarts};
}

std::u16string toolkit::defaultLocation(ELocation kind) {
    const std::lock_guard guard(lock);
    for (const LocationSet& set : locationSets)
        if (const auto found = set.find(kind); found != set.end())
            return found->second;
    return {};
}
