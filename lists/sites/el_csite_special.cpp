// The sites and bins that the application makes for itself when it first needs them.
#include "frame/refused_setters.h"
#include "lists/accounts/el_caccnt_record.h"
#include "lists/sites/el_csite.h"
#include "platform/frontdesk/texts.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/notification_switch.h"
#include "platform/rollbook/session.h"
#include "platform/toolbench/errors.h"

using namespace OvEnumerations;

namespace {

// A description is the entry after the name.
constexpr int specialSiteTexts = 14578;
// The kind is the index: a drop-ship site (1) takes entry 1 as its name and entry 2 as its
// description, a default site (2) entries 6 and 7, a bin (3) entries 8 and 9. The first element
// only fills the place of SPECIAL_SITE_NONE, which CreateSpecialSite refuses.
constexpr int nameEntries[] = {0, 1, 6, 8};

// 0 when there is none.
int FindSpecialSite(CSite::Special kind, int parent) {
    // With several users the site may have been added elsewhere since the last refresh. A failed
    // refresh is only logged, and the search goes on with the elements at hand.
    if (MultiUserMode()) EdListRefreshList(GetSiteListPtr()).LogFailure();
    int found = 0;
    AnyElement<CSite>(0, [&](const CSite& site) {
        // A parent of 0 puts no condition on where the site stands; it doesn't ask for a site
        // without a parent.
        if (site.IsSpecial(kind) && (parent == 0 || site.GetParent().GetRecNum() == parent)) {
            found = site.GetRecNum();
        }
        return found != 0;
    });
    return found;
}

// Reports the failure and gives the code for it, so that CreateSpecialSite can leave with one
// return.
CSite::FindSpecialInventorySiteReturnCode ReportNotMade() {
    constexpr int errors = 2425, notMade = 315;
    FatalErrorHandler(errors, notMade);
    return CSite::noSpecialSite;
}

}  // namespace

CSite::FindSpecialInventorySiteReturnCode CSite::FindSpecial(Special kind,
                                                             SpecialActionType action) {
    // The element itself becomes the site that was found. After a search without result its number
    // is 0, which IsValid tells apart.
    SetRecNum(FindSpecialSite(kind, 0));
    if (IsValid()) return specialSiteFound;
    return action == specialFind ? noSpecialSite : CreateSpecialSite(kind, CSite(featurePlain));
}

CSite::FindSpecialInventorySiteReturnCode CSite::FindSpecialRSBForSite(const CSite& site,
                                                                       SpecialActionType action) {
    // It may be this very element.
    const CSite parent(site.IsValid() ? site.GetRecNum() : 0, featurePlain);
    SetRecNum(parent.IsValid() ? FindSpecialSite(SPECIAL_SITE_BIN, parent.GetRecNum()) : 0);
    if (IsValid()) return specialSiteFound;
    if (action == specialFind || parent.IsNotValid()) return noSpecialSite;
    return CreateSpecialSite(SPECIAL_SITE_BIN, parent);
}

ResultCode CSite::CreateSpecialDropSite() {
    if (!HasSites()) return Result::ok;
    CSite site(featurePlain);
    return site.FindSpecial(SPECIAL_SITE_DROP_SHIP, specialCreate) != noSpecialSite
               ? Result::ok
               : SiteResult::dropShipSiteNotCreated;
}

bool CSite::VerifyMandatorySitesExist(unsigned char makes) {
    // True means that the drop-ship site was missing, whether or not it has been made since. False
    // covers both a site that exists and a company without sites.
    if (!HasSites() || FindSpecialSite(SPECIAL_SITE_DROP_SHIP, 0) != 0) return false;
    Util::Ops::MessageFunctor(Util::Ops::trace, Util::Ops::featureEvent,
                              "Drop ship site is not found in the company file\n");
    if (makes) {
        // Creation runs with notifications off. They are turned on again only if they were on
        // before, so a caller that had disabled them finds them unchanged.
        const bool wasNotifying = EdListNotificationIsEnabled();
        EdListDisableNotification();
        CreateSpecialDropSite();
        if (wasNotifying) EdListEnableNotification();
    }
    return true;
}

CSite::FindSpecialInventorySiteReturnCode CSite::CreateSpecialSite(Special kind,
                                                                   const CSite& parent) {
    if (kind == SPECIAL_SITE_NONE || kind > SPECIAL_SITE_BIN) return noSpecialSite;
    // The lock is held until the return, so nobody can add the same site between the second search
    // below and the write.
    const BlockingListLock lock(GetList());
    if (!lock) {
        Succeeded(ExplainRefusedLock());
        return ReportNotMade();
    }
    // Another user may have been faster.
    SetRecNum(FindSpecialSite(kind, parent.GetRecNum()));
    if (IsValid()) return specialSiteFound;

    CSite site(newRecNum, featurePlain);
    if (!AllTaken({site.SetNameNoValidate(Text(specialSiteTexts, nameEntries[kind]).c_str()),
                   site.SetDescription(Text(specialSiteTexts, nameEntries[kind] + 1))})) {
        return ReportNotMade();
    }
    // A bin directly under a site of level 0 gets level 1.
    const auto level = static_cast<short>(parent.GetSubLevel() + 1);
    if (parent.IsValid() && !AllTaken({site.SetParent(parent), site.SetSubLevel(level)})) {
        return ReportNotMade();
    }
    site.InternalSetSpecial(kind);
    // This has to follow SetParent, since the search for a duplicate is given the parent.
    site.MakeSiteNameUnique();
    if (!site.WriteToDisk()) return ReportNotMade();
    SetRecNum(site.GetRecNum());
    return specialSiteMade;
}

void CSite::MakeSiteNameUnique() {
    CSite other(featurePlain);
    std::string name = GetName();
    // Puts asterisks in front until no duplicate is found: a taken "Bin" becomes "*Bin", then
    // "**Bin". The field has 32 bytes with the final zero, so the loop also ends at 31 characters,
    // even if that name is taken.
    while (name.size() < sizeof(Fields::name) - 1 &&
           EdListFindDuplicate(this, &other, 0, name.c_str(), &GetParent())) {
        name.insert(0, "*");
    }
    SetNameNoValidate(name.c_str());
}
