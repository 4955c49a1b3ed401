#include "lists/items/categoryrecord.h"

#include "lists/items/category_trace.h"
#include "platform/filewarden/company_file.h"
#include "platform/rowcellar/category_rows.h"

Util::Status CategoryRecord::InsertMasterCategories() {
    const CategoryTrace trace("CategoryRecord::InsertMasterCategories");
    constexpr struct {
        std::int32_t id;
        const char* name;
        std::int32_t parent;
        std::int16_t level;
    } masters[] = {{1, "Root", 0, 0}, {2, "Uncategorized", 1, 1}};
    for (const auto& master : masters) {
        RowcellarCategoriesElement category;
        category.SetCategoryId(master.id);
        category.SetCategoryName(master.name);
        category.SetParentId(master.parent);
        category.SetSublevel(master.level);
        if (const Util::Status status = AddCategory(category); status.Failed()) return status;
    }
    return {};
}

Util::Status CategoryRecord::AddCategory(const RowcellarCategoriesElement& category) {
    const CategoryTrace trace("CategoryRecord::AddCategory");
    RowcellarCategoriesEditListElement row;
    row.SetCategoryId(category.GetCategoryId());
    row.SetCategoryName(category.GetCategoryName());
    row.SetParentId(category.GetParentId());
    row.SetSublevel(category.GetSublevel());
    row.SetCategoryDesc(nullptr);

    DBMgr::DMTransactionHelper transaction;
    Util::Status retStatus = transaction.GetStatus();
    if (retStatus.Succeeded()) retStatus = row.Add();
    if (retStatus.Succeeded()) retStatus = transaction.Commit();
    if (!Util::Ops::Verify(retStatus.Succeeded(), "retStatus.Succeeded()")) {
        Util::Ops::MessageFunctor(Util::Ops::error, Util::Ops::featureEvent,
                                  "INV_ENHANCEMENTS:: Add Category Failed");
    }
    return retStatus;
}
