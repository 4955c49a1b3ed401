// The command that shows an address on a map, in the browser. The setting SearchURL of the group
// Maps names the service; it is told the address and nothing else.
#include "platform/basekit/codepage.h"
#include "platform/basekit/configuration.h"
#include "platform/commandhub/command.h"
#include "platform/hostframe/notifications.h"
#include "platform/toolbench/notify.h"
#include "platform/webpane/browser.h"

namespace {

std::string Encoded(const std::string& text) {
    constexpr char digits[] = "0123456789ABCDEF";
    std::string encoded;
    for (const unsigned char c : CodePage::ToUtf8(text)) {
        if (c < 0x80 && std::isalnum(c)) {
            encoded += static_cast<char>(c);
        } else {
            encoded += {'%', digits[c >> 4], digits[c & 15]};
        }
    }
    return encoded;
}

class MapBrowser final : public OVCommand {
  public:
    MapBrowser() : OVCommand("ovw:OVMapBrowser", "Map", "street1, street2, city, state, zip") {}
    ResultCode Execute(CArguments& arguments, OVCommandMap&) override {
        std::string address;
        for (const char* name : {"street1", "street2", "city", "state", "zip", "country"}) {
            if (std::string part; arguments.GetString(name, part) && !part.empty()) {
                address += (address.empty() ? "" : ", ") + part;
            }
        }
        std::string service = FileSystem::DCE::GetValue2("Maps", "SearchURL");
        if (service.empty()) service = "https://www.openstreetmap.org/search?query=";
        return OVWebBrowser().Navigate(service + Encoded(address));
    }
};

class AddMapCommand final : CNotify<CNotifyInitMod> {
    void OnNotify(const CNotifyInitMod*) override { OVCommands.Add(new MapBrowser); }
} addMapCommand;

}  // namespace
