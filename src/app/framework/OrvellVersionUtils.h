#pragma once
#include <string>
#include <vector>

namespace orvell {

// Versions as people write them: "1.10.2", "2.0_internal".
class OrvellVersionUtils {
 public:
  // -1 when `a` is older, 1 when it is newer; 0 when they are equal or one is unknown.
  static int CompareVersions(const std::string& a, const std::string& b);
  static std::vector<int> VersionStringToInts(std::string version);
  static int VersionPiece(const std::vector<int>& pieces, size_t index);  // 0 beyond the end
};

}  // namespace orvell
