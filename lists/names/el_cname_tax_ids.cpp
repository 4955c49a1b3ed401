// Whether an employee's social security number can be one, and is nobody else's.
#include <regex>

#include "lists/names/el_cname.h"
#include "platform/toolbench/kill_switch.h"
#include "platform/toolbench/tax_numbers.h"

namespace {

constexpr char appliedFor[] = "000000000";
constexpr long notValid = 7010, usedByOther = 7013;

std::string DigitsOf(std::string text) {
    // Taking the character as unsigned matters, since isdigit is undefined for negative values.
    // "219-09-1234" becomes "219091234".
    std::erase_if(text, [](unsigned char c) { return !std::isdigit(c); });
    return text;
}

constexpr char switches[] = "CleanData";

bool IsReleased(const CName& employee) {
    return CPayrollEmployee::DownCast(employee).GetReleaseDate() != NullDate;
}

}  // namespace

ResultCode CName::RegexValidation(const char* number, long& errorCode) const {
    // Built once, as compiling a pattern is slow. The first part refuses groups that each repeat
    // one digit, such as 111-22-3333, the second three fixed numbers, and the third a first group
    // of 666, 000 or 900 to 999, a middle of 00 and an end of 0000. Separators may be left out.
    static const std::regex valid(
        R"(^(?!\b(\d)\1+([| -]?)(\d)\3+([| -]?)(\d)\5+\b))"
        R"((?!123([| -]?)45([| -]?)6789|219([| -]?)09([| -]?)9999|078([| -]?)05([| -]?)1120))"
        R"((?!666|000|9\d{2})\d{3}([| -]?)(?!00)\d{2}([| -]?)(?!0{4})\d{4}$)");
    // Nine zeros can never match the pattern, so they pass only through this test, and only with
    // the switch on.
    const bool isAppliedFor = DigitsOf(number) == appliedFor &&
                              KillSwitchHelper::getInstance()->IsFeatureKeyExistAndEnabled(
                                  switches, "EnabledAppliedForSSNcheck");
    if (isAppliedFor || std::regex_match(number, valid)) return Result::ok;
    errorCode = notValid;
    return Result::fail;
}

ResultCode CName::IsSsnUnique(const char* number, int recNum, long& errorCode,
                              Util::TString& conflictingName) const {
    const std::string digits = DigitsOf(number);
    // The employee being checked, hidden ones and released ones do not count. A match also fills
    // in the error and the name to show.
    const auto hasIt = [&](const CName& other) {
        if (other.GetRecNum() == recNum || other.GetIsHidden() ||
            DigitsOf(other.GetTaxID()) != digits || IsReleased(other)) {
            return false;
        }
        errorCode = usedByOther;
        conflictingName = other.GetName();
        return true;
    };
    try {
        // Several employees may have nine zeros at once, so these are not searched for.
        if (digits != appliedFor && AnyElement<CName>(OvEnumerations::NAME_EMPLOYEE + 1, hasIt)) {
            return Result::fail;
        }
    } catch (const std::exception& failure) {
        Util::Ops::Log(Util::Ops::error,
                       std::string("IsSsnUnique::Exception while verifying is ssn unique : ") +
                           failure.what());
    }
    return Result::ok;
}

ResultCode CName::IsTaxIDValidAndUnique(const char* number, long& errorCode,
                                        Util::TString& conflictingName) const {
    // No number is acceptable, and a null must not reach DigitsOf.
    if (!number || !*number) return Result::ok;
    // The array's size includes its closing zero, so 10 - 1 asks for nine digits.
    if (DigitsOf(number).size() != sizeof appliedFor - 1) {
        errorCode = TaxNumberResult::ssnDigits;
        return Result::fail;
    }
    const ResultCode result = RegexValidation(number, errorCode);
    if (Result::Failed(result) || GetIsHidden() || IsReleased(*this) ||
        !KillSwitchHelper::getInstance()->IsFeatureEnabled(switches, "EnableUniqueSSNcheck")) {
        return result;
    }
    return IsSsnUnique(number, GetRecNum(), errorCode, conflictingName);
}
