#pragma once

#include "base/Geometry.h"
#include "moraki/Component.h"

class GameSprite;

// A sprite's own turns and sizes, and with them those of its parents. They apply about the middle of its
// picture.
class TransformationMatrix : public Attribute {
public:
    static constexpr ComponentKey<TransformationMatrix> key{"Matrix"};

    void config() override;
    void destroy() override;

    // Each comes after what the matrix already does.
    void rotate(double angle);
    void scale(double x = 1, double y = 1);
    void applyMatrix(const Matrix& matrix);
    void setMatrix(const Matrix& matrix);
    void resetTransformation();

    const Matrix& localMatrix() const { return local_; }
    const Matrix& modificationMatrix() const { return composed_; }  // with the parents'
    bool modificationDone() const { return modified_; }             // false: all of it is the identity

private:
    void change();
    void modify();

    GameSprite* sprite_ = nullptr;
    TransformationMatrix* parent_ = nullptr;
    Matrix local_, composed_;
    bool localChanged_ = false;
    bool modified_ = false;
};
