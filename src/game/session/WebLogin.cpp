#include "game/session/WebLogin.h"

#include <charconv>

#include "base/Clock.h"
#include "base/DateTimeUtil.h"
#include "base/Error.h"
#include "base/JsonRead.h"
#include "base/Log.h"
#include "base/PText.h"
#include "data/DomainInfo.h"
#include "data/GameDataFiles.h"
#include "game/account/AccountLinks.h"
#include "game/account/SignIns.h"
#include "game/phone/PaymentsManager.h"
#include "game/session/GameLogin.h"
#include "game/session/UserIdentificationManager.h"
#include "game/session/UserSettings.h"
#include "game/targets/NpcCityManager.h"
#include "net/ServerConnection.h"
#include "net/WebApi.h"
#include "services/AnalyticsUtil.h"
#include "services/ApplicationUtil.h"
#include "services/ConfigurationFileService.h"
#include "services/Constants.h"
#include "services/DocumentConfiguration.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/ShippingLoggerTarget.h"

using namespace ConfigFileNameUtil;
using wire::ResultCodes;

int WebAuthenticateCommand::newest_ = 0;

void WebAuthenticateCommand::execute() {
    const auto self = std::static_pointer_cast<WebAuthenticateCommand>(keepAlive());
    web->post<wire::WebAuthResponseMessage>(
        request(), [self, number = ++newest_, turn = account->firstLogin()](const auto* answer) {
            if (number != newest_) return;
            if (!answer) return self->fail(ReloadGameEvent::LOGIN_REFUSED);
            try {
                self->process(*answer);
            } catch (const Error& error) {
                // Nobody shall look at the loading screen for ever.
                log(LoggerContexts::GAME, error.what());
                self->dispatch(ReloadGameEvent::RELOAD_GAME, {ReloadGameEvent::LOGIN_WITHOUT_CONFIGURATION});
            }
        });
}

wire::AuthenticationMessage WebAuthenticateCommand::request() const {
    wire::AuthenticationMessage message;
    account->sign(message);
    addSignIns(message);
    for (const auto& [name, version] : files->getConfigFileVersions()) {
        wire::ClientConfigFile& file = message.configVersions.emplace_back();
        file.name = name;
        file.version = version;
    }
    message.npcCities = npcCities->getNpcCityVersions();
    message.languageId = 1;
    message.i18nVersion = files->versionOf(KEY_CONFIG_FILE_NAME_LANGUAGE);
    message.paymentPlatform = wire::PaymentPlatform::ANDROID;
    message.clientVersion = std::string(ApplicationUtil::getVersionLabel());
    message.dummyTrackingId = AnalyticsUtil::getTrackingId();
    return message;
}

void WebAuthenticateCommand::addSignIns(wire::AuthenticationMessage& message) const {
    using Platform = SignIns::Platform;
    if (const auto& facebook = signIns->session(Platform::facebook)) {
        std::int64_t id = 0;
        const char* const end = facebook->id.data() + facebook->id.size();
        if (std::from_chars(facebook->id.data(), end, id).ptr == end) {
            message.fbId = id;
            message.fbToken = facebook->token;
        }
    }
    if (const auto& google = signIns->session(Platform::googlePlayGames)) message.googleId = google->id;
    if (const auto& gameCenter = signIns->session(Platform::gameCenter))
        message.gameCenterId = gameCenter->id;
}

void WebAuthenticateCommand::process(const wire::WebAuthResponseMessage& answer) {
    if (answer.resultCode != ResultCodes::RESULT_SUCCESS) return refuse(answer);
    if (!answer.config) return fail(ReloadGameEvent::LOGIN_WITHOUT_CONFIGURATION);
    if (!account->updateUser(*answer.config->user)) return fail(ReloadGameEvent::LOGIN_WITHOUT_ACCOUNT);
    adopt(answer);
}

void WebAuthenticateCommand::refuse(const wire::WebAuthResponseMessage& answer) {
    switch (answer.resultCode) {
        case ResultCodes::GAME_UNDER_MAINT:
            return alerts->maintenance();
        case ResultCodes::CLIENT_UPDATE_REQUIRED:
            return alerts->updateRequired();
        case ResultCodes::USER_MERGE_REQUIRED:
            if (answer.mergeUsers.size() < 2) return fail(ReloadGameEvent::LOGIN_WITHOUT_CHOICE);
            return dispatch(MergeUsersEvent::MERGE_USERS, {answer.mergeUsers});
        // These speak of the account itself, so it is of no use here any more. But a sign-in may still lead
        // to the city.
        case ResultCodes::NO_SUCH_USER:
        case ResultCodes::INVALID_GAME_TOKEN:
        case ResultCodes::NO_SUCH_WEB_USER:
        case ResultCodes::WEB_USER_INACTIVE:
            if (!account->gameProfile()) break;
            account->setAccountAside();
            return dispatch(ReloadGameEvent::RELOAD_GAME, {ReloadGameEvent::LOGIN_REFUSED});
        default:
            break;
    }
    fail(ReloadGameEvent::LOGIN_REFUSED);
}

// The next start tries the account again, without what may be to blame.
void WebAuthenticateCommand::fail(ReloadGameEvent::DebugCode step) {
    signIns->endAll();
    dispatch(ReloadGameEvent::RELOAD_GAME, {step});
}

void WebAuthenticateCommand::adopt(const wire::WebAuthResponseMessage& answer) {
    const wire::ClientConfiguration& config = *answer.config;
    user->webServerTimestamp = *answer.timestamp;
    user->userSettings = settingsFromText(*answer.clientSettings);
    dispatch(ApplyUserSettingsEvent::APPLY);
    shipping->initShippingVariables(std::to_string(*config.user->id), theClock().wallTime());

    npcCities->compareSaveNpcCityVersions(*config.npcCities);
    if (!adoptGameData(context(), config))
        return dispatch(ReloadGameEvent::RELOAD_GAME, {ReloadGameEvent::LOGIN_WITHOUT_CONFIGURATION});
    adoptTexts(config);

    configuration->setParameter(
        DocumentConfiguration::LOGIN_TIME,
        DateTimeUtil::getFormattedDateAndTimeDescendingOrder(DateTimeUtil::utcDate(theClock().wallTime())));
    configuration->setParameter(DocumentConfiguration::SERVER_URL, *config.serverIp);
    configuration->setParameter(DocumentConfiguration::SERVER_PORT, std::to_string(config.serverPort));
    if (!config.chatHost->empty()) {
        theConstants().chatHost = *config.chatHost;
        theConstants().chatPort = *config.chatPort;
    }
    payments->takeUp(answer.nonConsumedAndroidPayments);
    chat->disconnect();
    game->disconnect();
    dispatch(ClientEvent::CONNECT_TO_GAME_SERVER);
}

bool adoptGameData(Context& context, const wire::ClientConfiguration& config) {
    const auto read = [&](std::string_view name) {
        for (const wire::ClientConfigFile& file : config.configFiles)
            if (file.value && *file.name == name) return parseJson(*file.value, name);
        return readJSONFromFile(name);
    };
    try {
        context.get<DomainInfo>().init({read(KEY_CONFIG_FILE_NAME_DOMAIN), read(KEY_CONFIG_FILE_NAME_CLIENT),
                                        read(KEY_CONFIG_FILE_NAME_VISUAL),
                                        read(KEY_CONFIG_FILE_NAME_ACHIEVEMENT)});
    } catch (const std::exception& error) {
        log(LoggerContexts::GAME, std::string("The game data cannot be used: ") + error.what());
        for (const std::string_view file : {KEY_CONFIG_FILE_NAME_DOMAIN, KEY_CONFIG_FILE_NAME_CLIENT,
                                            KEY_CONFIG_FILE_NAME_VISUAL, KEY_CONFIG_FILE_NAME_ACHIEVEMENT})
            EncryptedLocalStoreUtil::removeLocalData(file);
        return false;
    }
    std::vector<KeptFile> news;
    for (const wire::ClientConfigFile& file : config.configFiles)
        if (file.value) news.push_back({*file.name, *file.value, *file.version});
    context.get<ConfigurationFileService>().saveConfigFiles(news);
    return true;
}

void WebAuthenticateCommand::adoptTexts(const wire::ClientConfiguration& config) {
    const std::string name(KEY_CONFIG_FILE_NAME_LANGUAGE);
    const auto install = [](const auto& texts) {
        try {
            theTexts().install(Languages::ENGLISH, texts());
            return true;
        } catch (const std::exception& error) {
            log(LoggerContexts::GAME, std::string("The texts cannot be read: ") + error.what());
            return false;
        }
    };
    if (!config.i18n->empty() && install([&] { return parseJson(*config.i18n, name); }))
        files->saveConfigFiles({{name, *config.i18n, *config.i18nVersion}});
    else
        install([&] { return readJSONFromFile(name); });
}
