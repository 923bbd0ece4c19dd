#pragma once

#include <map>
#include <vector>

#include "base/Json.h"
#include "context/Context.h"
#include "wire/CityLayout.h"

// The cities that nobody owns, as targets. The server names one by its id alone: their plans came with the
// login and are kept on the device.
class NpcCityManager : public Service {
public:
    using Service::Service;

    // Null if there is none of that id.
    const wire::CityLayout* getNpcCityById(int id) const;

    // --- The login tells the server what is here, and takes in what it has.
    // Only ids and versions, as this run has first read them.
    const std::vector<wire::CityLayout>& getNpcCityVersions();
    // With a list that cannot be read, the cities that are kept here stay in use.
    void compareSaveNpcCityVersions(const std::string& answer);

private:
    using Entries = std::map<int, Json>;  // as the server wrote them, by id
    static Entries entriesOf(const Json& cities);
    static Entries storedEntries();
    bool areHeld(const Entries& entries);
    Entries saveNpcCitiesFile(const Entries& news) const;

    std::vector<wire::CityLayout> npcCityVersions_;
    std::map<int, wire::CityLayout> npcCityMap_;
};
