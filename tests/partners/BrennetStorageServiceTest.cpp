#include "engine/core/Log.h"
#include "engine/data/Files.h"
#include "partners/BrennetStorageService.h"
#include "partners/PartnersTest.h"

using namespace engine;
using namespace orvell;
using Code = brennet::Storage::ErrorCode;

namespace {

class BrennetStorageServiceTest : public PartnersTest {
 protected:
  static BrennetStorageService& Storage() { return Get<BrennetStorageService>(); }
  void Begin() {
    Storage().Init();
    Login();
  }
};

TEST_F(BrennetStorageServiceTest, KeepsValuesForThePlayer) {
  EXPECT_EQ(ResultOf(Storage().Set<int>("gold", 5)).ErrorCode, Code::ErrorNetworkFailure);
  Begin();
  EXPECT_EQ(ResultOf(Storage().Get<int>("gold")).ErrorCode, Code::ErrorNoSuchKey);
  EXPECT_EQ(ResultOf(Storage().Set<int>("gold", 5)).ErrorCode, Code::NoError);
  StartAgain();
  Begin();
  const auto gold = ResultOf(Storage().Get<int>("gold"));
  EXPECT_EQ(gold.Payload, 5);
  EXPECT_EQ(gold.ErrorCode, Code::NoError);
  const std::string account = Session().GetBrennetAccountId();
  const auto all = ResultOf(Storage().Get<int>(std::vector<std::string>{"somebody", account}, "gold"));
  EXPECT_EQ(all.Payload.Count(), 1);
  EXPECT_EQ(all.Payload.Get(account), 5);
}

TEST_F(BrennetStorageServiceTest, WhatTheDiskRefusesIsNotStored) {
  Files::Write(Folder() + "/Brennet", "a file in the folder's place");
  Log::Capture log;
  Begin();
  EXPECT_EQ(ResultOf(Storage().Set<int>("gold", 5)).ErrorCode, Code::ErrorServiceNotAvailable);
}

TEST_F(BrennetStorageServiceTest, AConflictIsTheCallersChoice) {
  Begin();
  ResultOf(Storage().Set<int>("gold", 5));
  AnswerNext("Storage.Set", {.error = static_cast<int>(Code::ErrorConflict)});
  EXPECT_EQ(ResultOf(Storage().Set<int>("gold", 7)).ErrorCode, Code::ErrorConflict);
  EXPECT_EQ(ResultOf(Storage().Get<int>("gold")).Payload, 5);
  AnswerNext("Storage.Set", {.error = static_cast<int>(Code::ErrorConflict)});
  const auto both = [](const std::string&, const std::string& local, const std::string& remote) {
    return remote + local;
  };
  EXPECT_EQ(ResultOf(Storage().Set<int>("gold", 7, both)).ErrorCode, Code::NoError);
  EXPECT_EQ(ResultOf(Storage().Get<int>("gold")).Payload, 57);
}

}  // namespace
