// Pictures among the values of fields. A field hands out a text, the picture's context, from which
// a list or a report that can draw makes the picture.
#pragma once

#include <string>

class DictionaryBitmaps {
  public:
    virtual ~DictionaryBitmaps() = default;
    // The kind of the picture, a colon, and what it shows. Empty where there is nothing to draw.
    const std::string& GetBitmapContext() const { return m_context; }
    // In pixels.
    virtual int GetBitmapHeight(int scale) const = 0;

  protected:
    std::string m_context;
};

// Bars, with their text below them.
class DictionaryBarcodeBitmaps final : public DictionaryBitmaps {
  public:
    explicit DictionaryBarcodeBitmaps(const char* barcode = "") { SetBarcode(barcode); }

    void SetBarcode(const char* barcode) {
        m_context = *barcode ? std::string("barcode:") + barcode : "";
    }
    int GetBitmapHeight(int scale) const override {
        constexpr int bars = 30, text = 12;
        return m_context.empty() ? 0 : (bars + text) * scale;
    }
};
