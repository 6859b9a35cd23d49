#pragma once
#include <functional>

/// Lets the disk's calls of this program fail, or end the process at one of them: what a killed game or a full phone
/// does to files.
namespace FaultyDisk {

/// Runs `work` in a process of its own that dies at its n-th change to the disk. False when it came to its end before.
bool DiesAtChange(int number, const std::function<void()>& work);

/// No byte more fits while this lives. Names may still change.
struct Full {
    Full();
    ~Full();
};

}  // namespace FaultyDisk
