// What a person can use in a form as it is now, and the numbers and captions by which they name it.
// The fields are numbered from 1 on; the buttons and links follow them.
#pragma once

#include <string>
#include <vector>

#include "platform/formsmith/form.h"

struct Control {
    FormObjTag* object;
    std::string caption;
    std::size_t number = 0;    // 0 for none
    std::string address = {};  // of a link in the text of the object
    int row = -1;              // of the table in which the object is a column

    // "3 (Account Name)".
    std::string Describe() const;
};
using Controls = std::vector<Control>;

class FormReading {
  public:
    explicit FormReading(const FormWinTag& form);

    std::vector<FormObjTag*> shown;
    Controls fields;  // all but tables
    Controls buttons, tabs;
    Controls tables;  // numbered by themselves

    // The fields that are ticked or chosen, and those that take a text.
    Controls GetBoxes() const;
    Controls GetTextFields() const;
    // The latter, and the rows of a table that has just a name and a value in each.
    Controls GetNamedTexts() const;
};

bool IsBox(const FormObjTag& object);
// Whether a person chooses in the drop-down what the field is called, such as "Home Phone".
bool IsLabelOf(const FormObjTag& chooser, const FormObjTag& field);
// Its caption, or for a button without one what its tool tip or its picture says.
std::string CaptionOf(const FormObjTag& object);
// Those that are shown, numbered by themselves.
Controls ColumnsOf(const TeskTableTag& table);
std::vector<std::string> CaptionsOf(const Controls& controls, const char* ending = "");

// What a number, a caption or the beginning of one stands for. Several where it could be either,
// unless only one of them can be used.
Controls FindNamed(const Controls& controls, const std::string& name);
// The same for a line that begins with a caption, a number or the beginning of a caption. `rest` is
// what follows.
Controls FindAtBeginning(const Controls& controls, const std::string& line, std::string& rest);
