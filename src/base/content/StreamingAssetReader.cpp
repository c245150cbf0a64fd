#include "base/content/StreamingAssetReader.h"

#include <filesystem>

#include "engine/content/Assets.h"
#include "engine/core/Log.h"
#include "engine/data/Files.h"

using namespace engine;

std::string StreamingAssetReader::Folder() {
  return (std::filesystem::path(Assets::Folder()).parent_path() / "shipped").string();
}

std::string StreamingAssetReader::ReadFile(const std::string& filePath) {
  try {
    if (const std::optional<std::string> text = Files::Read(Folder() + "/" + filePath)) return *text;
    throw Error("there is no such file");
  } catch (const std::exception& e) {
    Log::Error("Failed to read file: {}, Exception: {}", filePath, e.what());
    return "";
  }
}
