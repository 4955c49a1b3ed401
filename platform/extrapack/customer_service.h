// The online service that keeps a company's customers. The application adds its command where the
// company can use it.
#pragma once

struct CBMStatusMgr {
    static constexpr char OVCOMMAND_ACCESSTBOCENTERS[] = "ovw:AccessTBOCenters";
};
