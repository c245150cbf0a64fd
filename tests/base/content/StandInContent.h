#pragma once
#include <memory>

#include "base/content/IAddressableService.h"

// A content service on which everything is there. Tests override single functions.
struct StandInContent : IAddressableService, std::enable_shared_from_this<StandInContent> {
  bool IsCatalogReady() const override { return true; }
  void Initialize() override {}
  engine::Task<bool> LoadCatalogFromBrennet(std::string, std::string) override { co_return true; }
  engine::Task<bool> LoadContentCatalog(std::string, std::string) override { co_return true; }
  engine::Task<> DownloadAddressables(std::vector<std::string>, MergeMode) override { co_return; }
  engine::Task<> DownloadAddressables(engine::AssetRef) override { co_return; }
  engine::Task<> DownloadAddressables(std::string) override { co_return; }
  engine::Task<bool> IsKeyValid(std::string) override { co_return true; }
  bool IsCached(const std::string&) const override { return false; }
  void Release(const std::string&) override {}
  void ReleaseAll() override {}
  engine::Task<std::shared_ptr<void>> Load(std::string key, AssetLoader loader) override {
    co_return co_await loader.load(key);
  }
};
