/*
 * Plays fingers on the screen and checks which control hears them, which taps are ignored, and how
 * lists, sliders and toggles follow. Finger reports one phase and runs a frame, because a report
 * is handled when the world steps. Time is counted in frames of 1/60 s: Tap rests for 24 of them
 * first, while TapAtOnce doesn't and so exercises the rules about taps that come too soon.
 * Callbacks write into counters and strings that the tests compare, and the order of the steps
 * matters, since earlier taps and changes influence whether a later tap counts.
 */
#include "UiFixture.h"
#include "engine/WorldState.h"
#include "engine/ui/QuickTaps.h"

namespace Vorlane {
namespace {

// Writes down the events it gets, in order. The mask can be changed between taps, and kinds it
// leaves out are free to go to a listener further up.
class PointerRecorder : public Component, public PointerListener {
public:
    unsigned listensTo = Press | Click | Hover;
    std::string text;

private:
    unsigned ListensTo() const override { return listensTo; }
    void PointerDown(const Pointer&) override { text += "down "; }
    void PointerUp(const Pointer&) override { text += "up "; }
    void PointerClick(const Pointer&) override { text += "click "; }
    void PointerExit(const Pointer&) override { text += "exit "; }
};

// The middle of the 1600 × 720 screen in pixels, where things with a centred anchor lie.
const Vec2 Centre(800, 360);

TEST_F(UiTest, TheNearestListenerAboveTheTouchedGraphicHearsIt) {
    Image& outer = Ui::Box(canvas, "Dehors", {.place = At(Anchor::Centre, {400, 400}), .catchesTouches = true});
    Image& inner = Ui::Box(outer, "Dedans", {.place = At(Anchor::Centre, {100, 100}), .catchesTouches = true});
    // Fully transparent and without a listener of its own, it still catches the touch, and the
    // search for a listener starts from it and goes up.
    Ui::Box(inner, "Zone", {.color = Color::Clear, .catchesTouches = true});
    auto& far = outer.AddSibling<PointerRecorder>();
    auto& near = inner.AddSibling<PointerRecorder>();
    Tap(Centre);
    EXPECT_EQ(near.text, "down up click exit ");
    EXPECT_EQ(far.text, "");

    near.text.clear();
    // Each kind of event looks for its own listener: the inner one keeps down and up, and click
    // and exit pass on to the outer one.
    near.listensTo = PointerListener::Press;
    Tap(Centre);
    EXPECT_EQ(near.text, "down up ");
    EXPECT_EQ(far.text, "click exit ");

    near.text.clear(), far.text.clear();
    near.listensTo = PointerListener::Press | PointerListener::Click | PointerListener::Hover;
    // The inner box ends 33 pixels from the centre and the outer one 133, so the finger leaves the
    // first and stays in the second. The up still goes to whoever got the down.
    Drag(Centre, Centre + Vec2(100, 0));  // released over the outer one: neither gets a click
    EXPECT_EQ(near.text, "down exit up ");
    EXPECT_EQ(far.text, "exit ");
}

// Six taps on one spot, each after a change. The later sibling wins, then the window once its
// order exceeds the canvas's 100. Without the window, the lower button is hit while the upper one
// catches nothing, while its group lets touches through, and after it was moved behind. It is
// reached again when the lower one is off.
TEST_F(UiTest, TouchesGoToTheTopmostThatCatchesThem) {
    auto& below = Ui::Button(canvas, "Dessous");
    auto& above = Ui::Button(canvas, "Dessus");
    Canvas& window = Ui::Root("Fenetre", 50);
    auto& elsewhere = Ui::Button(window, "Ailleurs");
    std::string clicked;
    below.Clicked.Add([&] { clicked += "below "; });
    above.Clicked.Add([&] { clicked += "above "; });
    elsewhere.Clicked.Add([&] { clicked += "window "; });

    Tap(Centre);
    window.SetOrder(200);
    Tap(Centre);
    window.receivesTouches = false;
    above.target->SetCatchesTouches(false);
    Tap(Centre);
    above.target->SetCatchesTouches(true);
    above.Object().Add<CanvasGroup>().SetBlocksTouches(false);
    Tap(Centre);
    above.Object().MoveFirst();
    above.Get<CanvasGroup>()->SetBlocksTouches(true);
    Tap(Centre);
    below.Object().SetActive(false);
    Tap(Centre);
    EXPECT_EQ(clicked, "above window below below below above ");
}

TEST_F(UiTest, MasksClipTouchesAndCanvasesOfTheirOwnBreakOut) {
    Rect& view = Ui::Group(canvas, "Vue", At(Anchor::Centre, {200, 200}));
    view.AddSibling<RectMask>();
    // Reaches 267 pixels to each side, while the view ends at 67. The point 150 pixels from the
    // centre is thus in the picture but cut off by the mask.
    Image& wide = Ui::Box(view, "Large", {.place = At(Anchor::Centre, {800, 100}), .catchesTouches = true});
    EXPECT_TRUE(UiHits::Any(Centre));
    EXPECT_FALSE(UiHits::Any(Centre + Vec2(150, 0)));
    auto& own = wide.AddSibling<Canvas>(500);
    // A canvas of its own frees the picture from the mask above it. Exactly one hit also means
    // that it isn't found a second time through the outer canvas.
    EXPECT_EQ(UiHits::At(Centre + Vec2(150, 0)).size(), 1u);
    // Switching off the inner canvas takes its content out of the hit test. It doesn't fall back
    // to the outer canvas.
    own.SetEnabled(false);
    EXPECT_FALSE(UiHits::Any(Centre));
}

TEST_F(UiTest, ButtonsKeepWhatTheirAuthorBuiltInAndCanBeLocked) {
    auto& button = Ui::Button(canvas, "Bouton");
    int built = 0, bound = 0;
    button.AlwaysClicked.Add([&] { ++built; });
    button.Clicked.Add([&] { ++bound; });
    Tap(Centre);
    // Empties the list that changes with use and leaves AlwaysClicked alone. The direct Click()
    // then raises built to 2 and bound stays at 1.
    button.Clicked.Clear();
    button.Click();
    EXPECT_EQ(built, 2);
    EXPECT_EQ(bound, 1);

    auto& group = canvas.AddSibling<CanvasGroup>();
    // The group lies on the canvas, above the button, so it locks the button without touching the
    // button's own setting. Just the first of the two taps counts, which makes 3.
    for (bool locked : {false, true}) {
        group.SetInteractable(!locked);
        EXPECT_EQ(button.CanInteract(), !locked);
        Tap(Centre);
    }
    EXPECT_EQ(built, 3);
}

TEST_F(UiTest, AWindowMayVanishUnderItsOwnButton) {
    Canvas& window = Ui::Root("Fenetre", 500);
    auto& button = Ui::Button(window, "Fermer");
    // Destroys the button while its own click is being handled. The second tap checks that nothing
    // pressed or hovered is still remembered from it.
    button.Clicked.Add([&] { window.Object().Destroy(); });
    Tap(Centre);
    EXPECT_FALSE(UiHits::Any(Centre));
    Tap(Centre);
}

/// Shrinks while pressed, as the game's buttons do.
class ShrinksWhenPressed : public Component {
    void OnFrame() override { Object().SetLocalScale(Get<Button>()->Pressed() ? 0.9f : 1.0f); }
};

TEST_F(UiTest, ButtonsThatShrinkArePressedUpToTheirEdges) {
    // Dividing by Scale makes the size 400 × 200 pixels, so the edges lie at 200 and 100 from the
    // centre.
    auto& button = Ui::Button(canvas, "Bouton", {.place = At(Anchor::Centre, Vec2(400, 200) / Scale)});
    button.AddSibling<ShrinksWhenPressed>();
    int clicked = 0;
    button.Clicked.Add([&] { ++clicked; });
    // While pressed, the button is drawn at 0.9 of its size and ends at 180 and 90. The fingers
    // are lifted outside of that, for example at (199, 99), and the click must count all the same.
    for (Vec2 edge : {Vec2(198, 98), {-198, 98}, {0, -98}}) {
        Frames(24);
        Finger(TouchPhase::Began, Centre + edge);
        Frames(5);
        Finger(TouchPhase::Ended, Centre + edge + Vec2(1, 1));  // fingers move a little while tapping
    }
    EXPECT_EQ(clicked, 3);

    Frames(24);
    Finger(TouchPhase::Began, Centre);
    // The window appears between press and release and covers the button, so the release no longer
    // belongs to it.
    Ui::Box(Ui::Root("Fenetre", 500), "Voile", {.catchesTouches = true});
    Finger(TouchPhase::Ended, Centre);
    EXPECT_EQ(clicked, 3) << "something came between";
}

TEST_F(UiTest, TouchesPressOnlyWhatTheyWereMeantFor) {
    int clicked = 0;
    // All buttons count into the same number, since what matters is whether a tap pressed
    // anything, not which button it was.
    const auto add = [&](Component& parent, const char* name, std::string text, Vec2 position = Vec2(0)) -> Button& {
        auto& button = Ui::Button(parent, name, {.place = At(Anchor::Centre, {300, 100}, position)});
        Ui::Label(button, "Texte", {.text = std::move(text)});
        button.Clicked.Add([&] { ++clicked; });
        return button;
    };
    // A Ref that can be pointed at another button, because one of the cases destroys this one and
    // builds its successor.
    Ref<Button> button = add(canvas, "Action", "REPRENDRE");
    Ref<Canvas> window;
    const auto text = [&](const char* words) {
        // The words are copied, as this parameter is gone when the returned function runs. The
        // button is taken by reference, so that the function finds the current one.
        return [&, words] { button->Object().GetInChildren<Label>()->SetText(words); };
    };
    // The cases run in this order on one scene and build on each other: the window of one is
    // destroyed by the next, and a text counts as unchanged if just its figures differ from the
    // case before. A button built anew counts as the old one when place, name and words match,
    // again apart from figures.
    const struct {
        const char* what;
        std::function<void()> happens;
        bool counts;
    } cases[] = {
        {"nothing new", [] {}, true},
        {"it says something else", text("PASSER 10"), false},
        {"its figures go on", text("PASSER 9"), true},
        {"a window comes up",
         [&] {
             window = Ui::Root("Fenetre", 500);
             add(*window, "Acheter", "ACHETER");
         },
         false},
        {"the window goes", [&] { window->Object().Destroy(); }, false},
        {"it goes and comes back",
         [&] { button->Object().SetActive(false), Frames(3), button->Object().SetActive(true); }, false},
        {"it is unlocked", [&] { button->SetInteractable(false), Frames(3), button->SetInteractable(true); }, false},
        {"it is built anew",
         [&] {
             button->Object().Destroy();
             button = add(canvas, "Action", "PASSER 8");
         },
         true},
        {"another one takes its place",
         [&] {
             button->Get<Rect>()->SetPosition({0, 100});
             add(canvas, "Autre", "CONFIRMER");
         },
         false},
    };
    for (const auto& each : cases) {
        Frames(24);
        each.happens();
        // The tap comes about 0.1 s after the change, too soon for somebody to have seen and meant
        // what is new.
        Frames(6);
        clicked = 0;
        TapAtOnce(Centre);
        EXPECT_EQ(clicked, each.counts) << each.what;
        clicked = 0;
        // After 24 more frames the same spot must react, whatever happened before: the guard
        // delays taps and never locks a button for good.
        Tap(Centre);
        EXPECT_EQ(clicked, 1) << "later, when " << each.what;
    }
}

TEST_F(UiTest, TheSecondOfTwoQuickTapsIsDroppedUnlessAllCount) {
    auto& button = Ui::Button(canvas, "Bouton");
    int clicked = 0;
    button.Clicked.Add([&] { ++clicked; });
    Tap(Centre);
    // With these 12 frames the second tap comes about 0.2 s after the first and is dropped.
    // QuickTaps lifts that limit, so the last two taps both count.
    Frames(12);
    TapAtOnce(Centre);
    EXPECT_EQ(clicked, 1);
    button.AddSibling<QuickTaps>();
    Tap(Centre);
    TapAtOnce(Centre);
    EXPECT_EQ(clicked, 3);
}

TEST_F(UiTest, DeliberateControlsIgnoreThoseWhoHurryAnAnimation) {
    auto& button = Ui::Button(canvas, "Acheter", {.place = At(Anchor::Centre, {300, 100})});
    auto& text = Ui::Label(button, "Texte", {.text = "ACHETER"});
    button.AddSibling<DeliberateTaps>();
    int clicked = 0;
    button.Clicked.Add([&] { ++clicked; });
    // A tap itself takes two frames, hence pause - 2: the numbers are the distance from one tap to
    // the next. The result is 0 if none of them counted.
    const auto tapsAfter = [&](std::initializer_list<int> pauses) {  // in frames; returns which tap counted, from 1
        clicked = 0;
        int counted = 0, tap = 0;
        for (const int pause : pauses) {
            Frames(pause - 2);
            TapAtOnce(Centre);
            ++tap;
            if (clicked && !counted) counted = tap;
        }
        return counted;
    };
    const auto appear = [&] { button.Object().SetActive(false), Frames(), button.Object().SetActive(true), Frames(); };
    const auto hurry = [&] { button.Object().SetActive(false), TapAtOnce(Centre), Frames(30), TapAtOnce(Centre); };
    // At these rhythms, taps up to 72 frames after the button appeared are refused, and those from
    // 90 on count: 24 × 4 = 96, 30 × 3 = 90, 36 × 3 = 108. A first tap that comes as late as 42
    // frames counts at once.
    for (const auto& [rhythm, tap] : {std::pair{24, 4}, {30, 3}, {36, 3}, {42, 1}}) {
        Frames(60);
        appear();
        EXPECT_EQ(tapsAfter({rhythm, rhythm, rhythm, rhythm}), tap) << "every " << rhythm << " frames";
    }
    // Two taps fell on this spot before the button was there. The same rhythm of 30 now needs five
    // taps instead of three.
    hurry();
    appear();
    EXPECT_EQ(tapsAfter({30, 30, 30, 30, 30}), 5) << "taps that hurried what was there before";
    // On its own a first tap after 42 frames would count, as shown above. Here it continues a
    // rhythm begun before the button appeared, so it is refused and the second one counts.
    for (const auto& [taps, rhythm] : {std::pair{1, 42}, {1, 54}, {2, 42}, {2, 54}}) {
        button.Object().SetActive(false);
        Frames(60);
        for (int tap = 0; tap < taps; ++tap) Frames(rhythm - 2), TapAtOnce(Centre);
        appear();
        EXPECT_EQ(tapsAfter({rhythm, rhythm}), 2) << "the next one may still be meant for what was there before";
    }
    // The distance is in units: 50 are 33 pixels, near enough to be the first half of a double
    // tap, and 140 are 93 pixels, which makes it a separate tap.
    for (const auto& [away, counted] : {std::pair{50, 0}, {140, 1}}) {
        button.Object().SetActive(false);
        Frames(60);
        TapAtOnce(Centre + Vec2(float(away) * Scale, 0));
        appear();
        EXPECT_EQ(tapsAfter({48}), counted) << "a double tap moves by some millimetres at most";
    }
    // The tap before this one was accepted. Two more in quick succession must not press the button
    // again.
    EXPECT_EQ(tapsAfter({30, 30}), 0) << "it was pressed";
    Frames(60);
    text.SetText("CONFIRMER ?");
    EXPECT_EQ(tapsAfter({30, 30}), 0) << "it says something else";
    Frames(60);
    // Lands 450 units to the right, well outside of the button, which ends at 150.
    TapAtOnce(Centre + Vec2(300, 0));
    EXPECT_EQ(tapsAfter({24}), 1) << "it was there before the player tapped something else";
    // The other words stand for 18 frames, 0.3 s, and the old ones come back. That must not be
    // taken for a new question that needs a fresh pause.
    text.SetText("EN COURS…"), Frames(18), text.SetText("CONFIRMER ?");
    EXPECT_EQ(tapsAfter({30}), 1) << "it has only waited for the server";
}

TEST_F(UiTest, AThumbThatHoldsThePhoneIsNoTap) {
    // A second finger with its own number, near the lower left corner, where it touches the ground
    // and neither the field nor the button.
    const auto thumb = [&](TouchPhase phase) {
        InputSource::Touch(2, phase, {20, 20});
        Frames();
    };
    Image& ground = Ui::Box(canvas, "Fond", {.catchesTouches = true});
    auto& outside = ground.AddSibling<Button>();  // as around a window that closes when something else is tapped
    auto& field = Ui::Input(canvas, "Pseudo", At(Anchor::Top, {300, 60}), "");
    auto& buy = Ui::Button(canvas, "Acheter", {.place = At(Anchor::Centre, {300, 100})});
    buy.AddSibling<DeliberateTaps>();
    std::string clicked;
    outside.Clicked.Add([&] { clicked += "outside "; });
    // Tells whose touch caused the click by its position, so that a purchase set off by lifting
    // the thumb would show up as different text.
    buy.Clicked.Add([&] { clicked += Input::Handled()->position == Centre ? "buy " : "thumb "; });

    Frames(24);
    thumb(TouchPhase::Began);
    // The thumb went down before the field was tapped. Lifting it afterwards must not count as a
    // tap outside, which would take the focus away.
    Tap(Middle(field));
    thumb(TouchPhase::Ended);
    EXPECT_TRUE(field.Focused()) << "it came down before";
    clicked.clear();
    thumb(TouchPhase::Began);
    // After two seconds on the glass, lifting the thumb is no tap at all: it clicks neither the
    // ground nor the button that came back in the meantime.
    Frames(120);
    buy.Object().SetActive(false), Frames(), buy.Object().SetActive(true);
    Frames(42);
    thumb(TouchPhase::Ended);
    EXPECT_TRUE(field.Focused()) << "it rested";
    EXPECT_EQ(clicked, "");
    thumb(TouchPhase::Began);
    // The thumb is down again, and the other finger must still be able to buy and to end the
    // typing.
    TapAtOnce(Centre);
    EXPECT_EQ(clicked, "buy ");
    EXPECT_FALSE(field.Focused());

    clicked.clear();
    // Held for 1.5 s a press still clicks, held for 2.5 s it doesn't, so the text gets a single
    // entry.
    for (const int frames : {90, 150}) {
        Frames(60);
        InputSource::Touch(1, TouchPhase::Began, Centre);
        Frames(frames);
        InputSource::Touch(1, TouchPhase::Ended, Centre);
        Frames();
    }
    EXPECT_EQ(clicked, "buy ") << "slow hands tap the button, a thumb that lies on it doesn't";
}

TEST_F(UiTest, TouchesCountFromWhenTheFingerCameDown) {
    auto& open = Ui::Button(canvas, "Supprimer");
    int deleted = 0;
    open.Clicked.Add([&] { Ui::Button(Ui::Root("Fenetre", 500), "Confirmer").Clicked.Add([&] { ++deleted; }); });
    Tap(Centre);
    // The next frame takes 0.6 s. The finger comes down early in it.
    auto& input = world.Internals().input;
    // The age tells how long before the end of the frame the report came in: 0.6 - 0.4 puts the
    // finger down 0.2 s after the window opened. Judged by the end of the frame it would seem 0.6
    // s old and would delete something.
    input.Add({.kind = InputState::Report::Finger, .touch = {1, TouchPhase::Began, Centre}, .age = 0.4f});
    input.Add({.kind = InputState::Report::Finger, .touch = {1, TouchPhase::Ended, Centre}, .age = 0.3f});
    world.Step(0.6f);
    Frames(2);
    EXPECT_EQ(deleted, 0);
    Tap(Centre);
    EXPECT_EQ(deleted, 1);
}

// --- scrolling ---

class ScrollTest : public UiTest {
protected:
    // Ten rows of 100 units in a view of 300 leave 700 to scroll. The centre of the view is at 150
    // from the top and thus on row 1. The frame at the end lets the layout place the rows before a
    // test touches them.
    ScrollTest() {
        auto& column = view.content->AddSibling<LinearGroup>();
        column.controlWidth = column.fitHeight = true;
        for (int i = 0; i < 10; ++i) {
            auto& row = Ui::Button(*view.content, "Ligne", {.place = At(Anchor::Centre, {10, 100})});
            row.Clicked.Add([this, i] { clicked = i; });
        }
        Frames();
    }
    // How far the list is scrolled, in units: 0 at its start and 700 at its end. It grows when the
    // finger moves up.
    float Top() const { return view.content->Where().position.y; }

    ScrollView& view = Ui::Scroll(canvas, "Liste", At(Anchor::Centre, {600, 300}));
    int clicked = -1;
};

TEST_F(ScrollTest, ATapClicksAndADragScrollsInstead) {
    Tap(Centre);
    EXPECT_EQ(clicked, 1);
    clicked = -1;
    Frames(24);
    Finger(TouchPhase::Began, Centre);
    auto& row = *view.content->Object().Children()[1]->Get<Button>();
    EXPECT_TRUE(row.Pressed());
    Finger(TouchPhase::Moved, Centre + Vec2(0, 6));  // too short for a drag: still a tap
    EXPECT_EQ(Top(), 0);
    EXPECT_TRUE(row.Pressed());
    // Beyond ten pixels the touch becomes a drag and the row loses its press for good, so that the
    // release at the end clicks nothing.
    Finger(TouchPhase::Moved, Centre + Vec2(0, 20));
    EXPECT_FALSE(row.Pressed());
    Finger(TouchPhase::Moved, Centre + Vec2(0, 60));
    // The finger moved 60 pixels, of which 50 count: 75 units.
    EXPECT_NEAR(Top(), 50 / Scale, 0.01f) << "all of the way but the first ten pixels";
    Finger(TouchPhase::Ended, Centre + Vec2(0, 60));
    EXPECT_EQ(clicked, -1);
}

TEST_F(ScrollTest, ItGlidesOnAndStopsAtItsEnds) {
    Drag(Centre, Centre + Vec2(0, 60));
    const float released = Top();
    Frames(10);
    EXPECT_GT(Top(), released + 10);
    Frames(600);
    EXPECT_LE(Top(), 700);
    // 700 pixels are 1050 units, more than the list can ever be scrolled, so it must stop at 0.
    Drag(Centre, Centre - Vec2(0, 700));
    EXPECT_NEAR(Top(), 0, 0.01f);
}

TEST_F(ScrollTest, AFingerStopsItWithoutPressingAnything) {
    Frames(24);
    // Four steps instead of ten make the drag fast, so the list is surely still gliding six frames
    // later.
    Drag(Centre, Centre + Vec2(0, 120), 4);
    Frames(6);
    Finger(TouchPhase::Began, Centre);
    const float held = Top();
    Frames(20);
    EXPECT_EQ(Top(), held);
    Finger(TouchPhase::Ended, Centre);
    // The touch that stops a glide is used up by that, even when it is short and doesn't move. A
    // tap on the resting list works again.
    EXPECT_EQ(clicked, -1);
    Tap(Centre);
    EXPECT_NE(clicked, -1) << "once it rests";
}

TEST_F(ScrollTest, GlidesAtTenPicturesASecondToo) {
    const auto slowFrame = [&] {
        world.Step(0.1f);
        world.Draw();
    };
    InputSource::Touch(1, TouchPhase::Began, Centre);
    slowFrame();
    InputSource::Touch(1, TouchPhase::Moved, Centre + Vec2(0, 80));
    // Move and release arrive within the same frame, so the speed of the glide has to come from
    // that one long step.
    InputSource::Touch(1, TouchPhase::Ended, Centre + Vec2(0, 80));
    slowFrame();
    const float released = Top();
    slowFrame();
    EXPECT_GT(Top(), released + 20);
    TapAtOnce(Centre);
    EXPECT_EQ(clicked, -1) << "this tap only stops it";
}

TEST_F(ScrollTest, ASlowListIsStoppedWithoutPressingAnything) {
    Drag(Centre, Centre + Vec2(0, 120), 4);
    float before = 0;
    // Waits until the list moves by one unit per frame or less. The check below makes sure that it
    // hasn't come to rest yet, as the eye would hardly notice this movement.
    do before = Top(), Frames();
    while (Top() - before > 1);
    EXPECT_GT(Top(), before);
    TapAtOnce(Centre);
    EXPECT_EQ(clicked, -1);
}

TEST_F(ScrollTest, OneFingerAtATimeScrolls) {
    const auto other = [&](TouchPhase phase, Vec2 pixel) {
        InputSource::Touch(2, phase, pixel);
        Frames();
    };
    Finger(TouchPhase::Began, Centre);
    Finger(TouchPhase::Moved, Centre + Vec2(0, 110));
    const float before = Top();
    // The second finger also lands on the list, but the first one holds it, so its 30 pixels
    // scroll nothing.
    other(TouchPhase::Began, Centre - Vec2(100, 90));
    other(TouchPhase::Moved, Centre - Vec2(100, 60));
    EXPECT_EQ(Top(), before);
    Finger(TouchPhase::Moved, Centre + Vec2(0, 120));
    EXPECT_NEAR(Top(), before + 10 / Scale, 0.01f);
    Finger(TouchPhase::Ended, Centre + Vec2(0, 120));
    // Ends the glide of the released finger, so that the next difference comes from the other
    // finger alone.
    view.StopMovement();
    const float left = Top();
    other(TouchPhase::Moved, Centre - Vec2(100, 30));
    // It moves 30 pixels from where it was when it took over. The first ten are used up again as
    // at the start of any drag, which leaves 20.
    EXPECT_NEAR(Top(), left + 20 / Scale, 0.01f) << "the other one takes over where it stands";
    other(TouchPhase::Ended, Centre - Vec2(100, 30));
    EXPECT_EQ(clicked, -1);
}

TEST_F(ScrollTest, AThumbThatSlippedAndRestsLeavesTheListToTheOtherHand) {
    const auto thumb = [&](TouchPhase phase, float up) {
        InputSource::Touch(2, phase, Centre + Vec2(-190, up));
        Frames();
    };
    thumb(TouchPhase::Began, 0);
    // Twelve pixels are just enough to become a drag. The resting thumb then holds the list in
    // name, and yet taps and drags of the other hand must work.
    thumb(TouchPhase::Moved, 12);
    Tap(Centre);
    EXPECT_NE(clicked, -1);
    clicked = -1;
    const float before = Top();
    Finger(TouchPhase::Began, Centre);
    Finger(TouchPhase::Moved, Centre + Vec2(0, 60));
    EXPECT_NEAR(Top(), before + 50 / Scale, 0.01f);
    // The list has passed to the other finger, so a further slip of the thumb must not move it.
    thumb(TouchPhase::Moved, 14);
    EXPECT_NEAR(Top(), before + 50 / Scale, 0.01f);
    Finger(TouchPhase::Ended, Centre + Vec2(0, 60));
    thumb(TouchPhase::Ended, 14);
    EXPECT_EQ(clicked, -1);
}

// The share counts from the end: 0 shows the last rows and 1 the first ones. With five rows left,
// 500 - 300 = 200 units are hidden, and a share of 0.5 means 100.
TEST_F(ScrollTest, ItsPlaceIsAShareOfWhatIsHidden) {
    view.SetPosition({0, 0});
    EXPECT_NEAR(Top(), 700, 0.01f);
    for (int i = 0; i < 5; ++i) view.content->Object().Children()[0]->SetActive(false);
    for (int i = 0; i < 5; ++i) view.content->Object().Children()[size_t(i)]->SetActive(false);
    Frames(2);
    EXPECT_NEAR(Top(), 200, 0.01f);  // scrolled back, so that the shorter list fills the view
    view.SetPosition({0, 0.5f});
    EXPECT_NEAR(Top(), 100, 0.01f);
}

// --- the other controls ---

TEST_F(UiTest, SlidersFollowTheFingerFromWhereItLands) {
    Slider& slider = Ui::SlideBar(canvas, "Volume", At(Anchor::Centre, {600, 40}), Color::Black, Color::White);
    std::vector<float> heard;
    slider.Changed.Add([&](float value) { heard.push_back(value); });
    // Passing false changes the value silently. The filled part shows it through its right anchor,
    // so 0.25 is a quarter of the width.
    slider.Set(0.25f, false);
    EXPECT_TRUE(heard.empty());
    EXPECT_EQ(slider.fill->Where().anchorMax.x, 0.25f);
    // The bar is 600 units wide. Landing in the middle reports 0.5, two moves of 75 units report
    // 0.625 and 0.75, and the release changes nothing, which makes three calls. Sliding 40 units
    // off the bar upwards doesn't matter.
    Drag(Centre, Centre + Vec2(150, 40) * Scale, 2);
    ASSERT_EQ(heard.size(), 3u);
    EXPECT_NEAR(heard[0], 0.5f, 1e-3f);
    EXPECT_NEAR(heard[2], 0.75f, 1e-3f);
}

TEST_F(UiTest, OneToggleOfAGroupIsOn) {
    std::vector<Toggle*> toggles;
    for (int i = 0; i < 3; ++i) {
        Image& box = Ui::Box(canvas, "Choix",
                             {.place = At(Anchor::Centre, {100, 100}, {float(i) * 150, 0}), .catchesTouches = true});
        toggles.push_back(&box.AddSibling<Toggle>());
        // Equal numbers tie the three toggles together, so that switching one on switches the
        // others off.
        toggles[size_t(i)]->group = 1;
        toggles[size_t(i)]->mark = Ui::Box(box, "Marque");
    }
    // The last tap hits the toggle that is already on: within a group it must stay on rather than
    // leave none chosen.
    for (int tapped : {0, 2, 2}) {
        Tap(Middle(*toggles[size_t(tapped)]));
        for (int i = 0; i < 3; ++i) {
            EXPECT_EQ(toggles[size_t(i)]->On(), i == tapped);
            EXPECT_EQ(toggles[size_t(i)]->mark->Enabled(), i == tapped);
        }
    }
}

TEST_F(UiTest, FingersMayMissSmallControlsByALittle) {
    auto add = [this](const char* name, Vec2 size, float x) -> Button& {
        // Sizes and positions are given in pixels here, hence the division. The small buttons
        // cover -10 to 10 and 30 to 50, the large one -230 to -30.
        return Ui::Button(canvas, name, {.place = At(Anchor::Centre, size / Scale, {x / Scale, 0})});
    };
    // Lies under everything and catches touches without listening to them, so a near miss hits
    // this first and must still be passed on to a button.
    Ui::Box(canvas, "Fond", {.catchesTouches = true});
    std::string clicked;
    add("Petit", {20, 20}, 0).Clicked.Add([&] { clicked += "small "; });
    add("Autre", {20, 20}, 40).Clicked.Add([&] { clicked += "other "; });
    add("Grand", {200, 200}, -130).Clicked.Add([&] { clicked += "large "; });
    // The nearest button wins: 18 is 8 pixels from the small one and 12 from the other, 22 the
    // reverse. At 66 the distance is 16, still close enough, and at 72 it is 22.
    for (float x : {0.0f, 18.0f, 22.0f, 66.0f, 72.0f, -18.0f, -31.0f}) Tap(Centre + Vec2(x, 0));
    EXPECT_EQ(clicked, "small small other other small large ");  // 72 is too far from every button

    clicked.clear();
    // A graphic of a higher canvas covers the buttons. The help for near misses must not reach
    // through it.
    Ui::Box(Ui::Root("Voile", 200), "Voile", {.catchesTouches = true});
    Tap(Centre + Vec2(18, 0));
    EXPECT_EQ(clicked, "");
}

}  // namespace
}  // namespace Vorlane
