#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "base/Geometry.h"

// A small matrix of any size, read and written as (column, row). It is made for curves through a few points,
// not for each frame. What cannot be done throws an Error with a number of its own.
class MatrixXY {
public:
    static constexpr std::string_view opMul = "Multiplication", opAdd = "Addition", opSub = "Subtract",
                                      opInv = "Inverse", opToAffineMatrix = "Conversion to Matrix",
                                      opToMatrix3D = "Conversion to Matrix3D";

    // Row by row; what is not given is 0.
    MatrixXY(unsigned width, unsigned height, std::initializer_list<double> values = {});
    static MatrixXY generateIdentity(unsigned size);

    unsigned width() const { return width_; }
    unsigned height() const { return height_; }
    double getElement(unsigned x, unsigned y) const { return elements_.at(x + y * width_); }
    void setElement(unsigned x, unsigned y, double value);
    std::vector<double>& getRawData() { return elements_; }

    MatrixXY add(const MatrixXY& other) const;
    MatrixXY sub(const MatrixXY& other) const;
    MatrixXY mulUniform(double factor) const;
    MatrixXY mulMatrix(const MatrixXY& other) const;
    // Of 1 × 1 to 3 × 3. What has none comes out infinite or as no number.
    MatrixXY inverse() const;
    bool operationSupported(std::string_view operation, const MatrixXY* second = nullptr) const;

    static MatrixXY fromAffineMatrix(const Matrix& matrix);
    Matrix toAffineMatrix() const;
    static MatrixXY fromMatrix3D(const std::array<double, 16>& matrix);
    std::array<double, 16> toMatrix3D() const;

    bool newLine = true;  // in its text, each row has a line
    std::string toString() const;

private:
    bool hasSizeOf(const MatrixXY& other) const { return width_ == other.width_ && height_ == other.height_; }

    unsigned width_, height_;
    std::vector<double> elements_;
};
