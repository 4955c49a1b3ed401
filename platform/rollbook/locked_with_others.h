// Most elements take their additional write locks only while they are saved. An element class that
// also derives from this one takes them with its own write lock, and gets that only with them. It
// lets go of them in its ReleaseWriteLock.
#pragma once

class LockedWithOthers {};
