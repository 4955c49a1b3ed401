// What belongs to an element became inactive with it, and may come back with it.
#pragma once

class CAbstractEdListElement;

// For an inactive element that is about to be saved as an active one. Once that has happened, a
// person is asked about its inactive parts.
void AskToActivateChildren(const CAbstractEdListElement& element);
