// One item on paper: an assembly with its bill of materials, or a fixed asset. A person is told
// when that can't be printed.
#pragma once

#include <cstdint>

class CItem;
class FormWinTag;

// Passes over an item of another type.
void PrintAssembly(const CItem& item, FormWinTag* parent);
void PopFixedAssetPrint(FormWinTag* parent, int recNum);
