// The edit-list side of payment methods.
#include "lists/small/el_cpmet.h"
#include "platform/basekit/text.h"
#include "platform/extrapack/search_subform.h"
#include "platform/voucherforms/payment_methods.h"

namespace {

// Adapts the general list procedure to payment methods. PayMethProc packs its arguments into a
// list call, answers a few messages itself and passes the rest through usual, where
// ElPMethComponent declares the fields. The texts numbered here serve both the pick list of the
// type field and the element text, so a type reads the same in both.
constexpr short typeTexts = 10304;

class ElPMethComponent : public ListComponent<CPayMeth> {
  public:
    using ListComponent::ListComponent;

    bool InitEntries() override {
        return Declare({
            Hidden(1),
            Itself(2),
            Name(3),
            Created(4),
            Modified(5),
            {.field = 6,
             .type = dictShort,
             .at = DICT_MEMBER(type),
             .width = 4,
             .presentation = presentChoice,
             .pickList = typeTexts,
             .component = 6,
             .usage = 7,
             .label = "Type"},
            ToBeDeleted(7),
        });
    }
};

}  // namespace

const SmallListInfo CPayMeth::info = {
    .form = 10300,
    .nameField = PayMethForm::nameField,
    .hiddenField = PayMethForm::inactiveBox,
    .shift = {.forNew = true, .offset = 17, .objects = {PayMethForm::inactiveBox, 53}},
    .listTitle = 10,
    .newTitle = 7,
    .editTitle = 31,
    .columnTitles = {17, 18},
    .width = 120,
    .columnFields = {1, 18, 3, 7},
    .menu = 122,
    .listWindow = 15014,
    .filterChoices = 3010,
    .dictionary = 14,
    .component = 7,
    .elementLabel = 26,
    .dumpTag = "PaymentMethodObject",
    .adding = SmallListInfo::asksNobody,
    .showsDataToApprovers = false,
};

// Makes a new handler on each call and keeps no pointer to it.
ElfListSubformHandler* CPayMeth::NewSearchHandler() {
    return new ListSearchSubformHandler(SearchField::payMethods);
}

std::int64_t PayMethProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                         std::int64_t lData2, std::int64_t lData3) {
    const ListCall<CPayMeth> call{list, view, message, lData1, lData2, lData3};
    const auto usual = [&] { return SmallListProcedure<CPayMeth, ElPMethComponent>(call); };
    switch (message) {
        case ELMSG_INIT_EDIT_FORM: {
            // Comes first, so that nothing in the general set-up can undo the state given to the
            // type field below.
            usual();
            // Asks whether a change of type would be approved before the user tries one; a refusal
            // disables the field.
            ApproveDataEdListElement change{ApproveDataEdListElement::changeType, call.Edited()};
            // After "Next" the form may still be as its last element had it.
            Enable(call.Form(), change.ApproveAll().Succeeded(), PayMethForm::typeField);
            return 0;
        }
        case ELMSG_GET_FIRST_FIELD:
            return CPayMeth::info.nameField;
        // Joins the name, a space and the text of the type: a method Deposit whose type reads Cash
        // gives "Deposit Cash".
        case ELMSG_GET_ELEMENT_TEXT: {
            const auto* element = call.Element();
            char type[256];
            GetIndPkidStringC(GetOVListsInstance(), typeTexts, element->GetType(), type);
            return ListData(CatStrings({element->GetName(), " ", type}));
        }
        case ELMSG_FIND_TYPED_NAME:
            return 1;
        // A failure is logged and the answer stays 0, so the sender can't tell it from success.
        case ELMSG_CREATE_DEFAULT_ELEMENTS:
            AddDefPayMethIfNec().LogFailure();
            return 0;
        default:
            return usual();
    }
}
