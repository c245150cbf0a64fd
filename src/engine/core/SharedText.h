#pragma once
#include <string>
#include <string_view>

namespace engine {

// A text that stands in memory once, however many bear it: to copy and compare it is as cheap as with a number. It is
// never given back, so it is for texts of which there is a limited number, such as names. Main thread only.
class SharedText {
 public:
  SharedText() = default;
  SharedText(const char* value) : SharedText(std::string_view(value)) {}
  SharedText(const std::string& value) : SharedText(std::string_view(value)) {}
  SharedText(std::string_view value) : text(value.empty() ? nullptr : Find(value)) {}

  const std::string& Get() const { return text ? *text : Empty(); }
  bool IsEmpty() const { return !text; }
  bool operator==(const SharedText&) const = default;

 private:
  static const std::string* Find(std::string_view value);
  static const std::string& Empty();

  const std::string* text = nullptr;
};

}  // namespace engine
