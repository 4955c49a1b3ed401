/*
 * Keeps to-dos in the order of their reminder dates, and those of one day in the order of their
 * notes. A change of the done mark first asks other modules for approval, whether it comes from
 * the menu or from a search. A search sets just the note, unless SetSearchDate has left a date and
 * a done mark; these are shared by all to-dos and stay in force until SetNoSearchDate drops them.
 * UserAction holds the lock on the to-do and the one on its list while it changes the mark and
 * writes.
 */
#include "lists/small/el_ctodo.h"

#include <cstring>
#include <optional>

#include "frame/refused_setters.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/lock_messages.h"
#include "platform/toolbench/name_order.h"

template class RefCountedRecord<ToDoType>;
template class ListElement<CToDo, ToDoType, ToDoRow, GetToDoListPtr>;
template class SmallListElement<CToDo, ToDoType, ToDoRow, GetToDoListPtr>;

namespace {

using Record = ToDoType;
using Row = ToDoRow;
using Engine = EngineColumns<Record>;
using Field = OVDataDict;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "note"),
    COLUMN(remindDate, "remind_date"),
    Engine::DelCount(),
    Engine::PackedFlags(
        Engine::Deleted(),
        COLUMN(done, "done"),
        Engine::Hidden(),
        Engine::ToBeDeleted()),
    Engine::MayEnd(),
    Engine::Created(),
    Engine::Modified(),
    COLUMN(priority, "priority"),
    COLUMN(type, "type"),
    COLUMN(with, "with_whom"),
    COLUMN(entityTypeId, "entity_type_id"),
    COLUMN(alternateId, "alternate_id"),
    NeverStored(MEMBER(reserved), MEMBER(reservedToo)));
// clang-format on

constexpr Field oldFields[] = {
    {Field::text, 4096, offsetof(ToDoType, name)},
    {Field::oldDate, 0, offsetof(ToDoType, remindDate)},
    {Field::integer16, 0, offsetof(ToDoType, delCount)},
    {Field::beginFlags},
    {Field::flag, 1, offsetof(ToDoType, deleted)},
    {Field::flag, 1, offsetof(ToDoType, done)},
    {Field::flag, 1, offsetof(ToDoType, hidden)},
    {Field::endFlags},
    {},
};

struct SearchDate {
    DateType32 remindDate;
    unsigned char done;
};
std::optional<SearchDate> searchDate;

}  // namespace

constinit const DataListInfo toDoInfo(layout);
// Those files end after the flags, so the time stamps, the priority, the type and what follows
// aren't read from them.
constinit const DataListInfo CToDo::oldLayout(oldFields, sizeof(ToDoType));

// The done mark is no part of the key, so changing it leaves a to-do in its place. GetName gets no
// buffer here, since a copy would end after 131 characters.
void ToDoKey(const CAbstractEdListElement& toDo, SortKey& key) {
    const DateType32 date = static_cast<const CToDo&>(toDo).GetRemindDate();
    key.Add(static_cast<std::int32_t>(date.Sortable())).Add(toDo.GetName());
}

ResultCode CToDo::SetSearchDate(DateType32 remindDate, unsigned char done) {
    searchDate = {remindDate, done};
    return Result::ok;
}

ResultCode CToDo::SetNoSearchDate() {
    searchDate.reset();
    return Result::ok;
}

std::int32_t CToDo::GetEntityTypeID() const { return Read(PLACE_OF(entityTypeId)); }
std::int32_t CToDo::GetAlternateID() const { return Read(PLACE_OF(alternateId)); }
const char* CToDo::GetToDoPriorityString() const { return Read(PLACE_OF(priority)); }
const char* CToDo::GetToDoTypeString() const { return Read(PLACE_OF(type)); }

const char* CToDo::GetName(char* buffer, NameModType) const {
    constexpr std::size_t longestName = 131;
    const char* note = GetDesc();
    // The count that copy answers is where the closing zero goes: a note of 200 characters fills
    // 131 and gets its zero at index 131. The buffer therefore needs 132 bytes, while the result
    // still points to the whole note.
    if (buffer) buffer[std::string_view(note).copy(buffer, longestName)] = 0;
    return note;
}

const char* CToDo::GetDesc(char* buffer) const {
    const char* note = Read(PLACE_OF(name));
    // Nothing is cut here, so the buffer must have room for a note of 4095 characters and its
    // zero.
    if (buffer) std::strcpy(buffer, note);
    return note;
}

// Since a refusal answers ok, a caller that must know whether the mark changed has to read it
// again with GetIsDone.
ResultCode CToDo::SetIsDone(unsigned char done, CBFunctor0 sender) {
    ApproveDataEdListElement change{ApproveDataEdListElement::changeDone, this};
    return change.ApproveAll().Failed() ? Result::ok : WriteIsDone(done, sender);
}

std::vector<FormBinding> CToDo::GetBindings() {
    return {{ToDoForm::noteField, ListNameBinder()},
            {ToDoForm::remindField, RemindDateBinder()},
            {ToDoForm::doneBox, IsDoneBinder()},
            {ToDoForm::inactiveBox, IsHiddenBinder()}};
}

ResultCode CToDo::FormButtonClick(FormWinTag* form, short object, short) {
    if (object == ToDoForm::printButton) PrintToDoNote(this, form);
    return Result::ok;
}

// A note is no name, and keeps the blanks around it.
ResultCode CToDo::SetDataBeforeValidate() { return Result::ok; }

ResultCode CToDo::Validate(FormWinTag*, void*) {
    const ResultCode result = SetDataBeforeValidate();
    if (const ResultCode basic = SmallList::CheckNameAndRoom(*this); Result::Failed(basic)) {
        return basic;
    }
    const ResultCode refusal = SmallList::AskToSave(*this, nullptr);
    return Result::Failed(refusal) ? refusal : result;
}

bool CToDo::SetupOrvaAdd(char* text, short, std::int64_t, EdListAddNewMiscData*) {
    ApproveDataEdListElement add{ApproveDataEdListElement::addFromField, this};
    if (add.ApproveAll().Failed()) return false;
    // Both setters run before TakenOrTold sees their results, so the date is set even where the
    // note is refused.
    return TakenOrTold(*this, {SetName(text), SetRemindDate(GetSystemDate())});
}

ResultCode CToDo::SetSearchKey(const char* text) {
    if (!searchDate) return SetName(text);
    return FirstRefusal(
        {SetName(text), SetRemindDate(searchDate->remindDate), SetIsDone(searchDate->done)});
}

void CToDo::SetPopMenuState(SetMenuStateTag* state, short view) {
    constexpr int markDone = 5507, markNotDone = 5508;
    SmallListElement::SetPopMenuState(state, view);
    if (state->m_skip ||
        (state->m_context != SetMenuStateTag::editPopup && state->m_menuId != info.menu)) {
        return;
    }
    const bool isOwnMenu = state->m_info && state->m_info->m_ownMenu;
    // The entry names what the action will do, so a to-do that is done offers to be marked as not
    // done.
    MenuReplaceItem(state->m_menu, menuChangeDone, GetOVWinInstance(),
                    GetIsDone() ? markNotDone : markDone, !isOwnMenu);
    if (IsValid() && EdListGetEditForms(GetList()).empty()) {
        GlueEnableMenuItem(state->m_menu, menuChangeDone);
    }
}

void CToDo::UserAction(short action, FormWinTag* form) {
    if (action == print) PrintToDoNote(this);
    if (action != toggleDone || !EdListElementAcquireLock(this, lockWrite, form, 0, nullptr)) {
        return;
    }
    LockReturnInfoType info;
    if (EdListLockList(&info, GetList())) {
        // The write follows only when the setter's result is accepted, and a failed write gets its
        // own message. A change that other modules refuse answers ok as well, so the to-do is then
        // written with its old mark.
        if (TakenOrTold(*this, {SetIsDone(!GetIsDone())}, form) && !WriteToDisk()) {
            EdListHandleReturn(ListResult::fail, this, form);
        }
        EdListReleaseLockList(GetList());
    } else {
        EdListTellWhyLocked(info, GetList(), form);
    }
    // Reached with or without the list's lock: the to-do's own lock was taken first and is given
    // back last.
    ReleaseWriteLock();
}

void CToDo::DumpFields(ElementDump& dump) const {
    dump.Tag("RemindDate", GetRemindDate()).Tag("IsDone", GetIsDone());
}

// The name is the note, so its greatest length is the 4096 bytes of the field less the closing
// zero.
constinit const ListDescription toDoList{
    .type = OvEnumerations::EL_TODO,
    .name = "ToDos",
    .table = "to_dos",
    .id = 21,
    .rowSize = sizeof(ToDoRow),
    .nameLength = 4095,
    .records = 5,
    .layout = &toDoInfo,
    .orders = {.view = ToDoCompare, .qualified = ToDoCompare},
    .procedure = ToDoProc,
};
