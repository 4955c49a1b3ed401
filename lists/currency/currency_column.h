// The column that windows of lists have while the company uses several currencies.
#pragma once

class EdListWindow;

// For a window that opens. `wasAdded` is the message that remembers that its list has had the
// column.
void ShowCurrencyColumn(EdListWindow* window, short field, int wasAdded);
