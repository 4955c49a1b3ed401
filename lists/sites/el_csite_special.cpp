// The sites and bins that the application makes for itself when it first needs them.
#include "lists/accounts/el_caccnt_record.h"
#include "lists/sites/el_csite.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/session.h"

using namespace OvEnumerations;

namespace {

// A description is the entry after the name.
constexpr int specialSiteTexts = 14578;
constexpr int nameEntries[] = {0, 1, 6, 8};

// 0 when there is none.
int FindSpecialSite(CSite::Special kind, int parent) {
    if (MultiUserMode()) EdListRefreshList(GetSiteListPtr()).LogFailure();
    int found = 0;
    AnyElement<CSite>(0, [&](const CSite& site) {
        if (site.IsSpecial(kind) && (parent == 0 || site.GetParent().GetRecNum() == parent)) {
            found = site.GetRecNum();
        }
        return found != 0;
    });
    return found;
}

}  // namespace

CSite::FindSpecialInventorySiteReturnCode CSite::FindSpecial(Special kind,
                                                             SpecialActionType action) {
    SetRecNum(FindSpecialSite(kind, 0));
    if (IsValid()) return specialSiteFound;
    return action == specialFind ? noSpecialSite : CreateSpecialSite(kind, CSite(featurePlain));
}

CSite::FindSpecialInventorySiteReturnCode CSite::CreateSpecialSite(Special kind,
                                                                   const CSite& parent) {
    if (kind == SPECIAL_SITE_NONE || kind > SPECIAL_SITE_BIN) return noSpecialSite;
    const BlockingListLock lock(GetList());
    if (!lock) {
        Succeeded(ExplainRefusedLock());
        return noSpecialSite;
    }
    // Another user may have been faster.
    SetRecNum(FindSpecialSite(kind, parent.GetRecNum()));
    if (IsValid()) return specialSiteFound;

    CSite site(newRecNum, featurePlain), other(featurePlain);
    site.SetDescription(Text(specialSiteTexts, nameEntries[kind] + 1));
    if (parent.IsValid()) site.SetParent(parent);
    site.InternalSetSpecial(kind);
    std::string name = Text(specialSiteTexts, nameEntries[kind]);
    while (name.size() < sizeof(Fields::name) - 1 &&
           EdListFindDuplicate(&site, &other, 0, name.c_str(), &parent)) {
        name.insert(0, "*");
    }
    site.SetNameNoValidate(name.c_str());
    if (!site.WriteToDisk()) return noSpecialSite;
    SetRecNum(site.GetRecNum());
    return specialSiteMade;
}
