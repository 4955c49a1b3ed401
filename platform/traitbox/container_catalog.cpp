#include "platform/traitbox/container_catalog.h"

std::unique_ptr<CFAContainerCatalog>& GetCFAContainerCatalog(bool create) {
    // Never destroyed: a company file may be closed while the program ends.
    static auto& catalog = *new std::unique_ptr<CFAContainerCatalog>;
    if (create && !catalog) catalog = std::make_unique<CFAContainerCatalog>();
    return catalog;
}

CCompanyFileAttributeContainer* GetCompanyFileAttributeContainer(const std::string& owner) {
    CCompanyFileAttributeContainer& container = (*GetCFAContainerCatalog(true))[owner];
    const Util::Status status = container.Read();
    status.LogFailure();
    return status.Succeeded() ? &container : nullptr;
}
