#pragma once
// Windows over the current screen. A window defines its frame and its content; the window stack handles layers, the
// dark veil behind it, the safe area, animations, the Back key and language changes.
//
//     class MailWindow : public Window {
//         Frame GetFrame() const override { return {.title = Texts::Get("Mail_Title", "COURRIER")}; }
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

/// Canvas sort orders, bottom to top.
struct Layers {
    static constexpr int Page = 4030, Tabs = 4045, UnderHeader = 4047, Header = 4050, Window = 4060, Dialog = 4300,
                         Full = 4500, Toast = 5900, Curtain = 6200;
};

class Window : public Component {
public:
    enum class Form {
        Panel,  // centred over a veil; the screen behind shows through
        Page,   // between the home's header and its tabs; there is one at a time
        Screen  // the whole screen
    };
    struct Frame {
        Form form = Form::Panel;
        std::string title;     // on a ribbon; only panels have one
        Vec2 size{1500, 820};  // of a panel
        Vec2 middle{0, -20};   // of a panel, relative to the centre of the screen
        int layer = 0;         // 0: the form's own
        float veil = -1;       // opacity behind it; below 0: the form's own
        bool cross = true;     // panels only: show a close button
        bool grows = true;     // while it opens
        /// True: a tap on the veil closes the window, like the Back key.
        bool veilCloses = false;
    };

    const std::string& Name() const { return name; }
    /// The subject it was opened with, such as a card's or a player's id.
    const std::string& Subject() const { return about; }
    Form GetForm() const { return form; }
    /// True for a window that reveals a reward: anything that isn't urgent, even a friend's challenge, waits until it
    /// closes.
    virtual bool DelaysNotices() const { return false; }
    /// Fades out, then destroys the window. This cancels its own tasks; requests made by services go on.
    void Close();
    bool Closing() const { return closing; }

protected:
    virtual Frame GetFrame() const { return {}; }
    /// Fills the window. Called again, on an empty page, when the language changes.
    virtual void Build(Rect& page) = 0;
    /// Rebuilds the window when its size has changed, as when a phone is unfolded. Call it every frame if the layout
    /// depends on the size. With `mayRebuild` false, as during an animation, it only shrinks the content meanwhile.
    void RebuildOnResize(bool mayRebuild = true);
    /// Handles the Back key first: return true to keep the window open, for example after closing a part of it.
    virtual bool Back() { return false; }
    /// Rebuilds the panel and its content. Its lists stay where they are scrolled to.
    void Rebuild();

private:
    friend class Windows;
    void Open(std::string windowName, std::string subject, int above);
    Rect& AddPanel(const Frame& frame);
    bool AnswerBack();
    Routine Appear();
    Routine Leave();
    void SetPresence(float share);  // 0: not visible, 1: fully open
    bool HidesAllBehind() const { return opened && form == Form::Screen && veilAlpha >= 1; }

    std::string name, about;
    Form form = Form::Panel;
    Ref<Image> veil;
    Ref<CanvasGroup> shown;  // everything except the veil; transparent while another window covers it
    Ref<Rect> body;          // animated when the window opens and closes
    Vec2 builtFor{0};
    Vec2 origin{0};       // where it was opened from, relative to the centre of the screen
    float veilAlpha = 0;  // when fully open
    Routine moving;
    bool opened = false, closing = false;  // opened: its animation is over
    bool grows = true;                     // see Frame
};

class Windows {
public:
    template <class T>
    static void Register(std::string name) {
        Register(std::move(name), [](SceneObject& object) -> Window& { return object.Add<T>(); });
    }
    static void Register(std::string name, std::function<Window&(SceneObject&)> add);
    static bool Exists(std::string_view name);
    static std::vector<std::string> Names();  // of all registered windows, for tests
    static void Clear();                      // unregisters all windows, so that no test depends on the one before it

    /// Opens the window on top. If it is there already with the same `about`, returns it; otherwise an open one of that
    /// name is replaced. A page closes all other windows. Null, with a log line, for an unknown name.
    static Window* Open(std::string_view name, std::string about = "");
    /// Opens the window and completes when it is closed. Cancelled when its scene ends before.
    static Task<> OpenAndWait(std::string name, std::string about = "");
    /// Queues a window that the player didn't ask for, like a reward: it opens when they are at home with nothing else
    /// open.
    static void Offer(std::string name, std::string about = "");
    /// Removes an offer that is no longer needed; `about` must match too.
    static void Withdraw(std::string_view name, std::string_view about = "");
    /// Removes all offers: they were meant for another player.
    static void WithdrawAll();
    /// Called by the home: opens the oldest offer.
    static void OpenOffered();
    static Window* Find(std::string_view name);  // open and not closing
    static Window* Top();
    static Window* Page();  // the one between header and tabs, if any
    static void CloseAll();
    static Event<>& Changed();  // a window opened or closed

private:
    friend class Window;
    struct Stack;
    static Stack& Here();
    static void HideCovered();
    static void RaiseChanged();
};

}  // namespace Vorlane
