// The ways to a dialog about the item on a line of a transaction: a command of the application, and
// a button in the line's quantity field that runs it.
#pragma once

#include "platform/basekit/datetype32.h"
#include "platform/commandhub/arguments.h"

class CItem;
class CSite;
class CUnit;
class FormObjTag;
struct FieldButton;

struct ItemLineDialog {
    const char* command;
    // What the command calls its arguments; the fourth is "Date".
    const char *itemArgument, *unitArgument, *siteArgument;
    const char* buttonName;
    void (*show)(const CItem&, const CUnit&, const DateType32&, const CSite&);

    // The work of the command. What the arguments lack is empty, or today.
    void Show(const CArguments& arguments) const;
    // Runs the command: with record numbers, or with what the field's button was given.
    void Execute(int item, int unit, int site, DateType32 date) const;
    void Execute(FormObjTag* hFormObj) const;
    void Give(FieldButton& button, const CItem& item, const CUnit& unit, DateType32 date,
              const CSite& site) const;
};
