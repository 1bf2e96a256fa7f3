#pragma once

// Applies the present configuration as a patch, as a client gets it from a server with the same content. All lists get
// other memory, so whoever remembers where a record lay no longer finds it there.
bool MoveConfiguration();

// In the sanitizer build nothing stands still: the configuration moves every few frames, and the account is told to
// have changed. So each test with a menu or a match also tests what is alive then. MOVING=1 in the environment does the
// same in other builds, and MOVING=0 leaves everything in its place.
void KeepConfigurationMoving();
// From now on in this world, since the test has written records that no patch carries.
void LetConfigurationRest();
