// The edit-list side of item categories: the window of the list, its fields, moves and purge, and
// the command that deletes a category with all that lies below it.
#include "frame/move_checks.h"
#include "frame/tree_criteria.h"
#include "lists/items/el_ccategory.h"
#include "platform/basekit/column_texts.h"
#include "platform/rollbook/actions.h"
#include "platform/rollbook/list_references.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/session.h"

namespace {

enum Warning : short { nameTakenThere = 247, categoriesAreOff = 3034 };

class ElCategoryComponent : public ListComponent<CCategory> {
  public:
    explicit ElCategoryComponent(EdListTag* list) : ListComponent(list, 1) {}

    bool InitEntries() override {
        // In a record the level is a member of its own, but in a row it shares the flags with
        // other bits, which is why the last field also names a mask for them.
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            Created(7),
            Modified(8),
            ToBeDeleted(9),
            {.field = 4,
             .type = dictText,
             .at = DICT_MEMBER(description),
             .width = 255,
             .label = "Description"},
            {.field = 6,
             .type = dictBit,
             .at = DICT_RECORD(subLevel).AndRow<decltype(EdListItemHdrTag::flags)>(
                 offsetof(EdListItemHdrTag, flags), EdListItemHdrTag::subLevel),
             .presentation = presentAsItIs,
             .usage = 4,
             .label = "Category:Subcategory"},
        });
    }
};

// Without preferences the categories count as switched off.
bool AreCategoriesOn() {
    const PrefsTag* preferences = PrefGetPrefHandleRef();
    return preferences && preferences->GetActivateCategories();
}

// The same notification goes out before and after the form is made, the second time even if no
// form came of it. With categories switched off, a warning is shown, nobody is notified and the
// caller gets null.
FormWinTag* OpenEditForm(const ListCall<CCategory>& call) {
    if (!AreCategoriesOn()) {
        OVWarnMsgO(categoriesAreOff);
        return nullptr;
    }
    const CNotifyDataEdListUI shown{call.EditData()->element};
    CNotify<CNotifyDataEdListUI>::NotifyAll(shown);
    FormWinTag* form = CreateEditForm(call);
    CNotify<CNotifyDataEdListUI>::NotifyAll(shown);
    return form;
}

// All that lie below it, each behind its own parent.
std::vector<int> GetParts(const CCategory& whole) {
    std::vector<int> parts;
    // The function answers false for each part so that the walk goes through all of them; AnyPart
    // serves here as a plain loop.
    AnyPart(whole, [&](const CCategory& part) {
        parts.push_back(part.GetRecNum());
        return false;
    });
    return parts;
}

// True as well when the file can't be read.
bool IsInPriceRule(const CCategory& category) {
    std::vector<int> rules;
    // A rule that names the category and a failed read have the same effect: the category stays.
    return GetNaming(*GetPriceRuleListPtr(), category, rules).Failed() || !rules.empty();
}

// Why the category can't be deleted, or else the question to ask before.
CategoryText::Entry JudgeDeleting(CCategory& category) {
    using namespace CategoryText;
    // The first reason that applies is the one the person reads: the default category, then price
    // rules, then items. Only the last line, reached when nothing stands in the way, gives a
    // question.
    if (category.IsSpecialRecord()) return defaultStays;
    if (CCategory::AreKeptByPriceRules()) {
        Util::Ops::MessageFunctor(Util::Ops::trace, Util::Ops::featureEvent,
                                  "Checking if a price rule exist for the category or subcategory "
                                  "if we want to delete it.");
        // The parts would be deleted along with the category, so a rule that names one of them
        // holds back the whole.
        if (IsInPriceRule(category) || AnyPart(category, IsInPriceRule)) return inPriceRule;
    }
    // Asked before the category's own use, because the text depends on both. Items in the category
    // and in a part give hasItemsAsHaveParts, items in the category alone hasItems, and items in a
    // part alone partsHaveItems.
    const bool isPartInUse = AnyPart(category, [](CCategory& part) { return part.InUse(true); });
    if (category.InUse(true)) return isPartInUse ? hasItemsAsHaveParts : hasItems;
    if (isPartInUse) return partsHaveItems;
    return category.HasChildren() ? askDeleteWithParts : askDelete;
}

// A person is told why it stays: it may have got an item while they were asked.
bool DeleteOne(CCategory& category, short view) {
    // Being gone already counts as success, so a part that another user deleted in the meantime
    // doesn't stop the rest.
    if (category.IsGone()) return true;
    if (category.InUse(true)) {
        const std::string text =
            Text(CategoryText::list, CategoryText::hasItems, category.GetName());
        category.DisplayErrorMessage(CategoryText::notDeletedTitle, ListData(text.c_str()));
        return false;
    }
    if (EdListDoDelete(category.GetList(), view, &category, false, deleteNow)) return true;
    EdListHandleReturn(ListResult::fail, &category, nullptr);
    return false;
}

// Judges, asks, checks that the answer still fits, and then deletes from the bottom up. An outcome
// other than the two questions is a refusal and is shown as an error.
void DeleteWithParts(CCategory& category, short view) {
    const CategoryText::Entry outcome = JudgeDeleting(category);
    const std::string text = Text(CategoryText::list, outcome, category.GetName());
    if (outcome != CategoryText::askDelete && outcome != CategoryText::askDeleteWithParts) {
        return category.DisplayErrorMessage(CategoryText::notDeletedTitle, ListData(text.c_str()));
    }
    // Name and parts are noted before the question, as they are what the person agrees to; the
    // state after the refresh is compared with them. A part that was added, removed or moved in
    // between makes the lists differ, and nothing is deleted.
    const std::string name = category.GetName();
    const std::vector<int> parts = GetParts(category);
    if (!OVConfirmMsgO("Delete category", text.c_str())) return;
    // The question was about the category of that name, with those parts.
    EdListRefreshList(category.GetList()).LogFailure();
    const CCategory now(category.GetRecNum(), featurePlain);
    if (!now.IsGone() && (now.GetName() != name || GetParts(now) != parts)) {
        CCategory::Succeeded(Refuse(Refusal::changedMeanwhile));
        return EdListHandleReturn(ListResult::fail, &category, nullptr);
    }
    // GetParts puts a parent before its children, so going backwards deletes children first. With
    // B below A and C below B the parts are B, C, and the order is C, B, A. A failure ends the
    // run; the parts deleted before it are not put back here.
    for (auto recNum = parts.rbegin(); recNum != parts.rend(); ++recNum) {
        CCategory part(*recNum, featurePlain);
        if (!DeleteOne(part, view)) return;
    }
    if (DeleteOne(category, view)) category.TrackUserAction("IsDeleteCategorySuccess=true");
}

// The engine's own question about use is the one of a move, which no item minds.
void MarkNamed(const ListMessage& call) {
    // Hidden categories are walked as well, since a list may name them too. The iterator loads
    // each one into the same object, so category is a different record on every turn. Those named
    // in lists are marked as used, which tells the purge to keep them.
    if (!call.OwnPurge().takesPart) return;
    CCategory category(featurePlain);
    EdListViewIter iter(call.list, 0, withHidden, &category);
    for (bool more = iter.First(); more; more = iter.Next()) {
        if (IsNamedInLists(category)) {
            call.list->Send(ELMSG_PURGE_MARK_USED, 0, &category, call.Purge());
        }
    }
}

// Messages about the tree go to TreeList, the others to the common procedure with the fields
// declared above. CategoryProc calls this for whatever it doesn't settle itself.
std::int64_t Usual(const ListCall<CCategory>& call) {
    return TreeList::Answers(call.message)
               ? TreeList::Answer(CCategory::tree, call)
               : CommonListProcedure<CCategory, ElCategoryComponent>(call);
}

}  // namespace

// Filled in at compile time, as constinit demands, so it can be read even while static objects are
// still being built.
constinit const SmallListInfo CCategory::info = {
    .form = 4000,
    .nameField = CategoryForm::nameField,
    .hiddenField = CategoryForm::inactiveBox,
    .shift = {},
    .listTitle = 40,
    .newTitle = 149,
    .editTitle = 150,
    .columnTitles = {157, 158},
    .width = 230,
    .columnFields = {1, 121, 3, 9},
    .menu = 566,
    .listWindow = 15190,
    .filterChoices = 3044,
    .dictionary = 41,
    .component = 9,
    .elementLabel = 283,
    .dumpTag = "CategoriesMethodObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
    .helpFlags = EdListHelpInfo::hasLevels | EdListHelpInfo::usual,
};

// Only the target is checked; the category that moves and its parent play no part in the answer.
bool CategoryValidMove(const CCategory*, const CCategory* target, const CCategory*) {
    return IsMoveApproved(*target);
}

// The checks run in order and the first failure ends them, so at most one of the two warnings here
// appears. The depth is checked before the name, and the search for a duplicate is given the new
// parent, as the name has to be free in the place it moves to.
bool CategoryValidateSubLevel(short view, const CCategory* category, const CCategory* parent,
                              short level) {
    if (!IsMoveApproved(*category)) return false;
    if (category->IsSubLevelTooDeep(level)) {
        const std::string deepest = std::to_string(category->GetMaxSubLevel());
        OVWarnMsgWithHelpO(Text(CategoryText::list, CategoryText::warningTitle).c_str(),
                           Text(CategoryText::list, CategoryText::tooDeep, deepest).c_str(), "");
        return false;
    }
    if (!EdListFindDuplicate(category, nullptr, view, nullptr, parent)) return true;
    OVWarnMsgO(nameTakenThere);
    return false;
}

// Wraps the three untyped values in a ListCall, whose accessors give them the type that the
// message calls for. Use only the accessors that fit the message of the case. Cases that call
// Usual add something to the common behaviour, while the others replace it.
std::int64_t CategoryProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                          std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CCategory> call{list, view, message, lData1, lData2, lData3};
    switch (message) {
        case ELMSG_OPEN_EDIT_FORM:
            return ListData(OpenEditForm(call));
        case ELMSG_INIT_EDIT_FORM:
            // The usual set-up comes first and the hint is added to its result; its own answer is
            // dropped.
            Usual(call);
            FormWinEnableObjHint(call.Form(), CategoryForm::descriptionField);
            return 0;
        case ELMSG_SET_FORM_TITLE:
            // The handler is put in place before the usual work on the title, and only if the form
            // has a category to edit.
            if (CCategory* edited = call.Edited()) {
                edited->SetPrefHandler(new CPrefsChangedHandlerForCategory(call.Form()));
            }
            return Usual(call);
        case ELMSG_GET_FIRST_FIELD:
            return CategoryForm::nameField;
        case ELMSG_ADJUST_FORM_FOR_EDIT: {
            constexpr short line = 17;
            // The offset is negative, so the box moves up by 17 form positions, converted to
            // pixels.
            FMOffsetObjRect(call.Form(), CategoryForm::inactiveBox, 0,
                            -FormPosition2PixelV(line, false));
            return 0;
        }
        case ELMSG_HIDDEN_FLAG_CHANGED:
            if (CCategory* edited = FollowHiddenFlag(call))
                edited->ChangeHiddenFieldUI(call.Form());
            return 0;
        case ELMSG_VALIDATE_MOVE:
            return CategoryValidMove(call.Element(), call.Target(), call.Parent());
        case ELMSG_VALIDATE_SUB_LEVEL:
            return CategoryValidateSubLevel(view, call.Element(), call.Parent(),
                                            static_cast<short>(call.Number()));
        case ELMSG_LIST_COMMAND:
            // Delete is answered with 1 even if there is no valid element, in which case nothing
            // happens. Other commands get 0.
            if (call.Command()->id != menuDelete) return 0;
            if (call.Element() && call.Element()->IsValid()) DeleteWithParts(*call.Element(), view);
            return 1;
        case ELMSG_GET_ELEMENT_TEXT:
            return ListData(
                CatColumns({call.Element()->GetName(), call.Element()->GetDescription()}));
        case ELMSG_AND_CRITERIA:
            return TreeList::CombineNumberedCriteria(call);
        case ELMSG_PURGE_MARK_REFERENCES:
            MarkNamed(call);
            return 0;
        case ELMSG_GET_RECORD_SUB_LEVEL:
            return call.Record()->subLevel;
        case ELMSG_QUERY_LIST_ENABLED:
            // The result goes through the pointer, and the returned value only tells whether there
            // was one to write to.
            if (call.Byte()) *call.Byte() = AreCategoriesOn();
            return call.Byte() != nullptr;
        case ELMSG_REGISTER_COMPONENT:
            Usual(call);
            // The answer is turned round: 0 when the component is registered, 1 when it is not.
            return !ComponentIsRegistered(CCategory::info.dictionary, 1);
        case ELMSG_FIND_TYPED_NAME:
        case ELMSG_QUERY_SUPPORTED_2:
            return 1;
        case ELMSG_CLEAN_ATTRIBUTES:  // categories have none
            return 0;
        default:
            return Usual(call);
    }
}
