// The lines of an address follow its parts.
#include "platform/toolbench/address_block.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <sstream>

namespace {

// "1 Elm St|Reno, NV 89501" below the name, and "Reno|NV|89501".
AddressDetailType Make(const char* lines, const char* parts) {
    AddressDetailType address;
    std::istringstream linesGiven(lines), partsGiven(parts);
    std::string text;
    for (int line = 1; std::getline(linesGiven, text, '|'); ++line) {
        text.copy(address.block[line], sizeof(AddressLine) - 1);
    }
    if (std::getline(partsGiven, text, '|')) text.copy(address.city, sizeof address.city - 1);
    if (std::getline(partsGiven, text, '|')) text.copy(address.state, sizeof address.state - 1);
    if (std::getline(partsGiven, text, '|')) text.copy(address.zip, sizeof address.zip - 1);
    return address;
}

std::string LinesOf(const AddressDetailType& address) {
    std::string text;
    for (int line = 1; line < addressLines; ++line) {
        text += address.block[line] + std::string("|");
    }
    return text.substr(0, text.find_last_not_of('|') + 1);
}

TEST(AddressLinesTest, FollowTheParts) {
    const struct {
        const char *linesBefore, *before, *lines, *parts, *expected;
    } cases[] = {
        // A new one.
        {"", "", "1 Elm St", "Reno|NV|89501", "1 Elm St|Reno, NV 89501"},
        {"", "", "1 Elm St", "|NV|", "1 Elm St"},
        {"", "", "1 Elm St|Apt 2|Box 3|c/o Ann", "Reno|NV|89501", "1 Elm St|Apt 2|Box 3|c/o Ann"},
        // The street has the name of the city.
        {"", "", "Lincoln Towers|12 Main St", "Lincoln|NE|68501",
         "Lincoln Towers|12 Main St|Lincoln, NE 68501"},
        {"", "", "10 N Washington", "Washington|PA|15301", "10 N Washington|Washington, PA 15301"},
        {"", "", "1 Reno Ave", "Reno||", "1 Reno Ave|Reno"},
        {"", "", "5 Hartford Ct", "Hartford|CT|06101", "5 Hartford Ct|Hartford, CT 06101"},
        {"", "", "1 Elm, Co Rd 12345", "Austin|TX|78701", "1 Elm, Co Rd 12345|Austin, TX 78701"},
        {"", "", "500 Lincoln, Apt 4", "Lincoln|NE|68501", "500 Lincoln, Apt 4|Lincoln, NE 68501"},
        {"", "", "Lincoln|12 Main St", "Lincoln|NE|68501", "Lincoln|12 Main St|Lincoln, NE 68501"},
        {"", "", "c/o Ann Lee, MD|1 Elm St", "Reno|NV|89501",
         "c/o Ann Lee, MD|1 Elm St|Reno, NV 89501"},
        {"", "", "c/o Ann Lee|200 E 15th", "Austin|TX|78701",
         "c/o Ann Lee|200 E 15th|Austin, TX 78701"},
        // It doesn't fit in whole.
        {"", "", "1 Bay St", "Yellowknife|Northwest Territories|X1A 1A1",
         "1 Bay St|Yellowknife, Northwest Territorie X1A 1A1"},
        // The lines tell the place already, or another one that was entered with the parts.
        {"", "", "1 Elm St|Reno NV 89501", "Reno|NV|89501", "1 Elm St|Reno NV 89501"},
        {"", "", "1 Elm St, Reno, NV 89501", "Reno|NV|89501", "1 Elm St, Reno, NV 89501"},
        {"", "", "1 Elm St|Reno NV", "Reno|NV|89501", "1 Elm St|Reno NV"},
        {"", "", "1 Elm St|Reno, NV 89501-1234", "Reno|NV|89501", "1 Elm St|Reno, NV 89501-1234"},
        {"", "", "1 Elm St|Washington D.C. 20001", "Washington|DC|20001",
         "1 Elm St|Washington D.C. 20001"},
        {"", "", "2 Rue Pascal|Paris, France", "Paris||", "2 Rue Pascal|Paris, France"},
        {"", "", "Calle Sol 2|28001 Madrid", "Madrid||", "Calle Sol 2|28001 Madrid"},
        {"", "", "1 Elm St|Sparks, NV 89431", "Reno|NV|89501", "1 Elm St|Sparks, NV 89431"},
        // Another place.
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "1 Elm St|Reno, NV 89501", "Sparks|NV|89431",
         "1 Elm St|Sparks, NV 89431"},
        {"1 Elm St|Reno NV", "Reno|NV|89501", "1 Elm St|Reno NV", "Sparks|NV|89431",
         "1 Elm St|Sparks, NV 89431"},
        {"1 Elm St, Reno, NV 89501|USA", "Reno|NV|89501", "1 Elm St, Reno, NV 89501|USA",
         "Sparks|NV|89431", "1 Elm St|Sparks, NV 89431|USA"},
        {"12 Reno Ave, Reno, NV 89501", "Reno|NV|89501", "12 Reno Ave, Reno, NV 89501",
         "Sparks|NV|89431", "12 Reno Ave|Sparks, NV 89431"},
        {"Sparks|1 Elm St|Reno NV", "Reno|NV|89501", "Sparks|1 Elm St|Reno NV", "Sparks|NV|89431",
         "Sparks|1 Elm St|Sparks, NV 89431"},
        {"1 Elm St|Ft. Worth, TX 76101", "Fort Worth|TX|76101", "1 Elm St|Ft. Worth, TX 76101",
         "Waco|TX|76701", "1 Elm St|Waco, TX 76701"},
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "1 Elm St|Reno, NV 89501", "", "1 Elm St"},
        // The lines came first, and tell the city that now comes into its field.
        {"1 Elm St|Reno, NV 89501", "", "1 Elm St|Reno, NV 89501", "Reno||",
         "1 Elm St|Reno, NV 89501"},
        {"1 Elm St|Reno", "", "1 Elm St|Reno", "Reno||89501", "1 Elm St|Reno, 89501"},
        {"Mill House|NV 89501", "", "Mill House|NV 89501", "Reno|NV|89501",
         "Mill House|Reno, NV 89501"},
        {"NV 89501", "", "NV 89501", "Reno||", "Reno, NV 89501"},
        {"1 High St|LS1 4AP", "", "1 High St|LS1 4AP", "Leeds||LS1 4AP",
         "1 High St|Leeds, LS1 4AP"},
        // They say more than the parts, which may follow one after another.
        {"1 Elm St|Saint Louis, MO 63101", "", "1 Elm St|Saint Louis, MO 63101", "St. Louis||",
         "1 Elm St|Saint Louis, MO 63101"},
        {"1 Elm St|Reno, NV 89501", "", "1 Elm St|Reno, NV 89501", "Sparks|NV|",
         "1 Elm St|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501", "Sparks|NV|", "1 Elm St|Reno, NV 89501", "Sparks|NV|89431",
         "1 Elm St|Sparks, NV 89431"},
        {"1 Elm St|Apt B Reno, NV 89501", "", "1 Elm St|Apt B Reno, NV 89501", "Reno|NV|89501",
         "1 Elm St|Apt B Reno, NV 89501"},
        {"1 Elm St|Reno NV", "", "1 Elm St|Reno NV", "Reno||", "1 Elm St|Reno NV"},
        {"1 Elm St|Reno, Nevada, USA", "", "1 Elm St|Reno, Nevada, USA", "Reno||",
         "1 Elm St|Reno, Nevada, USA"},
        {"1 Elm St|Reno, NV 89501, USA", "", "1 Elm St|Reno, NV 89501, USA", "Reno|NV|89501",
         "1 Elm St|Reno, NV 89501, USA"},
        {"1 King St|Toronto, ON M5V 2T6, Canada", "", "1 King St|Toronto, ON M5V 2T6, Canada",
         "Toronto|ON|M5V 2T6", "1 King St|Toronto, ON M5V 2T6, Canada"},
        {"1 King St|Toronto, ON M5V 2T6, Canada", "Toronto||M5V 2T6",
         "1 King St|Toronto, ON M5V 2T6, Canada", "Toronto||M5V 2T9",
         "1 King St|Toronto, ON M5V 2T9, Canada"},
        {"1 Elm St|Reno, NV 89501, USA", "Reno|NV|89501", "1 Elm St|Reno, NV 89501, USA",
         "Reno|NV|89502", "1 Elm St|Reno, NV 89502, USA"},
        {"1 Elm St|Reno, NV 89501-1234, USA", "Reno|NV|89501", "1 Elm St|Reno, NV 89501-1234, USA",
         "Reno|NV|89502", "1 Elm St|Reno, NV 89502, USA"},
        {"1 King St|Toronto, ON M5V 2T6, CA", "Toronto|ON|M5V 2T6",
         "1 King St|Toronto, ON M5V 2T6, CA", "Toronto|ON|M5V 2T9",
         "1 King St|Toronto, ON M5V 2T9, CA"},
        {"1 King St|Toronto, M5V 2T6, Ontario", "Toronto|ON|M5V 2T6",
         "1 King St|Toronto, M5V 2T6, Ontario", "Toronto|ON|M5V 2T9",
         "1 King St|Toronto, ON M5V 2T9"},
        {"1 High St|Leeds LS1 4AP, West Yorkshire, UK", "Leeds|West Yorkshire|LS1 4AP",
         "1 High St|Leeds LS1 4AP, West Yorkshire, UK", "Leeds|West Yorkshire|LS1 4AB",
         "1 High St|Leeds, West Yorkshire LS1 4AB, UK"},
        {"1 Elm St|Reno, 89501, NV", "Reno|NV|89501", "1 Elm St|Reno, 89501, NV", "Reno|CA|89501",
         "1 Elm St|Reno, CA 89501"},
        {"c/o Ann|Dept 5|Fl 2|123 Elm St, Sacramento, CA 95814, USA", "Sacramento|CA|95814",
         "c/o Ann|Dept 5|Fl 2|123 Elm St, Sacramento, CA 95814, USA", "Sacramento|CA|95814-1234",
         "c/o Ann|Dept 5|Fl 2|123 Elm St, Sacramento, CA 95814-1234"},
        {"1 Elm St, Reno, Apt 5", "", "1 Elm St, Reno, Apt 5", "Reno|NV|89501",
         "1 Elm St, Reno, Apt 5|Reno, NV 89501"},
        {"2 High St|York, YO1 7HH|Leeds, LS1 4AP", "Leeds||LS1 4AP",
         "2 High St|York, YO1 7HH|Leeds, LS1 4AP", "York||YO1 7HH", "2 High St|York, YO1 7HH"},
        {"89501 Reno", "", "89501 Reno", "Reno||", "89501 Reno"},
        {"1 Elm St, Reno", "", "1 Elm St, Reno", "Reno||", "1 Elm St, Reno"},
        {"1 Elm St, Reno, NV 89501", "", "1 Elm St, Reno, NV 89501", "Sparks|NV|89431",
         "1 Elm St|Sparks, NV 89431"},
        {"1 Elm St|Reno, NV 89501, USA", "Reno|NV|89501", "1 Elm St|Reno, NV 89501, USA",
         "Sparks|NV|89431", "1 Elm St|Sparks, NV 89431"},
        {"1 King St|Toronto ON M5V 2T6", "Toronto|ON|M5V 2T6", "1 King St|Toronto ON M5V 2T6",
         "Ottawa|ON|K1A 0A6", "1 King St|Ottawa, ON K1A 0A6"},
        {"1 Elm St|Boston, MA 2101", "Boston|MA|02101", "1 Elm St|Boston, MA 2101",
         "Boston|MA|02102", "1 Elm St|Boston, MA 02102"},
        {"1 King St|Toronto Ontario M5V 2T6", "Toronto|ON|M5V 2T6",
         "1 King St|Toronto Ontario M5V 2T6", "Ottawa|ON|K1A 0A6", "1 King St|Ottawa, ON K1A 0A6"},
        {"1 High St|London SW1A 1AA, UK", "London||SW1A 1AA", "1 High St|London SW1A 1AA, UK",
         "Leeds||LS1 4AP", "1 High St|Leeds, LS1 4AP"},
        {"1 King St|Toronto, Ontario M5V 2T6", "", "1 King St|Toronto, Ontario M5V 2T6",
         "Ottawa|ON|K1A 0A6", "1 King St|Ottawa, ON K1A 0A6"},
        {"1 High St|Leeds LS1 4AP", "Leeds ||LS1 4AP ", "1 High St|Leeds LS1 4AP", "York||YO1 7HH",
         "1 High St|York, YO1 7HH"},
        {"1 Elm St|Reno NV", "Reno |NV |89501 ", "1 Elm St|Reno NV", "Sparks|NV|89431",
         "1 Elm St|Sparks, NV 89431"},
        {"PSC 1 Box 2|APO AE 09001", "", "PSC 1 Box 2|APO AE 09001", "Reno|NV|89501",
         "PSC 1 Box 2|Reno, NV 89501"},
        {"1 High St|York, North Yorkshire YO1 7HH", "York||YO1 7HH",
         "1 High St|York, North Yorkshire YO1 7HH", "Leeds||LS1 4AP", "1 High St|Leeds, LS1 4AP"},
        {"1 Elm St|West Sacramento CA 95605", "", "1 Elm St|West Sacramento CA 95605",
         "Sacramento|CA|95814", "1 Elm St|Sacramento, CA 95814"},
        // It takes several lines.
        {"1 High St|Leeds|LS1 4AP", "Leeds||LS1 4AP", "1 High St|Leeds|LS1 4AP", "York||YO1 7HH",
         "1 High St|York, YO1 7HH"},
        {"1 High St|Leeds|West Yorkshire|LS1 4AP", "Leeds||LS1 4AP",
         "1 High St|Leeds|West Yorkshire|LS1 4AP", "York||YO1 7HH", "1 High St|York, YO1 7HH"},
        // Nobody knows whether this is a place, a street or a note.
        {"1 Elm St|Locker ID 83415", "", "1 Elm St|Locker ID 83415", "Reno|NV|89501",
         "1 Elm St|Locker ID 83415|Reno, NV 89501"},
        {"1 Elm St|Night shift, ID 44123", "", "1 Elm St|Night shift, ID 44123", "Reno|NV|89501",
         "1 Elm St|Night shift, ID 44123|Reno, NV 89501"},
        {"1 Elm St|Reno, day shift", "", "1 Elm St|Reno, day shift", "Reno|NV|89501",
         "1 Elm St|Reno, day shift|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501|Reno, day shift", "", "1 Elm St|Reno, NV 89501|Reno, day shift",
         "Reno|NV|89509", "1 Elm St|Reno, NV 89509|Reno, day shift"},
        {"1 Elm St|Reno, NV 89501|Reno, day shift", "Reno|NV|89501",
         "1 Elm St|Reno, NV 89501|Reno, day shift", "Salem|OR|97301",
         "1 Elm St|Salem, OR 97301|Reno, day shift"},
        {"1 Elm St|Reno, NV 89501|License PA 19342", "", "1 Elm St|Reno, NV 89501|License PA 19342",
         "Salem|OR|97301", "1 Elm St|Salem, OR 97301|License PA 19342"},
        {"1 Elm St|Portland, ME 04101", "", "1 Elm St|Portland, ME 04101", "Portland|OR|",
         "1 Elm St|Portland, ME 04101"},
        {"Rose Cottage, Ilkley LS29 8AA", "", "Rose Cottage, Ilkley LS29 8AA", "Leeds||LS1 4AP",
         "Rose Cottage, Ilkley LS29 8AA|Leeds, LS1 4AP"},
        {"1 High St|St Albans|AL1 1AA", "", "1 High St|St Albans|AL1 1AA", "St. Albans||AL1 1AA",
         "1 High St|St Albans|St. Albans, AL1 1AA"},
        {"1 High St|Leeds|LS1 4AP", "", "1 High St|Leeds|LS1 4AP", "York||YO1 7HH",
         "1 High St|Leeds|York, YO1 7HH"},
        {"Mill House|NV 89501", "", "Mill House|NV 89501", "Reno|NV|89509",
         "Mill House|Reno, NV 89509"},
        {"1 Elm St|Reno, NV|89501", "", "1 Elm St|Reno, NV|89501", "Reno|NV|89509",
         "1 Elm St|Reno, NV 89509"},
        {"1 King St|Toronto, ON|M5V 2T6|Canada", "", "1 King St|Toronto, ON|M5V 2T6|Canada",
         "Ottawa|ON|K1A 0A6", "1 King St|Ottawa, ON K1A 0A6|Canada"},
        {"1 Elm St|Tax ID 812345678", "", "1 Elm St|Tax ID 812345678", "Reno|NV|89501",
         "1 Elm St|Tax ID 812345678|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501|Employee ID 83415", "",
         "1 Elm St|Reno, NV 89501|Employee ID 83415", "Salem|OR|97301",
         "1 Elm St|Salem, OR 97301|Employee ID 83415"},
        {"1 Elm St|||USA", "", "1 Elm St|||USA", "Reno|NV|89501", "1 Elm St|USA|Reno, NV 89501"},
        // It shares its line with the street, and no other is free.
        {"Flat 2|Rose House|1 High St|Headingley, Leeds LS6 3AA", "Leeds||LS6 3AA",
         "Flat 2|Rose House|1 High St|Headingley, Leeds LS6 3AA", "Leeds||LS6 3AB",
         "Flat 2|Rose House|1 High St|Headingley, Leeds, LS6 3AB"},
        {"Rose Cottage|12 Mill Lane|LS21 3AA", "Otley||LS21 3AA",
         "Rose Cottage|12 Mill Lane|LS21 3AA", "Otley||LS21 3AB",
         "Rose Cottage|12 Mill Lane|Otley, LS21 3AB"},
        {"1 King St|Toronto|Ontario M5V 2T6", "Toronto|ON|M5V 2T6",
         "1 King St|Toronto|Ontario M5V 2T6", "Ottawa|ON|K1A 0A6", "1 King St|Ottawa, ON K1A 0A6"},
        {"1 Elm St|New York|New York 10001", "New York|NY|10001",
         "1 Elm St|New York|New York 10001", "Reno|NV|89501", "1 Elm St|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501, USA|555-1234", "Reno|NV|89501",
         "1 Elm St|Reno, NV 89501, USA|555-1234", "Sparks|NV|89431",
         "1 Elm St|Sparks, NV 89431|555-1234"},
        {"1 High St|Bath|Somerset", "Bath|Somerset|BA1 1AA", "1 High St|Bath|Somerset",
         "Wells|Somerset|BA5 2AA", "1 High St|Wells, Somerset BA5 2AA"},
        {"1 Elm St|Reno, NV|89501|USA", "Reno|NV|", "1 Elm St|Reno, NV|89501|USA", "Sparks|NV|",
         "1 Elm St|Sparks, NV|USA"},
        {"1 High St|Leeds|LS1 4AP", "", "1 High St|Leeds|LS1 4AP", "Leeds||LS1 4AP",
         "1 High St|Leeds|LS1 4AP"},
        {"1 Elm St|New York|New York|10001", "New York|NY|10001",
         "1 Elm St|New York|New York|10001", "Reno|NV|89501", "1 Elm St|Reno, NV 89501"},
        {"1 High St|Durham|County Durham|DH1 3NJ", "Durham||DH1 3NJ",
         "1 High St|Durham|County Durham|DH1 3NJ", "York||YO1 7HH", "1 High St|York, YO1 7HH"},
        // In other words, and then left out of new lines.
        {"1 Elm St|St. Louis, MO 63101", "Saint Louis|MO|63101", "9 New Rd", "Saint Louis|MO|63101",
         "9 New Rd|Saint Louis, MO 63101"},
        // One part after another.
        {"", "", "", "Reno||", "Reno"},
        {"1 High St|Leeds|LS1 4AP", "||LS1 4AP", "1 High St|Leeds|LS1 4AP", "Leeds||LS1 4AP",
         "1 High St|Leeds|LS1 4AP"},
        {"1 High St|Guildford|Surrey GU1 3AA", "", "1 High St|Guildford|Surrey GU1 3AA", "|Surrey|",
         "1 High St|Guildford|Surrey GU1 3AA"},
        {"1 Elm St", "|NV|", "1 Elm St", "Reno|NV|", "1 Elm St|Reno, NV"},
        {"1 Elm St|NV 89501", "|NV|89501", "1 Elm St|NV 89501", "Reno|NV|89501",
         "1 Elm St|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501", "Reno|NV|", "1 Elm St|Reno, NV 89501", "|NV|",
         "1 Elm St|NV 89501"},
        {"1 Elm St|NV 89501", "|NV|", "1 Elm St|NV 89501", "Sparks|NV|",
         "1 Elm St|Sparks, NV 89501"},
        {"1 Elm St|Reno, NV 89502", "Reno||89502", "1 Elm St|Reno, NV 89502", "Salem|OR|97301",
         "1 Elm St|Salem, OR 97301"},
        {"1 Elm St|Reno", "Reno||", "1 Elm St|Reno", "Reno|NV|", "1 Elm St|Reno, NV"},
        {"1 Elm St|NV 89501", "", "1 Elm St|NV 89501", "Reno||", "1 Elm St|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501", "Reno||", "1 Elm St|Reno, NV 89501", "Reno||89502",
         "1 Elm St|Reno, NV 89502"},
        {"1 Elm St|Reno, NV 89501", "", "1 Elm St|Reno, NV 89501", "|NY|",
         "1 Elm St|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501", "|NY|", "1 Elm St|Reno, NV 89501", "|NY|10001",
         "1 Elm St|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501", "|NY|10001", "1 Elm St|Reno, NV 89501", "New York|NY|10001",
         "1 Elm St|New York, NY 10001"},
        {"Attn: Ann Lee, MD|LS1 4AP", "", "Attn: Ann Lee, MD|LS1 4AP", "Leeds||LS1 4A9",
         "Attn: Ann Lee, MD|Leeds, LS1 4A9"},
        // Another street, also where the place stood.
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "2 Oak St|Reno, NV 89501", "Reno|NV|89501",
         "2 Oak St|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "1 Elm St|Apt 4", "Reno|NV|89501",
         "1 Elm St|Apt 4|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "2 Oak St", "Reno|NV|89501",
         "2 Oak St|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "", "Reno|NV|89501", ""},
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "2 Oak St|Sparks, NV 89431", "Reno|NV|89501",
         "2 Oak St|Sparks, NV 89431"},
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "2 Oak St|c/o Ann Lee, MD", "Reno|NV|89501",
         "2 Oak St|c/o Ann Lee, MD|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "1 Elm St|Apt 4|Reno, NV 89501",
         "Sparks|NV|89431", "1 Elm St|Apt 4|Sparks, NV 89431"},
        // Written in other ways.
        {"", "", "1 Elm St|Portland, ME", "Portland|OR|97201", "1 Elm St|Portland, ME"},
        {"", "", "1 Rue Guy|Montreal (Quebec)", "Montreal|QC|H2X 1Y4",
         "1 Rue Guy|Montreal (Quebec)"},
        {"", "", "1 Elm St|Boston Mass. 02101", "Boston|MA|02101", "1 Elm St|Boston Mass. 02101"},
        {"", "", "1 Elm St Reno NV 89501", "Reno|NV|89501", "1 Elm St Reno NV 89501"},
        {"", "", "One Plaza W42nd", "Reno|NV|89501", "One Plaza W42nd|Reno, NV 89501"},
        {"c/o Ann Lee, MD", "", "c/o Ann Lee, MD", "Reno|NV|89501",
         "c/o Ann Lee, MD|Reno, NV 89501"},
        {"1 Calle Sol|Mexico, DF 06000", "Mexico|DF|06000", "1 Calle Sol|Mexico, DF 06000",
         "Reno|NV|89501", "1 Calle Sol|Reno, NV 89501"},
        {"1 King St|Toronto, Ontario M5V 2T6", "Toronto|ON|M5V 2T6", "2 King St",
         "Toronto|ON|M5V 2T6", "2 King St|Toronto, ON M5V 2T6"},
        {"1 Elm St|Reno, NV 89501-1234", "Reno|NV|895011234", "2 Oak St", "Reno|NV|895011234",
         "2 Oak St|Reno, NV 895011234"},
        {"1 High St|Leeds|LS1 4AP", "", "1 High St|Leeds|LS1 4AP", "", "1 High St|Leeds|LS1 4AP"},
        // What was composed before, without a city or cut.
        {"1 Elm St|89501", "||89501", "1 Elm St|89501", "Sparks||89501", "1 Elm St|Sparks, 89501"},
        {"1 Elm St|Llanfairpwllgwyngyllgogerychwy 89501-1234",
         "Llanfairpwllgwyngyllgogerychwyr||89501-1234",
         "1 Elm St|Llanfairpwllgwyngyllgogerychwy 89501-1234", "Reno|NV|89501",
         "1 Elm St|Reno, NV 89501"},
    };
    for (const auto& [linesBefore, before, lines, parts, expected] : cases) {
        AddressDetailType address = Make(lines, parts);
        PrintNewPlace(address, Make(linesBefore, before));
        EXPECT_EQ(LinesOf(address), expected) << lines << " in " << parts;
    }
}

// Whatever stands around the place, and however it is written.
TEST(AddressLinesTest, LoseNoStreetAndNoNote) {
    const std::string streets[] = {
        "Mill House",   "Bank of New York",  "New York City Water Board", "Reno Tower",
        "Elm Court",    "12 Washington Ave", "Smith & Jones, PA",         "c/o Reno Jones",
        "PO Box 12345", "Attn: Ann Lee, MD", "Bldg 5, Ste 12345",         "Leeds House",
    };
    const std::string notes[] = {"", "Tax ID 123456789", "Attn: Ann Lee, MD"};
    const struct {
        std::string lines, parts, otherZip;
    } places[] = {
        {"Reno, NV 89501", "Reno|NV|89501", "Reno|NV|89509"},
        {"Reno|NV 89501", "Reno|NV|89501", "Reno|NV|89509"},
        {"NV 89501", "Reno|NV|89501", "Reno|NV|89509"},
        {"New York NY 10001", "New York|NY|10001", "New York|NY|10009"},
        {"NY 10001", "New York|NY|10001", "New York|NY|10009"},
        {"Washington, DC|20001", "Washington|DC|20001", "Washington|DC|20009"},
        {"Toronto ON M5V 2T6", "Toronto|ON|M5V 2T6", "Toronto|ON|M5V 2T9"},
        {"LS1 4AP", "Leeds||LS1 4AP", "Leeds||LS1 4A9"},
        {"", "Leeds||LS1 4AP", "Leeds||LS1 4A9"},
    };
    const auto check = [](const std::string& street, const std::string& note, const auto& place,
                          const std::string& before, const std::string& parts) {
        std::string lines = "Suite 5|" + street;
        for (const std::string& line : {place.lines, note}) {
            if (!line.empty()) lines += "|" + line;
        }
        if (std::ranges::count(lines, '|') >= addressLines - 1) return;
        AddressDetailType address = Make(lines.c_str(), parts.c_str());
        PrintNewPlace(address, Make(lines.c_str(), before.c_str()));
        const std::string now = LinesOf(address);
        EXPECT_TRUE(now.starts_with("Suite 5|" + street) && now.find(note) != now.npos)
            << lines << " from " << before << " to " << parts << ": " << now;
    };
    for (const auto& place : places) {
        for (const std::string& note : notes) {
            for (const std::string& street : streets) {
                for (const std::string& before : {std::string(), place.parts}) {
                    check(street, note, place, before, place.otherZip);
                    check(street, note, place, before, "Salem|OR|97301");
                }
            }
        }
    }
}

TEST(AddressLinesTest, AreTheStreetsOfAFormWithoutThePlace) {
    const struct {
        const char *lines, *parts, *expected;
    } cases[] = {
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89501", "1 Elm St"},
        {"1 Elm St|Apt 2|Reno, NV 89501", "Reno|NV|89501", "1 Elm St|Apt 2"},
        {"1 Elm St|Apt 2|Box 3", "Reno|NV|89501", "1 Elm St|Apt 2"},
        {"1 Elm St|Reno", "Reno|NV|89501", "1 Elm St"},
        {"1 Elm St|NV 89501", "Reno|NV|89501", "1 Elm St"},
        {"1 Elm St|Washington D.C. 20001", "Washington|DC|20001", "1 Elm St"},
        {"1 Elm St, Reno, NV 89501|Apt 2", "Reno|NV|89501", "1 Elm St|Apt 2"},
        {"1 High St|Leeds|LS1 4AP", "Leeds||LS1 4AP", "1 High St"},
        {"Am Tor 1|Ulm D-89073", "Ulm||D-89073", "Am Tor 1"},
        // In other words, or with a wrong part.
        {"1 Elm St|Ft. Worth, TX 76101", "Fort Worth|TX|76101", "1 Elm St"},
        {"1 Elm St|Reno, NV 89501", "Reno|NV|89502", "1 Elm St"},
        // A street, or a house, that has the name of the city.
        {"5 Hartford Ct", "Hartford|CT|06101", "5 Hartford Ct"},
        {"Lincoln|1 Elm St|Lincoln, NE 68501", "Lincoln|NE|68501", "Lincoln|1 Elm St"},
        // Another place, and what no part has.
        {"1 Elm St|Sparks, NV 89431", "Reno|NV|89501", "1 Elm St|Sparks, NV 89431"},
        {"1 Elm St|Reno, NV 89501", "Reno||", "1 Elm St|Reno, NV 89501"},
        {"1 Elm St|Reno, NV 89501, USA", "Reno||", "1 Elm St|Reno, NV 89501, USA"},
        {"1 Elm St|Reno, NV 89501, USA", "Reno|NV|89501", "1 Elm St"},
        {"1 Elm St|NV 89501", "", "1 Elm St|NV 89501"},
        {"Smith & Jones, PA|100 Main St|Washington", "Washington|DC|20001",
         "Smith & Jones, PA|100 Main St"},
        {"2 Rue Pascal|Paris, France", "Paris||", "2 Rue Pascal|Paris, France"},
        {"1 High St|Leeds, W. Yorks LS1 4AP", "Leeds||LS1 4AP", "1 High St"},
        {"1 Elm St|New York, New York|NY 10001", "New York|NY|10001", "1 Elm St"},
    };
    for (const auto& [lines, parts, expected] : cases) {
        const AddressDetailType given = Make(lines, parts);
        AddressDetailType streets;
        GetFormalStreetAddr(given.block[1], given.block[2], given.block[3], given.city, given.state,
                            given.zip, streets.block[1], streets.block[2]);
        EXPECT_EQ(LinesOf(streets), expected) << lines << " in " << parts;
    }
}

// As a person edits it in the address dialog.
TEST(AddressLinesTest, AreKeptAroundAnEditedZipCode) {
    const struct {
        const char *lines, *expected;
    } cases[] = {
        {"1 Elm St|Reno NV 89501|USA", "1 Elm St|Reno, NV 89509|USA"},
        {"1 Elm St|Salem, 97301", "1 Elm St|Salem, 97309"},
        {"29 Palms, CA 92277", "29 Palms, CA 92279"},
        {"1 Elm St|Reno|NV 89501", "1 Elm St|Reno, NV 89509"},
        {"Empire State Building|New York 10118", "Empire State Building|New York 10119"},
        {"Bank of New York|New York 10286", "Bank of New York|New York 10289"},
        {"1 Wall St,|New York City,|New York 10005", "1 Wall St,|New York City, New York 10009"},
        {"1 Elm St|Seattle|Washington 98101", "1 Elm St|Seattle, Washington 98109"},
        {"1 Elm St|New York|New York 10001", "1 Elm St|New York, New York 10009"},
        {"1 High St|London|SW1A 2AA", "1 High St|London, SW1A 2A9"},
        // It has a line of its own where both don't fit on one.
        {"1 High St|Stratford-upon-Avon, Warwickshire|CV37 6AA",
         "1 High St|Stratford-upon-Avon, Warwickshire|CV37 6A9"},
        // A street shares the line of its city, and no other is free.
        {"Attn: Ann Lee|Building 5|1 Elm St, Reno, NV 89501|USA",
         "Attn: Ann Lee|Building 5|1 Elm St, Reno, NV 89509|USA"},
        {"1 Elm St, Reno, NV 89501", "1 Elm St|Reno, NV 89509"},
        // What stands below the place looks like a ZIP code, is too long for a country, or too
        // much.
        {"Reno, NV 89501|USA|12345", "Reno, NV 89509|USA|12345"},
        {"Reno, NV 89501|Deliveries: behind the old railway bridge",
         "Reno, NV 89509|Deliveries: behind the old railway bridge"},
        {"Reno, NV 89501|USA|Tel. 1|Fax 2", "Fax 2|Reno, NV 89509|USA|Tel. 1"},
        {"1 Elm St, Reno, NV 89501|USA|Tel. 1|Fax 2", "Fax 2|1 Elm St, Reno, NV 89509|USA|Tel. 1"},
        {"Reno, NV 89501|Attn: Accounts Payable Department|USA",
         "Reno, NV 89509|USA|Attn: Accounts Payable Department"},
        {"Wilmington, DE 19850|Vendor ID 44123", "Wilmington, DE 19859|Vendor ID 44123"},
        {"Toronto, ON M5V 2T6|Attn: Ann Lee, MD", "Toronto, ON M5V 2T9|Attn: Ann Lee, MD"},
        {"Reno NV 89501|Attn: Ann Lee, MD", "Reno, NV 89509|Attn: Ann Lee, MD"},
        {"Reno NV 89501|Badge ID 83415", "Reno, NV 89509|Badge ID 83415"},
        {"Reno NV 89501|Vendor Id 83415", "Reno, NV 89509|Vendor Id 83415"},
        {"Reno, NV 89501|Attn: AP, Vendor ID 44123", "Reno, NV 89509|Attn: AP, Vendor ID 44123"},
        {"Reno, NV 89501|Attn: Ann Lee, MS 12345", "Reno, NV 89509|Attn: Ann Lee, MS 12345"},
        {"Reno, NV 89501|Contract CA 91234", "Reno, NV 89509|Contract CA 91234"},
        {"Leeds LS1 4AP|Attn: John Smith, MD", "Leeds, LS1 4A9|Attn: John Smith, MD"},
    };
    for (const auto& [lines, expected] : cases) {
        AddressDetailType before = Make(lines, "");
        std::strcpy(before.block[0], "Acme Inc.");
        AddressBlockParser(before.block).Parse(&before);
        AddressDetailType edited = before;
        edited.zip[std::strlen(edited.zip) - 1] = '9';
        EXPECT_EQ(AddressBlockParser::ComposeAddressBlock(&edited, &before), Result::ok) << lines;
        EXPECT_EQ(LinesOf(edited), expected);
    }
    // Another line comes above the street that has to go back to the line of its city.
    AddressDetailType before = Make("1 Elm St, Reno, NV 89501|USA|Tel. 1", "");
    std::strcpy(before.block[0], "Acme Inc.");
    AddressBlockParser(before.block).Parse(&before);
    AddressDetailType edited = before;
    std::strcpy(edited.editedStreets[1], "Attn: Ann Lee");
    std::strcpy(edited.editedStreets[2], "1 Elm St");
    EXPECT_EQ(AddressBlockParser::ComposeAddressBlock(&edited, &before), Result::ok);
    EXPECT_EQ(LinesOf(edited), "Attn: Ann Lee|1 Elm St, Reno, NV 89501|USA|Tel. 1");
}

}  // namespace
