// The lists that are little more than names. What they do alike stands here; a list says what is
// its own in a SmallListInfo, and overrides what it does differently.
#pragma once

#include <functional>
#include <span>
#include <string>
#include <vector>

#include "frame/element_dump.h"
#include "frame/list_component.h"
#include "frame/list_element.h"
#include "frame/module.h"
#include "frame/named_in.h"
#include "frame/result_texts.h"
#include "platform/commandhub/menu.h"
#include "platform/entrymill/verify_clients.h"
#include "platform/extrapack/search_subform.h"
#include "platform/formsmith/layouts.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/list_call.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/notifications.h"
#include "platform/rollbook/upgrade.h"
#include "platform/toolbench/record_layout.h"
#include "platform/toolbench/system_time.h"

// A text that a list gives itself, or an entry of the string list that has such texts.
struct ListText {
    constexpr ListText() = default;
    constexpr ListText(int number) : entry(number) {}
    constexpr ListText(const char* own) : text(own) {}

    std::string Get(int stringList) const { return entry ? Text(stringList, entry) : text; }

    int entry = 0;
    const char* text = "";
};

struct SmallListInfo {
    // The edit form, with the objects of the name and of the inactive flag.
    short form;
    short nameField;
    short hiddenField;
    // Objects of the form that move up or down for a new element, or for an existing one.
    struct {
        bool forNew;
        short offset;
        short objects[2];
    } shift;

    ListText listTitle;
    // Of the form.
    ListText newTitle;
    ListText editTitle;
    ListText columnTitles[2];
    short width;
    // The dictionary fields behind the columns.
    short columnFields[4];
    short menu;
    short listWindow;
    short filterChoices;  // 0 for a list that reports don't filter by

    // The field dictionary.
    short dictionary;
    short component;
    DictLabel elementLabel;

    const char* dumpTag;
    // When other modules are asked about an element that is added from a field: not at all, before
    // it is filled, or after.
    enum { asksNobody, asksBefore, asksAfter } adding;
    // Whether they get the form's data when it is saved.
    bool showsDataToApprovers;

    // What the menu offers for an element beside editing and deleting it.
    struct Menu {
        bool use = true;
        bool reports = true;
        short own = 0;
    } offers = {};
    // Whether a person who adds from a field hears at once that the list is full.
    bool warnsAtOnce = false;
    // Of the columns after the first one, where the list has any.
    short extraWidths[2] = {};
    // What the list window says of itself while it is empty; the next one is for any other.
    static constexpr short usualDescription = 2;
    short description = usualDescription;
    // Of the list's help block.
    std::uint32_t helpFlags = EdListHelpInfo::usual;
    // What the list says differently from others, or alone.
    ListResultTexts results = {};
    // Whether it has words for what can't be done in an accountant's review copy.
    bool explainsReviewCopy = true;
};

// How a list asks whether transactions name an element, and what it says when they do.
struct TransactionUse {
    long column = 0;  // that names elements of the list
    bool inHeader = false;
    // What is offered instead of deleting: for an inactive element to hide it, for an active one to
    // make it inactive.
    short hideMessage = 0, hideAction = 0;
    short inactiveMessage = 0, inactiveAction = 0;
    const char* help = nullptr;
    short memorizedWarning = 0;
    // What is said, with nothing to offer, when transactions use the element.
    short transactionWarning = 0;
    // What the application is busy with while it looks through the transactions, if it tells.
    short working = 0;
    const char* hideHelp = "";  // `help` is about making it inactive
};
bool IsUsedInTransactions(CAbstractEdListElement& element, const TransactionUse& use,
                          bool showMessages);
// The offer alone, for an element that is used elsewhere.
void OfferInsteadOfDeleting(CAbstractEdListElement& element, const TransactionUse& use);

// The parts of a small element that don't depend on its class.
namespace SmallList {
// An element needs a name, and a new one room in the list.
ResultCode CheckNameAndRoom(const CAbstractEdListElement& element);
// What becomes of an element whose name another one has; `ifFree` when none has it.
ResultCode CheckNamesake(const CAbstractEdListElement& element, FormWinTag* form,
                         ResultCode ifFree = Result::ok);
ResultCode Validate(CAbstractEdListElement& element, FormWinTag* form, void* shownData);
// Whether the other modules let the element be saved.
ResultCode AskToSave(CAbstractEdListElement& element, void* shownData);
// `parent` is the element that the new one becomes part of, or null.
bool SetupOrvaAdd(CAbstractEdListElement& element, const SmallListInfo& info, const char* text,
                  std::size_t longestName, const CAbstractEdListElement* parent);
bool GetErrorString(const SmallListInfo& info, const CAbstractEdListElement& element,
                    ResultCode code, char* text, Util::TString& helpAnchor, short& focusObject);
void SetPopMenuState(const SmallListInfo& info, SetMenuStateTag& state,
                     const CAbstractEdListElement& element);
// Deletes those of the elements that a purge found unused which `mayGo` lets go.
void DeleteUnused(const ListMessage& call,
                  const std::function<bool(const CAbstractEdListElement&)>& mayGo);
// Answers the messages that need no more than the list's values.
std::int64_t Answer(const SmallListInfo& info, const ListMessage& call);
}  // namespace SmallList

template <class Derived, class Record, class Row, EdListTag* (*list)()>
class SmallListElement : public ListElement<Derived, Record, Row, list> {
  public:
    using ListElement<Derived, Record, Row, list>::ListElement;

    void InitializeEditForm(FormWinTag* form, short view) override {
        if (this->InactiveEditCheckboxNotAllowed(view)) {
            FormWinDisableObj(form, Derived::info.hiddenField);
        }
    }
    // The fields of the edit form, in the form's order.
    virtual std::vector<FormBinding> GetBindings() {
        return {{Derived::info.nameField, this->ListNameBinder()},
                {Derived::info.hiddenField, this->IsHiddenBinder()}};
    }
    ResultCode SetDataBeforeValidate() override {
        const ResultCode result = CAbstractEdListElement::SetDataBeforeValidate();
        TrimLeadingSpaces(this);
        return result;
    }
    ResultCode Validate(FormWinTag* form, void* data) override {
        return SmallList::Validate(*this, form,
                                   Derived::info.showsDataToApprovers ? data : nullptr);
    }
    bool SetupOrvaAdd(char* text, short, std::int64_t, EdListAddNewMiscData* extra) override {
        return SmallList::SetupOrvaAdd(*this, Derived::info, text, sizeof(Record::name) - 1,
                                       extra ? extra->m_element : nullptr);
    }
    bool GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                 short& focusObject) override {
        return CAbstractEdListElement::GetErrorStringForResult(code, text, helpAnchor,
                                                               focusObject) ||
               SmallList::GetErrorString(Derived::info, *this, code, text, helpAnchor, focusObject);
    }
    bool UsedInMaster(MasterType* master) override {
        if constexpr (requires { Derived::inMaster; }) {
            return Derived::inMaster.Names(*master, *this);
        }
        return false;
    }
    bool UpdateItemInMaster(MasterType* master, CAbstractEdListElement& replacement) override {
        if constexpr (requires { Derived::inMaster; }) {
            return Derived::inMaster.Replace(*master, *this, replacement);
        }
        return false;
    }
    bool UsedInTarg(TargType* line) const override {
        if constexpr (requires { Derived::inTarg; }) return Derived::inTarg.Names(*line, *this);
        return false;
    }
    bool UpdateItemInTarg(TargType* line, CAbstractEdListElement& replacement) override {
        if constexpr (requires { Derived::inTarg; }) {
            return Derived::inTarg.Replace(*line, *this, replacement);
        }
        return false;
    }
    void SetPopMenuState(SetMenuStateTag* state, short) override {
        SmallList::SetPopMenuState(Derived::info, *state, *this);
    }
    bool VerifyData(unsigned char*, unsigned char fix, std::uint64_t,
                    UList<VerifyIfcType>* clients) override {
        return !VerifyClients(clients, verifyRecord, this->GetList(), fix, this->GetDiskDataPtr());
    }
    void DumpData(const char* file) override {
        ElementDump dump(Derived::info.dumpTag);
        DumpDescription(dump.Tag("Name", this->GetName()));
        DumpPlace(dump.Tag("RecNum", this->GetRecNum()));
        DumpFields(dump.State(*this));
        dump.AppendTo(file);
    }

    // Whether records of older files lack something. The youngest lists have none that do.
    static constexpr bool mendsOldRecords = true;

    // Whether, in the oldest files, only the mark in its name says that a record is deleted.
    static constexpr bool onlyOldMarkDeletes = false;
    // Whether other modules hear of an edit before its form is made, and not afterwards.
    static constexpr bool announcesFormFirst = false;

    // The first file version that stores the record as today, and how earlier ones did.
    static constexpr int layoutVersion = 12;
    template <class Element = Derived>
    static const DataListInfo& GetOldLayout(int version) {
        return Element::oldLayout;
    }

    // Mends what a record of the given file version lacks; answers whether it did.
    static bool MendOldRecord(int version, Record& record) { return false; }

  protected:
    // What a dump has more than other lists: after the name, after the record number, and at the
    // end.
    virtual void DumpDescription(ElementDump&) const {}
    virtual void DumpPlace(ElementDump&) const {}
    virtual void DumpFields(ElementDump&) const {}
};

// The last versions of files that marked deleted elements in their names, that had no times and no
// inactive flags, and that stored the components of dictionaries.
namespace LastVersion {
inline constexpr int withMarkedNames = 18, withoutTimes = 41, withStoredComponents = 92;
}

// Brings stored records of a small list up to date.
template <class Element>
class SmallListUpdateManager final : public EdListUpdateManager {
  public:
    using EdListUpdateManager::EdListUpdateManager;

    ELUpdateActionTag UpdateRecord(void* stored, unsigned short* length, int recNum) override {
        if (!Element::mendsOldRecords && !IsMigration()) return updateUnchanged;
        Element::GetLayout().Clear(&m_record);
        if (!CompressedRecordBuffer(m_file, &m_record, GetStoredLayout(), sizeof m_record)
                 .DecompressBuffer(stored, *length)) {
            return updateFailed;
        }
        const bool changed = Mend();
        if (IsMigration()) m_record.toBeDeleted = 0;
        int delCount = 0;
        if constexpr (requires { m_record.delCount; }) delCount = m_record.delCount;
        return KeepRecord(&m_record, recNum, delCount, changed, stored, length);
    }

  private:
    using Record = typename Element::Record;

    const DataListInfo& GetStoredLayout() const {
        if constexpr (Element::mendsOldRecords) {
            if (GetFileVersion() < Element::layoutVersion) {
                return Element::GetOldLayout(GetFileVersion());
            }
        }
        return *m_list->m_info;
    }
    bool Mend() {
        bool changed = false;
        if constexpr (Element::mendsOldRecords) {
            const int version = GetFileVersion();
            changed = version <= LastVersion::withMarkedNames;
            if (changed && Element::onlyOldMarkDeletes) m_record.deleted = 0;
            if (changed && m_record.name[0] == deletedMark) {
                m_record.deleted = 1;
                m_record.name[0] = 0;
            }
            if (version <= LastVersion::withoutTimes && !m_record.deleted) {
                MendTimes(m_record.timeStamp, m_record.modTimeStamp);
                m_record.hidden = 0;
                changed = true;
            }
            changed |= Element::MendOldRecord(version, m_record);
        }
        return changed;
    }

    Record m_record;
};

class SmallListPostLoadManager final : public EdListUpdatePostLoadManager {
  public:
    SmallListPostLoadManager(EdListTag* list, UpdateInfoTag* info, const SmallListInfo& small)
        : EdListUpdatePostLoadManager(list, info, 0, LastVersion::withStoredComponents, false),
          m_small(small) {}
    void FinishUpdate() override {
        if (GetFileVersion() > LastVersion::withStoredComponents) return;
        ElDictRemoveComponentFromDisk(m_small.dictionary, 1, m_small.component);
    }

  private:
    const SmallListInfo& m_small;
};

// The element's edit form, with its fields bound; null when it can't be opened.
template <class Element>
FormWinTag* CreateEditForm(EdListEditData* edit, FormWinTag* parent, bool modal) {
    auto* element = static_cast<Element*>(edit->element);
    return FormWinMultiPosCreate(GetOVListsInstance(), Element::info.form, Element::info.form,
                                 EdListEditProc, element->GetDiskDataPtr(), element->GetRecNum(),
                                 parent, edit, modal, element->GetBindings());
}
template <class Element>
FormWinTag* CreateEditForm(const ListCall<Element>& call) {
    return CreateEditForm<Element>(call.EditData(), call.ParentForm(), call.Number() != 0);
}

// When an element has become active or inactive while a form edits it, the form's element follows.
// Answers that element; null when the form edits another one.
template <class Element>
Element* FollowHiddenFlag(const ListCall<Element>& call) {
    Element* element = call.Edited();
    if (!element || element->GetRecNum() != call.Element()->GetRecNum()) return nullptr;
    element->InitializeHiddenFlag(call.Number() == setInactive);
    if (auto* before = static_cast<Element*>(element->GetWritableOldEditData())) {
        before->InitializeHiddenFlag(element->GetIsHidden());
    }
    // The element may have read its record anew.
    call.Form()->MoveData(call.Form()->data, element->GetDiskDataPtr());
    return element;
}

// What every list with a window answers alike, whether it is small or not. Its edit form, its
// search and its upgrades are left to the list.
template <class Element, class Component = ListComponent<Element>>
std::int64_t CommonListProcedure(const ListCall<Element>& call) {
    switch (call.message) {
        case ELMSG_NEW_ELEMENT:
        case ELMSG_NEW_RECORD_DATA:
        case ELMSG_FREE_RECORD_DATA:
        case ELMSG_COPY_RECORD_DATA:
        case ELMSG_GET_RECORD_FLAGS:
            return RecordProcedure(call);
        case ELMSG_HIDDEN_FLAG_CHANGED:
            if (FollowHiddenFlag(call)) FormWinRefreshObj(call.Form(), Element::info.hiddenField);
            return 0;
        case ELMSG_REGISTER_COMPONENT:
            if (!ComponentIsRegistered(Element::info.dictionary, 1)) {
                ElDictRegisterComponent(new Component(call.list));
            }
            return 0;
        default:
            return SmallList::Answer(Element::info, call);
    }
}

template <class Element, class Component = ListComponent<Element>>
std::int64_t SmallListProcedure(const ListCall<Element>& call) {
    switch (call.message) {
        case ELMSG_OPEN_EDIT_FORM: {
            const CNotifyDataEdListUI shown{call.EditData()->element};
            if (Element::announcesFormFirst) CNotify<CNotifyDataEdListUI>::NotifyAll(shown);
            FormWinTag* form = CreateEditForm(call);
            if (form && !Element::announcesFormFirst)
                CNotify<CNotifyDataEdListUI>::NotifyAll(shown);
            return ListData(form);
        }
        case ELMSG_UPDATE_DATA:
            // Lists that came after the record files have no old records.
            if constexpr (requires { Element::updateVersion; }) {
                return SmallListUpdateManager<Element>(call.list, call.Update(),
                                                       Element::updateVersion, call.File(),
                                                       call.Transaction())
                    .UpdateData();
            }
            return 0;
        case ELMSG_POST_LOAD_UPDATE:
            if (!Element::mendsOldRecords) return 0;
            return SmallListPostLoadManager(call.list, call.Update(), Element::info).UpdateData();
        case ELMSG_NEW_SEARCH_HANDLER:
            return ListData(Element::NewSearchHandler());
        default:
            return CommonListProcedure<Element, Component>(call);
    }
}
