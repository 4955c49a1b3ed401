// The labels that a company has given to the contact rows of its names, in place of the usual ones.
#pragma once

#include <map>
#include <string>

#include "platform/basekit/status.h"

struct ContactLabelRow {
    std::string name;
    bool isShownByDefault = false;
};

// By the number of the label.
Util::Status ReadContactLabels(std::map<int, ContactLabelRow>& labels);
