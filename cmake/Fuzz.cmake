# The program "fuzz", which runs libFuzzer over the readers of outside data (tests/fuzz).
#
# Only the readers are optimised and report their coverage. Every other source is compiled exactly as for the tests,
# so the compiler cache has it already.
file(GLOB readers CONFIGURE_DEPENDS
    platform/atl/Persist.cpp platform/com/Values.cpp platform/core/Registry.cpp platform/core/ResourceFile.cpp
    platform/core/Templates.cpp platform/gdi/BmpFile.cpp platform/mfc/File.cpp
    toolkit/engine/formats/*.cpp toolkit/framework/workflow/Templates.cpp
    toolkit/framework/workflow/WorkflowFile.cpp toolkit/kernel/Dictionaries.cpp
    toolkit/learn/TrainingSet.cpp toolkit/store/LLEShape.cpp toolkit/store/PackedPixels.cpp
    toolkit/store/Picture*.cpp toolkit/store/TableGrid.cpp toolkit/support/CompoundFile.cpp
    frame/control/PropertyTable.cpp frame/customise/Record*.cpp editor/proofing/training/Etalon.cpp
    editor/control/TecPersist.cpp editor/control/TecProperties.cpp controls/imageviewer/IvcProperties.cpp
    controls/thumbnails/TvcProperties.cpp controls/docmanager/pagelist/DetailColumns.cpp
    controls/docmanager/pagelist/DmcProperties.cpp controls/scanner/Spc.cpp controls/workflow/bar/Wbc.cpp
    controls/workflow/control/WfcFilter.cpp controls/workflow/viewer/WfvcAutomation.cpp)
# The precompiled headers were made without optimisation, which is the only difference that the check would find.
set_source_files_properties(${readers} PROPERTIES COMPILE_OPTIONS
    "-O1;-fsanitize=fuzzer-no-link;-Xclang;-fno-validate-pch")

add_executable(fuzz tests/fuzz/Fuzzer.cpp tests/fuzz/Targets.cpp)
target_link_libraries(fuzz PRIVATE ground GTest::gtest SanitizerOptions)
target_link_options(fuzz PRIVATE -fsanitize=fuzzer)
use_precompiled_header(fuzz PrecompiledLibraryTests)
links_library(fuzz)
