/*
 * Holds the rules of the site list: what may be renamed, moved, merged or deleted, and how an
 * address passes between its lines and one text. CheckMove decides whether an element may change
 * its place, and rests on InUse, which searches transaction lines and item sites. CheckIsSub and
 * ValidateParent ask it while an element is edited, Validate asks again when it is saved, and
 * Merge asks it about the place of the survivor. Refusals are result codes whose texts stand in
 * the results table, which reaches the engine through CSite::info. MergeAndSave and Validate share
 * a flag that turns a clash of names into a merge.
 */
#include "lists/sites/el_csite.h"

#include "lists/sites/availability_button.h"
#include "lists/sites/el_citem_site.h"
#include "lists/sites/el_item_site.h"
#include "platform/confirmkit/confirm.h"
#include "platform/entrymill/transactions.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/text_lines.h"
#include "platform/hostframe/modes.h"
#include "platform/queryforge/columns.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/columns.h"
#include "platform/rollbook/element_parts.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/lost_places.h"

using namespace OvEnumerations;

template struct ElementClass<CSite>;
// The header declares these four as extern templates, so their code is made here. Without these
// lines the files that include the header would fail to link.
template class RefCountedRecord<SiteType>;
template class ListElement<CSite, SiteType, SiteRow, GetSiteListPtr>;
template class SmallListElement<CSite, SiteType, SiteRow, GetSiteListPtr>;
template class TreeElement<SmallListElement<CSite, SiteType, SiteRow, GetSiteListPtr>>;

constinit const NamedIn<TargType> CSite::inTarg{&TargType::GetSite, &TargType::SetSite};

namespace {

using Record = SiteType;
using Row = SiteRow;
using Engine = EngineColumns<Record>;

// clang-format off
constexpr auto layout = RecordLayout(
    COLUMN(name, "name"),
    COLUMN(description, "description"),
    COLUMN(contact, "contact"),
    COLUMN(telephone, "phone"),
    COLUMN(fax, "fax"),
    COLUMN(email, "email"),
    COLUMN(shipAddr, "address"),
    COLUMN(shipCity, "city"),
    COLUMN(shipState, "state"),
    COLUMN(shipZip, "zip"),
    COLUMN(shipCountry, "country"),
    COLUMN(special, "special"),
    Engine::Parent(EL_SITE),
    Engine::SubLevel(),
    COLUMN(listIdent, "list_id"),
    COLUMN(externalIdent, "external_id"),
    COLUMN(wasImported, "imported"),
    Engine::Deleted(),
    Engine::Hidden(),
    Engine::ToBeDeleted(),
    Engine::Created(),
    Engine::Modified(),
    NeverStored(MEMBER(reserved1), MEMBER(reserved2), MEMBER(reserved3), MEMBER(reserved4),
                MEMBER(isSub), MEMBER(reserved5), MEMBER(reserved6)));
// clang-format on

constinit const DataListInfo siteInfo(layout);

// The results table and Merge share this number, so that a refused move and a refused merge give
// the same text.
constexpr short staysInItsPlace = 2842;
constexpr short siteTexts = 10804, siteHasBins = 3;
constexpr ListResultText results[] = {
    {ListResult::nameExists, Strings::refusals, 81, 1681},
    {SiteResult::inReviewCopy, Strings::moreRefusals, 1820, 0, reviewCopyHelp},
    {SiteResult::parentIsBelow, Strings::refusals, 2857, 806},
    {SiteResult::defaultSiteRenamed, Strings::furtherRefusals, 2652},
    {SiteResult::tooDeep, Strings::furtherRefusals, 2853, SiteForm::parentField},
    {SiteResult::movedWhileInUse, Strings::furtherRefusals, staysInItsPlace, SiteForm::parentField},
    {SiteResult::specialBinRenamed, Strings::furtherRefusals, 2654},
    {elementHasParts, siteTexts, siteHasBins},
};

// The warnings of a site that is in use.
constexpr short inTransactions = 1237, inMemorized = 1238, isDefaultBin = 2858;

}  // namespace

constinit const SmallListInfo CSite::info = {
    .form = 800,
    .nameField = SiteForm::nameField,
    .hiddenField = SiteForm::inactiveBox,
    .shift = {},
    .listTitle = 36,
    .newTitle = 139,
    .editTitle = 140,
    .columnTitles = {156, 157},
    .width = 170,
    .columnFields = {1, 105, 3, 21},
    .menu = 197,
    .listWindow = 15061,
    .filterChoices = 3037,
    .dictionary = 38,
    .component = 23,
    .elementLabel = 238,
    .dumpTag = "SiteObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = true,
    .extraWidths = {120, 40},
    .results = results,
};

bool HasSites() { return PrefGetPrefHandle() && PrefGetPrefHandle()->GetMultiSite(); }

bool CSite::IsThereAnActiveElement() {
    CSite site;
    // The view leaves out hidden elements, so one successful step is enough. An empty list, or one
    // with hidden elements only, gives false.
    return EdListViewIter(GetSiteListPtr(), 0, withoutHidden, &site).First();
}

int CSite::GetMaxNumOfRecs(const CAbstractEdListElement* element) {
    // A null pointer or an element of another type fails the cast and gets the ordinary limit of
    // the list.
    const auto* site = dynamic_cast<const CSite*>(element);
    if (site && site->GetSpecial() != SPECIAL_SITE_NONE) return 0;
    return EdListGetListMaxRecsFromSeedbank(GetSiteListPtr());
}

ResultCode CSite::ValidateName(const char* name) {
    // An unchanged name passes before the kind is looked at, so a default site can be saved again.
    // The comparison minds case: with the name "Main", "Main" passes and "main" is refused. A null
    // name counts as an empty one, since strcmp can't take null.
    if (std::strcmp(name ? name : "", GetName()) == 0) return Result::ok;
    if (GetSpecial() == SPECIAL_SITE_DEFAULT) return SiteResult::defaultSiteRenamed;
    return GetSpecial() == SPECIAL_SITE_BIN ? SiteResult::specialBinRenamed : Result::ok;
}

ResultCode CSite::SetNameNoValidate(const char* name, CBFunctor0 sender) {
    // ValidateName isn't called here, so this way the rule that default sites and special bins
    // keep their names goes unchecked.
    return Write(PLACE_OF(name).With(FieldPlace::tellsOfName), name, sender);
}

ResultCode CSite::SetShipAddr(long index, ShipAddrGiven line, CBFunctor0 sender) {
    const ResultCode result = Write(placeOfShipAddr.At(index), line, sender);
    // These are the listeners of WholeAddress. Those of WholeShipAddress aren't told here;
    // SetWholeShipAddress tells them once, after its lines.
    if (!Result::Failed(result)) GetWholeAddressNotificationList()->AdviseAllExcept(sender);
    return result;
}

IndexedBinderOf<const AddressLine&>* CSite::ShipToAddressBinder(int index) const {
    return MakeIndexedBinder(this, index, &CSite::SetShipAddr, &CSite::GetShipAddr);
}

void CSite::CopyShipAddr(AddressBlock& lines) const {
    // Stores the empty lines too, because the callers pass a block that they haven't initialised.
    for (int line = 0; line < addressLines; ++line) StoreText(lines[line], GetShipAddr(line));
}

Util::TString CSite::GetWholeShipAddress() const {
    AddressBlock lines;
    CopyShipAddr(lines);
    return GlueTELinesToString(lines, sizeof(AddressLine), addressLines);
}

ResultCode CSite::SetWholeShipAddress(const Util::TString& text, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // The text is split into a block of its own before anything is written, so one that doesn't
    // fit leaves the address as it was. The block starts out empty: a text of two lines clears the
    // address from the third line on.
    AddressBlock lines = {};
    if (!GlueTEStringToLines(text, lines, sizeof(AddressLine), addressLines)) {
        return ListResult::textTooLong;
    }
    // When the first line is refused nothing has changed yet, and nobody needs to be told. After a
    // later failure the listeners are still told, since the lines before it are already written.
    ResultCode result = SetShipAddr(0, lines[0]);
    if (Result::Failed(result)) return result;
    for (int line = 1; line < addressLines && !Result::Failed(result); ++line) {
        result = SetShipAddr(line, lines[line]);
    }
    GetWholeShipAddressNotificationList()->AdviseAllExcept(sender);
    return result;
}

bool CSite::ParseAddr(AddressDetailType* details, unsigned char asksIfUnclear) const {
    AddressBlock lines;
    CopyShipAddr(lines);
    return AddressBlockParser(lines).Parse(details, asksIfUnclear) == Result::ok;
}

void CSite::MergeAddress(char* buffer) const {
    *buffer = 0;
    // The buffer is emptied before this check, so an element without a header in the list yields
    // an empty text and not what the buffer held before.
    if (!EdListGetElementHeader(GetList(), GetRecNum())) {
        Util::Ops::Log(Util::Ops::hardError,
                       "Merge Address cannot continue without a valid site or valid recNum.");
        return;
    }
    for (int line = 0; line < addressLines; ++line) {
        const char* text = GetShipAddr(line);
        // A blank goes only between two texts that aren't empty: "12 Elm St", "" and "Springfield"
        // give "12 Elm St Springfield". Each blank takes the room of one line's terminator, so the
        // size of a block suffices. Two full lines of 10 bytes need 9 + 1 + 9 + 1 = 20.
        if (*buffer && *text) std::strcat(buffer, " ");
        std::strcat(buffer, text);
    }
}

bool CSite::GetIsDefaultSite() const { return GetSpecial() == SPECIAL_SITE_DEFAULT; }

bool CSite::SetIsDefaultSite() const {
    // Only the preferences change. The kind of the record stays as it is, so GetIsDefaultSite
    // answers the same as before.
    return Succeeded(
        PrefsChange([&](PrefsTag& preferences) { preferences.SetDefaultSite(*this); }));
}

char* CSite::BuildSiteString(char* buffer) const {
    GetName(buffer);
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    // Asks the preferences and not GetIsDefaultSite, so that a site chosen through
    // SetIsDefaultSite is marked as well. A name of 31 characters, the 10 of the suffix and the
    // terminator make the 42 bytes of the buffer.
    if (IsValid() && preferences && preferences->GetDefaultSite() == *this) {
        std::strcat(buffer, " (default)");
    }
    return buffer;
}

// With 1 there are sites at level 0 and bins at level 1, and nothing below a bin. Without open
// preferences it is 0, as for a company that has no bins.
short CSite::GetMaxSubLevel() const {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && preferences->GetRSB() ? 1 : 0;
}

ResultCode CSite::CheckMove(bool moves) {
    // InUse searches transactions, so it is asked only when the place really changes, and without
    // messages.
    return moves && InUse(false) ? SiteResult::movedWhileInUse : Result::ok;
}

// What has come into use since it was moved can go back to where it is stored.
ResultCode CSite::CheckIsSub(unsigned char isBin) {
    const auto* stored = static_cast<const CSite*>(GetStoredData());
    // The negations make any nonzero flag equal to 1. An element stored as a bin, then cleared to
    // 0 and used meanwhile, may be set to 1 again: that differs from the current flag but not from
    // the stored one.
    return CheckMove(!isBin != !GetIsSubSite() && !(stored && !isBin == !stored->GetIsSubSite()));
}

ResultCode CSite::ValidateParent(const CAbstractEdListElement& parent) {
    const ResultCode written = MustBeWritten(parent);
    if (Result::Failed(written)) return written;
    const auto* stored = static_cast<const CSite*>(GetStoredData());
    const ResultCode verdict =
        CheckMove(parent.GetRecNum() != ReadRecNum(placeOfParent) &&
                  !(stored && parent.GetRecNum() == stored->GetParent().GetRecNum()));
    // In a damaged file a site in use may have no place to stay at.
    const bool hasNone = Result::Failed(verdict) && parent.IsNotValid() &&
                         EdListFindLostPlaces(GetList()).contains(GetRecNum());
    // The search for lost places comes last in that condition, so it runs only after a refusal and
    // only when the new parent is none.
    return hasNone ? Result::ok : verdict;
}

ResultCode CSite::Validate(FormWinTag* form, void* data) {
    // This result is held back: it is the answer when no later check refuses.
    const ResultCode result = SetDataBeforeValidate();
    ResultCode refusal = SmallList::CheckNameAndRoom(*this);
    if (Result::Failed(refusal)) return refusal;

    // It is a bin when both the flag and the parent say so.
    const CSite parent(GetIsSubSite() ? ReadRecNum(placeOfParent) : 0, featurePlain);
    CSite namesake;
    // The search gets the parent worked out above. With the flag off that is record 0, even if the
    // parent field still holds 12.
    if (EdListFindDuplicate(this, &namesake, 0, nullptr, &parent)) {
        // Only MergeAndSave sets the flag, and only a stored element can be merged. Either way the
        // method ends here, without the checks below.
        return m_mergesWithNamesake && IsNotNew()
                   ? EdListDoMerge(GetList(), 0, this, &namesake, mergeSameName)
                   : ELCheckDuplicateOrPendingDelete(this, &namesake, form);
    }
    refusal = SmallList::AskToSave(*this, data);
    // Transactions may have come to it since its new place was chosen.
    if (!Result::Failed(refusal) && IsNotNew()) {
        // Read anew from the list, because this object already holds the new parent. Stored under
        // 12 and now under 15 counts as a move, and InUse is asked once more.
        const CSite stored(GetRecNum(), featurePlain);
        refusal = CheckMove(stored.GetParent().GetRecNum() != parent.GetRecNum());
    }
    // A flag without a valid parent, or a parent without the flag, makes no bin. The remains are
    // cleared so that the element is saved as a site at level 0.
    if (!Result::Failed(refusal) && parent.IsNotValid() && (GetIsSubSite() || HasAParent())) {
        refusal = SetParent(parent);
        if (!Result::Failed(refusal)) refusal = SetSubLevel(0);
    }
    if (Result::Failed(refusal)) return refusal;

    // The two general refusals are turned into the site's own codes, for which the results table
    // has texts. Others pass unchanged.
    switch (const ResultCode place = CheckPlace(&parent)) {
        case Result::ok:
            return result;
        case ListResult::tooDeep:
            return SiteResult::tooDeep;
        case ListResult::parentIsBelow:
            return SiteResult::parentIsBelow;
        default:
            return place;
    }
}

bool CSite::InUse(unsigned char showMessages) {
    if (IsNew()) return false;
    // Both are asked, since the element may be on its way from a site to a bin, or back.
    const auto isOnLines = [&](long column) {
        return IsUsedInTransactions(*this,
                                    {.column = column,
                                     .memorizedWarning = inMemorized,
                                     .transactionWarning = inTransactions},
                                    showMessages);
    };
    // The search stops at the first use it finds: lines by site, then lines by bin, then the
    // default bins of item sites.
    bool isUsed = isOnLines(QueryColumn::lineSite) || isOnLines(QueryColumn::lineBin);
    if (!isUsed) {
        isUsed = AnyNaming<CItemSite>(*this, [&](const CItemSite& itemSite) {
            return itemSite.GetDefaultPurchaseBinId() == GetRecNum() ||
                   itemSite.GetDefaultSalesBinId() == GetRecNum();
        });
        if (isUsed && showMessages) OVWarnMsgO3(isDefaultBin);
    }
    if (showMessages) EndWorking();
    return isUsed;
}

// The item sites go first, so that none is left naming a deleted site. If they can't be removed,
// the site stays.
bool CSite::Delete() { return Succeeded(DeleteItemSitesForSite(*this)) && TreeElement::Delete(); }

bool CSite::IsSpecialRecord() const {
    return GetSpecial() == SPECIAL_SITE_DROP_SHIP || GetSpecial() == SPECIAL_SITE_DEFAULT;
}

bool CSite::Merge(CAbstractEdListElement& survivor) {
    constexpr int mergingSites = 131;
    if (MultiUserMode()) return AnnounceMerge(survivor);
    if (long reason = 0; CanMerge(survivor, reason) == mergeRefused) return false;
    // A line's bin lies in the line's site, and has to do so afterwards.
    auto& other = static_cast<CSite&>(survivor);
    // The stored parent counts here, since this object may hold one that was changed but not
    // saved.
    const CSite stored(GetRecNum(), featurePlain);
    // Two sites both have no parent and pass. A bin in site 12 that is in use can't be merged into
    // a bin of site 15.
    if (const ResultCode moved = CheckMove(stored.GetParent() != other.GetParent());
        Result::Failed(moved)) {
        return Succeeded(Util::Status(moved, Text(Strings::furtherRefusals, staysInItsPlace)));
    }
    // Each step runs only if the one before it succeeded, and the commit comes last, so a failure
    // on the way leaves the transaction uncommitted.
    DBMgr::DMTransactionHelper transaction;
    // Item sites are named after their site, so they can't just be given another one.
    return Succeeded(transaction.GetStatus()) &&
           Succeeded(CItemSite::MergeSiteAcrossItems(*this, other)) &&
           MergeInto(survivor, mergingSites) && Succeeded(transaction.Commit());
}

ResultCode CSite::MergeAndSave(const CAbstractEdListElement& survivor) {
    // Validate reads this flag and merges with the namesake it finds instead of refusing the name.
    // It is cleared afterwards, so that a later save of the same object refuses again.
    m_mergesWithNamesake = true;
    const ResultCode result = TreeElement::MergeAndSave(survivor);
    m_mergesWithNamesake = false;
    return result;
}

ResultCode CSite::DuplicateItself(const CAbstractEdListElement&) {
    OVInfoMsgO("TODO Site duplication");
    return Result::ok;
}

void CSite::DumpFields(ElementDump& dump) const { dump.Tag("IsImported", GetWasImported()); }

// A larger nameLength also needs a larger buffer for BuildSiteString. The bitmap is loaded at
// start-up and freed at shutdown, so the two entries belong together.
constinit const ListDescription siteList{
    .type = EL_SITE,
    .name = "Sites",
    .table = "sites",
    .id = 71,
    .rowSize = sizeof(SiteRow),
    .nameLength = 31,
    .records = 200,
    .layout = &siteInfo,
    .orders = {.view = SiteViewCompare, .name = SiteCompare, .qualified = QualifiedSiteCompare},
    .procedure = SiteProc,
    .startUp = LoadAvailabilityButtonBitmap,
    .shutDown = FreeAvailabilityButtonBitmap,
};
