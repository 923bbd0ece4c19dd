/*
 * Normalises the screen size, turns the stage's pixels into layout units, and keeps the device id
 * in memory and in the encrypted local store, all on one object that lives as long as the process.
 */
#include "services/Environment.h"

#include <algorithm>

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
        // A wide stage has its height pinned: 1920 by 1080 px gives 639 * 1920 / 1080 = 1136 by
        // 639 units, and ONE_DP is about 1.69.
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
    EncryptedLocalStoreUtil::setLocalDataSoon({{std::string(ConfigFileNameUtil::KEY_DEVICE_ID), id}});
    // Once raised, the flag stays up, whatever id comes later.
    isDeveloper = isDeveloper || theConstants().isDeveloperDevice(id);
    // Comes last, so that listeners already find the new id and flag.
    systemAdvertisingIdPopulated.dispatch();
}

std::optional<std::string> Environment::getDeviceIdValue() const {
    if (!deviceId_.empty()) return deviceId_;
    return EncryptedLocalStoreUtil::getLocalData(ConfigFileNameUtil::KEY_DEVICE_ID);
}

Environment& theEnvironment() {
    static Environment& environment =
        *new Environment;  // never destroyed: its signals may still be listened to
    return environment;
}
