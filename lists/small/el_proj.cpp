// The edit-list side of classes.
#include "frame/tree_criteria.h"
#include "lists/small/el_cproj.h"
#include "platform/basekit/configuration.h"

namespace {

// Adapts the general list procedure to classes, whose list is a tree and can be switched off by a
// preference. ClassProc answers three messages itself and sends the others through
// TreeListProcedure, which has SmallListProcedure with ElClassComponent as its inner procedure.
// The table here pairs failures with their texts, and the offer of a search depends on a setting
// that is read once.
constexpr ListResultText results[] = {
    {ForeignResult(0x8004070C), Strings::moreRefusals, 1820, 0, reviewCopyHelp},
    {ForeignResult(0x80040718), Strings::refusals, 1851, 0, reviewCopyHelp},
    {ForeignResult(0x80040719), Strings::refusals, 1853, 0, reviewCopyHelp},
    {ListResult::noParent, Strings::refusals, 89, ClassForm::nameField},
};

class ElClassComponent : public ListComponent<CClass> {
  public:
    explicit ElClassComponent(EdListTag* list) : ListComponent(list, 2) {}

    // The imported flag has number 5 but stands before Created with 4, so a field's number doesn't
    // follow from its place. Keep the numbers when moving entries.
    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            {.field = 5,
             .type = dictByte,
             .at = DICT_RECORD(wasImported),
             .presentation = presentNamedValue,
             .pickList = 15112,
             .usage = 6,
             .label = 34},
            Created(4),
            Modified(6),
            ToBeDeleted(7),
        });
    }
};

}  // namespace

const SmallListInfo CClass::info = {
    .form = 400,
    .nameField = ClassForm::nameField,
    .hiddenField = ClassForm::inactiveBox,
    .shift = {.forNew = false, .offset = -17, .objects = {ClassForm::inactiveBox}},
    .listTitle = 5,
    .newTitle = 2,
    .editTitle = 26,
    .columnTitles = {3, 4},
    .width = 120,
    .columnFields = {1, 12, 3, 7},
    .menu = 120,
    .listWindow = 15006,
    .filterChoices = 3002,
    .dictionary = 8,
    .component = 7,
    .elementLabel = 93,
    .dumpTag = "ClassObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = true,
    .results = results,
    .explainsReviewCopy = false,
};

bool IsSearchInDCEEnabled() {
    // The lambda runs at the first call only, so a setting changed later has no effect until the
    // program starts again.
    static const bool enabled = [] {
        const std::string value =
            FileSystem::DCE::GetValue2("UsabilityEnhancements", "enableSearchForClassList");
        // A missing value means enabled and leaves no trace message. A value that is present must
        // be exactly "1": "0" and "true" both turn the search off.
        if (value.empty()) return true;
        Util::Ops::MessageFunctor(Util::Ops::trace, Util::Ops::featureEvent,
                                  "SearchForClass: Feature is enabled = " + value);
        return value == "1";
    }();
    return enabled;
}

// Gives null when the search is turned off, so a caller has to expect that.
ElfListSubformHandler* CClass::NewSearchHandler() {
    return IsSearchInDCEEnabled() ? new AcctListSearchSubformHandler(OvEnumerations::EL_CLASS)
                                  : nullptr;
}

std::int64_t ClassProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                       std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CClass> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] {
        return TreeListProcedure<CClass, &PrefsTag::GetProjList, &PrefsTag::SetProjList,
                                 SmallListProcedure<CClass, ElClassComponent>>(call);
    };
    switch (message) {
        case ELMSG_AND_CRITERIA:
            return TreeList::CombineNumberedCriteria(call);
        // The answer goes into the byte, and the 1 returned is the same either way. Without
        // preferences, classes count as switched off.
        case ELMSG_QUERY_LIST_ENABLED: {
            const PrefsTag* preferences = PrefGetPrefHandleRef();
            *call.Byte() = preferences && preferences->GetUseClasses();
            return 1;
        }
        // The result of the usual registration is dropped. The answer is looked up afterwards and
        // is inverted: 0 when the component is registered, 1 when it isn't.
        case ELMSG_REGISTER_COMPONENT:
            usual();
            return !ComponentIsRegistered(CClass::info.dictionary, 1);
        default:
            return usual();
    }
}
