/*
 * Plays a looping demonstration of a tap or pull over the pitch until the player begins a gesture.
 * Show looks for a piece and a drag that suit the current match, converts them from pixels to
 * canvas units and builds the ring, the hand and the mark. From then on OnFrame turns the elapsed
 * time into a pull and an opacity, and Place passes both to the three graphics. Place uses all
 * three, so they must exist before its first call.
 */
#include "guide/GestureHand.h"

#include <algorithm>
#include <cmath>

#include "base/Easing.h"
#include "engine/Time.h"
#include "engine/World.h"
#include "guide/PassAim.h"
#include "match_scene/ArenaSetup.h"
#include "match_scene/BallView.h"
#include "match_scene/MatchRunner.h"
#include "match_scene/MatchScript.h"
#include "match_scene/PionView.h"
#include "ui/GameUi.h"
#include "ui/UiExperiencePreferences.h"

namespace Vorlane {

using namespace Match::Runtime;

namespace {

constexpr int Order = MatchUi::HudOrder + 5;  // below the lesson's strip
constexpr Vec2 Fingertip{0.29f, 0.88f};       // position in the hand's picture, 0 to 1
constexpr float HandSize = 260, RingSize = 150;

}  // namespace

/// Draws dots from the piece to the finger, and an arrow in the shot's direction.
class GestureHand::PullMark : public Graphic {
public:
    Vec2 piece{0}, finger{0};
    float reach = 0;  // the arrow's length at full pull
    float share = 0;  // of the full pull
    Vec2 ball{0};
    std::optional<Vec2> receiver;  // for passes only

private:
    void Fill(UiMesh& mesh) override {
        const float pulled = Length(finger - piece);
        // Such a short pull has no useful direction, and a length of 0 would be divided by below.
        // For a tap the finger stays on the piece, so nothing is drawn.
        if (pulled < 10) return;
        if (receiver) DrawPass(mesh, *receiver - ball);
        const Vec2 back = (finger - piece) / pulled;
        // Starts at the ring's edge: a pull of 200 has dots at 75, 115, 155 and 195. The larger
        // dot underneath leaves a rim of 4.
        for (float at = RingSize / 2; at < pulled; at += 40) {
            Dot(mesh, piece + back * at, 13, GameUi::Line);
            Dot(mesh, piece + back * at, 9, Color::White);
        }
        Arrow(mesh, piece - back * (RingSize / 2 + 6), -back, share * reach);
    }

    /// Dots along the ball's path to the team-mate.
    void DrawPass(UiMesh& mesh, Vec2 way) const {
        // Ends at the edge of a ring around the receiver. At a distance of 400, 325 remain: a full
        // pull shows six dots, from 70 to 320, and half a pull only those at 70 and 120. If the
        // receiver is at the ball, the length is negative and the loop, with its division, doesn't
        // run.
        const float length = Length(way) - RingSize / 2;
        for (float at = 70; at < length * share; at += 50) {
            const Vec2 spot = ball + way / Length(way) * at;
            Dot(mesh, spot, 15, GameUi::Line);
            Dot(mesh, spot, 11, Color::Hex(0xFFE07A));
        }
    }

    void Dot(UiMesh& mesh, Vec2 middle, float radius, Color color) const {
        constexpr int corners = 16;
        const Color32 paint(color * GetColor());
        const uint16_t centre = mesh.Vertex(middle, paint);
        for (int i = 0; i < corners; ++i) {
            const float turn = 2 * Pi * float(i) / corners;
            mesh.Vertex(middle + radius * Vec2(std::cos(turn), std::sin(turn)), paint);
        }
        // A fan around the centre. It relies on the corners having the indices right after the
        // centre's; the remainder joins the last corner to the first.
        for (int i = 0; i < corners; ++i)
            mesh.Triangle(centre, uint16_t(centre + 1 + i), uint16_t(centre + 1 + (i + 1) % corners));
    }

    void Arrow(UiMesh& mesh, Vec2 from, Vec2 along, float length) const {
        const Vec2 across{-along.y, along.x};
        const float head = 62;
        // `out` enlarges the shape on all sides. The first call with 6 draws the rim, and the
        // second, with 0, covers its middle.
        const auto draw = [&](float out, Color color) {
            const Color32 paint(color * GetColor());
            const auto point = [&](float on, float off) {
                return mesh.Vertex(from + along * on + across * off, paint);
            };
            const uint16_t a = point(-out, -13 - out), b = point(-out, 13 + out), c = point(length, 13 + out),
                           d = point(length, -13 - out);
            mesh.Triangle(a, b, c), mesh.Triangle(a, c, d);
            const uint16_t left = point(length - out, 42 + 2 * out), right = point(length - out, -42 - 2 * out);
            mesh.Triangle(left, right, point(length + head + 2 * out, 0));
        };
        draw(6, GameUi::Line);
        draw(0, Color::Hex(0xFFE07A));
    }
};

namespace {

/// A gesture for the hand to show, in pixels.
struct Example {
    MatchScript::Drag drag;
    Vec2 ball{0};
    std::optional<Vec2> receiver;
};

/// Whether the player has started a gesture. A finger that is just being lifted doesn't count, nor one that selected a
/// piece and hasn't moved since.
bool BeginsToPlay(const std::vector<Touch>& before) {
    // At a height of 1080 pixels, a resting finger may drift by 54.
    const float tremble = 0.05f * Screen::Size().y;
    return std::ranges::any_of(Input::Touches(), [&](const Touch& touch) {
        if (!touch.IsDown()) return false;
        const auto known = std::ranges::find(before, touch.id, &Touch::id);
        // `known` may only be read if the finger was found, so the test for the end comes first.
        return touch.phase == TouchPhase::Began || known == before.end() ||
               Length(touch.position - known->position) > tremble;
    });
}

Vec2 PixelOf(const Component& thing) {
    return Vec2(Camera::Main()->WorldToScreen(thing.Object().Position()));
}

// Empty if PassAim finds no pass or the script can't turn it into a drag.
std::optional<Example> FindPass(const MatchRunner& runner, bool textAbove) {
    const auto aim = PassAim::Find(runner, textAbove);
    if (!aim) return {};
    const auto drag = MatchScript::Flick(aim->pionId, aim->direction.x, aim->direction.z, aim->power);
    if (!drag) return {};
    return Example{*drag, PixelOf(*runner.arena->Ball()), PixelOf(*runner.arena->FindPion(aim->receiverId))};
}

/// Finds a field player near the ball that can shoot towards the opponent's goal, preferably one that is pulled away
/// from the lesson's text.
std::optional<Example> FindShot(const MatchRunner& runner, bool textAbove) {
    const BallView& ball = *runner.arena->Ball();
    const auto way = [&ball](const PionView* pion) { return ball.Object().Position() - pion->Object().Position(); };
    auto team = runner.arena->OrderedTeam(runner.State().activeSlot);
    // For slot 0 the ball must lie at a greater x than the piece: at 5 and 2 the difference is 3
    // and the piece stays. For the other slot the product is -3, and it is removed.
    const float forwards = runner.State().activeSlot == 0 ? 1 : -1;  // never towards the own goal
    std::erase_if(team, [&](const PionView* pion) {
        return pion->role == Match::PlayerRole::Gardien || way(pion).x * forwards <= 0;
    });
    // Pairs compare their first part first, and false comes before true. So a piece on the
    // preferred side wins even if another one is closer to the ball; distance only decides within
    // a side.
    const auto best = std::ranges::min_element(
        team, {}, [&](const PionView* pion) { return std::pair((way(pion).z > 0) != textAbove, Length(way(pion))); });
    if (best == team.end()) return {};
    const auto drag = MatchScript::Flick((*best)->pionId, way(*best).x, way(*best).z, 0.6f);
    if (!drag) return {};
    return Example{*drag, PixelOf(ball)};
}

}  // namespace

GestureHand* GestureHand::Show(const MatchRunner& runner, Gesture kind, bool textAbove) {
    if (!Camera::Main()) return nullptr;
    // A tap also uses the shot's example, but only the piece where the drag starts. All reasons to
    // return null come before the canvas is created, so none is left behind.
    const auto example = kind == Gesture::Pass ? FindPass(runner, textAbove) : FindShot(runner, textAbove);
    if (!example) return nullptr;
    Canvas& canvas = Ui::Root("Geste du guide", Order);
    // Touches must reach what lies below, as the player is meant to copy the gesture there.
    canvas.receivesTouches = false;
    auto& gesture = canvas.AddSibling<GestureHand>();
    const Rect& screen = *canvas.Get<Rect>();
    gesture.pulls = kind != Gesture::Touch;
    // Without this, a finger still resting on the screen would end the demonstration in its first
    // frame.
    gesture.before.assign(Input::Touches().begin(), Input::Touches().end());
    gesture.piece = screen.ToLocal(example->drag.from).value_or(Vec2(0));
    gesture.finger = screen.ToLocal(example->drag.to).value_or(Vec2(0));

    PullMark& mark = Ui::Group(canvas, "Trait").AddSibling<PullMark>();
    mark.ball = screen.ToLocal(example->ball).value_or(Vec2(0));
    if (example->receiver) mark.receiver = screen.ToLocal(*example->receiver);
    // With the ball 500 away, the shaft is 325 long. It starts 81 from the piece and has a head of
    // 62, so the tip ends 32 short of the ball. The minimum of 60 applies to near balls.
    mark.reach = std::max(60.0f, Length(mark.ball - gesture.piece) - RingSize / 2 - 100);
    gesture.mark = mark;
    gesture.ring = Ui::Box(canvas, "Cercle", {.place = At(Anchor::Centre, Vec2(RingSize)), .sprite = Ui::Ring()});
    gesture.hand =
        Ui::Box(canvas, "Main", {.place = At(Anchor::Centre, Vec2(HandSize)), .sprite = MatchUi::Art("Guide/hand")});
    // Positions, scaling and mirroring now refer to the fingertip, so it stays on its point.
    gesture.hand->GetRect().SetPivot(Fingertip);
    // The hand is drawn right of its fingertip, where it would cover the piece that is pulled, or the ball.
    if (gesture.finger.x < gesture.piece.x) gesture.hand->Object().SetLocalScale({-1, 1, 1});
    gesture.ring->GetRect().SetPosition(gesture.piece);
    // Invisible until the first frame sets the real opacity.
    gesture.Place(0, 0);
    return &gesture;
}

void GestureHand::OnFrame() {
    constexpr float comes = 0.2f, pull = 0.7f, holds = 0.35f, lifts = 0.2f, rests = 0.5f;
    if (BeginsToPlay(before)) return Object().Destroy();
    // A still picture of the finished pull, fully visible.
    if (UiExperiencePreferences::ReducedMotion()) return Place(1, 1);
    elapsed = std::fmod(elapsed + Time::RealDelta(), comes + pull + holds + lifts + rests);
    // One round takes 1.95 seconds. At 0.55 the pull is half done, before easing; at 1.35 the hand
    // is half faded. From 1.45 it is invisible, which hides the jump back to the start.
    const float pulled = std::clamp((elapsed - comes) / pull, 0.0f, 1.0f);
    const float lifted = std::clamp((elapsed - comes - pull - holds) / lifts, 0.0f, 1.0f);
    Place(EaseOut(pulled), std::min(elapsed / comes, 1.0f) * (1 - lifted));
}

void GestureHand::Place(float pulled, float alpha) {
    const Vec2 tip = pulls ? Lerp(piece, finger, pulled) : piece;
    hand->GetRect().SetPosition(tip);
    hand->SetAlpha(alpha);
    ring->SetAlpha(alpha);
    const float scale = 1.15f - 0.15f * pulled;
    // A tap is shown by shrinking the hand from 1.15 to 1. The sign is kept, or a mirrored hand
    // would flip back.
    if (!pulls) hand->Object().SetLocalScale({std::copysign(scale, hand->Object().LocalScale().x), scale, 1});
    mark->piece = piece, mark->finger = tip;
    mark->share = pulled;
    mark->SetAlpha(alpha);
    // The mark's fields are plain values, so it has to be told that its mesh is out of date.
    mark->SetDirty();
}

}  // namespace Vorlane
