// A wizard is a dialog that shows one pane after another. Its own definition has only the title.
// Each pane is a form of the same module, which is made anew, as a sub-form, whenever a person
// comes to it, and takes those of the wizard's bindings that name its objects:
//
//     [form.10501]
//     title = "Unit of Measure"
//     [form.10503]
//     title = "Select a Unit of Measure Type"
//     help = "HAP_INVTRY_ENABLE_UOM_TYPE"
//     next = 10504
//     objects = [...]
//
// A pane without a next one finishes the wizard. Unless it names its `previous` one, Back leads to
// where the person came from. The calls come in this order:
//
//     at first        Lock, OnFirstTimeSetup, GetFirstPane, GetFirstPaneTitle
//     for each pane   SetPrevNextAndHapID, OnPaneCreated, the questions about the buttons
//     for each change Editable, OnValidateField, OnDataChanged
//     Next, Finish    OnValidatePane, then OnNext or OnFinish
//     Back, Cancel    OnPrev, OnCancel
//     at last         Unlock
//
// Whichever of them answers false leaves things as they are.
#pragma once

#include <memory>
#include <vector>

#include "platform/basekit/tstring.h"
#include "platform/formsmith/dialog.h"

enum WizardObject : short {
    buttonBack = 55,
    buttonFinish = buttonOK,
    wizardPaneTitle = 32000,  // a label that each pane gets
    wizardPane = 32001,
};

class CWizardIF : private Dialog {
  public:
    // Also for a check box or a radio button, after OnDataChanged.
    virtual void OnButtonClick(FormMgrTag* form, short pane, short object) {}
    // The pane shows what its properties hold afterwards.
    virtual void OnPaneCreated(FormMgrTag* form, short pane) {}
    // `value` is of the property's type, and may be corrected.
    virtual bool OnValidateField(short pane, short objectId, FormObjTag* object, void* value,
                                 bool isComplete, bool tell) {
        return true;
    }
    virtual bool OnValidatePane(short pane) { return true; }
    virtual bool OnNext(short pane, short& next) { return true; }
    virtual bool OnPrev(short pane, short& previous) { return true; }
    virtual bool OnFinish(short pane) { return true; }
    // Also called when the wizard is closed from outside, which it can't refuse.
    virtual bool OnCancel(short pane) { return true; }
    virtual void OnDataChanged(FormMgrTag* form, short object) {}
    // 0 is the width of the field.
    virtual short OnDropListWidth(short object) { return 0; }
    virtual short GetFirstPane() = 0;
    // Gets what the pane's definition says; 0 is no pane.
    virtual void SetPrevNextAndHapID(short pane, short& previous, short& next,
                                     Util::TString& help) {}
    // True when the key was handled. The wizard is asked before the pane's object.
    virtual bool OnBeforeKey(short pane, short object, const KeyEvenInfoTag& key) { return false; }
    virtual bool OnBeforeWizardKey(const KeyEvenInfoTag& key) { return false; }
    virtual void OnFirstTimeSetup() {}
    virtual bool Editable() { return true; }
    virtual void Unlock() {}
    virtual bool Lock() { return true; }
    // Does what Next does, and answers whether another pane is shown.
    virtual bool DoNext();
    // The title of the window; null leaves that of its definition. It may lie in `buffer`.
    virtual const char* GetFirstPaneTitle(short pane, char (&buffer)[256]) { return nullptr; }
    // The events of the window, and of the pane, for which there is no call here.
    virtual std::int64_t UserFormProc(FormWinTag* form, FormEventType event, FormObjTag* object,
                                      std::int64_t lData1, std::int64_t lData2) {
        return 0;
    }
    virtual std::int64_t UserSubFormProc(FormMgrTag* form, FormEventType event, FormObjTag* object,
                                         std::int64_t lData1, std::int64_t lData2) {
        return 0;
    }
    virtual bool ShouldEnableFinishBtn(short pane) { return m_walk.next == 0; }
    virtual bool ShouldEnableLeaveBtn(short pane) { return true; }
    virtual bool ShouldHideLeaveOrCancelBtn(short pane) { return false; }
    // A hidden Finish takes the place of Next on a pane that has no next one.
    virtual bool ShouldHideFinishBtn(short pane) { return false; }
    virtual bool GetHasCustomFinishBtnTitle(short pane, Util::TString& title) { return false; }
    // True when the key was handled; otherwise it cancels.
    virtual bool OnEsc(short pane) { return false; }
    virtual bool IsWizardDirty() { return false; }

    // These do nothing while the wizard isn't open.
    void SetNextPaneID(short next);
    void SetTitle(const char* title);

    // Null, and 0, while the wizard isn't open.
    FormWinTag* GetWindow() const { return m_form; }
    short GetPane() const { return m_walk.pane; }

  private:
    friend bool Wizard(HINSTANCE, short, FormWinTag*, CWizardIF*, const std::vector<FormBinding>&);

    void OnReady() final;
    bool CanEdit() final { return Editable(); }
    FormClickReturnType OnClicked(short object) final;
    bool OnSave() final;
    bool IsDirty() final { return IsWizardDirty(); }
    std::int64_t OnEvent(FormEventType event, FormObjTag* object, std::int64_t lData1,
                         std::int64_t lData2) final;
    static std::int64_t PaneProcedure(FormMgrTag* form, FormEventType event, FormObjTag* object,
                                      short objectId, std::int64_t lData1, std::int64_t lData2);

    void GoBack();
    // Closes the wizard when there is no such pane.
    bool ShowPane(short pane);
    bool BindPane(FormMgrTag& form);
    void UpdateButtons();
    bool HandlesKey(short object, const KeyEvenInfoTag& key);

    // Where a person is while the wizard is open.
    struct Walk {
        const std::vector<FormBinding>* bindings = nullptr;
        short pane = 0, previous = 0, next = 0;
        std::vector<short> way;  // the panes before this one
        // Panes that were left, perhaps in the middle of one of their events.
        std::vector<std::shared_ptr<FormMgrTag>> left;
        bool hasEnded = false;  // with Finish or Cancel
    };
    Walk m_walk;
};

// Returns when the wizard is closed, and answers whether it was finished.
bool Wizard(HINSTANCE module, short formId, FormWinTag* parent, CWizardIF* wizard,
            const std::vector<FormBinding>& bindings);
