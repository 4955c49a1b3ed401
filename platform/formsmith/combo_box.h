// A text field with a list of rows, whose owner decides what a typed text means. The field's
// property is the text; which row that is, the combo box keeps as its current selection.
//
// Each letter that a person types goes through OnHandleText and narrows the list by OnFilter. When
// the field is left, or gets a whole text at once, the form asks OnSearch for the text's row. With
// a row, or without a text, it calls OnSetCurrentSelectionId; otherwise OnAddNewItem. A row that is
// chosen from the open list goes to OnSelListElementChosen first. Unless one of these refuses, the
// property gets the text as OnGetValidationString leaves it.
//
// In the form's definition it is an object of the kind "combo". It stays with its owner, and may
// end before or after the form.
#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "platform/basekit/text.h"
#include "platform/basekit/tstring.h"
#include "platform/formsmith/pick_list.h"

// Something that whoever uses a combo box leaves with it for later.
class ComboBoxVisitor {
  public:
    virtual ~ComboBoxVisitor() = default;
};

class ComboBox {
  public:
    // A list that allows adding begins with two rows of its own: "< Add New >" and a separator.
    enum EAllowAddNewFunctionality : std::int32_t { refuseAddNew = 0, allowAddNew = 1 };
    static constexpr int addNewRows = 2;
    static constexpr long addNewId = 0;
    // Of no row; a separator and a blank row may have it too.
    static constexpr long noSelection = PickListTag::none;
    // What a buffer given to OnAddNewItem or OnGetValidationString has room for behind its text.
    static constexpr std::size_t spareRoom = 256;

    explicit ComboBox(EAllowAddNewFunctionality allowsAddNew = refuseAddNew);
    // A copy has the rows and the selection, but is in no form.
    ComboBox(const ComboBox& other);
    ComboBox& operator=(const ComboBox& other);
    virtual ~ComboBox();

    // True when the combo box has dealt with the choice itself.
    virtual bool OnSelListElementChosen(int row, FormObjTag* object) { return false; }
    // noSelection and -1 when there is no such row.
    virtual long GetNthItemID(int row) const;
    virtual int IDToItem(int id);
    virtual int GetItemCount();
    // The id of the row that the text designates, or noSelection.
    virtual long OnSearch(const Util::TString& text, SearchModeType mode);
    // The text designates no row, or is empty for "< Add New >". True takes the text as it is left
    // in the buffer. This one takes it without a selection, where AllowDirtyText says so.
    virtual bool OnAddNewItem(char* text);
    // False refuses the selection.
    virtual bool OnSetCurrentSelectionId(long id);
    // A row's own text, that with which typing is completed, and that in the open list, where a tab
    // separates columns.
    virtual void OnGetNthItemText(int row, Util::TString& text);
    virtual void OnOrvaFillNthItemText(int row, Util::TString& text);
    virtual void OnGetNthItemDisplayText(int row, Util::TString& text);
    // After each letter. An answer that isn't empty replaces the text.
    virtual Util::TString OnHandleText(Util::TString text, int caret) { return {}; }
    // Cuts the text down to what the property takes. True when the rest has changed.
    virtual bool OnGetValidationString(char* text) const { return false; }
    // After each letter: whether the rows have changed, so that all of them are offered again.
    virtual bool OnNeedsRefresh() { return false; }
    // The format of a field over an amount, see FormWinSetObjFormat.
    virtual long OnGetFormatInfo() { return 0; }
    virtual bool OnWantsButton() { return true; }
    // Whether an amount in the field is a quantity, whatever the format says.
    virtual bool OnIsQuantity() { return false; }
    // Whether typing opens the list, with the rows that OnFilter leaves.
    virtual bool OnWantsKeyDrop() { return true; }
    // Offers all rows again.
    virtual void ReInit();
    virtual bool IsComboBoxFiltered();
    virtual bool IsButtonEnabled() { return true; }
    virtual bool IsPopupEnabled() { return true; }
    // Offers only the rows that contain the text, and answers as OnSearch does.
    virtual long OnFilter(const Util::TString& text, SearchModeType mode);
    virtual bool AllowDirtyText() { return true; }
    // Visitors stay with their owners. Null when there is none of that key.
    virtual void SetVisitor(const Util::TString& key, ComboBoxVisitor* visitor);
    virtual ComboBoxVisitor* GetVisitor(const Util::TString& key);

    void AddItem(long id, const Util::TString& text);
    void DeleteItem(long id);
    // Empty when there is no such row.
    Util::TString GetItemText(long id) const;
    void SetItemText(long id, const Util::TString& text);
    void SortAlphabetically(Util::LetterCase letterCase);
    // Both remove the rows and leave the selection, so that a list can be filled anew.
    void Clear();
    void ResetComboBox() { Clear(); }

    // Text and id of the selection are set apart from each other.
    long GetCurrentSelectionId() const { return m_state.id; }
    const Util::TString& GetCurrentSelectionText() const { return m_state.text; }
    void SetCurrentSelectionText(const Util::TString& text);
    // The text before the last change, or at the last SetInitialState since.
    const Util::TString& GetPreviousSelectionText() const { return m_state.previousText; }
    void SetInitialState() { m_state.previousText = m_state.text; }

    // For the field that shows the combo box.
    std::shared_ptr<Choices> GetChoices();

  protected:
    // Without the two rows for adding.
    PickListTag* GetPickList() { return &m_state.rows; }
    // Null while no form shows the combo box.
    FormObjTag* GetFormObj() const { return m_object; }
    bool AllowsAddNew() const { return m_state.allowsAddNew; }
    void SetAllowAddNew(EAllowAddNewFunctionality allows) { m_state.allowsAddNew = allows; }

  private:
    class Link;
    friend ComboBox* FormObjGetComboBox(const FormObjTag*);
    friend int ComboBoxType(FormObjTag&, const std::string&, int);
    friend std::optional<std::string> ComboBoxEndTyping(FormObjTag&);

    int GetFirstRow() const { return AllowsAddNew() ? addNewRows : 0; }
    // Null for the two rows for adding too.
    const PickListTag::Entry* GetEntry(int row) const;

    struct {
        PickListTag rows;
        EAllowAddNewFunctionality allowsAddNew = refuseAddNew;
        long id = noSelection;
        Util::TString text, previousText;
        std::map<std::string, ComboBoxVisitor*> visitors;
    } m_state;
    FormObjTag* m_object = nullptr;
    std::shared_ptr<Link> m_link;
};
using EAllowAddNewFunctionality = ComboBox::EAllowAddNewFunctionality;

// Null when the object is no combo box, or when that has ended.
ComboBox* FormObjGetComboBox(const FormObjTag* object);

// For the form. What is typed stays in the field, and away from its property, until it is ended:
// ComboBoxType answers where the caret is then, ComboBoxEndTyping the text if one was typed.
int ComboBoxType(FormObjTag& field, const std::string& text, int caret);
std::optional<std::string> ComboBoxEndTyping(FormObjTag& field);

// Gives a combo box the button that opens its list, and takes it away.
void UserFieldSelListCreateButton(FormObjTag* object, int);
void DestroyFieldButton(FormObjTag* object, int);
