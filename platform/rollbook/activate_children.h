// What belongs to an element became inactive with it, and may come back with it.
#pragma once

class CAbstractEdListElement;

// For an element that has just been made active: a person is asked about its inactive parts.
void AskToActivateChildren(const CAbstractEdListElement& element);
