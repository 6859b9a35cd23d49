#pragma once
#include <span>
#include <string>

namespace Vorlane {

/// What was typed, for the interface's input fields.
struct Keystroke {
    enum Kind { Text, Backspace, Delete, Left, Right, Home, End, Enter };
    Kind kind = Text;
    std::string text;  // of Kind::Text: one or more characters, UTF-8
};

class TextInput {
public:
    /// Shows the soft keyboard where there is one.
    static void Open();
    static void Close();
    static bool IsOpen();
    /// Since the last frame, in order; empty while nothing is open.
    static std::span<const Keystroke> Typed();
};

}  // namespace Vorlane
