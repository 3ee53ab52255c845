#pragma once
#include <random>

namespace quellin {

/// A source of chance, so that tests can put a fixed one in its place.
class IRandom {
 public:
  virtual ~IRandom() = default;
  virtual double NextDouble() = 0;  // at least 0, less than 1
  virtual double NextNormalDistribution(double mean, double deviation) = 0;
};

class SystemRandom : public IRandom {
 public:
  explicit SystemRandom(std::mt19937_64 generator = std::mt19937_64(std::random_device()()))
      : random_(generator) {}
  double NextDouble() override;
  double NextNormalDistribution(double mean, double deviation) override;

 private:
  std::mt19937_64 random_;
};

}  // namespace quellin
