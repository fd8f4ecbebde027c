/*
 * Counts the text of pages and keeps a document's totals equal to the sum of what its pages last
 * counted. Each page stores the numbers it contributed, so that exactly these can be taken out
 * again before a new count overwrites them. The statistics objects read these stored numbers and
 * trigger recounts.
 */
#include "toolkit/framework/Statistics.h"

#include "toolkit/engine/LLEPages.h"
#include "toolkit/framework/EventNames.h"

#include <algorithm>

namespace HM {
namespace {

// The text engine writes straight into the page's array, and callers get STAT_SIZE numbers from
// it, so the three sizes have to agree.
static_assert(int(LLE_COUNT_SIZE) == store::statisticsSize && STAT_SIZE == store::statisticsSize);

void count(store::Page& page) {
    page.statistics = {};
    if (page.text) {
        LLECountText(*page.text, page.statistics.data());
        page.statistics[STAT_RECOGNITIONTIME] = page.recognitionTime;
    }
    page.statistics[STAT_ACQUISITIONTIME] = page.acquisitionTime;
    // Remembers which text was counted, without keeping it alive; GetData compares it with the
    // page's present text to notice a replacement.
    page.countedText = page.text;
}

void changeTotals(store::Document& document, const store::Page& page, int sign) {
    for (size_t i = 0; i < document.totals.size(); ++i)
        document.totals[i] += sign * int64_t(page.statistics[i]);
}

class PageStatistics : public platform::Object<IStatistics> {
public:
    PageStatistics(std::shared_ptr<DocumentModel> model, store::PageRef page)
        : model(std::move(model)), page(std::move(page)) {}

    HRESULT GetData(LONG* numbers) override {
        if (!numbers || !page->document)
            return numbers ? E_FAIL : E_POINTER;
        // A page without text that was counted as such compares null with null and isn't
        // recounted.
        if (page->countedText.lock() != page->text) // the text engine has written since
            recount(*page);
        std::ranges::copy(page->statistics, numbers);
        return S_OK;
    }
    HRESULT Update(LONG, LONG) override {
        if (!page->document)
            return E_FAIL;
        const CComPtr<IStatistics> kept = this;
        model->updateStatistics(*page);
        return S_OK;
    }

private:
    const std::shared_ptr<DocumentModel> model;
    const store::PageRef page;
};

class Totals : public platform::Object<IStatistics> {
public:
    explicit Totals(std::shared_ptr<DocumentModel> model) : model(std::move(model)) {}

    HRESULT GetData(LONG* numbers) override {
        if (!numbers)
            return E_POINTER;
        // The sums are 64 bits wide and are cut to the range of a LONG only here: 3000000000 is
        // given as 2147483647, while the total itself stays exact.
        std::ranges::transform(model->data.totals, numbers,
                               [](int64_t sum) { return LONG(std::clamp<int64_t>(sum, 0, INT32_MAX)); });
        return S_OK;
    }
    HRESULT Update(LONG, LONG) override {
        const CComPtr<IStatistics> kept = this;
        for (const store::PageRef& page : model->data.pages)
            recount(*page);
        // One event stands for the whole document, since recount fires none for the single pages.
        model->fire(EN_PSTATISTICSCHANGED, {{EPN_INDEX, STAT_ONLYTOTALS}});
        return S_OK;
    }

private:
    const std::shared_ptr<DocumentModel> model;
};

} // namespace

void addToTotals(store::Document& document, store::Page& page) {
    count(page);
    changeTotals(document, page, 1);
}

// Doesn't count: page.statistics must still hold the numbers that were added.
void subtractFromTotals(store::Document& document, const store::Page& page) {
    changeTotals(document, page, -1);
}

void recount(store::Page& page) {
    // A page outside the document has no share in the totals, and subtracting it would falsify
    // them.
    if (!page.document || page.document->indexOf(page) < 0)
        return;
    // Must come before the new count, which overwrites the old numbers. If a page goes from 120 to
    // 150, the total loses 120 and gains 150, so it grows by 30.
    subtractFromTotals(*page.document, page);
    addToTotals(*page.document, page);
}

CComPtr<IStatistics> makeStatistics(std::shared_ptr<DocumentModel> model, store::PageRef page) {
    if (page)
        return new PageStatistics(std::move(model), std::move(page));
    return new Totals(std::move(model));
}

} // namespace HM
