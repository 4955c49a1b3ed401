// The edit-list side of inventory sites: the window of the list, its fields, moves and purge.
#include "lists/sites/el_site.h"

#include "frame/move_checks.h"
#include "frame/tree_criteria.h"
#include "lists/accounts/el_caccnt_record.h"
#include "lists/sites/el_csite.h"
#include "platform/basekit/column_texts.h"
#include "platform/entryline/serial_numbers.h"
#include "platform/extrapack/memorizable_filters.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/list_window.h"
#include "platform/rollbook/rare_messages.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/site_filters.h"

using namespace OvEnumerations;

namespace {

// Numbers of the texts shown by RefuseMove, the information and warning boxes, and the pop-up
// lists. The values choose the text, so they must stay in step with the stored messages.
enum Message : short {
    madeDefault = 140,
    nameTakenThere = 247,
    inUseAndTooDeep = 1241,
    siteIsWanted = 2797,
    sitesAreOff = 2819,
    inUseKeepsLevel = 2841,
    inUseKeepsSite = 2842,
    isNameOfSite = 2848,
    binsHaveNoBins = 2853,
    binsAreOff = 2856,
};

// Also false while there are no preferences to ask.
bool HasBins() { return PrefGetPrefHandle() && PrefGetPrefHandle()->GetRSB(); }

// Describes the fields of a site and works out those parts of the address that have no place of
// their own in record or row.
class ElSiteComponent : public ListComponent<CSite> {
  public:
    explicit ElSiteComponent(EdListTag* list) : ListComponent(list, 2) {}

    bool InitEntries() override {
        const auto text = [](short field, DictPlace at, short width, DictLabel label) {
            return DictEntryTag{
                .field = field, .type = dictText, .at = at, .width = width, .label = label};
        };
        // Makes the entry for one line of the address. Record and row space their lines
        // differently, so each offset uses its own element size. Index 2 gives field 6 and label
        // 81, with the third line of the record and the third slot of the row as its places.
        const auto line = [&](short index) {
            using Slot = std::remove_extent_t<decltype(Row::shipAddr)>;
            const auto at = DictPlace::OfRecord<AddressLine>(offsetof(Record, shipAddr) +
                                                             index * sizeof(AddressLine))
                                .AndRow<Slot>(offsetof(Row, shipAddr) + index * sizeof(Slot));
            return text(static_cast<short>(4 + index), at, sizeof(AddressLine), 79 + index);
        };
        // The address lines take fields 4 to 8 and the computed parts 9 to 13. Both ranges have to
        // stay unbroken, because `line` and GetString calculate with them. The sub-level is read
        // from the record's own field, but from the header flags in a row.
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            line(0),
            line(1),
            line(2),
            line(3),
            line(4),
            text(address, computed, 206, 84),
            text(city, computed, 31, "City"),
            text(state, computed, 21, "State"),
            text(zip, computed, 13, "Zip"),
            text(country, computed, 31, "Country"),
            text(14, DICT_MEMBER(telephone), 21, 52),
            text(15, DICT_MEMBER(fax), 21, 54),
            text(16, DICT_MEMBER(contact), 41, 55),
            text(17, DICT_MEMBER(email), 1023, "Email"),
            Created(18),
            Modified(20),
            ToBeDeleted(21),
            text(22, DICT_MEMBER(description), 100, "Description"),
            {.field = CSite::subLevelField,
             .type = dictBit,
             .at = DICT_RECORD(subLevel).AndRow<decltype(EdListItemHdrTag::flags)>(
                 offsetof(EdListItemHdrTag, flags), EdListItemHdrTag::subLevel),
             .presentation = presentAsItIs,
             .usage = 4,
             .label = "Site:Subsite"},
        });
    }

    using ListComponent::GetString;
    void GetString(short field, long flags, DictDefFormatType format, int recNum,
                   Bucket* bucket) override {
        // Only the five computed fields are answered here; the others have a place that the base
        // class can read.
        if (field < address || field > country) {
            return ListComponent::GetString(field, flags, format, recNum, bucket);
        }
        const CSite site(recNum, featurePlain);
        // City, state, zip and country are parsed out of the address each time they are asked for.
        AddressDetailType parts;
        site.ParseAddr(&parts, true);
        char whole[sizeof(AddressBlock)] = "";
        // The whole address is merged only when it is wanted; for the other fields the buffer
        // stays an empty string.
        if (field == address) site.MergeAddress(whole);
        // The order must match the enumeration Computed. For `zip`, 12 - 9 gives index 3, which is
        // parts.zip.
        const char* const texts[] = {whole, parts.city, parts.state, parts.zip, parts.country};
        bucket->AppendText(texts[field - address]);
    }

  private:
    // The values must run on from `address` without a gap, for the range check and the index in
    // GetString.
    enum Computed : short { address = 9, city, state, zip, country };
};

// `target` is the element behind which the site comes to stand.
bool SiteValidMove(CSite* site, CSite* target, const CSite* parent) {
    if (!IsMoveApproved(*target)) return false;
    // A site that isn't in use may go anywhere that IsMoveApproved allows; the two rules below
    // protect only sites in use.
    if (!site->InUse(false)) return true;
    if (target->GetSubLevel() > target->GetMaxSubLevel()) return RefuseMove(inUseAndTooDeep);
    // A bin in use may change its place among the bins of its site, but not go to another site or
    // to the top level, where `parent` is null. A site of level 0 has none to leave and passes.
    const bool leavesItsSite = site->GetSubLevel() > 0 && (!parent || site->GetParent() != *parent);
    return !leavesItsSite || RefuseMove(inUseKeepsSite);
}

// Checks a new level for the site. The order decides which message the user sees: first depth,
// then use, then the name.
bool SiteValidateSubLevel(short view, CSite* site, const CSite* parent, short level) {
    if (!IsMoveApproved(*site)) return false;
    // The same refusal has two reasons: with bins turned on, the site would become a bin of a bin;
    // with bins turned off, it can't become a bin at all.
    if (site->IsSubLevelTooDeep(level)) return RefuseMove(HasBins() ? binsHaveNoBins : binsAreOff);
    // Keeping the level is allowed even in use, so that a move within one level isn't stopped
    // here.
    if (level != site->GetSubLevel() && site->InUse(false)) return RefuseMove(inUseKeepsLevel);
    CSite namesake(0, featurePlain);
    // The name must also be free under the new parent, where an element of the same name may
    // already stand.
    return !EdListFindDuplicate(site, &namesake, view, nullptr, parent) ||
           RefuseMove(nameTakenThere);
}

std::int64_t OpenEditForm(const ListCall<CSite>& call) {
    CAbstractEdListElement* site = call.EditData()->element;
    // Without the feature for several sites, existing ones can't be opened for editing, while a
    // new element still gets its form.
    if (!HasSites() && site->IsNotNew()) return RefuseMove(sitesAreOff);
    // Subscribers are told before the form is created.
    CNotify<CNotifyDataEdListUI>::NotifyAll({site});
    return ListData(CreateEditForm(call));
}

void ShowReorderPoints(const CSite& site) {
    CArguments arguments;
    arguments.PutEdListElem("site", site);
    // The site travels as an argument in the command's text. If the command fails, that is logged
    // and the user isn't told here.
    ExecuteCommandInCurrentContext("ovw:inventory_site_reorder?" + arguments.GetText())
        .LogFailure();
}

void MakeDefault(const CSite& site, EdListWindow* window) {
    // On failure the user sees the reason and nothing else happens. After success the window, if
    // there is one, is invalidated.
    if (!site.SetIsDefaultSite()) return OVWarnMsgO(CSite::LastFailure().c_str());
    OVInfoMsgO(madeDefault);
    if (window) PopupInval(window, 1);
}

// Who types the name of the site into a field for its bins is told so, and not asked to add a bin.
bool RefuseNameOfSite(const EdListNotFound* pInfo, std::int32_t* msgRet) {
    if (!Util::Ops::Verify(pInfo, "pInfo") || !Util::Ops::Verify(msgRet, "msgRet")) return false;
    // The comparison is exact, including upper and lower case. Without an element above there is
    // no site whose name could have been typed.
    if (!pInfo->above || std::strcmp(pInfo->above->GetName(), pInfo->text) != 0) return false;
    OVWarnMsgO3(isNameOfSite);
    *msgRet = EdListNotFound::refused;
    // True tells the list that the question is answered; `msgRet` carries the answer.
    return true;
}

// Null when the pop-up has no filter of that class, or has one of another type than Filter.
// Callers therefore test the result.
template <class Filter>
const Filter* FindFilter(const ElfListType& popup, ElementFilter::Class filterClass) {
    return dynamic_cast<const Filter*>(popup.GetFilterFromFilterBag(filterClass));
}

// The end of the chain for sites: the tree procedure, which falls back on the common one with
// ElSiteComponent. The two preference members let it read and store the site list.
std::int64_t Usual(const ListCall<CSite>& call) {
    return TreeListProcedure<CSite, &PrefsTag::GetSiteList, &PrefsTag::SetSiteList,
                             CommonListProcedure<CSite, ElSiteComponent>>(call);
}

// The messages of drop-downs and pop-up lists.
std::int64_t AnswerForChoices(const ListCall<CSite>& call) {
    constexpr int siteMenuInPopups = 201, binMenuInPopups = 199;
    switch (static_cast<int>(call.message)) {
        case ELMSG_ASK_TO_ADD:
            return RefuseNameOfSite(ListData::Pointer<EdListNotFound>(call.lData1),
                                    ListData::Pointer<std::int32_t>(call.lData2));
        case ELMSG_NEW_POPUP_FILTERS: {
            // The low byte of lData1 selects the default filters from which the new bag is copied.
            // The bag is handed out as a plain pointer, so nothing here deletes it.
            auto* bag =
                new CFilterBag(GetDefaultFilterBag(call.view, call.list, call.lData1 & 0xFF));
            const auto* popup = ListData::Pointer<ElfListType>(call.lData2);
            // Filters for bins are copied only with bins turned on and a pop-up to copy from.
            if (HasBins() && popup) CopySiteSelectionFilters(*bag, *popup);
            return ListData(bag);
        }
        case ELMSG_GET_POPUP_MENU:
            return siteMenuInPopups;
        case ELMSG_GET_POPUP_MENU_OF_PARTS:
            return HasBins() ? binMenuInPopups : 0;
        case ELMSG_GET_POPUP_LEVEL_WARNING:
            return HasBins() ? siteIsWanted : 0;
        case ELMSG_GET_POPUP_OPTION:
            *ListData::Pointer<unsigned char>(call.lData1) = 0;
            return 1;
        case ELMSG_QUERY_POPUP_SUPPORTED:
        case ELMSG_QUERY_POPUP_SUPPORTED_2:
        case ELMSG_QUERY_POPUP_SUPPORTED_3:
            return 1;
        default:
            return Usual(call);
    }
}

}  // namespace

bool IsSiteDropShipSite(const int& site) {
    // Returns early for 0, since that number stands for no site.
    if (!HasSites() || site == 0) return false;
    CSite dropShip(featurePlain);
    return dropShip.FindSpecial(SPECIAL_SITE_DROP_SHIP, specialFind) != CSite::noSpecialSite &&
           dropShip.GetRecNum() == site;
}

void CopySiteSelectionFilters(CFilterBag& bag, const ElfListType& popup) {
    // Without a site filter nothing is copied, not even the parent filter below.
    if (!popup.GetFilterFromFilterBag(ElementFilter::ofSites)) return;
    if (auto* stock = FindFilter<SiteSelectionFilterWithStorage>(popup, ElementFilter::ofSites)) {
        // The filter is rebuilt from item, site and serial number and not copied whole, so that
        // its quantities come from the query below and not from the time when the pop-up was
        // opened.
        auto copy = std::make_unique<SiteSelectionFilterWithStorage>(stock->GetItemId(),
                                                                     stock->GetSiteId());
        copy->SetSn(stock->GetSn());
        std::vector<QntyInRsbType> bins;
        const Util::Status read = SerialNumberQueries::GetRSBGivenItemAndSite(
            ElementRef(EL_ITEM, stock->GetItemId()), ElementRef(EL_SITE, stock->GetSiteId()), bins);
        // A failed read yields a warning but doesn't stop the filter from being added, with
        // whatever bins were read.
        if (read.Failed()) new DelayedWarnMsg(read.GetMessage().c_str());
        for (const auto& [bin, quantity] : bins) copy->AddRecNumToList({{bin, quantity}});
        bag.Add(std::move(copy));
    }
    if (auto* parent = FindFilter<ParentFilter>(popup, ElementFilter::ofParent)) {
        bag.Add(std::make_unique<ParentFilter>(*parent));
    }
}

void GetSitePopupText(const CSite* site, char* buffer, const ElfListType* popup) {
    // If one of the three is null, the buffer isn't written, so the caller can't count on a string
    // being there.
    if (!site || !buffer || !popup) return;
    std::string text = site->GetName();
    auto* stock = FindFilter<SiteSelectionFilterWithStorage>(*popup, ElementFilter::ofSites);
    // Only an element with a parent gets a quantity, and only when the pop-up carries a filter
    // that knows the stock.
    if (stock && site->HasAParent()) {
        // The amount is cut to moneyTextSize. This bounds the text for strcpy, which isn't told
        // how large the buffer is.
        text += '\t' + Money2Str(stock->GetQnty(site->GetRecNum())).substr(0, moneyTextSize);
    }
    std::strcpy(buffer, text.c_str());
}

// Answers the list's messages in three stages: forms, moves, commands and texts here, drop-downs
// and pop-ups in AnswerForChoices, and what neither handles in Usual. A case that returns without
// calling Usual replaces the common behaviour entirely.
std::int64_t SiteProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                      std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CSite> call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return OpenEditForm(call);
        case ELMSG_SET_FORM_TITLE:
            // The usual handling of the form comes first; then the fields for hiding and for the
            // parent site are adjusted to the edited site, if there is one.
            SmallList::Answer(CSite::info, call);
            if (CSite* edited = call.Edited()) {
                edited->ChangeHiddenFieldUI(call.Form());
                edited->EnableDisableParentSiteFormObj(call.Form());
            }
            return 0;
        case ELMSG_GET_LIST_TITLE: {
            constexpr int binTitle = 38;
            const auto* site = ListData::Pointer<const CSite>(lData3);
            // A bin gets a title of its own, in the short or the long form by the number passed.
            // Sites, and calls without an element, get the usual title.
            if (!site || !site->GetIsSubSite()) return Usual(call);
            return call.AnswerText(
                Text(call.Number() ? Strings::shortListTitles : Strings::listTitles, binTitle));
        }
        case ELMSG_VALIDATE_MOVE:
            return SiteValidMove(call.Element(), call.Target(), call.Parent());
        case ELMSG_VALIDATE_SUB_LEVEL:
            return SiteValidateSubLevel(view, call.Element(), call.Parent(),
                                        static_cast<short>(call.Number()));
        case ELMSG_LIST_COMMAND: {
            const CSite* site = call.Element();
            if (!site || site->IsNotValid()) return 0;
            // This doesn't end the case: the command goes on to Usual as well. Only makeDefault is
            // finished here, with 1 as the answer.
            if (call.Command()->id == SiteMenu::reorderPoints) ShowReorderPoints(*site);
            if (call.Command()->id != SiteMenu::makeDefault) return Usual(call);
            MakeDefault(*site, call.Window());
            return 1;
        }
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(
                CatColumns({call.Element()->GetName(), call.Element()->GetDescription()}));
        case ELMSG_COPY_ELEMENT_NAME:
            // Without a pop-up list in lData3 the plain name from the common procedure is enough.
            if (!lData3) return Usual(call);
            GetSitePopupText(call.Element(), call.Buffer(), ListData::Pointer<ElfListType>(lData3));
            return 0;
        case ELMSG_AND_CRITERIA:
            return TreeList::CombineNumberedCriteria(call);
        case ELMSG_ADD_REPORT_FILTERS:
            // With bins turned off, reports receive a filter on the sub-level field; with bins on,
            // they are left as they are.
            if (!HasBins()) {
                call.Filters()->Add(
                    std::make_unique<CSubLevelMemorizableFilter>(1, CSite::subLevelField, 0));
            }
            return 0;
        case ELMSG_QUERY_LIST_ENABLED:
            if (call.Byte()) *call.Byte() = HasSites();
            // The return value says whether there was a byte to write to; the byte itself says
            // whether the list is enabled.
            return call.Byte() != nullptr;
        case ELMSG_REGISTER_COMPONENT:
            // Usual has to run first, since the next line checks whether the component is
            // registered afterwards. The result is reversed: 0 means that it is.
            Usual(call);
            return !ComponentIsRegistered(CSite::info.dictionary, 1);
        case ELMSG_CLEAN_ATTRIBUTES:  // sites have none
            return 0;
        default:
            return AnswerForChoices(call);
    }
}
