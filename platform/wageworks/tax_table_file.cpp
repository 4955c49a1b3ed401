// Reading the tax tables. One entry that isn't understood refuses all of them: a tax that is
// quietly missing would be a tax that isn't withheld.
#include <filesystem>
#include <fstream>
#include <optional>
#include <sstream>

#include "platform/basekit/codepage.h"
#include "platform/basekit/configuration.h"
#include "platform/basekit/resources.h"
#include "platform/basekit/result.h"
#include "platform/basekit/written_toml.h"
#include "platform/toolbench/currency_format.h"
#include "platform/toolbench/dates.h"
#include "platform/wagedepot/module.h"
#include "platform/wageworks/tax_table.h"

namespace {

// The words that the file may use for a value. Such a list only refers to its array, which lives
// as long as the constant declared with it; a copy passed to Word is therefore good, but one made
// inside a function must not be returned. The first entry is also what Word falls back on.
template <class Value>
using Words = std::initializer_list<std::pair<std::string_view, Value>>;

// Used for the category of a law and for the categories listed under the effects of a tracking.
const Words<TaxCategory> categories = {
    {"disability", taxStateDisability},
    {"unemployment", taxStateUnemployment},
    {"withholding", taxStateWithholding},
    {"other", taxOtherState},
    {"futa", taxFederalUnemployment},
    {"federal", taxFederalWithholding},
    {"medicare", taxMedicare},
    {"social_security", taxSocialSecurity},
    {"local", taxLocal},
    {"aeic", taxEarnedIncomeCredit},
};
// Who pays has no default: a law that leaves it out is refused by Word.
const Words<TaxLaw::PaidBy> payers = {{"company", TaxLaw::company}, {"employee", TaxLaw::employee}};
const Words<TaxLaw::RateKind> rateKinds = {{"", TaxLaw::calculated},
                                           {"flat", TaxLaw::flat},
                                           {"fixed", TaxLaw::fixed},
                                           {"by_quarter", TaxLaw::byQuarter}};
const Words<TaxLaw::Field> fields = {
    {"", TaxLaw::noField}, {"quantity", TaxLaw::quantityField}, {"hours", TaxLaw::hoursField}};
// Each word stands for one bit, and ReadLaw joins them: adjusts_yearly with company_rate gives
// 0x101.
const Words<TaxLaw::Flag> flags = {
    {"adjusts_yearly", TaxLaw::adjustsYearly},
    {"on_service", TaxLaw::onPayrollService},
    {"adjusts_quarterly", TaxLaw::adjustsQuarterly},
    {"company_rate", TaxLaw::companyRate},
    {"adjusts_each_quarter", TaxLaw::adjustsEachQuarter},
    {"quarterly_limit", TaxLaw::quarterlyLimit},
    {"quarterly_limit_with_refund", TaxLaw::quarterlyLimitWithRefund},
};
// These words are the keys of a tracking under which its categories are listed. `usuallyNot` has
// no word, as AffectsLaw assumes it for whatever isn't listed.
const Words<CTaxTrackInfo::Effect> effects = {{"never", CTaxTrackInfo::never},
                                              {"always", CTaxTrackInfo::always},
                                              {"usually", CTaxTrackInfo::usually}};

using Node = toml::node_view<const toml::node>;

// Empty until a reading has succeeded, and again after one that failed. Replacing it ends the life
// of all laws and trackings that were handed out as pointers.
std::optional<CTaxTable> tables;
// Whether a reading has been tried, not whether it succeeded: a faulty file is read and logged
// once, not at each call of GetTaxTable.
bool isRead = false;

// In the code page of the application. A node that is missing or is no string gives an empty text,
// so a caller that has to tell these apart must look at the node itself.
std::string TextOf(Node node) {
    std::string text;
    CodePage::FromUtf8(node.value_or(std::string_view()), text);
    return text;
}

template <class Visit>
void ForEach(Node array, Visit visit) {
    // Indexing past the end, or into a node that is missing, gives an empty view, which ends the
    // loop. A list that is left out is thus the same as an empty one.
    for (std::size_t index = 0; array[index]; ++index) visit(array[index]);
}

}  // namespace

// Builds the tables in a member of its own and moves them to `tables` only if nothing was refused,
// so half-read tables are never seen. A refusal doesn't stop the reading; it marks the result as
// failed for good. Tables and status gather over the whole run, so each reading needs a new
// reader.
class TaxTableReader {
  public:
    Util::Status Read(const toml::table* source) {
        const Node root(source);
        ForEach(root["laws"], [&](Node law) { ReadLaw(law); });
        ForEach(root["trackings"], [&](Node tracking) { ReadTracking(tracking); });
        // A null source has no entries either, and ends here.
        if (m_table.m_laws.empty()) Refuse("no laws");
        if (m_status.Succeeded()) tables = std::move(m_table);
        return m_status;
    }

  private:
    void Refuse(const std::string& what) {
        // Only the first refusal is kept, as later ones may merely follow from it.
        if (m_status.Succeeded()) m_status = {Result::fail, "The tax tables have " + what + "."};
    }

    template <class Value>
    Value Word(Words<Value> known, Node node) {
        const std::string word = TextOf(node);
        for (const auto& [text, value] : known) {
            if (text == word) return value;
        }
        Refuse("the unknown word \"" + word + "\"");
        // Reading goes on with some valid value; it does no harm, since the refusal keeps these
        // tables from being used.
        return known.begin()->second;
    }

    BalType Amount(Node node) {
        const std::string text = TextOf(node);
        const CurrencyFormat stored;
        BalType amount;
        // The percent sign decides: "6.2%" is read as a percentage and nothing else. Without it
        // the text is tried as money first, and as a quantity only if that fails.
        const bool isAmount = text.ends_with('%')
                                  ? stored.ReadText(text.c_str(), BalType::percentage, amount)
                                  : stored.ReadText(text.c_str(), 0, amount) ||
                                        stored.ReadText(text.c_str(), BalType::quantity, amount);
        // Amounts have to be in quotes. TextOf makes an empty text of a bare 6.2, as it does of a
        // missing amount, so the type of the node is tested too.
        if (!isAmount || (node && !node.is_string())) Refuse("a faulty amount \"" + text + "\"");
        return amount;
    }

    // Each pair is a day and the amount that holds from then on. The map sorts them, as GetAt
    // requires, so their order in the file is free; of two pairs with the same day the later one
    // stays.
    std::map<DateType32, BalType> ByDate(Node pairs) {
        std::map<DateType32, BalType> values;
        ForEach(pairs, [&](Node pair) {
            const toml::date from = pair[0].value_or(toml::date{});
            const DateType32 date{from.day, from.month, from.year};
            if (!LegalDate(date) || !pair[1]) Refuse("an amount without its date");
            values[date] = Amount(pair[1]);
        });
        return values;
    }

    void ReadLaw(Node node) {
        TaxLaw law;
        law.id = node["id"].value_or<short>(0);
        // Numbers are positive and unique, because FindLaw would only ever find the first of two.
        // 177 and 9 are taken: they mark local taxes that the tables don't know.
        if (law.id <= 0 || IsLocalTaxLocality(law.id) || m_table.FindLaw(law.id)) {
            Refuse("a law with the faulty number " + std::to_string(law.id));
        }
        law.name = TextOf(node["name"]);
        law.category = Word(categories, node["category"]);
        const std::string state = TextOf(node["state"]);
        // A law without a state is federal. A state that isn't recognised comes out as 0 and is
        // refused, so a misspelt one can't turn into a federal law.
        law.jurisdiction = state.empty()
                               ? federalJurisdiction
                               : JurisdictionOfState(GetStateTypeFromString(state.c_str()));
        if (law.jurisdiction == 0) Refuse("the unknown state " + state);
        law.paidBy = Word(payers, node["paid_by"]);
        law.tracking = W2TrackingTypeType{node["tracking"].value_or(0)};
        law.rateKind = Word(rateKinds, node["rate_kind"]);
        ForEach(node["flags"], [&](Node flag) { law.flags |= Word(flags, flag); });
        law.field = Word(fields, node["per"]);
        law.isActive = node["active"].value_or(true);
        law.isEditable = node["editable"].value_or(false);
        law.paymentTemplate = TextOf(node["template"]);
        law.rates = ByDate(node["rates"]);
        law.limits = ByDate(node["limits"]);
        law.lowestRate = Amount(node["lowest"]);
        law.highestRate = Amount(node["highest"]);
        // A refused law is added as well, which lets the check for repeated numbers go on.
        m_table.m_laws.push_back(std::move(law));
    }

    void ReadTracking(Node node) {
        CTaxTrackInfo info;
        info.tracking = W2TrackingTypeType{node["id"].value_or(0)};
        // Checked against the trackings read so far, so the second of two with the same number is
        // refused.
        if (info.tracking <= W2_NONE || m_table.FindTracking(info.tracking)) {
            Refuse("a tracking with the faulty number " + std::to_string(info.tracking));
        }
        info.name = TextOf(node["name"]);
        info.description = TextOf(node["description"]);
        info.isOnService = node["on_service"].value_or(true);
        ForEach(node["types"], [&](Node type) { info.itemTypes.push_back(type.value_or(-1)); });
        for (const auto& [word, effect] : effects) {
            ForEach(node[word], [&, is = effect](Node category) {
                // The lists are read in the order of `effects`, and a later one overwrites: a
                // category under both never and usually ends as usually.
                info.effects[Word(categories, category)] = is;
            });
        }
        m_table.m_trackings.push_back(std::move(info));
    }

    CTaxTable m_table;
    Util::Status m_status;
};

Util::Status CTaxTable::Read(std::string_view text) {
    // The old tables go first, so that a failure leaves none instead of outdated ones. Setting
    // `isRead` keeps GetTaxTable from reading the settings file over what was given here.
    tables.reset();
    isRead = true;
    try {
        const toml::table source = ParseWrittenToml(text);
        // The reader's nodes only look into `source`, which must exist until it returns; what it
        // keeps are copies.
        return TaxTableReader().Read(&source);
    } catch (const toml::parse_error& error) {
        return {Result::fail, "The tax tables can't be read: " + std::string(error.description())};
    }
}

CTaxTable* CTaxTable::GetTaxTable() {
    // The flag is set before the reading starts, so the work below is done at most once.
    if (!std::exchange(isRead, true)) {
        constexpr int sample = 1;
        const std::string path = FileSystem::GetSettingsFolder() + "/tax_tables.toml";
        std::error_code unknown;
        const bool isSample = !std::filesystem::exists(path, unknown);
        const Util::Status status =
            isSample ? TaxTableReader().Read(GetOVPInstance()->Find("sampletaxtables", sample))
                     : Read((std::ostringstream() << std::ifstream(path).rdbuf()).str());
        status.LogFailure();
        // Set only now because a reading puts new tables in place, whose mark is false. After a
        // failure there are none to mark.
        if (tables) tables->m_isSample = isSample;
    }
    return tables ? &*tables : nullptr;
}
