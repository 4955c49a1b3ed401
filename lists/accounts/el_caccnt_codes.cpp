// What users are told when an account can't be saved, and the field of the edit form that it is
// about.
#include "lists/accounts/el_accnt_objects.h"
#include "lists/accounts/el_caccnt.h"
#include "platform/formsmith/messages.h"
#include "platform/toolbench/single_user.h"

namespace {

using namespace AccntForm;
constexpr short anyField = 0;

struct Message {
    std::uint32_t code;
    short list;  // of the main window module's texts
    short entry;
    short field = anyField;
    const char* help = nullptr;
};

constexpr Message messages[] = {
    {0x80040508, 2000, 1236},
    {0x80040520, 2000, 51},
    {0x80040700, 2000, 747},
    {0x80040703, 2000, 797, anyField, "HAP_ACCT_REVIEW_COPY_OPTIONS_2"},
    {0x80040704, 2000, 748, anyField, "HAP_ACCT_REVIEW_COPY_OPTIONS_2"},
    {0x80040705, 2000, 731},
    {0x8004070D, 2000, 749},
    {0x8004070F, 2001, 1803, anyField, "HAP_ACCT_REVIEW_COPY_OPTIONS_2"},
    {0x80040715, 2000, 1842, anyField, "HAP_AC_CLIENT_RESTRICT00"},
    {0x80040805, 2000, 72, nameField},
    {0x80040806, 2000, 81, nameField},
    {0x80040808, 2000, 89, parentField},
    {0x8004080C, 2000, 88, parentField},
    {0x80040810, 2000, 269, parentField},
    {0x80040825, 2000, 172, nameField},
    {0x80040826, 2000, 247, nameField},
    {0x80040838, 2001, 1801, anyField, "HAP_ACCT_REVIEW_COPY_MASTER_OPTIONS"},
    {0x80040844, 2003, 2002, nameField},
    {0x8004085B, 2003, 3011, inactiveBox},
    {0x8004085C, 2003, 3021},
    {0x8004085D, 2003, 3025, parentField},
    {0x8004085E, 2003, 3041},
    {0x80040980, 2000, 287, numberField},
    {0x80040981, 2000, 75, typeField},
    {0x80040982, 2000, 148, reimbField},
    {0x80040983, 2000, 159, reimbField},
    {0x80040984, 2000, 288, nameField},
    {0x80040985, 2000, 144, numberField},
    {0x8004098E, 2000, 142},
    {0x8004098F, 2000, 172},
    {0x80040990, 2000, 731},
    {0x80040991, 2000, 1185, anyField, "HAP_BROKEN_LINK"},
    {0x80040994, 2000, 684},
    {0x80040995, 2000, 686},
    {0x80040997, 2000, 792},
    {0x80040998, 2000, 1073},
    {0x80040999, 2000, 685},
    {0x8004099C, 2000, 1074},
    {0x8004099D, 2000, 711},
    {0x8004099E, 2000, 961},
    {0x8004099F, 2000, 142, typeField},
    {0x80040A00, 2000, 244, reimbField},
    {0x80040A01, 2000, 675},
    {0x80040A02, 2000, 676},
    {0x80040A03, 2000, 687},
    {0x80040A04, 2000, 688},
    {0x80040A07, 2000, 270, parentField},
    {0x80040A08, 2000, 1234},
    {0x80040A09, 2000, 1235},
    {0x80040A0F, 2000, 156, parentField},
    {0x80040A10, 2000, 73, nameField},
    {0x80040A13, 2003, 1231, reorderField},
    {0x80040A14, 2000, 1184, anyField, "TASK_BILLS_PREFS_AUTOAPPLY"},
    {0x80040A15, 2000, 755},
    {0x80040A16, 2000, 812},
    {0x80040A17, 2000, 750},
    {0x80040A18, 2000, 1328},
    {0x80040A19, 2000, 1329},
    {0x80040A1A, 2000, 443},
    {0x80040A1B, 2000, 859},
    {0x80040A1C, 2000, 838},
    {0x80040A1D, 2000, 610},
    {0x80040A1E, 2000, 1626},
    {0x80040A2B, 2003, 2001},
    {0x80040A2C, 2003, 2028},
    {0x80040A2F, 2003, 2895},
    {0x80040A30, 2000, 3042, typeField},
};

}  // namespace

bool CAccnt::GetErrorStringForResult(ResultCode code, char* text, Util::TString& helpAnchor,
                                     short& focusObject) {
    constexpr int texts = 2000, listIsFull = 84, bankRefuses = 803;
    if (CAbstractEdListElement::GetErrorStringForResult(code, text, helpAnchor, focusObject) ||
        GetErrorStringForListLimit(code, texts, listIsFull, text)) {
        return true;
    }
    switch (code) {
        case AccntResult::reimbNeedsSingleUser:
            MU_SUOnlyMessage(ASingleUserOnlyFeature::changeReimbursement).ShowMessage();
            return true;
        case AccntResult::typeNeedsSingleUser:
            MU_SUOnlyMessage(ASingleUserOnlyFeature::switchBalanceSheetType).ShowMessage();
            return true;
        case AccntResult::refusedByBank: {
            char format[256];
            GetIndStringC(GetOVWinInstance(), texts, bankRefuses, format);
            Util::TString message;
            message.FormatPositional(format, GetOnlineBankName());
            StoreText(*reinterpret_cast<char(*)[256]>(text), message.c_str());
            return true;
        }
        default:
            break;
    }
    for (const Message& message : messages) {
        if (message.code != static_cast<std::uint32_t>(code)) continue;
        GetIndStringC(GetOVWinInstance(), message.list, message.entry, text);
        if (message.field != anyField) focusObject = message.field;
        if (message.help) helpAnchor = message.help;
        return true;
    }
    return false;
}
