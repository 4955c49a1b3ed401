/*
 * Defines the list of workers' compensation codes: how a code and its dated rates are stored, how
 * the "Exempt" code is found or made, and how use of a code is checked. The layout feeds
 * workersCompCodeInfo, which the list description in turn hands on together with the order and the
 * procedure. GetExemptCode looks first without a lock and takes the list lock only when a code has
 * to be made or corrected. InUse leaves the search to IsUsedInPayroll, guided by the message
 * table.
 */
#include "lists/payroll/el_cworkerscompcode.h"

#include "frame/refused_setters.h"
#include "lists/payroll/payroll_use.h"
#include "platform/entrymill/transactions.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/sub_table.h"
#include "platform/toolbench/date_bounds.h"

// The header declares this and the next two instantiations extern, so units that include it rely
// on the definitions here to link.
template class RefCountedRecord<WorkersCompCodeType>;
template class ListElement<CWorkersCompCode, WorkersCompCodeType, WorkersCompCodeRow,
                           GetWorkersCompCodeListPtr>;
template class SmallListElement<CWorkersCompCode, WorkersCompCodeType, WorkersCompCodeRow,
                                GetWorkersCompCodeListPtr>;
template struct ElementClass<CWorkersCompCode>;

namespace {

using Record = WorkersCompCodeType;
using Row = WorkersCompCodeRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr SubTable history("workers_comp_rates", "code_id",
    SUB_COLUMN(EffectiveRate, effectiveDate, "effective"),
    SUB_COLUMN(EffectiveRate, rate, "rate"));

// The current and next rates have no column name of their own: they depend on today's date, while
// the history rows keep each rate with its date.
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(description, "description"),
    Engine::Usual(),
    SUB_ROWS(rates, history),
    MEMBER(currentRateDate).Through(MEMBER(nextRateDate)).Uncompared(),
    MEMBER(currentRate).Through(MEMBER(ratesDate)).Uncompared());
// clang-format on

constexpr char exemptName[] = "Exempt";

constexpr PayrollUse use = {.neededWarning = 459,
                            .employeeWarning = 444,
                            .transactions = {.hideMessage = 15171,
                                             .hideAction = 60,
                                             .inactiveMessage = 15170,
                                             .inactiveAction = 61,
                                             .help = "HAP_LIST_WORKERS_COMP_CODE_USED_IN_TRANS"},
                            .hideHelp = "HAP_LIST_HIDE_INACTIVE_WORKERS_COMP_CODES"};

}  // namespace

// With constinit it is set up before any dynamic initialization runs, so static objects in other
// units can rely on it.
constinit const DataListInfo workersCompCodeInfo(layout);

constinit const NamedIn<TargType> CWorkersCompCode::inTarg{&TargType::GetWorkersCompCode,
                                                           &TargType::SetWorkersCompCode};

// Compares the text exactly, case included: "EXEMPT" or "exempt" does not count.
bool CWorkersCompCode::IsExemptCode() const { return std::string_view(GetName()) == exemptName; }

ResultCode CWorkersCompCode::GetExemptCode(CWorkersCompCode& exempt) {
    EdListTag* list = GetWorkersCompCodeListPtr();
    // Also binds `exempt` to a code with the same letters in another case.
    const auto find = [&] {
        exempt.SetRecNum(EdListStringToItem(list, exemptName, 0, searchExact));
        // A code named "Exempt" that has a current or later rate fails here too, and is then
        // cleared below like a miscased one.
        return exempt.IsValid() && exempt.IsExemptCode() && !exempt.HasRate();
    };
    if (find()) return Result::ok;
    const BlockingListLock lock(list);
    // Another user may have made it meanwhile.
    if (lock && find()) return Result::ok;
    // What somebody has typed as "exempt" becomes the one, since no two codes differ in case alone.
    // It loses its rate, and one that it was to have from a later date on.
    CWorkersCompCode made(exempt.GetRecNum(), featurePlain);
    // Declared after the list lock, so it is released before it.
    const ElementWriteLock ownLock(made);
    const bool isFilled =
        AllTaken({made.SetName(exemptName), made.SetRateAndEffectiveDate(NullDate, noMoneyRate),
                  made.SetRateAndEffectiveDate(LowDate, {}),
                  made.SetRateAndEffectiveDate(GetSystemDate(), {})});
    // Save is reached only with both locks held and every setter accepted.
    const bool isSaved = lock && ownLock && isFilled && !Result::Failed(made.Save());
    // On failure this also drops a miscased code that the search had bound, so the caller is left
    // without a record.
    exempt.SetRecNum(isSaved ? made.GetRecNum() : 0);
    return isSaved ? Result::ok : Result::fail;
}

bool CWorkersCompCode::InUse(unsigned char showMessages) {
    constexpr int lookingThrough = 48;
    std::optional<Working> working;
    // Lives in the optional so that it lasts until the search below has returned.
    if (showMessages && !IsExemptCode()) working.emplace(Strings::working, lookingThrough);
    return IsUsedInPayroll(*this, use, IsExemptCode(), showMessages);
}

constinit const ListDescription workersCompCodeList{
    .type = OvEnumerations::EL_WORKERS_COMP_CODE,
    .name = "WorkersCompCodes",
    .table = "workers_comp_codes",
    .id = 55,
    .rowSize = sizeof(WorkersCompCodeRow),
    .nameLength = 13,
    .records = 10,
    .layout = &workersCompCodeInfo,
    .orders = {.view = WorkersCompCodeCompare, .qualified = WorkersCompCodeCompare},
    .procedure = WorkersCompCodeProc,
};
