#include "services/Environment.h"

#include <algorithm>

#include "base/Error.h"
#include "base/Log.h"
#include "services/Constants.h"
#include "services/EncryptedLocalStoreUtil.h"

void Environment::setStageSize(Size screenPx) {
    constexpr double leastWidth = 852, leastHeight = 639;

    fullScreenWidthPx = std::max(screenPx.width, screenPx.height);
    fullScreenHeightPx = std::min(screenPx.width, screenPx.height);
    if (fullScreenHeightPx == 640 && fullScreenWidthPx > leastWidth) {  // one unit is exactly one pixel
        stageWidthDp = fullScreenWidthPx;
        stageHeightDp = fullScreenHeightPx;
    } else if (fullScreenWidthPx * leastHeight >= fullScreenHeightPx * leastWidth) {
        stageWidthDp = leastHeight * fullScreenWidthPx / fullScreenHeightPx;
        stageHeightDp = leastHeight;
    } else {
        stageWidthDp = leastWidth;
        stageHeightDp = leastWidth * fullScreenHeightPx / fullScreenWidthPx;
    }
    ONE_DP = fullScreenHeightPx / stageHeightDp;
}

void Environment::setDeviceId(const std::string& id) {
    deviceId_ = id;
    try {
        EncryptedLocalStoreUtil::setLocalData(ConfigFileNameUtil::KEY_DEVICE_ID, id);
    } catch (const Error& error) {
        trace(error.what());  // the next run will ask for it again
    }
    isDeveloper = isDeveloper || theConstants().isDeveloperDevice(id);
    systemAdvertisingIdPopulated.dispatch();
}

std::optional<std::string> Environment::getDeviceIdValue() const {
    if (!deviceId_.empty()) return deviceId_;
    try {
        return EncryptedLocalStoreUtil::getLocalData(ConfigFileNameUtil::KEY_DEVICE_ID);
    } catch (const Error&) {
        return {};
    }
}

Environment& theEnvironment() {
    static Environment& environment =
        *new Environment;  // never destroyed: its signals may still be listened to
    return environment;
}
