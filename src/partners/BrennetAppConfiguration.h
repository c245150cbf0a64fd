#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Event.h"
#include "engine/core/Task.h"
#include "engine/data/Enum.h"
#include "partners/brennet/AppConfiguration.h"

namespace orvell {

ENUM(AppConfigStatus, None, Built, Cached, Fetched);

// Brings the publisher's values into OrvellFramework::Settings(). The last ones that could be read are kept and stand
// in when no others come.
class BrennetAppConfiguration : public std::enable_shared_from_this<BrennetAppConfiguration> {
 public:
  engine::Task<> Init();  // fetches them; during a fetch it waits for that one
  void Dispose();

  AppConfigStatus CurrentAppConfigStatus = AppConfigStatus::None;  // the result of the last fetch
  engine::Event<std::vector<std::string>> OnRulesFetched;          // the ids of those that chose this player's values

 private:
  engine::Task<> Fetch();
  engine::Task<> FetchFromServer();
  void GetFromLocal();

  std::shared_ptr<brennet::AppConfiguration> appConfiguration;
  engine::Task<> fetch;
};

}  // namespace orvell
