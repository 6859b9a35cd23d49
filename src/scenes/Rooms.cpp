#include "scenes/Rooms.h"

#include "collection/Collection.h"
#include "cups/Cups.h"
#include "guide/Guide.h"
#include "home/Home.h"
#include "laboratory/Laboratory.h"
#include "online/Online.h"
#include "ranked/Ranked.h"
#include "rewards/Rewards.h"
#include "shop/Shop.h"
#include "social/Social.h"
#include "world_map/WorldMap.h"

namespace Vorlane {

void RegisterRooms() {
    RegisterCollectionWindows();
    InstallOnlinePlay();
    RegisterHomeWindows();
    RegisterSocialWindows();
    RegisterRankedWindows();
    RegisterShopWindows();
    RegisterRewardWindows();
    RegisterLaboratory();
    RegisterGuide();
    RegisterCupWindows();
    RegisterWorldMap();
}

}  // namespace Vorlane
