#pragma once

#include "context/Command.h"
#include "wire/Messages.h"

// The first step of every run: says who plays and which data files are here, and gets back the account, its
// settings, newer files and texts, and the addresses of the game and chat servers.
class WebAuthenticateCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute();

private:
    wire::AuthenticationMessage request() const;
    void process(const wire::WebAuthResponseMessage& answer);
    void refuse(const wire::WebAuthResponseMessage& answer);
    void adopt(const wire::WebAuthResponseMessage& answer);
    void readNpcCities(const std::string& text);
    bool readGameData();

    static int newest_;  // a login that was asked for again counts only once
};
