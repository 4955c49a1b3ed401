// What the two dialogs of reorder points have in common, that of an item by site and that of a site
// by item: a table of a name and three quantities, whose menu copies a value down its column.
#pragma once

#include <memory>

#include "lists/items/el_citem.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/table_source.h"
#include "platform/rollbook/elf_list.h"
#include "platform/rollbook/notifications.h"

class SiteTableDialog : protected Dialog, CNotify<CNotifyDataEdListElementForUI> {
  public:
    static constexpr short table = 101;
    enum Column : short { nameColumn = 120, firstColumn, reorderColumn, maximumColumn };
    static constexpr int menuCopyDown = 5547;

    SiteTableDialog() = default;
    SiteTableDialog(const SiteTableDialog&) = delete;
    SiteTableDialog& operator=(const SiteTableDialog&) = delete;

    // Null while the dialog isn't open.
    FormWinTag* GetFormWin() const { return m_form; }
    // Gives the rows below the current one its value in the current column.
    void CopyDown();
    // Takes the item's write lock unless it has it, or tells a person why not.
    bool LockForEditing(CItem& item) const;

    MenuInfo* OnGetContextMenu(short object);
    void OnFreeContextMenu(MenuInfo* menu);
    void OnSetMenuState(SetMenuStateTag* state);
    bool OnDoMenuCommand(int command);
    void OnTableValidateFieldFailed(ResultCode result);

  protected:
    TeskTableTag* GetTable() const;
    // False when the row can't have the value.
    virtual bool CopyCell(int from, int to, short column) = 0;
    virtual void OnCopiedDown() {}
    // Only while the form is open, and only with an element.
    virtual void OnNotifyEdListChanged(const CNotifyDataEdListElement& data) = 0;
    // What was told of elements of the list before didn't reach the file.
    virtual void OnChangesTakenBack(const EdListTag* list) {}
    static bool IsRemoval(const CNotifyDataEdListElement& data) {
        return data.m_kind == elementDeleted || data.m_kind == elementRemoved;
    }

    void OnReady() override;
    bool AllowsCommand(int command) override { return !OnDoMenuCommand(command); }
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t lData2) override;

  private:
    void OnNotify(const CNotifyDataEdListElementForUI* data) override;
};
