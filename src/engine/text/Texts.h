#pragma once
#include <string>
#include <string_view>
#include <vector>

// Everyday work on UTF-8 texts. What people see as lengths and positions counts UTF-16 units.

namespace engine {

struct Culture;

/// Keeps empty parts; there is always one.
std::vector<std::string> Split(std::string_view text, std::string_view separator);
std::string Join(const std::vector<std::string>& parts, std::string_view separator);
std::string Replace(std::string_view text, std::string_view from, std::string_view to);

/// Without the white space at both ends.
std::string Trim(std::string_view text);

/// Letter by letter, whatever their case.
bool EqualIgnoringCase(std::string_view a, std::string_view b);

std::string ToUpper(std::string_view text);
std::string ToLower(std::string_view text);
/// By the rules of a language: Turkish has two kinds of i.
std::string ToUpper(std::string_view text, const Culture& culture);
std::string ToLower(std::string_view text, const Culture& culture);
std::string WithUpperFirst(std::string_view text, const Culture& culture);

std::u16string ToUtf16(std::string_view text);
std::string ToUtf8(std::u16string_view text);
/// Code points, for asking what kind of character each is.
std::u32string ToUtf32(std::string_view text);
/// Puts the replacement character where bytes are no UTF-8. For texts from outside.
std::string ToValidUtf8(std::string_view bytes);

std::size_t LengthInUnits(std::string_view text);
/// Up to `count` units from a position. Half a character at either end is left out.
std::string PartInUnits(std::string_view text, std::size_t start, std::size_t count = -1);

bool IsUpper(char32_t character);
bool IsLower(char32_t character);
bool IsLetter(char32_t character);
bool IsDigit(char32_t character);  // of any script
bool IsWhiteSpace(char32_t character);

}  // namespace engine
