// Pages that were moved between a document and others. Each stands for one of the other document. The move is
// a step of both: whichever undoes or redoes it changes the other too, so that the page is in one of them.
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
    void add(const store::PageRef& here, const store::PageRef& there,
             const std::shared_ptr<DocumentModel>& other);
    void clear() { all = forgotten = {}; }
    // These are being removed. What of them is back from another document doesn't go there again by a redo,
    // unless a redo there has brought them again.
    void forgetReturned(const store::PageList& pages);
    void remember(const store::PageList& pages);

    // Whether what came from another document may go back there, and come again.
    std::function<bool(const store::PageRef&)> mayReturn() const { return ifMoved(&Move::canReturn); }
    std::function<bool(const store::PageRef&)> mayComeAgain() const { return ifMoved(&Move::canComeAgain); }
    // Whether what went to another document, and is back, may go there again.
    std::function<bool(const store::PageRef&)> mayGoAgain() const { return ifMoved(&Move::canGoAgain); }

    using Others = std::map<std::shared_ptr<DocumentModel>, store::PageList>; // by their documents
    // The other documents' pages for these; only those that nobody has worked on since the move, if wanted.
    Others othersOf(const store::PageList& pages, bool onlyUntouched) const;
    // All of them for what `change` takes out of the document `here`; the untouched ones for what comes in.
    Others takenOutBy(const std::function<void()>& change, const store::Document& here) const {
        return changedBy(change, here, false);
    }
    Others broughtInBy(const std::function<void()>& change, const store::Document& here) const {
        return changedBy(change, here, true);
    }

private:
    struct Move {
        std::weak_ptr<store::Page> here, there;
        std::weak_ptr<DocumentModel> other;
        PageWork work; // on the other document's page, at the time of the move

        bool canReturn() const;
        bool canComeAgain() const;
        bool canGoAgain() const;
    };
    Others changedBy(const std::function<void()>& change, const store::Document& here, bool comes) const;
    static void shift(const store::PageList& pages, bool areThere, std::vector<Move>& from,
                      std::vector<Move>& to);
    std::function<bool(const store::PageRef&)> ifMoved(bool (Move::*allows)() const) const;

    std::vector<Move> all, forgotten;
};

} // namespace HM
