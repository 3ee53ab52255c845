#pragma once
#include <span>

namespace zevrin::local {

/// The few words of one language that the local assistant knows.
struct Language {
  const char* code;    // its voice has the same
  const char* common;  // words by which one knows it, beside those below
  const char *hello, *thanks;

  // What the program's panel offers to ask.
  const char *whoIsHere, *whatIsThere, *wave;

  // What it says.
  const char* fewWords;  // {0}: what one can say
  const char *welcome, *done, *failed, *nothing, *notFound;
  const char* onTheWay;  // {0}: where to
  const char* onlyReads;
};

/// First English.
std::span<const Language> Languages();

}  // namespace zevrin::local
