#include "base/Log.h"

#include <iostream>

void trace(std::string_view message) { std::cerr << message << std::endl; }
