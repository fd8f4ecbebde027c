// rc: compiles resource scripts into one resource file, or compares such files.
//
//   rc [-I folder] [-d rule] [-t catalogue] [-x template] -o file script…
//       -t translates the texts by a .po file, -x lists them in a .pot file. A .pot file among the scripts
//       adds its texts (see core/Translation.h). Errors are written as "file:line: error: text".
//   rc --compare file file…
//       lists what one file has and another lacks
#include "platform/core/ResourceFile.h"
#include "platform/rc/Script.h"

#include <cstdio>
#include <fstream>
#include <iostream>

namespace {

using platform::ResourceFile;
using platform::ResourceType;

int usage() {
    std::cerr << "usage: rc [-I folder] [-d rule] [-t catalogue] [-x template] -o file script...\n"
                 "       rc --compare file file...\n";
    return 2;
}

bool write(const std::string& path, const char* bytes, size_t size) {
    std::ofstream file(path, std::ios::binary);
    file.write(bytes, std::streamsize(size));
    file.close();
    if (!file) {
        std::cerr << path << ": error: cannot be written\n";
        std::remove(path.c_str()); // half a file would look like a result
    }
    return bool(file);
}

// In the language of make: the file depends on everything that was read.
std::string dependencies(const std::string& target, const rc::Files& files) {
    const auto escaped = [](const std::string& path) {
        std::string result;
        for (const char c : path) {
            if (c == ' ' || c == '#')
                result += '\\';
            if (c == '$')
                result += '$';
            result += c;
        }
        return result;
    };
    std::string rule = escaped(target) + ":";
    for (const std::string& file : files.read)
        rule += " \\\n  " + escaped(file);
    return rule + "\n";
}

const char* nameOf(ResourceType type) {
    switch (type) {
    case ResourceType::Cursor:
        return "CURSOR";
    case ResourceType::Bitmap:
        return "BITMAP";
    case ResourceType::Icon:
        return "ICON";
    case ResourceType::Menu:
        return "MENU";
    case ResourceType::Dialog:
        return "DIALOG";
    case ResourceType::String:
        return "STRING";
    case ResourceType::Accelerator:
        return "ACCELERATORS";
    case ResourceType::ToolBar:
        return "TOOLBAR";
    case ResourceType::Registry:
        return "REGISTRY";
    default:
        return "RCDATA";
    }
}

int compare(const std::vector<std::string>& paths) {
    if (paths.size() < 2)
        return usage();
    std::vector<std::shared_ptr<const ResourceFile>> files;
    for (const std::string& path : paths) {
        std::string fault;
        files.push_back(ResourceFile::load(path, &fault));
        if (!files.back()) {
            std::cerr << fault << "\n";
            return 2;
        }
    }
    // A resource that any file has must be in all. Each gap is reported once, with the first file that has
    // the resource.
    std::map<std::pair<ResourceType, uint32_t>, size_t> all;
    for (size_t i = 0; i < files.size(); ++i)
        for (const auto& entry : files[i]->entries())
            all.emplace(std::pair(entry.type, entry.id), i);
    bool complete = true;
    for (size_t i = 0; i < files.size(); ++i) {
        for (const auto& [key, owner] : all) {
            if (files[i]->find(key.first, key.second).data())
                continue;
            std::cout << paths[i] << ": " << nameOf(key.first) << " " << key.second << " is missing, "
                      << paths[owner] << " has it\n";
            complete = false;
        }
    }
    return complete ? 0 : 1;
}

struct Job {
    rc::Files files;
    std::string target, rule, catalogue, messages;
    std::vector<std::string> scripts;
};

// Prints the fault that the step ends with.
bool succeeds(const auto& step) {
    try {
        step();
        return true;
    } catch (const rc::Fault& fault) {
        std::cerr << fault.what() << "\n";
        return false;
    }
}

bool writeIfNamed(const std::string& path, const std::string& text) {
    return path.empty() || write(path, text.data(), text.size());
}

bool compile(Job& job) {
    rc::Catalogue catalogue;
    rc::Output output;
    bool sound = job.catalogue.empty() || succeeds([&] { catalogue.read(job.files, job.catalogue); });
    for (const std::string& script : job.scripts)
        sound &= succeeds([&] { rc::compile(job.files, script, catalogue, output); });
    const std::vector<std::byte> file = output.file();
    return sound && writeIfNamed(job.rule, dependencies(job.target, job.files)) &&
           writeIfNamed(job.messages, catalogue.templateText()) &&
           write(job.target, reinterpret_cast<const char*>(file.data()), file.size());
}

} // namespace

int main(int count, char** values) {
    const std::vector<std::string> arguments(values + 1, values + count);
    if (!arguments.empty() && arguments[0] == "--compare")
        return compare({arguments.begin() + 1, arguments.end()});

    Job job;
    const std::map<std::string, std::string*> options = {
        {"-o", &job.target}, {"-d", &job.rule}, {"-t", &job.catalogue}, {"-x", &job.messages}};
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string& argument = arguments[i];
        const bool hasValue = i + 1 < arguments.size();
        if (!argument.starts_with("-"))
            job.scripts.push_back(argument);
        else if (argument == "-I" && hasValue)
            job.files.folders.push_back(arguments[++i]);
        else if (options.contains(argument) && hasValue)
            *options.at(argument) = arguments[++i];
        else
            return usage();
    }
    if (job.target.empty() || job.scripts.empty())
        return usage();
    return compile(job) ? 0 : 1;
}
