#pragma once
#include <map>
#include <optional>

#include "engine/World.h"
#include "player/PackFiles.h"

namespace Vorlane {

/// Pictures of player cards that the server publishes one by one: The<CardMedia>(). They come when a card is first
/// shown, and their files stay on the phone as long as there is room for them. Whoever shows a picture holds it; it
/// leaves the memory with the last of them. Cards in downloaded packs have theirs at once.
class CardMedia : public Tracked {
public:
    using Picture = std::shared_ptr<Sprite>;

    /// Null when there is none to be had; then nobody asks again for half a minute.
    Task<Picture> PictureOf(std::string cardId);
    /// What somebody else shows already, or a pack has brought.
    Picture Known(const std::string& cardId) const;

    static bool ValidId(std::string_view id);

private:
    static constexpr int64_t MostOnDisk = 256 << 20;
    static constexpr double Pause = 30;  // seconds after a failure

    struct Card {
        std::weak_ptr<Sprite> picture;
        Task<Picture> coming;
        double failedAt = -Pause;
    };
    Task<Picture> Load(std::string cardId);
    Task<Picture> Bring(PackFile file);
    Task<std::optional<PackFile>> FileOf(std::string cardId) const;

    std::map<std::string, Card> cards;
    PackFiles& files = The<PackFiles>();
    TaskGate gate{3};
};

}  // namespace Vorlane
