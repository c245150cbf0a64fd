#pragma once
#include <functional>
#include <string>
#include <vector>

#include "engine/core/Map.h"
#include "engine/data/Enum.h"
#include "partners/brennet/Application.h"
#include "partners/brennet/Session.h"

namespace brennet {

// Texts by key that the publisher keeps for a player, whatever device he plays on.
class Storage final : public Service {
 public:
  MEMBER_ENUM(ErrorCode, ErrorMalformedRequest, ErrorNoSuchKey, ErrorConflict, ErrorServiceNotAvailable,
              ErrorNetworkFailure, ErrorUndecodableCompressedData, NoError);

  explicit Storage(std::shared_ptr<const Session> session) : session(std::move(session)) {}

  struct Result {
    std::string Key, Value;
    Storage::ErrorCode ErrorCode = Storage::ErrorCode::NoError;
  };
  engine::Task<Result> GetAsync(std::string key);

  struct AccountsResult {
    std::string Key;
    engine::Map<std::string, std::string> AccountToValueMap = engine::Map<std::string, std::string>::New();
    Storage::ErrorCode ErrorCode = Storage::ErrorCode::NoError;
  };
  engine::Task<AccountsResult> GetAsync(std::vector<std::string> accountIds, std::string key);

  // Another device may have written meanwhile: says which value is to stay. Without it the conflict is the result.
  using DataSetConflictCallback =
      std::function<std::string(const std::string& key, const std::string& localValue, const std::string& remoteValue)>;
  engine::Task<Result> SetAsync(std::string key, std::string value, DataSetConflictCallback onConflict);

  static void Forget();  // deletes all that is stored

 private:
  std::shared_ptr<const Session> session;
};

}  // namespace brennet
