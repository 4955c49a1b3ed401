// What the three values of each message to a list stand for. Both sides go by this one table: a
// message that is sent with anything else doesn't compile (EdListTag::Send), and a procedure asks
// for a value by what it is instead of by its place (list_call.h).
#pragma once

#include <array>
#include <cstddef>

#include "platform/rollbook/messages.h"

// Only pointers to these types pass through here, so declarations are enough. A pointer to a class
// derived from one of them converts only where the sender has included the definition of the
// derived class.
class CMemorizableFilterBag;
class EDLConfirm;
class EdListWindow;
class ElfListType;
class FormWinTag;
class IDBManager;
class OVCommandMap;
class SetMenuStateTag;
struct DateType32;
struct EdListCritTag;
struct EdListFormConflict;
struct RECT;
namespace DBMgr {
class DMTransactionHelper;
}
namespace Util {
class TString;
}

// Several kinds share one C++ type, such as element, target and parent. They are kept apart so
// that a row can say which place holds which, but the compiler can't notice when two of them are
// swapped.
enum class Carried : std::uint8_t {
    // This has to stay the value zero: a row of ArgumentsOf that names fewer than three kinds is
    // filled up with zeros, which then read as "nothing".
    nothing,
    anything,  // of a message that isn't in the table
    number,
    element,
    target,  // the element behind which another one moves
    parent,  // the element below which it moves
    record,  // of the list's own type; a row where the message says so
    source,  // the record that is copied
    confirm,
    editData,
    form,
    parentForm,
    window,
    command,
    commands,
    menu,
    typedText,
    buffer,  // receives a text
    string,
    flags,
    shorts,  // receives one or more
    // Flags and counts are 32 bits wide, shorts 16 and this one 8. The receiver writes through the
    // pointer, so its width has to be exact.
    byte,    // receives it
    count,   // receives it
    area,    // receives it
    conflict,
    criterion,
    secondCriterion,
    combinedCriterion,
    bits,
    filters,
    filteredList,
    purge,
    date,
    undo,
    // The copy itself, while the next kind is the address of the pointer that receives it.
    savedCopy,
    placeOfCopy,
    update,
    file,
    transaction,
};

// Gives the kinds by place, and MessageWith checks a sender's values against them during
// compilation. A changed row therefore stops each sender that no longer fits, but only if the C++
// type differs: turning a parent into a target goes unnoticed there.
constexpr std::array<Carried, 3> ArgumentsOf(EdProcMsgType message) {
    using enum Carried;
    // clang-format off
    switch (message) {
        // Elements and records.
        case ELMSG_NEW_ELEMENT:             return {number, number, confirm};
        case ELMSG_COPY_RECORD_DATA:        return {record, source};
        case ELMSG_GET_RECORD_KEY:          return {number, record};
        // One kind is named, so the row becomes {record, nothing, nothing}. The other two places
        // then take only a number or nullptr.
        case ELMSG_FREE_RECORD_DATA:
        case ELMSG_GET_RECORD_FLAGS:
        case ELMSG_GET_RECORD_TO_BE_DELETED:
        case ELMSG_GET_RECORD_SUB_LEVEL:
        case ELMSG_GET_ELEMENT_RECNUM:      return {record};
        case ELMSG_ORVA_REPORT:
        case ELMSG_GET_ELEMENT_TEXT:
        case ELMSG_REFUSE_INACTIVE:
        case ELMSG_REFUSE_CHANGE:
        case ELMSG_NEW_CONTEXT_INFO:        return {element};
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME:     return {element, buffer};
        case ELMSG_GET_ELEMENT_VIEW:        return {parentForm, element, shorts};
        // EdListDoMove passes the view ahead of these three values. For a move to the top level it
        // still sends a parent object, but one that isn't valid.
        case ELMSG_VALIDATE_MOVE:           return {element, target, parent};
        // The number is the level that the element would get: 0 at the top, otherwise one more
        // than its parent's, so 2 below a parent of level 1.
        case ELMSG_VALIDATE_SUB_LEVEL:      return {element, parent, number};
        case ELMSG_GET_CURRENCY_CODE:       return {number, string};
        case ELMSG_COUNT_ACTIVE:            return {count};

        // The edit form.
        case ELMSG_OPEN_EDIT_FORM:          return {editData, parentForm, number};
        case ELMSG_INIT_EDIT_FORM:
        case ELMSG_EDIT_FORM_DESTROYED:
        case ELMSG_DROP_FORM_SUBSCRIBER:
        case ELMSG_GET_FIRST_FIELD:
        case ELMSG_REPOSITION_FORM:
        case ELMSG_QUERY_FORM_IS_SUB:
        case ELMSG_SHOW_HELPER_WINDOW:
        case ELMSG_FORM_TAB_SHOWN:
        case ELMSG_ADJUST_FORM_FOR_EDIT:    return {form};
        case ELMSG_SET_FORM_TITLE:
        case ELMSG_FORM_STEP:               return {form, number};
        case ELMSG_HIDDEN_FLAG_CHANGED:     return {form, number, element};
        // The first place is unused but has to be named, since the position in the row decides
        // which value is checked. Without it the form would be expected first.
        case ELMSG_GET_FORM_HELP:           return {nothing, form, string};
        case ELMSG_EDIT_ELEMENT:            return {parentForm, element, number};
        case ELMSG_ADD_ELEMENT:             return {parentForm, element, typedText};
        case ELMSG_FIND_TYPED_NAME:         return {typedText};
        case ELMSG_GET_OBJECT_OF_FIELD:     return {element, number};
        case ELMSG_SET_TYPE_BY_NAME:        return {editData, string, number};
        case ELMSG_CAN_OPEN_FORM:           return {conflict, byte};
        // The third value is left unchecked on purpose of the row: whatever type is sent there
        // compiles.
        case ELMSG_FORM_SAVED:              return {form, element, anything};
        case ELMSG_QUERY_FORM_HAS_AREA:     return {nothing, byte, form};
        case ELMSG_GET_FORM_AREA:           return {number, area, form};

        // The list's window.
        case ELMSG_LIST_WINDOW_OPENED:
        case ELMSG_LIST_WINDOW_CLOSED:      return {window};
        case ELMSG_GET_LIST_TITLE:          return {buffer, number};
        case ELMSG_GET_COLUMN_TITLE:        return {number, buffer};
        case ELMSG_MAP_COLUMN_TO_FIELD:     return {nothing, number};
        case ELMSG_GET_COLUMN_OPTION:
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS:
        case ELMSG_GET_EXTRA_COLUMN_WIDTHS_2: return {shorts};
        case ELMSG_LIST_COMMAND:            return {command, element, window};
        case ELMSG_CURRENT_ELEMENT_CHANGED: return {element, window};
        case ELMSG_GET_LIST_FLAGS:          return {flags};
        case ELMSG_GET_ELEMENT_FLAGS:       return {flags, element, window};
        case ELMSG_ENABLE_MENU:             return {menu};
        case ELMSG_ADD_CONTEXT_COMMANDS:    return {commands};
        case ELMSG_SAVE_VIEW_PREF:          return {number};
        case ELMSG_LOAD_VIEW_PREF:
        case ELMSG_QUERY_LIST_ENABLED:      return {byte};
        case ELMSG_AND_CRITERIA:            return {combinedCriterion, criterion, secondCriterion};
        case ELMSG_FILL_CRITERIA_BITS:      return {bits, criterion};
        case ELMSG_ADD_REPORT_FILTERS:      return {filters};
        case ELMSG_NEW_SQL_ELF_LIST:        return {filteredList};

        // Undo, purge and upgrade.
        case ELMSG_GET_UNDO_INFO:           return {undo, placeOfCopy};
        case ELMSG_FREE_UNDO_INFO:          return {undo, savedCopy};
        case ELMSG_APPLY_UNDO:              return {undo};
        // The element comes first here, while the other purge messages start with the purge.
        case ELMSG_PURGE_MARK_USED:         return {element, purge};
        case ELMSG_PURGE_MARK_REFERENCES:   return {purge};
        case ELMSG_PURGE_BEGIN:
        case ELMSG_PURGE_DELETE_UNUSED:
        case ELMSG_PURGE_END:               return {purge, date};
        case ELMSG_UPDATE_DATA:             return {update, file, transaction};
        case ELMSG_POST_LOAD_UPDATE:        return {update};

        // A message without a row, such as ELMSG_LIST_INIT, compiles with values of whatever type.
        // A new message is checked only once it has a row above.
        default:                            return {anything, anything, anything};
    }
    // clang-format on
}

// Whether a value of the type can be sent as that.
template <class T>
constexpr bool CanBeCarriedAs(Carried carried) {
    using enum Carried;
    using std::is_convertible_v;
    // Also true for bool, character types and enums, but not for nullptr or for a reference to a
    // number. The types therefore have to come in without their references.
    constexpr bool isNumber = std::is_integral_v<T> || std::is_enum_v<T>;
    // clang-format off
    switch (carried) {
        case anything:          return true;
        // A sender may fill an unused place with 0 or with nullptr.
        case nothing:           return isNumber || std::is_null_pointer_v<T>;
        case number:            return isNumber;
        case element:
        case target:
        // Here, as for the other pointers below, nullptr converts and is accepted. A plain 0
        // arrives as an int, which doesn't convert, so a missing element has to be sent as
        // nullptr.
        case parent:            return is_convertible_v<T, const CAbstractEdListElement*>;
        // Each list has its own record type, so every pointer to data that isn't volatile passes.
        // The compiler can't tell a record of the wrong list, or even an element, from the right
        // one.
        case record:
        case source:
        case savedCopy:         return is_convertible_v<T, const void*>;
        case confirm:           return is_convertible_v<T, EDLConfirm*>;
        case editData:          return is_convertible_v<T, EdListEditData*>;
        case form:
        case parentForm:        return is_convertible_v<T, FormWinTag*>;
        case window:            return is_convertible_v<T, EdListWindow*>;
        case command:           return is_convertible_v<T, const EdListCommand*>;
        case commands:          return is_convertible_v<T, OVCommandMap*>;
        case menu:              return is_convertible_v<T, SetMenuStateTag*>;
        case typedText:         return is_convertible_v<T, const char*>;
        // Without const, because the receiver writes into it: a string literal passes as typed
        // text but not as a buffer.
        case buffer:            return is_convertible_v<T, char*>;
        case string:            return is_convertible_v<T, Util::TString*>;
        case flags:             return is_convertible_v<T, std::uint32_t*>;
        case shorts:            return is_convertible_v<T, short*>;
        case byte:              return is_convertible_v<T, unsigned char*>;
        case count:             return is_convertible_v<T, std::uint32_t*>;
        case area:              return is_convertible_v<T, RECT*>;
        case conflict:          return is_convertible_v<T, const EdListFormConflict*>;
        case criterion:
        case secondCriterion:   return is_convertible_v<T, const EdListCritTag*>;
        case combinedCriterion: return is_convertible_v<T, EdListCritTag*>;
        case bits:              return is_convertible_v<T, OVBitMapTag*>;
        case filters:           return is_convertible_v<T, CMemorizableFilterBag*>;
        case filteredList:      return is_convertible_v<T, ElfListType*>;
        case purge:             return is_convertible_v<T, EdListPurgeTag*>;
        case date:              return is_convertible_v<T, const DateType32*>;
        case undo:              return is_convertible_v<T, UndoInfoTag*>;
        // No other pointer to a pointer converts to this, so the sender needs a variable of type
        // void*, such as UndoInfoTag::saved, and passes its address.
        case placeOfCopy:       return is_convertible_v<T, void**>;
        case update:            return is_convertible_v<T, UpdateInfoTag*>;
        case file:              return is_convertible_v<T, IDBManager*>;
        case transaction:       return is_convertible_v<T, DBMgr::DMTransactionHelper*>;
    }
    // clang-format on
    return false;
}

// A message that can be sent with values of these types.
template <class... Values>
struct MessageWith {
    // Being consteval, it runs while the sender is compiled and costs nothing later. The message
    // must therefore be a constant at that point; one held in a runtime variable doesn't compile.
    // It isn't explicit, so a bare ELMSG_ constant converts by itself.
    consteval MessageWith(EdProcMsgType sent) : message(sent) {
        // Stays unused when a message is sent without values, hence the attribute.
        [[maybe_unused]] std::size_t place = 0;
        // The && goes from left to right, so the increments pair the first value with place 0, the
        // second with place 1 and so on. For ELMSG_COPY_ELEMENT_NAME an element and a char* pass,
        // while a const char* in second place gives false. Fewer than three values leave the other
        // places unchecked; a fourth would read behind the array, which is no constant expression
        // and doesn't compile either.
        if (!(CanBeCarriedAs<Values>(ArgumentsOf(sent)[place++]) && ...)) {
            // Nothing is ever thrown at run time: reaching a throw ends the constant evaluation,
            // and that is the compile error.
            throw "The message carries something else.";
        }
    }
    EdProcMsgType message;
};
