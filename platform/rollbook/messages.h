// The numbered messages through which the engine drives the procedure of every list, and the
// records that they carry (see message_arguments.h). A procedure answers 0 to each message that it
// doesn't handle.
#pragma once

#include <cstdint>
#include <type_traits>

#include "platform/windows/handles.h"

class CAbstractEdListElement;
struct OVBitMapTag;

enum EdProcMsgType : std::int32_t {
    ELMSG_OPEN_EDIT_FORM = 0,
    ELMSG_ORVA_REPORT = 2,
    ELMSG_GET_LIST_TITLE = 3,
    ELMSG_VALIDATE_MOVE = 4,
    ELMSG_VALIDATE_SUB_LEVEL = 5,
    ELMSG_INIT_EDIT_FORM = 6,
    ELMSG_QUERY_LIST_EMPTY = 7,
    ELMSG_GET_COLUMN_TITLE = 8,
    ELMSG_LIST_COMMAND = 10,
    ELMSG_GET_ELEMENT_VIEW = 11,
    ELMSG_CURRENT_ELEMENT_CHANGED = 12,
    ELMSG_EDIT_FORM_DESTROYED = 13,
    ELMSG_GET_LIST_FLAGS = 14,
    ELMSG_GET_ELEMENT_FLAGS = 15,
    ELMSG_GET_UNDO_INFO = 16,
    ELMSG_FREE_UNDO_INFO = 17,
    ELMSG_APPLY_UNDO = 18,
    ELMSG_LIST_WINDOW_OPENED = 19,
    ELMSG_GET_FIRST_FIELD = 20,
    ELMSG_GET_LIST_HELP_ID = 21,
    ELMSG_GET_ELEMENT_TEXT = 22,
    ELMSG_QUERY_FORM_IS_SUB = 23,
    ELMSG_COPY_ELEMENT_NAME = 24,
    ELMSG_GET_COLUMN_WIDTH = 26,
    ELMSG_GET_COLUMN_WIDTH_2 = 27,
    ELMSG_GET_EXTRA_COLUMN_WIDTHS = 28,
    ELMSG_GET_EXTRA_COLUMN_WIDTHS_2 = 29,
    ELMSG_GET_COLUMN_OPTION = 30,
    ELMSG_REPOSITION_FORM = 31,
    ELMSG_SET_FORM_TITLE = 32,
    ELMSG_SAVE_VIEW_PREF = 34,
    ELMSG_AND_CRITERIA = 35,
    ELMSG_FILL_CRITERIA_BITS = 36,
    ELMSG_PURGE_BEGIN = 37,
    ELMSG_PURGE_MARK_USED = 38,
    ELMSG_PURGE_DELETE_UNUSED = 39,
    ELMSG_PURGE_END = 40,
    ELMSG_PURGE_MARK_REFERENCES = 42,
    ELMSG_FORM_STEP = 43,  // a person goes to the object lData2 of a form
    ELMSG_GET_PAYROLL_WINDOW = 44,
    ELMSG_LIST_TERM = 46,
    ELMSG_GET_PAYROLL_OPTION = 47,
    ELMSG_UPDATE_DATA = 48,
    ELMSG_POST_LOAD_UPDATE = 49,
    ELMSG_MAP_COLUMN_TO_FIELD = 50,
    ELMSG_EDITS_ITSELF = 51,  // without edit forms of the engine; the next two edit and add then
    ELMSG_EDIT_ELEMENT = 52,
    ELMSG_ADD_ELEMENT = 53,
    ELMSG_GET_OBJECT_OF_FIELD = 54,  // of the edit form, for a field of the dictionary
    ELMSG_ADJUST_FORM_FOR_EDIT = 55,
    ELMSG_TYPES_MATCH = 56,
    ELMSG_COPY_QUALIFIED_NAME = 58,
    ELMSG_NEW_ELEMENT = 59,
    ELMSG_NEW_RECORD_DATA = 60,
    ELMSG_FREE_RECORD_DATA = 61,
    ELMSG_COPY_RECORD_DATA = 62,
    ELMSG_LIST_WINDOW_CLOSED = 63,
    ELMSG_GET_RECORD_FLAGS = 64,
    ELMSG_GET_RECORD_KEY = 65,
    ELMSG_HIDDEN_FLAG_CHANGED = 66,
    ELMSG_FIND_TYPED_NAME = 67,  // whether that name isn't enough to add an element
    ELMSG_GET_RECORD_SUB_LEVEL = 68,
    ELMSG_CREATE_DEFAULT_ELEMENTS = 69,
    ELMSG_CREATE_MENU = 70,
    ELMSG_ENABLE_MENU = 71,
    ELMSG_DROP_FORM_SUBSCRIBER = 73,
    ELMSG_ADD_CONTEXT_COMMANDS = 79,
    ELMSG_QUERY_SUPPORTED = 80,
    ELMSG_GET_ROW_BITMAP = 81,
    ELMSG_GET_ELEMENT_RECNUM = 82,
    ELMSG_REFUSE_INACTIVE = 85,
    ELMSG_CLEAN_ATTRIBUTES = 86,
    ELMSG_LIST_INIT = 87,
    ELMSG_GET_FORM_HELP = 88,
    ELMSG_QUERY_SUPPORTED_4 = 89,
    ELMSG_ADD_REPORT_FILTERS = 90,
    ELMSG_NEW_SEARCH_HANDLER = 93,
    ELMSG_QUERY_SEARCH_ENABLED = 94,
    ELMSG_GET_RECORD_TO_BE_DELETED = 95,
    ELMSG_SET_TYPE_BY_NAME = 98,
    ELMSG_QUERY_LIST_ENABLED = 99,
    ELMSG_CAN_OPEN_FORM = 100,  // beside one that is open, see EdListFormConflict
    ELMSG_LOAD_VIEW_PREF = 101,
    ELMSG_QUERY_FIELD_HIDDEN = 105,
    ELMSG_SHOW_HELPER_WINDOW = 109,
    ELMSG_REGISTER_COMPONENT = 111,
    ELMSG_COUNT_ACTIVE = 112,
    ELMSG_QUERY_SUPPORTED_5 = 113,
    ELMSG_NEW_SQL_ELF_LIST = 114,
    ELMSG_FILL_HELP_INFO = 115,
    ELMSG_GET_CURRENCY_CODE = 117,
    ELMSG_QUERY_SUPPORTED_2 = 118,
    ELMSG_QUERY_SUPPORTED_3 = 119,
    ELMSG_NEW_CONTEXT_INFO = 120,
    ELMSG_QUERY_SUPPORTED_6 = 121,
    ELMSG_FORM_TAB_SHOWN = 124,
    ELMSG_FORM_SAVED = 125,
    // The application points at a part of a form: whether that is in front, and where it lies.
    ELMSG_QUERY_FORM_HAS_AREA = 137,
    ELMSG_GET_FORM_AREA = 138,
    ELMSG_REFUSE_CHANGE = 140,
};

// One of the three values that a message carries: a number or a pointer.
class ListData {
  public:
    template <class T>
    requires std::is_integral_v<T> || std::is_enum_v<T> ListData(T number)
        : m_value(static_cast<std::int64_t>(number)) {}
    template <class T>
    ListData(T* pointer) : m_value(reinterpret_cast<std::int64_t>(pointer)) {}
    ListData(std::nullptr_t) : m_value(0) {}
    operator std::int64_t() const { return m_value; }

    template <class T>
    static T* Pointer(std::int64_t value) {
        return reinterpret_cast<T*>(value);
    }

  private:
    std::int64_t m_value;
};

// The help of a list's window, filled by the list on ELMSG_FILL_HELP_INFO.
struct EdListHelpInfo {
    enum Flag : std::uint32_t {
        hasLevels = 0x01,
        usual = 0x02,  // most lists have it; for the application's screen, like `ofCurrencies`
        addsOnlyOne = 0x04,
        formIsSetUp = 0x08,
        showsTree = 0x10,
        ofCurrencies = 0x40,
    };

    HINSTANCE module = nullptr;
    std::int16_t window = 0;
    std::int16_t topic = 0;
    std::int16_t filterChoices = 0;
    std::uint32_t flags = 0;
    // The custom fields that the view shows, by their indexes; -1 for none.
    std::int16_t customFields[12] = {};
};

// What an open edit form keeps of its element: the form's reference value.
struct EdListEditData {
    // Whoever opens the form may say that nothing more is to be offered once it is saved.
    static constexpr std::uint32_t offersNothing = 2;

    std::uint32_t flags = 0;
    void* reserved[3] = {};
    CAbstractEdListElement* element = nullptr;
    void* editState = nullptr;
};

// A command of the list window's menu. Most commands act on the chosen event.
struct EdListCommand {
    enum Event : std::int32_t { chosen = 2 };
    std::int32_t id;
    std::int32_t event;
};

// A purge sends an array of these, one for each list, indexed by EdListListGetIDFromList.
struct EdListPurgeTag {
    OVBitMapTag* used = nullptr;  // a bit for each record number
    bool takesPart = false;
    // Of a list with several kinds of elements: a bit for each kind whose unused ones go.
    std::uint16_t options = 0;
};
static_assert(sizeof(EdListPurgeTag) == 16);

struct UndoInfoTag {
    std::int32_t recNum = 0;
    std::int32_t keepsNoCopy = 0;
    void* saved = nullptr;
};

struct UpdateInfoTag {
    std::int32_t flags = 0;
    std::int32_t fileVersion = 0;
    // What the items of the oldest files tell the later steps: whether there are sales taxes, and
    // the item for them where there is only one.
    bool hasSalesTax = false;
    std::int16_t defaultTaxItem = 0;
};
