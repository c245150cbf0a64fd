#include "app/framework/OrvellVersionUtils.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <limits>
#include <regex>

namespace orvell {

namespace {

constexpr const char* kInternal = "_internal";

// Whole numbers in every usual way: " 7 ", "1,000", "(3)" for -3, "3-", "1e2". All else is 0.
int ReadPiece(const std::string& text) {
  static const std::regex kNumber(R"(\s*(\()?\s*([-+]?)\s*(\d[\d,]*)(\.0*)?([eE][-+]?\d{1,3})?\s*([-+]?)\s*(\))?\s*)");
  std::smatch parts;
  if (text.size() > 40 || !std::regex_match(text, parts, kNumber) || parts[1].matched != parts[7].matched) return 0;
  if (parts[2].length() && (parts[6].length() || parts[1].matched)) return 0;
  std::string digits = parts[3];
  std::erase(digits, ',');
  const double value = std::strtod((digits + parts[5].str()).c_str(), nullptr);
  if (value != std::floor(value) || value > std::numeric_limits<int>::max()) return 0;
  const bool isNegative = parts[1].matched || parts[2] == "-" || parts[6] == "-";
  return static_cast<int>(isNegative ? -value : value);
}

}  // namespace

std::vector<int> OrvellVersionUtils::VersionStringToInts(std::string version) {
  for (size_t at; (at = version.find(kInternal)) != std::string::npos;) version.erase(at, std::strlen(kInternal));
  std::vector<int> pieces;
  for (size_t begin = 0; begin <= version.size();) {
    const size_t end = std::min(version.find('.', begin), version.size());
    pieces.push_back(ReadPiece(version.substr(begin, end - begin)));
    begin = end + 1;
  }
  return pieces;
}

int OrvellVersionUtils::VersionPiece(const std::vector<int>& pieces, size_t index) {
  return index < pieces.size() ? pieces[index] : 0;
}

int OrvellVersionUtils::CompareVersions(const std::string& a, const std::string& b) {
  if (a.empty() || b.empty()) return 0;
  const std::vector<int> left = VersionStringToInts(a), right = VersionStringToInts(b);
  for (size_t i = 0; i < std::max(left.size(), right.size()); i++) {
    const int one = VersionPiece(left, i), other = VersionPiece(right, i);
    if (one != other) return one < other ? -1 : 1;
  }
  return 0;
}

}  // namespace orvell
