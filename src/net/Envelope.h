#pragma once

#include <memory>
#include <string>

#include "net/MessageMap.h"
#include "wire/Codec.h"
#include "wire/Envelope.h"

// A message with its number around it, as it travels on every channel. Throws an Error if the map has no
// number for it; the log then says which `sender` wanted that.
Bytes inEnvelope(const MessageMap& map, wire::MessageView message, const std::string& sender);
// What is in it, as a record of this class. Throws an Error if it is none.
std::shared_ptr<void> takeOut(const wire::GenericMessage& envelope, const wire::MessageClass& type);

// Name and content for the log, where nobody wants to find a whole data file.
std::string logText(wire::MessageView message);
