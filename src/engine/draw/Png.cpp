#include "engine/draw/Png.h"

#include <zlib.h>

#include <string_view>

namespace engine {
namespace {

void AppendNumber(std::string& out, uint32_t value) {
  for (int shift = 24; shift >= 0; shift -= 8) out += static_cast<char>(value >> shift);
}

void AppendChunk(std::string& out, std::string_view kind, std::string_view data) {
  AppendNumber(out, static_cast<uint32_t>(data.size()));
  const size_t start = out.size();
  out.append(kind).append(data);
  AppendNumber(out, static_cast<uint32_t>(
                        crc32(0, reinterpret_cast<const Bytef*>(&out[start]), static_cast<uInt>(out.size() - start))));
}

}  // namespace

std::string EncodePng(const std::vector<uint32_t>& pixels, int width, int height) {
  std::string rows;
  for (int y = 0; y < height; y++) {
    rows += '\0';  // no filter
    rows.append(reinterpret_cast<const char*>(&pixels[static_cast<size_t>(y) * static_cast<size_t>(width)]),
                static_cast<size_t>(width) * 4);
  }
  uLongf size = compressBound(rows.size());
  std::string packed(size, '\0');
  compress2(reinterpret_cast<Bytef*>(packed.data()), &size, reinterpret_cast<const Bytef*>(rows.data()), rows.size(),
            6);
  packed.resize(size);

  std::string header;
  AppendNumber(header, static_cast<uint32_t>(width));
  AppendNumber(header, static_cast<uint32_t>(height));
  header.append("\x08\x06\0\0\0", 5);  // 8 bits, with alpha
  std::string png = "\x89PNG\r\n\x1A\n";
  AppendChunk(png, "IHDR", header);
  AppendChunk(png, "IDAT", packed);
  AppendChunk(png, "IEND", "");
  return png;
}

}  // namespace engine
