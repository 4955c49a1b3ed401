// The application sees to it that a company with categories has its default category: when its file
// is opened, and when categories are switched on.
#pragma once

#include "lists/items/el_ccategory.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/app_msg.h"
#include "platform/hostframe/notifications.h"

class CategoryCheck final : CNotify<CNotifyOpenSystemFinish>, CNotify<CNotifyDataPrefsChanged> {
    // Afterwards, since it changes the preferences itself.
    struct Check final : AppMsg {
        void ProcessMsg() override {
            const PrefsTag* preferences = PrefGetPrefHandleRef();
            if (preferences && preferences->GetActivateCategories() &&
                CCategory::VerifyMandatoryCategoriesExist(true)) {
                OVWarnMsgO("Categories are turned off, because the default category is missing.");
            }
        }
    };

    void OnNotify(const CNotifyOpenSystemFinish*) override { new Check; }
    void OnNotify(const CNotifyDataPrefsChanged* change) override {
        const PrefsTag *before = change->m_hOldPrefs, *now = change->m_hNewPrefs;
        if (before && now && now->GetActivateCategories() > before->GetActivateCategories()) {
            new Check;
        }
    }
};
