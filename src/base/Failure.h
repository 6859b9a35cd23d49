#pragma once
// Exceptions that end what was being done, but not the game.

#include <exception>
#include <functional>
#include <string>

namespace Vorlane {

/// What it says; empty without one.
std::string MessageOf(const std::exception_ptr& error);

/// Logs it as "[place] message" and tells the listener. `place` names the code, never what a player has written.
void ReportFailure(const std::string& place, const std::exception_ptr& error);

/// Called on the thread where it happened.
using FailureListener = std::function<void(const std::string& place, const std::exception_ptr& error)>;
void ListenToFailures(FailureListener listener);

}  // namespace Vorlane
