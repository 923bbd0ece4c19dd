#pragma once

#include <vector>

#include "data/BuildingTypeDIO.h"

class DomainInfo;

// What a city may build and hold. The client's buttons and the server's answers both ask here.
namespace CityRules {

// A building as far as these rules look at it. One under construction has level 0.
struct Building {
    int typeId = 0;
    int level = 0;
};
using City = std::vector<Building>;

bool meets(const City& city, const Prerequisites& prerequisites);

// How many buildings of the type there may be at present; those that stand included, whatever they ask for.
int allowedInstances(const City& city, const BuildingTypeDIO& type);

// Gold that the headquarters and all storages hold together.
double goldCapacity(const City& city, const DomainInfo& rules);

}  // namespace CityRules
