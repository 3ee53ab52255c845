/*
 * Converts octets to percent-encoded, Base64 and hexadecimal text, and the first two back again.
 * Percent coding and hexadecimal are done by hand, one octet at a time, with AppendHex shared
 * between them, while Base64 goes through OpenSSL's block functions. Those write into a buffer
 * that must be large enough beforehand and is cut to size afterwards.
 */
#include "engine/text/Encoding.h"

#include <openssl/evp.h>

#include <algorithm>

#include "engine/text/Numbers.h"

namespace engine {
namespace {

bool IsUnreserved(char c) {
  return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '-' ||
         c == '.' || c == '_' || c == '~';
}

int HexValue(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  if (c >= 'a' && c <= 'f') return c - 'a' + 10;
  if (c >= 'A' && c <= 'F') return c - 'A' + 10;
  return -1;
}

void AppendHex(std::string& text, char octet, const char* digits) {
  // Where char is signed, octets from 0x80 on would be negative and index before the table. 0xC3
  // gives the digits at 12 and 3.
  const auto value = static_cast<unsigned char>(octet);
  text += digits[value >> 4];
  text += digits[value & 15];
}

const unsigned char* Octets(const std::string& text) {
  return reinterpret_cast<const unsigned char*>(text.data());
}

}  // namespace

std::string PercentEncode(std::string_view text) {
  std::string encoded;
  for (const char c : text) {
    if (IsUnreserved(c)) {
      encoded += c;
    } else {
      encoded += '%';
      AppendHex(encoded, c, "0123456789ABCDEF");
    }
  }
  return encoded;
}

std::string PercentDecode(std::string_view text) {
  std::string decoded;
  for (std::size_t i = 0; i < text.size(); ++i) {
    // Both digits must lie within the text, so a % among the last two characters is copied as it
    // is. A high of -1 also keeps the next line from reading beyond the end.
    const int high = text[i] == '%' && i + 2 < text.size() ? HexValue(text[i + 1]) : -1;
    const int low = high < 0 ? -1 : HexValue(text[i + 2]);
    if (low < 0) {
      decoded += text[i];
    } else {
      decoded += static_cast<char>(high * 16 + low);
      i += 2;
    }
  }
  return decoded;
}

std::string ToBase64(std::string_view octets) {
  // Each group of three octets, even a begun one, takes four characters: 4 octets need 8, and 9
  // with the zero.
  std::string text((octets.size() + 2) / 3 * 4 + 1, '\0');  // the library ends it with a zero
  text.resize(EVP_EncodeBlock(reinterpret_cast<unsigned char*>(text.data()),
                              reinterpret_cast<const unsigned char*>(octets.data()),
                              static_cast<int>(octets.size())));
  return text;
}

std::optional<std::string> FromBase64(std::string_view text) {
  std::string digits(text);
  std::erase_if(digits, [](char c) { return c == ' ' || c == '\t' || c == '\r' || c == '\n'; });
  // Counts the = signs at the end. For a text of nothing else the search gives npos, which wraps
  // to 0, so "====" counts four and is refused.
  const auto padding = digits.size() - (digits.find_last_not_of('=') + 1);
  if (digits.size() % 4 != 0 || padding > 2) return std::nullopt;
  std::string octets(digits.size() / 4 * 3, '\0');
  const int size = EVP_DecodeBlock(reinterpret_cast<unsigned char*>(octets.data()), Octets(digits),
                                   static_cast<int>(digits.size()));
  if (size < 0) return std::nullopt;
  // The library counts padding as zero octets: "TQ==" decodes to three, of which two are cut off
  // here.
  octets.resize(size - padding);
  return octets;
}

std::string ToHex(std::string_view octets) {
  std::string text;
  for (const char octet : octets) AppendHex(text, octet, "0123456789abcdef");
  return text;
}

}  // namespace engine
