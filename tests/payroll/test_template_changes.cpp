// Payroll items that get other payment templates while they are edited, beside a plain model of
// what each template then has.
#include <map>
#include <optional>
#include <random>

#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_locks.h"
#include "tests/payroll/payroll.h"

namespace {

// Checks which agency and number a payroll item shows, and what its save writes to the payment
// templates. The first test takes random steps on an item and repeats them on two Field objects,
// one for the agency and one for the number, comparing after each step and once more with the
// stored templates. The second plays single cases around rollbacks, copies and other objects of
// the same item. Its cases share two templates, so their order matters.
constexpr int nowhere = 0;
// The steps move to real templates or to none, so the model can leave this one but not return to
// it before another save.
constexpr int ownOne = -1;  // the template that an item gets with its save, for want of another

// The agency or the number of an edited item, and of the templates that it may get.
class Field {
  public:
    Field(std::map<int, std::string> there, bool isNew, int home, std::string own)
        : m_there(std::move(there)), m_isNew(isNew), m_home(home), m_at(home), m_own(own) {}

    std::string Shown() const { return m_entered.value_or(Unentered()); }
    // Keeps an entry only while it differs from what would show without one. Over a template with
    // "1", typing "2" and then "1" leaves no entry, and the field follows the template again.
    void Enter(const std::string& value) {
        if (value == Shown()) return;
        m_entered.reset();
        if (value != Unentered()) m_entered = value;
    }
    // An entry goes along to the next template; a value that merely came from the template does
    // not.
    void MoveTo(int paidBy) {
        if (paidBy == m_at) return;
        // Has to come before m_at changes: on leaving its saved template, the item takes the
        // present value from there as its own.
        if (m_at == m_home && m_home != nowhere) m_own = m_there.at(m_home);
        // A new item doesn't empty the next template, and is left without what was taken away.
        if (m_isNew && m_entered == "") m_own.clear();
        // An entry that only repeats the item's own value ends when the item leaves its saved
        // place. Say a stored item without a template has "1", goes to one with "2", gets "1"
        // typed in and returns: the entry is still there, but on the next move it is dropped, and
        // a template with "2" shows "2".
        const bool isBack = !m_isNew && m_at == m_home && m_entered == m_own;
        if (isBack || (m_isNew && m_entered == "")) m_entered.reset();
        m_at = paidBy;
    }
    // Whether it keeps for itself what it had from there may depend on the next save.
    bool HasLeft(int paidBy) const { return paidBy == m_home && m_at != m_home; }
    void ChangeElsewhere(int paidBy, const std::string& value) { m_there[paidBy] = value; }
    void Save() {
        // Shown depends on m_at and m_entered, so it is read before either changes. An item that
        // was nowhere then gets ownOne, whose value has to be in m_there, because it is looked up
        // from now on.
        m_own = Shown();
        if (m_at == nowhere) m_at = ownOne;
        if (m_at != nowhere) m_there[m_at] = m_own;
        m_isNew = false;
        m_home = m_at;
        m_entered.reset();
    }
    const std::string& At(int paidBy) const { return m_there.at(paidBy); }

  private:
    // An item that had no template gives what it has for itself to one that lacks it.
    std::string Unentered() const {
        if (m_at == nowhere) return m_own;
        const std::string& there = m_there.at(m_at);
        // With "1" for itself and no template at the last save, an item shows "1" at an empty
        // template. If it had a template at that save, it shows the empty value.
        return there.empty() && m_home == nowhere ? m_own : there;
    }

    std::map<int, std::string> m_there;
    bool m_isNew;
    // m_home is where the item was at its last save, m_at where it is now.
    int m_home, m_at;
    std::string m_own;
    // Empty optional means nothing was entered; an empty string is an entry of its own, which
    // blanks the value.
    std::optional<std::string> m_entered;
};

class TemplateChangesTest : public PayrollTest {
  protected:
    TemplateChangesTest() {
        for (const char* name : {"First", "Second", "Third"}) {
            CName agency(newRecNum, featurePlain);
            agency.SetType(OvEnumerations::NAME_VENDOR);
            agency.SetName(name);
            EXPECT_EQ(agency.Save(), Result::ok);
            m_agencies[name] = agency.GetRecNum();
        }
        // Lets the steps pick "no agency" by name like the others.
        m_agencies[""] = nowhere;
    }

    CName Agency(const std::string& name) const { return CName(m_agencies.at(name), featurePlain); }
    // With a paidBy of 0 it makes a template and returns its number; otherwise it overwrites that
    // template, whose name stays.
    int Give(int paidBy, const std::string& agency, const std::string& number) const {
        CPaymentTemplate given(paidBy, featurePlain);
        if (given.IsNew()) given.SetName(("Of " + agency).c_str());
        given.SetPaymentTemplateType(templateUserDefined);
        given.SetVendor(Agency(agency));
        given.SetAgencyAccountNumber(number.c_str());
        EXPECT_EQ(given.Save(), Result::ok);
        return given.GetRecNum();
    }
    // Once others have changed the record, that is told first.
    static bool SavesAtLast(CCPayItem& item) {
        return item.Save() == Result::ok || item.Save() == Result::ok;
    }
    template <class Step>
    const Step& Any(const std::vector<Step>& steps) {
        return steps[m_random() % steps.size()];
    }

    // The fixed seed gives the same walks on every run. One more or one fewer draw changes all
    // walks after it.
    std::mt19937 m_random{7};

  private:
    std::map<std::string, int> m_agencies;
};

}  // namespace

TEST_F(TemplateChangesTest, OnlyWhatWasEnteredGoesAlong) {
    const int own = Give(0, "First", "1"), other = Give(0, "Second", "2"), blank = Give(0, "", "");
    enum Start { bare, ofTemplate, ofItself };
    for (int walk = 0; walk < 400; ++walk) {
        // Undoes what the walk before saved to the templates, since the models below start from
        // these values.
        Give(own, "First", "1"), Give(other, "Second", "2"), Give(blank, "", "");
        const std::string name = "Item " + std::to_string(walk);
        CCPayItem stored(AddItem(name.c_str(), PAYITEM_DEDUCTION), featurePlain);
        const Start start = Any<Start>({bare, ofTemplate, ofItself});
        const int paidBy = start == ofTemplate ? own : nowhere;
        stored.SetPaymentTemplate(CPaymentTemplate(paidBy, featurePlain));
        if (start == ofItself) stored.SetTaxAuthority(Agency("First")), stored.SetStateID("1");
        // Save would give the item a template of its own; written this way, one without a template
        // stays so and matches a model that starts nowhere.
        EXPECT_TRUE(stored.WriteToDisk());
        const bool isNew = m_random() % 2;
        CCPayItem item(isNew ? newRecNum : stored.GetRecNum(), featurePlain);
        if (isNew) {
            ASSERT_EQ(item.DuplicateItself(stored), Result::ok);
            item.SetName((name + " again").c_str());
        }

        Field agency({{own, "First"}, {other, "Second"}, {blank, ""}}, isNew, paidBy,
                     start == bare ? "" : "First");
        Field number({{own, "1"}, {other, "2"}, {blank, ""}}, isNew, paidBy,
                     start == bare ? "" : "1");
        std::string steps = std::to_string(start) + (isNew ? " new" : " stored");
        const auto step = [&](const std::string& what) { steps += ", " + what; };
        for (int count = m_random() % 8; count > 0; --count) {
            // The three are drawn in every step, whether the case uses them or not.
            const int paidBy = Any<int>({own, other, blank, nowhere});
            const std::string payee = Any<std::string>({"", "First", "Second", "Third"});
            const std::string digit = Any<std::string>({"", "1", "2", "3"});
            switch (m_random() % 10) {
                case 0:
                    step("agency " + payee);
                    ASSERT_EQ(item.SetTaxAuthority(Agency(payee)), Result::ok);
                    agency.Enter(payee);
                    break;
                case 1:
                    step("number " + digit);
                    ASSERT_EQ(item.SetStateID(digit.c_str()), Result::ok);
                    number.Enter(digit);
                    break;
                case 2:
                    if (paidBy == nowhere || agency.HasLeft(paidBy)) break;
                    step("elsewhere " + std::to_string(paidBy) + " " + payee + " " + digit);
                    Give(paidBy, payee, digit);
                    agency.ChangeElsewhere(paidBy, payee);
                    number.ChangeElsewhere(paidBy, digit);
                    // Makes the item take up the change at once, as the comparison after the step
                    // expects.
                    item.FollowPaymentTemplate();
                    break;
                case 3: {
                    step("failing");
                    // The models are not told, so a failed save must leave the item showing what
                    // it did before.
                    const FailingCommits failing;
                    ASSERT_NE(item.Save(), Result::ok);
                    break;
                }
                case 4: {
                    step("rolled back");
                    // Takes back the save at the end of the block. The entries must then count as
                    // unsaved again, even though the item gets another change after that save.
                    const DBMgr::DMTransactionHelper larger;
                    ASSERT_TRUE(SavesAtLast(item)) << steps;
                    item.SetLimit(Cents(-walk - count));
                    break;
                }
                case 5:
                    step("saved");
                    ASSERT_TRUE(SavesAtLast(item)) << steps;
                    agency.Save();
                    number.Save();
                    break;
                default:
                    step("template " + std::to_string(paidBy));
                    ASSERT_EQ(item.SetPaymentTemplate(CPaymentTemplate(paidBy, featurePlain)),
                              Result::ok);
                    agency.MoveTo(paidBy);
                    number.MoveTo(paidBy);
            }
            ASSERT_EQ(item.GetTaxAuthority().GetName(), agency.Shown()) << steps;
            ASSERT_EQ(item.GetStateID(), number.Shown()) << steps;
        }
        ASSERT_TRUE(SavesAtLast(item)) << steps;
        agency.Save();
        number.Save();
        // Also covers templates that the item only passed through, which must have kept their
        // values.
        for (const int paidBy : {own, other, blank}) {
            const CPaymentTemplate now(paidBy, featurePlain);
            ASSERT_EQ(now.GetVendor().GetName(), agency.At(paidBy)) << steps;
            ASSERT_EQ(now.GetAgencyAccountNumber(), number.At(paidBy)) << steps;
        }
    }
}

TEST_F(TemplateChangesTest, WhatWasEnteredIsSavedWhateverHappensMeanwhile) {
    const int own = Give(0, "First", "1"), other = Give(0, "Second", "2");
    const auto make = [&](const char* name, int paidBy, FeatureType feature = featurePlain) {
        CCPayItem made(AddItem(name, PAYITEM_DEDUCTION), featurePlain);
        made.SetPaymentTemplate(CPaymentTemplate(paidBy, featurePlain));
        EXPECT_TRUE(made.WriteToDisk());
        return std::make_unique<CCPayItem>(made.GetRecNum(), feature);
    };

    // The template that was made for it is rolled back.
    const auto dues = make("Dues", nowhere);
    {
        const DBMgr::DMTransactionHelper rolledBack;
        EXPECT_EQ(dues->Save(), Result::ok);
        dues->SetStateID("3");
    }
    // Has to make a template once more, since the first went with the rollback, and give it the
    // "3" entered in between.
    EXPECT_EQ(dues->Save(), Result::ok);
    EXPECT_STREQ(dues->GetPaymentTemplate().GetAgencyAccountNumber(), "3");
    CCPayItem added(newRecNum, featurePlain);
    added.SetName("Added");
    added.SetPayItemType(PAYITEM_DEDUCTION);
    added.FixDiskRecord();
    added.SetStateID("4");
    {
        const DBMgr::DMTransactionHelper rolledBack;
        EXPECT_EQ(added.SetupPaymentTemplate(), Result::ok);
    }
    // Returns to the number entered before the rollback. It equals what the lost template had, yet
    // it must reach the new one.
    for (const char* number : {"5", "4"}) added.SetStateID(number);
    EXPECT_EQ(added.Save(), Result::ok);
    EXPECT_STREQ(added.GetStateID(), "4");

    EXPECT_TRUE(added.GetPaymentTemplate().IsValid()) << "made again";

    // So is that of the element from which it was copied.
    const auto source = make("Source", nowhere);
    CCPayItem again(newRecNum, featurePlain);
    {
        const DBMgr::DMTransactionHelper rolledBack;
        source->SetStateID("5");
        EXPECT_EQ(source->SetupPaymentTemplate(), Result::ok);
        EXPECT_EQ(source->Save(), Result::ok);
        EXPECT_EQ(again.DuplicateItself(*source), Result::ok);
    }
    // The copy took over a template that no longer exists, so its save has to make one with the
    // same number, "5".
    again.SetName("Again");
    EXPECT_EQ(again.Save(), Result::ok) << CCPayItem::LastFailure();
    EXPECT_STREQ(again.GetPaymentTemplate().GetAgencyAccountNumber(), "5");

    // Such a template's number may go to another one.
    const auto moved = make("Moved", own);
    {
        const DBMgr::DMTransactionHelper rolledBack;
        moved->SetStateID("6");
        moved->SetPaymentTemplate(CPaymentTemplate(Give(0, "Third", "3"), featurePlain));
    }
    const int next = Give(0, "Third", "7");
    // The item still holds "6" from before it moved. If it took the new template for its own
    // because the number matches, this save would overwrite the "7".
    EXPECT_EQ(moved->Save(), Result::ok);
    EXPECT_STREQ(CPaymentTemplate(next, featurePlain).GetAgencyAccountNumber(), "7");
    EXPECT_STREQ(moved->GetStateID(), "6");

    // What was saved before it moved stays with the former template, also after a rollback.
    const auto tax = make("Tax", own);
    {
        const DBMgr::DMTransactionHelper rolledBack;
        tax->SetStateID("8");
        EXPECT_EQ(tax->Save(), Result::ok);
        tax->SetPaymentTemplate(CPaymentTemplate(other, featurePlain));
    }
    // The "8" was saved while the item was with the first template. If the rollback made it an
    // entry again that went along, it would replace the "2" here.
    EXPECT_EQ(tax->Save(), Result::ok);
    EXPECT_STREQ(CPaymentTemplate(other, featurePlain).GetAgencyAccountNumber(), "2");

    // The list's own command writes the element.
    tax->SetStateID("9");
    EXPECT_TRUE(EdListChangeActiveStatus(0, tax.get(), 0, setInactive));
    EXPECT_STREQ(CPaymentTemplate(other, featurePlain).GetAgencyAccountNumber(), "9");

    // Another element gives it the same template.
    const auto fees = make("Fees", own);
    const ElementWriteLock lock(*fees);
    fees->SetPaymentTemplate(CPaymentTemplate(other, featurePlain));
    fees->SetTaxAuthority(Agency("First"));
    CCPayItem elsewhere(fees->GetRecNum(), featurePlain);
    elsewhere.SetPaymentTemplate(CPaymentTemplate(other, featurePlain));
    EXPECT_EQ(elsewhere.Save(), Result::ok);
    // The stored item already has this template by now, so the move is no longer a change. The
    // agency entered with it must be written all the same.
    EXPECT_EQ(fees->Save(), Result::ok);
    EXPECT_EQ(CPaymentTemplate(other, featurePlain).GetVendor(), Agency("First"));

    // A copy of the element is saved in its place.
    const auto club = make("Club", own, featureSeparateEdit);
    club->SetTaxAuthority(Agency("Third"));
    // The copy has to carry the entry itself, not just the value that shows. Its save leaves
    // "Third" with the first template, on which the last check relies.
    CCPayItem copy(*club);
    EXPECT_EQ(copy.Save(), Result::ok);
    EXPECT_EQ(CPaymentTemplate(own, featurePlain).GetVendor(), Agency("Third"));

    // What went with a type that has no agency doesn't come back.
    CCPayItem typed(newRecNum, featurePlain);
    typed.SetName("Typed");
    typed.SetPayItemType(PAYITEM_DEDUCTION);
    typed.FixDiskRecord();
    typed.SetTaxAuthority(Agency("First"));
    // Going through the addition drops the agency "First". If it came back with the deduction, the
    // save below would write it over "Third".
    for (const PayItemTypeType type : {PAYITEM_ADDITION, PAYITEM_DEDUCTION}) {
        typed.SetPayItemType(type);
        typed.FixDiskRecord();
    }
    typed.SetPaymentTemplate(CPaymentTemplate(own, featurePlain));
    EXPECT_EQ(typed.Save(), Result::ok);
    EXPECT_EQ(CPaymentTemplate(own, featurePlain).GetVendor(), Agency("Third"));
}
