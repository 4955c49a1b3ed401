// The barcode of an item. The record has its text, and the engine's store says which element a text
// stands for; a save keeps the two in step.
#include "frame/refused_setters.h"
#include "lists/items/el_citem.h"
#include "platform/formsmith/barcode_reader.h"
#include "platform/formsmith/form_messages.h"
#include "platform/rollbook/barcodes.h"
#include "platform/rollbook/list_locks.h"
#include "platform/rollbook/refusals.h"
#include "platform/rollbook/undo.h"
#include "platform/toolbench/beep.h"

using namespace OvEnumerations;

namespace {

// Checks, stores, finds and saves the barcode of an item, with the blanks around the text cut off
// first. ValidateBarcode judges a text, and the setters and the form field go through it before
// they write to the record. When another element has the barcode, a yes from the user or the
// caller is kept in m_edit.acceptedBarcode. At a save, WriteBarcode compares the record with its
// stored version and brings the engine's store in line; where another item still has the barcode,
// that same yes decides whether it may be taken.
std::string Trimmed(const char* given) {
    Util::TString text(given ? given : "");
    text.Trim();
    return text.c_str();
}

// Of the element that has had it so far. Another user may have given it the barcode after that was
// entered here, so that nobody has agreed.
Util::Status TakeBarcodeFrom(const BarcodeType& holder, bool isAgreed) {
    const Util::Status deleted = BarcodeAdapter::Delete(holder);
    // An element of another list loses its entry in the store and nothing more. What follows is
    // for items, whose records hold the text too.
    if (deleted.Failed() || holder.list != EL_ITEM) return deleted;
    CItem item(holder.recNum, featurePlain);
    if (item.IsNew() || item.IsGone()) return deleted;
    if (!isAgreed) {
        return {Result::fail, "The barcode belongs to \"" + BarcodeAdapter::GetDescription(holder) +
                                  "\" by now. Remove it there first, or enter another one."};
    }
    // The lock object stays until the function returns, so it covers both the change and the
    // write.
    const ElementWriteLock lock(item);
    if (!lock) return ExplainRefusedLock();
    // The write is tried only if the emptied field was accepted. Either failure is reported from
    // the holder, not from the item being saved.
    return AllTaken({item.SetBarcodeAfterValidation("")}) && item.WriteToDisk()
               ? Util::Status()
               : item.GetLastFailure(Refusal::restNotSaved);
}

}  // namespace

// On barcodeInUse this also notes the holder's description, which the message for that result
// needs. An empty text is accepted and means no barcode.
ResultCode CItem::ValidateBarcode(BarcodeGiven barcode) {
    const std::string text = Trimmed(barcode.c_str());
    if (text.empty()) return Result::ok;
    if (!BarcodeReader::StringCouldBeABarcode(text)) return ItemResult::barcodeInvalid;
    BarcodeType holder;
    // A text in the form of this company's generated barcodes passes only if it parses to this
    // very item. The holder is just scratch space here; the lookup below uses it again.
    if (BarcodeAdapter::IsAGeneratedBarcodeForThisCompany(text) &&
        !(BarcodeAdapter::ParseGeneratedBarcode(text, holder) && holder.Is(*this))) {
        return ItemResult::barcodeLooksGenerated;
    }
    // An earlier yes spares the lookup. It is looked at after the checks of form, so it can't let
    // through an invalid or generated-looking text.
    if (text == m_edit.acceptedBarcode) return Result::ok;
    if (!Succeeded(BarcodeAdapter::Lookup(text, holder))) return Result::fail;
    // Record number 0 means that nobody has the barcode.
    if (holder.recNum == 0 || holder.Is(*this)) return Result::ok;
    m_edit.barcodeHolder = BarcodeAdapter::GetDescription(holder);
    return ItemResult::barcodeInUse;
}

ResultCode CItem::ValidateBarcodeForUI(BarcodeGiven barcode) {
    constexpr int inUseTitle = 6;
    const ResultCode result = ValidateBarcode(barcode);
    if (result != ItemResult::barcodeInUse) return result;
    char question[resultTextSize] = "";
    Util::TString help;
    short focus = 0;
    // The refusal's own message serves as the question. Building it uses up the noted holder, so
    // it works once per validation.
    GetErrorStringForResult(result, question, help, focus);
    if (!OVConfirmMsgO(
            Util::TString(GetOVListsInstance(), ItemForm::numberTexts, inUseTitle).c_str(),
            question)) {
        LastFailure().clear();
        return Result::fail;
    }
    // Kept without blanks, as ValidateBarcode compares it: a yes to " 4711 " also covers "4711".
    m_edit.acceptedBarcode = Trimmed(barcode.c_str());
    return Result::ok;
}

// What is stored is what was validated, and what a scanner gives: the text without its blanks.
ResultCode CItem::SetBarcode(BarcodeGiven barcode, CBFunctor0) {
    if (!MayChange()) return ListResult::noWriteLock;
    const ResultCode verdict = ValidateBarcode(barcode);
    if (Result::Failed(verdict)) return verdict;
    return SetBarcodeAfterValidation(Trimmed(barcode.c_str()).c_str());
}

ResultCode CItem::SetBarcodeForSDK(BarcodeGiven barcode, bool takesIt, CBFunctor0) {
    if (!MayChange()) return ListResult::noWriteLock;
    // This must come before SetBarcode, which validates. Without takesIt an earlier yes is wiped,
    // so a barcode in use is refused.
    m_edit.acceptedBarcode = takesIt ? Trimmed(barcode.c_str()) : "";
    return SetBarcode(barcode);
}

// A barcode that belongs to an element of another list also gives ok, with recNum left at 0.
// Callers must therefore look at recNum and not just at the result.
ResultCode CItem::FindItemUsingBarCode(const char* barcode, int& recNum, CBFunctor0) {
    constexpr ResultCode onlyBlanks = 1;
    recNum = 0;
    if (!barcode || !*barcode) return Result::ok;
    const std::string text = Trimmed(barcode);
    if (text.empty()) return onlyBlanks;
    BarcodeType holder;
    if (!Succeeded(BarcodeAdapter::Lookup(text, holder))) return Result::fail;
    if (holder.list == EL_ITEM) recNum = holder.recNum;
    return Result::ok;
}

Util::Status CItem::WriteBarcode(bool isNew) {
    // It was made for another record number, by a save that failed. That of an undone deletion
    // stands on printed labels, and no other item will ever get it.
    if (isNew && !EdListIsRestored(*this) &&
        BarcodeAdapter::IsAGeneratedBarcodeForThisCompany(GetBarcode())) {
        FailSaveOnRefusal({SetBarcodeAfterValidation("")});
    }
    // This runs after the clearing above, so a discarded generated barcode is replaced in the same
    // save while the preference is on.
    if (!*GetBarcode() && BarcodeReader::GetBarcodesAreOnPreference()) {
        FailSaveOnRefusal(
            {SetBarcodeAfterValidation(BarcodeAdapter::GenerateBarcode(*this).c_str())});
    }
    const std::string barcode = GetBarcode();
    const CItem* before = isNew ? nullptr : GetStoredItem();
    // An item without a stored version counts as having had no barcode. An unchanged text leaves
    // the store alone.
    if (barcode == (before ? before->GetBarcode() : "")) return {};
    if (barcode.empty()) return BarcodeAdapter::Delete({EL_ITEM, GetRecNum()});
    BarcodeType holder;
    Util::Status status = BarcodeAdapter::Lookup(barcode, holder);
    if (status.Succeeded() && holder.recNum != 0 && !holder.Is(*this)) {
        status = TakeBarcodeFrom(holder, barcode == m_edit.acceptedBarcode);
    }
    // The new entry is saved only if the lookup, and the taking where it was needed, went well.
    return status.Succeeded() ? BarcodeAdapter::Save(*this, barcode) : status;
}

// Gives true once the text is in the item, or while another call is still running. A refusal gives
// back the caller's own value, otherwise.
unsigned char ItemValidateBarcodeField(FormWinTag* form, CItem* item, const char* text,
                                       unsigned char otherwise) {
    // A scanner goes on while a question is open.
    static bool isRunning = false;
    if (isRunning) return true;
    // The destructor clears the flag on each way out, the early returns included.
    struct Running {
        Running() { isRunning = true; }
        ~Running() { isRunning = false; }
    } running;

    if (!form || !FormMgrValidateCurObj(form) || !item || !text) return otherwise;
    if (const ResultCode result = item->ValidateBarcodeForUI(text); Result::Failed(result)) {
        item->OnValidateFieldFailed(ItemForm::barcodeField, form->Find(ItemForm::barcodeField),
                                    result, form);
        return otherwise;
    }
    // The lock is asked for after the validation, so a refused text takes none.
    if (!item->IsWriteLocked() &&
        !EdListElementAcquireLock(item, lockWrite, form, item->GetAbstractType(), nullptr)) {
        return otherwise;
    }
    item->SetBarcodeAfterValidation(Trimmed(text).c_str());
    FormWinRefreshObj(form, ItemForm::barcodeField);
    item->FieldDataChanged(form, ItemForm::barcodeField);
    OVBeep(beepAccepted);
    return true;
}
