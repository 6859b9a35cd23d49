#pragma once
#include <functional>

/// Makes disk operations fail or ends the process during one, to simulate a full disk or a killed game.
namespace FaultyDisk {

/// Runs `work` in a child process that is killed at its n-th disk change. False if `work` finished before.
bool DiesAtChange(int number, const std::function<void()>& work);

/// While this exists, the disk is full: writing fails, but renaming still works.
struct Full {
    Full();
    ~Full();
};

}  // namespace FaultyDisk
