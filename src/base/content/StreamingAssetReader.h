#pragma once
#include <string>

// Files that are installed beside the assets, unchanged.
class StreamingAssetReader {
 public:
  static std::string Folder();
  static std::string ReadFile(const std::string& filePath);  // empty, and told in the log, when it can't be read
};
