// The edit-list side of classes.
#include "lists/small/el_cproj.h"
#include "platform/basekit/configuration.h"
#include "platform/rollbook/criteria.h"

namespace {

constexpr char reviewHelp[] = "HAP_ACCT_REVIEW_COPY_OPTIONS_2";
constexpr ListResultText results[] = {
    {static_cast<ResultCode>(0x8004070C), 2001, 1820, 0, reviewHelp},
    {static_cast<ResultCode>(0x80040718), 2000, 1851, 0, reviewHelp},
    {static_cast<ResultCode>(0x80040719), 2000, 1853, 0, reviewHelp},
    {ListResult::noParent, 2000, 89, ClassForm::nameField},
};

class ElClassComponent : public SmallListComponent<CClass> {
  public:
    explicit ElClassComponent(EdListTag* list) : SmallListComponent(list, 2) {}

    bool InitEntries() override {
        return InitHidden(1) && InitElement(2) && InitName(3, HostLabel(3)) &&
               InitEntry(5, dictByte, dictRecordOnly, 0, offsetof(ClassType, wasImported), 1, 4, 0,
                         15112, 0, 6, HostLabel(34), "") &&
               InitCreated(4) && InitModified(6) && InitToBeDeleted(7);
    }
};

// Criteria are numbered: all classes, and from there on by record number.
constexpr int allClasses = 3;

std::int64_t CombineCriteria(EdListCritTag* result, const EdListCritTag& a,
                             const EdListCritTag& b) {
    int code = a.code;
    if (a.code == allClasses) {
        code = b.code;
    } else if (b.code != a.code && b.code != allClasses) {
        code = TreeList::CombineCriteria(a, CClass(a.code - allClasses, featurePlain), b,
                                         CClass(b.code - allClasses, featurePlain));
    }
    if (code == 0) return 1;
    result->code = code;
    return 0;
}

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
};

bool IsSearchInDCEEnabled() {
    static const bool enabled = [] {
        const std::string value =
            FileSystem::DCE::GetValue2("UsabilityEnhancements", "enableSearchForClassList");
        if (value.empty()) return true;
        Util::Ops::MessageFunctor(0, 6, "SearchForClass: Feature is enabled = " + value);
        return value == "1";
    }();
    return enabled;
}

ElfListSubformHandler* CClass::NewSearchHandler() {
    return IsSearchInDCEEnabled() ? new AcctListSearchSubformHandler(4, 30359) : nullptr;
}

std::int64_t ClassProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                       std::int64_t lData2, std::int64_t lData3) {
    const auto usual = [&] {
        return TreeListProcedure<CClass, &PrefsTag::GetProjList, &PrefsTag::SetProjList,
                                 ElClassComponent>(list, view, message, lData1, lData2, lData3);
    };
    switch (message) {
        case ELMSG_AND_CRITERIA:
            return CombineCriteria(ListData::Pointer<EdListCritTag>(lData1),
                                   *ListData::Pointer<EdListCritTag>(lData2),
                                   *ListData::Pointer<EdListCritTag>(lData3));
        case ELMSG_QUERY_LIST_ENABLED: {
            const PrefsTag* preferences = PrefGetPrefHandleRef();
            *ListData::Pointer<unsigned char>(lData1) = preferences && preferences->GetUseClasses();
            return 1;
        }
        case ELMSG_REGISTER_COMPONENT:
            usual();
            return !ComponentIsRegistered(CClass::info.dictionary, 1);
        default:
            return usual();
    }
}
