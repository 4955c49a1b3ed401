// What is measured of names alone: the memory of their rows, saving a changed customer, opening its
// form, and finding one in a drop-down.
#include "bench/list_bench.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "lists/names/name_form_objects.h"
#include "platform/choicebook/prefs.h"
#include "platform/formsmith/list_choices.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/list_search.h"

namespace {

// Adds to the common measures what concerns customers. MeasureOneElement runs those of the base
// class first, then collects the customers that the later ones pick from by round.
class NameBench final : public ListBench {
  public:
    NameBench(const std::string& folder, int length, Figures& figures)
        : ListBench(GetNameListPtr(), folder, length, figures) {}

  private:
    void Complete(CAbstractEdListElement& element) override;
    void MeasureWholeList() override { MeasureWholeListAndMemory(); }
    void MeasureOneElement() override;
    void MeasureFinding();
    // From anywhere in the list; in each of many rounds another, where there are so many.
    int Customer(int round) const { return m_customers[round * m_customers.size() / manyRounds]; }

    std::vector<int> m_customers;  // those that the moves before have left at the top level
};

// Derives the details from the number in the name: "Entry 42" would get 42 Elm Street and the
// telephone 555-42. A name without a space is used whole, since npos + 1 wraps round to 0.
void NameBench::Complete(CAbstractEdListElement& element) {
    auto& name = static_cast<CName&>(element);
    const std::string text = name.GetName(), number = text.substr(text.find(' ') + 1);
    Check(name.SetWholeAddr((text + "\n" + number + " Elm Street\nSalem, OR 97301").c_str()) == 0 &&
              name.SetTel1(("555-" + number).c_str()) == 0 &&
              name.SetEmail(("office@entry" + number + ".example").c_str()) == 0,
          "Entering");
}

void NameBench::MeasureFinding() {
    const short customers = OvEnumerations::NAME_CUSTOMER + 1;
    char name[1024];
    const auto measure = [this](const char* what, const auto& step) {
        MeasureChange(what, step, manyRounds);
    };
    // Resolve has to turn the typed text into the record number in place, which is what the
    // comparison checks.
    measure("Finding a typed name in a drop-down", [&](int round) {
        ListChoices choices(m_list);
        choices.view = customers;
        FormValue entered = std::string(Get(Customer(round))->GetQualifiedName(name));
        Check(choices.Resolve(entered) && entered == FormValue(Customer(round)), "Finding");
    });
    measure("Querying a drop-down for a typed name", [&](int round) {
        constexpr short nameField = 3;
        CFilterBag filters = GetDefaultFilterBag(customers, m_list, false);
        filters.Add(std::make_unique<CPrefixFilter>(1, nameField, Get(Customer(round))->GetName()));
        ElfListType offered(m_list, customers, std::move(filters));
        FillElfListElements(offered);
        // A prefix can match more than one name, as "Entry 1" also begins "Entry 10", so the check
        // looks for the customer among those offered and does not expect a single result.
        Check(std::ranges::count(offered.m_elements, Customer(round)) == 1, "Querying");
    });
    measure("Opening the customer form", [&](int round) {
        FormWinTag* form = EdListDoEdit(m_list, customers, Customer(round));
        Check(form && form->id == NameForm::customerForm && FormWinClose(form, saveNothing, 0),
              "Opening the form");
    });
}

void NameBench::MeasureOneElement() {
    ListBench::MeasureOneElement();
    // Looks at the first element of each stretch of "family" elements and keeps it if it has no
    // parent.
    for (int whole = m_first; whole < m_first + m_length; whole += family) {
        if (m_list->GetHeader(whole)->GetParent() == 0) m_customers.push_back(whole);
    }
    MeasureFinding();
    const auto phoneOf = [](int round) { return "555-" + std::to_string(round); };
    m_figures.Compare(
        "Saving a changed customer / its row", Figures::nearPlainLast, manyRounds,
        [&](int round) {
            CName customer(Customer(round), featurePlain);
            Check(customer.SetTel1(phoneOf(round).c_str()) == Result::ok, "Entering");
            Save(customer);
        },
        [&](int round) {
            const std::string row = " WHERE recnum = " + std::to_string(Customer(round));
            m_plain->Run("BEGIN IMMEDIATE");
            // Reads the row as well, so that the baseline is charged for more than the write, and
            // fails if the customer has no row. BEGIN is run separately because Read handles a
            // single statement.
            m_plain->Read("SELECT * FROM names" + row);
            m_plain->Run("UPDATE names SET change = change + 1, phone = '" + phoneOf(round) +
                         "', contact_value_1 = '" + phoneOf(round) + "'" + row + "; COMMIT");
        });
    // Each name gets it.
    const auto prefer = [](const std::function<void(PrefsTag&)>& change) {
        Check(PrefsChange(change).Succeeded(), "Changing the preferences");
    };
    prefer([](PrefsTag& preferences) { preferences.SetUseMultiCurrency(true); });
    // Gets its record number when USD is found; from then on it is valid, and the step returns
    // true.
    CCurrency dollar(featurePlain);
    AnyElement<CCurrency>(0, [&](const CCurrency& each) {
        if (std::string_view(each.GetCode()) == "USD") dollar.SetRecNum(each.GetRecNum());
        return dollar.IsValid();
    });
    m_figures.Add("Choosing the home currency", Figures::wholeList, Seconds([&] {
                      prefer([&](PrefsTag& chosen) { chosen.SetHomeCurrency(dollar); });
                  }));
}

}  // namespace

std::unique_ptr<ListBench> MakeNameBench(const std::string& folder, int length, Figures& figures) {
    return std::make_unique<NameBench>(folder, length, figures);
}
