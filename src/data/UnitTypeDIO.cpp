#include "data/UnitTypeDIO.h"

#include "data/SpecificInfo.h"

bool GenericUnitTypeDIO::isFlying() const {
    return specificInfo.has(AbilitySpecificInfoType::FLYING);
}
