/*
 * Gathers the registration calls of the rooms in one function, so that a caller needs only
 * RegisterRooms. The calls take no arguments and hand no results to one another; whatever they
 * register is kept elsewhere.
 */
#include "scenes/Rooms.h"

#include "collection/CollectionRoom.h"
#include "cups/CupsRoom.h"
#include "guide/GuideRoom.h"
#include "home/HomeRoom.h"
#include "laboratory/Laboratory.h"
#include "online/OnlineRoom.h"
#include "ranked/RankedRoom.h"
#include "rewards/RewardsRoom.h"
#include "shop/ShopRoom.h"
#include "social/SocialRoom.h"
#include "world_map/WorldMapRoom.h"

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
