#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/Task.h"
#include "engine/ui/Graphic.h"

namespace Vorlane {

class CardLight;

/// A collectible card, scaled to fit its parent. Small ones leave out text that would be unreadable. To show other
/// data, destroy it and create another.
class CollectibleCardView : public Component {
public:
    struct Data {
        std::shared_ptr<Sprite> art, emblem;  // the card's picture, its kingdom's emblem
        std::string name, role, rarityName, ability;
        std::string remoteArtKey;  // set while the picture has yet to be downloaded
        int rarity = 0;            // 0 common … 3 legendary
        int level = 0;
        int power = 0;          // PowerId
        bool sceneArt = false;  // the picture fills the card's whole height
        bool owned = false, selected = false;
        bool corners = true;  // show level and role in the upper corners
        bool isNew = false;   // shows "new" on the upper edge
        std::string gain;     // or what a duplicate gave: "+200 XP"
    };
    static constexpr Vec2 Size{600, 900};
    static constexpr float SmallUpTo = 320;  // cards up to this width, in units, use the small layout

    /// Returns the card's own rectangle, in the middle of `parent`.
    static Rect& Create(Component& parent, const Data& data);
    /// A card face down, as large as fits.
    static Rect& CreateBack(Component& parent);
    static std::shared_ptr<Sprite> FrameFor(int rarity, bool small = false);
    static Color Tone(int rarity);

    /// Loads pictures that don't ship with the game. If unset, cards keep their placeholder.
    static inline std::function<Task<std::shared_ptr<Sprite>>(std::string key)> AcquireRemoteArt;

    /// Tilts the card, -1 to 1 on both axes: the light moves and the picture shifts, for depth.
    void Lean(Vec2 towards);
    /// Shows what lies behind the card through it. Its texts stay readable. Call every frame: the card may be rebuilt.
    void SetOpacity(float opacity);

private:
    void OnLateFrame() override { Fit(); }
    void Fit();
    void Build();
    void AddPicture();
    void AddPower();
    void AddWords();
    void AddCorners();
    void AddCorner(const char* name, const std::string& text, Color ink, bool right);
    void AddStrip();
    void AddLock();
    Task<> LoadRemoteArt();
    void ShowPicture(const std::shared_ptr<Sprite>& sprite, bool wholeHeight);
    /// Epic and legendary frames leave less space for the picture and more for the texts.
    bool HasRichFrame() const { return data.rarity >= 2; }

    Data data;
    Ref<Graphic> edge, ground;  // covered by the picture and the frame
    Ref<Image> standIn;         // placeholder until the picture has loaded
    Ref<RawImage> picture;
    Ref<CardLight> light;
    Area pictureUv;
    Vec2 hostSize{-1};
    Vec2 lean{0};
    bool small = false, built = false;
};

/// Tilts the card towards a finger or the mouse on it. Add it to the card or to any of its parents.
class CardHoloTilt : public Component {
private:
    void OnFrame() override;
    Vec2 lean{0};
};

}  // namespace Vorlane
