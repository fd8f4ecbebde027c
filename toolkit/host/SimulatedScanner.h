// A flatbed with a feeder that holds pictures as its paper. The first sheet also lies on the glass, and the
// feeder starts each batch with it.
#pragma once

#include "platform/core/Translation.h"
#include "toolkit/host/ScanBatch.h"
#include "toolkit/host/ScanSettings.h"
#include "toolkit/store/Picture.h"

inline constexpr const WCHAR* simulatedModel = platform::translatable(u"Simulated flatbed with feeder");
using PaperStack = std::vector<std::shared_ptr<store::Picture>>;

ScanAbilities simulatedAbilities();
std::shared_ptr<ScanBatch> scanPaper(const PaperStack& paper, const ScanSettings& settings);
