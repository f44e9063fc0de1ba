// Vectors, colours, and the 2D transform that places objects on the screen.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

struct Vec2 {
  float x = 0, y = 0;
  bool operator==(const Vec2&) const = default;
  Vec2 operator+(Vec2 b) const { return {x + b.x, y + b.y}; }
  Vec2 operator-(Vec2 b) const { return {x - b.x, y - b.y}; }
  Vec2 operator*(float k) const { return {x * k, y * k}; }
  float Length() const { return std::hypot(x, y); }
};

struct Vec3 {
  float x = 0, y = 0, z = 0;
  Vec3() = default;
  Vec3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
  Vec3(Vec2 flat) : x(flat.x), y(flat.y) {}
  bool operator==(const Vec3&) const = default;
  Vec3 operator+(Vec3 b) const { return {x + b.x, y + b.y, z + b.z}; }
  Vec3 operator-(Vec3 b) const { return {x - b.x, y - b.y, z - b.z}; }
  Vec3 operator*(float k) const { return {x * k, y * k, z * k}; }
  Vec2 Flat() const { return {x, y}; }
};

struct Colour {
  uint8_t r = 255, g = 255, b = 255, a = 255;
  bool multipliesStyleColour = false;  // for labels: true multiplies the text style's colour, false replaces it
  bool operator==(const Colour&) const = default;
  Colour operator*(Colour c) const {
    return {MulAsFractions(r, c.r), MulAsFractions(g, c.g), MulAsFractions(b, c.b), MulAsFractions(a, c.a),
            multipliesStyleColour || c.multipliesStyleColour};
  }
  Colour Faded(float alphaFactor) const { return {r, g, b, ClampToByte(a * alphaFactor), multipliesStyleColour}; }
  Colour Mix(Colour goal, float goalShare) const {  // the result's `multipliesStyleColour` is false
    auto mix = [goalShare](int own, int other) { return ClampToByte(own + (other - own) * goalShare); };
    return {mix(r, goal.r), mix(g, goal.g), mix(b, goal.b), mix(a, goal.a)};
  }
  // Also rounds the value. Tweens of colours may go below 0 and above 255.
  static uint8_t ClampToByte(float value) { return uint8_t(std::clamp(value, 0.f, 255.f) + 0.5f); }

 private:
  static uint8_t MulAsFractions(int a, int b) {  // a * b / 255, rounded, but faster than a division
    int c = a * b + 128;
    return uint8_t((c + (c >> 8)) >> 8);
  }
};

constexpr float radiansPerDegree = 3.14159265f / 180;

// 2D transform of an object. A rotation about the y axis makes the object narrower, by the cosine of the angle. A
// rotation about the x axis makes it lower.
struct Matrix {
  float xAxisX = 1, xAxisY = 0;  // the movement for one unit along the object's x axis
  float yAxisX = 0, yAxisY = 1;  // the movement for one unit along its y axis
  float x = 0, y = 0;            // position of the object's origin
  bool operator==(const Matrix&) const = default;

  static Matrix Of(Vec3 position, Vec3 degrees, Vec3 scale) {
    float sin = 0, cos = 1, width = scale.x, height = scale.y;
    if (degrees.z != 0) {
      sin = std::sin(degrees.z * radiansPerDegree);
      cos = std::cos(degrees.z * radiansPerDegree);
    }
    if (degrees.y != 0) width *= std::cos(degrees.y * radiansPerDegree);
    if (degrees.x != 0) height *= std::cos(degrees.x * radiansPerDegree);
    return {cos * width, sin * width, -sin * height, cos * height, position.x, position.y};
  }
  Matrix operator*(const Matrix& m) const {  // applies `m` first
    return {xAxisX * m.xAxisX + yAxisX * m.xAxisY, xAxisY * m.xAxisX + yAxisY * m.xAxisY,
            xAxisX * m.yAxisX + yAxisX * m.yAxisY, xAxisY * m.yAxisX + yAxisY * m.yAxisY,
            xAxisX * m.x + yAxisX * m.y + x,       xAxisY * m.x + yAxisY * m.y + y};
  }
  Vec2 operator*(Vec2 p) const { return {xAxisX * p.x + yAxisX * p.y + x, xAxisY * p.x + yAxisY * p.y + y}; }
  Matrix Inverse() const {  // converts every point to {0, 0} if there is no inverse, as for scale 0
    float det = xAxisX * yAxisY - xAxisY * yAxisX, k = det ? 1 / det : 0;
    Matrix m{yAxisY * k, -xAxisY * k, -yAxisX * k, xAxisX * k};
    m.x = -(m.xAxisX * x + m.yAxisX * y);
    m.y = -(m.xAxisY * x + m.yAxisY * y);
    return m;
  }
};

}  // namespace engine
