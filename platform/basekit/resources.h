// The resources of a module (string lists, pick lists, forms, menus) are TOML files that are
// built into it and parsed when one of them is first asked for. A file's top-level tables are the
// kinds of resources, and their keys the resources' numbers:
//
//     [strings.3112]
//     1 = "This name is already in use."
//
// Texts are UTF-8 in the files; whoever hands them on converts them (see codepage.h).
#pragma once

#include <memory>
#include <source_location>
#include <string>
#include <string_view>

#include <toml++/impl/forward_declarations.h>

struct EmbeddedFile {
    const char* name;
    const char* text;
};

// A mistake in a resource, or in what the code makes of it: a failed check that begins with the
// file and the line. `where` may be null.
void ReportResourceFault(const toml::node* where, const std::string& fault,
                         std::source_location from = std::source_location::current());

class ResourceModule {
  public:
    // `files` ends with an entry of null pointers and outlives the module.
    explicit ResourceModule(const EmbeddedFile* files);
    ~ResourceModule();
    ResourceModule(const ResourceModule&) = delete;
    ResourceModule& operator=(const ResourceModule&) = delete;

    // Null when the module has no such resource.
    const toml::table* Find(std::string_view kind, int number) const;

  private:
    struct Parsed;
    const EmbeddedFile* m_files;
    mutable std::unique_ptr<Parsed> m_parsed;
};
