// Single settings of the recognition kernel, as the diagnostics library offers them.
#pragma once

#include "toolkit/kernel/Settings.h"

// Makes a set of settings current as long as it lives.
class CSIDSwitch {
public:
    explicit CSIDSwitch(int sid) : former(kGetSID()) { kSetSID(sid); }
    ~CSIDSwitch() { kSetSID(former); }
    CSIDSwitch(const CSIDSwitch&) = delete;
    CSIDSwitch& operator=(const CSIDSwitch&) = delete;

private:
    const int former;
};

// A number in the current set.
class CIntSetting {
public:
    CIntSetting(const char* name, int preset, int) { KernelDeclareInt(&setting, 2, 0, name, 0, preset, 0); }
    operator int() const {
        int value = 0;
        KernelReadInt(kGetSID(), setting, &value);
        return value;
    }
    CIntSetting& operator=(int value) {
        KernelWriteInt(kGetSID(), setting, value);
        return *this;
    }

private:
    KSETTING setting = nullptr;
};
