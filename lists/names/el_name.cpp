// The list of names as the edit-list engine asks for it. It has five views, each with a window of
// its own; el_name_list.h tells where the longer answers stand.
#include "frame/drop_down_columns.h"
#include "frame/proxies.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/el_cname.h"
#include "lists/names/el_cname_edit_state.h"
#include "lists/names/el_name_element_text.h"
#include "lists/names/el_name_fields.h"
#include "lists/names/el_name_form.h"
#include "lists/names/el_name_list.h"
#include "lists/names/name_form_objects.h"
#include "lists/names/namesqlelflist.h"
#include "platform/attachdesk/attachments.h"
#include "platform/cardgate/merchant_services.h"
#include "platform/choicebook/current_prefs.h"
#include "platform/commandhub/command.h"
#include "platform/formsmith/screen_area.h"
#include "platform/formsmith/tabs.h"
#include "platform/hostframe/nudge.h"
#include "platform/rollbook/dictionary_cache.h"
#include "platform/rollbook/filter_choices.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/wageworks/payroll.h"

using namespace OvEnumerations;

using ContextNameInfo = ContextInfo;

namespace {

using Call = ListCall<CName>;

constexpr int payrollWindow = 15015;

// Empty while the company has one currency.
std::string CurrencyCodeOf(const CName& name) {
    return UsesCurrencies() && name.GetCurrency().IsValid() ? name.GetCurrency().GetCode() : "";
}

// -- Columns and drop-downs

constexpr DropDownColumns dropDown{.name = 180, .type = 260, .currency = 300};

std::int64_t AnswerColumnTitle(const Call& call) {
    // The titles of the first two columns, and those before the titles of the further ones.
    constexpr int nameOfAll = 5, typeOfAll = 6, furtherOfAll = 36, nameOfView = 38,
                  secondOfView = 121;
    const int column = static_cast<int>(call.Number());
    const auto answer = [&](int entry) {
        return call.AnswerText(Text(Strings::columnTitles, entry));
    };
    if (column == 2 || (column == 7 && call.view == allNames)) return call.AnswerText("-");
    if (call.view == allNames) {
        return answer(column == 0 ? nameOfAll : column == 1 ? typeOfAll : furtherOfAll + column);
    }
    if (column == 0) return answer(nameOfView + call.view);
    if (column == 1) return answer(secondOfView + call.view);
    return 0;
}

short FieldOfColumn(short view, std::int64_t column) {
    if (column == 3) return nameViewFields[view].toBeDeleted;
    return column >= 0 && column < 3 ? static_cast<short>(column + 1) : 0;
}

bool IsAboutCurrencies(short view, std::int64_t field) {
    if (view < allNames || view > otherNameView) return false;
    const short first = nameViewFields[view].currency;
    return first != 0 && field >= first && field < first + 3;
}

std::int64_t ObjectOfField(short view, const CName* name, std::int64_t field) {
    constexpr short nameOfAll = 3, customerName = 1101, notes = 1107, attachments = 1115;
    if (view == allNames) {
        if (field != nameOfAll) return 0;
        return name && name->GetType() == NAME_CUSTOMER ? customerName : -1;
    }
    if (field == nameViewFields[view].notes) return notes;
    return field == nameViewFields[view].attachments ? attachments : 0;
}

std::string DropDownLine(const CName& name) {
    constexpr int job = 4;
    const std::string currency = CurrencyCodeOf(name);
    return name.GetName() + ("\t" + Text(Strings::nameTypes, name.IsJob() ? job : name.GetType())) +
           (currency.empty() ? "" : "\t" + currency);
}

// -- Criteria. In the view of all names, those from 3 on stand for a type, and those from 8 on for
// a record. The customers' view has fewer before its records.

constexpr int firstType = 3, firstRecord = 8;

std::int64_t CombineCriteria(const Call& call) {
    const int shift = call.view == customerView ? EdListCritHowMany(call.list, allNames) -
                                                      EdListCritHowMany(call.list, customerView)
                                                : 0;
    const auto isRecord = [=](const EdListCritTag& criterion) {
        return criterion.code + shift >= firstRecord;
    };
    const auto nameOf = [=](const EdListCritTag& criterion) {
        return CName(criterion.code + shift - firstRecord + 1, featurePlain);
    };
    const EdListCritTag &a = *call.Criterion(), &b = *call.SecondCriterion();
    int code = a.code;
    if (a.code != b.code) {
        if (isRecord(a) && isRecord(b)) {
            code = TreeList::CombineCriteria(a, nameOf(a), b, nameOf(b));
            if (code == 0) return 1;
        } else {
            const EdListCritTag &record = isRecord(a) ? a : b, &type = isRecord(a) ? b : a;
            if (!isRecord(record) || nameOf(record).GetType() != type.code + shift - firstType) {
                return 1;
            }
            code = record.code;
        }
    }
    call.CombinedCriterion()->code = code;
    return 0;
}

void FillCriterionBits(const Call& call) {
    CName name(featurePlain);
    EdListViewIter names(call.list, allNames, withHidden, &name);
    for (bool more = names.First(); more; more = names.Next()) {
        if (name.GetType() == call.Criterion()->code - firstType) {
            SetBitN(call.Bits(), name.GetRecNum());
        }
    }
}

// -- The edit forms

bool IsInFront(FormWinTag* form, short tabs, short page) {
    return form && FOTabGetActiveTab(form->Find(tabs)) == page;
}

void SetUpForm(const Call& call) {
    CName* name = call.Edited();
    if (!name) return;
    name->InitializeEditForm(call.Form(), call.view);
    Show(call.Form(), IsOnlinePayee(*name), NameForm::payeeMarker);
}

void AdjustFormOfNew(const Call& call) {
    using namespace NameForm;
    const CName* name = call.Edited();
    if (!name || name->IsNotNew()) return;
    FormWinTag* form = call.Form();
    if (call.view == otherNameView) {
        // From its defined place, or it would climb with every further name.
        constexpr int rise = 17;
        FormWinRepositionObjs(form, form->id, false, false, 0);
        FMOffsetObjRect(form, NameForm::hiddenBox, 0, -FormPosition2PixelV(rise, false));
    }
    const bool isHidden = PrefGetPrefHandleRef()->GetHideOpeningBalanceFields();
    const CCurrency& currency = name->GetCurrency();
    if (isHidden || (UsesCurrencies() && currency.IsValid() && !currency.IsHomeCurrency())) {
        Enable(form, false, balanceLabel, openingBalanceField, balanceDateLabel, balanceDateField);
    }
    if (isHidden) Enable(form, false, openingBalanceNote);
}

void FollowInactiveFlag(const Call& call) {
    CName* name = FollowHiddenFlag(call);
    if (!name) return;
    if (name->GetIsHidden()) {
        Enable(call.Form(), !name->InactiveEditCheckboxNotAllowed(name->GetView()),
               NameForm::hiddenBox);
    } else if (name->GetParent().IsValid()) {
        Enable(call.Form(), true, NameForm::hiddenBox);
    }
    Refresh(call.Form(), NameForm::hiddenBox);
}

void TellThatFormClosed(const CName& name) {
    constexpr const char* events[] = {"AddCustomerFormClosed", "AddVendorFormClosed",
                                      "AddEmployeeFormClosed"};
    if (name.IsJob()) {
        // An application without nudges has no such command.
        const std::string launch = "ovw:launch_nudge";
        if (!OVCommands.Exists(launch)) return;
        CArguments arguments;
        arguments.PutString("strFlow", "CustJob_Close");
        arguments.PutString("strNudgeName", "AddJobFormClosed");
        arguments.PutString("strAlternateNudgeName", events[NAME_CUSTOMER]);
        OVCommands.Execute(launch + "?" + arguments.GetText()).LogFailure();
    } else if (name.GetType() < std::ssize(events)) {
        CNotify<CNotifyNudgeHighlighter>::NotifyAll({events[name.GetType()]});
    }
}

void ParseAddressOnStep(const Call& call) {
    CNameEditStateType* state = CName::GetNameEditStateFromFormWin(call.Form());
    if (!state) return;
    const auto object = static_cast<short>(call.Number());
    if (object != buttonOK && !state->edited.addressHandled) {
        call.Edited()->MaybeParseAddress(call.Form(), state, object);
    } else {
        state->edited.addressHandled = true;
    }
}

// The forms of customers and of jobs can't be open together.
bool MayOpenForm(const EdListFormConflict* conflict) {
    const auto* open = conflict ? static_cast<const CName*>(conflict->open) : nullptr;
    if (!open) return true;
    const auto* name = static_cast<const CName*>(conflict->element);
    const auto* parent = static_cast<const CName*>(conflict->parent);
    const bool isJob =
        name ? name->IsJob() : parent && parent->IsValid() && parent->GetType() == NAME_CUSTOMER;
    if (isJob == (open->IsJob() != 0)) return true;
    if (conflict->openForm) ChooseWindow(conflict->openForm);
    OVWarnMsgO(isJob ? "Before you can add or edit a job, you need to close the New or Edit "
                       "Customer window."
                     : "Before you can create or edit a customer, you need to close the New or "
                       "Edit Job window.");
    return false;
}

bool ShowsAddressPage(FormWinTag* form) {
    return form &&
           (form->id == NameForm::customerForm || form->id == NameForm::vendorForm ||
            form->id == NameForm::jobForm) &&
           (IsInFront(form, NameForm::vendorTabs, NameForm::vendorAddressPage) ||
            IsInFront(form, NameForm::customerTabs, NameForm::customerAddressPage));
}

// Around the labels of the contact rows.
void GetLabelArea(const Call& call) {
    constexpr short labels = 1016, firstLabel = 637, lastLabel = 652, margin = 8;
    if (call.Number() != labels) return;
    const FormObjTag *first = call.Form()->Find(firstLabel), *last = call.Form()->Find(lastLabel);
    if (!Util::Ops::Verify(first, "hFormObjLabel1") || !Util::Ops::Verify(last, "hFormObjLabel8")) {
        return;
    }
    POINT from{first->place.left, first->place.top}, to{last->place.left, last->place.top};
    ClientToScreen(call.Form(), &from);
    ClientToScreen(call.Form(), &to);
    *call.Area() = {from.x, from.y, to.x, to.y};
    InflateRect(call.Area(), margin, margin);
}

}  // namespace

std::int64_t NameProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    const Call call{list, view, message, lData1, lData2, lData3};
    // The views after the list's own stand for several types.
    const short ownView = view > allNames && view <= otherNameView ? view : short{allNames};
    PrefsTag* preferences = PrefGetPrefHandleRef();
    if (message == ELMSG_ASK_TO_ADD) {
        *ListData::Pointer<std::int32_t>(lData2) =
            NameConfirmAdding(*ListData::Pointer<EdListNotFound>(lData1));
        return 1;
    }
    switch (message) {
        // Elements and records.
        case ELMSG_NEW_ELEMENT:
        case ELMSG_NEW_RECORD_DATA:
        case ELMSG_FREE_RECORD_DATA:
        case ELMSG_GET_RECORD_FLAGS:
            return RecordProcedure(call);
        case ELMSG_COPY_RECORD_DATA:
            *call.Record() = *call.Source();
            return 1;
        case ELMSG_GET_RECORD_KEY:
            return lData2 ? call.AnswerView(
                                [](const auto& place) -> std::int64_t { return place.type; })
                          : 0;
        case ELMSG_GET_RECORD_SUB_LEVEL:
            return call.Record()->subLevel;
        case ELMSG_GET_ELEMENT_RECNUM:
            return call.Record()->parent.GetRecNum();
        case ELMSG_GET_RECORD_TO_BE_DELETED:
            return call.Record()->toBeDeleted;
        case ELMSG_COPY_ELEMENT_NAME:
            return call.AnswerText(DropDownLine(*call.Element()));
        case ELMSG_COPY_QUALIFIED_NAME:
            return TreeList::Answer(CName::tree, call);
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(GetNameElementText(view, *call.Element(), lData2));
        case ELMSG_GET_CURRENCY_CODE:
            if (!UsesCurrencies()) return 0;
            call.String()->Release();
            if (call.Number() < 1) return 0;
            *call.String() =
                CurrencyCodeOf(CName(static_cast<int>(call.Number()), featurePlain)).c_str();
            return 0;
        case ELMSG_TYPES_MATCH:
            return DoNameTypesMatch(static_cast<short>(lData2), static_cast<short>(lData1));
        case ELMSG_NEW_CONTEXT_INFO:
            return ListData(new ContextNameInfo(*call.Element()));
        case ELMSG_COUNT_ACTIVE:
            if (view != allNames || !call.Count()) return 0;
            *call.Count() = static_cast<std::uint32_t>(EdListGetTotActive(list, allNames));
            return 1;
        case ELMSG_ORVA_REPORT:
            if (view == customerView) {
                InvokeLedgerviewForName(call.Element());
            } else {
                call.Element()->DoOrvaReport(false);
            }
            return 0;
        case ELMSG_QUERY_SUPPORTED:
        case ELMSG_QUERY_SUPPORTED_5:
        case ELMSG_QUERY_SUPPORTED_6:
            return 1;

        // The list's life.
        case ELMSG_LIST_INIT:
        case ELMSG_REGISTER_COMPONENT:
            NameRegisterComponent();
            return 0;
        case ELMSG_FILL_HELP_INFO:
            FillNameListHelpInfo(list);
            return 0;
        case ELMSG_LIST_TERM:
            DictionaryCache::ManageCache::DeleteCaches(GetItemListPtr());
            return 0;
        case ELMSG_UPDATE_DATA:
            return NameUpdateData(call.Update(), call.File(), call.Transaction());
        case ELMSG_POST_LOAD_UPDATE:
            return NameUpdateAfterLoad(call.Update());

        // The windows.
        case ELMSG_GET_LIST_TITLE:
            if (ownView == allNames) return SmallList::Answer(CName::info, call);
            return call.AnswerText(
                Text(call.Number() ? Strings::nameTypesInPlural : Strings::nameTypes, view - 1));
        case ELMSG_QUERY_LIST_EMPTY:
            if (ownView != allNames) return SmallListInfo::usualDescription + 1;
            return SmallList::Answer(CName::info, {list, allNames, message, 0, 0, 0});
        case ELMSG_GET_COLUMN_TITLE:
            return AnswerColumnTitle({list, ownView, message, lData1, lData2, lData3});
        case ELMSG_MAP_COLUMN_TO_FIELD:
            return FieldOfColumn(ownView, call.Number());
        case ELMSG_QUERY_FIELD_HIDDEN:
            return !UsesCurrencies() && IsAboutCurrencies(view, lData1);
        case ELMSG_GET_OBJECT_OF_FIELD:
            return view == ownView ? ObjectOfField(view, call.Element(), call.Number()) : 0;
        case ELMSG_GET_LIST_FLAGS:
            if (view == allNames) {
                *call.Flags() &= ~(EdListWindow::offersNew | EdListWindow::offersEditing);
            }
            *call.Flags() |= EdListWindow::ofMainLists;
            return 0;
        case ELMSG_GET_ELEMENT_FLAGS:
            if (view == customerView) {
                NameSetElementButtons(*call.Flags(), *call.Element(), call.Window());
            }
            return 0;
        case ELMSG_LIST_WINDOW_OPENED:
            NameWindowOpened(call.Window(), view);
            return 0;
        case ELMSG_LIST_WINDOW_CLOSED:
            NameWindowClosed(call.Window());
            return 0;
        case ELMSG_GET_PAYROLL_WINDOW:
            return view == employeeView && PayrollIsIntegrated() ? payrollWindow : 0;
        case ELMSG_SAVE_VIEW_PREF:
            if (!preferences) return 0;
            preferences->SetNameList(static_cast<int>(call.Number()));
            preferences->SetCustList(static_cast<int>(call.Number()));
            return 0;
        case ELMSG_LOAD_VIEW_PREF:
            if ((view == allNames || view == customerView) && call.Byte() && preferences) {
                *call.Byte() = static_cast<unsigned char>(preferences->GetCustList());
            }
            return 0;
        case ELMSG_QUERY_LIST_ENABLED:
            // The application shows these three in windows of its own.
            if (view < customerView || view > employeeView || !call.Byte()) return 0;
            *call.Byte() = false;
            return 1;
        case ELMSG_NEW_SEARCH_HANDLER:
            if (ownView == allNames || view == employeeView) return 0;
            return ListData(new ListSearchSubformHandler(view));
        case ELMSG_QUERY_SEARCH_ENABLED:
            return lData1 == 1 && (view == customerView || view == vendorView);
        case ELMSG_CREATE_MENU:
            return ListData(BuildNameListMenu(view));
        case ELMSG_ENABLE_MENU:
            NameEnableListMenu(view, call.Menu());
            return 0;
        case ELMSG_LIST_COMMAND:
            return NameRunListCommand(list, view, *call.Command(), *call.Element());
        case ELMSG_ADD_CONTEXT_COMMANDS:
            AddNameListContextCommands(
                *call.Commands(),
                [](CName* selected, EdListWindow* window, void*) {
                    EdListGetClassFromWindow(window, *selected);
                },
                nullptr);
            return 0;

        // Drop-downs and filters.
        case ELMSG_GET_COLUMN_WIDTH:
        case ELMSG_GET_COLUMN_WIDTH_2:
            return dropDown.GetWidth();
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS:
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS_2:
            dropDown.CopyEnds(call.Shorts());
            return 0;
        case ELMSG_GET_COLUMN_OPTION:
            *call.Shorts() = EdListDropDownWidths::optionOfMainLists;
            return 0;
        case ELMSG_NEW_SQL_ELF_LIST:
            if (!call.FilteredList()) return 0;
            return ListData(static_cast<SQLElfList*>(new NameSQLElfList(call.FilteredList())));
        case ELMSG_AND_CRITERIA:
            return CombineCriteria(call);
        case ELMSG_FILL_CRITERIA_BITS:
            FillCriterionBits(call);
            return 0;
        case ELMSG_GET_ELEMENT_VIEW:
            return NameChooseViewOfNew(call.ParentForm(), view, call.Element(),
                                       ListData::Pointer<const EdListNewElement>(lData3));
        case ELMSG_FIND_TYPED_NAME:
            return NameNeedsEmployeeForm(ownView, call.TypedText());

        // The edit forms.
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(BuildNameEditForm(list, view, call.EditData(), call.ParentForm(),
                                              call.Number() != 0));
        case ELMSG_INIT_EDIT_FORM:
            if (CName* name = call.Edited()) name->OnFormCreate(call.Form());
            return 0;
        case ELMSG_SHOW_HELPER_WINDOW:
            return call.Edited() && call.Edited()->OnGetShowHelperWindow();
        case ELMSG_CAN_OPEN_FORM:
            *call.Byte() = MayOpenForm(call.Conflict());
            return 1;
        case ELMSG_SET_FORM_TITLE:
            SetUpForm(call);
            return 0;
        case ELMSG_ADJUST_FORM_FOR_EDIT:
            AdjustFormOfNew(call);
            return 0;
        case ELMSG_HIDDEN_FLAG_CHANGED:
            FollowInactiveFlag(call);
            return 0;
        case ELMSG_QUERY_FORM_IS_SUB:
            return call.Edited() && call.Edited()->IsJob();
        case ELMSG_FORM_STEP:
            ParseAddressOnStep(call);
            return 0;
        case ELMSG_GET_FORM_HELP: {
            constexpr short prefillPage = 1224;
            if (view != vendorView || !IsInFront(call.Form(), NameForm::vendorTabs, prefillPage)) {
                return 0;
            }
            *call.String() = "HAP_VENDOR_ACCOUNT_PREFILL";
            return 1;
        }
        case ELMSG_FORM_TAB_SHOWN:
            if (IsInFront(call.Form(), NameForm::customerTabs, NameForm::paymentPage)) {
                ShowCardNotice(call.Form());
            }
            return 0;
        case ELMSG_QUERY_FORM_HAS_AREA:
            *call.Byte() = ShowsAddressPage(call.Form());
            return 0;
        case ELMSG_GET_FORM_AREA:
            GetLabelArea(call);
            return 0;
        case ELMSG_FORM_SAVED:
            CreditCardPayment::MaybeGoOnlineToSaveSensitiveCreditCardData(list, call.Element(),
                                                                          call.Form());
            return 0;
        case ELMSG_EDIT_FORM_DESTROYED:
            if (CName* name = call.Edited()) {
                name->OnFormDestroy(call.Form());
                TellThatFormClosed(*name);
            }
            return 0;

        // Places, undo and purge.
        case ELMSG_VALIDATE_MOVE:
            return NameValidateMove(view, call.Element(), call.Target(), call.Parent());
        case ELMSG_VALIDATE_SUB_LEVEL:
            return NameValidateSubLevel(call.Element(), call.Parent(), view,
                                        static_cast<short>(call.Number()));
        case ELMSG_GET_UNDO_INFO:
            return NameGetUndoInfo(call.Undo(), call.PlaceOfCopy());
        case ELMSG_FREE_UNDO_INFO:
            return NameFreeUndoInfo(call.Undo(), call.SavedCopy());
        case ELMSG_APPLY_UNDO:
            return NameApplyUndoInfo(list, view, call.Undo());
        case ELMSG_PURGE_BEGIN:
        case ELMSG_PURGE_END:
        case ELMSG_CLEAN_ATTRIBUTES:
            return SmallList::Answer(CName::info, call);
        case ELMSG_PURGE_MARK_REFERENCES:
            return !NameMarkReferencesOfKept(call.Purge());
        case ELMSG_PURGE_MARK_USED:
            return NameMarkNameUsed(*call.Element(), call.Purge());
        case ELMSG_PURGE_DELETE_UNUSED:
            NamePurgeDeleteUnused(list, call.Purge());
            return 0;
        default:
            return 0;
    }
}
