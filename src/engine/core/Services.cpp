#include "engine/core/Services.h"

#include <algorithm>
#include <vector>

namespace engine {
namespace {

struct Entry {
  std::type_index type;
  std::shared_ptr<void> service;
};

// Never freed, since a service that still exists at exit may look for another one.
std::vector<Entry>& all = *new std::vector<Entry>;

auto Place(std::type_index type) {
  return std::find_if(all.begin(), all.end(), [type](const Entry& each) { return each.type == type; });
}

}  // namespace

void Services::Set(std::type_index type, std::shared_ptr<void> service) {
  if (const auto found = Place(type); found != all.end()) {
    found->service.swap(service);  // the old service ends once the new one can be found
  } else {
    all.push_back({type, std::move(service)});
  }
}

void* Services::Find(std::type_index type) {
  const auto found = Place(type);
  return found == all.end() ? nullptr : found->service.get();
}

void Services::DropAll() {
  while (!all.empty()) {
    const Entry last = std::move(all.back());
    all.pop_back();
  }
}

}  // namespace engine
