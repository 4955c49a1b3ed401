// How changes of elements reach their subscribers: this program's own at once, those of other users
// and the news that one was rolled back as soon as the current operation is over.
#include "platform/rollbook/notifications.h"

#include <map>
#include <set>
#include <utility>

#include "platform/filewarden/active_file.h"
#include "platform/filewarden/committed.h"
#include "platform/hostframe/app_msg.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/notification_switch.h"

namespace {

// The header of a row before and after a change.
struct RowChange {
    EdListItemHdrTag before, after;
};

void Notify(EdListNotifyMsg kind, CAbstractEdListElement& element, const RowChange& row,
            bool isForeign) {
    CNotifyDataEdListElement change{kind, element.GetList(), &element};
    change.m_isNew = row.before.change == 0;
    change.m_isForeign = isForeign;
    std::unique_ptr<CAbstractEdListElement> oldParent;
    if (!change.m_isNew) {
        change.m_isHiddenChanged = row.before.GetIsHidden() != row.after.GetIsHidden();
        change.m_isToBeDeletedChanged =
            row.before.GetIsToBeDeleted() != row.after.GetIsToBeDeleted();
        if (const int parent = row.before.GetParent()) {
            oldParent = EdListInstantiateClass(element.GetList(), parent, featurePlain);
            change.m_oldParent = oldParent.get();
        }
    }
    change.NotifyAll();
}

class Waiting final : CNotify<DBMgr::CNotifyDataRolledBack>, CNotify<DBMgr::CNotifyDataCommitted> {
  public:
    // Several changes of one record come to one.
    void AddForeign(EdListTag& list, int recNum, const RowChange& row) {
        m_foreign.try_emplace({list.m_type, recNum}, row).first->second.after = row.after;
        Post();
    }
    void NoteShown(const EdListTag& list) { m_shown.insert(list.m_type); }

    // A subscriber may make the cache take over more, or come here itself.
    void Send() {
        while (!m_foreign.empty()) {
            const auto next = m_foreign.extract(m_foreign.begin());
            SendForeign(EdListTypeToList(next.key().first), next.key().second, next.mapped());
        }
        for (const int type : std::exchange(m_takenBack, {})) {
            CNotify<CNotifyDataEdListElementForUI>::NotifyAll(
                {{elementChanged, EdListTypeToList(type), nullptr}});
        }
    }
    void Drop() {
        m_foreign.clear();
        m_shown.clear();
        m_takenBack.clear();
        delete std::exchange(m_message, nullptr);
    }

  private:
    class Message final : public AppMsg {
      public:
        explicit Message(Waiting& waiting) : m_waiting(waiting) {}
        void ProcessMsg() override {
            m_waiting.m_message = nullptr;
            m_waiting.Send();
        }

      private:
        Waiting& m_waiting;
    };

    void Post() {
        if (!m_message) m_message = new Message(*this);
    }
    void OnNotify(const DBMgr::CNotifyDataRolledBack* rolledBack) override {
        if (m_shown.empty() || !IsActiveDatabase(rolledBack->m_database)) return;
        m_takenBack.insert(m_shown.begin(), m_shown.end());
        if (!rolledBack->m_database->InTransaction()) m_shown.clear();
        Post();
    }
    void OnNotify(const DBMgr::CNotifyDataCommitted* committed) override {
        if (IsActiveDatabase(committed->m_database)) m_shown.clear();
    }
    static void SendForeign(EdListTag* list, int recNum, const RowChange& row) {
        const bool isDeleted = row.after.GetDeleted();
        // Nobody here has known it, or this program has deleted it since and said so.
        if (isDeleted ? row.before.change == 0 || row.before.GetDeleted()
                      : list->GetHeader(recNum)->GetDeleted()) {
            return;
        }
        if (const auto element = EdListInstantiateClass(list, recNum, featurePlain)) {
            Notify(isDeleted ? elementDeleted : elementChanged, *element, row, true);
        }
    }

    std::map<std::pair<int, int>, RowChange> m_foreign;  // by list type and record number
    // The types of the lists of which forms have heard since the outermost transaction began, and
    // of those that a rollback may have put back since.
    std::set<int> m_shown, m_takenBack;
    Message* m_message = nullptr;  // the one in the queue
};

Waiting& TheWaiting() {
    static Waiting waiting;
    return waiting;
}

bool isNotifying = true;

}  // namespace

bool EdListNotificationIsEnabled() { return isNotifying; }
void EdListDisableNotification() { isNotifying = false; }
void EdListEnableNotification() { isNotifying = true; }

void CNotifyDataEdListElement::NotifyAll() const {
    if (!isNotifying) return;
    CNotify<CNotifyDataEdListElement>::NotifyAll(*this);
    if (m_list && !m_isForeign) TheWaiting().NoteShown(*m_list);
    CNotify<CNotifyDataEdListElementForUI>::NotifyAll({*this});
    if (m_kind != elementDeleted) return;
    CNotifyDataEdListElement removal = *this;
    removal.m_kind = elementRemoved;
    removal.NotifyAll();
}

void EdListNotifyWritten(CAbstractEdListElement& element, const EdListItemHdrTag& before,
                         EdListNotifyMsg kind) {
    Notify(kind, element, {before, *element.GetList()->GetHeader(element.GetRecNum())}, false);
}

void EdListNoteForeignChange(EdListTag& list, int recNum, const EdListItemHdrTag& before) {
    // The cache reads this program's own writes back too.
    const EdListItemHdrTag& after = *list.GetHeader(recNum);
    if (after.change != before.change) TheWaiting().AddForeign(list, recNum, {before, after});
}

void EdListNotifyForeignChanges() { TheWaiting().Send(); }
void EdListDropNotifications() { TheWaiting().Drop(); }
