// Texts from the resources of the application's modules: string lists, whose entries count from 1,
// and pick lists, whose texts belong to the values of a field.
#pragma once

#include "platform/basekit/status.h"
#include "platform/windows/handles.h"

namespace Util {

class TString;

class ResourceManager {
  public:
    // Both leave `text` as it was when there is no such entry.
    Status LoadIndexedString(HINSTANCE module, int list, int entry, TString& text);
    Status LoadPickListText(HINSTANCE module, int list, int value, TString& text);
};

ResourceManager& GetResourceManager();

namespace LocalOps {
// Writes a failure to the log.
void ReportStatus(const Status& status);
}  // namespace LocalOps

}  // namespace Util
