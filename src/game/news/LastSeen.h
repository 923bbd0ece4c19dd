#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "services/EncryptedLocalStoreUtil.h"

// How far the player has read a list, newest first. The device remembers it, not the server.

template <class Item>
void rememberLastSeen(std::string_view key, const std::vector<Item>& items) {
    if (!items.empty())
        EncryptedLocalStoreUtil::setLocalDataSoon({{std::string(key), std::to_string(*items.front().id)}});
}

// All, if the last one that was seen has gone.
template <class Item>
int countUnread(std::string_view key, const std::vector<Item>& items) {
    const std::string lastSeen = EncryptedLocalStoreUtil::getLocalData(key).value_or("");
    const auto seen =
        std::ranges::find_if(items, [&](const Item& item) { return std::to_string(*item.id) == lastSeen; });
    return static_cast<int>(seen - items.begin());
}
