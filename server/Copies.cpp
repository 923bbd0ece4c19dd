#include "server/Copies.h"

#include <condition_variable>
#include <mutex>

#include "base/Log.h"

using namespace std::chrono_literals;
namespace fs = std::filesystem;

namespace {

constexpr int kept = 3;

// "accounts-copy-1.db" is the newest. 0 is one that is being written.
fs::path nameOf(const fs::path& store, int number) {
    fs::path name = store;
    return name.replace_filename(store.stem().string() + "-copy-" + std::to_string(number) +
                                 store.extension().string());
}

bool isTimeForOne(const fs::path& store) {
    const std::vector<fs::path> copies = Copies::of(store);
    if (copies.empty()) return true;
    const auto age = fs::file_time_type::clock::now() - fs::last_write_time(copies.front());
    return age > 1h || age < 0h;  // made while the clock was ahead
}

}  // namespace

Copies::Copies(Database& database, const fs::path& store)
    : thread_([&database, store](const std::stop_token& end) {
          std::mutex mutex;
          std::condition_variable_any pause;
          std::unique_lock lock(mutex);
          while (!pause.wait_for(lock, end, 1min, [&] { return end.stop_requested(); })) {
              try {
                  if (isTimeForOne(store)) make(database, store, end);
              } catch (const std::exception& error) {
                  trace(std::string("The accounts could not be copied: ") + error.what());
              }
          }
      }) {}

std::vector<fs::path> Copies::of(const fs::path& store) {
    std::vector<fs::path> found;
    for (int number = 1; number <= kept; ++number)
        if (fs::exists(nameOf(store, number))) found.push_back(nameOf(store, number));
    return found;
}

void Copies::make(Database& database, const fs::path& store, std::stop_token end) {
    const fs::path written = nameOf(store, 0);
    if (!database.copyTo(written, end)) return;
    for (int number = kept; number > 1; --number)
        if (fs::exists(nameOf(store, number - 1)))
            fs::rename(nameOf(store, number - 1), nameOf(store, number));
    fs::rename(written, nameOf(store, 1));
}
