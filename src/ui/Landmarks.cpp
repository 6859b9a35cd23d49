/*
 * Keeps the registered parts by name in one shared map; `Find` leaves out those that are destroyed
 * or inactive at the moment of the call.
 */
#include "ui/Landmarks.h"

#include <map>

#include "engine/World.h"

namespace Vorlane {
namespace {

struct Map {
    std::map<std::string, std::vector<Ref<Rect>>> places;
};

}  // namespace

void Landmarks::Set(const std::string& name, std::initializer_list<Ref<Rect>> parts) {
    The<Map>().places[name] = parts;
}

std::vector<Rect*> Landmarks::Find(const std::string& name) {
    std::vector<Rect*> found;
    // An unknown name gets an empty entry here, so the result is empty too.
    for (const Ref<Rect>& part : The<Map>().places[name])
        if (part && part->Object().Active()) found.push_back(part);
    return found;
}

}  // namespace Vorlane
