/*
 * Finds which of a message's three values holds what is asked for, going by the places that
 * ArgumentsOf gives.
 */
#include "platform/rollbook/list_call.h"

#include <cstring>

#include "platform/basekit/ops.h"
#include "platform/rollbook/edit_form.h"

std::int64_t ListMessage::Find(Carried carried) const {
    const auto [first, second, third] = ArgumentsOf(message);
    if (carried == first) return lData1;
    if (carried == second) return lData2;
    // The comparison is repeated so that a failed check answers 0 instead of an unrelated third
    // value.
    return Util::Ops::Verify(carried == third, "the message carries it") && carried == third
               ? lData3
               : 0;
}

CAbstractEdListElement* ListMessage::Edited() const { return EdListGetFormElement(Form()); }

std::int64_t ListMessage::AnswerText(const std::string& text) const {
    if (char* buffer = Buffer()) std::strcpy(buffer, text.c_str());
    return 0;
}
