/*
 * Carries what a transaction line knows to a dialog, by way of a button and a command. Give stores
 * the record numbers in the button, the site and date as text; Execute on the field reads them
 * back, packs them as arguments and runs the command; Show unpacks the arguments and calls the
 * struct's show function. Give and Execute must agree on the order within the button's text, and
 * Execute and Show on the argument names.
 */
#include "lists/items/item_line_dialog.h"

#include "lists/items/el_citem.h"
#include "lists/sites/el_csite.h"
#include "lists/units/el_cunit.h"
#include "platform/commandhub/command.h"
#include "platform/filewarden/company_file.h"
#include "platform/formsmith/field_button.h"
#include "platform/toolbench/date_texts.h"

static constexpr char dateArgument[] = "Date";

static DateType32 DateOrToday(const char* text) {
    DateType32 date;
    // Today stands in both for text that can't be read and for text that reads as an unset date.
    return KeptTextToDate(text, date) && date.IsSet() ? date : GetSystemDate();
}

void ItemLineDialog::Show(const CArguments& arguments) const {
    if (!DBMgr::DBManager::GetActiveFileMgr()) {
        return Util::Ops::Log(Util::Ops::hardError,
                              "A company file must be open to use this command.");
    }
    CItem item(0, featurePlain);
    CUnit unit(0, featurePlain);
    CSite site(0, featurePlain);
    DateType32 date = GetSystemDate();
    arguments.GetEdListElem(itemArgument, item);
    arguments.GetEdListElem(unitArgument, unit);
    arguments.GetEdListElem(siteArgument, site);
    arguments.GetDate(dateArgument, date);
    show(item, unit, date, site);
}

void ItemLineDialog::Execute(int item, int unit, int site, DateType32 date) const {
    CArguments arguments;
    arguments.PutString(itemArgument, std::to_string(item));
    arguments.PutString(unitArgument, std::to_string(unit));
    arguments.PutString(siteArgument, std::to_string(site));
    arguments.PutDate(dateArgument, date);
    OVCommands.Execute(command + ('?' + arguments.GetText())).LogFailure();
}

void ItemLineDialog::Execute(FormObjTag* hFormObj) const {
    if (!Util::Ops::Verify(hFormObj, "hFormObj")) return;
    const FieldButton* button = FormObjGetFieldButton(hFormObj);
    if (!button) return;
    // A line without a date leaves the last part out.
    std::vector<Util::TString> parts;
    button->parameters.Split(",", parts);
    // Give's text splits into name, site and date. The resize makes parts[1] and parts[2] exist
    // however short the text is; an empty site becomes 0 through atoi.
    parts.resize(3);
    Execute(button->item, button->unit, std::atoi(parts[1].c_str()), DateOrToday(parts[2].c_str()));
}

void ItemLineDialog::Give(FieldButton& button, const CItem& item, const CUnit& unit,
                          DateType32 date, const CSite& site) const {
    button.item = item.GetRecNum();
    button.unit = unit.GetRecNum();
    button.parameters.Format("%s,%d,%s", buttonName, site.GetRecNum(),
                             DateToKeptText(date).c_str());
}
