// The bill-to address of a name: its lines, its parts, and it and the ship-to block as a whole.
#include "lists/names/el_cname.h"
#include "platform/formsmith/text_lines.h"
#include "platform/toolbench/address_block.h"

using namespace OvEnumerations;

namespace {

template <class GetLine>
void Join(char* out, SkipAddressLineType skip, GetLine getLine) {
    std::string joined;
    for (int line = skip == skipAddressee ? 1 : 0; line < addressLines; ++line) {
        const char* text = getLine(line);
        if (*text) joined.append(joined.empty() ? "" : " ").append(text);
    }
    std::strcpy(out, joined.c_str());
}

// With withBlank a zip of "12345" is stored as "12345 ".
void FillKey(ZipKeyTag& key, const char* zip, bool withBlank) {
    StoreText(key.zip, (std::string(zip) + (withBlank ? " " : "")).c_str());
}

// Gives each line of the text to the step, until one fails.
template <class Step>
ResultCode ForEachLine(const Util::TString& text, Step step) {
    AddressBlock lines;
    // The text is split before the first step runs, so one that is too long is refused with
    // nothing changed. A step that fails later leaves the lines before it done.
    if (!GlueTEStringToLines(text, lines, sizeof(AddressLine), addressLines)) {
        return ListResult::textTooLong;
    }
    ResultCode result = Result::ok;
    // Runs over all the lines of the block, not just those the text fills, so a setter also gets
    // to overwrite old lines after a shorter text.
    for (int line = 0; line < addressLines && !Result::Failed(result); ++line) {
        result = step(line, lines[line]);
    }
    // This is the result of the last step that ran: a result that is not ok but no failure either
    // is replaced by that of the next line.
    return result;
}

bool IsLine(long line) { return line >= 0 && line < addressLines; }

}  // namespace

ResultCode CName::CheckAddr(long line, AddrGiven text) const {
    // The range is tested first, so that GetAddr isn't asked for a line that doesn't exist. Such a
    // line gets the same refusal as a text that is too long.
    return IsLine(line) ? CheckPayeeText(text, GetAddr(line)) : ListResult::textTooLong;
}

ResultCode CName::SetAddr(long line, AddrGiven text, CBFunctor0 sender) {
    const ResultCode result = WriteAddr(line, text, sender);
    // Listeners to the whole address depend on this call when a single line changes. The sender is
    // left out, as it made the change itself. Through SetWholeAddr they are told once for each
    // line written.
    if (!Result::Failed(result)) GetWholeAddrNotificationList()->AdviseAllExcept(sender);
    return result;
}

Util::TString CName::GetWholeAddr() const {
    AddressBlock lines;
    // The lines are copied into one block because the gluing below takes adjacent lines of a fixed
    // size.
    for (int line = 0; line < addressLines; ++line) StoreText(lines[line], GetAddr(line));
    return GlueTELinesToString(lines, sizeof(AddressLine), addressLines);
}

ResultCode CName::ValidateWholeAddr(const Util::TString& text) {
    return ForEachLine(text, [&](int line, const char* each) { return ValidateAddr(line, each); });
}

ResultCode CName::SetWholeAddr(const Util::TString& text, CBFunctor0 sender) {
    // Tested before the text is split, so without the lock even a text that is too long gives
    // noWriteLock.
    if (!MayChange()) return ListResult::noWriteLock;
    return ForEachLine(text,
                       [&](int line, const char* each) { return SetAddr(line, each, sender); });
}

// The parts.

ResultCode CName::SetState(const FieldText<22>& state) {
    if (!MayChange()) return ListResult::noWriteLock;
    // GetAddressParts reads this field back for an employee; for other names it takes the state
    // from the parsed address lines.
    return Write(PLACE_OF(state), state, {}, OnlyForEmployee(Result::ok));
}

// A text that forms don't know as a state stays until another one is chosen there.
ResultCode CName::SetState(StateType state) {
    if (!MayChange()) return ListResult::noWriteLock;
    // GetStateType is worked out from the stored text, so an unknown text compares equal to the
    // value a form got for it and hands back. Going on would replace that text with the name of
    // the type.
    if (IsEmployee() && state == GetStateType()) return Result::ok;
    return SetState(StateNameFromStateType(state));
}

ResultCode CName::SetCountry(const FieldText<32>& country) {
    if (!MayChange()) return ListResult::noWriteLock;
    return Write(PLACE_OF(country), country, {}, OnlyForEmployee(Result::ok));
}

AddressDetailType CName::GetAddressParts() const {
    AddressDetailType parts;
    ParseAddr(&parts);
    if (!IsEmployee()) return parts;
    StoreText(parts.streets[0], GetAddr(1));
    StoreText(parts.streets[1], GetAddr(2));
    StoreText(parts.city, GetListCity());
    StoreText(parts.state, Read(PLACE_OF(state)));
    StoreText(parts.zip, GetListZip());
    // Has to follow the copying of the state above, since the type is derived from that text and
    // would otherwise fit the parsed one.
    parts.stateType = GetStateTypeFromString(parts.state);
    return parts;
}

// This getter and those below work out all the parts anew for one of them. Whoever needs several
// should call GetAddressParts once. The buffer must have room for the whole part.
char* CName::GetCity(char* buffer) const { return std::strcpy(buffer, GetAddressParts().city); }
char* CName::GetZip(char* buffer) const { return std::strcpy(buffer, GetAddressParts().zip); }
char* CName::GetState(char* buffer) const { return std::strcpy(buffer, GetAddressParts().state); }
char* CName::GetStreet1(char* buffer) const {
    return std::strcpy(buffer, GetAddressParts().streets[0]);
}
char* CName::GetStreet2(char* buffer) const {
    return std::strcpy(buffer, GetAddressParts().streets[1]);
}
char* CName::GetCountry(char* buffer) const {
    return std::strcpy(buffer, GetAddressParts().country);
}
StateType CName::GetStateType() const { return GetAddressParts().stateType; }

void CName::GetFormalCityStateAddr(char (&city)[32], StateType& state, char (&zip)[14],
                                   AddressLine& street1, AddressLine& street2) const {
    const bool isKept = IsNotNew() && IsEmployee();
    const AddressDetailType parts = isKept ? GetAddressParts() : AddressDetailType();
    StoreText(city, parts.city);
    StoreText(zip, parts.zip);
    state = parts.stateType;
    // Is given city and zip as stored above, so those two must be filled before this call.
    GetFormalStreetAddr(parts.streets[0], parts.streets[1], isKept ? GetAddr(3) : "", city,
                        parts.state, zip, street1, street2);
}

// The blocks as a whole.

unsigned char CName::AddrIsEmpty() const { return GetWholeAddr().IsEmpty(); }

unsigned char CName::ShipAddrIsEmpty() const {
    const Address* address = GetShipToAddress(GetDefaultShipToAddress());
    // A name without a default ship-to address counts as having an empty one.
    return !address || address->IsEmpty();
}

void CName::MergeAddress(char* out, const NameType* record, SkipAddressLineType skip) const {
    // A given record supplies the lines itself, so this name needs to be in its list only when
    // there is none. On refusal the output is made an empty text, so the caller can still read it.
    if (!record && !EdListGetElementHeader(GetList(), GetRecNum())) {
        Util::Ops::Log(Util::Ops::hardError,
                       "Merge Address cannot continue without a valid name or valid recNum.");
        *out = 0;
        return;
    }
    Join(out, skip, [&](int line) { return record ? record->addr[line] : GetAddr(line); });
}

void CName::MergeShipAddress(char* out, const NameType* record, SkipAddressLineType skip) const {
    const ShipToAddresses& addresses = record ? record->shipTo : GetShipToAddresses();
    // The default number is looked up among the addresses of the same source, record or name. If
    // none is found, each line reads as empty and so does the output.
    const Address* address = addresses.Find(addresses.defaultNumber);
    Join(out, skip, [&](int line) { return address ? address->GetLine(line) : ""; });
}

unsigned char CName::ParseAddr(AddressDetailType* details, unsigned char mode) const {
    AddressBlock lines;
    for (int line = 0; line < addressLines; ++line) StoreText(lines[line], GetAddr(line));
    // True for exactly Result::ok; any other result of the parser, failure or not, gives false.
    return AddressBlockParser(lines).Parse(details, mode) == Result::ok;
}

unsigned char CName::ParseShipToAddr(AddressDetailType* details, unsigned char mode) const {
    // The empty address stands in for a missing default one, so that the parser gets lines to read
    // instead of a null pointer.
    const Address none, *address = GetShipToAddress(GetDefaultShipToAddress());
    return AddressBlockParser((address ? address : &none)->GetLines()).Parse(details, mode) ==
           Result::ok;
}

void CName::ExtractAddrZipCode(ZipKeyTag* key, unsigned char withBlank) const {
    FillKey(*key, GetAddressParts().zip, withBlank);
}

void CName::ExtractShippingAddrZipCode(ZipKeyTag* key, unsigned char withBlank) const {
    // Without a ship-to address the key is made from the bill-to zip, by the rules of that method.
    if (ShipAddrIsEmpty()) return ExtractAddrZipCode(key, withBlank);
    AddressDetailType parts;
    ParseShipToAddr(&parts);
    // Here the blank is added only to a zip that was found: an empty zip gives an empty key, where
    // ExtractAddrZipCode would give a single blank.
    FillKey(*key, parts.zip, withBlank && *parts.zip);
}

Util::TString CName::GetShippingAddress() const {
    const Util::TString shipTo = GetWholeShipTo();
    return shipTo.IsEmpty() ? GetWholeAddr() : shipTo;
}

ResultCode CName::SetWholeShipTo(const Util::TString& text, CBFunctor0 sender) {
    if (!MayChange()) return ListResult::noWriteLock;
    return ForEachLine(text,
                       [&](int line, const char* each) { return SetShipTo(line, each, sender); });
}

// The ship-to block of the edit form.

ResultCode CName::ValidateShipTo(long line, const FieldText<42>& text) {
    return IsLine(line) ? AnyThatFits(text) : ListResult::textTooLong;
}

ResultCode CName::SetShipToOnUI(long line, const FieldText<42>& text, CBFunctor0 sender) {
    const ResultCode verdict = ValidateShipTo(line, text);
    if (Result::Failed(verdict)) return verdict;
    // This changes the copy that the form edits, not the record, which is why no write lock is
    // asked for. The check above has confined the line to the block, so the cast loses nothing.
    m_shipToOnUI.SetLine(static_cast<unsigned short>(line), text.c_str());
    TellOfShipToLine(line, sender);
    return verdict;
}

void CName::TellOfShipToLine(long line, CBFunctor0 sender) {
    // A line is shown both by itself and as part of the whole block, so the listeners to both must
    // hear of it.
    GetShipToNotificationList(line)->AdviseAllExcept(sender);
    GetWholeShipToNotificationList()->AdviseAllExcept(sender);
}

IndexedBinderOf<const AddressLine&>* CName::ShipToAddressBinder(int line) const {
    // A field bound this way reads and writes the form's copy of the line, through the same check
    // that SetShipToOnUI makes.
    return MakeIndexedBinder(this, line, &CName::SetShipToOnUI, &CName::GetShipToOnUI,
                             &CName::ValidateShipTo, &CName::AdviseShipTo, &CName::UnadviseShipTo);
}

Util::TString CName::GetWholeShipToOnUI() const {
    return GlueTELinesToString(m_shipToOnUI.GetLines(), sizeof(AddressLine), addressLines);
}

ResultCode CName::ValidateWholeShipTo(const Util::TString& text) {
    return ForEachLine(text,
                       [&](int line, const char* each) { return ValidateShipTo(line, each); });
}

ResultCode CName::SetWholeShipToOnUI(const Util::TString& text, CBFunctor0 sender) {
    // Since the lines go through SetShipToOnUI, listeners to the whole block are told after each
    // of them and may read it half replaced.
    return ForEachLine(
        text, [&](int line, const char* each) { return SetShipToOnUI(line, each, sender); });
}

BinderOf<Util::TString>* CName::WholeShipToAddressBinder() const {
    return MakeBinder(this, &CName::SetWholeShipToOnUI, &CName::GetWholeShipToOnUI,
                      &CName::ValidateWholeShipTo, &CName::AdviseWholeShipTo,
                      &CName::UnadviseWholeShipTo);
}

ResultCode CName::SetDefaultShipToCheckBox(unsigned char checked, CBFunctor0 sender) {
    m_defaultShipToCheckBox = checked != 0;
    GetDefaultShipToCheckBoxNotificationList()->AdviseAllExcept(sender);
    return Result::ok;
}
