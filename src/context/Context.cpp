#include "context/Context.h"

Context::~Context() {
    ending.dispatch();
    // The youngest first: it may still lean on those that were there before it.
    while (!owned_.empty()) {
        std::shared_ptr<void> last = std::move(owned_.back());
        owned_.pop_back();
    }
}
