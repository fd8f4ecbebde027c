// The entry points that libFuzzer calls.
//
//     fuzz                                            lists the targets
//     fuzz --target=NAME [libFuzzer's options] FOLDER searches, from the seeds and what the folder holds
//     fuzz --target=NAME FILE                         reads that input once
#include "tests/fuzz/Targets.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>

namespace {

const fuzz::Target* target = nullptr;

fuzz::Bench& bench() {
    static fuzz::Bench only;
    return only;
}

} // namespace

extern "C" int LLVMFuzzerInitialize(int* count, char*** texts) {
    const std::vector<std::string> arguments(*texts, *texts + *count);
    for (const fuzz::Target& each : fuzz::targets())
        if (std::ranges::count(arguments, std::string("--target=") + each.name))
            target = &each;
    if (!target) {
        for (const fuzz::Target& each : fuzz::targets())
            std::cout << each.name << '\n';
        std::exit(arguments.size() == 1 ? EXIT_SUCCESS : EXIT_FAILURE);
    }
    const std::vector<fuzz::Input> seeds = target->seeds(bench());
    const std::string& folder = arguments.back();
    bench().isSearching = std::filesystem::is_directory(folder);
    if (bench().isSearching)
        for (size_t i = 0; i < seeds.size(); ++i)
            std::ofstream(folder + "/seed-" + std::to_string(i), std::ios::binary) << seeds[i];
    return 0;
}

extern "C" int LLVMFuzzerTestOneInput(const char* data, size_t size) {
    target->read(bench(), {data, size});
    return 0;
}
