#pragma once
// Exceptions that end one operation, but not the game.

#include <exception>
#include <functional>
#include <string>
#include <string_view>

namespace Vorlane {

/// The exception's message; empty without an exception.
std::string MessageOf(const std::exception_ptr& error);

/// Calls `act` and logs an exception of any type, which would otherwise end the thread. False after one.
bool TryTo(std::string_view place, const std::function<void()>& act);

/// Logs "[place] message" and calls the listener. `place` names the code and never contains user input.
void ReportFailure(const std::string& place, const std::exception_ptr& error);

/// Called on the thread where it happened.
using FailureListener = std::function<void(const std::string& place, const std::exception_ptr& error)>;
void ListenToFailures(FailureListener listener);

}  // namespace Vorlane
