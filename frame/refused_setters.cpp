#include "frame/refused_setters.h"

#include <algorithm>
#include <cstring>
#include <string>

#include "platform/filewarden/company_file.h"
#include "platform/rollbook/edit_form.h"
#include "platform/rollbook/element.h"
#include "platform/rollbook/refusals.h"

ResultCode FirstRefusal(std::initializer_list<ResultCode> results) {
    const auto refusal =
        std::ranges::find_if(results, [](ResultCode result) { return Result::Failed(result); });
    return refusal == results.end() ? Result::ok : *refusal;
}

bool AllTaken(std::initializer_list<ResultCode> results) {
    const ResultCode refusal = FirstRefusal(results);
    return !Result::Failed(refusal) || CAbstractEdListElement::Succeeded(Refuse(refusal));
}

void FailSaveOnRefusal(std::initializer_list<ResultCode> results) {
    const ResultCode refusal = FirstRefusal(results);
    IDBManager* file = DBMgr::DBManager::GetActiveFileMgr();
    if (Result::Failed(refusal) && file) file->GetDatabase().Doom(Refuse(refusal));
}

bool TakenOrTold(CAbstractEdListElement& element, std::initializer_list<ResultCode> results,
                 FormWinTag* form) {
    const ResultCode refusal = FirstRefusal(results);
    if (Result::Failed(refusal)) EdListHandleReturn(refusal, &element, form);
    return !Result::Failed(refusal);
}

bool TakeTypedName(CAbstractEdListElement& element, const char* text, std::size_t longestName,
                   const CAbstractEdListElement* parent) {
    const CBFunctor0 nobody;
    std::string name(text, strnlen(text, longestName));
    name.erase(name.find_last_not_of(' ') + 1);
    if (!TakenOrTold(element, {element.SetName(name.c_str(), nobody)})) return false;
    if (!parent || parent->IsNotValid()) return true;
    return TakenOrTold(element,
                       {element.SetParent(*parent, nobody),
                        parent->GetIsHidden() ? element.SetIsHidden(true, nobody) : Result::ok});
}
