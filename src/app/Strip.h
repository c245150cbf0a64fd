#pragma once
#include <cstdint>
#include <string>
#include <vector>

// Pictures of the game that lie side by side in one PNG.
class Strip {
 public:
  void Add();  // the frame that was drawn last
  // In rows as one reads; without a number of columns about as wide as high: so they are largest when looked at
  // together.
  void Write(const std::string& path, int columns = 0) const;
  void WriteEach(const std::string& path) const;  // "path-01.png" and so on
  size_t Count() const { return pictures.size(); }
  Strip Greyed() const;  // the pictures as somebody sees them who can't tell colours apart

 private:
  struct Picture {
    std::vector<uint32_t> pixels;
    int width = 0, height = 0;
  };
  Picture Gather(int columns) const;

  std::vector<Picture> pictures;
};
