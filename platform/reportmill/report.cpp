#include "platform/reportmill/report.h"

#include <algorithm>
#include <cstdio>
#include <set>
#include <vector>

#include "platform/entrymill/transactions.h"
#include "platform/formsmith/form.h"
#include "platform/formsmith/messages.h"
#include "platform/formsmith/screen.h"
#include "platform/frontdesk/main_window.h"
#include "platform/rollbook/notifications.h"

namespace {

constexpr int typeNames = 4300;
constexpr int reportTexts = 7200;
enum ReportText { heading = 1, nothingFound = 2 };

Util::Status Find(const ElementRef& element, std::vector<MasterType>& found) {
    std::set<int> numbers;
    Util::Status status = ChangeMasters(element, [&](MasterType& header) {
        numbers.insert(header.GetRecNum());
        return false;
    });
    if (status.Failed()) return status;
    status = ChangeTargs(element, [&](TargType& line) {
        numbers.insert(line.GetMasterRecNum());
        return false;
    });
    for (const int recNum : numbers) {
        MasterType header;
        if (header.Read(recNum) && !header.GetMemorized()) found.push_back(header);
    }
    std::ranges::stable_sort(found, std::greater(), &MasterType::GetDate);
    return status;
}

std::string Line(const MasterType& transaction) {
    const DateType32 date = transaction.GetDate();
    char day[32], type[64];
    std::snprintf(day, sizeof day, "%04u-%02u-%02u", date.year, date.month, date.day);
    GetIndStringC(GetOVWinInstance(), typeNames, transaction.GetViewType(), type, sizeof type);
    return std::string(day) + "  " + type + "  " + transaction.GetNumber() + "\n";
}

}  // namespace

void ShowTransactionsWith(const ElementRef& element, const char* name) {
    const auto shown = EdListInstantiateClass(
        EdListTypeToList(element.GetEdListType()), element.GetRecNum(), featurePlain);
    const Util::Status approved =
        ApproveDataEdListElement{ApproveDataEdListElement::showTransactions, shown.get()}
            .ApproveAll();
    if (approved.Failed()) {
        OVWarnMsgO(approved.GetMessage().c_str());
        return;
    }
    std::vector<MasterType> found;
    if (const Util::Status status = Find(element, found); status.Failed()) {
        OVWarnMsgO(status.GetMessage().c_str());
        return;
    }
    Util::TString title;
    title.FormatPositional(Util::TString(GetOVWinInstance(), reportTexts, heading), name);
    std::string text;
    for (const MasterType& transaction : found) text += Line(transaction);
    if (found.empty()) text = Util::TString(GetOVWinInstance(), reportTexts, nothingFound).c_str();
    ShowMessage({ScreenMessage::information, title.c_str(), text, {ButtonText(buttonOK)}, 0, {}});
}

void RptOrva(short, const CAbstractEdListElement*, EdListTag*, short,
             const CAbstractEdListElement* element) {
    ShowTransactionsWith(*element, element->GetName());
}
