#pragma once
#include <string>
#include <vector>

#include "base/content/BrennetContent.h"
#include "engine/data/Date.h"
#include "engine/data/Enum.h"
#include "engine/data/Record.h"
#include "partners/brennet/Application.h"

namespace brennet {

struct AssetInfo {
  std::string Name, Hash, CdnUrl;
  int64_t Size = 0;
  engine::DateTime Modified;
  RECORD(AssetInfo, Name, Hash, CdnUrl, Size, Modified)
};

// Files that the publisher hosts: here those in `Brennet/hosted/` in the persistent folder, which somebody has to put
// there.
class Assets final : public Service {
 public:
  MEMBER_ENUM(ErrorCode, ErrorAssetNotFound = -1, ErrorOther = -100);

  using Info = AssetInfo;
  using Infos = engine::Map<std::string, Info>;
  engine::Task<Infos> LoadMetadata();  // of all hosted files; throws the error's name

  // Into the folder of downloads, in the order of asking; no names mean all. The old file stays until the new one is
  // there as it should be.
  engine::Task<BrennetDownload> Load(std::vector<std::string> names, IBrennetAssetsService::Progress onProgress);

  // Deletes what was downloaded and isn't hosted any more, but no catalogue. Gives the names.
  static std::vector<std::string> RemoveObsoleteAssets(const Infos& hosted);

  static std::string PathOf(const std::string& name);  // of a downloaded file; empty when there is none
};

}  // namespace brennet
