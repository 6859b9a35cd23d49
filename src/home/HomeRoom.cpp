#include "home/HomeRoom.h"

#include "home/LocalMatchWindow.h"
#include "home/TrainingMenu.h"

namespace Vorlane {

void RegisterHomeWindows() {
    Windows::Register<LocalMatchWindow>("local");
    Windows::Register<TrainingMenu>("training");
}

}  // namespace Vorlane
