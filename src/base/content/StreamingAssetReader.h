#pragma once
#include <string>

// Files that came with the game as they are, beside its assets.
class StreamingAssetReader {
 public:
  static std::string Folder();
  static std::string ReadFile(const std::string& filePath);  // empty, and told in the log, when it can't be read
};
