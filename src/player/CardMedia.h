#pragma once
#include <map>
#include <optional>

#include "engine/World.h"
#include "player/PackFiles.h"

namespace Vorlane {

/// Card pictures that the server publishes one by one: The<CardMedia>(). They are downloaded when first shown and
/// cached on the phone up to a size limit. A picture is freed with its last reference. Cards in downloaded packs have
/// theirs at once.
class CardMedia : public Tracked {
public:
    using Picture = std::shared_ptr<Sprite>;

    /// Null when there is none; then nothing is requested again for 30 s, unless the server can't be reached.
    Task<Picture> PictureOf(std::string cardId);
    /// The picture if it is in memory or in a pack, otherwise null.
    Picture Known(const std::string& cardId) const;

    static bool ValidId(std::string_view id);

private:
    static constexpr int64_t MostOnDisk = 256 << 20;
    static constexpr double Pause = 30;  // seconds after a failure

    struct Card {
        std::weak_ptr<Sprite> picture;
        Task<Picture> loading;
        double failedAt = -Pause;
    };
    Task<Picture> Load(std::string cardId);
    Task<Picture> Download(PackFile file);
    Task<std::optional<PackFile>> FileOf(std::string cardId) const;

    std::map<std::string, Card> cards;
    PackFiles& files = The<PackFiles>();
    TaskSemaphore downloads{3};  // at the same time
};

}  // namespace Vorlane
