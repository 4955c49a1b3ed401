// The chart of accounts as the edit-list engine asks for it: its window, its orders and the fields
// by which accounts are shown.
#include "lists/accounts/el_accnt.h"

#include "frame/module.h"
#include "lists/accounts/el_accnt_objects.h"
#include "platform/attachdesk/attachments.h"
#include "platform/choicebook/prefs.h"
#include "platform/commandhub/command.h"
#include "platform/commandhub/one_time_messages.h"
#include "platform/reportmill/report.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_cache.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/account_criteria.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/list_orders.h"
#include "platform/toolbench/name_order.h"
#include "platform/toolbench/tax_ids.h"
#include "platform/voucherforms/transaction_forms.h"
#include "platform/wageworks/payroll.h"

using namespace OvEnumerations;

const SmallListInfo CAccnt::info = {
    .form = 100,
    .nameField = AccntForm::nameField,
    .hiddenField = AccntForm::inactiveBox,
    .shift = {},
    .listTitle = 2,
    .newTitle = 23,
    .editTitle = 24,
    .columnTitles = {7, 8},
    .width = 312,
    .columnFields = {1, 8, 3, 19},
    .menu = 112,
    .listWindow = 15007,
    .filterChoices = 3001,
    .dictionary = 1,
    .component = 25,
    .elementLabel = 2,
    .dumpTag = "AccountObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
};

// Orders: accounts of a type stand together, by number where the company uses numbers.

void AccntViewKey(const CAbstractEdListElement& account, SortKey& key) {
    char name[256];
    key.Add(account.GetAbstractType()).Add(account.GetName(name, nameWithNumber));
}

void AccntNumberKey(const CAbstractEdListElement& account, SortKey& key) {
    key.Add(static_cast<const CAccnt&>(account).GetNumber());
}

// Fields.

namespace {

// How a value is asked for: as itself instead of as a text, a tax line as its number, a 1099
// category as yes or no, a currency as its record number.
enum ValueFlags : long { raw = 0x10, asYesOrNo = 0x800, asRecordNumber = 0x8000 };

enum AccntField : short {
    balanceField = 7,
    totalField = 8,
    taxLineField = 12,
    notInUse = 15,
    category1099Field = 16,
    currencyField = 22,
    homeBalanceField = 23,
    homeTotalField = 24,
};

class ElAccntComponent final : public CElComponent {
  public:
    explicit ElAccntComponent(EdListTag* list)
        : CElComponent(1, 1, 25, GetOVWinInstance(), list, 11) {}

    bool InitEntries() override;
    bool GetString(short field, long flags, int format, const void* record, int recNum,
                   Util::TString& text) override;
    bool GetString(short field, long flags, int format, int recNum, Util::TString& text) override {
        return GetString(field, flags, format, nullptr, recNum, text);
    }
};

std::string HomeLabel(int entry) {
    std::string label = HostLabel(entry);
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    if (!preferences || !preferences->GetUseMultiCurrency()) return label;
    const CCurrency home(preferences->GetHomeCurrency().GetRecNum(), featurePlain);
    return label + " (" + home.GetCode() + ")";
}

bool ElAccntComponent::InitEntries() {
    using Record = AccntType;
    using Row = AccntRow;
    using Header = EdListItemHdrTag;
    constexpr short bits = 124, headerFlags = offsetof(Header, flags);
    const auto flag = [&](short field, short row, std::size_t record, std::uint32_t mask,
                          short pickList, short usage, const char* label) {
        return InitBitFieldEntry(field, dictBit, dictRowAndRecord, row, record, 4, 1, 7, mask,
                                 65535, 0, pickList, 0, usage, label, "");
    };
    const auto text = [&](short field, std::size_t row, std::size_t record, short width,
                          short usage, int label) {
        return InitEntry(field, dictText, dictRowText, static_cast<short>(row), record, width, 2, 0,
                         0, 0, usage, HostLabel(label), "");
    };
    const auto element = [&](short field, std::size_t row, std::size_t record, short dictionary,
                             int label) {
        return InitEntry(field, dictElement, dictRowAndRecord, static_cast<short>(row), record, 4,
                         6, dictionary, 0, 0, 14, HostLabel(label), "");
    };
    const auto amount = [&](short field, std::size_t row, std::size_t record, short usage,
                            const std::string& label) {
        return InitEntry(field, dictAmount, dictComputed, static_cast<short>(row), record, 9, 2, 0,
                         0, 0, usage, label.c_str(), "");
    };
    const auto time = [&](short field, std::size_t row, std::size_t record, const char* label) {
        return InitEntry(field, dictLong, dictRowAndRecord, static_cast<short>(row), record, 4, 2,
                         0, 0, 0, 4, label, "");
    };
    return flag(1, headerFlags, offsetof(Record, hidden), Header::hidden, 15120, 14,
                HostLabel(1)) &&
           InitEntry(2, dictElement, dictItself, 0, 0, 4, 6, 1, 0, 0, 14, HostLabel(2), "") &&
           text(3, offsetof(Row, name), offsetof(Record, name), 31, 45, 3) &&
           InitBitFieldEntry(5, dictBit, dictRowAndRecord, bits, offsetof(Record, type), 4, 4, 4,
                             0x1F, 65535, 0, 1503, 0, 14, HostLabel(4), "") &&
           element(26, offsetof(Row, classField), offsetof(Record, classField), 8, 93) &&
           InitEntry(currencyField, dictCurrency, dictComputed, offsetof(Row, currency),
                     offsetof(Record, currency), 12, 6, 35, 0, 0, 6, HostLabel(209), "") &&
           amount(balanceField, offsetof(Row, endingBal), offsetof(Record, endingBal), 30,
                  HostLabel(6)) &&
           amount(totalField, offsetof(Row, endingBal), 0, 6, HostLabel(7)) &&
           amount(homeBalanceField, offsetof(Row, endingBalHome), offsetof(Record, endingBalHome),
                  30, HomeLabel(207)) &&
           amount(homeTotalField, offsetof(Row, endingBalHome), 0, 6, HomeLabel(208)) &&
           text(9, offsetof(Row, desc), offsetof(Record, desc), 200, 14, 8) &&
           text(10, offsetof(Row, number), offsetof(Record, number), 7, 14, 9) &&
           text(11, offsetof(Row, bankNum), offsetof(Record, bankNum), 25, 14, 10) &&
           InitEntry(taxLineField, dictShort, dictComputed, 0, 0, 2, 5, 0, 0, 0, 14, HostLabel(11),
                     HostLabel(12)) &&
           flag(13, bits, offsetof(Record, isReimb), 1024, 15112, 14, HostLabel(13)) &&
           element(14, offsetof(Row, reimbAccnt), offsetof(Record, reimbAccnt), 1, 14) &&
           InitEntry(category1099Field, dictShort, dictComputed, 0, 0, 40, 4, 0, 0, 0, 6,
                     "1099 Account", "") &&
           InitEntry(notInUse, dictText, dictComputed, 0, 0, 20, 2, 0, 0, 0, 8, HostLabel(15),
                     HostLabel(16)) &&
           time(17, offsetof(Header, created), offsetof(Record, timeStamp), "Creation time") &&
           time(18, offsetof(Header, modified), offsetof(Record, modTimeStamp),
                "Modification time") &&
           flag(4, bits, offsetof(Record, onlineEnabled), 2048, 15124, 14, "Online") &&
           flag(19, headerFlags, offsetof(Record, toBeDeleted), Header::toBeDeleted, 15120, 4,
                "To Be Deleted") &&
           InitEntry(20, dictElement, dictRecordOnly, 0, offsetof(Record, taxCode), 160, 6, 27, 0,
                     0, 14, HostLabel(108), "") &&
           time(21, offsetof(Row, dbModified), 0, "Db Internal Modification time") &&
           InitEntry(25, dictByte, dictRowAndRecord, offsetof(Row, hasAttachments),
                     offsetof(Record, hasAttachments), 1, 7, 0, 15126, 0, 6, "Attach", "");
}

// An amount as the user may see it. Who wants it raw gets the number of its units.
std::string AmountText(const BalType& amount, long flags) {
    if (!PasswordShowBalances() || amount.IsBlank()) return {};
    return flags & raw ? std::to_string(amount.GetUnits()) : Money2Str(amount);
}

bool ElAccntComponent::GetString(short field, long flags, int format, const void* record,
                                 int recNum, Util::TString& text) {
    const auto answer = [&](const std::string& value) {
        text = value.c_str();
        return true;
    };
    const CAccnt account(recNum, featurePlain);
    const auto* fields = static_cast<const AccntFields*>(record);
    switch (field) {
        case balanceField:
            return answer(AmountText(fields ? fields->endingBal : account.GetEndingBal(), flags));
        case totalField:
            return answer(AmountText(AccntTotalBalance(account, fields), flags));
        case taxLineField: {
            const short line = fields ? fields->taxLineID : account.GetTaxLineID();
            return answer(flags & asYesOrNo ? std::to_string(line)
                                            : GetTaxIDPtr()->GetTaxString(line));
        }
        case notInUse:
            return answer("(not implemented)");
        case category1099Field: {
            char name[256] = "";
            const bool has = account.Get1099CategoryName(name);
            return answer(flags == asYesOrNo ? std::to_string(has) : name);
        }
        case currencyField: {
            const CCurrency& currency = account.GetCurrency();
            if (currency.IsNotValid()) return answer("");
            return answer(flags & asRecordNumber ? std::to_string(currency.GetRecNum())
                                                 : currency.GetCode());
        }
        case homeBalanceField:
            return answer(AmountText(account.GetEndingBalHome(), flags));
        case homeTotalField: {
            const AccntTypeType type = account.GetType();
            if (!DoAccntTypesMatch(type, ACCNT_BALANCE_SHEET) ||
                account.IsSpecial(SPECIAL_RETAINED_EARNINGS)) {
                return answer("");
            }
            const BalType total = account.GetTotalEndingBalHome();
            return answer(AmountText(GetATypeSign(type) < 0 ? BalNegate(total) : total, flags));
        }
        default:
            return CElComponent::GetString(field, flags, format, recNum, text);
    }
}

}  // namespace

BalType AccntTotalBalance(const CAccnt& account, const AccntFields* record) {
    const AccntTypeType type = account.GetType();
    if (!DoAccntTypesMatch(type, ACCNT_BALANCE_SHEET) || !PasswordShowBalances() ||
        account.IsSpecial(SPECIAL_RETAINED_EARNINGS)) {
        return neverEntered;
    }
    // An account that was never used has a balance too.
    BalType total = BalAdd(BalType::FromUnits(0, 0), account.GetTotalEndingBal());
    if (record) {
        total = BalAdd(BalSubtract(total, account.GetEndingBal()), record->endingBal);
    }
    return GetATypeSign(type) < 0 ? BalNegate(total) : total;
}

// The list procedure.

namespace {

constexpr short orvaReport = 23;

// Messages that only this list answers.
enum AccntMessage : int {
    messageColumnOption = 30,
    messagePayrollOption = 47,
    messageFormOf = 54,
    messageFormSubscriber = 73,
    messageRowBitmap = 81,
    messageTypeByName = 98,
};

// Numbers change the order of the chart.
class PrefsSubscriber final : public CNotify<CNotifyDataPrefsChanged> {
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        if (change->m_hOldPrefs->GetUseANumbers() == change->m_hNewPrefs->GetUseANumbers()) return;
        if (ListCache* cache = GetAccntListPtr()->GetCache()) cache->ForgetOrders();
    }
} prefsSubscriber;

void ShowReport(EdListTag* list, short view, const CAccnt& account) {
    if (HasRegister(account) && !account.IsSpecial(SPECIAL_RETAINED_EARNINGS)) {
        OpenRegisterForAccnt(account);
    } else {
        RptOrva(orvaReport, nullptr, list, view, &account);
    }
}

struct PrefilledForm {
    int command;
    int accepts;  // accounts of this type or group
    int viewType;
};
constexpr PrefilledForm prefilledForms[] = {
    {169, ACCNT_TAKES_DEPOSITS, 2},
    {177, ACCNT_BANK, 3},
    {179, ACCNT_CREDIT_CARD, 1},
    {563, ACCNT_BALANCE_SHEET, 26},
};

std::int64_t RunCommand(EdListTag* list, short view, const EdListCommand& command,
                        CAccnt& account) {
    for (const PrefilledForm& form : prefilledForms) {
        if (form.command != command.id) continue;
        if (command.event != EdListCommand::chosen) return 0;
        if (account.IsValid() && DoAccntTypesMatch(account.GetType(), form.accepts)) {
            EditAndInitTransFromMenu(form.viewType, command.id, account);
        } else {
            EditTransFromMenu(form.viewType, command.id);
        }
        return 1;
    }
    const auto unlessOfType = [&](AccntTypeType type) {
        if (account.IsValid() && account.GetType() != type) account.SetRecNum(0);
        return ElementRef(account);
    };
    switch (command.id) {
        case 183:
            ExecuteCommandInCurrentContext("ovw:reconcile").LogFailure();
            return 1;
        case 185:
            if (account.IsNotValid()) return 0;
            OpenRegisterForAccnt(account);
            return 1;
        case 215:
            PrintChecks(unlessOfType(ACCNT_BANK));
            return 1;
        case 217:
            PrintInvoiceLikeForms(unlessOfType(ACCNT_RECEIVABLE), 4);
            return 1;
        case 463:
            PrintInvoiceLikeForms(unlessOfType(ACCNT_RECEIVABLE), 6);
            return 1;
        case 315:
            RptOrva(orvaReport, nullptr, list, view, &account);
            return 1;
        case 1929:
            OVCommands.Execute("ovw:workingTrialBalance").LogFailure();
            return 1;
        case 289:
        case 1961:
            if (account.IsNotValid()) return 0;
            OVCommands
                .Execute((command.id == 289 ? "ovw:missing_checks?Account="
                                            : "ovw:check_reorder?Account=") +
                         std::to_string(account.GetRecNum()))
                .LogFailure();
            return command.id != 289;
        case 5207: {
            constexpr short attach = 15053;
            account.UserAction(attach, nullptr);
            return 1;
        }
        case 2301:
            AddSubToAccnt(list, &account);
            return 1;
        default:
            return 0;
    }
}

bool UsesCurrencies() { return PrefGetPrefHandleRef()->GetUseMultiCurrency(); }

std::string TypeName(const CAccnt& account) {
    char name[256];
    GetIndStringC(GetOVWinInstance(), 1250, account.GetType(), name);
    return name;
}

void SetTypeByName(CAccnt& account, const char* name) {
    if (account.IsWriteLocked() || !account.AcquireWriteLock()) return;
    for (int type = ACCNT_BANK; type <= ACCNT_OTHER_EXPENSE; ++type) {
        char typeName[256];
        GetIndStringC(GetOVWinInstance(), 1250, type, typeName);
        if (StrCompare(typeName, name) == 0) {
            account.SetType(static_cast<AccntTypeType>(type), CBFunctor0());
            return;
        }
    }
}

}  // namespace

std::int64_t AccntProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                       std::int64_t lData2, std::int64_t lData3) {
    auto* account = ListData::Pointer<CAccnt>(lData1);
    auto* form = ListData::Pointer<FormWinTag>(lData1);
    const auto* record = ListData::Pointer<const AccntType>(lData1);
    auto* purge = ListData::Pointer<EdListPurgeTag>(lData1);
    PrefsTag* preferences = PrefGetPrefHandleRef();
    switch (static_cast<int>(message)) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(OpenAccntForm(ListData::Pointer<EdListEditData>(lData1),
                                          ListData::Pointer<FormWinTag>(lData2), lData3 != 0));
        case ELMSG_ORVA_REPORT:
            ShowReport(list, view, *account);
            return 0;
        case ELMSG_VALIDATE_MOVE:
            return AccntValidateMove(view, account, ListData::Pointer<CAccnt>(lData2),
                                     ListData::Pointer<CAccnt>(lData3));
        case ELMSG_VALIDATE_SUB_LEVEL:
            return AccntValidateSubLevel(account, ListData::Pointer<CAccnt>(lData2), view,
                                         static_cast<short>(lData3));
        case ELMSG_QUERY_LIST_EMPTY:
            return EdListGetTot(list, view) == 0 ? 40 : 41;
        case ELMSG_GET_COLUMN_TITLE:
            if (lData1 == 40) std::strcpy(ListData::Pointer<char>(lData2), "-");
            if (lData1 < 3 || lData1 == 40) break;
            GetIndStringC(GetOVWinInstance(), 4025, static_cast<int>(lData1) + 48,
                          ListData::Pointer<char>(lData2));
            return 0;
        case ELMSG_LIST_COMMAND:
            return RunCommand(list, view, *ListData::Pointer<EdListCommand>(lData1),
                              *ListData::Pointer<CAccnt>(lData2));
        case ELMSG_GET_ELEMENT_VIEW:
            return lData2 ? ListData::Pointer<CAccnt>(lData2)->GetView() : view;
        case ELMSG_EDIT_FORM_DESTROYED:
            OLBLockMgr::UnlockContext(OLBLockMgr::accounts);
            if (auto* element = static_cast<CAccnt*>(EdListGetFormElement(form))) {
                element->FinishCheckOrder();
            }
            return 0;
        case ELMSG_ADD_CONTEXT_COMMANDS:
            AddAccntPrefillCommands(*ListData::Pointer<OVCommandMap>(lData1));
            return 0;
        case ELMSG_GET_LIST_FLAGS:
            *ListData::Pointer<std::uint32_t>(lData1) |= 0x800;
            return 0;
        case ELMSG_GET_UNDO_INFO: {
            const auto* undo = ListData::Pointer<UndoInfoTag>(lData1);
            if (undo->keepsNoCopy) return 0;
            auto* copy = new CAccnt(undo->recNum, featureFreshCopy);
            copy->ReadOnlineInfo();
            *ListData::Pointer<void*>(lData2) = copy;
            return 1;
        }
        case ELMSG_FREE_UNDO_INFO:
            if (ListData::Pointer<UndoInfoTag>(lData1)->keepsNoCopy) return 0;
            delete ListData::Pointer<CAccnt>(lData2);
            return 1;
        case ELMSG_APPLY_UNDO:
            return AccntUndo(ListData::Pointer<UndoInfoTag>(lData1));
        case ELMSG_GET_FIRST_FIELD: {
            const CAbstractEdListElement* element = EdListGetFormElement(form);
            if (!element || element->GetView() < 1) return 0;
            return preferences->GetUseANumbers() ? AccntForm::numberField : AccntForm::nameField;
        }
        case ELMSG_GET_LIST_HELP_ID:
            return IsIncomeTaxOn() ? 15007 : 15008;
        case ELMSG_GET_ELEMENT_TEXT: {
            char name[256];
            account->BuildAccntString(name, true, true);
            return ListData(CatStrings(
                {name, TypeName(*account).c_str(),
                 IsIncomeTaxOn() ? GetTaxIDPtr()->GetTaxString(account->GetTaxLineID()).c_str()
                                 : ""}));
        }
        case ELMSG_COPY_ELEMENT_NAME: {
            auto* text = ListData::Pointer<char>(lData2);
            account->BuildAccntString(text, true, false);
            std::strcat(std::strcat(text, "\t"), TypeName(*account).c_str());
            if (UsesCurrencies() && account->GetCurrency().IsValid()) {
                std::strcat(std::strcat(text, "\t"), account->GetCurrency().GetCode());
            }
            return 0;
        }
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
            return FormPosition2PixelH(UsesCurrencies() ? 342 : 312, false);
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS:
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS_2: {
            auto* widths = ListData::Pointer<short>(lData1);
            widths[0] = static_cast<short>(FormPosition2PixelH(200, false));
            widths[1] = static_cast<short>(FormPosition2PixelH(300, false));
            if (UsesCurrencies()) widths[2] = static_cast<short>(FormPosition2PixelH(342, false));
            return 0;
        }
        case messageColumnOption:
            *ListData::Pointer<short>(lData1) = 18;
            return 0;
        case ELMSG_REPOSITION_FORM:
            return 1;
        case ELMSG_SET_FORM_TITLE:
            SetAccntFormTitle(form, lData2 != 0);
            return 0;
        case ELMSG_SAVE_VIEW_PREF:
            preferences->SetAccntList(static_cast<int>(lData1));
            return 0;
        case ELMSG_LOAD_VIEW_PREF:
            if (lData1) {
                *ListData::Pointer<unsigned char>(lData1) =
                    static_cast<unsigned char>(preferences->GetAccntList());
            }
            return 0;
        case ELMSG_AND_CRITERIA:
            return AccntHandleCritAnd(ListData::Pointer<EdListCritTag>(lData1),
                                      ListData::Pointer<EdListCritTag>(lData2),
                                      ListData::Pointer<EdListCritTag>(lData3));
        case ELMSG_FILL_CRITERIA_BITS:
            AccntFillCritBits(ListData::Pointer<OVBitMapTag>(lData1),
                              ListData::Pointer<EdListCritTag>(lData2));
            return 0;
        case ELMSG_PURGE_MARK_USED:
            return AccntMarkAccntUsed(*account, ListData::Pointer<EdListPurgeTag>(lData2));
        case ELMSG_PURGE_MARK_REFERENCES:
            return !AccntMarkReferencedUsed(purge);
        case ELMSG_PURGE_DELETE_UNUSED:
            return TreeList::Answer(list, message, lData1, lData2, lData3);
        case messagePayrollOption:
            return PayrollIsIntegrated() ? 0 : 3000;
        case messageFormOf:
            return lData2 == 25 ? 1115 : lData2 == 2 ? 1101 : -1;
        case ELMSG_ADJUST_FORM_FOR_EDIT:
            return 0;
        case ELMSG_EDITS_ITSELF:
            return lData1 == newElementIsMade && (view == 0 || lData2 != 0);
        case ELMSG_EDIT_ELEMENT:
            return ChooseNewAccntType(list, view, form);
        case ELMSG_ADD_ELEMENT:
            return AccntTypeChooser(list, view, form, true, ListData::Pointer<const char>(lData3))
                .Run(ListData::Pointer<CAbstractEdListElement>(lData2));
        case ELMSG_NEW_SEARCH_HANDLER:
            return ListData(IsSearchInCOAEnabled() ? new AcctListSearchSubformHandler(0, 30357)
                                                   : nullptr);
        case ELMSG_QUERY_SEARCH_ENABLED:
            return lData1 == 1 && IsSearchInCOAEnabled();
        case ELMSG_TYPES_MATCH:
            return DoAccntTypesMatch(static_cast<int>(lData2), static_cast<int>(lData1));
        case ELMSG_COPY_QUALIFIED_NAME: {
            auto* name = ListData::Pointer<char>(lData2);
            if (preferences->GetUseANumbers()) {
                account->BuildAccntString(name, true, false);
            } else {
                account->GetQualifiedName(name);
            }
            return 0;
        }
        case ELMSG_GET_RECORD_KEY:
            if (lData1 == 1) return ListData::Pointer<const AccntRow>(lData2)->type + 1;
            return lData1 == 2 ? ListData::Pointer<const AccntFields>(lData2)->type + 1 : 0;
        case ELMSG_GET_RECORD_SUB_LEVEL:
            return record->subLevel;
        case ELMSG_GET_ELEMENT_RECNUM:
            return record->parent.GetRecNum();
        case ELMSG_CREATE_MENU:
            return ListData(new MenuInfo(CAccnt::info.menu, GetOVWinInstance(), false, true));
        case ELMSG_ENABLE_MENU: {
            const auto* state = ListData::Pointer<SetMenuStateTag>(lData1);
            if (!state->m_info || !state->m_info->m_ownMenu) return 0;
            for (const int command : {195, 177, 169, 179, 563, 181, 183, 1929}) {
                GlueEnableMenuItem(state->m_menu, command);
            }
            return 0;
        }
        case messageTypeByName: {
            const auto* name = ListData::Pointer<Util::TString>(lData2);
            const auto* edit = ListData::Pointer<EdListEditData>(lData1);
            if (name && !name->IsEmpty() && lData3 && edit->element) {
                SetTypeByName(static_cast<CAccnt&>(*edit->element), name->c_str());
            }
            return 1;
        }
        case ELMSG_QUERY_FIELD_HIDDEN:
            return !UsesCurrencies() && lData1 >= currencyField && lData1 <= homeTotalField;
        case ELMSG_REGISTER_COMPONENT:
            if (!ComponentIsRegistered(1, 1)) ElDictRegisterComponent(new ElAccntComponent(list));
            return 0;
        case ELMSG_FILL_HELP_INFO:
            list->m_help.module = GetOVListsInstance();
            list->m_help.window = 15007;
            list->m_help.topic = IsIncomeTaxOn() ? 15007 : 15008;
            list->m_help.filterChoices = CAccnt::info.filterChoices;
            list->m_help.flags = (list->m_help.flags & ~(2u | 16u)) | 1u;
            if (preferences && (preferences->GetAccntList() & 1)) list->m_help.flags |= 16u;
            return 0;
        case ELMSG_GET_CURRENCY_CODE: {
            if (!UsesCurrencies()) return 0;
            auto* code = ListData::Pointer<Util::TString>(lData2);
            code->Release();
            if (lData1 < 1) return 0;
            const CAccnt named(static_cast<int>(lData1), featurePlain);
            if (named.GetCurrency().IsValid()) *code = named.GetCurrency().GetCode();
            return 0;
        }
        case ELMSG_NEW_CONTEXT_INFO:
            return ListData(new ContextInfo(*account));
        case ELMSG_UPDATE_DATA:
        case ELMSG_POST_LOAD_UPDATE:
            return UpdateAccntRecords(list, message, lData1, lData2, lData3);
        case ELMSG_HIDDEN_FLAG_CHANGED:
        case ELMSG_NEW_ELEMENT:
        case ELMSG_NEW_RECORD_DATA:
        case ELMSG_FREE_RECORD_DATA:
        case ELMSG_COPY_RECORD_DATA:
        case ELMSG_GET_RECORD_FLAGS:
            return RecordProcedure<CAccnt>(message, lData1, lData2, lData3);
        default:
            break;
    }
    return SmallList::Answer(CAccnt::info, list, view, message, lData1, lData2, lData3);
}
