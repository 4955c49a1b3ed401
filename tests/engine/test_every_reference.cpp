// Where two lists meet: what a record names, in itself or in its sub-rows, stays while it is named,
// and when it becomes one with another element, the record names that one. Which fields name
// elements is told by the layout tables.
#include <set>

#include "lists/items/el_citem.h"
#include "lists/pricing/el_cpricelevel.h"
#include "lists/pricing/item_qty_discount.h"
#include "lists/small/el_cterm.h"
#include "platform/choicebook/employee_template.h"
#include "platform/choicebook/preference_table.h"
#include "platform/rollbook/session.h"
#include "platform/rollbook/verify.h"
#include "platform/toolbench/record_layout.h"
#include "platform/wagetools/payroll_lock.h"
#include "platform/wageworks/employee_data.h"
#include "platform/wageworks/payroll_employee.h"
#include "tests/engine/every_list.h"

using namespace OvEnumerations;

namespace {

// The fields that hold sub-rows, from the outermost, and then the one that names an element.
using Reference = std::vector<const OVDataDict*>;

// Walks a layout depth first. The path is taken by value, so a deeper call extends its own copy,
// while found is one list for the whole walk.
void AddReferences(std::span<const OVDataDict> fields, Reference path,
                   std::vector<Reference>& found) {
    for (const OVDataDict& field : fields) {
        path.push_back(&field);
        // What is stored is a copy of the path as it stands, with the naming field last, so the
        // later push and pop don't touch it.
        if (KeepsRecords(field.GetNamedList()) && !field.IsParent()) found.push_back(path);
        // The path already ends with the field that holds the sub-rows, so what is found below
        // begins with it.
        if (field.subTable) AddReferences(field.subTable->fields, path, found);
        // Undoes the push, so that the next field of this level starts from the same prefix.
        path.pop_back();
    }
}

// Follows the path down from the record. Each field with a sub-table gets a new row, in which the
// next field is looked up, and the field without one takes the number. A path of two fields thus
// adds one row to the record and writes into that row.
void SetIn(const Reference& reference, void* record, int named) {
    void* holder = record;
    for (const OVDataDict* field : reference) {
        if (field->subTable) {
            holder = field->operations->addRow(field->In(holder), 0);
        } else {
            SetRecordNumber(*field, holder, named);
        }
    }
}

// The counterpart of SetIn, but it adds nothing: of the sub-rows it looks at the first alone. 0
// means that nothing is named, be it that the field is empty or that there is no row to hold it.
std::int64_t GetIn(const Reference& reference, const void* record) {
    const void* holder = record;
    for (const OVDataDict* field : reference) {
        if (!field->subTable) return GetRecordNumber(*field, holder);
        const std::vector<SubRow> rows = field->operations->getRows(field->In(holder));
        if (rows.empty()) return 0;
        holder = rows.front().data;
    }
    // Reached when the path has no field without a sub-table.
    return 0;
}

// Tells a failing reference apart in the trace. Sub-tables are followed by a dot, so a field c in
// the rows of t reads as "t.c".
std::string Describe(const Reference& reference) {
    std::string columns;
    for (const OVDataDict* field : reference) {
        columns += field->subTable ? std::string(field->subTable->name) + "." : field->column;
    }
    return columns;
}

}  // namespace

class EveryReferenceTest : public ListTest, public testing::WithParamInterface<ListRow> {};

// googletest makes this the suffix of the test's name, so it has to differ from list to list and
// hold nothing but letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(, EveryReferenceTest, testing::ValuesIn(EveryList()), [](const auto& row) {
    return std::string(EdListTypeToList(row.param.type)->m_description.name);
});

// For one reference after another, an element is saved that names merged. Then merged becomes one
// with survivor, and at last the named list is purged. After each step the naming element is read
// again to see which number it holds.
TEST_P(EveryReferenceTest, KeepsWhatItNamesAndFollowsItsMerge) {
    EdListTag* list = EdListTypeToList(GetParam().type);
    std::vector<Reference> references;
    AddReferences(*list->m_info, {}, references);
    for (const Reference& reference : references) {
        SCOPED_TRACE(Describe(reference));
        const EdListTypeType other = reference.back()->GetNamedList();
        const auto get = [&](int recNum) {
            return EdListInstantiateClass(EdListTypeToList(other), recNum, featurePlain);
        };
        // Both are of the list that the field names. The first is named and then merged into the
        // second.
        const auto merged = get(AddTo(other)), survivor = get(AddTo(other));
        // The captured number is set once, when the lambda is made, so one element is added here
        // and each call opens that same element anew. What element below still holds in memory
        // therefore can't hide what was saved.
        const auto naming = [&, recNum = AddTo(list->m_type)] {
            return EdListInstantiateClass(list, recNum, featurePlain);
        };
        // The object that naming() returns lives until the end of this expression, so its data
        // must be read within it and no pointer to it kept.
        const auto named = [&] { return GetIn(reference, naming()->GetDiskDataPtr()); };
        const auto element = naming();
        SetIn(reference, element->WritableRecord(), merged->GetRecNum());
        // SetIn writes straight into the record, past the setters, so both groups of fields have
        // to be marked as changed by hand before the write.
        element->SetDirty(userFieldsDirty, rowDataDirty);
        element->SetDirty(internalFieldsDirty, rowDataDirty);
        ASSERT_TRUE(element->WriteToDisk()) << Element::LastFailure();
        // A payroll item keeps only what its type has.
        if (list->m_type == EL_PAYITEM && named() == 0) continue;
        ASSERT_EQ(named(), merged->GetRecNum());

        // These don't become one.
        if (other == EL_WORKERS_COMP_CODE) continue;
        ASSERT_TRUE(merged->Merge(*survivor)) << Element::LastFailure();
        // Exchange rates and the stock at a site don't outlive what they are of.
        if (naming()->IsGone()) continue;
        // The naming element wasn't touched since its write, so the merge itself must have put the
        // new number there.
        EXPECT_EQ(named(), survivor->GetRecNum());

        // Only the named list is purged. An element that is still named has to outlast that.
        EXPECT_TRUE(EdListPurge({other}));
        if (naming()->IsGone()) continue;
        // Some accounts are named without being used. With them goes what names them.
        EXPECT_TRUE(!survivor->IsGone() || other == EL_ACCNT);
        // If the survivor went with the purge, the field must be 0 and not a number that no longer
        // stands for an element.
        EXPECT_EQ(named(), survivor->IsGone() ? 0 : survivor->GetRecNum());
    }
}

// The repair of a list clears what its elements name only when that was deleted.
TEST_P(EveryReferenceTest, StandsWhicheverListIsRepairedFirst) {
    // All references are saved first, then the named rows are taken away, then the lists are
    // repaired. So the naming list is repaired at a time when what it names is missing.
    EdListTag* list = EdListTypeToList(GetParam().type);
    std::vector<Reference> references;
    AddReferences(*list->m_info, {}, references);
    // Holds a pointer into references, so that vector must stay as it is once the first of these
    // is stored.
    struct Lost {
        EdListTag* list;
        int recNum, naming;
        const Reference* reference;
    };
    std::vector<Lost> all;
    const auto read = [&](int naming, const Reference& reference) {
        return GetIn(reference,
                     EdListInstantiateClass(list, naming, featurePlain)->GetDiskDataPtr());
    };
    for (const Reference& reference : references) {
        const EdListTypeType other = reference.back()->GetNamedList();
        // A payroll item gets the template that suits its type, whatever it had.
        if (list->m_type == EL_PAYITEM && other == EL_PAYMENT_TEMPLATE) continue;
        // A new pair for each reference, so that each naming element is checked for one field and
        // can't be spoiled by the next.
        const int recNum = AddTo(other), naming = AddTo(list->m_type);
        const auto element = EdListInstantiateClass(list, naming, featurePlain);
        SetIn(reference, element->WritableRecord(), recNum);
        element->SetDirty(userFieldsDirty, rowDataDirty);
        element->SetDirty(internalFieldsDirty, rowDataDirty);
        ASSERT_TRUE(element->WriteToDisk()) << Element::LastFailure();
        // What the save didn't keep can't be lost by a repair either, so it is left out.
        if (read(naming, reference) != recNum) continue;
        all.push_back({EdListTypeToList(other), recNum, naming, &reference});
    }
    // Deleted by SQL and not by DeleteElement, so the row is missing without ever having been
    // marked as deleted.
    for (const Lost& lost : all) {
        EXPECT_OK(Db().Execute("DELETE FROM " + std::string(lost.list->m_description.table) +
                               " WHERE recnum = " + std::to_string(lost.recNum)));
    }
    Reopen();
    person.messages.clear();
    // The naming list goes first, since that is the order in which it could clear a number whose
    // element isn't back yet. The named lists follow, some perhaps more than once.
    EdListVerify(list, true);
    for (const Lost& lost : all) EdListVerify(lost.list, true);
    for (const Lost& lost : all) {
        SCOPED_TRACE(Describe(*lost.reference));
        // Both halves count: the element is back under its old number, and the field still holds
        // that number.
        EXPECT_TRUE(EdListHasElement(lost.list, lost.recNum));
        EXPECT_EQ(read(lost.naming, *lost.reference), lost.recNum);
    }
    EXPECT_EQ(LastMessage(), "");
}

// Neither what was never saved nor what a rollback has taken away, whose number may be another's
// by then.
TEST_F(ListTest, NothingNamesWhatIsNotSaved) {
    // A name is made a customer here, because terms and a parent are set on it below. The employee
    // is therefore made with MakeFor and gets its type separately.
    const auto make = [](EdListTypeType type) {
        auto element = MakeFor(type);
        if (type == EL_NAME) {
            EXPECT_EQ(static_cast<CName&>(*element).SetType(NAME_CUSTOMER), Result::ok);
        }
        return element;
    };
    // The first round leaves the three elements unsaved. The second saves them in a transaction
    // that is then undone.
    for (const bool isLost : {false, true}) {
        SCOPED_TRACE(isLost);
        const auto terms = make(EL_TERM), parent = make(EL_NAME), shop = make(EL_CLASS);
        if (isLost) {
            // Ends with its block without a commit, which takes back the saves made within it.
            const DBMgr::DMTransactionHelper rolledBack;
            for (const auto& element : {terms.get(), parent.get(), shop.get()}) {
                ASSERT_FALSE(Result::Failed(element->Save()));
            }
        }
        // Saved after the rollback, these may get the very numbers that the lost ones had. A check
        // by number alone would then find a stranger and let it be named.
        for (const auto type : {EL_TERM, EL_NAME, EL_CLASS}) {
            ASSERT_FALSE(Result::Failed(make(type)->Save()));
        }
        const ElementRef named(*terms);
        // Even with another term in the list by now, the reference to the lost one must not yield
        // that term's number.
        EXPECT_FALSE(EdListHasElement(terms->GetList(), named.GetRecNum()));
        const auto customer = make(EL_NAME), employee = MakeFor(EL_NAME);
        auto& name = static_cast<CName&>(*customer);
        EXPECT_EQ(name.SetTerms(static_cast<CTerm&>(*terms)), ListResult::parentIsNew);
        EXPECT_EQ(name.SetParent(*parent), ListResult::parentIsNew);
        // Number 0 stands for no terms at all, so it is accepted where an unsaved element is
        // refused.
        EXPECT_EQ(name.SetTerms(CTerm(0, featurePlain)), Result::ok);
        auto& emma = static_cast<CName&>(*employee);
        ASSERT_EQ(emma.SetType(NAME_EMPLOYEE), Result::ok);
        EXPECT_EQ(CPayrollEmployee::DownCast(emma).SetClass(*shop), ListResult::parentIsNew);
    }
}

// Objects outlive the company they were read from, and another company is opened under them. What
// they hold unsaved must not get into the new file, while those without changes should go on with
// what the new file has.
TEST_F(ListTest, WhatIsHeldBesideARecordStaysInItsCompany) {
    const auto addLevel = [](const char* name) {
        CPriceLevel level(newRecNum, featurePlain);
        level.SetName(name);
        EXPECT_EQ(level.SetType(CPriceLevel::perItem), Result::ok);
        EXPECT_EQ(level.Save(), Result::ok);
        return level;
    };
    const BalType price = BalCreate(BalType::positive, 7, 0);
    // The copy is taken before a price is set, so level has a change waiting and idle has none.
    // That is what separates their saves below.
    CPriceLevel level = addLevel("Club"), idle(level);
    ASSERT_FALSE(Result::Failed(level.SetItemPrice(CItem(AddTo(EL_ITEM), featurePlain), price)));
    CItem discounted(AddTo(EL_ITEM), featurePlain);
    // A discount row waits unsaved beside the item's own record.
    discounted.GetQtyDiscounts().emplace_back();
    OVPLock payroll;
    ASSERT_TRUE(payroll.LockFeature(nullptr, true));
    const CTerm read(AddTo(EL_TERM), featurePlain);
    ASSERT_TRUE(read.ReadFromDisk());
    CloseCompany();
    // Both are made while no company is open: one from terms already read, the other new.
    CTerm copy(read), terms(newRecNum, featurePlain);
    terms.SetName("Net 30");
    CName customer(newRecNum, featurePlain);
    // With the company closed, the terms that were read count as unsaved like any others.
    EXPECT_EQ(customer.SetTerms(read), ListResult::parentIsNew);
    ASSERT_OK(CreateCompany(folder / "next.orv", "Ann"));
    addLevel("Trade");
    // The price and the discount were meant for the closed company, so these two saves must fail.
    EXPECT_TRUE(Result::Failed(level.Save()));
    EXPECT_TRUE(Result::Failed(discounted.Save()));
    EXPECT_FALSE(Result::Failed(idle.SetItemPrice(CItem(AddTo(EL_ITEM), featurePlain), price)));
    EXPECT_EQ(idle.Save(), Result::ok) << CPriceLevel::LastFailure();
    // The number that idle kept now belongs to the level added in the new company, so it shows
    // that name and no longer "Club".
    EXPECT_STREQ(idle.GetName(), "Trade");
    // The lock was taken in the first company and doesn't carry over to the next.
    EXPECT_FALSE(payroll.IsLocked());
    EXPECT_EQ(terms.Save(), Result::ok) << CTerm::LastFailure();
    while (GetTermListRef().GetFileCount() < read.GetRecNum()) AddTo(EL_TERM);
    // The loop before has filled the list up to that number, so the copy must show the new
    // company's terms. The next line rules out that both names are merely empty.
    EXPECT_STREQ(copy.GetName(), CTerm(read.GetRecNum(), featurePlain).GetName());
    EXPECT_STRNE(copy.GetName(), "");
}

// Of the list's view of that number; 0 leaves the kind as it is made.
std::unique_ptr<Element> AddOfKind(EdListTypeType list, short kind) {
    auto element = MakeFor(list);
    // Views count from 1 and abstract types from 0, so kind 3 sets view 3 and type 2.
    if (kind > 0) {
        element->SetTypeFromView(kind);
        element->SetAbstractType(static_cast<short>(kind - 1));
    }
    EXPECT_EQ(element->Save(), Result::ok) << Element::LastFailure();
    return element;
}

// Some preferences take only templates for a certain form, or codes for what is taxed.
template <class Prefer>
short FindFittingKind(EdListTypeType list, Prefer prefer) {
    // Kinds 0 to 19 are tried, and the first that is accepted is returned, or 20 if none is. Each
    // try leaves a saved element behind, and the last one accepted stays named by the preference.
    constexpr short kinds = 20;
    short kind = 0;
    while (kind < kinds && prefer(*AddOfKind(list, kind)).Failed()) ++kind;
    return kind;
}

// Preferences name elements too, and so does what new employees begin with.
TEST_F(ListTest, NoPreferenceNamesWhatIsGone) {
    std::vector<std::pair<std::string, EdListTypeType>> references;
    for (const Preference& preference : GetPreferences()) {
        if (preference.kind != Preference::element) continue;
        references.emplace_back(preference.GetNameOfValue(0), preference.list);
    }
    // The four lists that the template for new employees is tried with. They share one name, by
    // which prefer below knows that it has to fill the template and not a single preference.
    for (const auto list : {EL_CLASS, EL_WORKERS_COMP_CODE, EL_PAY_SCHEDULE, EL_PAYITEM}) {
        references.emplace_back(EmpTemplate::preference, list);
    }
    for (const auto& [name, list] : references) {
        SCOPED_TRACE(name + " of list " + std::to_string(list));
        // Makes the preference name the element, or nothing if its number is 0, and returns
        // whether the change was accepted.
        const auto prefer = [&](const ElementRef& element) {
            return PrefsChange([&](PrefsTag& all) {
                if (name != EmpTemplate::preference) {
                    return all.SetText(name, std::to_string(element.GetRecNum()));
                }
                EmpType payroll;
                payroll.earnings.emplace_back();
                // Only fields of the element's own list get its number. The others stay as they
                // were made.
                payroll.ForEachReference([&](EdListTypeType named, std::int32_t& recNum) {
                    if (named == element.GetEdListType()) recNum = element.GetRecNum();
                });
                all.CopyToEmpTemplate(payroll);
            });
        };
        const PrefsTag& preferences = *PrefGetPrefHandle();
        // Found once and used for all three elements, so that a refusal later on isn't due to a
        // wrong kind.
        const short kind = FindFittingKind(list, prefer);
        const auto deleted = AddOfKind(list, kind), merged = AddOfKind(list, kind),
                   survivor = AddOfKind(list, kind);
        ASSERT_OK(prefer(*deleted));
        ASSERT_TRUE(preferences.Names(*deleted));
        // Some preferences keep what they name.
        const bool isGone = deleted->DeleteElement();
        // Exactly one must hold: either the element was deleted and the preference let go of it,
        // or the deletion was refused and it is still named.
        EXPECT_NE(isGone, preferences.Names(*deleted));

        ASSERT_OK(prefer(*merged));
        if (list != EL_WORKERS_COMP_CODE) {
            EXPECT_TRUE(merged->Merge(*survivor)) << Element::LastFailure();
            EXPECT_TRUE(preferences.Names(*survivor) && !preferences.Names(*merged));
        }
        OtherUser ben(path);
        // Marked as deleted by another user, so this program hasn't taken part in the deletion.
        ChangeAs(ben, survivor->GetList(), survivor->GetRecNum(), "deleted = 1");
        // The preference is emptied first. Otherwise the check after the refusal couldn't tell an
        // old value from one that was wrongly taken.
        ASSERT_OK(prefer(ElementRef(list)));
        EXPECT_NE(prefer(*survivor).GetMessage().find("has been deleted"), std::string::npos);
        EXPECT_FALSE(preferences.Names(*survivor));
    }
}

TEST_F(ListTest, WhatAPreferenceNamesComesBackFitForNewEntries) {
    std::set<EdListTypeType> tried;
    for (const Preference& preference : GetPreferences()) {
        const EdListTypeType type = preference.list;
        // The kind is tested before the insert, so a preference of another kind doesn't use up its
        // list. Each list is tried with the first preference that names an element of it.
        if (preference.kind != Preference::element || !tried.insert(type).second) continue;
        SCOPED_TRACE(preference.GetNameOfValue(0));
        EdListTag* list = EdListTypeToList(type);
        const auto prefer = [&](const ElementRef& element) {
            return PrefsChange([&](PrefsTag& all) {
                return all.SetText(preference.GetNameOfValue(0),
                                   std::to_string(element.GetRecNum()));
            });
        };
        // The search has already run when the element is added, so lost is the number of the
        // newest one.
        const int lost = AddOfKind(type, FindFittingKind(type, prefer))->GetRecNum();
        const std::string recNum = std::to_string(lost);
        ASSERT_OK(prefer(ElementRef(type, lost)));
        EXPECT_OK(Db().Execute("DELETE FROM " + std::string(list->m_description.table) +
                               " WHERE recnum = " + recNum));
        Reopen();
        person.messages.clear();
        EdListVerify(list, true);
        const auto found = EdListInstantiateClass(list, lost, featurePlain);
        // It isn't enough that the record is back: a hidden one couldn't be chosen for new
        // entries.
        EXPECT_FALSE(found->IsGone() || found->GetIsHidden());
        EXPECT_TRUE(PrefGetPrefHandle()->Names(*found));
        EXPECT_EQ(LastMessage(), "");
    }
}

// Files of older versions can have such a template.
TEST_F(ListTest, TheRestOfATemplateChangesThoughItNamesWhatIsGone) {
    const int shop = AddTo(EL_CLASS), fridays = AddTo(EL_PAY_SCHEDULE);
    // The template is read whole, changed in one place and written back whole, so what it named
    // before is written again each time.
    const auto change = [](const auto& fill) {
        return PrefsChange([&](PrefsTag& all) {
            EmpType payroll;
            all.CopyFromEmpTemplate(payroll);
            fill(payroll);
            all.CopyToEmpTemplate(payroll);
        });
    };
    ASSERT_OK(change([&](EmpType& payroll) { payroll.empClass = shop; }));
    OtherUser ben(path);
    ChangeAs(ben, EdListTypeToList(EL_CLASS), shop, "deleted = 1");
    // This writes the deleted class back along with the schedule, and must still be accepted.
    ASSERT_OK(change([&](EmpType& payroll) { payroll.paySchedule = fridays; }));
    // The template names the schedule now, so the deletion has to get past a template that still
    // holds the deleted class.
    EXPECT_TRUE(EdListInstantiateClass(EdListTypeToList(EL_PAY_SCHEDULE), fridays, featurePlain)
                    ->DeleteElement())
        << Element::LastFailure();
}
