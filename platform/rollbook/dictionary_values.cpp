// How the fields that rows and records store are handed out.
#include <algorithm>
#include <bit>
#include <cstring>
#include <ctime>

#include "platform/basekit/resource_manager.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/dictionary.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/list_questions.h"
#include "platform/rollbook/list_search.h"
#include "platform/rollbook/shown_amounts.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/toolbench/exchange_rate.h"

using namespace OvEnumerations;

namespace {

// The format asks for raw values of all kinds, a flag for those of one kind.
bool WantsRaw(DictValueFlag flag, long flags, DictDefFormatType format) {
    return (flags & flag) || format == formatRaw;
}

// Gives date and time of day in the computer's time zone, and nothing for 0 or a negative stamp.
// The C library counts months from 0 and years from 1900, so month 0 of year 124 becomes January
// 2024.
std::string TimeText(std::int32_t stamp) {
    if (stamp <= 0) return {};
    const std::time_t time = stamp;
    std::tm local{};
    char text[32];
    localtime_r(&time, &local);
    constexpr int firstYear = 1900;
    const DateType32 date{static_cast<std::uint8_t>(local.tm_mday),
                          static_cast<std::uint8_t>(local.tm_mon + 1),
                          static_cast<std::uint16_t>(local.tm_year + firstYear)};
    return DateToString(date) +
           std::string(text, std::strftime(text, sizeof text, " %H:%M", &local));
}

}  // namespace

// An element by its number or by its name. Without its list there is no name.
void CElComponent::AppendElement(EdListTag* list, std::int32_t recNum, long flags,
                                 DictDefFormatType format, Bucket* bucket) {
    // The number needs no list, so it is handed out even where the name can't be found.
    if (WantsRaw(dictRecordNumber, flags, format)) {
        bucket->AppendObject(FIELD_RECORD, &recNum);
    } else if (list) {
        const auto named = EdListInstantiateClass(list, recNum, featurePlain);
        bucket->AppendText(named && named->IsValid() ? EdListGetFullName(*named) : "");
    }
}

// The bytes of a field, in the row or in a record that is read for them.
class CElComponent::StoredValue {
  public:
    // Finds the bytes once, when the value is made. Row fields are taken from the row without
    // instantiating the element. For computed fields, and where no record can be read, m_bytes
    // stays null, so callers ask Exists before anything else.
    StoredValue(EdListTag* list, const DictEntryTag& entry, int recNum) : m_entry(entry) {
        const DictPlace& at = entry.at;
        if (at.source == dictRowAndRecord || at.source == dictRowText) {
            // A field may be declared without a member.
            if (at.rowSize > 0) m_bytes = list->GetRow(recNum) + at.row;
            m_size = at.rowSize;
        } else if (at.source == dictRecordOnly) {
            // The element is kept as a member because m_bytes points into its record.
            m_element = EdListInstantiateClass(list, recNum, featurePlain);
            const void* record = m_element ? m_element->GetDiskDataPtr() : nullptr;
            if (record) m_bytes = static_cast<const unsigned char*>(record) + at.record;
            m_size = at.recordSize;
        }
    }

    bool Exists() const { return m_bytes != nullptr; }
    template <class T>
    T As() const {
        // Copies no more than the field has and leaves the rest zero, so a narrow field can be
        // read as a wider type. Copying also spares the field from having to be aligned for T.
        T value{};
        std::memcpy(&value, m_bytes, std::min(m_size, sizeof value));
        return value;
    }
    const char* AsText() const {
        // A row text is a reference of pointer size that has to be looked up; elsewhere the
        // characters themselves lie at the place. The result may point into the element's record,
        // so it mustn't outlive this value.
        return m_entry.at.source == dictRowText ? ElGetVariableCacheRef(As<const char*>())
                                                : reinterpret_cast<const char*>(m_bytes);
    }
    std::int32_t AsNumber() const {
        const DictPlace& at = m_entry.at;
        // Applies only to a field read from the record, where the member is an element object. A
        // row that holds the same field has the plain number, and m_element is null then.
        if (m_element && at.isElement) {
            return reinterpret_cast<const CAbstractEdListElement*>(m_bytes)->GetRecNum();
        }
        if (m_entry.type == dictBit) {
            // Moves the masked bits down to the lowest position: with mask 0x0C, a stored 0x09
            // gives 0x08, shifted by 2, so 2.
            return (As<std::uint32_t>() & at.rowMask) >> std::countr_zero(at.rowMask);
        }
        // Two bytes are read as a signed short, so that -1 stays -1 instead of becoming 65535.
        return m_size == sizeof(std::int16_t) ? As<std::int16_t>() : As<std::int32_t>();
    }

  private:
    const DictEntryTag& m_entry;
    std::unique_ptr<CAbstractEdListElement> m_element;
    const unsigned char* m_bytes = nullptr;
    std::size_t m_size = 0;
};

Bucket CElComponent::GetValue(short field, int recNum, long flags, DictDefFormatType format) {
    Bucket bucket;
    // The component's own answer comes first, through the virtual call. Only an empty bucket leads
    // to the stored value; the qualified call then goes past the override, which has already had
    // its turn. An override that has nothing to say about a field must therefore append nothing.
    GetString(field, flags, format, recNum, &bucket);
    if (bucket.GetCount() == 0) CElComponent::GetString(field, flags, format, recNum, &bucket);
    return bucket;
}

std::string CElComponent::GetText(short field, int recNum, DictDefFormatType format) {
    const Bucket value = GetValue(field, recNum, dictAsInForm, format);
    // Some fields come as an amount however they are asked for.
    if (const auto amount = value.Get<BalType>()) return Money2Str(*amount);
    // A field shown as an icon yields a pointer to its bitmap, whose name serves as the text. A
    // null pointer falls through to the last line.
    if (const auto icon = value.Get<void*>(); icon && *icon) {
        return static_cast<const Bitmap*>(*icon)->name;
    }
    return value.Get<std::string>().value_or("");
}

int CElComponent::GetNumber(short field, int recNum) const {
    const DictEntryTag* entry = Find(field);
    if (!entry || entry->type == dictText || entry->type == dictAmount) return 0;
    const StoredValue value(m_list, *entry, recNum);
    // Computed fields store nothing and give 0, as does a record that can't be read.
    return value.Exists() ? value.AsNumber() : 0;
}

void CElComponent::GetString(short field, long flags, DictDefFormatType format, const void*,
                             int recNum, Bucket* bucket) {
    // The record in hand is ignored here. The call is virtual again, so a component that overrides
    // only the shorter form is still reached.
    GetString(field, flags, format, recNum, bucket);
}

void CElComponent::GetString(short field, long flags, DictDefFormatType format, int recNum,
                             Bucket* bucket) {
    const DictEntryTag* entry = Find(field);
    if (!entry) return;
    if (entry->at.source == dictItself) {
        const auto element = EdListInstantiateClass(m_list, recNum, featurePlain);
        // Where the element can have sublevels, its parent's number takes the place of its own;
        // otherwise the element stands for itself.
        if (element && element->GetMaxSubLevel() > 0) recNum = m_list->GetHeader(recNum)->parent;
        return AppendElement(m_list, recNum, flags, format, bucket);
    }
    const StoredValue value(m_list, *entry, recNum);
    // An untouched bucket tells GetValue that there is no value.
    if (!value.Exists()) return;
    switch (entry->type) {
        case dictText:
            return bucket->AppendText(value.AsText());
        case dictAmount:
            return Append(value.As<BalType>(), flags, format, bucket);
        case dictDate:
            return Append(value.As<DateType32>(), flags, format, bucket);
        case dictRate:
            return Append(value.As<float>(), flags, format, bucket);
        case dictElement:
        case dictCurrency: {
            // The element belongs to another list, which is found through the component of type 1
            // in the entry's dictionary. If none is registered, only the record number can be
            // given.
            const CElComponent* named = ElDictGetComponent(entry->dictionary, 1);
            return AppendElement(named ? named->m_list : nullptr, value.AsNumber(), flags, format,
                                 bucket);
        }
        case dictByte:
        case dictShort:
        case dictLong:
        case dictBit:
            return AppendNumber(*entry, value.AsNumber(), flags, format, bucket);
    }
}

void CElComponent::AppendNumber(const DictEntryTag& entry, std::int32_t number, long flags,
                                DictDefFormatType format, Bucket* bucket) const {
    if (WantsRaw(dictRawNumber, flags, format)) {
        // Bytes, shorts and bits all go out as a short; only a field declared as long keeps 32
        // bits.
        const auto small = static_cast<std::int16_t>(number);
        return entry.type == dictLong ? bucket->AppendObject(FIELD_LONG, &number)
                                      : bucket->AppendObject(FIELD_SHORT, &small);
    }
    if (entry.isTime) return bucket->AppendText(TimeText(number));
    if (format == formatMark && entry.presentation == presentMark) {
        return bucket->AppendText(number ? "X" : "");
    }
    if (entry.pickList == 0) return bucket->AppendText(std::to_string(number));
    Util::TString text;
    const HINSTANCE module = FindPickList(entry.pickList);
    // A number that the pick list doesn't know appends nothing, rather than its digits.
    if (module && Util::GetResourceManager()
                      .LoadPickListText(module, entry.pickList, number, text)
                      .Succeeded()) {
        bucket->AppendText(text.c_str());
    }
}

void CElComponent::Append(const BalType& amount, long flags, DictDefFormatType format,
                          Bucket* bucket) {
    if (WantsRaw(dictRawAmount, flags, format)) return bucket->AppendObject(FIELD_AMOUNT, &amount);
    // A blank amount becomes an empty text, but a raw request gets it as it is.
    bucket->AppendText(amount.IsBlank() ? "" : Money2Str(amount));
}

void CElComponent::Append(DateType32 date, long flags, DictDefFormatType format, Bucket* bucket) {
    if (WantsRaw(dictRawDate, flags, format)) return bucket->AppendObject(FIELD_DATE, &date);
    bucket->AppendText(DateToString(date));
}

void CElComponent::Append(float rate, long flags, DictDefFormatType format, Bucket* bucket) {
    // Rates share the flag for raw numbers with the whole numbers.
    if (WantsRaw(dictRawNumber, flags, format)) return bucket->AppendObject(FIELD_RATE, &rate);
    bucket->AppendText(RateToString(rate));
}
