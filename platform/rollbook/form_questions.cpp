/*
 * Turns questions about an open edit form into messages to the list of the form's element. All of
 * them pass through Ask, which adds the element's view. Some answers are the return value and
 * others arrive through a pointer, whose target starts at zero or empty so that silence reads as
 * nothing.
 */
#include "platform/rollbook/form_questions.h"

#include "platform/basekit/tstring.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/item_messages.h"

namespace {

// Any other form than an edit form is answered 0.
std::int64_t Ask(const FormWinTag* form, EdProcMsgType message, ListData lData1,
                 ListData lData2 = 0, ListData lData3 = 0) {
    if (!EdListIsEditForm(form)) return 0;
    const CAbstractEdListElement& element = *EdListGetFormElement(form);
    return element.GetList()->SendUnchecked(message, element.GetView(), lData1, lData2, lData3);
}

}  // namespace

EdListFormLook EdListGetFormLook(FormWinTag* form) {
    EdListFormLook look{Ask(form, ELMSG_QUERY_FORM_IS_SUB, form) != 0,
                        Ask(form, ELMSG_SHOW_HELPER_WINDOW, form) != 0};
    Ask(form, ELMSG_GET_FORM_AREA_KIND, &look.kindOfAreas, 0, form);
    return look;
}

std::optional<RECT> EdListGetFormArea(FormWinTag* form, int area) {
    unsigned char isInFront = 0;
    Ask(form, ELMSG_QUERY_FORM_HAS_AREA, 0, &isInFront, form);
    // Without the flag the caller gets no rectangle, which differs from one of zeros.
    if (!isInFront) return {};
    RECT place{};
    Ask(form, ELMSG_GET_FORM_AREA, area, &place, form);
    return place;
}

EdListObjectLook EdListGetObjectLook(FormWinTag* form, short object) {
    EdListObjectLook look;
    look.dropWidth = static_cast<int>(Ask(form, ELMSG_GET_DROP_WIDTH, object));
    Ask(form, ELMSG_GET_DROP_COLUMN, object, &look.dropColumn);
    // The text is fetched just when the list says it has one; otherwise toolTip stays empty.
    if (Ask(form, ELMSG_QUERY_HAS_TOOL_TIP, 0, 0, object)) {
        Util::TString tip;
        Ask(form, ELMSG_GET_TOOL_TIP, 0, &tip, object);
        look.toolTip = tip.c_str();
    }
    return look;
}

void EdListFitForm(FormWinTag* form) { Ask(form, ELMSG_FIT_FORM, form); }
