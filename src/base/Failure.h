#pragma once
// Exceptions that end one operation, but not the game.

#include <exception>
#include <functional>
#include <string>

namespace Vorlane {

/// The exception's message; empty without an exception.
std::string MessageOf(const std::exception_ptr& error);

/// Logs "[place] message" and calls the listener. `place` names the code and never contains user input.
void ReportFailure(const std::string& place, const std::exception_ptr& error);

/// Called on the thread where it happened.
using FailureListener = std::function<void(const std::string& place, const std::exception_ptr& error)>;
void ListenToFailures(FailureListener listener);

}  // namespace Vorlane
