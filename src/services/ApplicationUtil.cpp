/*
 * Tells the version and build time, and opens the game's page or the rating page through the
 * device, with ids and addresses taken from the constants.
 */
#include "services/ApplicationUtil.h"

#include "platform/Device.h"
#include "services/Constants.h"

std::string_view ApplicationUtil::getVersionLabel() {
    return VARN_VERSION;
}
// The moment this source file was compiled; an incremental build that skips it keeps the older
// time.
std::string_view ApplicationUtil::buildTime() {
    return __DATE__ " " __TIME__;
}

bool ApplicationUtil::hasGamePage() {
    return !theConstants().FACEBOOK_APP_PAGE_ID.empty();
}
void ApplicationUtil::openGamePage() {
    if (!hasGamePage()) return;
    const std::string& page = theConstants().FACEBOOK_APP_PAGE_ID;
    // The web address is used only if the link is not opened.
    if (!platform::device::services().openLink("fb://page/" + page))
        platform::device::openUrl("https://www.facebook.com/" + page);
}

namespace {
bool deviceHasRatingPage() {
    return platform::device::services().isSupported(platform::device::Service::ratingPage);
}
}  // namespace

bool ApplicationUtil::hasRatingPage() {
    return deviceHasRatingPage() || !theConstants().APP_URL_ANDROID.empty();
}
// Ask hasRatingPage first, as the address is not checked here.
void ApplicationUtil::openRatingPage() {
    if (deviceHasRatingPage())
        platform::device::services().openRatingPage(theConstants().APP_ID_ANDROID);
    else
        platform::device::openUrl(theConstants().APP_URL_ANDROID);
}
