// Pages that were moved into a document from others. Such a move is a step of the document that got them,
// whose undo gives them back to where they came from, and whose redo takes them from there again.
#pragma once

#include "toolkit/framework/PageHistory.h"

#include <functional>
#include <map>
#include <memory>
#include <vector>

namespace HM {

class DocumentModel;

class MovedPages {
public:
    // Here stands a copy of the original, which has left its document, or is about to.
    void add(const store::PageRef& copy, const store::PageRef& original,
             const std::shared_ptr<DocumentModel>& source);
    void clear() { all.clear(); }

    PageHistory::Limits undoLimits() const;
    PageHistory::Limits redoLimits() const;

    using Originals = std::map<std::shared_ptr<DocumentModel>, store::PageList>; // by their documents
    // Those of the pages that `change` takes out of the document `here`, or brings into it.
    Originals takenOutBy(const std::function<void()>& change, const store::Document& here) const {
        return changedBy(change, here, false);
    }
    Originals broughtInBy(const std::function<void()>& change, const store::Document& here) const {
        return changedBy(change, here, true);
    }

private:
    struct Move {
        std::weak_ptr<store::Page> copy, original;
        std::weak_ptr<DocumentModel> source;
        PageWork work; // on the original, when it left

        bool isIn(const store::Document& here) const;
        bool canBeUndone() const;
        bool canBeRedone() const;
    };
    Originals changedBy(const std::function<void()>& change, const store::Document& here, bool comes) const;
    std::function<bool(const store::PageRef&)> ifMoved(bool (Move::*allows)() const) const;

    std::vector<Move> all;
};

} // namespace HM
