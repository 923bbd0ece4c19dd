#pragma once

#include "base/JsonForward.h"
#include "wire/CityLayout.h"

// The plan of a computer-run city, from the list that comes with the login. What a plan must have and lacks
// throws a Json::exception.
wire::CityLayout readCityLayout(int id, const Json& entry);
