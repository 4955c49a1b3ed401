#include "frame/module.h"

#include <source_location>

#include "frame/module_pictures.h"
#include "frame/registry.h"
#include "platform/basekit/resources.h"
#include "platform/entrymill/name_account_association.h"
#include "platform/extrapack/upgrade_flow.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"
#include "platform/hostframe/notifications.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/notifications.h"
#include "platform/rowcellar/edit_list_element.h"

extern const EmbeddedFile embeddedFiles_lists[];

namespace {

constexpr int compareVendorsPicture = 6186;

HINSTANCE instance = nullptr;
int attached = 0;
HBITMAP compareVendorsButton = nullptr;

void ErrorMessageCallback(const char* text) {
    if (!isUpgradeFlowEnabled) {
        OVErrorMsgO(0, std::source_location::current(), text, false);
        return;
    }
    CUpgradeWizardError error;
    error.SetButtonName("Ok");
    error.Show(text);
}

// The errors of one company file are none of the next one's.
class COVListSysHandler : CNotify<CNotifyDataOpenSystem>, CNotify<CNotifyDataSystemClosed> {
    void OnNotify(const CNotifyDataOpenSystem*) override { StartAnew(); }
    void OnNotify(const CNotifyDataSystemClosed*) override { StartAnew(); }
    static void StartAnew() {
        RowcellarEditListElement::ResetErrorsSeenAndProvideMsgProc(ErrorMessageCallback);
    }
};

// An account or a name that is gone is not filled in any more, but the survivor of a merge is.
class COVListEdListChanged : CNotify<CNotifyDataEdListElement> {
    void OnNotify(const CNotifyDataEdListElement* changed) override {
        if (!changed->m_list || !changed->m_element || changed->m_element->IsNotValid()) return;
        if (changed->m_isForeign) return;
        const CAbstractEdListElement& element = *changed->m_element;
        const bool deleted = changed->m_kind == elementDeleted;
        const bool hidden = changed->m_kind == elementChanged && element.GetIsHidden();
        NameAccountAssociationTable::TheTable associations;
        const bool isAccount = changed->m_list->m_type == OvEnumerations::EL_ACCNT;
        const CAbstractEdListElement* survivor =
            changed->m_kind == elementMerged ? changed->m_survivor : nullptr;
        if (isAccount && survivor && !survivor->GetIsHidden()) {
            associations.ReplaceAccount(element.GetRecNum(), survivor->GetRecNum()).LogFailure();
        } else if (isAccount && (deleted || hidden)) {
            associations.DeleteByAccount(element.GetRecNum(), nullptr).LogFailure();
        } else if (changed->m_list->m_type == OvEnumerations::EL_NAME && deleted) {
            associations.DeleteByName(element.GetView(), element.GetRecNum(), nullptr).LogFailure();
        }
    }
};

COVListSysHandler* systemHandler = nullptr;
COVListEdListChanged* listChangedHandler = nullptr;

template <class Handler>
void Delete(Handler*& handler) {
    delete handler;
    handler = nullptr;
}

void TellLists(void (*ListDescription::*step)()) {
    for (int number = 1; number <= EdListListHowMany(); ++number) {
        if (const auto run = EdListListGetEdList(number)->m_description.*step) run();
    }
}

HINSTANCE OwnModule() {
    static ResourceModule module(embeddedFiles_lists);
    return &module;
}

[[gnu::constructor]] void Attach() { DllMain(OwnModule(), 1, nullptr); }
[[gnu::destructor]] void Detach() { DllMain(OwnModule(), 0, nullptr); }

}  // namespace

int DllMain(HINSTANCE module, unsigned long reason, void*) {
    if (reason == 1 && ++attached == 1) instance = module;
    if (reason == 0) --attached;
    return 1;
}

HINSTANCE GetOVListsInstance() { return instance; }

void LoadCompareVendorsButtonBitmap() {
    if (compareVendorsButton) return;
    compareVendorsButton = LoadBitmapA(GetOVWinInstance(), compareVendorsPicture);
}

const Bitmap* GetCompareVendorsButtonBitmap() { return compareVendorsButton; }

void OVListsInitMod() {
    Delete(systemHandler);
    systemHandler = new COVListSysHandler;
    if (!listChangedHandler) listChangedHandler = new COVListEdListChanged;
    TellLists(&ListDescription::startUp);
    LoadCompareVendorsButtonBitmap();
    RowcellarEditListElement::ResetErrorsSeenAndProvideMsgProc(ErrorMessageCallback);
}

void OVListsTermMod() {
    Delete(systemHandler);
    Delete(listChangedHandler);
    TellLists(&ListDescription::shutDown);
}
