#include "platform/formsmith/outside_panel.h"

#include "platform/windows/libraries.h"

std::shared_ptr<void> FOShowWPFWithData(FormObjTag* host, const char* fileName, const char* entry,
                                        const char* data) {
    std::shared_ptr<void> module = host ? LoadLibraryA(fileName) : nullptr;
    return CallIfExported(module.get(), entry, host, data) ? module : nullptr;
}
