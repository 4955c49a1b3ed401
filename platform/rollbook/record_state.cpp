/*
 * Checks each change of a record's state against a table of permitted steps, then takes the new
 * state over. The check is an assert, so a build without asserts accepts any step.
 */
#include "platform/rollbook/record_state.h"

#include <algorithm>
#include <cassert>
#include <utility>

#include "platform/rollbook/ref_counted_data.h"

namespace {

using State = RecordState;

constexpr unsigned any = State::unsaved | State::stored | State::undone | State::mixed;

// A step may have several rows, and one that fits is enough. So writeFailed may lead from stored
// to mixed, but not to unsaved. No row lets a mixed record be written: a step such as carriedOver
// must make it stored first.
constexpr struct {
    State::Step step;
    unsigned from, to;
} roads[] = {
    {State::read, any, State::unsaved | State::stored},
    {State::copied, State::unsaved, any},
    {State::written, State::unsaved | State::stored | State::undone, State::stored},
    {State::writeFailed, State::unsaved, State::unsaved},
    {State::writeFailed, State::stored, State::stored | State::mixed},
    {State::writeFailed, State::mixed, State::mixed},
    // Its write is rolled back by now.
    {State::writeFailed, State::undone, State::unsaved | State::undone},
    {State::carriedOver, State::stored | State::mixed, State::stored},
    {State::beginsPutBack, State::undone, State::stored | State::mixed},
    {State::endsPutBack, State::stored | State::mixed, State::mixed},
    {State::becameNewAgain, State::undone, State::unsaved},
    {State::completed, State::stored, State::stored},
    {State::completed, State::undone, State::undone},
    {State::completed, State::mixed, State::mixed},
};

[[maybe_unused]] bool MayLead(State::Step step, State::Standing from, State::Standing to) {
    return std::ranges::any_of(roads, [&](const auto& road) {
        return road.step == step && road.from & from && road.to & to;
    });
}

}  // namespace

void ELRefCountedData::Become(RecordState::Step step, RecordState next) {
    // Both standings are worked out now, from the fate as it is, and before the move empties
    // `next`.
    assert(MayLead(step, m_state.GetStanding(), next.GetStanding()));
    m_state = std::move(next);
}
