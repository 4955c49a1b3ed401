// Two editors of one customer change and save it at random, in transactions that are stored or
// rolled back, while others post to the record or edit it. Each save must store what its editor
// wants beside what the others have, and nobody may be told of a change that is none or be shown
// what was rolled back.
#include <random>
#include <set>
#include <sstream>

#include "frame/refused_setters.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/session.h"
#include "platform/traitbox/attribute_container.h"
#include "tests/accounts/accounts.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

// Used when the environment variable WALKS is not set.
constexpr unsigned usualWalks = 25;
// Begin does nothing once this many are open, so a walk nests at most three deep.
constexpr std::size_t mostTransactions = 3;
constexpr const char* attributeOwner = "{086E176F-79E4-4900-A1E3-9FEC8812518A}";
const CBFunctor0 nobody;

struct Field {
    const char* column;  // null for an attribute
    ResultCode (*set)(CName& name, const char* value);
    std::string (*get)(const CName& name);
};
// The index in this table is the key in Texts and Changes. A column must be the one its setter
// saves to, as EditElsewhere writes the column directly and SaveBy then reads the result through
// get.
const Field fields[] = {
    {"company_name", [](CName& name, const char* value) { return name.SetCompanyName(value); },
     [](const CName& name) { return std::string(name.GetCompanyName()); }},
    {"phone", [](CName& name, const char* value) { return name.SetTel1(value, nobody); },
     [](const CName& name) { return std::string(name.GetTel1()); }},
    {"contact", [](CName& name, const char* value) { return name.SetContact1(value, nobody); },
     [](const CName& name) { return std::string(name.GetContact1()); }},
    {nullptr,
     [](CName& name, const char* value) {
         return name.GetAttributeContainer().Set("Depot", attributeOwner, value);
     },
     [](const CName& name) {
         // A missing attribute reads as an empty text, which is also what Record starts with.
         const std::string* value = name.GetAttributeContainer().Find("Depot", attributeOwner);
         return value ? *value : std::string();
     }},
};

// Each editor has an internal field to itself: where two change the same one, the second is
// refused.
struct Flag {
    void (*set)(CName& name, bool value);
    bool (*get)(const CName& name);
};
// Editor::flag is the index here, 0 for Ann and 1 for Bob.
const Flag flags[] = {
    {[](CName& name, bool value) { name.InternalSetTransmitMemo(value); },
     [](const CName& name) { return name.GetTransmitMemo() != 0; }},
    {[](CName& name, bool value) { name.InternalSetHasUnbilledReimbursable(value); },
     [](const CName& name) { return name.GetHasUnbilledReimbursable() != 0; }},
};

using Texts = std::array<std::string, std::size(fields)>;
// What the file is expected to hold. Begin copies it whole and a rollback puts the copy back, so
// texts saved within the transaction also leave allTexts, and Look then rejects an element that
// still shows one.
struct Record {
    Texts texts;
    std::set<std::string> allTexts = {""};  // that it has or had
    std::array<bool, std::size(flags)> isSet = {};
};
using Changes = std::map<std::size_t, std::string>;  // by field

// The file refuses what is written, also within a larger transaction.
struct FailingWrites : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement*) override {
        // The statement has to fail, or Fail would have nothing to test.
        EXPECT_TRUE(ActiveDatabase().Execute("INSERT INTO nowhere VALUES (1)").Failed());
    }
};

// One of the two who edit, with the test's own account of the changes. A change waits in changed,
// moves to saved when it is stored within a transaction, and may come back from there on a
// rollback.
struct Editor {
    std::string who;
    std::size_t flag;
    CName name;
    bool isLocked = false;
    Changes changed = {};  // and not saved yet
    // Being present is what counts as a change, so a flag set to false is one too.
    std::optional<bool> changedFlag = {};
    // What was saved, and what the file had when the editor last saw it, each with the number of
    // transactions that were open then.
    std::vector<std::pair<std::size_t, Changes>> saved = {};
    std::pair<std::size_t, Texts> seen = {};
    // Set by EditElsewhere and cleared by Save, but not by WriteFlag. It lets a later save be
    // refused even if a Read has renewed seen in the meantime.
    bool hasOldAnswers = false;  // since the last save

    bool HasChanged() const { return !changed.empty() || changedFlag; }
};

// Does random steps on the real elements and repeats each on m_stored, the expected record. SaveBy
// compares the two after each save, and Look checks what the editors show in between.
class Walk {
  public:
    Walk(unsigned seed, int customer, OtherUser& other)
        : m_random(seed),
          m_customer(customer),
          m_other(other),
          m_editors{{{"Ann", 0, CName(customer, featurePlain)},
                     {"Bob", 1, CName(customer, featurePlain)}}} {
        m_editors[0].isLocked = Pick(3) == 0 && m_editors[0].name.AcquireWriteLock();
        if (m_editors[0].isLocked) m_steps << "Ann has the lock";
    }
    ~Walk() {
        // The test deletes the customer right after the walk, so no lock may outlive it.
        for (Editor& editor : m_editors) editor.name.ReleaseAllLocks();
    }

    void Run() {
        // Takes 15 to 39 steps, fewer after a failure. What is still open is then rolled back,
        // innermost first, which may hand changes back to the editors, so the last saves come
        // after it and run outside any transaction.
        for (int steps = 15 + Pick(25); steps > 0 && !testing::Test::HasFailure(); --steps) Step();
        while (!m_open.empty()) End(false);
        for (Editor& editor : m_editors) Save(editor);
    }

  private:
    int Pick(int choices) { return static_cast<int>(m_random() % choices); }
    // Counts up from 101 and never repeats within a walk, so a text tells which change it came
    // from.
    std::string NewValue() { return std::to_string(++m_lastValue); }

    void Step() {
        Editor& editor = m_editors[Pick(2)];
        switch (Pick(15)) {
            case 0:
                return Begin();
            case 1:
                // One in four is stored, the others are rolled back.
                return m_open.empty() ? Begin() : End(Pick(4) == 0);
            case 2:
            case 3:
            case 4:
                return Change(editor);
            case 5:
            case 6:
                return Save(editor);
            case 7:
                return Post();
            case 8:
                return ChangeFlag(editor);
            case 9:
                return WriteFlag(editor);
            case 10:
            case 11:
                return Fail(editor);
            case 12:
            case 13:
                return Look(editor);
            default:
                // Another program edits only while no transaction is open here and Ann has no
                // lock. Otherwise the step becomes a read.
                return m_open.empty() && !m_editors[0].isLocked ? EditElsewhere() : Read(editor);
        }
    }

    void Begin() {
        if (m_open.size() == mostTransactions) return;
        m_steps << "; begin";
        // Pushed together with the transaction, so that the last of m_before always belongs to the
        // last of m_open.
        m_before.push_back(m_stored);
        m_open.push_back(std::make_unique<DBMgr::DMTransactionHelper>());
    }
    void End(bool stores) {
        m_steps << (stores ? "; commit" : "; roll back");
        // Taken before the pop, this is the number under which saves in the ending transaction
        // were noted.
        const std::size_t ended = m_open.size();
        if (stores) {
            EXPECT_OK(m_open.back()->Commit());
        } else {
            m_stored = m_before.back();
        }
        // Destroying the helper without a Commit is what rolls back. It must come before the notes
        // below, which rely on the number of transactions still open.
        m_open.pop_back();
        m_before.pop_back();
        for (Editor& editor : m_editors) {
            stores ? NoteStored(editor, ended) : NoteRolledBack(editor, ended);
        }
    }
    void NoteStored(Editor& editor, std::size_t ended) {
        // What was stored now depends on the enclosing transaction. A save noted at 3 becomes 2
        // when the third commits, so a rollback of the second still finds it.
        const auto moveOut = [&](auto& noted) { noted.first = std::min(noted.first, ended - 1); };
        std::ranges::for_each(editor.saved, moveOut);
        moveOut(editor.seen);
        if (m_open.empty()) editor.saved.clear();
    }
    // Who has changed something since then tries all of it again.
    void NoteRolledBack(Editor& editor, std::size_t ended) {
        // Asked before the loop, since merging fills changed. An editor without unsaved changes
        // lets the rolled back ones go.
        const bool triesAgain = editor.HasChanged();
        // Goes from the newest save to the oldest, and merge keeps a field that is already there,
        // so the latest value wins. With 105 unsaved and 104 and 103 saved in the same field, 105
        // stays.
        for (; !editor.saved.empty() && editor.saved.back().first >= ended;
             editor.saved.pop_back()) {
            if (triesAgain) editor.changed.merge(editor.saved.back().second);
        }
        // What the editor saw is gone from the file, so the restored record takes its place.
        if (editor.seen.first >= ended) NoteSeen(editor);
    }
    void NoteSeen(Editor& editor) { editor.seen = {m_open.size(), m_stored.texts}; }

    void Read(Editor& editor) {
        m_steps << "; " << editor.who << " reads";
        EXPECT_OK(EdListRefreshList(GetNameListPtr()));
        editor.name.GetCompanyName();
        // With changes pending, seen must stay as it was when they began, because SaveBy judges by
        // it whether a refusal was justified.
        if (editor.HasChanged() || editor.isLocked) return;
        NoteSeen(editor);
    }
    void Look(Editor& editor) {
        Read(editor);
        for (std::size_t field = 0; field < std::size(fields); ++field) {
            const std::string shown = fields[field].get(editor.name);
            const auto own = editor.changed.find(field);
            // A field with an unsaved change must show exactly that. Another may lag behind the
            // file, but only with a text the record has or had.
            EXPECT_TRUE(own == editor.changed.end() ? m_stored.allTexts.contains(shown)
                                                    : shown == own->second)
                << "shows " << shown << " in field " << field << ":\n"
                << m_steps.str();
        }
    }
    void BeginChange(Editor& editor) {
        // Only the first change since the last save sets the starting point.
        if (editor.HasChanged()) return;
        Read(editor);
        // Needed for an editor with the lock, for whom Read returns before noting this.
        NoteSeen(editor);
    }
    void Change(Editor& editor) {
        BeginChange(editor);
        const std::size_t field = Pick(std::size(fields));
        // A second change of the same field replaces the first.
        const std::string value = editor.changed[field] = NewValue();
        m_steps << "; " << editor.who << " sets " << field << " to " << value;
        EXPECT_EQ(fields[field].set(editor.name, value.c_str()), Result::ok);
    }
    void ChangeFlag(Editor& editor) {
        BeginChange(editor);
        const Flag& flag = flags[editor.flag];
        const bool value = !flag.get(editor.name);
        editor.changedFlag = value;
        m_steps << "; " << editor.who << " sets the flag to " << value;
        flag.set(editor.name, value);
    }
    void Save(Editor& editor) {
        if (!editor.HasChanged()) return;
        m_steps << "; " << editor.who << " saves";
        SaveBy(editor, [&] { return editor.name.Save(); });
        editor.hasOldAnswers = false;
    }
    // The editor keeps all changes, to be saved the next time.
    void Fail(Editor& editor) {
        if (!editor.HasChanged()) return;
        const bool isSaved = Pick(2) == 0;
        m_steps << "; " << editor.who << (isSaved ? " saves" : " writes") << " in vain";
        // Lives until the end of this method, so that later saves can succeed again. The editor's
        // notes are left alone, as its changes are still to be saved.
        const FailingWrites failing;
        const bool isDone = isSaved ? !Result::Failed(editor.name.Save())
                                    : editor.name.WriteToDisk(writeInternalFields);
        EXPECT_FALSE(isDone) << m_steps.str();
    }
    // What else the editor has changed goes with it.
    void WriteFlag(Editor& editor) {
        ChangeFlag(editor);
        m_steps << "; " << editor.who << " writes the flag";
        SaveBy(editor, [&] {
            const bool isWritten = editor.name.WriteToDisk(writeInternalFields);
            // WriteToDisk gives no reason for a failure, so each is treated as a refusal. If it
            // was something else, the second try in SaveBy fails as well and is reported there.
            return isWritten ? Result::ok : ListResult::noWriteLock;
        });
    }
    void SaveBy(Editor& editor, const std::function<ResultCode()>& save) {
        // Back as it was saved, it counts as unchanged, and goes with a rollback.
        if (editor.changedFlag) editor.changedFlag = flags[editor.flag].get(editor.name);
        ResultCode result = save();
        if (result == ListResult::noWriteLock) {
            // A refusal is accepted only without the lock and after someone else's change to the
            // texts. Postings and flags do not enter into it, so being refused merely for those
            // fails the test. The second try must succeed.
            const bool isOvertaken = editor.hasOldAnswers || editor.seen.second != m_stored.texts;
            EXPECT_TRUE(!editor.isLocked && isOvertaken) << editor.who << " was told of nothing:\n"
                                                         << m_steps.str();
            result = save();
        }
        EXPECT_EQ(result, Result::ok) << Element::LastFailure() << "\n" << m_steps.str();
        // Only the editor's own fields are replaced. If Bob saved 102 in one field and Ann now
        // saves 103 in another, the checks below expect both.
        for (const auto& [field, value] : editor.changed) StoreText(field, value);
        if (editor.changedFlag) m_stored.isSet[editor.flag] = *editor.changedFlag;
        // Must precede the clearing. Outside a transaction nothing can undo the save, so it is not
        // kept.
        if (!m_open.empty()) editor.saved.emplace_back(m_open.size(), editor.changed);
        editor.changed.clear();
        editor.changedFlag.reset();
        NoteSeen(editor);
        // Read through a separate element, so that the editors' own copies cannot hide what was
        // really stored.
        const CName stored(m_customer, featureFreshCopy);
        for (std::size_t field = 0; field < std::size(fields); ++field) {
            EXPECT_EQ(fields[field].get(stored), m_stored.texts[field])
                << "in field " << field << ":\n"
                << m_steps.str();
        }
        for (std::size_t flag = 0; flag < std::size(flags); ++flag) {
            EXPECT_EQ(flags[flag].get(stored), m_stored.isSet[flag]) << "in flag " << flag << ":\n"
                                                                     << m_steps.str();
        }
    }

    void StoreText(std::size_t field, const std::string& value) {
        m_stored.texts[field] = value;
        m_stored.allTexts.insert(value);
    }

    void Post() {
        // Runs from 1 to 9 and starts over, which keeps the day to one digit for the date text
        // below and makes each posting differ from the one before.
        const int day = 1 + m_postings++ % 9;
        if (m_open.empty() && Pick(2) == 0) {
            m_steps << "; another program posts";
            PostAs(m_other, GetNameListPtr(), m_customer,
                   "first_open = '2020-02-0" + std::to_string(day) + "'");
            return;
        }
        m_steps << "; a posting";
        // The date is in neither fields nor flags, so m_stored stays as it is.
        CName posted(m_customer, featurePlain);
        posted.InternalSetFirstOpenDate({static_cast<std::uint8_t>(day), 2, 2020});
        EXPECT_TRUE(posted.WriteToDisk(writeInternalFields)) << Element::LastFailure();
    }
    void EditElsewhere() {
        const std::size_t field = Pick(std::size(fields));
        const std::string value = NewValue();
        StoreText(field, value);
        for (Editor& editor : m_editors) editor.hasOldAnswers = true;
        m_steps << "; another program sets " << field << " to " << value;
        const char* column = fields[field].column;
        if (!column) {
            const Util::Status set = m_other.database->Execute(
                "REPLACE INTO element_attributes VALUES (" + std::to_string(EL_NAME) + ", " +
                std::to_string(m_customer) + ", '" + attributeOwner + "', 'Depot', '" + value +
                "')");
            EXPECT_OK(set);
        }
        // An attribute is not in the customer's row, so the row is updated without altering a
        // value, and the change still goes through ChangeAs.
        ChangeAs(m_other, GetNameListPtr(), m_customer,
                 column ? column + (" = '" + value + "'") : "recnum = recnum");
    }

    std::mt19937 m_random;
    const int m_customer;
    OtherUser& m_other;
    std::array<Editor, 2> m_editors;
    std::vector<std::unique_ptr<DBMgr::DMTransactionHelper>> m_open;
    // Starts with empty texts and cleared flags, as the test creates a customer with only a type
    // and a name.
    Record m_stored;
    std::vector<Record> m_before;  // each of the open transactions
    int m_lastValue = 100, m_postings = 0;
    // Printed with a failure, to show the steps that led to it.
    std::ostringstream m_steps;
};

using RollbackWalkTest = AccountTest;

// WALKS=1000 looks further, after a change of how elements remember their changes.
TEST_F(RollbackWalkTest, EverySaveStoresWhatItsEditorWants) {
    const char* asked = std::getenv("WALKS");
    const unsigned walks = asked ? std::atoi(asked) : usualWalks;
    OtherUser other(path);
    // The number of the walk is its seed, so the one named in a failure takes the same random
    // choices when run again.
    for (unsigned seed = 1; seed <= walks && !HasFailure(); ++seed) {
        SCOPED_TRACE(testing::Message() << "walk " << seed);
        CName customer(0, featurePlain);
        ASSERT_TRUE(AllTaken(
            {customer.SetType(NAME_CUSTOMER), customer.SetName("Adams"), customer.Save()}));
        // The walk is a temporary, destroyed at the end of this statement, so its locks are
        // released before the customer is deleted.
        Walk(seed, customer.GetRecNum(), other).Run();
        ASSERT_TRUE(CName(customer.GetRecNum(), featurePlain).DeleteElement());
    }
}

}  // namespace
