#include "engine/data/Gzip.h"

#include <zlib.h>

#include "engine/core/Error.h"

namespace engine {
namespace {

constexpr int kGzip = 15 + 16;  // window bits and the header's kind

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
  if (deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, kGzip, 8, Z_DEFAULT_STRATEGY) != Z_OK) {
    throw Error("can't compress");
  }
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

}  // namespace engine
