/*
 * Describes the fields of names to the dictionary and produces the values that can't be read
 * straight from the record. Builders such as Text, Amount and WholeAddress make rows, which the
 * component's table collects; InitEntries declares them and remembers those with a render
 * function. GetString later looks a field up among these and lets it append its text to the
 * bucket. A request carries the stored name and perhaps a record that differs from it, and many
 * renderers prefer the record's values. InitEntries has to run before GetString, or no computed
 * field is found.
 */
#include "lists/names/el_name_component.h"

#include <algorithm>

#include "lists/currency/currency_column.h"
#include "lists/currency/el_ccurrency.h"
#include "lists/names/streets.h"
#include "platform/hostframe/rights.h"
#include "platform/rollbook/bucket.h"
#include "platform/rollbook/shown_amounts.h"

using namespace OvEnumerations;

namespace {

constexpr short notesMark = 15121, notesIcon = 15125, attachmentMark = 15126;  // pick lists
constexpr short wholeAddressWidth = 206;

// Both fields for notes read this one bit and differ in number, pick list and label; the pick list
// decides whether a mark or an icon is shown.
DictEntryTag NotesBit(short field, short pickList, DictLabel label) {
    using Record = NameFields;
    constexpr std::uint32_t hasNotes = 0x20;  // in the word that follows the header
    return {.field = field,
            .type = dictBit,
            .at = DICT_RECORD(hasNotes).AndRow<std::uint32_t>(sizeof(EdListItemHdrTag), hasNotes),
            .pickList = pickList,
            .label = label};
}

// False when they can't be read.
bool ReadShipToOf(const NameType& record, const CName& name) {
    // The parent is taken from the record, not from `name`, because the two can differ. The
    // addresses are read by the number of the topmost name: for a job below a job that is the
    // customer at the root, and without a parent it is the name itself. Addresses already read are
    // not read again.
    const CName parent(record.parent.GetRecNum(), featurePlain);
    return record.shipTo.isRead ||
           record.ReadShipToAddresses(
               (parent.IsValid() ? parent.GetParentRoot() : name).GetRecNum());
}

}  // namespace

NameComponent::NameComponent(int dictId, int fieldCount, unsigned short usage)
    : CElComponent(dictId, 1, fieldCount, GetOVWinInstance(), GetNameListPtr(), usage) {}

// Stops at the first entry that is refused and answers false; the rows before it remain declared.
bool NameComponent::InitEntries() {
    for (const Fields& rows : GetTable()) {
        for (const Field& field : rows) {
            // A row that isn't declared is also kept out of `m_computed`, so GetString appends
            // nothing for it.
            if (!field.isDeclared) continue;
            if (!Declare({field.entry})) return false;
            if (field.render) m_computed.push_back(field);
        }
    }
    return true;
}

int NameComponent::GetFormat(short field) {
    constexpr int asIcon = 512;
    const DictEntryTag* entry = Find(field);
    // The pick list tells the icon from the mark, as both are bits of the same place. An unknown
    // field gets the usual format.
    return entry && entry->pickList == notesIcon ? asIcon : 0;
}

std::unique_ptr<PickListTag> NameComponent::GetPickList(short) { return nullptr; }

std::string NameComponent::GetLabel(short field) const {
    constexpr std::size_t longest = 55;
    return CElComponent::GetLabel(field).substr(0, longest);
}

// Appends nothing for a field without a render function, or if a record is given for a field that
// is known just for stored names. `record` may be null, and the renderers have to allow for that.
void NameComponent::GetString(short field, long flags, DictDefFormatType format, const void* record,
                              int recNum, Bucket* bucket) {
    const auto found =
        std::ranges::find(m_computed, field, [](const Field& each) { return each.entry.field; });
    if (found == m_computed.end() || (record && found->isOfStoredOnly)) return;
    const CName name(recNum, featurePlain);
    found->render({name, static_cast<const NameType*>(record), flags, format, bucket});
}

void NameComponent::GetString(short field, long flags, DictDefFormatType format, int recNum,
                              Bucket* bucket) {
    GetString(field, flags, format, nullptr, recNum, bucket);
}

// Like When, it changes a copy, so that both can be chained to a builder within a table.
NameComponent::Field NameComponent::Field::OfStoredOnly() const {
    Field field = *this;
    field.isOfStoredOnly = true;
    return field;
}

NameComponent::Field NameComponent::Field::When(bool declared) const {
    Field field = *this;
    field.isDeclared = declared;
    return field;
}

// What is stored.

NameComponent::Field NameComponent::DbModified(short field) {
    return NameHeaderFields::Time(field, DICT_ROW(dbModified), "DB Modification time");
}

// Also of a job, for which the engine would answer with its customer.
NameComponent::Field NameComponent::Self(short field, DictLabel label) const {
    return {{.field = field,
             .type = dictElement,
             .at = itself,
             .dictionary = static_cast<short>(GetDictId()),
             .label = label},
            [](const Request& asked) {
                AppendElement(asked.name.GetList(), asked.name.GetRecNum(), asked.flags,
                              asked.format, asked.bucket);
            }};
}

NameComponent::Field NameComponent::Name(short field, short usage) {
    return Text(field, 3, DICT_MEMBER(name), 0, usage);
}

NameComponent::Field NameComponent::Imported(short field) {
    return Flag(field, 34, DICT_MEMBER(wasImported));
}

NameComponent::Field NameComponent::Attach(short field) {
    Field row = Flag(field, "Attach", DICT_MEMBER(hasAttachments));
    row.entry.presentation = presentMark;
    row.entry.pickList = attachmentMark;
    return row;
}

NameComponent::Field NameComponent::Notes(short field) { return NotesBit(field, notesMark, 46); }

NameComponent::Field NameComponent::NotesIcon(short field) {
    return NotesBit(field, notesIcon, 77);
}

NameComponent::Field NameComponent::Text(short field, DictLabel label, DictPlace at, short width,
                                         short usage) {
    // A width of 0 means the place in the record less its terminator: 42 bytes give a width of 41.
    return DictEntryTag{.field = field,
                        .type = dictText,
                        .at = at,
                        .width = width ? width : static_cast<short>(at.recordSize - 1),
                        .usage = usage,
                        .label = label};
}

NameComponent::Field NameComponent::Stored(short field, DictLabel label, DictDataTypeType type,
                                           DictPlace at) {
    return DictEntryTag{.field = field, .type = type, .at = at, .label = label};
}

NameComponent::Field NameComponent::Flag(short field, DictLabel label, DictPlace at) {
    return DictEntryTag{.field = field,
                        .type = dictByte,
                        .at = at,
                        .presentation = presentNamedValue,
                        .pickList = noOrYes,
                        .usage = 6,
                        .label = label};
}

NameComponent::Field NameComponent::Element(short field, DictLabel label, DictPlace at,
                                            short dictionary) {
    Field row = Stored(field, label, dictElement, at);
    row.entry.dictionary = dictionary;
    return row;
}

NameComponent::Fields NameComponent::PersonName(short field) {
    // The elements of a braced list are evaluated from left to right, so the increments give four
    // successive numbers. As arguments of an ordinary call they would have no fixed order.
    return {Text(field++, 48, DICT_MEMBER(salutation)), Text(field++, 49, DICT_MEMBER(first)),
            Text(field++, 50, DICT_MEMBER(mi)), Text(field, 51, DICT_MEMBER(last))};
}

// Takes five numbers from `field` on: with 10, the company is 10, the salutation 11 and the last
// name 14. The numbers after it must be left free.
NameComponent::Fields NameComponent::Person(short field) {
    Fields rows = PersonName(field + 1);
    rows.insert(rows.begin(), Text(field, 47, DICT_MEMBER(companyName)));
    return rows;
}

// Numbers and labels both run on with the line, so `addressLines` of each have to be free from the
// given ones.
NameComponent::Fields NameComponent::AddressLines(short field, int label, short width,
                                                  short usage) {
    Fields rows;
    for (int line = 0; line < addressLines; ++line) {
        rows.push_back(Text(static_cast<short>(field + line), label + line,
                            DICT_MEMBER(addr).Entry(line, addressLines), width, usage));
    }
    return rows;
}

// The fields needn't be successive, but their order must be that of the kinds of contact, since
// the position picks both the stored value and the label. Labels count from 1.
NameComponent::Fields NameComponent::Contacts(const short (&fields)[contactLabelCount],
                                              bool hasShortLabels) {
    constexpr int labels = 14704;
    // Static because std::min takes it by reference, which a lambda that captures nothing can do
    // just with a static one.
    static constexpr std::size_t shortLabel = 49;
    Fields rows;
    for (int kind = 0; kind < contactLabelCount; ++kind) {
        rows.push_back(Text(fields[kind], {labels, kind + 1},
                            DICT_MEMBER(contactValues).Entry(kind, contactLabelCount)));
        if (!hasShortLabels) continue;
        // Cuts the label at 49 characters, or earlier if the buffer is smaller. A shorter label
        // keeps its own end.
        rows.back().entry.completeLabel = [](char* label, std::size_t size) {
            label[std::min(shortLabel, size - 1)] = 0;
        };
    }
    return rows;
}

// What is computed.

void NameComponent::AppendOwed(const BalType& amount, const CCurrency& currency, long flags,
                               DictDefFormatType format, Bucket* bucket) {
    // In a form the sign is turned round: an amount of -50 is appended as 50. Elsewhere it keeps
    // the sign it is stored with.
    AppendAmount(flags & dictAsInForm ? BalNegate(amount) : amount, currency, flags, format,
                 bucket);
}

// Builds a row for a balance; the bits of `kind` choose the currency, whether jobs count, the sign
// and who may see it. They are read once here for the entry and again in the renderer, which
// captures them by value.
NameComponent::Field NameComponent::Amount(short field, DictLabel label, int kind) {
    const bool isHome = kind & inHomeCurrency, isTotal = kind & withJobs;
    const auto getAmount = [=](const CName& name, const NameType* record) {
        if (!isTotal) {
            return isHome   ? name.GetEndingBalHome()
                   : record ? record->endingBal
                            : name.GetEndingBal();
        }
        // For a deleted name the jobs are not added up: the record's own balance is given, or no
        // amount without a record.
        if ((kind & unlessDeleted) && name.GetDeleted()) {
            return record ? record->endingBal : noAmount;
        }
        BalType total = isHome ? name.GetTotalEndingBalHome() : name.GetTotalEndingBal();
        // The total still contains the name's stored balance, which is exchanged for the record's.
        // With a total of 500, of which 100 are its own, and 120 in the record, the result is 500
        // - 100 + 120 = 520.
        if (record) total = BalAdd(BalSubtract(total, name.GetEndingBal()), record->endingBal);
        return kind & negated ? BalNegate(total) : total;
    };
    const DictPlace own = isHome ? DICT_MEMBER(endingBalHome) : DICT_MEMBER(endingBal);
    const DictPlace total = isHome ? DICT_ROW(endingBalHome) : DICT_ROW(endingBal);
    Field row{{.field = field,
               .type = dictAmount,
               .at = (isTotal ? total : own).Computed(),
               .usage = static_cast<short>(isTotal ? computedUsage : 30),
               .label = label,
               .completeLabel = isHome ? AppendHomeCurrencyCode : nullptr},
              [=](const Request& asked) {
                  // Without the right to see balances an empty amount is appended, not an error,
                  // unless the field is for everyone.
                  const bool isShown = (kind & forEveryone) || PasswordShowBalances();
                  const BalType amount = isShown ? getAmount(asked.name, asked.record) : noAmount;
                  const CCurrency& currency = isHome ? GetHomeCurrency() : asked.name.GetCurrency();
                  if (kind & owed) {
                      return AppendOwed(amount, currency, asked.flags, asked.format, asked.bucket);
                  }
                  AppendAmount(amount, currency, asked.flags,
                               kind & rawOnlyByFlag ? formatUsual : asked.format, asked.bucket);
              }};
    // Balances in the home currency are taken from the stored name, so such a row isn't rendered
    // for a given record. The correction of the total above therefore doesn't mix currencies.
    return kind & (inHomeCurrency | forEveryone) ? row.OfStoredOnly() : row;
}

NameComponent::Field NameComponent::Currency(short field) {
    return {{.field = field,
             .type = dictCurrency,
             .at = DICT_MEMBER(currency).Computed(),
             .width = 12,
             .dictionary = 35,
             .usage = computedUsage,
             .label = 209},
            [](const Request& asked) {
                const CCurrency& currency = asked.name.GetCurrency();
                // A name without a valid currency gives 0 if the record number is asked for, and
                // an empty text otherwise.
                const std::int32_t number = currency.IsValid() ? currency.GetRecNum() : 0;
                if (asked.flags & dictRecordNumber) {
                    return asked.bucket->AppendObject(FIELD_RECORD, &number);
                }
                asked.bucket->AppendText(number ? currency.GetCode() : "");
            }};
}

// Borrows the entry of a text field and adds the renderer. Pass a width, since 0 would make Text
// derive one from a place that isn't in the record.
NameComponent::Field NameComponent::Computed(short field, DictLabel label, short width,
                                             Render render, short usage) {
    return {Text(field, label, computed, width, usage).entry, std::move(render)};
}

NameComponent::Field NameComponent::WholeAddress(short field, DictLabel label, Block block,
                                                 SkipAddressLineType skip) {
    return Computed(field, label, wholeAddressWidth, [=](const Request& asked) {
        char text[sizeof(AddressBlock)];
        if (block == billTo) {
            asked.name.MergeAddress(text, asked.record, skip);
        } else if (!asked.record || ReadShipToOf(*asked.record, asked.name)) {
            asked.name.MergeShipAddress(text, asked.record, skip);
        } else {
            return;
        }
        asked.bucket->AppendText(text);
    });
}

// Splits an address into its parts and appends one. Without a record the name parses its own
// address; with one, the record's billing block or its default shipping address is parsed.
void NameComponent::AppendPart(const Request& asked, Block block, Part part) {
    AddressDetailType parts;
    if (!asked.record) {
        block == billTo ? asked.name.ParseAddr(&parts) : asked.name.ParseShipToAddr(&parts);
    } else if (block == billTo) {
        AddressBlockParser(asked.record->addr).Parse(&parts);
    } else {
        if (!ReadShipToOf(*asked.record, asked.name)) return;
        const ShipToAddresses& all = asked.record->shipTo;
        // The record may have no address with the default number. `none` then stands in, so that
        // the parser gets lines to read instead of a null pointer.
        const Address none, *address = all.Find(all.defaultNumber);
        AddressBlockParser((address ? address : &none)->GetLines()).Parse(&parts);
    }
    // Has to come before the choice of the part, as it works on the parsed parts as a whole.
    KeepToStreets(asked.name, parts);
    // The order must be that of Part, which is the index here and also into `widths` in
    // AddressPart. A new part has to be added in both places.
    const char* texts[] = {parts.streets[0], parts.streets[1], parts.city,
                           parts.state,      parts.zip,        parts.country};
    asked.bucket->AppendText(texts[part]);
}

NameComponent::Field NameComponent::AddressPart(short field, DictLabel label, Block block,
                                                Part part) {
    constexpr short widths[] = {20, 20, 31, 21, 13, 31};
    return Computed(field, label, widths[part],
                    [=](const Request& asked) { AppendPart(asked, block, part); });
}

// Takes over number, label and width from AddressPart, but replaces place and renderer. `part`
// must be one of the two streets, as it is the index into `kept.streets`.
NameComponent::Field NameComponent::StoredStreet(short field, DictLabel label, Part part) {
    Field row = AddressPart(field, label, billTo, part);
    row.entry.at = DICT_RECORD(addr).Entry(1 + part, addressLines).Computed();
    row.render = [=](const Request& asked) {
        AddressDetailType kept;
        // Reads the separately kept address of the stored name; a record in the request has no
        // influence.
        asked.name.GetFormalCityStateAddr(kept.city, kept.stateType, kept.zip, kept.streets[0],
                                          kept.streets[1]);
        asked.bucket->AppendText(kept.streets[part]);
    };
    return row;
}

// One computed field for each line of the default shipping address, with successive numbers and
// labels. The lines come from the stored name even if a record is given.
NameComponent::Fields NameComponent::ShipToLines(short field, int label) {
    Fields rows;
    for (int line = 0; line < addressLines; ++line) {
        // Copies `line`, as the function runs long after the loop has ended.
        const auto append = [=](const Request& asked) {
            asked.bucket->AppendText(asked.name.GetDefaultShipTo(line));
        };
        rows.push_back(Computed(static_cast<short>(field + line), label + line,
                                sizeof(AddressLine) - 1, append, storedUsage));
    }
    return rows;
}
