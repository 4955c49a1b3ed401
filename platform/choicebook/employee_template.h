// The elements that the employee template names, for PrefsTag::FindNaming and Replace.
#pragma once

class ElementRef;
class PrefsTag;

namespace EmpTemplate {
inline constexpr char preference[] = "EmpTemplate";

bool Names(const PrefsTag& preferences, const ElementRef& element);
void Replace(PrefsTag& preferences, const ElementRef& element, const ElementRef& replacement);
}  // namespace EmpTemplate
