#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/Task.h"
#include "engine/ui/Graphic.h"

namespace Vorlane {

class CardLight;

/// A collectible card, the same wherever one is shown: it fills its parent as well as it can. Small ones leave out what
/// couldn't be read. To show other data, destroy it and create another.
class CollectibleCardView : public Component {
public:
    struct Data {
        std::shared_ptr<Sprite> art, emblem;  // the card's picture, its kingdom's sign
        std::string name, role, rarityName, ability;
        std::string remoteArtKey;  // empty unless its picture is still to come
        int rarity = 0;            // 0 common … 3 legendary
        int level = 0;
        int power = 0;          // PowerId
        bool sceneArt = false;  // the picture fills the card's whole height
        bool owned = false, selected = false;
        bool corners = true;  // level and role stand in the upper ones
        bool isNew = false;   // says so on its upper edge
        std::string gain;     // or what a second one has brought: "+200 XP"
    };
    static constexpr Vec2 Size{600, 900};
    static constexpr float SmallUpTo = 320;  // units of width

    /// Returns the card's own rectangle, in the middle of `parent`.
    static Rect& Create(Component& parent, const Data& data);
    /// A card face down, as large as fits.
    static Rect& CreateBack(Component& parent);
    static std::shared_ptr<Sprite> FrameFor(int rarity, bool small = false);
    static Color Tone(int rarity);

    /// Where pictures come from that don't ship with the game. Unset, cards keep what they have.
    static inline std::function<Task<std::shared_ptr<Sprite>>(std::string key)> AcquireRemoteArt;

    /// Towards the finger, -1 to 1 in both directions: the light wanders over the card and the picture gains depth.
    void Lean(Vec2 towards);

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
    bool Precious() const { return data.rarity >= 2; }

    Data data;
    Ref<Image> standIn;  // until the picture is there
    Ref<RawImage> picture;
    Ref<CardLight> light;
    Area pictureUv;
    Vec2 hostSize{-1};
    Vec2 lean{0};
    bool small = false, built = false;
};

/// Lets the card lean towards a finger on it, or the mouse. Put it on the card or anything around it.
class CardHoloTilt : public Component {
private:
    void OnFrame() override;
    Vec2 lean{0};
};

}  // namespace Vorlane
