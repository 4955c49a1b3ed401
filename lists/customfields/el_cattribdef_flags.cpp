// The three sets of flags of a definition: how it is controlled, and which lists and which
// transactions may have it. Custom fields have narrower rules than other attributes.
#include "lists/customfields/el_cattribdef.h"

namespace {

// A single flag outside the mask is enough for the refusal. With mask 4, flags 5 leave 1 and are
// refused, while flags 4 leave 0 and pass.
ResultCode WithinOr(ResultCode refusal, std::uint32_t flags, std::uint32_t mask) {
    return flags & ~mask ? refusal : Result::ok;
}

bool IsPrivateOrPublic(std::uint32_t flags) {
    // True when exactly one of the two is set. The negations turn each masked value into a plain
    // yes or no, as the bits themselves would differ.
    return !(flags & AttributeControl::isPrivate) != !(flags & AttributeControl::isPublic);
}

}  // namespace

ResultCode CAttributeDef::AddFlags(const Flags& place, std::uint32_t flags, ResultCode verdict) {
    if (!MayChange()) return ListResult::noWriteLock;
    const std::uint32_t before = Read(place);
    // Comes before the verdict is used, so flags that are all there already answer `unchanged`
    // even if they would be refused. With 6 stored, adding 2 changes nothing, and adding 1 writes
    // 7.
    if (before != 0 && (before & flags) == flags) return AttributeDefResult::unchanged;
    return Write(place, before | flags, {}, verdict);
}

ResultCode CAttributeDef::RemoveFlags(const Flags& place, std::uint32_t flags, ResultCode verdict) {
    if (!MayChange()) return ListResult::noWriteLock;
    const std::uint32_t before = Read(place);
    // One common flag is enough to go on: with 6 stored, removing 3 writes 4, while removing 1
    // finds nothing to do.
    if (!(before & flags)) return AttributeDefResult::unchanged;
    return Write(place, before & ~flags, {}, verdict);
}

// -- Control

long CAttributeDef::GetControlFlags() const { return Read(PLACE_OF(controlFlags)); }

std::uint32_t CAttributeDef::GetControlMask() {
    using namespace AttributeControl;
    return s_testOrCondenseMode ? ofCallers | ofLibrary : ofCallers;
}

ResultCode CAttributeDef::SetControlFlags(long flags) {
    // AddFlags checks the lock too, but judge() is worked out before that call begins.
    if (!MayChange()) return ListResult::noWriteLock;
    const auto judge = [&] {
        // Judged on the stored and the new flags together: adding isPublic to a private definition
        // would give both, and is refused.
        if (!IsPrivateOrPublic(GetControlFlags() | flags)) return Result::invalidArgument;
        if (flags & AttributeControl::notForCustField && IsCustField()) {
            return AttributeDefResult::flagNotForCustField;
        }
        return WithinOr(Result::fail, flags, GetControlMask());
    };
    return AddFlags(PLACE_OF(controlFlags), flags, judge());
}

ResultCode CAttributeDef::ClearControlFlags(long flags) {
    if (!MayChange()) return ListResult::noWriteLock;
    // Whether a definition is private or public is fixed once it is saved. Asking to clear the one
    // that it doesn't have still answers `unchanged`.
    const bool changesPrivacy = flags & (AttributeControl::isPrivate | AttributeControl::isPublic);
    return RemoveFlags(PLACE_OF(controlFlags), flags,
                       changesPrivacy && IsNotNew()
                           ? Result::invalidArgument
                           : WithinOr(Result::fail, flags, GetControlMask()));
}

ResultCode CAttributeDef::ResetControlFlags() {
    // Takes away only the flags in the mask, so outside the test or condense mode those of the
    // library stay.
    return IsNew() ? ClearControlFlags(GetControlMask()) : Result::fail;
}

// -- Lists

long CAttributeDef::GetListAccess() const { return Read(PLACE_OF(listAccess)); }

std::uint32_t CAttributeDef::GetListMask() const {
    // Depends on the owner, so the owner has to be set before the lists are judged.
    return IsCustField() ? AttributeLists::withCustFields : AttributeLists::all;
}

bool CAttributeDef::IsNameCustField() const {
    // The flag keeps the kind known after the lists themselves have been cleared.
    return IsCustField() && (GetListAccess() & AttributeLists::names ||
                             GetControlFlags() & AttributeControl::nameCustField);
}

bool CAttributeDef::IsItemCustField() const {
    return IsCustField() && (GetListAccess() & AttributeLists::items ||
                             GetControlFlags() & AttributeControl::itemCustField);
}

ResultCode CAttributeDef::RememberKindOfCustField() {
    using namespace AttributeControl;
    if (!IsNameCustField() && !IsItemCustField()) return Result::ok;
    // Goes to AddFlags directly, past the judgement in SetControlFlags. A kind already remembered
    // answers `unchanged`, which isn't a failure.
    return AddFlags(PLACE_OF(controlFlags), IsNameCustField() ? nameCustField : itemCustField,
                    Result::ok);
}

ResultCode CAttributeDef::SetListAccess(long lists) {
    if (!MayChange()) return ListResult::noWriteLock;
    // The new lists count together with the kind so far. A custom field remembered as one of items
    // can't be given to names, even when its list access is empty.
    const bool isForNames = lists & AttributeLists::names || IsNameCustField();
    const bool isForItems = lists & AttributeLists::items || IsItemCustField();
    constexpr ResultCode refusal = AttributeDefResult::listAccessNotAllowed;
    const ResultCode verdict = isForNames && isForItems && IsCustField()
                                   ? refusal
                                   : WithinOr(refusal, lists, GetListMask());
    return FollowListAccess(AddFlags(PLACE_OF(listAccess), lists, verdict));
}

ResultCode CAttributeDef::ClearListAccess(long lists) {
    if (!MayChange()) return ListResult::noWriteLock;
    ResultCode verdict = WithinOr(Result::fail, lists, GetListMask());
    // The kind must be remembered before the lists are removed, since it is read from them. This
    // is done only for a saved definition that is about to lose a list; if it fails, the lists
    // stay.
    if (!Result::Failed(verdict) && IsNotNew() && GetListAccess() & lists) {
        if (Result::Failed(RememberKindOfCustField())) verdict = Result::fail;
    }
    return FollowListAccess(RemoveFlags(PLACE_OF(listAccess), lists, verdict));
}

ResultCode CAttributeDef::ResetListAccess() { return ClearListAccess(GetListMask()); }

ResultCode CAttributeDef::FollowListAccess(ResultCode change) {
    // Only a real change goes on; `unchanged` and failures are handed back as they are.
    if (change != Result::ok || !IsCustField()) return change;
    // Replaces the transaction access instead of adding to it, so kinds that no longer fit the
    // lists disappear.
    return Write(PLACE_OF(txnAccess), GetCustFieldTxnAccessFlagsBasedOnListFlags(GetListAccess()));
}

// -- Transactions

long CAttributeDef::GetTxnAccess() const { return Read(PLACE_OF(txnAccess)); }

std::uint32_t CAttributeDef::GetTxnMask() const {
    return IsCustField() ? AttributeTransactions::withCustFields : AttributeTransactions::all;
}

long CAttributeDef::GetCustFieldTxnAccessFlagsBasedOnListFlags(long lists) {
    using namespace AttributeLists;
    // Items are both sold and bought, so they give both kinds; customers alone give ofCustomers,
    // vendors alone ofVendors, and lists with none of the three give 0.
    long kinds = 0;
    if (lists & (customers | items)) kinds |= AttributeTransactions::ofCustomers;
    if (lists & (vendors | items)) kinds |= AttributeTransactions::ofVendors;
    return kinds;
}

ResultCode CAttributeDef::SetTxnAccess(long kinds) {
    if (!MayChange()) return ListResult::noWriteLock;
    // Kinds are added to those there are, so after SetListAccess a custom field keeps what
    // followed from its lists.
    return AddFlags(PLACE_OF(txnAccess), kinds,
                    WithinOr(AttributeDefResult::txnAccessNotAllowed, kinds, GetTxnMask()));
}

ResultCode CAttributeDef::ClearTxnAccess(long kinds) {
    if (!MayChange()) return ListResult::noWriteLock;
    return RemoveFlags(PLACE_OF(txnAccess), kinds, WithinOr(Result::fail, kinds, GetTxnMask()));
}

// Passing the mask itself means that no flag falls outside it, and the verdict can't be a refusal.
ResultCode CAttributeDef::ResetTxnAccess() { return ClearTxnAccess(GetTxnMask()); }
