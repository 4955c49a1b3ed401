/*
 * Lets a person type a file name in a modal form and checks it before the form may close. Both
 * public functions pack their arguments into a Choice and call Choose, which differs between
 * reading and writing only by the flag `writes`. FileDialog and Choose share that Choice: the
 * form's field edits its name, OnSave checks it, and Choose turns it into the caller's file.
 */
#include "platform/toolbench/file_dialogs.h"

#include <filesystem>
#include <fstream>

#include "platform/basekit/codepage.h"
#include "platform/basekit/written_files.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/dialog.h"
#include "platform/formsmith/messages.h"
#include "platform/frontdesk/main_window.h"

namespace {

constexpr short fileForm = 3120, description = 1, fileField = 2;
constexpr int fileTexts = 3120;
enum FileText { cantBeRead = 1, replaceTitle, reallyReplace, nameMissing, belongsToCompany };

struct Choice {
    const char* title;
    const char* filter;
    const char* extension;
    const char* help;
    bool writes;
    char name[1024] = {};
};

bool Accepts(const Choice& choice, const GlueFSSpecTag& file) {
    // Comes before the question about replacing, so that no one is asked to agree to something
    // that is refused anyway.
    if (choice.writes && DBMgr::DBManager::BelongsToCompany(file.GetPath())) {
        OVWarnMsgO(Text(fileTexts, belongsToCompany, file.m_name).c_str());
        return false;
    }
    if (choice.writes) {
        // A name that isn't taken yet is accepted without a question.
        return !IsFileOrLink(file.GetPath()) ||
               OVConfirmMsgO(Text(fileTexts, replaceTitle).c_str(),
                             Text(fileTexts, reallyReplace, file.m_name).c_str());
    }
    std::error_code failure;
    // The error code keeps a bad path from throwing. Opening the file as well finds those that
    // exist but can't be read.
    const bool canBeRead =
        std::filesystem::is_regular_file(file.GetPath(), failure) && std::ifstream(file.GetPath());
    if (!canBeRead) OVWarnMsgO(Text(fileTexts, cantBeRead, file.m_name).c_str());
    return canBeRead;
}

GlueFSSpecTag GetFile(const Choice& choice) {
    GlueFSSpecTag file{choice.name};
    // To write with the extension "txt", "report" becomes "report.txt" while "report.old" stays.
    // Used for the check and for the result, so both mean the same file.
    if (choice.writes && !std::filesystem::path(file.m_name).has_extension()) {
        file.m_name += std::string(".") + choice.extension;
    }
    return file;
}

class FileDialog final : public Dialog {
  public:
    explicit FileDialog(const Choice& choice) : m_choice(choice) {}

  private:
    void OnReady() override {
        FormWinSetTitle(m_form, m_choice.title);
        m_form->help = m_choice.help;
        FormWinSetObjTitle(m_form, description, m_choice.filter);
    }
    bool OnSave() override {
        if (*m_choice.name) return Accepts(m_choice, GetFile(m_choice));
        OVWarnMsgO(Text(fileTexts, nameMissing).c_str());
        return false;
    }

    // A reference, since OnSave has to see the name typed after the dialog was made.
    const Choice& m_choice;
};

bool Choose(Choice choice, FormWinTag* parent, GlueFSSpecTag* file) {
    // Copies at most 1023 characters; copy adds no terminator, but the array starts out as zeros.
    file->m_name.copy(choice.name, sizeof choice.name - 1);
    const short button = FileDialog(choice).RunModal(GetOVWinInstance(), fileForm, parent,
                                                     {{fileField, &choice.name}});
    // The caller's file stays as it was unless the person pressed OK.
    if (button != buttonOK) return false;
    *file = GetFile(choice);
    return true;
}

}  // namespace

std::string GlueFSSpecTag::GetPath() const { return CodePage::ToUtf8(m_name); }

bool DoFileOpenDlg(HINSTANCE, FormWinTag* parent, const char* title, const char* filter,
                   const char* extension, GlueFSSpecTag* file, short, const char* help, void*) {
    return Choose({title, filter, extension, help, false}, parent, file);
}

bool DoFileSaveDlg(HINSTANCE, FormWinTag* parent, const char* title, const char* filter,
                   const char* extension, GlueFSSpecTag* file, short, const char* help, void*) {
    return Choose({title, filter, extension, help, true}, parent, file);
}
