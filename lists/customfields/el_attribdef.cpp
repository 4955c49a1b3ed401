// The edit-list side of the definitions of attributes. They have neither a window nor a form of
// their own: people define custom fields from the forms of names and items.
#include "lists/customfields/customfielddefs.h"
#include "lists/customfields/el_cattribdef.h"
#include "platform/traitbox/attribute.h"
#include "platform/traitbox/container_catalog.h"

namespace {

// The numbers given here and in the registration below belong together: 1 goes to the base class,
// and the same 1 is asked for before a component is registered.
class ElAttributeDefComponent final : public ListComponent<CAttributeDef> {
  public:
    explicit ElAttributeDefComponent(EdListTag* list) : ListComponent(list, 1) {}

    bool InitEntries() override {
        // The three masks differ only in field number, place and label, so one helper makes their
        // entries.
        const auto number = [](short field, DictPlace at, const char* label) {
            return DictEntryTag{
                .field = field, .type = dictLong, .at = at, .usage = 4, .label = label};
        };
        // The entry is copied before it is declared because its label has to be replaced first.
        DictEntryTag definition = Itself(2);
        definition.label = "Attribute Definition";
        // The fields are numbered 1 to 11 without a gap. The width of the owner id is guidTextSize
        // less one, as the closing null isn't part of the text.
        return Declare({
            Hidden(1),
            definition,
            Name(3),
            {.field = 4,
             .type = dictText,
             .at = DICT_MEMBER(ownerId),
             .width = guidTextSize - 1,
             .usage = 4,
             .label = "Owner Id"},
            {.field = 5,
             .type = dictShort,
             .at = DICT_MEMBER(dataType),
             .usage = 4,
             .label = "Data Type"},
            number(6, DICT_MEMBER(controlFlags), "Control Flags Mask"),
            number(7, DICT_MEMBER(listAccess), "List Access Mask"),
            number(8, DICT_MEMBER(txnAccess), "Transaction Access Mask"),
            Created(9),
            Modified(10),
            ToBeDeleted(11),
        });
    }
};

using CAttributeDefUpdateManager = SmallListUpdateManager<CAttributeDef>;

// Open forms follow what other users define.
struct OtherUsersDefinitions final : CNotify<CNotifyDataEdListElementForUI> {
    void OnNotify(const CNotifyDataEdListElementForUI* change) override {
        // Changes of one's own, and those of other lists, are passed over.
        if (change->m_isForeign && change->m_list == GetAttributeDefListPtr()) {
            RefreshCustomFieldDefinitions();
        }
    }
};
// Lives only between ELMSG_LIST_INIT and ELMSG_LIST_TERM, so that nothing is followed while the
// list is closed.
std::unique_ptr<OtherUsersDefinitions> follower;

}  // namespace

const SmallListInfo CAttributeDef::info = {
    .form = 0,
    .nameField = 0,
    .hiddenField = 0,
    .shift = {},
    .listTitle = 25,
    .newTitle = 0,
    .editTitle = 0,
    .columnTitles = {},
    .width = 0,
    .columnFields = {},
    .menu = 0,
    .listWindow = 0,
    .filterChoices = 0,
    .dictionary = 28,
    .component = 11,
    .elementLabel = 0,
    .dumpTag = "",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = true,
};

std::int64_t AttributeDefProc(EdListTag* list, short view, EdProcMsgType message,
                              std::int64_t lData1, std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CAttributeDef> call{list, view, message, lData1, lData2, lData3};
    if (message == ELMSG_COUNT_ACTIVE) {
        // The place for the count may be null; the answer is 1 either way.
        if (auto* count = call.Count()) *count = list->GetTotUsed();
        return 1;
    }
    switch (message) {
        case ELMSG_LIST_INIT:
            // The tables are built before the follower is made, so that a foreign change finds
            // them in place.
            CCustomFieldDefs().BuildTables();
            follower = std::make_unique<OtherUsersDefinitions>();
            return 0;
        case ELMSG_LIST_TERM:
            // The follower goes first, so that no foreign change is followed once the tables are
            // forgotten.
            follower.reset();
            CCustomFieldDefs::Forget();
            GetCFAContainerCatalog(false).reset();
            return 0;
        case ELMSG_PURGE_BEGIN:
            CAttributeCondenseHelper::ClearUsedFlagOnAttributeDefs();
            return 0;
        case ELMSG_UPDATE_DATA:
            // The manager is made for this one message, and what its UpdateData returns is the
            // answer.
            return CAttributeDefUpdateManager(list, call.Update(), 0, call.File(),
                                              call.Transaction())
                .UpdateData();
        case ELMSG_REGISTER_COMPONENT:
            // The message may come again: the component is made only when the dictionary has none
            // under this number, and is then handed over to it.
            if (!ComponentIsRegistered(CAttributeDef::info.dictionary, 1)) {
                ElDictRegisterComponent(new ElAttributeDefComponent(list));
            }
            return 0;
        case ELMSG_GET_LIST_TITLE:
        case ELMSG_GET_ELEMENT_TEXT:
        case ELMSG_COPY_ELEMENT_NAME:
        case ELMSG_COPY_QUALIFIED_NAME:
        case ELMSG_QUERY_SUPPORTED:
            // These are answered from the table above alone, without a special case for
            // definitions.
            return SmallList::Answer(CAttributeDef::info, call);
        default:
            return RecordProcedure(call);
    }
}
