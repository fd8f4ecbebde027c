// Writes down the events of a root as text: "PSChanged Index=1 OldState=image NewState=image|recognised". A
// test may also act inside one.
#pragma once

#include "platform/core/Text.h"
#include "toolkit/framework/EventNames.h"
#include "toolkit/framework/Objects.h"
#include "toolkit/store/PageState.h"

#include <functional>
#include <sstream>
#include <string>
#include <vector>

// The names of a page's states, as in toolkit/store/PageState.h.
inline std::string stateNames(LONG state) {
    // The order of this table, not the value of the flags, sets the order of the names in the
    // text. A state of 0 gives an empty text, and a flag without an entry is left out without a
    // sign.
    static constexpr std::pair<LONG, const char*> names[] = {
        {HM::PS_IMAGE, "image"},
        {HM::PS_RECOGNISED, "recognised"},
        {HM::PS_TEXT, "text"},
        {HM::PS_LAIDOUT, "laidout"},
        {HM::PS_SAVED, "saved"},
        {HM::PS_PREPROCESSED, "preprocessed"},
        {HM::PS_PROOFING, "proofing"},
        {HM::PS_PENDING, "pending"},
        {HM::PS_MODIFIED, "modified"},
        {HM::PS_PROOFED, "proofed"},
        {HM::PS_CHECKED, "checked"},
        {HM::PS_MUSTPROOF, "mustproof"},
        {HM::PS_BACKGROUND, "background"},
        {HM::PS_ORDERED, "ordered"},
        {HM::PS_SELECTED, "selected"},
        {HM::PS_REDACTIONS, "redactions"},
        {HM::PS_BOOKMARKED, "bookmarked"},
    };
    std::string text;
    for (const auto& [flag, name] : names)
        if (state & flag)
            text += (text.empty() ? "" : "|") + std::string(name);
    return text;
}

// The log answers for every entry of knownEvents(), so one registration hears them all. Lines
// gather until take() empties them.
class EventLog : public platform::Object<HM::_IEventHandler> {
public:
    std::vector<std::string> lines;
    std::function<void(const std::string& event)> during; // called after the line is written

    // The manager arrives as a pending pointer, so query() has to come before its first use. The
    // pointer given back is the caller's own reference, which lets a test read the lines after the
    // handler was released.
    static CComPtr<EventLog> on(HM::IHollowmere* root, const char* name = "log") {
        CComPtr<EventLog> log = new EventLog;
        HM::IP<HM::IEventManager> manager;
        root->GetEventManager(manager.Reset());
        manager.query();
        manager->RegisterEventHandler(HM::IP<HM::_IEventHandler>(log.p), name);
        return log;
    }
    // All since the last call, joined by "; ".
    std::string take() {
        std::string text;
        for (const auto& line : lines)
            text += (text.empty() ? "" : "; ") + line;
        // Clearing here makes each check see the events since the one before it. With none, the
        // text is empty.
        lines.clear();
        return text;
    }

    HRESULT GetEntryCount(LONG* count) override {
        *count = LONG(HM::knownEvents().size());
        return S_OK;
    }
    // The row is the address of the table's entry. Invoke gets it back and reads the name from it,
    // so the entries must stay in place while the log is registered. The index has to be below the
    // count given above.
    HRESULT GetEntry(LONG index, const char** source, const char** event, const void** row) override {
        const auto& name = HM::knownEvents()[size_t(index)];
        *source = name.source;
        *event = name.event;
        *row = &name;
        return S_OK;
    }
    HRESULT Invoke(HM::IP<HM::_IEvent> event, const char*, const void* row) override {
        // Parameters are written in this order, whatever order the event was given them in.
        static const char* const numbers[] = {
            "Index",         "OldIndex",       "NewIndex",   "ForceFlag",     "OldState", "NewState",
            "ThumbImgWidth", "ThumbImgHeight", "ChangeType", "ProgressValue", "ActIndex"};
        event.query();
        const std::string name = static_cast<const HM::EventName*>(row)->event;
        std::ostringstream line;
        line << name;
        CComPtr<HM::IDSVar> value;
        for (const char* parameter : numbers) {
            LONG number = 0;
            // An event without the parameter fails here and the name is skipped, so one list
            // serves all events. A value of 0 is still written, as in "ForceFlag=0". For a page
            // state change every number but Index is a set of flags and is spelled out.
            if (SUCCEEDED(event->GetEventParam(parameter, &value)) && SUCCEEDED(value->GetLong(&number)))
                line << ' ' << parameter << '='
                     << (name == HM::EN_PSCHANGED && parameter != std::string("Index")
                             ? stateNames(number)
                             : std::to_string(number));
        }
        // Items 2 and 5 give " IndexVector=2,5", and an empty vector still leaves " IndexVector=".
        if (SUCCEEDED(event->GetEventParam("IndexVector", &value))) {
            HM::IP<HM::IDSC_Vector> vector;
            value->GetObject(vector.Reset());
            vector.query();
            LONG count = 0;
            vector->GetCount(&count);
            line << " IndexVector=";
            for (LONG i = 0; i < count; ++i) {
                CComPtr<HM::IDSVar> item;
                LONG number = 0;
                vector->GetItem(i, &item, 0);
                item->GetLong(&number);
                line << (i ? "," : "") << number;
            }
        }
        lines.push_back(line.str());
        // The copy keeps the function alive while it runs, even when it assigns another to the
        // member.
        if (const auto act = during) // which may replace it
            act(name);
        return S_OK;
    }
};
