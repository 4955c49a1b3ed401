// The containers of the company file's own attributes that have been handed out, one for each
// owner. They last until the catalog is destroyed, when the list of definitions ends.
#pragma once

#include <map>
#include <memory>
#include <string>

#include "platform/traitbox/attribute_container.h"

using CFAContainerCatalog = std::map<std::string, CCompanyFileAttributeContainer>;

// Empty while there is none, unless it is to be created. Resetting it destroys the catalog.
std::unique_ptr<CFAContainerCatalog>& GetCFAContainerCatalog(bool create);

// The owner's container with what the company file holds now: changes that weren't saved are gone.
// Null, and logged, when the file can't be read.
CCompanyFileAttributeContainer* GetCompanyFileAttributeContainer(const std::string& owner);
