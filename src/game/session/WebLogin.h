#pragma once

#include "context/Command.h"
#include "net/Alerts.h"
#include "wire/AccountMessages.h"

class ChatServerConnection;
class ConfigurationFileService;
class DocumentConfiguration;
class GameServerConnection;
class NpcCityManager;
class PaymentsManager;
class ShippingLoggerTarget;
class SignIns;
class UserIdentificationManager;
struct UserInfo;
class WebApi;

// The first step of every run: says who plays and which data files are here, and gets back the account, its
// settings, newer files and texts, and the addresses of the game and chat servers.
class WebAuthenticateCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute();

private:
    wire::AuthenticationMessage request() const;
    void addSignIns(wire::AuthenticationMessage& message) const;
    void process(const wire::WebAuthResponseMessage& answer);
    void refuse(const wire::WebAuthResponseMessage& answer);
    void fail(ReloadGameEvent::DebugCode step);
    void adopt(const wire::WebAuthResponseMessage& answer);
    void adoptTexts(const wire::ClientConfiguration& config);

    static int newest_;  // a login that was asked for again counts only once
    Needs<Alerts> alerts{this};
    Needs<ChatServerConnection> chat{this};
    Needs<ConfigurationFileService> files{this};
    Needs<DocumentConfiguration> configuration{this};
    Needs<GameServerConnection> game{this};
    Needs<NpcCityManager> npcCities{this};
    Needs<PaymentsManager> payments{this};
    Needs<ShippingLoggerTarget> shipping{this};
    Needs<SignIns> signIns{this};
    Needs<UserIdentificationManager> account{this};
    Needs<UserInfo> user{this};
    Needs<WebApi> web{this};
};

// Takes in the data files that came with a login. They replace the kept ones only if the game can be played
// with them; else all stays as it was, and the next login asks for all of them again.
[[nodiscard]] bool adoptGameData(Context& context, const wire::ClientConfiguration& config);
