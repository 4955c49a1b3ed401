// The resources of a module (string lists, pick lists, forms, menus) are TOML files that are
// built into it and read when they are first asked for.
#pragma once

struct EmbeddedFile {
    const char* name;
    const char* text;
};
