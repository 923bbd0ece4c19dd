#pragma once

#include "journey/Relay.h"
#include "net/MessageMap.h"
#include "wire/Disturbance.h"

// Makes a server of one that has gone mad: while it raves, what it has to say is changed on its way.
class MadServer {
public:
    explicit MadServer(Relay& relay) {
        relay.change = [this](wire::GenericMessage& envelope) {
            const bool isOfWeb = *envelope.type >= wire::MessageTypes::TYPE_WEB_AUTH_MSG &&
                                 *envelope.type <= wire::MessageTypes::TYPE_LIKE_US_RESPONSE_MSG;
            if (!isOfWeb) heard_.push_back(envelope);
            if (heard_.size() > 200) heard_.erase(heard_.begin());
            if (!raves) return;
            disturb(envelope, isOfWeb ? 30 : calm);
            if (*envelope.type == wire::WebAuthResponseMessage::messageType && random.upTo(2) == 0)
                disturbFiles(envelope);
        };
    }
    // As a madness of its own: the same number brings the same again.
    void begin(unsigned number) {
        random = Disturbance(number);
        heard_.clear();
    }
    bool raves = false;
    int calm = 300;  // one value in so many changes
    Disturbance random{1};

    // Something that was true once, or any message that a server has.
    Bytes anything() {
        if (random.upTo(2) == 0 && !heard_.empty()) {
            wire::GenericMessage envelope = heard_[random.upTo(static_cast<unsigned>(heard_.size()))];
            disturb(envelope, 50);
            return wire::encode(envelope);
        }
        const auto all = wire::allMessageClasses();
        while (true) {
            const wire::MessageClass& type = *all[random.upTo(static_cast<unsigned>(all.size()))];
            if (!serverMessageMap.classOf(type.number())) continue;  // no server says this
            const std::shared_ptr<void> made = type.make();
            random.disturb(type, made.get(), 2);
            try {
                return wire::inEnvelope({type, made.get()});
            } catch (const Error&) {
                // It lacks what no message may lack.
            }
        }
    }

private:
    void disturb(wire::GenericMessage& envelope, int calmness) {
        if (const wire::MessageClass* type = wire::messageClassOf(*envelope.type))
            envelope.data = random.disturbed(*type, *envelope.data, calmness);
    }

    // Most of what can stand in them does not keep anybody from the city.
    void disturbFiles(wire::GenericMessage& login) {
        auto answer = wire::decode<wire::WebAuthResponseMessage>(*login.data);
        wire::ClientConfiguration& config = answer.config.edit();
        for (wire::ClientConfigFile& file : config.configFiles)
            if (file.value) random.disturbText(file.value.edit());
        random.disturbText(config.npcCities.edit());
        try {
            login.data = wire::encode(answer);
        } catch (const Error&) {
            // It lacked what no message may lack already before.
        }
    }

    std::vector<wire::GenericMessage> heard_;
};
