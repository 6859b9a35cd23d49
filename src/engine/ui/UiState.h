#pragma once
// The state of one world's interface: its active objects in drawing order, pending layouts, and what each finger
// touches. For the files of this folder only.

#include <array>
#include <vector>

#include "engine/Gpu.h"
#include "engine/Input.h"
#include "engine/UiWorld.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Controls.h"
#include "engine/ui/Layout.h"

namespace Vorlane {

/// A copy of a graphic drawn behind it, for Shadow and Outline. `last…`: the component's values at the last Update().
struct GraphicCopy {
    uint64_t effect;  // the id of its component
    const Color* color;
    const Vec2* offset;
    bool fourTimes;
    int picture;
    Color lastColor;
    Vec2 lastOffset;
};

/// A mask over a part of the tree: a rectangle or the shape of an image, within the mask `outer`.
struct UiClip {
    int outer = -1, picture = -1;
    Rect* rect = nullptr;
    Image* shape = nullptr;  // null: the rectangle
    Area bounds;             // pixels, already clipped by all outer masks
    Area solid;              // pixels in here aren't clipped; updated for each canvas that is built
};

/// One active object below a canvas.
struct UiItem {
    SceneObject* object = nullptr;
    SceneObject* parentObject = nullptr;  // null for the object of a root canvas
    Rect* rect = nullptr;
    Graphic* graphic = nullptr;
    CanvasGroup* group = nullptr;
    LinearGroup* layout = nullptr;
    AspectFitter* aspect = nullptr;
    const Label* label = nullptr;
    const Selectable* selectable = nullptr;
    uint64_t path = 0;  // a hash of the names down to it
    int parent = -1;    // the nearest item with a rectangle
    int picture = -1;   // the canvas that it is drawn with
    int clip = -1;
    int control = -1;  // the nearest item with a Selectable, itself included
    int firstCopy = 0, copies = 0;
    bool isField = false;     // its Selectable is an InputField
    bool deliberate = false;  // its Selectable needs DeliberateTaps
    bool arranged = false;    // its parent lays it out
    bool touchable = true;    // false below a CanvasGroup that lets touches through
    bool hidden = false;      // a mask that doesn't show its shape
    bool moved = false;       // in the last Update()
};

/// A part of a canvas that is drawn with one draw call.
struct CanvasBatch {
    struct Shape {
        const Texture* texture = nullptr;
        Mat4 toShape{1};  // pixels to units from the lower left corner
        Vec2 size{0};
        Vec4 border{0}, uvBorder{0};  // drawn and in the picture; left, bottom, right, top
        Area uv{0, 0, 1, 1};
        bool operator==(const Shape&) const = default;
    };
    const Texture* texture = nullptr;
    Area clip;
    std::array<Shape, 2> shapes;
    int shapeCount = 0;
    size_t first = 0, count = 0;
    int paints = 0;  // a set of Paint
    bool rims = false;
    float area = 0;                                       // pixels; while it is being built
    int clipIndex = -1, firstPiece = -1, lastPiece = -1;  // while it is being built
};

/// One graphic's triangles, in a chain with the others of its batch.
struct CanvasPiece {
    const UiMesh* mesh;
    uint32_t firstVertex;
    int next;
};

/// A canvas as it was drawn last.
struct CanvasPicture {
    CanvasPicture();

    Canvas* canvas = nullptr;
    int order = 0;
    std::vector<int> items;  // those with a graphic, the topmost last
    uint64_t contents = 0;   // a hash of which graphics and masks there are
    bool changed = true;

    std::vector<UiVertex> vertices;
    std::vector<uint32_t> triangles;
    std::vector<CanvasBatch> batches;
    Gpu::Geometry geometry;
    bool uploaded = false;
};

/// Everything that could be touched in a frame, the topmost first.
struct TouchSnapshot {
    struct Target {
        uint64_t object = 0;    // id of the graphic's object
        uint64_t control = 0;   // id of its control's object
        uint64_t textHash = 0;  // of its control's texts
        uint64_t identity = 0;  // recognises a control after its list was built again with new objects
        Area area;              // pixels
        bool enabled = true;    // neither faded out nor disabled
        bool operator==(const Target&) const = default;
    };
    double since = 0;  // real seconds
    std::vector<Target> targets;
};

/// A control for deliberate taps only, in the place where it stands.
struct StandingControl {
    TouchSnapshot::Target target;  // as it was when it came to stand there
    double since = 0;              // real seconds
    double restsSince = 0;         // earlier than `since` if it has only waited for the server
    bool open = false;             // the fingers have rested since then, or it was seen long enough
    int tapsBefore = 0;            // taps there just before it came
    bool pressedBefore = false;    // the last of them pressed this very button
};

/// One finger, or the hovering mouse.
struct Finger {
    Pointer pointer;
    bool down = false;
    bool hovers = false;   // the mouse: also hovers while not pressed
    bool mayPress = true;  // false: it drags, or the player can't have meant what it hits
    Ref<SceneObject> pressed, clicked, dragged, hovered;
    Ref<SceneObject> touched;  // what it came down on
    Area touchedArea;          // pixels, as large as it was then
    Ref<InputField> field;     // had the focus when it came down
    double at = 0;             // when it last did something
    Vec2 restsAt{0};           // where it last stopped; changes only with visible movement
    double movedAt = 0;
};

struct UiWorld::State {
    State() { mouse.hovers = true; }
    /// Whether no CanvasGroup above disables the object, as of the last Update().
    static bool GroupsAllow(const SceneObject& object);
    /// Whether it has been drawn since it was enabled, and wasn't faded out in the last Update().
    static bool WasSeen(const Graphic& graphic);

    // --- the tree, in UiWorldTree.cpp ---
    /// Updates everything below. Cheap when nothing changed, so call it freely.
    void Update();
    bool SameTree() const;
    void ReadTree();
    bool AddPicture(Canvas& canvas);
    void CheckChildren(UiItem& item, uint64_t children);
    void CheckContents(CanvasPicture& picture) const;
    void UpdateItem(UiItem& item);
    bool UpdatePosition(UiItem& item, const UiItem* parent);
    void UpdateClip(UiClip& clip);
    void UpdateCopy(GraphicCopy& copy);
    bool RootMoved(const UiItem& item) const;
    void MarkResized(UiItem& item);
    void UpdateAlpha(UiItem& item, const UiItem* parent);

    std::vector<Canvas*> canvases;  // enabled ones, in the order they appeared
    std::vector<UiItem> items;
    std::vector<GraphicCopy> copies;
    std::vector<UiClip> clips;
    std::vector<CanvasPicture*> pictures, drawingOrder;  // in tree order; in drawing order
    bool treeChanged = true, treeWasRead = false;
    bool anyResized = false;

    // --- layout, in Layout.cpp ---
    void Arrange();
    void NotifyResized();
    std::vector<Ref<Rect>> pendingLayouts;

    // --- touches, in UiWorldPointers.cpp ---
    /// Calls `visit` for every graphic of the canvases that receive touches, the topmost first, until it returns false.
    template <class F>
    void ForEachFromTop(F visit) {
        Update();
        ForEachUpdated(visit);
    }
    template <class F>
    void ForEachUpdated(F visit) {  // the same, when Update() has just run
        for (size_t i = drawingOrder.size(); i-- > 0;) {
            const CanvasPicture& picture = *drawingOrder[i];
            if (!picture.canvas->receivesTouches) continue;
            for (size_t j = picture.items.size(); j-- > 0;)
                if (!visit(items[size_t(picture.items[j])])) return;
        }
    }
    bool Catches(const UiItem& item, Vec2 pixel) const;
    static Area BoxOf(const Rect& rect);
    float MissedBy(const UiItem& item, Vec2 pixel) const;
    SceneObject* Topmost(Vec2 pixel);
    SceneObject* ObjectUnder(const Finger& finger);
    bool Covered(const SceneObject& object, Vec2 pixel);
    Finger& FingerOf(const Touch& touch);
    void HandleTouch(const Touch& touch);
    void Begin(Finger& finger);
    bool IsDragged(const SceneObject* object, double at) const;
    void TakeOver(SceneObject& dragged);
    void Move(Finger& finger);
    void End(Finger& finger, bool taps);
    void Hover(Finger& finger, SceneObject* over);
    void HandleMouse();
    std::vector<Finger> fingers;
    std::vector<uint64_t> glidingLists;  // the ids of the scroll views that moved in the last frame
    Finger mouse;                        // hovers, and presses with its button

    // --- what the player has seen, in UiWorldSnapshots.cpp ---
    /// Call after each layout.
    void TakeSnapshot();
    /// Whether a touch at that time was meant for what it hits. Null: it hits nothing.
    bool WasMeant(const SceneObject* hit, Vec2 pixel, double at);
    bool HadTimeToSee(const UiItem* item, Vec2 pixel, double at) const;
    bool FingersRested(double since, double at) const;
    bool IsOpen(const StandingControl& control, Vec2 pixel, double at) const;
    bool WasTappedLast(Vec2 pixel) const;
    StandingControl* FindStanding(const TouchSnapshot::Target& target);
    void ListStanding(double now);
    bool IsCovered(const TouchSnapshot::Target& control) const;
    /// Call for each finger that comes down.
    void RecordLanding(Vec2 pixel, double at);
    void RecordTap(const SceneObject& control, double at);
    int CountTapsBefore(const TouchSnapshot::Target& control, double now) const;
    bool WasLastPressed(const TouchSnapshot::Target& control) const;
    void HashTexts();
    TouchSnapshot::Target Describe(const UiItem& item) const;
    const UiItem* FindItem(uint64_t objectId) const;
    bool WouldHitSame(const TouchSnapshot& snapshot, const UiItem* hit, Vec2 pixel) const;
    bool WasTapped(const UiItem& control, double since) const;
    std::vector<uint64_t> textHashes;      // of each item and those below it
    std::vector<TouchSnapshot> snapshots;  // kept for a moment, the oldest first
    size_t snapshotCount = 0;              // entries in use; the others are kept for reuse
    std::vector<TouchSnapshot::Target> currentTargets;
    struct Tap {
        uint64_t object = 0, identity = 0;
        double at = -1e9;
    };
    std::vector<Tap> taps;  // controls that were clicked just now
    Tap lastTap;
    std::vector<StandingControl> standing, standingNow;
    StandingControl lastPressed{.since = -1e9};  // since its press
    double lastLanding = 0;                      // when a finger last came down
    Vec2 landedAt{0};                            // and where, in pixels
    int landingsThere = 0;                       // in a row

    // --- drawing, in CanvasBuilder.cpp and CanvasPainter.cpp ---
    void Build(CanvasPicture& picture);
    void Paint();
    std::vector<CanvasPiece> pieces;    // of the canvas that is being built
    std::vector<uint16_t> lastBatches;  // by screen cell: the last batch that drew there, counted from 1
};

/// The borders of a nine-slice: left, bottom, right, top in units, and the same as shares of the texture. The drawn
/// borders shrink together when the rectangle is too small for them.
struct ImageSlices {
    Vec4 drawn{0}, inPicture{0};
    Area uv;
};
ImageSlices SlicesOf(const Sprite& sprite, float multiplier, Vec2 size);

/// The interface of the current world, or null while a world is being taken down.
UiWorld::State* CurrentUi();
/// Call when a component that Update() reads was added, removed, enabled or disabled.
void UiTreeChanged();

/// The object's own Rect; faster than Get<Rect>().
Rect* RectOf(const SceneObject& object);
/// The smallest upright box of pixels around an area.
Area BoxAround(const Mat4& toPixels, Area area);
std::optional<Vec2> ToLocal(const Mat4& toPixels, Vec2 pixel);
/// Enlarged to the size of a fingertip if it is smaller.
Area WithFingerReach(Area box);
/// The nearest object from there upwards that listens for one of these events.
SceneObject* ListenerAbove(SceneObject* object, unsigned kind);
/// Counts all changes of rectangles: a layout has settled when a pass leaves it unchanged.
uint64_t PlacesWritten();
/// A rectangle's size and place below a parent of that size and pivot.
Vec2 SizeIn(const Place& place, Vec2 parentSize);
Mat4 StepToParent(const Rect& rect, Vec2 parentSize, Vec2 parentPivot);

}  // namespace Vorlane
