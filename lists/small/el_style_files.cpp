// Template files: a template on its way from one company file to another.
#include <cstring>
#include <fstream>

#include "lists/small/el_style.h"
#include "platform/formsmith/messages.h"
#include "platform/hostframe/company.h"
#include "platform/hostframe/rights.h"
#include "platform/layoutsmith/customization.h"

using namespace OvEnumerations;

namespace {

// Writes a template to a file and reads one back as the start of a new template. Import checks the
// header, builds a layout of the kind named there, reads the content and passes the layout to the
// design window. Export loads the template's layout and writes it to the place that the person
// chose. Both commands ask for the same launch right before they show a file dialog.
constexpr int moveTemplates = 1000;  // a feature of the application
constexpr int cannotWrite = 772, cannotRead = 773;

enum FileText { saveTitle = 1, description = 2, openTitle = 3 };
std::string GetText(FileText entry) { return Text(Strings::templates, entry).c_str(); }

// The file dialog expects pairs of description and pattern, each ended by a null, and one more
// null after the last pair. `c_str` supplies that last one.
std::string GetFilter() { return GetText(description) + '\0' + "*.DES" + '\0'; }

// Whether it is a template file, and of which kind and version.
bool ReadStyleVersion(const std::string& path, StyleFileHeader& header) {
    constexpr std::size_t shortestFile = 20;
    char start[shortestFile];
    std::ifstream file(path, std::ios::binary);
    // A file shorter than 20 bytes fails here. The header is copied out of these bytes, so it must
    // not grow beyond them.
    if (!file.read(start, sizeof start)) return false;
    std::memcpy(&header, start, sizeof header);
    // The kind becomes an enumeration value later and selects the class of the layout, so both
    // ends of its range are checked here.
    return header.magic == StyleFileHeader::templateFile && header.form >= CF_INVOICE &&
           Util::Ops::Verify(header.form < CF_NUMFORMTYPES, "*pView < CF_NUMFORMTYPES");
}

}  // namespace

void ImportStyle() {
    if (ApproveLaunchFeature{moveTemplates}.ApproveAll().Failed()) return;
    GlueFSSpecTag file;
    if (DoFileOpenDlg(GetOVWinInstance(), nullptr, GetText(openTitle).c_str(), GetFilter().c_str(),
                      "DES", &file, 1, "HAP_IMPORT_CUSTOM_TEMPLATE_OPEN", nullptr)) {
        ELImportStyleFile(&file);
    }
}

void ELImportStyleFile(GlueFSSpecTag* file) {
    StyleFileHeader header;
    const std::string path = file->GetPath();
    if (!ReadStyleVersion(path, header)) {
        OVWarnMsgO(cannotRead);
        return;
    }
    const CCustomStyle added(newRecNum, featurePlain);
    const auto form = static_cast<CustomFormType>(header.form);
    std::unique_ptr<CFormStyle> layout(StyleNew(form, added, featurePlain));
    if (!layout->ReadFile(path, header.version)) {
        OVWarnMsgO(cannotRead);
        return;
    }
    StyleName name;
    StoreText(name, layout->GetTemplateName().c_str());
    // The name may be in use in this company: a second "Invoice" becomes "Copy of: Invoice".
    MakeUnusedName(name);
    layout->SetTemplateName(name);
    layout->SetReadDuringSetupFlag(false);
    layout->FollowPreferences();
    // What another company has printed there isn't ours.
    if (StyleField* field = layout->GetFieldManager()->GetFieldByID(STYLE_TAX_REGISTRATION)) {
        field->Set(true, {});
    }
    // Until here the smart pointer deletes the layout on an early return; `release` now leaves it
    // to the design window.
    Customization("BasicCustomization", nullptr, added, form, nullptr, layout.release())
        .DoCustomization()
        .LogFailure();
}

void ExportStyle(CCustomStyle* style, short form) {
    if (ApproveLaunchFeature{moveTemplates}.ApproveAll().Failed()) return;
    char name[256];
    GlueFSSpecTag file;
    GetCompanyFileName(style->GetQualifiedName(name), file.m_name);
    // "Invoice.OVW" becomes "Invoice.DES". The search minds upper and lower case and drops
    // whatever follows the extension; a name without it stays as it is.
    if (const std::size_t end = file.m_name.find(".OVW"); end != std::string::npos) {
        file.m_name.replace(end, std::string::npos, ".DES");
    }
    if (!DoFileSaveDlg(GetOVWinInstance(), nullptr, GetText(saveTitle).c_str(), GetFilter().c_str(),
                       "DES", &file, 1, "HAP_IMPORT_CUSTOM_TEMPLATE_SAVE", nullptr)) {
        return;
    }
    const std::unique_ptr<CFormStyle> layout(
        StyleNew(static_cast<CustomFormType>(form), *style, featurePlain));
    if (!layout) return;
    // `||` keeps a damaged layout from being written, and both failures give the same warning.
    if (!ReadOwnLayout(*layout, *style) || !layout->WriteFile(file.GetPath()))
        OVWarnMsgO(cannotWrite);
}
