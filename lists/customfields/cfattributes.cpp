/*
 * Turns a custom field's format and its pick list into bytes and back. Write packs the fields into
 * a buffer of its own, hands that to SetValue and lets the base class write it; Read goes the
 * other way, from the base class's GetValue to the fields. PutText and GetText share the form of a
 * text, GetKinds and SetKinds that of the kinds. A change to the order or width of a field has to
 * be made in Write, Read and GetValueSize together.
 */
#include "lists/customfields/cfattributes.h"

#include <limits>

#include "lists/customfields/el_cattribdef.h"
#include "platform/toolbench/serialized_record_buffer.h"

namespace {

using Type = CustomFieldsDataType;
using TextLength = std::int16_t;

// What Write puts before the texts: 4 + 2 + 1 + 1 + 1 + 1 + 2 bytes.
constexpr std::size_t sizeOfNumbers = 12;

// No closing zero is counted: "abc" takes 2 + 3 = 5 bytes.
std::size_t SizeOf(const Util::TString& text) { return sizeof(TextLength) + text.GetLength(); }

bool PutText(SerializedRecordBuffer& value, const Util::TString& text) {
    if (text.GetLength() > std::numeric_limits<TextLength>::max()) return false;
    value.Put(static_cast<TextLength>(text.GetLength()));
    value.PutBytes(text.c_str());
    return true;
}

// A zero byte ends the text early.
bool GetText(SerializedRecordBuffer& value, Util::TString& text) {
    TextLength length = 0;
    std::string bytes;
    // A damaged length can be negative, and must not reach GetBytes as a count.
    if (!value.Get(length) || length < 0 || !value.GetBytes(length, bytes)) return false;
    text = bytes.c_str();
    return true;
}

// Bit n stands for kind n, so kinds 0 and 2 give 1 + 4 = 5. One byte has room for kinds 0 to 7.
std::uint8_t GetKinds(const Type& type, bool (Type::*isRequired)(Type::CFItemType) const) {
    std::uint8_t kinds = 0;
    for (int kind = 0; kind < Type::itemTypeCount; ++kind) {
        if ((type.*isRequired)(Type::CFItemType(kind))) kinds |= 1 << kind;
    }
    return kinds;
}

// Without any kind the usual ones stay.
void SetKinds(Type& type, ResultCode (Type::*require)(Type::CFItemType, bool), std::uint8_t kinds) {
    // With anything but 0, each kind is set one way or the other: 5 requires kinds 0 and 2 and
    // clears the rest.
    for (int kind = 0; kinds && kind < Type::itemTypeCount; ++kind) {
        (type.*require)(Type::CFItemType(kind), kinds & 1 << kind);
    }
}

}  // namespace

CCFFormatAttributeEx::CCFFormatAttributeEx(CAttributeDef* definition)
    : CBlobAttributeEx(definition, definition && definition->IsCustField()) {}

const GUID& CCFFormatAttributeEx::GetOwnerGUID() {
    static constexpr GUID owner{
        0xCFFEA1A1, 0x8992, 0x484E, {0x84, 0x78, 0xCB, 0xB7, 0xDB, 0x05, 0x2D, 0x41}};
    return owner;
}

ResultCode CCFFormatAttributeEx::Changed(ResultCode result) {
    if (!Result::Failed(result)) SetDirty(true);
    return result;
}

void CCFFormatAttributeEx::CopyFrom(const CustomFieldsDataType& type) {
    m_type = type;
    // The choices belong to CCFPickAttributeEx, so they are emptied here.
    Changed(m_type.SetPickChoices({}));
}

void CCFFormatAttributeEx::CopyTo(CustomFieldsDataType& type) const {
    // Saved first, since the assignment below replaces them with those of m_type.
    const std::vector<Util::TString> choices = type.GetPickChoices();
    type = m_type;
    type.SetPickChoices(choices);
}

// Counted from the fields as they are now, not from the value last written; four empty texts give
// 12 + 4 * 2 = 20.
std::size_t CCFFormatAttributeEx::GetValueSize() const {
    return sizeOfNumbers + SizeOf(GetName()) + SizeOf(GetPattern()) + SizeOf(GetErrorText()) +
           SizeOf(GetHintText());
}

ResultCode CCFFormatAttributeEx::Write(SerializedRecordBuffer& buffer) {
    SerializedRecordBuffer value;
    value.Put<std::int32_t>(GetTypeId());
    value.Put<std::int16_t>(GetVersion());
    value.Put(GetTxnRequire());
    value.Put(GetListRequire());
    value.Put(GetKinds(m_type, &Type::GetTxnRequireItemTypes));
    value.Put(GetKinds(m_type, &Type::GetListRequireItemTypes));
    value.Put(m_reserved);
    for (const Util::TString& text : {GetName(), GetPattern(), GetErrorText(), GetHintText()}) {
        if (!PutText(value, text)) return Result::invalidArgument;
    }
    const ResultCode result = SetValue(value.GetBytes());
    return Result::Failed(result) ? result : CBlobAttributeEx::Write(buffer);
}

ResultCode CCFFormatAttributeEx::Read(SerializedRecordBuffer& buffer, long version) {
    if (const ResultCode result = CBlobAttributeEx::Read(buffer, version); Result::Failed(result)) {
        return result;
    }
    SerializedRecordBuffer value(GetValue());
    std::int32_t id = 0;
    std::int16_t formatVersion = 0;
    bool inTransactions = false, inLists = false;
    std::uint8_t transactionKinds = 0, listKinds = 0;
    std::uint16_t reserved = 0;
    Util::TString name, pattern, error, hint;
    // Everything goes into locals first, in the order of Write: m_type and m_reserved change only
    // once the last text has been read.
    if (!(value.Get(id) && value.Get(formatVersion) && value.Get(inTransactions) &&
          value.Get(inLists) && value.Get(transactionKinds) && value.Get(listKinds) &&
          value.Get(reserved) && GetText(value, name) && GetText(value, pattern) &&
          GetText(value, error) && GetText(value, hint))) {
        return Result::fail;
    }
    // Clear has to come before SetKinds, which leaves the kinds alone for 0. These setters bypass
    // Changed, so that reading doesn't mark the attribute as dirty.
    m_type.Clear();
    m_type.SetTypeId(id);
    m_type.SetVersion(formatVersion);
    m_type.SetTxnRequire(inTransactions);
    m_type.SetListRequire(inLists);
    SetKinds(m_type, &Type::SetTxnRequireItemTypes, transactionKinds);
    SetKinds(m_type, &Type::SetListRequireItemTypes, listKinds);
    m_reserved = reserved;
    m_type.SetName(name);
    m_type.SetPattern(pattern);
    m_type.SetErrorText(error);
    m_type.SetHintText(hint);
    return Result::ok;
}

CCFPickAttributeEx::CCFPickAttributeEx(CAttributeDef* definition)
    : CBlobAttributeEx(definition, definition && definition->IsCustField()) {}

std::size_t CCFPickAttributeEx::GetValueSize() const { return SizeOf(m_bytes); }

ResultCode CCFPickAttributeEx::Write(SerializedRecordBuffer& buffer) {
    SerializedRecordBuffer value;
    if (!PutText(value, m_bytes)) return Result::invalidArgument;
    const ResultCode result = SetValue(value.GetBytes());
    return Result::Failed(result) ? result : CBlobAttributeEx::Write(buffer);
}

ResultCode CCFPickAttributeEx::Read(SerializedRecordBuffer& buffer, long version) {
    const ResultCode result = CBlobAttributeEx::Read(buffer, version);
    if (Result::Failed(result)) return result;
    SerializedRecordBuffer value(GetValue());
    return GetText(value, m_bytes) ? Result::ok : Result::fail;
}

// Any length is taken here; it is Write that refuses more than 32767 bytes.
ResultCode CCFPickAttributeEx::SetBytes(const Util::TString& bytes) {
    m_bytes = bytes;
    SetDirty(true);
    return Result::ok;
}

std::vector<Util::TString> CCFPickAttributeEx::GetChoices() const {
    std::vector<Util::TString> choices;
    for (std::string_view rest = m_bytes.c_str(); !rest.empty();) {
        const std::string choice(rest.substr(0, rest.find('\n')));
        choices.emplace_back(choice.c_str());
        // Without a last line feed the choice is all of rest, and one more would go past its end:
        // for "b" the smaller of 2 and 1 is removed.
        rest.remove_prefix(std::min(choice.size() + 1, rest.size()));
    }
    return choices;
}

// "a" and "b" become "a\nb\n". A choice must hold no line feed itself, or GetChoices returns it as
// two.
void CCFPickAttributeEx::SetChoices(const std::vector<Util::TString>& choices) {
    Util::TString lines;
    for (const Util::TString& choice : choices) lines += choice + "\n";
    SetBytes(lines);
}
