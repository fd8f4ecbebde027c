/*
 * One table gives each kind of resource its folder below the settings folder, its file extension
 * and, for some, the kernel setting that names the folder. OpenResourceFolders goes through the
 * whole table, while the two queries look up a single kind with findKind. An unknown kind or a
 * missing settings folder gives an empty result, not an error.
 */
#include "sample/ResourceFolders.h"

#include "platform/core/Files.h"
#include "platform/core/Text.h"
#include "sample/Settings.h"
#include "toolkit/framework/Assistant.h"
#include "toolkit/framework/workflow/Templates.h"
#include "toolkit/kernel/Settings.h"

#include <algorithm>
#include <filesystem>

namespace {

// Two kinds share the folder "templates", so only the extension tells their files apart. A kind
// without a setting is passed over by OpenResourceFolders.
constexpr struct Kind {
    RESOURCE_TYPE type;
    LPCWSTR folder, extension;
    const char* setting = nullptr;
} kinds[] = {
    {RES_TYPE_WORKFLOW, u"workflows", HM::WORKFLOW_EXTENSION, "DorvPlus.App.Folder.Workflows"},
    {RES_TYPE_ZONETEMPLATE, u"templates", HM::ZONETEMPLATE_EXTENSION, "DorvPlus.App.Folder.ZoneTemplate"},
    {RES_TYPE_PREPROCESSTEMPLATE, u"templates", HM::ENHANCEMENT_EXTENSION,
     "DorvPlus.App.Folder.PreprocTemplate"},
    {RES_TYPE_USERDICTIONARY, u"", u".ud"},
};

const Kind* findKind(RESOURCE_TYPE type) {
    const auto found = std::ranges::find(kinds, type, &Kind::type);
    return found == std::end(kinds) || SettingsFolder().empty() ? nullptr : found;
}

} // namespace

void OpenResourceFolders() {
    for (const Kind& kind : kinds) {
        const std::u16string folder = ResourceFolder(kind.type);
        KSETTING setting = nullptr;
        if (folder.empty() || !kind.setting || KernelFindSetting(0, kind.setting, &setting, 0) < 0)
            continue;
        // The result is ignored because the folder usually exists already, "templates" at the
        // latest when its second kind is reached.
        CreateDirectoryW(folder.c_str(), nullptr);
        KernelWriteText(0, setting, folder.c_str());
    }
}

std::u16string ResourceFolder(RESOURCE_TYPE type) {
    const Kind* const kind = findKind(type);
    return kind ? platform::joinPath(SettingsFolder(), kind->folder) : u"";
}

std::vector<std::u16string> ResourceFiles(RESOURCE_TYPE type) {
    std::vector<std::u16string> paths;
    const Kind* const kind = findKind(type);
    if (!kind)
        return paths;
    // With an error code the iterator of a folder that can't be read is simply at its end, where
    // the other constructor would throw. The list then stays empty.
    std::error_code missing;
    for (const auto& entry :
         std::filesystem::directory_iterator(platform::nativePath(ResourceFolder(type)), missing))
        if (const std::u16string path = platform::fromNativePath(entry.path().string());
            path.ends_with(kind->extension))
            paths.push_back(path);
    // A directory is listed in no particular order.
    std::ranges::sort(paths);
    return paths;
}
