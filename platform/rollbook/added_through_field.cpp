/*
 * Hands the choices of a form's field to the next element added through it, once; nested fields
 * put the outer choices back when they end.
 */
#include "platform/rollbook/added_through_field.h"

#include <utility>

#include "platform/formsmith/list_choices.h"

namespace {

const ListChoices* current = nullptr;

}  // namespace

AddingThroughField::AddingThroughField(const ListChoices& choices)
    : m_outer(std::exchange(current, &choices)) {}

AddingThroughField::~AddingThroughField() { current = m_outer; }

void AddingThroughField::Prepare(CAbstractEdListElement& added) {
    // Cleared before the filters run, so a further element finds none.
    const ListChoices* choices = std::exchange(current, nullptr);
    if (!choices) return;
    for (const auto& filter : choices->filters) {
        if (const auto* prepares = dynamic_cast<const PreparesAdded*>(filter.get())) {
            prepares->Prepare(added);
        }
    }
}
