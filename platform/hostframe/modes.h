// How the application runs and who else works on the open company file.
#pragma once

// True while the application serves other programs instead of a person. Code that changes data
// passes false, code that would otherwise ask or tell the user something passes true; both get
// the same answer here.
bool IsServerMode(bool wouldAskUser = false);
void SetServerMode(bool on);
// True while the application answers a request of a program that uses its development kit.
bool IsSDKClient();
void SetSDKClient(bool on);
// Either of the two: there is no person to ask.
inline bool ServesProgram() { return IsSDKClient() || IsServerMode(true); }

// True while the application exchanges data with all banks through files.
bool IsFileLinkMode();
void SetFileLinkMode(bool on);

// True while other users have the company file open.
bool MultiUserMode();
