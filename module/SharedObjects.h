// What all controls share, set up in a fixed order when the library starts: registered names and global
// objects.
#pragma once

void StartSharedObjects();
void EndSharedObjects();
