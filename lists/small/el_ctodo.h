// To-dos: notes that the application reminds of from a day on, until they are done. The name of a
// to-do is its note.
#pragma once

#include "frame/field_by_reference.h"
#include "frame/registry.h"
#include "frame/small_list.h"
#include "platform/toolbench/dates.h"

struct ToDoType {
    char name[4096] = {};
    DateType32 remindDate = GetSystemDate();
    std::int16_t delCount = 0;
    std::uint8_t deleted = 0;
    std::uint8_t done = 0;
    std::uint8_t hidden = 0;
    std::uint8_t toBeDeleted = 0;
    std::uint8_t reserved[2] = {};
    std::int32_t timeStamp = 0;
    char priority[10] = {};
    char type[20] = {};
    char with[256] = {};
    char reservedToo[2] = {};
    std::int32_t entityTypeId = 0;
    std::int32_t alternateId = 0;
    std::int32_t modTimeStamp = 0;
    std::int32_t transactionCount = 0;
};
using RefCountedToDoType = RefCountedRecord<ToDoType>;
static_assert(sizeof(ToDoType) == 4416 && offsetof(ToDoType, transactionCount) == 4412);

struct ToDoRow {
    EdListItemHdrTag header;
    RowText<4096> name;
    DateType32 remindDate;
    std::uint8_t done;
    RowText<10> priority;
    RowText<20> type;
    RowText<256> with;
    std::int32_t entityTypeId;
    std::int32_t alternateId;
};
static_assert(sizeof(ToDoRow) == 80);

// The objects of the edit form.
namespace ToDoForm {
enum Object : short {
    printButton = 57,
    noteField = 14301,
    remindField = 14303,
    doneBox = 14304,
    inactiveBox = 14305,
};
}

class CToDo : public SmallListElement<CToDo, ToDoType, ToDoRow, GetToDoListPtr> {
  public:
    using SmallListElement::SmallListElement;

    static const SmallListInfo info;
    static constexpr int updateVersion = 226;
    static constexpr char holderCheck[] = "m_pToDo != 0";
    static ElfListSubformHandler* NewSearchHandler() { return nullptr; }
    static const DataListInfo oldLayout;
    static constexpr int layoutVersion = 110;
    static bool MendOldRecord(int version, Record&) { return version < layoutVersion; }

    // Actions that a list window and the application's reminders ask for.
    enum Action : short { toggleDone = 0, print = 113 };

    // What the next to-do that is made from a search begins with, beside the text.
    static ResultCode SetSearchDate(DateType32 remindDate, unsigned char done);
    static ResultCode SetNoSearchDate();

    LIST_FIELD_BY_REFERENCE(RemindDate, remindDate, RemindDateBinder, AnyValue);
    // Other modules may refuse a change: then nothing changes, and the answer is no failure.
    LIST_FIELD_WITH_OWN_SETTER(IsDone, done, IsDoneBinder, AnyValue);

    // These four belong to other parts of the application.
    virtual std::int32_t GetEntityTypeID() const;
    virtual std::int32_t GetAlternateID() const;
    virtual const char* GetToDoPriorityString() const;
    virtual const char* GetToDoTypeString() const;

    // Answers the whole note. A buffer gets its first 131 characters; that of GetDesc gets all.
    const char* GetName(char* buffer = nullptr, NameModType = nameAsIs) const override;
    const char* GetDesc(char* buffer = nullptr) const;

    std::vector<FormBinding> GetBindings() override;
    ResultCode FormButtonClick(FormWinTag* form, short object, short tab) override;
    ResultCode SetDataBeforeValidate() override;
    ResultCode Validate(FormWinTag* form, void* data) override;
    bool SetupOrvaAdd(char* text, short view, std::int64_t context,
                      EdListAddNewMiscData* extra) override;
    ResultCode SetSearchKey(const char* text) override;
    void SetPopMenuState(SetMenuStateTag* state, short view) override;
    void UserAction(short action, FormWinTag* form) override;
    bool VerifyData(unsigned char*, unsigned char, std::uint64_t, UList<VerifyIfcType>*) override {
        return true;
    }

  protected:
    void DumpFields(ElementDump& dump) const override;
};

// Prints the note.
void PrintToDoNote(CToDo* toDo, FormWinTag* parent = nullptr);

ListOrder::Key ToDoKey;
inline constexpr ListOrder ToDoCompare{ToDoKey};
ListProcedure ToDoProc;

extern template class RefCountedRecord<ToDoType>;
extern template class ListElement<CToDo, ToDoType, ToDoRow, GetToDoListPtr>;
extern template class SmallListElement<CToDo, ToDoType, ToDoRow, GetToDoListPtr>;
