# Reads source files and prints for each the name of the group in which it is compiled (see
# compile_in_groups in FastBuild.cmake). The files of a folder are grouped among themselves, and
# those of small folders with what lies beside these, so that a new file moves few others. A file
# goes to the first group that has room for it and where nothing clashes: no two files of a group
# have the same name outside of their functions, and all take their short names from the same
# namespace.
function FolderOf(path) {
    sub(/\/[^\/]*$/, "", path)
    return path
}
function NameOf(path) {
    sub(/.*\//, "", path)
    return path
}
function Note() {
    name = substr($0, RSTART, RLENGTH)
    sub(/^, /, "", name)
    sub(/[^A-Za-z_0-9].*/, "", name)
    if (substr($0, RSTART - 1, 1) != ":") names[++count] = name
    $0 = substr($0, RSTART + RLENGTH)
}
function Fits(group,    i) {
    if (size[group] == largest || size[group] && opens[group] != opened) return 0
    for (i = 1; i <= count; ++i) if ((group, names[i]) in taken) return 0
    return 1
}
function Place(    number, group) {
    folder = FolderOf(file)
    if (files[folder] < largest) folder = FolderOf(folder)
    do { group = NameOf(folder) (++number) } while (!Fits(group))
    for (; count; --count) taken[group, names[count]]
    opens[group] = opened
    opened = ""
    ++size[group]
    print group " " file
}
BEGIN { for (i = 1; i < ARGC; ++i) ++files[FolderOf(ARGV[i])] }
FNR == 1 { if (file) Place(); file = FILENAME }
# A declaration goes on while its lines end in a comma.
{ $0 = begun $0; begun = "" }
/^[A-Za-z}].*,$/ { begun = $0; next }
/^#define / { sub(/\(.*/, "", $2); names[++count] = $2; next }
/^using namespace / { if ($3 != "OvEnumerations;") opened = opened $3; next }
/^    [a-z][A-Za-z]*( = [^;(]*)?,$/ { names[++count] = $1; sub(/,/, "", names[count]); next }
/^namespace [A-Za-z]+ =/ { names[++count] = $2; next }
/^(template|namespace|extern|TEST|[^A-Za-z}])/ { next }
match($0, /[A-Za-z_0-9]+(\[[^]]*\])*( =|[({;]| [{:]| final)/) { Note() }
{ while (match($0, /[A-Za-z_0-9]+(\[[^]]*\])* =|, [a-z][A-Za-z_0-9]*[{]/)) Note() }
END { if (file) Place() }
