#include "base/MatrixXY.h"

#include <algorithm>
#include <functional>

#include "base/Error.h"
#include "base/Text.h"

MatrixXY::MatrixXY(unsigned width, unsigned height, std::initializer_list<double> values)
    : width_(width), height_(height), elements_(std::size_t{width} * height) {
    if (values.size() > elements_.size()) throw Error("More data provided than fits in matrix.", 0);
    std::ranges::copy(values, elements_.begin());
}

MatrixXY MatrixXY::generateIdentity(unsigned size) {
    MatrixXY identity(size, size);
    for (unsigned i = 0; i < size; ++i) identity.setElement(i, i, 1);
    return identity;
}

void MatrixXY::setElement(unsigned x, unsigned y, double value) {
    if (x >= width_ || y >= height_)
        throw Error("The coordinance ( " + std::to_string(x) + ", " + std::to_string(y) +
                        " ) is out of the matrix bounds.",
                    1);
    elements_[x + y * width_] = value;
}

// --- Arithmetic.

MatrixXY MatrixXY::add(const MatrixXY& other) const {
    if (!hasSizeOf(other)) throw Error("Mismatched dimensions for adding.", 2);
    MatrixXY sum = *this;
    std::ranges::transform(elements_, other.elements_, sum.elements_.begin(), std::plus());
    return sum;
}

MatrixXY MatrixXY::sub(const MatrixXY& other) const {
    if (!hasSizeOf(other)) throw Error("Mismatched dimensions for adding.", 3);
    MatrixXY difference = *this;
    std::ranges::transform(elements_, other.elements_, difference.elements_.begin(), std::minus());
    return difference;
}

MatrixXY MatrixXY::mulUniform(double factor) const {
    MatrixXY product = *this;
    for (double& element : product.elements_) element *= factor;
    return product;
}

MatrixXY MatrixXY::mulMatrix(const MatrixXY& other) const {
    if (width_ != other.height_) throw Error("Mismatched dimensions for multiplication.", 4);
    MatrixXY product(other.width_, height_);
    for (unsigned y = 0; y < height_; ++y)
        for (unsigned x = 0; x < other.width_; ++x) {
            double sum = 0;
            for (unsigned k = 0; k < width_; ++k) sum += getElement(k, y) * other.getElement(x, k);
            product.setElement(x, y, sum);
        }
    return product;
}

MatrixXY MatrixXY::inverse() const {
    if (!operationSupported(opInv)) throw Error("inversion is not possible on this matrix.", 5);
    const std::vector<double>& m = elements_;
    if (width_ == 1) return {1, 1, {1 / m[0]}};
    if (width_ == 2) {
        const double factor = 1 / (m[0] * m[3] - m[1] * m[2]);
        return {2, 2, {m[3] * factor, -m[1] * factor, -m[2] * factor, m[0] * factor}};
    }
    const double a = m[0], b = m[1], c = m[2], d = m[3], e = m[4], f = m[5], g = m[6], h = m[7], i = m[8];
    const double determinant = a * (e * i - f * h) + b * (f * g - i * d) + c * (d * h - e * g);
    const MatrixXY adjugate(3, 3,
                            {e * i - f * h, c * h - b * i, b * f - c * e,  //
                             f * g - d * i, a * i - c * g, c * d - a * f,  //
                             d * h - e * g, b * g - a * h, a * e - b * d});
    return adjugate.mulUniform(1 / determinant);
}

bool MatrixXY::operationSupported(std::string_view operation, const MatrixXY* second) const {
    if (operation == opInv) return width_ == height_ && width_ >= 1 && width_ <= 3;
    if (operation == opToAffineMatrix) return width_ == 3 && (height_ == 3 || height_ == 2);
    if (operation == opToMatrix3D) return width_ == 4 && height_ == 4;
    if (!second) throw Error("Second matrix not provided to test for operability.", 6);
    if (operation == opAdd || operation == opSub) return hasSizeOf(*second);
    if (operation == opMul) return width_ == second->height_;
    throw Error(std::string(operation) + " is not an operation you can test for.", 7);
}

// --- Other matrices.

MatrixXY MatrixXY::fromAffineMatrix(const Matrix& m) {
    return {3, 3, {m.a, m.b, m.tx, m.c, m.d, m.ty, 0, 0, 1}};
}

Matrix MatrixXY::toAffineMatrix() const {
    if (!operationSupported(opToAffineMatrix))
        throw Error("Only a matrix of 3 by 3 or 3 by 2 can become an affine one.", 8);
    const std::vector<double>& m = elements_;
    return {.a = m[0], .b = m[1], .c = m[3], .d = m[4], .tx = m[2], .ty = m[5]};
}

MatrixXY MatrixXY::fromMatrix3D(const std::array<double, 16>& matrix) {
    MatrixXY copy(4, 4);
    std::ranges::copy(matrix, copy.elements_.begin());
    return copy;
}

std::array<double, 16> MatrixXY::toMatrix3D() const {
    if (!operationSupported(opToMatrix3D)) throw Error("Only a matrix of 4 by 4 can become one of space.", 9);
    std::array<double, 16> copy{};
    std::ranges::copy(elements_, copy.begin());
    return copy;
}

std::string MatrixXY::toString() const {
    std::vector<std::size_t> widths(width_);
    if (newLine)
        for (std::size_t i = 0; i < elements_.size(); ++i)
            widths[i % width_] = std::max(widths[i % width_], decimalText(elements_[i]).size());
    std::string rows, line;
    for (unsigned y = 0; y < height_; ++y) {
        std::string row = "[ ";
        for (unsigned x = 0; x < width_; ++x) {
            const std::string element = decimalText(getElement(x, y));
            if (x > 0) row += ", ";
            if (element.size() < widths[x]) row.append(widths[x] - element.size(), ' ');
            row += element;
        }
        row += " ]";
        if (y == 0) line.assign(row.size(), '-');
        rows += row + (newLine ? "\n" : " ");
    }
    return newLine ? "Matrix:\n" + line + "\n" + rows + line : "[ " + rows + "]";
}
