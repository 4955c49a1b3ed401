// The edit-list side of payment methods.
#include "lists/small/el_cpmet.h"
#include "platform/basekit/text.h"
#include "platform/extrapack/search_subform.h"
#include "platform/voucherforms/payment_methods.h"

namespace {

constexpr short typeTexts = 10304;

class ElPMethComponent : public SmallListComponent<CPayMeth> {
  public:
    using SmallListComponent::SmallListComponent;

  protected:
    bool InitOwnEntries(short& field) override {
        return InitEntry(++field, dictShort, dictRowAndRecord, offsetof(PayMethRow, type),
                         offsetof(PayMethType, type), 4, 5, 0, typeTexts, 6, 7, "Type", "");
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

ElfListSubformHandler* CPayMeth::NewSearchHandler() {
    return new ListSearchSubformHandler(44, 30350);
}

std::int64_t PayMethProc(EdListTag* list, short view, EdProcMsgType message, std::int64_t lData1,
                         std::int64_t lData2, std::int64_t lData3) {
    const auto usual = [&] {
        return SmallListProcedure<CPayMeth, ElPMethComponent>(list, view, message, lData1, lData2,
                                                              lData3);
    };
    switch (message) {
        case ELMSG_INIT_EDIT_FORM: {
            usual();
            auto* form = ListData::Pointer<FormWinTag>(lData1);
            ApproveDataEdListElement change{ApproveDataEdListElement::changeType,
                                            EdListGetFormElement(form)};
            if (change.ApproveAll().Failed()) FormWinDisableObj(form, PayMethForm::typeField);
            return 0;
        }
        case ELMSG_GET_FIRST_FIELD:
            return CPayMeth::info.nameField;
        case ELMSG_GET_ELEMENT_TEXT: {
            const auto* element = ListData::Pointer<CPayMeth>(lData1);
            char type[256];
            GetIndPkidStringC(GetOVListsInstance(), typeTexts, element->GetType(), type);
            return ListData(CatStrings({element->GetName(), " ", type}));
        }
        case ELMSG_MAY_ADD_FROM_FIELD:
            return 1;
        case ELMSG_CREATE_DEFAULT_ELEMENTS:
            AddDefPayMethIfNec().LogFailure();
            return 0;
        default:
            return usual();
    }
}
