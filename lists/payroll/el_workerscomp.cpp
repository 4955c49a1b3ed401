// The edit-list side of workers' compensation codes.
#include "lists/payroll/el_workerscomp.h"

#include "lists/payroll/el_cworkerscompcode.h"
#include "platform/filewarden/active_file.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/search_messages.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/date_bounds.h"
#include "platform/wagedepot/payroll_texts.h"
#include "platform/wagelink/workers_comp_manager.h"

using namespace WorkersCompResult;

namespace {

constexpr short newForm = 3951, editForm = 3952;
constexpr int startDateFormat = 1;
enum Object : short {
    codeField = 110,
    descriptionField = 120,
    currentRateField = 140,
    currentDateField = 150,
    rateField = 160,
    dateField = 170,
    inactiveBox = 1682,
};

constexpr ListResultText results[] = {
    {newInReviewCopy, Strings::moreRefusals, 1821, 0, reviewCopyHelp},
    {inReviewCopy, Strings::moreRefusals, 1821, 0, reviewCopyHelp},
    {rateMissing, Strings::payrollRefusals, 451, rateField},
    {dateMissing, Strings::payrollRefusals, 452, dateField},
    {rateNegative, Strings::payrollRefusals, 447, rateField},
};

class ElWorkersCompCodeComponent final : public ListComponent<CWorkersCompCode> {
  public:
    explicit ElWorkersCompCodeComponent(EdListTag* list) : ListComponent(list, 1) {}

    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            {.field = 4, .type = dictText, .at = DICT_MEMBER(description), .width = 31, .label = 8},
            {.field = rate, .type = dictAmount, .at = computed, .label = "Rate"},
            {.field = date, .type = dictDate, .at = computed, .label = "Effective Date"},
            Created(7),
            Modified(8),
            {.field = nextRate,
             .type = dictAmount,
             .at = computed,
             .usage = 6,
             .label = "Next Rate"},
            {.field = nextDate,
             .type = dictDate,
             .at = computed,
             .usage = 6,
             .label = "Next Rate Effective Date"},
            ToBeDeleted(11),
        });
    }

    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        if (!IsComputed(field))
            return ListComponent::GetString(field, flags, format, recNum, bucket);
        const CWorkersCompCode code(recNum, featurePlain);
        if (field == rate) Append(code.GetCurrentRate(), flags, format, bucket);
        if (field == date) AppendDate(code.GetEffectiveDateOfCurrentRate(), flags, format, bucket);
        if (field == nextRate) Append(code.GetNextRate(), flags, format, bucket);
        if (field == nextDate) AppendDate(code.GetEffectiveDateOfNextRate(), flags, format, bucket);
    }

    void GetString(short field, long flags, DictDefFormatType format, const void* hData, int recNum,
                   Bucket* bucket) override {
        Util::Ops::Verify(hData, "hData != NULL");
        if (!hData) return;
        if (!IsComputed(field)) return GetString(field, flags, format, recNum, bucket);
        const RateHistory history = static_cast<const Record*>(hData)->GetHistory();
        BalType amount;
        DateType32 start;
        field == rate || field == date ? history.GetCurrentRate(amount, start)
                                       : history.GetNextRate(amount, start);
        field == rate || field == nextRate ? Append(amount, flags, format, bucket)
                                           : AppendDate(start, flags, format, bucket);
    }

  private:
    enum Field : short { rate = 5, date = 6, nextRate = 9, nextDate = 10 };

    static bool IsComputed(short field) {
        return field == rate || field == date || field == nextRate || field == nextDate;
    }
    // The ends of time mean nothing to a reader.
    static void AppendDate(DateType32 day, long flags, DictDefFormatType format, Bucket* bucket) {
        const bool isText = !(flags & dictRawDate) && format != formatRaw;
        Append(isText && (day == LowDate || day == HighDate) ? NullDate : day, flags, format,
               bucket);
    }
};

class CWorkersCompCodeUpdatePostLoadManager final : public EdListUpdatePostLoadManager {
  public:
    CWorkersCompCodeUpdatePostLoadManager(EdListTag* list, UpdateInfoTag* info)
        : EdListUpdatePostLoadManager(list, info, 0, LastVersion::withStoredComponents, false) {}
};

// A file whose rates can't be taken over is left as it was.
void UpdateRateHistories(const UpdateInfoTag& info) {
    if (RateHistory::UpdateRateHistory(info.fileVersion)) return;
    ActiveDatabase().Doom(
        {Result::fail, "The workers' compensation rates can't be brought up to date."});
}

FormWinTag* OpenEditForm(EdListEditData* edit, FormWinTag* parent, bool modal) {
    auto& code = static_cast<CWorkersCompCode&>(*edit->element);
    if (code.IsNotNew() && code.IsExemptCode()) {
        WarnOfPayroll(exemptIsFixed);
        return nullptr;
    }
    if (!code.HasPayrollFeatureLock()) {
        EdListTellWhyLocked({LockReturnInfoType::inUse}, code.GetList(), nullptr);
        return nullptr;
    }
    const auto& state = *static_cast<WorkersCompCodeEditState*>(edit->editState);
    std::vector<FormBinding> bindings = {{codeField, code.ListNameBinder()},
                                         {inactiveBox, code.IsHiddenBinder()},
                                         {descriptionField, &WorkersCompCodeType::description},
                                         {rateField, state.RateBinder()},
                                         {dateField, state.StartDateBinder()}};
    if (code.IsNotNew()) {
        bindings.emplace_back(currentRateField,
                              MakeBinder(&code, nullptr, &CWorkersCompCode::GetCurrentRate));
        bindings.emplace_back(
            currentDateField,
            MakeBinder(&code, nullptr, &CWorkersCompCode::GetEffectiveDateOfCurrentRate));
    }
    FormWinTag* form = FormWinCreate(GetOVListsInstance(), code.IsNew() ? newForm : editForm,
                                     EdListEditProc, code.GetDiskDataPtr(), code.GetRecNum(),
                                     parent, 0, 0, edit, modal, nullptr, bindings);
    if (!form) return nullptr;
    Enable(form, false, currentRateField, currentDateField);
    CNotify<CNotifyDataEdListUI>::NotifyAll({&code});
    return form;
}

// After Next, a new code is entered where an existing one was edited.
void UseForNewCode(FormWinTag* form) {
    if (form->id != editForm) return;
    Show(form, false, currentRateField, currentDateField);
    FormWinSetObjTitle(form, rateField, "&Rate");
    FormWinRepositionObjs(form, newForm, false, true, 0);
}

char* Describe(const CWorkersCompCode& code) {
    std::string text = std::string(code.GetName()) + " " + code.GetDescription();
    const auto add = [&](const BalType& rate, DateType32 start) {
        if (!rate.IsBlank()) text += " " + Money2Str(rate) + " " + DateToString(start);
    };
    add(code.GetCurrentRate(), code.GetEffectiveDateOfCurrentRate());
    add(code.GetNextRate(), code.GetEffectiveDateOfNextRate());
    return CatStrings({text.c_str()});
}

}  // namespace

const SmallListInfo CWorkersCompCode::info = {
    .form = editForm,
    .nameField = codeField,
    .hiddenField = inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {inactiveBox}},
    .listTitle = 27,
    .newTitle = 110,
    .editTitle = 111,
    .columnTitles = {144, 145},
    .width = 128,
    .columnFields = {1, 73, 3, 11},
    .menu = 210,
    .listWindow = 15028,
    .filterChoices = 3030,
    .dictionary = 30,
    .component = 11,
    .elementLabel = 155,
    .dumpTag = "WorkersCompCodeObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = true,
    .offers = {.reports = false},
    .results = results,
};

void WorkersCompCodeSubformHandler::FindRate(DateType32 date, const BalType& rate) {
    m_date = date;
    m_rate = rate;
    DataChanged();
}

void WorkersCompCodeSubformHandler::Reset() {
    SetFindText("");
    m_rate.reset();
    DataChanged();
}

bool WorkersCompCodeSubformHandler::Shows(const CAbstractEdListElement& element) const {
    const auto& code = static_cast<const CWorkersCompCode&>(element);
    return !m_rate || code.GetRateInEffect(m_date) == *m_rate;
}

void WorkersCompCodeSubformHandler::DataChanged() const { CWorkersCompCode::InvalClient(); }

ElfListSubformHandler* CWorkersCompCode::NewSearchHandler() {
    return new WorkersCompCodeSubformHandler;
}

void CWorkersCompCode::InvalClient() {
    for (const auto& window : EdListGetWindows()) {
        if (window->m_list == GetWorkersCompCodeListPtr()) PopupInval(window.get(), 0);
    }
}

void CWorkersCompCode::SetPopMenuState(SetMenuStateTag* state, short view) {
    enum { enterExpMod = 5093, changeExpMod = 5095 };
    if (!state->m_skip && state->m_context == SetMenuStateTag::reportsPopup) {
        const bool hasOne =
            WorkersCompManager::GetInstance()->GetCurrentExpModRateDate() != LowDate;
        GlueEnableMenuItem(state->m_menu, changeExpMod, hasOne);
        GlueEnableMenuItem(state->m_menu, enterExpMod, !hasOne);
    }
    SmallListElement::SetPopMenuState(state, view);
}

std::int64_t WorkersCompCodeProc(EdListTag* list, short view, EdProcMsgType message,
                                 std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CWorkersCompCode> call{list, view, message, lData1, lData2, lData3};
    if (message == ELMSG_SEARCH_CHANGED) {
        if (auto* bar = ListData::Pointer<WorkersCompCodeSubformHandler>(lData1))
            bar->DataChanged();
        return 0;
    }
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(OpenEditForm(call.EditData(), call.ParentForm(), call.Number()));
        case ELMSG_REPOSITION_FORM:
            FormWinRepositionObjs(call.Form(), call.Form()->id, false, true, 0);
            return 1;
        case ELMSG_SET_FORM_TITLE:
            FormWinSetObjFormat(call.Form(), dateField, startDateFormat, 0);
            if (call.Edited()->IsNew()) UseForNewCode(call.Form());
            return SmallListProcedure<CWorkersCompCode, ElWorkersCompCodeComponent>(call);
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(Describe(*call.Element()));
        case ELMSG_COPY_ELEMENT_NAME: {
            const CWorkersCompCode& code = *call.Element();
            const std::string description = code.GetDescription();
            return call.AnswerText(code.GetName() +
                                   (description.empty() ? "" : " - " + description));
        }
        case ELMSG_POST_LOAD_UPDATE:
            UpdateRateHistories(*call.Update());
            return CWorkersCompCodeUpdatePostLoadManager(list, call.Update()).UpdateData();
        case ELMSG_QUERY_LIST_ENABLED:
            *call.Byte() = WorkersCompManager::GetInstance()->IsEnabled();
            return 1;
        // A code needs its rate too, and has no attributes to clean.
        case ELMSG_FIND_TYPED_NAME:
        case ELMSG_CLEAN_ATTRIBUTES:
            return 1;
        default:
            return SmallListProcedure<CWorkersCompCode, ElWorkersCompCodeComponent>(call);
    }
}
