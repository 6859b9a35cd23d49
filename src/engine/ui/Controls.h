#pragma once
// Interface components that react to touches.

#include "engine/ui/Graphic.h"
#include "engine/ui/Label.h"

namespace Vorlane {

struct Keystroke;

struct Pointer {
    int id = 0;
    Vec2 position{0}, pressedAt{0}, delta{0};  // pixels
    float wheel = 0;
    bool dragging = false;
};

/// Base for components that receive touch events. A touch goes to the topmost graphic, then up to the nearest parent
/// that listens for this kind of event; ListensTo() returns the kinds.
class PointerListener {
public:
    enum Kind : unsigned { Press = 1, Click = 2, Drag = 4, Wheel = 8, Hover = 16 };
    virtual ~PointerListener() = default;
    virtual unsigned ListensTo() const = 0;
    virtual void PointerDown(const Pointer&) {}
    virtual void PointerUp(const Pointer&) {}  // also when a drag or the system ends the press
    virtual void PointerEnter(const Pointer&) {}
    virtual void PointerExit(const Pointer&) {}
    virtual void PointerClick(const Pointer&) {}  // pressed and released on the same listener, no drag
    virtual void DragBegin(const Pointer&) {}
    virtual void DragMove(const Pointer&) {}
    virtual void DragEnd(const Pointer&) {}
    virtual void WheelMove(const Pointer&) {}
};

class Selectable : public Component, public PointerListener {
public:
    enum class Transition { None, Tint };
    Ref<Graphic> target;  // the graphic it tints; may sit on another object
    Transition transition = Transition::Tint;
    Color disabledTint{0.78f, 0.78f, 0.78f, 0.5f};

    bool Interactable() const { return interactable; }  // its own flag
    bool CanInteract() const;                           // and no CanvasGroup above disables it
    void SetInteractable(bool on);
    bool Pressed() const { return pressed; }

protected:
    unsigned ListensTo() const override { return Press | Click | Hover; }
    void PointerDown(const Pointer&) override;
    void PointerUp(const Pointer&) override;
    void PointerEnter(const Pointer&) override;
    void PointerExit(const Pointer&) override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnFrame() override;
    bool interactable = true, pressed = false;

private:
    Color WantedTint() const;
    void ShowTint(Color to, bool atOnce);
    bool hovered = false;
    Color tintFrom, tintTo;
    float fading = 1;  // from 0 to 1 between the two tints
};

class Button : public Selectable {
public:
    Event<> Clicked;        // its listeners may be cleared and replaced
    Event<> AlwaysClicked;  // built-in listeners: never cleared
    void Click();           // as if tapped; ignored while it can't interact

private:
    void PointerClick(const Pointer&) override;
};

class Toggle : public Selectable {
public:
    Event<bool> Changed;
    Ref<Graphic> mark;  // shown while on
    int group = 0;      // above 0: only one sibling of the same group is on
    bool On() const { return on; }
    void Set(bool on, bool notify = true);

private:
    void OnStarted() override;
    void PointerClick(const Pointer&) override;
    void ShowMark();
    bool on = false;
};

class Slider : public Selectable {
public:
    Event<float> Changed;
    float minimum = 0, maximum = 1;
    Ref<Rect> fill, handle;  // their anchors follow the value
    float Value() const { return value; }
    void Set(float value, bool notify = true);

private:
    unsigned ListensTo() const override { return Press | Drag; }
    void PointerDown(const Pointer&) override;
    void DragMove(const Pointer&) override;
    void OnStarted() override;
    void Follow(const Pointer&);
    void Show();
    float value = 0;
};

class ScrollView : public Component, public PointerListener {
public:
    Ref<Rect> viewport, content;
    bool vertical = true;  // false: it scrolls sideways
    bool inertia = true;
    float sensitivity = 40;                  // units per step of the mouse wheel
    void SetPosition(Vec2 share);            // 0..1; (0, 1) is the upper left end
    void ShowRow(size_t row, size_t count);  // of a list of equal rows
    void StopMovement();

private:
    unsigned ListensTo() const override { return Drag | Wheel; }
    void DragBegin(const Pointer&) override;
    void DragMove(const Pointer&) override;
    void DragEnd(const Pointer&) override;
    void WheelMove(const Pointer&) override;
    void OnLateFrame() override;
    void OnDisabled() override { dragging = false, velocity = Vec2(0); }
    Area ContentInView() const;  // the content's area, in the viewport's units
    float Overshoot() const;     // how far it must move back to fill the viewport
    bool MoveTo(Vec2 position);  // false if an end stopped it
    Vec2 velocity{0}, grabbed{0}, contentAtGrab{0}, lastPlace{0};
    bool dragging = false;
};

class InputField : public Selectable {
public:
    Ref<Label> label, placeholder;
    int limit = 0;  // characters; 0: none
    bool password = false;
    Event<const std::string&> Changed, Submitted;
    const std::string& Text() const { return text; }
    void SetText(std::string text, bool notify = true);
    bool Focused() const;
    void Focus();
    void Unfocus();
    static InputField* Current();
    /// For Back key listeners: true if the key press only closed the soft keyboard.
    static bool TakeBackKey();

private:
    void PointerClick(const Pointer&) override;
    void OnStarted() override;
    void OnFrame() override;
    void OnDisabled() override;
    void OnRectChanged() override;
    bool Type(const Keystroke& stroke);  // whether the text changed
    bool Insert(const std::string& typed);
    bool Erase(int at);
    void Show();
    int PartThatFits(int count);
    void ShowCaret();
    std::string text;
    int caret = 0;  // number of letters before it
    Ref<Image> caretMark;
    int firstShown = 0;      // first visible letter of a text longer than the field
    double lastInputAt = 0;  // time of the last input, from which the caret blinks
};

/// Finds the graphics at a pixel.
class UiHits {
public:
    static std::vector<Ref<Graphic>> At(Vec2 pixel);  // topmost first
    static bool Any(Vec2 pixel);
};

}  // namespace Vorlane
