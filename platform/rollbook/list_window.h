// The window of a list, as a plain model: rows and columns, the selected element, and the commands
// of its menu. Whoever shows it reads the model and passes on what a person does.
//
// A list's window is described by a resource of the list's module, under the number that the list
// gives in its help block. A column names the list's own column, whose field it shows, or a field,
// and the one whose title it bears. Without a title it bears the field's label. It may give
// a `width`, and `right = true`:
//
//     [listwindow.15011]
//     help = "HAP_SHIP_METHOD_LIST"
//     text = "The Ship Via list shows ..."
//     columns = [{title = 2, column = 0}, {title = 0, column = 2}]
//     buttons = ["Shipping &Method", {text = "Re&ports", menu = 6702}]
#pragma once

#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "platform/commandhub/command.h"
#include "platform/commandhub/menu.h"
#include "platform/extrapack/search_subform.h"
#include "platform/rollbook/list.h"
#include "platform/viewmemo/list_preferences.h"

struct Bitmap;

// A column of a list window, by its field.
class FOListColIdType {
  public:
    short m_field;
    short m_component = 1;  // of the list's dictionary, which has the field
    // For a screen that wants to be told; a width of 0 is left to it.
    int width = 0;
    bool isRightAligned = false;
};

class EdListWindow {
  public:
    struct Column {
        std::string title;
        short field;
        short component = ownFields;  // of the list's dictionary, which has the field
        int width = 0;                // for a screen that wants to be told; 0 is left to it
        bool isRightAligned = false;  // as figures are

        static constexpr short ownFields = 1;
        bool Shows(short own) const { return component == ownFields && field == own; }
        bool IsFor(const EdListAuxData::Column& chosen) const {
            return component == chosen.component && field == chosen.field;
        }
    };
    struct Button {
        std::string text;
        std::unique_ptr<MenuInfo> menu;  // null unless it opens one of its own
    };

    EdListWindow(EdListTag* list, short view, ElfListSubformHandler* search);
    ~EdListWindow();
    EdListWindow(const EdListWindow&) = delete;
    EdListWindow& operator=(const EdListWindow&) = delete;

    EdListTag* const m_list;
    const short m_view;
    std::string m_title;
    std::string m_help;
    std::vector<Column> m_columns;
    std::set<short> m_hiddenFields;          // see PopupHideColumn
    std::map<short, std::string> m_buttons;  // texts that the list gives to buttons by their number
    bool m_isUserButtonEnabled = true;       // the button with which the selected element is used
    // Objects that the list has enabled or disabled, counted from the window's first one.
    std::map<short, bool> m_objectsEnabled;
    int m_selected = 0;  // a record number, 0 for none
    bool m_showsInactive = false;
    // What the rows show has changed although no element has. Whoever draws them clears it.
    bool m_needsDrawing = false;
    // What the list wants of its window, and for the selected element, as bits for a screen that
    // knows them. Lists add to the usual ones, or take some away.
    enum Option : std::uint32_t {
        offersReports = 0x001,
        offersNew = 0x002,
        offersEditing = 0x004,
        offersUse = 0x100,
        usualOptions = 0x1E7,
        // What these stand for is the screen's own affair.
        tenthOption = 0x200,
        ofLaterLists = 0x20A,  // of some that came late, such as currencies
        ofMainLists = 0x800,   // accounts, names and items
        ofItems = 0x1000,
    };
    std::uint32_t m_options = usualOptions, m_elementOptions = usualOptions;

    // What else the list says of its window as it is now, for such a screen too.
    struct Look {
        int description;  // one for an empty view, another one otherwise
        int payrollOption;
        bool offersSearch;
    };
    Look GetLook() const;

    // A list with levels is shown as a tree, or flat: with full names, none of them indented. The
    // choice is kept in the company file; SetFlat is false when there is none or it can't be kept.
    bool HasLevels() const { return m_hasLevels; }
    bool SetFlat(bool flat);

    // The columns that may be added to m_columns: the further fields of the list's dictionary for
    // which the company has a use, such as custom fields and the prices under each level.
    std::vector<Column> GetSpareColumns() const;
    // What the user has added to the usual columns, and taken away from them. It is remembered for
    // the next opening; ChooseColumn is false when that fails.
    const EdListAuxData& GetChosenColumns() const { return m_chosen; }
    bool ChooseColumn(const Column& column, bool isShown);
    // Has the rows show the figures of one part of the company, such as a site, until the window is
    // closed. The list says what the code means; 0 is the whole. The title gets the name.
    void Restrict(int code, const std::string& name);

    // What the window shows now, newest changes of other users included.
    std::vector<int> GetRecords();
    std::string GetCell(int recNum, const Column& column) const;
    // By how many levels the cell is indented.
    int GetIndent(int recNum, const Column& column) const;
    // The picture that the list has for the cell; null for none.
    const Bitmap* GetPicture(int recNum, const Column& column) const;
    // Selects a record and lets the list know.
    void Select(int recNum);
    // Shows only elements whose name or cells contain the text. False for a list that can't be
    // searched.
    bool Search(const char* text);
    // Null for a list that can't be searched.
    ElfListSubformHandler* GetSearch() const { return m_search.get(); }

    // The list's menu, with what applies to the selected element enabled.
    const MenuInfo* GetMenu();
    // The buttons below the list; their menus likewise.
    const std::vector<Button>& GetButtons();
    // What the list's own commands do before the application's.
    OVCommandMap m_commands{this};

    // Runs a command of these menus for the selected element. False when it doesn't apply or wasn't
    // carried out.
    bool DoCommand(int command);

    // A double click on the selected element, in a column or none: what its list does then, or else
    // its edit form, at the field that the column shows.
    bool DoubleClick(const Column* column = nullptr);

    // What others post to the window.
    void OnMessage(int message);

  private:
    std::unique_ptr<CAbstractEdListElement> GetSelected() const;
    bool IsFound(const CAbstractEdListElement& element) const;
    void EnableItems(MenuInfo& menu);
    // Null unless one of the menus offers it now.
    const MenuInfo::Item* FindEnabled(int command);
    // Whether the list's procedure has dealt with the command.
    bool SendCommand(int command, CAbstractEdListElement* element);

    bool Create();
    bool EditSelected();
    void Print();

    EdListAuxData m_chosen;
    std::string m_plainTitle;  // while it is restricted
    bool m_hasLevels = false;
    bool m_isFlat = false;
    std::unique_ptr<ElfListSubformHandler> m_search;
    std::unique_ptr<MenuInfo> m_menu;
    std::vector<Button> m_definedButtons;
};

// Adds a column for a field of the list's dictionary, unless there is one. The user's window has it
// from then on, until the user takes it away.
void PopupAddColumn(EdListWindow* window, short field);
// Takes the column of a field away, whatever the window's definition and the user say, and gives it
// back, unless the user has taken it away.
void PopupHideColumn(EdListWindow* window, short field);
void PopupShowColumn(EdListWindow* window, short field);
inline void PopupInval(EdListWindow* window, int) { window->m_needsDrawing = true; }

// Binds the element to what is selected in the window, or to nothing.
void EdListGetClassFromWindow(const EdListWindow* window, CAbstractEdListElement& element);

// The window messages that the engine understands.
enum EdListWindowMessage { bringListToFront = 1143 };

// Opens a list's window, or answers the one that is open already.
class EdListPopup {
  public:
    EdListPopup(EdListTag* list, short view) : m_list(list), m_view(view) {}
    // Takes the search handler over; it may be null. Null when there is nothing to show.
    EdListWindow* CreateEdListPopup(int recNum, ElfListSubformHandler* search);

  private:
    EdListTag* m_list;
    short m_view;
};

// Makes a text of several lines fit a row of a list.
void MakeListRowPrintable(char* text, std::size_t length);

// The open list windows, the front one last.
const std::vector<std::unique_ptr<EdListWindow>>& EdListGetWindows();
// Null when that view has none open.
EdListWindow* EdListFindWindow(const EdListTag* list, short view);
void EdListCloseWindow(EdListWindow* window);
// Sends a message to the window after the current operation, if it is still open then.
void GluePostMessage(EdListWindow* window, int message, std::int64_t, std::int64_t);
