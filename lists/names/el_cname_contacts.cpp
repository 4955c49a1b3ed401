// The contact rows of a name, and the fields that follow them. A value belongs to its label, and
// stays when no row shows that label.
#include "lists/names/el_cname.h"
#include "platform/formsmith/messages.h"

using namespace OvEnumerations;

namespace {

using Fields = NameFields;
using Row = NameListTag;

// Labels are stored by row, values by label. Labels count from 1, so the value of label 3 is at
// index 2 whichever row shows it. TellRow and the two setters of rows advise the listeners
// themselves.
constexpr auto placeOfLabels = PLACE_OF(contactLabels).With(FieldPlace::silent);
constexpr auto placeOfValues = PLACE_OF(contactValues).With(FieldPlace::silent);

// Not a failure: SetContactInfoValueData goes on and stores the row, since such a value lives only
// under its label.
constexpr ResultCode labelHasNoField = 1;
// Rows that give way when none is free, from 1 on.
constexpr int lastRow = 8, ccEmailRow = 7, employeeEmailRow = 5;

// Fits the 254 bytes of a stored value with its terminating null. A text of this length may have
// been cut.
constexpr std::size_t longestInRow = 252;

// The searches below end at contactRowCount when they find nothing, and this test then tells that
// there is no such row.
bool IsRow(long row) { return row >= 0 && row < contactRowCount; }

// A row shows only the start of a long address, and stands for all of it. `records` are the element
// as it is and, if it was changed, as it was before.
std::string GetWhole(const std::string& shown, std::initializer_list<const void*> records) {
    // A text of 251 characters can't have been cut and is taken as it is; one of 252 is looked up.
    if (shown.size() < longestInRow) return shown;
    for (const void* each : records) {
        const auto* record = static_cast<const NameType*>(each);
        if (!record) continue;
        for (const char* address : {record->email, record->ccEmail}) {
            // The first address that begins with the shown text wins: the element's own record
            // before the unchanged one, and email before ccEmail in each.
            if (std::string_view(address).starts_with(shown)) return address;
        }
    }
    // No stored address begins like this, so the text is new and is all there is.
    return shown;
}

// A form shows a field also in the row of its label, which may have taken another one's place.
ResultCode TellRow(CName& name, int label, CBFunctor0 sender, ResultCode written) {
    // The write has already happened when this runs, because its result is an argument. The rows
    // are therefore searched as they are after the change, and a failed write advises nobody.
    for (long row = 0; !Result::Failed(written) && IsRow(row); ++row) {
        if (name.GetContactInfoIDData(row) != label) continue;
        name.GetContactInfoIDNotificationList(row)->AdviseAllExcept(sender);
        name.GetContactInfoValueNotificationList(row)->AdviseAllExcept(sender);
    }
    return written;
}

}  // namespace

// Compares row by row, and a value only if a row shows its label. Names that differ just in a
// value kept under a label without a row count as equal. A label that isn't valid is compared by
// itself, as it gives no index for a value.
bool NameType::CompareContantInfo(const NameType& other) const {
    return std::ranges::equal(contactLabels, other.contactLabels, [&](int label, int others) {
        return label == others &&
               (!IsContactLabel(label) ||
                std::strcmp(contactValues[label - 1], other.contactValues[label - 1]) == 0);
    });
}

// The contact of a customer or vendor can't be emptied through the setters. If the name may not be
// changed, this answers false, so that the write is attempted and gives its own answer.
bool CName::KeepsItsContact(const char* given) const {
    return MayChange() && !*given && (GetType() == NAME_CUSTOMER || GetType() == NAME_VENDOR);
}

// An ignored empty text answers ok, so the result doesn't tell the caller whether anything was
// written.
ResultCode CName::SetContact1(Contact1Given text, CBFunctor0 sender) {
    if (KeepsItsContact(text.c_str())) return Result::ok;
    return WriteContact1(text, sender, [&] { Loaded()->contact1Changed = 1; });
}

ResultCode CName::SetContact2(Contact2Given text, CBFunctor0 sender) {
    if (KeepsItsContact(text.c_str())) return Result::ok;
    return WriteContact2(text, sender, [&] { Loaded()->contact2Changed = 1; });
}

// That a field is empty is no reason for another row to give way: then only what is kept under its
// label goes.
CName::Also CName::ShowInContactRow(ContactLabel label, const char* value, int fallbackRow) {
    // The copy holds the pointer, not the text, so it must run while the caller's text exists. The
    // setters below use it within the same expression.
    return [=, this] {
        const bool isShown =
            std::ranges::find(Loaded()->contactLabels, label) != std::end(Loaded()->contactLabels);
        // An empty value whose label is shown goes the other way: SetContactDataForIDExt finds
        // that row and empties it, and no other row is touched.
        if (!*value && !isShown) {
            Write(placeOfValues.At(label - 1), "");
        } else {
            SetContactDataForIDExt(label, value, fallbackRow);
        }
    };
}

ResultCode CName::SetTel1(Tel1Given text, CBFunctor0 sender) {
    return TellRow(*this, contactPhone, sender,
                   WriteTel1(text, sender, ShowInContactRow(contactPhone, text.c_str(), lastRow)));
}

ResultCode CName::SetTel2(Tel2Given text, CBFunctor0 sender) {
    return TellRow(
        *this, contactAltPhone, sender,
        WriteTel2(text, sender, ShowInContactRow(contactAltPhone, text.c_str(), lastRow)));
}

ResultCode CName::SetFaxNum(FaxNumGiven text, CBFunctor0 sender) {
    return TellRow(*this, contactFax, sender,
                   WriteFaxNum(text, sender, ShowInContactRow(contactFax, text.c_str(), lastRow)));
}

ResultCode CName::SetCellularNum(CellularNumGiven text, CBFunctor0 sender) {
    return TellRow(
        *this, contactMobile, sender,
        WriteCellularNum(text, sender, ShowInContactRow(contactMobile, text.c_str(), lastRow)));
}

ResultCode CName::SetEmail(EmailGiven text, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // If no row is free, an employee's email takes the fifth row, index 4, and that of others the
    // eighth, index 7.
    const int row = IsEmployee() ? employeeEmailRow : lastRow;
    return TellRow(*this, contactEmail, sender,
                   WriteEmail(text, sender, ShowInContactRow(contactEmail, text.c_str(), row)));
}

// Takes the seventh row if none is free, because the numbers and the email of other names fall
// back on the eighth and would displace each other there.
ResultCode CName::SetCCEmail(CCEmailGiven text, CBFunctor0 sender) {
    return TellRow(
        *this, contactCCEmail, sender,
        WriteCCEmail(text, sender, ShowInContactRow(contactCCEmail, text.c_str(), ccEmailRow)));
}

// Expects a valid row and a label from 1 on. Label 3 in row 0 puts 3 into the first label and the
// value at index 2.
void CName::StoreContactRow(long row, int label, const char* value) {
    Write(placeOfLabels.At(row), label);
    Write(placeOfValues.At(label - 1), value, {}, Result::ok,
          [&] { Loaded()->variableDataChanged = 1; });
}

// Looks for the row that shows the label, then for the first empty one, and last takes the
// fallback row. A row that gives way only changes its label: its former value stays stored under
// the former label.
ResultCode CName::SetContactDataForIDExt(int label, const Util::TString& value, int fallbackRow) {
    if (!MayChange()) return ListResult::noWriteLock;
    if (!IsContactLabel(label)) return Result::invalidArgument;
    const auto findRow = [&](auto test) {
        long row = 0;
        while (IsRow(row) && !test(row, GetContactInfoIDData(row))) ++row;
        return row;
    };
    long row = findRow([&](long, int shown) { return shown == label; });
    if (!IsRow(row)) {
        row = findRow([&](long each, int shown) {
            // An employee's phone and email rows aren't taken as free even when they are empty.
            const bool isKept = IsEmployee() && (shown == contactPhone || shown == contactEmail);
            return !isKept && !*GetContactInfoValueData(each);
        });
    }
    if (!IsRow(row)) {
        // The fallback row counts from 1: 8 becomes index 7, and 0 becomes -1, which is refused.
        row = fallbackRow - 1;
        if (!IsRow(row)) return Result::fail;
    }
    StoreContactRow(row, label, Util::TString(value.c_str(), longestInRow).c_str());
    return Result::ok;
}

// Passes a row's value on to the field that belongs to its label. The setters called here come
// back to the rows through ShowInContactRow, so a caller that changes a label has to write it
// first.
ResultCode CName::SetLegacyContactInfoFields(int label, const Util::TString& value,
                                             CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    // Both texts are cut to what a field holds besides its terminating null. The size of tel1
    // serves for all four numbers.
    const Util::TString number(value.c_str(), sizeof(Fields::tel1) - 1);
    const Util::TString address(value.c_str(), sizeof(Fields::email) - 1);
    switch (label) {
        case contactPhone:
            return SetTel1(number.c_str(), sender);
        case contactMobile:
            return SetCellularNum(number.c_str(), sender);
        case contactFax:
            return SetFaxNum(number.c_str(), sender);
        case contactAltPhone:
            return SetTel2(number.c_str(), sender);
        case contactEmail:
            return SetEmail(address.c_str(), sender);
        case contactCCEmail:
            return SetCCEmail(address.c_str(), sender);
        default:
            return labelHasNoField;
    }
}

short CName::GetContactInfoIDData(long row) const {
    return static_cast<short>(Read(placeOfLabels.At(row)));
}

// Answers 0 for a row out of range or when no record is loaded.
int CName::GetConts(int row) const {
    return Loaded() && IsRow(row) ? Loaded()->contactLabels[row] : 0;
}

void CName::SetConts(int row, int label) {
    if (!Loaded() || !IsRow(row)) return;
    // The label is written straight into the record, so the unchanged record has to be kept before
    // that; afterwards the copy would already have the new label.
    KeepUnchangedRecord();
    if (Writable()) Loaded()->contactLabels[row] = label;
}

void CName::SetVariableFieldsUpdated(unsigned char updated) {
    if (Loaded()) Loaded()->variableDataChanged = updated;
}

ResultCode CName::ValidateContactInfoIDData(long row, short label) {
    return IsRow(row) && IsContactLabel(label) ? Result::ok : Result::invalidArgument;
}

// Gives a row another label and moves its value along: the value goes to the new label and its
// field, and the old label and field are emptied unless another row still shows that label.
ResultCode CName::SetContactInfoIDData(long row, short label, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    const ResultCode verdict = ValidateContactInfoIDData(row, label);
    if (Result::Failed(verdict)) return verdict;
    const int before = GetContactInfoIDData(row);
    // An empty row shows what is kept under its new label.
    std::string value = GetContactInfoValueData(row);
    if (value.empty()) value = Read(placeOfValues.At(label - 1));
    // Has to come before the writes below, which may empty the very field that holds the whole
    // address.
    const std::string whole = GetWhole(value, {Loaded(), GetUnchangedRecord()});
    int rowsWithIt = 0;
    for (long each = 0; IsRow(each); ++each) rowsWithIt += GetContactInfoIDData(each) == before;
    // The row itself is counted, so 1 means that no other row shows the old label. With 2, the
    // other row still needs the value and the field.
    if (rowsWithIt == 1) {
        // The mobile number stays.
        if (before == contactPhone) Write(placeOfTel1, "", sender);
        if (before == contactAltPhone) Write(placeOfTel2, "", sender);
        if (before == contactFax) Write(placeOfFaxNum, "", sender);
        if (before == contactEmail) Write(placeOfEmail, "", sender);
        if (before == contactCCEmail) Write(placeOfCCEmail, "", sender);
        Write(placeOfValues.At(before - 1), "");
    }
    // Written before the field is set: the setter then finds a row with this label and doesn't
    // take a free one or the fallback.
    Write(placeOfLabels.At(row), label);
    const ResultCode result = SetLegacyContactInfoFields(label, whole.c_str(), sender);
    // A label without a field gets its value only here, since no setter has stored it.
    StoreContactRow(row, label, value.c_str());
    GetContactInfoIDDataNotificationList(row)->AdviseAllExcept(sender);
    GetContactInfoValueDataNotificationList(row)->AdviseAllExcept(sender);
    // The row has its new label by now, so a field that refuses the value doesn't turn the change
    // into a failure.
    return Result::Failed(result) ? Result::ok : result;
}

// Refers to the record itself, so a later write changes what the caller sees; the setters copy it
// into a string first. Rows with the same label show the same value.
const char (&CName::GetContactInfoValueData(long row) const)[254] {
    return Read(placeOfValues.At(GetContactInfoIDData(row) - 1));
}

ResultCode CName::ValidateContactInfoValueData(long row, const FieldText<254>&) {
    return IsRow(row) ? Result::ok : Result::invalidArgument;
}

// A row doesn't take what the field of its label refuses.
ResultCode CName::SetContactInfoValueData(long row, const FieldText<254>& value,
                                          CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    const ResultCode verdict = ValidateContactInfoValueData(row, value);
    if (Result::Failed(verdict)) return verdict;
    const int label = GetContactInfoIDData(row);
    const std::initializer_list<const void*> addresses = {Loaded(), GetUnchangedRecord()};
    const std::string before = GetWhole(GetContactInfoValueData(row), addresses);
    const std::string whole = GetWhole(value.c_str(), addresses);
    // Suppose the row shows 252 characters of an address of 300. If they come back unchanged,
    // GetWhole finds all 300 again, both texts are equal and there is no warning. A short new
    // address differs from the 300 and warns; emptying the row doesn't.
    if (GetEditForm() && !whole.empty() && whole != before && before.size() > longestInRow) {
        new DelayedWarnMsg(
            "This row showed only the start of a longer address. What is there now replaces all of "
            "it.");
    }
    // The field comes first, so that its refusal leaves the row as it was. It gets the whole
    // address, while the row stores only the text given.
    const ResultCode mirrored = SetLegacyContactInfoFields(label, whole.c_str(), sender);
    if (Result::Failed(mirrored)) return mirrored;
    StoreContactRow(row, label, value.c_str());
    GetContactInfoValueDataNotificationList(row)->AdviseAllExcept(sender);
    return verdict;
}
