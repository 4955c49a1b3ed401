// A message as the procedure of a list receives it. What it carries is asked for by name; where
// that stands among the three values is told by message_arguments.h. Asking for something that the
// message doesn't carry fails a check and gives null.
//
//     const ListCall<CShip> call{list, view, message, lData1, lData2, lData3};
//     switch (message) {
//         case ELMSG_COPY_ELEMENT_NAME:
//             return call.AnswerText(call.Element()->GetName());
#pragma once

#include <string>

#include "platform/rollbook/list.h"

struct ListMessage {
    EdListTag* list;
    short view;
    EdProcMsgType message;
    std::int64_t lData1, lData2, lData3;

    // Of a message that carries one number.
    std::int64_t Number() const { return Find(Carried::number); }

    auto* Element() const { return Get<CAbstractEdListElement>(Carried::element); }
    auto* Target() const { return Get<CAbstractEdListElement>(Carried::target); }
    auto* Parent() const { return Get<CAbstractEdListElement>(Carried::parent); }
    auto* Confirm() const { return Get<EDLConfirm>(Carried::confirm); }

    auto* EditData() const { return Get<EdListEditData>(Carried::editData); }
    auto* Form() const { return Get<FormWinTag>(Carried::form); }
    auto* ParentForm() const { return Get<FormWinTag>(Carried::parentForm); }
    auto* Conflict() const { return Get<const EdListFormConflict>(Carried::conflict); }
    // The element of the form; null when it edits none.
    CAbstractEdListElement* Edited() const;

    auto* Window() const { return Get<EdListWindow>(Carried::window); }
    auto* Command() const { return Get<const EdListCommand>(Carried::command); }
    auto* Commands() const { return Get<OVCommandMap>(Carried::commands); }
    auto* Menu() const { return Get<SetMenuStateTag>(Carried::menu); }

    auto* TypedText() const { return Get<const char>(Carried::typedText); }
    auto* Buffer() const { return Get<char>(Carried::buffer); }
    auto* String() const { return Get<Util::TString>(Carried::string); }
    auto* Flags() const { return Get<std::uint32_t>(Carried::flags); }
    auto* Shorts() const { return Get<short>(Carried::shorts); }
    auto* Byte() const { return Get<unsigned char>(Carried::byte); }
    auto* Count() const { return Get<std::uint32_t>(Carried::count); }
    auto* Area() const { return Get<RECT>(Carried::area); }
    // Puts the text into the buffer, and answers 0 as all such messages do.
    std::int64_t AnswerText(const std::string& text) const;

    auto* Criterion() const { return Get<const EdListCritTag>(Carried::criterion); }
    auto* SecondCriterion() const { return Get<const EdListCritTag>(Carried::secondCriterion); }
    auto* CombinedCriterion() const { return Get<EdListCritTag>(Carried::combinedCriterion); }
    auto* Bits() const { return Get<OVBitMapTag>(Carried::bits); }
    auto* Filters() const { return Get<CMemorizableFilterBag>(Carried::filters); }
    auto* FilteredList() const { return Get<ElfListType>(Carried::filteredList); }

    // The entries of all lists, this list's own, and the day up to which is purged.
    auto* Purge() const { return Get<EdListPurgeTag>(Carried::purge); }
    EdListPurgeTag& OwnPurge() const { return Purge()[EdListListGetIDFromList(list)]; }
    auto* Date() const { return Get<const DateType32>(Carried::date); }

    auto* Undo() const { return Get<UndoInfoTag>(Carried::undo); }
    auto* SavedCopy() const { return Get<void>(Carried::savedCopy); }
    auto* PlaceOfCopy() const { return Get<void*>(Carried::placeOfCopy); }

    auto* Update() const { return Get<UpdateInfoTag>(Carried::update); }
    auto* File() const { return Get<IDBManager>(Carried::file); }
    auto* Transaction() const { return Get<DBMgr::DMTransactionHelper>(Carried::transaction); }

  protected:
    template <class T>
    T* Get(Carried carried) const {
        return ListData::Pointer<T>(Find(carried));
    }

  private:
    std::int64_t Find(Carried carried) const;
};

// The same for a list that knows the class of its elements.
template <class Class>
struct ListCall : ListMessage {
    Class* Element() const { return static_cast<Class*>(ListMessage::Element()); }
    Class* Target() const { return static_cast<Class*>(ListMessage::Target()); }
    Class* Parent() const { return static_cast<Class*>(ListMessage::Parent()); }
    Class* Edited() const { return static_cast<Class*>(ListMessage::Edited()); }

    auto* Record() const { return Get<typename Class::Record>(Carried::record); }
    auto* Source() const { return Get<const typename Class::Record>(Carried::source); }

    // Answers ELMSG_GET_RECORD_KEY for a list whose views follow from a type, which `typeOf` reads
    // from a row as well as from a record.
    template <class TypeOf>
    std::int64_t AnswerView(TypeOf typeOf) const {
        constexpr int ofRow = 1, ofRecord = 2;
        if (Number() == ofRow) return typeOf(*Get<const typename Class::Row>(Carried::record)) + 1;
        return Number() == ofRecord ? typeOf(*Record()) + 1 : 0;
    }
};
