#pragma once
#include <vector>

namespace quellin {

/// A list for what is in hand for a moment only, which keeps its memory for the next time. Whoever
/// fills it holds a Use() meanwhile, and leaves it empty, however he is stopped:
///
///   const auto use = updates_.Use();
template <class T>
class CacheList : public std::vector<T> {
 public:
  using std::vector<T>::vector;

  void Dispose() { this->clear(); }

  class User {
   public:
    explicit User(CacheList& list) : list_(list) {}
    ~User() { list_.Dispose(); }
    User(const User&) = delete;
    User& operator=(const User&) = delete;

   private:
    CacheList& list_;
  };
  [[nodiscard]] User Use() { return User(*this); }
};

}  // namespace quellin
