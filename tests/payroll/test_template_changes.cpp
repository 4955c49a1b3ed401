// Payroll items that get other payment templates while they are edited, beside a plain model of
// what each template then has.
#include <map>
#include <optional>
#include <random>

#include "lists/names/el_cname.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "tests/payroll/payroll.h"

namespace {

constexpr int nowhere = 0;

// The agency or the number of an edited item, and of the templates that it may get.
class Field {
  public:
    Field(std::map<int, std::string> there, bool isNew, int home, std::string own)
        : m_there(std::move(there)), m_isNew(isNew), m_home(home), m_at(home), m_own(own) {}

    std::string Shown() const { return m_entered.value_or(Unentered()); }
    void Enter(const std::string& value) {
        if (value == Shown()) return;
        m_entered.reset();
        if (value != Unentered()) m_entered = value;
    }
    void MoveTo(int paidBy) {
        if (paidBy == m_at) return;
        if (m_at == m_home && m_home != nowhere) m_own = m_there.at(m_home);
        // A new item doesn't empty the next template, and is left without what was taken away.
        if (m_isNew && m_entered == "") m_own.clear();
        const bool isBack = !m_isNew && m_at == m_home && m_entered == m_own;
        if (isBack || (m_isNew && m_entered == "")) m_entered.reset();
        m_at = paidBy;
    }
    std::map<int, std::string> Save() {
        if (m_at != nowhere) m_there[m_at] = Shown();
        return m_there;
    }

  private:
    // An item that had no template gives what it has for itself to one that lacks it.
    std::string Unentered() const {
        if (m_at == nowhere) return m_own;
        const std::string& there = m_there.at(m_at);
        return there.empty() && m_home == nowhere ? m_own : there;
    }

    std::map<int, std::string> m_there;
    const bool m_isNew;
    const int m_home;
    int m_at;
    std::string m_own;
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
        m_agencies[""] = nowhere;
    }

    CName Agency(const std::string& name) const { return CName(m_agencies.at(name), featurePlain); }
    int Give(int paidBy, const std::string& agency, const std::string& number) const {
        CPaymentTemplate given(paidBy, featurePlain);
        if (given.IsNew()) given.SetName(("Of " + agency).c_str());
        given.SetPaymentTemplateType(templateUserDefined);
        given.SetVendor(Agency(agency));
        given.SetAgencyAccountNumber(number.c_str());
        EXPECT_EQ(given.Save(), Result::ok);
        return given.GetRecNum();
    }
    template <class Step>
    const Step& Any(const std::vector<Step>& steps) {
        return steps[m_random() % steps.size()];
    }

    std::mt19937 m_random{7};

  private:
    std::map<std::string, int> m_agencies;
};

}  // namespace

TEST_F(TemplateChangesTest, OnlyWhatWasEnteredGoesAlong) {
    const int own = Give(0, "First", "1"), other = Give(0, "Second", "2"), blank = Give(0, "", "");
    enum Start { bare, ofTemplate, ofItself };
    for (int walk = 0; walk < 400; ++walk) {
        Give(own, "First", "1"), Give(other, "Second", "2"), Give(blank, "", "");
        const std::string name = "Item " + std::to_string(walk);
        CCPayItem stored(AddItem(name.c_str(), PAYITEM_DEDUCTION), featurePlain);
        const Start start = Any<Start>({bare, ofTemplate, ofItself});
        if (start == ofTemplate) stored.SetPaymentTemplate(CPaymentTemplate(own, featurePlain));
        if (start == ofItself) stored.SetTaxAuthority(Agency("First")), stored.SetStateID("1");
        EXPECT_TRUE(stored.WriteToDisk());
        const bool isNew = m_random() % 2;
        CCPayItem item(isNew ? newRecNum : stored.GetRecNum(), featurePlain);
        if (isNew) {
            ASSERT_EQ(item.DuplicateItself(stored), Result::ok);
            item.SetName((name + " again").c_str());
        }

        const int home = start == ofTemplate ? own : nowhere;
        Field agency({{own, "First"}, {other, "Second"}, {blank, ""}}, isNew, home,
                     start == bare ? "" : "First");
        Field number({{own, "1"}, {other, "2"}, {blank, ""}}, isNew, home,
                     start == bare ? "" : "1");
        std::string steps = isNew ? "new" : "stored";
        for (int count = m_random() % 6; count > 0; --count) {
            if (m_random() % 2) {
                const int paidBy = Any<int>({own, other, blank, nowhere});
                steps += ", template " + std::to_string(paidBy);
                EXPECT_EQ(item.SetPaymentTemplate(CPaymentTemplate(paidBy, featurePlain)),
                          Result::ok);
                agency.MoveTo(paidBy);
                number.MoveTo(paidBy);
            } else if (m_random() % 2) {
                const std::string entered = Any<std::string>({"", "First", "Second", "Third"});
                steps += ", agency " + entered;
                EXPECT_EQ(item.SetTaxAuthority(Agency(entered)), Result::ok);
                agency.Enter(entered);
            } else {
                const std::string entered = Any<std::string>({"", "1", "2", "3"});
                steps += ", number " + entered;
                EXPECT_EQ(item.SetStateID(entered.c_str()), Result::ok);
                number.Enter(entered);
            }
            if (m_random() % 4 == 0) {
                steps += ", failing";
                const FailingCommits failing;
                EXPECT_NE(item.Save(), Result::ok);
            }
            ASSERT_EQ(item.GetTaxAuthority().GetName(), agency.Shown()) << start << ": " << steps;
            ASSERT_EQ(item.GetStateID(), number.Shown()) << start << ": " << steps;
        }
        ASSERT_EQ(item.Save(), Result::ok);
        const std::map<int, std::string> agencies = agency.Save(), numbers = number.Save();
        for (const int paidBy : {own, other, blank}) {
            const CPaymentTemplate now(paidBy, featurePlain);
            ASSERT_EQ(now.GetVendor().GetName(), agencies.at(paidBy)) << start << ": " << steps;
            ASSERT_EQ(now.GetAgencyAccountNumber(), numbers.at(paidBy)) << start << ": " << steps;
        }
    }
}
