/*
 * Keeps the tree of a list as sibling chains inside one vector, with record numbers as links and 0
 * as the end of a chain.
 */
#include "platform/rollbook/family.h"

#include <algorithm>

void Family::SetParent(int recNum, int parent) {
    if (GetParent(recNum) == parent) return;
    // Must come before references into the vector are taken, since growing it moves the members.
    if (const int last = std::max(recNum, parent); last >= std::ssize(m_members)) {
        m_members.resize(last + 1);
    }
    Member& member = m_members[recNum];
    if (member.parent != 0) {
        Member& old = m_members[member.parent];
        // Taking 5 out of the chain 7, 5, 3 joins 7 and 3; taking out 7 makes 5 the first child.
        --old.children;
        (member.previous != 0 ? m_members[member.previous].next : old.firstChild) = member.next;
        if (member.next != 0) m_members[member.next].previous = member.previous;
    }
    member.parent = parent;
    if (parent == 0) return;
    Member& above = m_members[parent];
    ++above.children;
    member.previous = 0;
    member.next = above.firstChild;
    if (member.next != 0) m_members[member.next].previous = recNum;
    above.firstChild = recNum;
}

std::vector<int> Family::GetChildren(int recNum) const {
    std::vector<int> children;
    for (int child = Get(recNum).firstChild; child != 0; child = m_members[child].next) {
        children.push_back(child);
    }
    std::ranges::sort(children);
    return children;
}

std::vector<int> Family::GetDescendants(int recNum) const {
    std::vector<int> found{recNum};
    // A record has one parent, so only the starting one can come up again: with 2 below 3 and 3
    // below 2, the descendants of 2 are just 3.
    for (std::size_t next = 0; next < found.size(); ++next) {
        for (const int child : GetChildren(found[next])) {
            if (child != recNum) found.push_back(child);
        }
    }
    found.erase(found.begin());
    return found;
}
