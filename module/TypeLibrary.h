// The library's type descriptions. Each control writes the tables of its own types and adds them to the list
// in TypeLibrary.cpp.
#pragma once

void RegisterTypeLibrary(); // known to this process as long as the library is loaded
void ForgetTypeLibrary();
