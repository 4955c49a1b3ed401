// Payment templates as payroll items need them: made for an item, and checked against the payment
// rules while the company file is verified. Those that no item uses are left as they are.
#include "frame/refused_setters.h"
#include "lists/payroll/el_cpaymenttemplate.h"
#include "lists/payroll/el_cpitm.h"
#include "lists/payroll/payment_template_builder.h"
#include "platform/rollbook/list_references.h"
#include "platform/windows/guid.h"

namespace {

constexpr int problems = 8400;
enum { unknownTemplate = 301, unknownFrequency = 311, unknownSubmitMethod = 312 };

// True for a sound identifier; any other is logged.
bool Check(ResultCode verdict, int recNum, int problem, const std::string& label, const char* id) {
    using namespace Util::Ops;
    if (!Result::Failed(verdict)) return true;
    Log(error, Text(problems, problem, std::to_string(recNum)));
    MessageFunctor(trace, featureEvent, label + id + "\n");
    return false;
}

// What the rules call the template that pays it. Building that would add a second one.
std::string GetRulesIDFor(const CCPayItem& item) {
    const auto builder =
        item.IsValid() ? PaymentTemplateAbstractBuilder::GetInstance(item) : nullptr;
    return builder ? builder->GetRulesPaymentTemplateID() : "";
}

}  // namespace

int CPaymentTemplate::CreatePaymentTemplate(const CCPayItem& item, unsigned char& isNew) {
    isNew = false;
    const auto builder = PaymentTemplateAbstractBuilder::GetInstance(item);
    if (!builder || Result::Failed(PaymentTemplateDirector().BuildPaymentTemplate(*builder))) {
        return 0;
    }
    isNew = builder->IsPaymentTemplateNew();
    return builder->GetPaymentTemplate().GetRecNum();
}

void CPaymentTemplate::InitRebuildRecord() {
    const CCPayItem item(GetFirstAssociatedPayItemRecNum(), featurePlain);
    const auto builder = PaymentTemplateAbstractBuilder::GetInstance(item);
    if (builder &&
        !Result::Failed(PaymentTemplateDirector().RebuildPaymentTemplate(*builder, *this))) {
        return FailSaveOnRefusal({SetIsHidden(false)});
    }
    // An item whose template is there under another number gets that one when its own list is
    // verified.
    FailSaveOnRefusal({SetPaymentTemplateType(templateUserDefined)});
}

ResultCode CPaymentTemplate::VerifyStart(unsigned char fix) {
    m_verifyMap.clear();
    CCPayItem item(featurePlain);
    EdListViewIter items(GetPayItemListPtr(), 0, withHidden, &item);
    for (bool more = items.First(); more; more = items.Next()) {
        const int recNum = item.GetPaymentTemplate().GetRecNum();
        // A tax that the tables know can tell more than others.
        if (recNum > 0 && !(m_verifyMap.contains(recNum) && item.IsUnknownTax())) {
            m_verifyMap[recNum] = item.GetRecNum();
        }
    }
    return SmallListElement::VerifyStart(fix);
}

void CPaymentTemplate::VerifyStop() {
    SmallListElement::VerifyStop();
    m_verifyMap.clear();
}

bool CPaymentTemplate::VerifyData(unsigned char* fixed, unsigned char fix, std::uint64_t size,
                                  UList<VerifyIfcType>* clients) {
    bool isSound = true;
    if (m_verifyMap.contains(GetRecNum())) {
        isSound &= VerifyRulesPaymentTemplateID(fixed, fix);
        isSound &= VerifyRulesFrequencyID(fixed, fix);
        isSound &= VerifyRulesSubmitMethodID(fixed, fix);
    }
    if (fix && ValidateNameUniqueness() == ListResult::nameExists) {
        *fixed |= !Result::Failed(SetName(StringFromGUID2(NewGuid()).c_str()));
    }
    return SmallListElement::VerifyData(fixed, fix, size, clients) && isSound;
}

ResultCode CPaymentTemplate::ValidateRules(const CCPayItem& user) {
    const char* id = GetRulesPaymentTemplateID();
    const bool isKnown = IsRulesDefined() ? *id : GetPaymentTemplateType() == templateUserDefined;
    const ResultCode result =
        isKnown ? ValidateRulesPaymentTemplateID(id) : PaymentTemplateResult::typeMissing;
    if (Result::Failed(result) || !IsRulesDefined() || user.IsUnknownTax()) return result;
    // An item may name a wrong template. But where none needs these rules, and no other template
    // has the right ones, these are wrong.
    const std::string rightID = GetRulesIDFor(user);
    const auto needsIt = [&](const CCPayItem& item) {
        return item.IsUnknownTax() ? !IsNamedLikeAnother() : GetRulesIDFor(item) == id;
    };
    const bool isRight =
        rightID.empty() || IsTaken(rightID.c_str()) || AnyNaming<CCPayItem>(*this, needsIt);
    return isRight ? result : PaymentTemplateResult::rulesTemplateUnknown;
}

void CPaymentTemplate::Mend(unsigned char* fixed, const std::function<void(Record&)>& mend) {
    *fixed |= !Result::Failed(Edit(mend));
}

bool CPaymentTemplate::VerifyRulesFrequencyID(unsigned char* fixed, unsigned char fix) {
    const char* id = GetRulesFrequencyID();
    const bool isSound = Check(ValidateRulesFrequencyID(id), GetRecNum(), unknownFrequency,
                               "Rules Frequency ID: ", id);
    if (!isSound && fix)
        Mend(fixed, [](Record& record) { StoreText(record.rulesFrequencyID, ""); });
    return isSound;
}

bool CPaymentTemplate::VerifyRulesSubmitMethodID(unsigned char* fixed, unsigned char fix) {
    const char* id = GetRulesSubmitMethodID();
    const bool isSound = Check(ValidateRulesSubmitMethodID(id), GetRecNum(), unknownSubmitMethod,
                               "Rules Submit Method ID: ", id);
    if (!isSound && fix) {
        Mend(fixed, [](Record& record) { StoreText(record.rulesSubmitMethodID, ""); });
    }
    return isSound;
}

bool CPaymentTemplate::VerifyRulesPaymentTemplateID(unsigned char* fixed, unsigned char fix) {
    const auto user = m_verifyMap.find(GetRecNum());
    if (user == m_verifyMap.end()) return true;
    const CCPayItem item(user->second, featurePlain);
    const bool isSound = Check(ValidateRules(item), GetRecNum(), unknownTemplate,
                               "Rules Payment Template ID: ", GetRulesPaymentTemplateID());
    if (!isSound && fix) *fixed |= MendRules(item);
    return isSound;
}

bool CPaymentTemplate::MendRules(const CCPayItem& user) {
    std::string rightID = GetRulesIDFor(user);
    // Where this item can't tell, another that it pays may.
    const auto tells = [&](const CCPayItem& other) {
        return !(rightID = GetRulesIDFor(other)).empty();
    };
    if (rightID.empty()) AnyNaming<CCPayItem>(*this, tells);
    // Of two templates with it neither could be saved. The item gets the other one when its own
    // list is verified.
    if (IsTaken(rightID.c_str())) rightID.clear();
    return !Result::Failed(Edit([&](Record& record) {
        StoreText(record.rulesTemplateID, rightID.c_str());
        if (!rightID.empty()) {
            StoreText(record.name, rightID.c_str());
            record.type = templateRulesDefined;
        } else if (record.type != templateUserDefined) {
            record.type = templateUserDefined;
            StoreText(record.rulesFrequencyID, "");
            StoreText(record.rulesSubmitMethodID, "");
        }
    }));
}
