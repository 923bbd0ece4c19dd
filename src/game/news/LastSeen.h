#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "services/EncryptedLocalStoreUtil.h"

// How far the player has read a list, newest first. The device remembers it, not the server.

template <class Item>
void rememberLastSeen(std::string_view key, const std::vector<Item>& items) {
    if (!items.empty()) EncryptedLocalStoreUtil::setLocalData(key, std::to_string(*items.front().id));
}

// All, if the last one that was seen has gone. Some may be no news to the player.
template <class Item, class IsNews>
int countUnread(std::string_view key, const std::vector<Item>& items, IsNews isNews) {
    const std::string lastSeen = EncryptedLocalStoreUtil::getLocalData(key).value_or("");
    int unread = 0;
    for (const Item& item : items) {
        if (std::to_string(*item.id) == lastSeen) break;
        unread += isNews(item);
    }
    return unread;
}
