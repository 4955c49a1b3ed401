// What the editor of a price rule holds apart from the rule: its conditions as rows of the form,
// its value taken apart into size, kind and direction, its rounding and its custom prices. The rule
// gets them when it is saved.
#pragma once

#include <array>
#include <map>
#include <set>

#include "lists/currency/el_ccurrency.h"
#include "lists/currency/home_currency.h"
#include "lists/items/el_ccategory.h"
#include "lists/jobs/el_cjobtype.h"
#include "lists/names/el_cname.h"
#include "lists/pricing/el_cpricerule.h"
#include "lists/pricing/price_rule_form.h"
#include "lists/sites/el_csite.h"
#include "lists/small/el_cntyp.h"
#include "lists/small/el_cproj.h"
#include "lists/small/el_csrep.h"
#include "platform/choicebook/prefs.h"
#include "platform/filewarden/committed.h"

inline constexpr int MAX_PR_CONDITIONS = 11;

// A condition as its row shows it. Only the members that its kind and choice ask for count.
struct OnePriceRuleCondition {
    static constexpr int noChoice = 0;
    // The kind of a stored condition on a class while the company uses no classes. Its row shows
    // nothing, and the rule keeps it until a person deletes or changes it.
    static constexpr int classNotShown = -1;

    OnePriceRuleCondition();
    // False when it names something that is gone.
    bool Load(const CEntitiesMgr& stored);
    // Its type is 0 when there is nothing to store.
    CEntitiesMgr Store() const;
    ResultCode Validate() const;
    // An element is gone. The survivor of a merge takes its place; 0 is none. Answers whether the
    // condition has named it.
    bool Follow(const EdListTag* list, int gone, int survivor);

    bool IsAboutItems(int choice) const {
        return kind == PriceCondition::items && itemChoice == choice;
    }
    bool IsAboutCustomers(int choice) const {
        return kind == PriceCondition::customers && customerChoice == choice;
    }
    bool IsAboutClass() const {
        return kind == PriceCondition::classOfLine || kind == classNotShown;
    }

    int kind = PriceCondition::items;
    // A column of the stored condition; or its type, for job types and custom fields.
    int itemChoice = noChoice, customerChoice = noChoice;
    std::set<int> items, customers;
    // All that the stored condition had picked are gone.
    bool noItemsLeft = false, noCustomersLeft = false;
    int itemType;
    int itemField = -1, customerField = -1;
    Util::TString fieldValue;
    CSite site{featurePlain};
    CSalesRep salesRep{featurePlain};
    CJobType jobType{featurePlain};
    CClass lineClass{featurePlain};
    CName vendor{featurePlain};
    CCustType customerType{featurePlain};
    CCategory category{featurePlain};
};

class PriceRuleEdit : CNotify<CNotifyDataEdListElementForUI>, CNotify<DBMgr::CNotifyDataCommitted> {
  public:
    using CustomPrices = std::map<int, BalType>;

    struct Rounding {
        OvEnumerations::RoundingMethodType method = OvEnumerations::ROUND_NONE;
        BalType roundTo, offset;

        bool operator==(const Rounding&) const = default;
        bool IsOffsetTooLarge() const;
    };

    explicit PriceRuleEdit(CPriceRule& rule) : m_rule(rule) {}

    // -- The rule (priceruleedit.cpp)
    void LoadFromPriceRule(const CPriceRule& rule, bool isAlwaysChanged);
    void Store(PriceRuleType& record) const;
    // An amount that was in the home currency still is.
    void FollowHomeCurrency(const CNotifyDataPrefsChanged& change);
    // Also when a person has emptied the field.
    int GetCurrencyId() const;
    bool IsChanged() const;
    ResultCode ValidateConditions() const;
    // Of the items that the conditions leave; only these are saved.
    CustomPrices GetShownCustomPrices() const;
    // A blank price removes the item's.
    void SetItemCustomPriceMap(const CustomPrices& prices);
    // The first row in use with that choice, or null.
    const OnePriceRuleCondition* FindItemRow(int choice) const;

    static OvEnumerations::PriceRoundChoiceType GetRoundChoice(const Rounding& rounding);
    static ResultCode ApplyRoundChoice(int choice, Rounding& rounding);

    // -- The form (priceruleedit_form.cpp)
    std::vector<FormBinding> GetBindings();
    // The form shows a rule from now on.
    void Show(FormWinTag* form);
    void OnChanged(short object);
    void AddRow();
    void InsertRow(int after);
    void DeleteRow(int position);
    void EditCustomPrices();

  private:
    // It shows the rounding.
    friend class CPriceRule;

    struct Row {
        PriceRuleEdit* owner = nullptr;
        int position = 0;
        FormMgrTag* form = nullptr;

        OnePriceRuleCondition& Data() const { return owner->m_conditions[position]; }
        short Id(short object) const {
            return static_cast<short>(object + position * PriceRuleForm::rowStep);
        }
    };

    static std::int64_t PriceRuleConditionListSubFormProc(FormMgrTag* form, FormEventType event,
                                                          FormObjTag*, short, std::int64_t,
                                                          std::int64_t);
    static std::int64_t PriceRuleConditionSubFormProc(FormMgrTag* form, FormEventType event,
                                                      FormObjTag*, short object, std::int64_t,
                                                      std::int64_t);
    void OnNotify(const CNotifyDataEdListElementForUI* change) override;
    void OnNotify(const DBMgr::CNotifyDataCommitted* committed) override;
    void FollowWhatIsGone();

    std::span<const OnePriceRuleCondition> InUse() const {
        return std::span(m_conditions).first(m_conditionsInUse);
    }
    // By how much a value changes prices, whichever way and whatever of.
    static BalType SizeOf(const BalType& value);
    BalType GetSignedValue() const;
    void FollowUnit();
    bool SetUpRow(Row& row);
    void OnRowChanged(const Row& row, short object);
    void OnRowClicked(const Row& row, short object);
    void ShowRow(const Row& row);
    void AdjustEntities(const Row& row);
    void RefreshConditionRows();
    void RefreshCustomPricesText();
    short EditCustomRounding();

    CPriceRule& m_rule;
    FormWinTag* m_form = nullptr;
    std::array<Row, MAX_PR_CONDITIONS> m_rows;

    std::array<OnePriceRuleCondition, MAX_PR_CONDITIONS> m_conditions;
    int m_conditionsInUse = 0;
    // Of the items that were picked.
    bool m_includesSubItems = false, m_includesInactive = false;
    BalType m_value;  // neither negative nor a percentage
    short m_isHigher = 0, m_isAmount = 0, m_basedOn = 0;
    Rounding m_rounding;
    OvEnumerations::PriceRoundChoiceType m_roundChoice{}, m_shownRoundChoice{};
    CCurrency m_currency{featurePlain};
    FormCurrencyFollower m_currencyFollower;
    CustomPrices m_customPrices;

    // By list and record number, with the survivor of a merge or 0. It may still be rolled back.
    std::map<std::pair<EdListTag*, int>, int> m_gone;

    // What would have been stored right after loading.
    PriceRuleType m_loaded;
    bool m_isAlwaysChanged = false;
};

// Lets an open editor follow the preferences.
class HandlePrefChange final : CNotify<CNotifyDataPrefsChanged> {
  public:
    explicit HandlePrefChange(FormWinTag* form) : m_hFormWin(form) {}

  private:
    void OnNotify(const CNotifyDataPrefsChanged* change) override;

    FormWinTag* const m_hFormWin;
};
