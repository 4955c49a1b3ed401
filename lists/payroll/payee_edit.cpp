/*
 * Keeps the agency and number entered for a payroll item apart from what it has otherwise. Note
 * records each changed field and sets its flag, and Get picks entered or unentered by that flag,
 * one field independently of the other.
 */
#include "lists/payroll/payee_edit.h"

#include <cstring>
#include <utility>

#include "frame/field_text.h"

void Payee::FillGaps(const Payee& other) {
    if (agency == 0) agency = other.agency;
    if (!*number) StoreText(number, other.number);
}

void PayeeEdit::Note(const Payee& shown, const Payee& now) {
    if (now.agency != shown.agency) {
        entered.agency = now.agency;
        // Entering the unentered value again ends the entry: with 5 unentered, going from 7 back
        // to 5 clears the flag.
        entersAgency = now.agency != unentered.agency;
    }
    if (std::strcmp(now.number, shown.number) != 0) {
        StoreText(entered.number, now.number);
        entersNumber = std::strcmp(now.number, unentered.number) != 0;
    }
}

void PayeeEdit::CompareWithBefore(const Payee& now) {
    unentered = before;
    Note(before, now);
    // Note skips a field that equals before, so an older entry is still flagged here; it stays
    // only if it differs from before.
    entersAgency &= entered.agency != before.agency;
    entersNumber &= std::strcmp(entered.number, before.number) != 0;
}

void PayeeEdit::ForgetEmptied() {
    if (entersAgency && entered.agency == 0) {
        entersAgency = false;
        before.agency = 0;
    }
    if (entersNumber && !*entered.number) {
        entersNumber = false;
        *before.number = 0;
    }
}

void PayeeEdit::TakeBack(const PayeeEdit& saved) {
    // The present state is set aside first, because entries made since then win over the saved
    // ones.
    const PayeeEdit since = std::exchange(*this, saved);
    if (since.entersAgency) entered.agency = since.entered.agency;
    if (since.entersNumber) StoreText(entered.number, since.entered.number);
    entersAgency |= since.entersAgency;
    entersNumber |= since.entersNumber;
}

Payee PayeeEdit::Get() const {
    Payee payee{(entersAgency ? entered : unentered).agency, {}};
    StoreText(payee.number, (entersNumber ? entered : unentered).number);
    return payee;
}
