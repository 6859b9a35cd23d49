#pragma once
// Windows over the current screen. A window says how it is framed and what stands in it; the stack does the rest: its
// layer, the veil behind it, the safe area, coming and going, the Back key, a change of language.
//
//     class MailWindow : public Window {
//         Frame Framed() const override { return {.title = Texts::Get("Mail_Title", "COURRIER")}; }
//         void Build(Rect& page) override { … }
//     };
//     Windows::Register<MailWindow>("mail");      // once, in the start-up list
//     Windows::Open("mail");                      // from any screen

#include <functional>
#include <string>
#include <string_view>

#include "engine/Routine.h"
#include "engine/Task.h"
#include "engine/ui/Ui.h"

namespace Vorlane {

/// Canvas orders, from the ground up.
struct Layers {
    static constexpr int Page = 4030, Side = 4040, Tabs = 4045, UnderHeader = 4047, Header = 4050, Window = 4060,
                         Dialog = 4300, Full = 4500, Toast = 5900, Curtain = 6200;
};

class Window : public Component {
public:
    enum class Form {
        Panel,  // in the middle, over a veil; the screen behind shows through
        Page,   // between the home's header and its tabs; there is one at a time
        Screen  // all of the screen
    };
    struct Frame {
        Form form = Form::Panel;
        std::string title;     // on a ribbon; only panels have one
        Vec2 size{1500, 820};  // of a panel
        Vec2 middle{0, -20};   // of a panel, from the middle of the screen
        int layer = 0;         // 0: the form's own
        float veil = -1;       // how dark it gets behind; below 0: the form's own
        bool cross = true;     // a panel's close button
        /// Whether a tap on the veil closes it like the Back key.
        bool veilCloses = false;
    };

    const std::string& Name() const { return name; }
    /// What it was opened for: a card, a player, a cup.
    const std::string& About() const { return about; }
    Form GetForm() const { return form; }
    /// It reveals something: whatever isn't urgent, even a friend's challenge, waits for the end.
    virtual bool IsShow() const { return false; }
    /// Fades out and goes. What it was asking the server for is dropped, unless a service asked.
    void Close();
    bool Closing() const { return closing; }

protected:
    virtual Frame Framed() const { return {}; }
    /// Fills the window; again, from scratch, when the language changes.
    virtual void Build(Rect& page) = 0;
    /// For windows that arrange themselves by the room they have: each frame, so that they are built anew when a phone
    /// is unfolded.
    void FollowRoom();
    /// True when something within the window closed instead of the window itself.
    virtual bool Back() { return false; }
    /// Frame and content from scratch: for a window that has become another.
    void BuildAnew();

private:
    friend class Windows;
    void Open(std::string windowName, std::string subject, int above);
    Rect& AddPanel(const Frame& frame);
    bool AnswerBack();
    Routine Appear();
    Routine Leave();
    void Show(float share);
    bool HidesAllBehind() const { return arrived && form == Form::Screen && darkness >= 1; }

    std::string name, about;
    Form form = Form::Panel;
    Ref<Image> veil;
    Ref<CanvasGroup> shown;  // all of it but the veil, unless another window covers it
    Ref<Rect> body;          // what comes and goes
    Vec2 builtFor{0};
    Vec2 origin{0};  // where the finger asked for it, from the middle of the screen
    float darkness = 0;
    Routine moving;
    bool arrived = false, closing = false;
};

class Windows {
public:
    template <class T>
    static void Register(std::string name) {
        Register(std::move(name), [](SceneObject& object) -> Window& { return object.Add<T>(); });
    }
    static void Register(std::string name, std::function<Window&(SceneObject&)> add);
    static bool Exists(std::string_view name);
    static void Clear();                      // nothing is registered any more
    static std::vector<std::string> Names();  // of all that are registered

    /// Brings it to the front, or up if it isn't open. A page closes everything else. Null, with a log line, when there
    /// is no such window.
    static Window* Open(std::string_view name, std::string about = "");
    /// Opens it and is done when the player has left it.
    static Task<> Visit(std::string name, std::string about = "");
    /// Opens it once the player is at home with nothing else to do: for what nobody asked for, like rewards.
    static void Offer(std::string name, std::string about = "");
    /// What has settled itself meanwhile.
    static void Withdraw(std::string_view name, std::string_view about = "");
    /// For the home: opens what was offered first.
    static void OpenOffered();
    static Window* Find(std::string_view name);  // open, and not on its way out
    static Window* Top();
    static Window* Page();  // the one between header and tabs, if any
    static void CloseAll();
    static Event<>& Changed();  // one came or went

private:
    friend class Window;
    struct Stack;
    static Stack& Here();
    static void HideCovered();
    static void TellAll();
};

}  // namespace Vorlane
