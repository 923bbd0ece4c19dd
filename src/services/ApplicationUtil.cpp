#include "services/ApplicationUtil.h"

std::string_view ApplicationUtil::getVersionLabel() {
    return VARN_VERSION;
}
std::string_view ApplicationUtil::buildTime() {
    return __DATE__ " " __TIME__;
}
