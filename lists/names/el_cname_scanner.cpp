// Fills the form of a name from a business card, through the library of the scanner's maker.
#include "lists/names/el_cname.h"
#include "lists/names/name_form_objects.h"
#include "platform/rollbook/list_locks.h"
#include "platform/windows/libraries.h"

using namespace NameForm;

namespace {

// Fills the form of a new name from a scanned card, calling a library that is loaded at run time
// and whose functions are looked up by name. LoadCardReader must come first; ScanCard then checks
// the version, starts the scanner, lets Read do the work and ends the session. Read passes the
// card through scanning, conversion and recognition before it stores texts through the setters of
// the name. The warnings count up from 2300, so one inserted in the middle renumbers those after
// it.
enum Warning : int {
    noAnswer = 2300,
    notStarted,
    noCard,
    notScanned,
    notConverted,
    notRecognized,
    nothingFound,
    tooOld,
    tooNew,
    old,
};
// A function that is missing answers 0, which is neither of these.
constexpr int done = 1, isEmpty = 3;

// Returns false so that a caller can warn and give up in one statement.
bool Warn(Warning warning) {
    OVWarnMsgO3(warning);
    return false;
}

// A function that the library lacks fails.
template <class... Arguments>
int Call(void* library, const std::string& name, Arguments... arguments) {
    void* function = GetProcAddress(library, ("CARDREADER_" + name).c_str());
    // The signature is made from the arguments at the call, and the compiler can't compare it with
    // the library. Their types must be exactly what the function expects.
    return function ? reinterpret_cast<int (*)(Arguments...)>(function)(arguments...) : 0;
}

// The lambda captures nothing, so it converts to the plain function pointer in the table.
#define SETS(call) [](CName& name, const char* text) { return name.call; }
constexpr struct {
    const char* name;
    std::size_t longest;
    short object;
    bool tellsForm;
    ResultCode (*set)(CName& name, const char* text);
} fields[] = {
    {"First Name", 25, firstNameField, false, SETS(SetFirst(text))},
    {"Middle Name", 5, middleNameField, false, SETS(SetMi(text))},
    {"Last Name", 25, lastNameField, true, SETS(SetLast(text))},
    {"Name suffix", 15, salutationField, false, SETS(SetSalutation(text))},
    {"Company", 41, companyField, true, SETS(SetCompanyName(text))},
    {"Address", 41, billToField, true, SETS(SetAddr(1, text))},
    {"Phone", 21, phoneField, false, SETS(SetTel1(text))},
    {"Fax", 21, faxField, false, SETS(SetFaxNum(text))},
    {"E-mail", 1023, emailField, false, SETS(SetEmail(text))},
};

bool Read(void* library, void* scanner, CName& name, FormWinTag* form) {
    if (Call(library, "ScanCheckForCard", scanner) == isEmpty) return Warn(noCard);
    if (Call(library, "ScanAcquire", scanner, 0) != done) return Warn(notScanned);
    if (Call(library, "ImageConvert", scanner, 0, 0) != done) return Warn(notConverted);
    if (Call(library, "Recognize", scanner, 0, 0) != done) return Warn(notRecognized);
    // The lock is taken only once the card was recognized, so a failed scan doesn't leave the name
    // locked.
    if (!name.IsWriteLocked() &&
        !EdListElementAcquireLock(&name, lockWrite, form, name.GetAbstractType(), nullptr)) {
        return false;
    }
    bool isFilled = false;
    for (const auto& field : fields) {
        char text[256] = "";
        // Set anew for each field, as the library gets its address and may change it.
        int length = sizeof text - 1;
        if (Call(library, "GetText", scanner, field.name, +text, &length) != done) continue;
        // Cuts to the shorter of field and buffer: a company name at 41 characters, an e-mail
        // address at 255 although its field takes 1023.
        text[std::min(field.longest, sizeof text - 1)] = 0;
        isFilled |= !Result::Failed(field.set(name, text));
        // Refreshed even when the setter refused the text, so the form shows what the name holds.
        FormWinRefreshObj(form, field.object);
        if (field.tellsForm) name.FieldDataChanged(form, field.object);
    }
    return isFilled || Warn(nothingFound);
}

}  // namespace

void CName::LoadCardReader(FormWinTag* form) {
    auto& library = m_cardReader.Get();
    // In other cases the handle is emptied, which also hides the button.
    library = IsNew() && IsMultiCurrencySupported() ? LoadLibraryA("CARDREADER32.DLL") : nullptr;
    Show(form, library != nullptr, scanButton);
}

bool CName::ScanCard(FormWinTag* form) {
    constexpr int knownMajor = 1, goodMinor = 8;
    void* library = m_cardReader.Get().get();
    int major = 0, minor = 0;
    if (Call(library, "GetVersion", &major, &minor) != done) return Warn(noAnswer);
    // Only major version 1 is accepted, while 1.7 merely brings a warning and goes on.
    if (major != knownMajor) return Warn(major < knownMajor ? tooOld : tooNew);
    if (minor < goodMinor) Warn(old);
    void* scanner = nullptr;
    if (Call(library, "Init", &scanner) != done) return Warn(notStarted);
    const bool isFilled = ::Read(library, scanner, *this, form);
    // Runs whether or not the card could be read, so a started scanner is ended.
    Call(library, "Term", scanner);
    return isFilled;
}
