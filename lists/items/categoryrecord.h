// Fills the table of master categories, which the application keeps beside the category list.
#pragma once

#include "platform/basekit/status.h"

class RowcellarCategoriesElement;

class CategoryRecord {
  public:
    // "Root", and "Uncategorized" below it. Stops at the first that fails.
    Util::Status InsertMasterCategories();

  private:
    Util::Status AddCategory(const RowcellarCategoriesElement& category);
};
