/*
 * Keeps a list of steps, oldest first, from which an element's fields can be restored after a
 * rollback. Own writes carry a fate that is shared with their transaction and read here whenever a
 * question is asked; steps without one stand for what others wrote in between. Note and NoteOthers
 * append, and the Forget methods drop what is lost or settled and answer the former fields.
 */
#include "platform/rollbook/own_writes.h"

#include <algorithm>
#include <utility>

#include "platform/rollbook/ref_counted_data.h"
#include "platform/toolbench/rival_rows.h"

namespace {

// Also in what lies elsewhere in the file, such as addresses, or nowhere. Every write sets the
// time.
bool HaveDifferentUserFields(const DataListInfo& layout, const void* a, const void* b) {
    return std::ranges::any_of(layout, [&](const OVDataDict& field) {
        return field.group & userFields && field.kind != OVDataDict::modified &&
               !AreMembersEqual(field, field.In(a), field.In(b));
    });
}

}  // namespace

void OwnWrites::Note(Fate fate, Written before) {
    // The answer is discarded here, so a caller that needs the former fields has to fetch them
    // before it notes the next write.
    ForgetLost();
    m_steps.push_back({std::move(fate), std::move(before), nullptr});
}

void OwnWrites::NoteOthers(const DataListInfo& layout, Record own, Record seen) {
    const void *before = own->GetDataPtr(), *after = seen->GetDataPtr();
    if (HaveDifferentUserFields(layout, before, after)) {
        m_steps.push_back({nullptr, {false, std::move(own), nullptr}, std::move(seen)});
    }
}

bool OwnWrites::MayLoseUserFields() const {
    return std::ranges::any_of(m_steps, [](const Step& step) {
        // Steps of others have no fate but are not marked as of user fields either, so the first
        // test keeps the second from following a null pointer.
        return step.before.isOfUserFields && step.fate->state == WriteFate::open;
    });
}

OwnWrites::Record OwnWrites::ForgetLostInternalFields() {
    Record first;
    for (Step& step : m_steps) {
        if (!step.IsLost()) continue;
        // Taking the pointer out makes a second call answer null, while the step itself stays for
        // its user fields.
        const Record lost = std::exchange(step.before.internalFields, nullptr);
        if (!first) first = lost;
    }
    return first;
}

std::vector<OwnWrites::Step>::iterator OwnWrites::FindLostUserFields() {
    return std::ranges::find_if(
        m_steps, [](const Step& step) { return step.before.isOfUserFields && step.IsLost(); });
}

OwnWrites::Record OwnWrites::ForgetLost() {
    const auto first = FindLostUserFields();
    // Must be copied before the erasure destroys the step. It is also null when the lost write had
    // created the record.
    Record former = first != m_steps.end() ? first->before.userFields : nullptr;
    // Later steps go too, since the answer predates them. With steps open, others, lost, open, the
    // first two remain.
    m_steps.erase(first, m_steps.end());
    std::erase_if(m_steps, [](const Step& step) { return step.IsLost(); });
    // What has reached the file did so all together, and the first step is always an own one.
    if (!m_steps.empty() && m_steps.front().fate->state == WriteFate::stored) m_steps.clear();
    return former;
}

OwnWrites::Record OwnWrites::TakeBackOthers(const DataListInfo& layout, void* record,
                                            const Copy& copy) {
    const auto first = FindLostUserFields();
    // Goes from the newest step back to the first lost one, so later changes are undone before
    // those they were built on. If none was lost, the loop doesn't run.
    for (auto step = m_steps.end(); step != first;) {
        --step;
        if (step->fate) continue;
        // Copies of the element share the steps, and need them as they are.
        const Record seen = copy(*step->after);
        const void* own = step->before.userFields->GetDataPtr();
        if (seen && !HaveRivalRows(layout, record, seen->GetDataPtr(), own)) {
            layout.TakeOver(record, seen->GetDataPtr(), own);
        }
    }
    // Comes last because it erases the steps that the loop has just read.
    return ForgetLost();
}
