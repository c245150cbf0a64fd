#include "engine/data/Gzip.h"

#include <zlib.h>

#include <array>

#include "engine/core/Error.h"

namespace engine {
namespace {

constexpr int kWindow = 15;  // bits
constexpr int kGzip = kWindow + 16;
constexpr int kBare = -kWindow;  // without a header and an end

void BeginCompressing(z_stream& stream, int kind) {
  const int result = deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kind, 8, Z_DEFAULT_STRATEGY);
  if (result != Z_OK) throw Error("can't compress");
}

template <class Step>
std::string Run(z_stream& stream, std::string_view bytes, Step step) {
  std::string out;
  char buffer[65536];
  stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(bytes.data()));
  stream.avail_in = static_cast<uInt>(bytes.size());
  int result;
  do {
    stream.next_out = reinterpret_cast<Bytef*>(buffer);
    stream.avail_out = sizeof(buffer);
    result = step(&stream);
    out.append(buffer, sizeof(buffer) - stream.avail_out);
  } while (result == Z_OK);
  if (result != Z_STREAM_END) throw Error("the compressed data is damaged");
  return out;
}

}  // namespace

std::string Compress(std::string_view bytes) {
  z_stream stream{};
  BeginCompressing(stream, kGzip);
  std::string out = Run(stream, bytes, [](z_stream* s) { return deflate(s, Z_FINISH); });
  deflateEnd(&stream);
  return out;
}

std::string Decompress(std::string_view bytes) {
  z_stream stream{};
  if (inflateInit2(&stream, kGzip) != Z_OK) throw Error("can't decompress");
  struct End {
    ~End() { inflateEnd(stream); }
    z_stream* stream;
  } end{&stream};
  return Run(stream, bytes, [](z_stream* s) { return inflate(s, Z_NO_FLUSH); });
}

// It ends at a whole byte and refers to nothing before it, so that any other part may stand beside it.
GzipPart CompressPart(std::string_view bytes) {
  const auto* const text = reinterpret_cast<const Bytef*>(bytes.data());
  GzipPart part{.checksum = static_cast<uint32_t>(crc32_z(0, text, bytes.size())), .size = bytes.size()};
  z_stream stream{};
  BeginCompressing(stream, kBare);
  stream.next_in = const_cast<Bytef*>(text);
  stream.avail_in = static_cast<uInt>(bytes.size());
  std::array<char, 16384> buffer;
  do {
    stream.next_out = reinterpret_cast<Bytef*>(buffer.data());
    stream.avail_out = buffer.size();
    deflate(&stream, Z_SYNC_FLUSH);
    part.packed.append(buffer.data(), buffer.size() - stream.avail_out);
  } while (stream.avail_out == 0);
  deflateEnd(&stream);
  return part;
}

std::string JoinParts(const std::vector<const GzipPart*>& parts) {
  std::string file("\x1f\x8b\x08\0\0\0\0\0\0\x03", 10);  // the header: deflated, without a name or a time
  uLong checksum = 0;
  size_t size = 0;
  for (const GzipPart* part : parts) {
    file += part->packed;
    checksum = crc32_combine(checksum, part->checksum, static_cast<z_off_t>(part->size));
    size += part->size;
  }
  file.append("\x03\0", 2);  // the last block: an empty one
  for (const size_t number : {static_cast<size_t>(checksum), size}) {
    for (int bits = 0; bits < 32; bits += 8) file += static_cast<char>(number >> bits & 0xff);
  }
  return file;
}

}  // namespace engine
