#pragma once
#include <memory>
#include <string>
#include <vector>

#include "base/content/BrennetContent.h"
#include "base/settings/ExpBackoff.h"
#include "partners/brennet/Assets.h"

namespace orvell {

// The files that the publisher hosts: what there is, and downloads of it.
class BrennetAssetsService final : public IBrennetAssetsService,
                                   public std::enable_shared_from_this<BrennetAssetsService> {
 public:
  BrennetAssetsService();

  engine::Task<> Init();  // ends when the player is logged in
  void Dispose();
  bool IsReady() const override { return assets != nullptr; }

  engine::Task<BrennetDownload> Load(std::vector<std::string> names, Progress onProgress) override;
  engine::Task<BrennetDownload> LoadAll(Progress onProgress) { return Load({}, std::move(onProgress)); }

  // Loads the list of files. After a failure the last list stays, and it is tried again later.
  engine::Task<BrennetDownload> LoadMetaData();
  bool IsMetaDataFetched() const { return isMetaDataFetched; }  // since the program's start
  const brennet::Assets::Infos& GetMetaData();
  std::vector<std::string> GetNames();

  static std::string GetPath(const std::string& name) { return brennet::Assets::PathOf(name); }

 private:
  static void RemoveObsoleteAssets(const brennet::Assets::Infos& hosted);

  std::shared_ptr<ExpBackoff> backoffCall = std::make_shared<ExpBackoff>();
  std::shared_ptr<brennet::Assets> assets;
  brennet::Assets::Infos assetsMetaDatas;  // empty until they are requested
  bool isMetaDataFetched = false;
};

}  // namespace orvell
