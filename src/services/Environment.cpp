#include "services/Environment.h"

#include <algorithm>

#include "base/Error.h"
#include "base/Log.h"
#include "services/Constants.h"
#include "services/EncryptedLocalStoreUtil.h"

void Environment::setFullScreen(Size px) {
    fullScreenWidthPx = std::max(px.width, px.height);
    fullScreenHeightPx = std::min(px.width, px.height);
}

void Environment::setStageSize(Size px) {
    constexpr double leastWidth = 852, leastHeight = 639;

    stagePx = px;
    if (px.height == 640 && px.width > leastWidth) {  // one unit is exactly one pixel
        stageWidthDp = px.width;
        stageHeightDp = px.height;
    } else if (px.width * leastHeight >= px.height * leastWidth) {
        stageWidthDp = leastHeight * px.width / px.height;
        stageHeightDp = leastHeight;
    } else {
        stageWidthDp = leastWidth;
        stageHeightDp = leastWidth * px.height / px.width;
    }
    ONE_DP = px.height / stageHeightDp;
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
