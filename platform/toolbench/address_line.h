// The line of an address that tells the place: "Salem, OR 97301", "Toronto, Ontario M5V 2T6" or
// "Leeds, LS1 4AP", also without the comma; and "8001 Basel" for companies in continental Europe
// and Mexico. Any other way to write it is for people alone.
#pragma once

#include <cstddef>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>

namespace AddressText {

// Cut where it doesn't fit.
template <std::size_t width>
void Put(char (&place)[width], std::string_view text) {
    std::memset(place, 0, width);
    text.copy(place, width - 1);
}

std::string_view WithoutBlanks(std::string_view text);

struct Place {
    std::string_view city, state, zip;

    bool operator==(const Place&) const = default;
};
// As people there write it. What has the form of a postcode is read again.
std::string JoinPlace(const Place& place);
std::string JoinPlace(const Place& place, bool isPostcodeFirst);
// The line may lack the ZIP code if its state is a known one, or else the state.
std::optional<Place> ReadPlace(std::string_view line);
bool IsPostcode(std::string_view text);
// As "1250 route de Nice" and "Sea View Tower, 1204" do outside North America.
bool LooksLikeStreet(const Place& place);
// Americans and Canadians write the state or province.
bool NeedsState(std::string_view zip);

}  // namespace AddressText
