/*
 * Implements the workflow view that a host drives through IWFView. Its state lives in a ViewModel
 * that is also handed to the window; the setters change the model and ask for a repaint.
 * InsertWFDesc attaches a description and registers the view as its observer, so that later
 * changes arrive in descriptionChanged. A host can set most things before there is a window, since
 * layouts and repaints cope without one, but ToggleNode and PopupToolTip need it.
 */
#include "toolkit/framework/workflow/View.h"

#include "platform/user/Paint.h"
#include "platform/user/System.h"
#include "toolkit/framework/workflow/ViewWindow.h"
#include "toolkit/support/Outputs.h"

#include <algorithm>

namespace HM {
namespace {

using toolkit::give;
using toolkit::giveText;

class View final : public platform::Object<IWFView>, Description::Observer {
public:
    // The window goes first, so that show(nullptr) has only the observer to remove. Without that
    // step the description would keep a pointer to a dead view.
    ~View() override {
        closeWindow();
        show(nullptr);
    }

    HRESULT Initialize(IP<IHollowmere> root, IP<IHollowmere> eventRoot) override {
        if (FAILED(root.query()) || FAILED(eventRoot.query()))
            return E_INVALIDARG;
        model->eventRoot = eventRoot.get();
        return S_OK;
    }
    HRESULT CreateViewWindow(HWND parent, const RECT& place, DWORD style, LONG id) override {
        // One window at a time. The test asks IsWindow too, so a new one can be made after the old
        // one was destroyed from elsewhere, say along with its parent.
        if (hasWindow())
            return E_UNEXPECTED;
        window = ViewWindow::create(model, parent, place, style, id);
        return window ? S_OK : E_FAIL;
    }
    HRESULT DestroyViewWindow() override {
        closeWindow();
        return S_OK;
    }
    HRESULT InsertWFDesc(IP<IWFDescription> description, const char* dataSet) override {
        description.query();
        // Yields null for a description that is not this toolkit's own class; the view needs the
        // object behind the interface, for its items and observers.
        const auto own = Description::of(description.get());
        if (!own)
            return E_INVALIDARG;
        show(own);
        // Reported after show, so a sink that queries the view at once sees the new workflow.
        if (model->sink)
            model->sink->OnFireWorkflowChanged();
        return S_OK;
    }
    HRESULT RemoveWFDesc() override {
        show(nullptr);
        return S_OK;
    }
    HRESULT PostCreate(LONG reserved1, LONG reserved2) override { return redraw(); }
    HRESULT SetViewerMode(LONG reserved1, LONG reserved2, LONG mode, LONG reserved3) override {
        if (mode < WFVMODE_MIXED || mode > WFVMODE_ROW_COMPACT)
            return E_INVALIDARG;
        // Setting the current mode again neither resets the scrolling nor fires an event.
        if (std::exchange(model->mode, mode) == mode)
            return S_OK;
        model->scrolled = 0;
        redraw();
        if (model->sink)
            model->sink->OnFireViewerModeChanged(mode);
        return S_OK;
    }
    HRESULT SetStationSize(SIZE button, SIZE box, LONG flags) override {
        // A button of -5 by 20 becomes 0 by 20. The compact flag drops the box by making its
        // height 0.
        model->barSizes = {{std::max(0, button.cx), std::max(0, button.cy)},
                           flags == WFVSIZE_COMPACT ? 0 : box.cy};
        return redraw();
    }
    HRESULT EnsureStationVisible(LONG index, BYTE partial, LONG reserved) override {
        if (index < 0 || size_t(index) >= model->stationCount())
            return E_INVALIDARG;
        // The index counts from 0, unlike the node ids, which start at 1.
        model->scrolled = layout().scrollingTo(size_t(index), partial);
        return redraw();
    }
    HRESULT ToggleNode(LONG node) override {
        if (!hasWindow() || !model->findItem(itemOf(node)))
            return E_INVALIDARG;
        window->toggle(itemOf(node));
        // S_FALSE tells the host that the node exists but has nothing to open or close.
        return model->nodeState(itemOf(node)) == WFVNODE_LEAF ? S_FALSE : S_OK;
    }
    HRESULT CollapseAllNodes() override {
        model->expanded.clear();
        // The row of a selected child disappears when its parent closes, so the selection moves up
        // to the parent. An item without a parent keeps it.
        if (const WorkItem* selected = model->findItem(model->selected); selected && selected->parent)
            model->selected = selected->parent;
        return redraw();
    }
    HRESULT ExpandAllNodes() override {
        // Ids run from 1 without gaps, so the first one that is not found ends the loop. Only
        // items that are named as a parent are entered.
        for (LONG id = 1; const WorkItem* item = model->findItem(id); ++id)
            if (item->parent)
                model->expanded.insert(item->parent);
        return redraw();
    }
    HRESULT PopupToolTip(LONG node) override {
        if (!hasWindow() || !model->findItem(itemOf(node)))
            return E_INVALIDARG;
        window->showTip(itemOf(node));
        return S_OK;
    }
    HRESULT SysColorChanged() override {
        // Replaces the whole set, including the colours that the host chose through the setters;
        // it has to set those again afterwards.
        model->colours = ViewColours::ofSystem();
        return redraw();
    }
    HRESULT HitTest(WFVHitTest* test) override {
        return test ? give(test, layout().hitTest({test->x, test->y})) : E_POINTER;
    }
    HRESULT SetProcessObjectEventsMode(BOOL process) override {
        model->objectsTakeClicks = process;
        return S_OK;
    }
    HRESULT GetProcessObjectEventsMode(BOOL* process) override {
        return give(process, model->objectsTakeClicks);
    }
    HRESULT QueryNodeInfo(LONG node, LONG kind, BSTR* text) override {
        const WorkItem* const item = model->findItem(itemOf(node));
        if (!item)
            return E_INVALIDARG;
        // An item has a single path, and its kind decides whether that is input or output. Asking
        // for the other one succeeds with an empty text.
        const bool output = item->kind == WorkItem::OutputFile;
        switch (kind) {
        case WFVINFO_INPUTFILE:
            return giveText(text, output ? u"" : item->path);
        case WFVINFO_OUTPUTFILE:
            return giveText(text, output ? item->path : u"");
        case WFVINFO_LABEL:
            return giveText(text, item->label());
        case WFVINFO_TEXT:
            return giveText(text, model->textOf(*item));
        }
        return E_INVALIDARG;
    }
    HRESULT GetStationWidth(LONG* pixels) override { return give(pixels, layout().stationSize.cx); }
    HRESULT GetStationHeight(LONG* pixels) override { return give(pixels, layout().stationSize.cy); }
    HRESULT GetWorkflowWidth(LONG* pixels) override { return give(pixels, layout().whole.cx); }
    HRESULT GetWorkflowHeight(LONG* pixels) override { return give(pixels, layout().whole.cy); }
    HRESULT GetStationCount(LONG* count) override { return give(count, LONG(model->stationCount())); }
    HRESULT SetElasticMode(BOOL elastic) override {
        model->elastic = elastic;
        return redraw();
    }
    HRESULT UpdateLanguage() override { return redraw(); }
    HRESULT Refresh() override { return redraw(); }

    HRESULT SetViewBKClr(COLORREF colour) override { return set(&ViewColours::background, colour); }
    HRESULT SetGridLineClr(COLORREF colour) override { return set(&ViewColours::gridLine, colour); }
    HRESULT SetTooltipTextClr(COLORREF colour) override { return set(&ViewColours::tipText, colour); }
    HRESULT SetTooltipBKClr(COLORREF colour) override { return set(&ViewColours::tipBackground, colour); }
    HRESULT SetStationPipeClr(COLORREF colour) override { return set(&ViewColours::station, colour); }
    HRESULT SetStationTextClr(COLORREF colour) override { return set(&ViewColours::stationText, colour); }
    HRESULT SetStationProgressClr(COLORREF colour) override {
        return set(&ViewColours::stationProgress, colour);
    }
    HRESULT SetStationProgressTextClr(COLORREF colour) override {
        return set(&ViewColours::stationProgressText, colour);
    }
    HRESULT SetObjectProgressClr(COLORREF colour) override {
        return set(&ViewColours::objectProgress, colour);
    }
    HRESULT SetObjectProgressTextClr(COLORREF colour) override {
        return set(&ViewColours::objectProgressText, colour);
    }
    HRESULT SetObjectTextClr(COLORREF colour) override { return set(&ViewColours::objectText, colour); }
    HRESULT SetSelectedObjectTextClr(COLORREF colour) override {
        return set(&ViewColours::selectedObjectText, colour);
    }
    HRESULT SetArrowClr(COLORREF colour) override { return set(&ViewColours::arrow, colour); }

    // Returns a vector of vectors, one per result, each with id, severity, object, action and
    // message in that order.
    HRESULT GetResults(IP<IWFDescription> description, LONG severities, IDSC_Vector** results,
                       IUnknown** unused) override {
        description.query();
        const auto own = Description::of(description.get());
        if (!own)
            return E_INVALIDARG;
        const auto entries = makeVector();
        for (const WorkResult& result : own->results) {
            // The severities are a bit mask: 5 lets through results of severity 1 and 4 and leaves
            // out those of 2.
            if (!(result.severity & severities))
                continue;
            const auto entry = makeVector({result.id, result.severity});
            for (const std::u16string* text : {&result.object, &result.action, &result.message})
                entry->PushBack(makeValue(*text), 1);
            entries->PushBack(makeValue(CComPtr<IUnknown>(entry.p)), 1);
        }
        give(unused, nullptr);
        return entries.CopyTo(results);
    }
    // Null ends the events, as each place that fires one tests the sink first.
    HRESULT SetEventSink(IFireWFVCEvents* sink) override {
        model->sink = sink;
        return S_OK;
    }

private:
    bool hasWindow() const { return window && IsWindow(window->window); }
    // Without a window the layout is computed for an area of 0 by 0, so that the measuring methods
    // still have an answer.
    ViewLayout layout() const { return hasWindow() ? window->currentLayout() : ViewLayout(*model, {0, 0}); }
    HRESULT redraw() const {
        if (hasWindow())
            InvalidateRect(window->window, nullptr, FALSE);
        return S_OK;
    }
    HRESULT set(COLORREF ViewColours::*colour, COLORREF value) {
        constexpr COLORREF systemIndex = 0x80000000; // as in an OLE_COLOR
        // 0x80000005 is looked up as system colour 5, while 0x12FF8040 loses its top byte and
        // becomes 0xFF8040. A system colour is resolved now and stored as a plain value, so it
        // does not follow later changes by itself.
        model->colours.*colour = value & systemIndex ? GetSysColor(int(value & 0xFF)) : value & 0xFFFFFF;
        return redraw();
    }
    void closeWindow() {
        // Cleared before the window is destroyed, so that nothing is fired on the way. A host that
        // makes another window must set its sink again.
        model->sink = nullptr;
        if (hasWindow())
            DestroyWindow(std::exchange(window, nullptr)->window);
    }

    // Null takes the current description out. The state below is reset only for a description
    // other than the last one shown.
    void show(const CComPtr<Description>& description) {
        // Leaving the old description before joining the new one keeps the view registered once
        // even when both are the same.
        if (model->description)
            std::erase(model->description->observers, static_cast<Observer*>(this));
        model->description = description;
        if (description)
            description->observers.push_back(this);
        // One that is taken out and shown again looks as the user left it.
        if (description && std::exchange(lastShown, description) != description) {
            model->expanded.clear();
            model->hiddenRows.clear();
            model->selected = followed = 0;
            model->scrolled = 0;
        }
        if (hasWindow())
            window->hideTip();
        redraw();
    }
    // The view follows the item at work, until the user selects one.
    void descriptionChanged() override {
        // The description is not null here, because the view observes it only while the model
        // holds it.
        const auto& items = model->description->items;
        // Ids are positions counted from 1, so the number of items is also the id of the newest.
        // When a fourth joins three, followed goes from 3 to 4 and item 4 is revealed if it is at
        // work; a further change with still four items does not scroll again.
        const LONG latest = LONG(items.size());
        if (hasWindow() && !model->selected && std::exchange(followed, latest) != latest &&
            items.back().atWork)
            window->reveal(latest);
        redraw();
    }

    // Made with the view and kept throughout its life, so colours, mode and expanded nodes carry
    // over from one window to the next.
    const std::shared_ptr<ViewModel> model = std::make_shared<ViewModel>();
    std::shared_ptr<ViewWindow> window;
    CComPtr<Description> lastShown; // also after its removal
    // The newest item already considered for revealing; 0 when a new description is shown.
    LONG followed = 0;
};

} // namespace

CComPtr<IWFView> makeWorkflowView() { return new View; }

} // namespace HM
