// What a person has chosen in the workflow bar and for the scanner, from one start of the program to the
// next.
#pragma once

#include "toolkit/host/HostObjects.h"

void KeepChoices(IHApplication* application);
void RestoreChoices(IHApplication* application); // before the first document is made, which starts from them
