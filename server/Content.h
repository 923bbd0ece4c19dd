#pragma once

#include <cstdint>
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "data/DomainInfo.h"
#include "wire/CityLayout.h"
#include "wire/SupportMessages.h"

// What the server hands out at login, and plays by itself: the data files, the texts and the computer-run
// cities.
class Content {
public:
    // Throws an Error that names the file if one cannot be read.
    explicit Content(const std::filesystem::path& folder);

    struct File {
        std::string name;  // as the client stores it
        std::string text;
        std::int32_t version;  // made from the text, so that a change reaches every client
    };
    const std::vector<File>& dataFiles() const { return dataFiles_; }
    const File& texts() const { return texts_; }
    const File& cities() const { return cities_; }
    const DomainInfo& rules() const { return rules_; }

    // The computer-run cities, from the smallest to the greatest.
    struct City {
        wire::CityLayout plan;
        int headquarters = 0;
        double loot = 0;
        int heroId = 0, heroLevel = 0;  // who defends it; 0: nobody
        std::string name{};
        int level = 0;  // in the ranking: what a player with such a headquarters usually has
        std::int64_t fame = 0;
    };
    const std::vector<City>& computerCities() const { return computerCities_; }
    const City* computerCity(std::int64_t id) const;
    // Worth an attack from such a headquarters: their own differ by at most so many levels.
    std::vector<const City*> citiesFor(int headquarters, int distance = 0) const;

    // What the inbox shows, the newest last.
    const std::vector<wire::Announcement>& news() const { return news_; }

    // How many gems a product of the store is worth.
    const std::map<std::string, std::int64_t>& gemPacks() const { return gemPacks_; }

private:
    std::vector<File> dataFiles_;
    File texts_, cities_;
    std::vector<City> computerCities_;
    std::vector<wire::Announcement> news_;
    std::map<std::string, std::int64_t> gemPacks_;
    DomainInfo rules_;
};
