// The edit-list side of price rules, and what a rule does for its editor.
#include "frame/user_action.h"
#include "lists/currency/currency_column.h"
#include "lists/customfields/customfieldsdatatype.h"
#include "lists/pricing/bal_type_rounder.h"
#include "lists/pricing/priceruleedit.h"
#include "lists/pricing/priceruleexecuter.h"
#include "platform/basekit/ops.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/eventtally/functions.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/formsmith/field_texts.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_window.h"

using namespace PriceRuleForm;

namespace {

// The table in InitEntries also uses plain numbers, and endField is 18, so a new field needs a
// number that is free in all three places.
enum Field : short {
    valueText = 6,
    description = 7,
    roundTo = 9,
    roundingMethod = 11,
    currency = 12,
    type = 13,
    basedOn = 15,
};
enum MenuItem : short {
    rulesByCustomer = 3097,
    pricesOfRule = 6705,
    pricesByItem = 6709,
    pricesByRule = 6711
};
constexpr short noCurrencyText = 11, unknownCurrencyText = 12;
constexpr short labels = 14351, duplicatePrefix = 158;
constexpr std::size_t longestDuplicateName = 31;
constexpr int currencyColumnAdded = 2600;
constexpr int toDateFormat = 1;

// Casts straight back from void*, which is right because InitEditState hands out a PriceRuleEdit*.
// There is no test for null, so a caller that may have no state checks first.
PriceRuleEdit& AsEdit(void* state) { return *static_cast<PriceRuleEdit*>(state); }

// Bundles the three rounding values so that Validate can compare a rule's rounding with the stored
// one as a whole.
BalTypeRounder RounderOf(const CPriceRule& rule) {
    return {rule.GetRoundingMethod(), rule.GetRoundToAmount(), rule.GetRoundingOffset()};
}

// Declares the fields of the rule list and makes the texts that can't be copied from a record. One
// GetString starts from a record in memory and hands most fields to the other, which loads the
// rule by its number.
class ElPriceRuleComponent : public ListComponent<CPriceRule> {
  public:
    explicit ElPriceRuleComponent(EdListTag* list) : ListComponent(list, 1) {}

    // clang-format off
    bool InitEntries() override {
        // A field with an empty .at or with Computed() has its text made by the GetString that
        // takes only a record number. Adding such a field means adding a case there too, or it
        // falls through to the base class.
        return Declare({
            Hidden(1), Itself(2), Name(3), Created(4), Modified(5),
            {.field = valueText, .type = dictText, .at = {}, .width = 29, .label = 134},
            {.field = description, .type = dictText, .at = DICT_MEMBER(description), .width = 63, .label = 8},
            ToBeDeleted(8),
            {.field = roundTo, .type = dictAmount, .at = DICT_MEMBER(roundToAmount).Computed(), .width = 29, .usage = 6, .label = "Round To Amount"},
            {.field = 10, .type = dictAmount, .at = DICT_MEMBER(roundingOffset), .width = 29, .usage = 4, .label = "Rounding Offset"},
            {.field = roundingMethod, .type = dictLong, .at = DICT_MEMBER(roundingMethod).Computed(), .usage = 6, .label = "Rounding Method"},
            {.field = currency, .type = dictText, .at = {}, .width = 360, .label = "Currency"},
            {.field = type, .type = dictLong, .at = DICT_MEMBER(type), .presentation = presentNamedValue, .pickList = 1601, .usage = 4, .label = "Type"},
            {.field = basedOn, .type = dictLong, .at = DICT_MEMBER(calcMethod).Computed(), .usage = 6, .label = "Based On"},
            {.field = 17, .type = dictDate, .at = DICT_MEMBER(fromDate), .usage = 6, .label = "From Date"},
            {.field = endField, .type = dictDate, .at = DICT_MEMBER(toDate).Computed(), .usage = 6, .label = "To Date"},
        });
    }
    // clang-format on

    void GetString(short field, long flags, DictDefFormatType format, const void* record,
                   int recNum, Bucket* bucket) override {
        // Just the value and the deleted flag are taken from the record. Other fields, apart from
        // the currency, are looked up by recNum, so they show the rule with that number even if
        // the record says something else.
        const auto& rule = *static_cast<const Record*>(record);
        if (field == currency) {
            // The currency isn't resolved from a record: the same fixed text appears whichever
            // currency the rule has.
            bucket->AppendText(Text(Strings::priceLevels, unknownCurrencyText).c_str());
        } else if (field != valueText) {
            GetString(field, flags, format, recNum, bucket);
        } else if (!rule.deleted) {
            bucket->AppendText(CPriceRule::FormatValueStr(rule.type, rule.value).c_str());
        }
    }
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        const CPriceRule rule(recNum, featurePlain);
        // A deleted rule adds nothing to the bucket, so its cell stays empty.
        const auto append = [&](const Util::TString& text) {
            if (!rule.GetDeleted()) bucket->AppendText(text.c_str());
        };
        switch (field) {
            case valueText:
                return append(rule.GetValueStr());
            case roundTo:
                return append(rule.GetRoundToAmtStr());
            case roundingMethod:
                return append(rule.GetRoundingMethodStr());
            case basedOn:
                return append(rule.GetCalcMethodStr());
            case endField:
                // A date is written as the caller's flags and format ask, so it goes to Append and
                // not through the lambda, which takes finished text.
                return Append(rule.GetToDate(), flags, format, bucket);
            case currency:
                // A rule with currency 0 gets a fixed text, while one with currency 5 gets the
                // code of currency record 5.
                if (rule.GetCurrencyId() <= 0) {
                    return append(Text(Strings::priceLevels, noCurrencyText).c_str());
                }
                return append(CCurrency(rule.GetCurrencyId(), featurePlain).GetCode());
            default:
                // The class name in front is essential: a plain call would come back to this
                // override and never end.
                return ListComponent::GetString(field, flags, format, recNum, bucket);
        }
    }

  private:
    // Computed, since a rule without an end is stored with one.
    static constexpr short endField = 18;
};

// The state of a duplicate is refilled before GetBindings is called, so the form is bound to a
// state that already has the copied values. A new rule counts as a duplicate when it has a name.
// Listeners are told only if the form was really created; otherwise the answer is null.
FormWinTag* OpenEditor(const ListCall<CPriceRule>& call) {
    EdListEditData* edit = call.EditData();
    auto& rule = static_cast<CPriceRule&>(*edit->element);
    PriceRuleEdit& state = AsEdit(edit->editState);
    // A duplicate was filled after its state had been made.
    if (rule.IsNew() && *rule.GetName()) state.LoadFromPriceRule(rule, true);
    FormWinTag* form = FormWinMultiPosCreate(
        GetOVListsInstance(), rule.info.form, rule.info.form, EdListEditProc, rule.GetDiskDataPtr(),
        rule.GetRecNum(), call.ParentForm(), edit, call.Number() != 0, state.GetBindings());
    if (form) CNotify<CNotifyDataEdListUI>::NotifyAll({&rule});
    return form;
}

// Answers null for a form without edit data, and passes on a null edit state as it is.
PriceRuleEdit* EditOf(const FormWinTag* form) {
    const auto* edit = static_cast<EdListEditData*>(FormWinGetRefCon(form));
    return edit ? static_cast<PriceRuleEdit*>(edit->editState) : nullptr;
}

}  // namespace

// -- The rule in its editor

void* CPriceRule::InitEditState(std::int64_t source) {
    // The caller owns the state from here on and gives it back through DestroyEditState.
    auto* state = new PriceRuleEdit(*this);
    ReinitEditState(state, source);
    return state;
}

// The source is a pointer to another rule carried as an integer. With one, the state is filled
// from that rule and told so by the second argument; with 0 it is filled from this rule.
void CPriceRule::ReinitEditState(void* state, std::int64_t source) {
    if (!Util::Ops::Verify(state != nullptr, "pEditState != NULL")) return;
    const CPriceRule* other = ListData::Pointer<CPriceRule>(source);
    AsEdit(state).LoadFromPriceRule(other ? *other : *this, other != nullptr);
}

// The cast comes first because deleting a void* wouldn't run the destructor. A null state does no
// harm.
void CPriceRule::DestroyEditState(void* state) { delete static_cast<PriceRuleEdit*>(state); }

// Conditions and other values kept in the state aren't part of the record yet, so the base class
// can't see their changes and the state is asked as well. Without a state the base class decides
// alone.
bool CPriceRule::IsEditDataDirty(void* state) {
    return SmallListElement::IsEditDataDirty(state) || (state && AsEdit(state).IsChanged());
}

// The handler is installed last, after the state has filled the form. It keeps the form's handle
// and redraws that form whenever preferences change.
void CPriceRule::InitializeEditForm(FormWinTag* form, short) {
    FormWinSetObjFormat(form, toField, toDateFormat, 0);
    SetStdCurrencyDropdownBehavior(form->Find(currencyField));
    if (PriceRuleEdit* edit = EditOf(form)) edit->Show(form);
    SetPrefHandler(new HandlePrefChange(form));
}

// Takes ownership, and deletes the handler that was set before. A null is refused and leaves the
// present handler in place, so this can't be used to remove one.
void CPriceRule::SetPrefHandler(HandlePrefChange* prefHandler) {
    if (Util::Ops::Verify(prefHandler != nullptr, "prefHandler != 0")) {
        m_prefHandler.owned.reset(prefHandler);
    }
}

// The state adopts the new home currency before it is shown again; in the other order the form
// would keep displaying the old one.
void HandlePrefChange::OnNotify(const CNotifyDataPrefsChanged* change) {
    if (!Util::Ops::Verify(m_hFormWin != nullptr, "m_hFormWin != 0")) return;
    PriceRuleEdit* edit = EditOf(m_hFormWin);
    if (!Util::Ops::Verify(edit != nullptr, "priceRuleEdit")) return;
    edit->FollowHomeCurrency(*change);
    edit->Show(m_hFormWin);
}

// A rule that is already locked for writing isn't locked again. Otherwise the answer tells whether
// the lock was obtained.
bool CPriceRule::AcquireWriteLockforButtons(FormWinTag* form) {
    return IsWriteLocked() || EdListElementAcquireLock(this, lockWrite, form, 0, nullptr);
}

// The lock comes before any change to the state, so a click on a rule that can't be locked has no
// effect. The answer is 1 only for addButton; overridesButton gives 0 even when it has changed
// prices.
ResultCode CPriceRule::FormButtonClick(FormWinTag* form, short object, short) {
    if (object != addButton && object != overridesButton) return 0;
    if (!AcquireWriteLockforButtons(form)) return 0;
    PriceRuleEdit& edit = *EditOf(form);
    object == addButton ? edit.AddRow() : edit.EditCustomPrices();
    // The dialog of custom prices may have been cancelled.
    if (edit.IsChanged()) SetDirty(userFieldsDirty, recordDataDirty);
    return object == addButton;
}

ResultCode CPriceRule::FieldDataChanged(FormWinTag* form, short object) {
    EditOf(form)->OnChanged(object);
    return Result::ok;
}

// Checks run from the general to the particular, and the first refusal is the answer. The feature
// is demanded only of new rules, so existing ones can still be saved after it was switched off.
ResultCode CPriceRule::Validate(FormWinTag* form, void* state) {
    if (IsNew() && !Preferences().GetEnhancedPricing()) return PriceRuleResult::featureIsOff;
    const ResultCode result = SmallListElement::Validate(form, state);
    if (Result::Failed(result)) return result;
    // With an edit state the conditions have the last word, and the comparison of rounding below
    // isn't reached.
    if (state) return AsEdit(state).ValidateConditions();
    // A new rule has nothing stored, so its rounding is compared with a default rounder instead.
    const auto* stored = IsNew() ? nullptr : static_cast<const CPriceRule*>(GetStoredData());
    const BalTypeRounder old = stored ? RounderOf(*stored) : BalTypeRounder();
    return RounderOf(*this).CanFollow(old) ? result : PriceRuleResult::offsetTooLarge;
}

// The base class gets the first try, and custom fields are asked only if it doesn't know the code.
// The caller's buffer must hold at least 256 characters.
bool CPriceRule::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                         short& focusObject) {
    if (SmallListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject)) return true;
    // Starts empty, so a code that nobody explains leaves an empty text and the answer is false.
    char custom[CustomFieldsDataType::MAX_MESSAGE_SIZE] = "";
    CustomFieldsDataType::GetErrorInvalidMessage(0, code, custom);
    constexpr std::size_t messageSize = 256;
    // copy answers how many characters it wrote, and that is where the terminator goes: after
    // "abc" it is text[3]. A longer message is cut at 255 characters, which leaves text[255] for
    // the terminator.
    text[std::string_view(custom).copy(text, messageSize - 1)] = 0;
    return *text != 0;
}

// Saving without a form only supplies a missing currency. Saving from the form moves the state
// into the record and then reports the save.
void CPriceRule::FinishSeparateEdit(FormWinTag*, bool, void* state) {
    if (!state) {
        // Only a new rule without a currency gets the home currency; a currency that was already
        // chosen stays.
        if (IsNew() && UsesCurrencies() && GetCurrencyId() == 0) SetCurrencyId(HomeCurrencyId());
        return;
    }
    EditWithoutLock([&](Record& record) { AsEdit(state).Store(record); });
    // A category condition counts only while rules may use categories. It merely selects the first
    // word of the event and has no effect on what was stored.
    const bool hasCategory =
        PriceRulesUseCategories() && AsEdit(state).FindItemRow(PriceCondition::category);
    const auto flag = [](bool is) { return std::string(is ? "true" : "false"); };
    LogUserActionTrackingEvent(TrackingServiceInterface::usage,
                               hasCategory ? "CATEGORIES" : "ADVPRICERULES", "SAVE_PRICE_RULE",
                               "PRICE_RULE",
                               "IsCategoryEnabled=" + flag(Preferences().GetActivateCategories()) +
                                   "; IsAdmin=" + flag(PrefsTag::CurrentUserIsAdminUser()));
}

// The prefix is added only if the whole name still fits and doesn't start with it already. With a
// prefix of 4 characters, a name of 27 makes exactly 31 and gets it, while one of 28 stays
// unchanged.
ResultCode CPriceRule::DuplicateFinish(const CAbstractEdListElement&) {
    const std::string prefix = Text(labels, duplicatePrefix).c_str(), name = GetName();
    if (!name.starts_with(prefix) && prefix.size() + name.size() <= longestDuplicateName) {
        SetName((prefix + name).c_str());
    }
    // Comes after the renaming, so that the new name doesn't leave the copy marked for writing.
    ClearNeedsToBeWritten();
    return Result::ok;
}

void CPriceRule::SetPopMenuState(SetMenuStateTag* state, short view) {
    SmallListElement::SetPopMenuState(state, view);
    if (state->m_skip || !state->m_menu) return;
    // These three commands don't depend on the state of this rule, unlike pricesOfRule below.
    for (const short item : {rulesByCustomer, pricesByItem, pricesByRule}) {
        GlueEnableMenuItem(state->m_menu, item);
    }
    GlueEnableMenuItem(state->m_menu, pricesOfRule, IsValid() && !GetDeleted() && !GetIsHidden());
}

// -- The list

std::int64_t PriceRuleProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                           std::int64_t lData2, std::int64_t lData3) {
    // Handles the messages where price rules differ from other lists and leaves the rest to the
    // common procedure. The meaning of the three data values depends on the message.
    const ListCall<CPriceRule> call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(OpenEditor(call));
        case ELMSG_LIST_WINDOW_OPENED:
            ShowCurrencyColumn(call.Window(), currency, currencyColumnAdded);
            return 0;
        case ELMSG_GET_ELEMENT_TEXT: {
            const CPriceRule* rule = call.Element();
            // Five parts are joined by single spaces; an empty one still leaves its spaces, so the
            // result can contain several in a row.
            return ListData(CatStrings(
                {rule->GetName(), " ", rule->GetDesc(), " ", rule->GetValueStr().c_str(), " ",
                 rule->GetFromDateStr().c_str(), " ", rule->GetToDateStr().c_str()}));
        }
        // Quantity discounts are edited with their items.
        case ELMSG_ADD_REPORT_FILTERS:
            call.Filters()->Add(std::make_unique<CLongMemorizableFilter>(
                1, type, PRICERULE_QUANTITY_DISCOUNT, CLongFilter::unequal));
            return 0;
        // The answer is written through call.Byte(); the 1 is returned whether the feature is on
        // or off.
        case ELMSG_QUERY_LIST_ENABLED:
            *call.Byte() = Preferences().GetEnhancedPricing();
            return 1;
        // Here lData1 is the number of the field that is asked about. Only the currency can be
        // hidden, and only while the company doesn't use currencies.
        case ELMSG_QUERY_FIELD_HIDDEN:
            return lData1 == currency && !UsesCurrencies();
        case ELMSG_QUERY_SUPPORTED_4:
            return 1;
        // No transaction names a rule, so there is no report, and a purge would take them all for
        // unused.
        case ELMSG_ORVA_REPORT:
        case ELMSG_LIST_COMMAND:
        case ELMSG_PURGE_DELETE_UNUSED:
        // The windows that show rules have their own words and widths.
        case ELMSG_QUERY_LIST_EMPTY:
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
        case ELMSG_GET_COLUMN_TITLE:
        case ELMSG_REPOSITION_FORM:
        case ELMSG_CLEAN_ATTRIBUTES:
            return 0;
        // The messages above that return 0 must keep their own cases, since any message without
        // one is answered by the common procedure.
        default:
            return CommonListProcedure<CPriceRule, ElPriceRuleComponent>(call);
    }
}
