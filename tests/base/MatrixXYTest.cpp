/*
 * Checks the arithmetic of matrices of any size, the parabola that is fitted through three points,
 * the error numbers of impossible operations, and the text form. Sizes are given as width, then
 * height, and values row by row.
 */
#include "base/MatrixXY.h"

#include <gmock/gmock.h>

#include <functional>

#include "base/Error.h"
#include "base/Quadratic.h"

// The inverse is rounded, so the product is compared to the identity with a small tolerance.
TEST(MatrixXY, timesItsInverseChangesNothing) {
    for (const MatrixXY& matrix :
         {MatrixXY(1, 1, {4}), MatrixXY(2, 2, {1, 2, 30, 4}), MatrixXY(3, 3, {2, 0, 1, -3, 5, 7, 4, 1, 9})}) {
        MatrixXY product = matrix.mulMatrix(matrix.inverse());
        EXPECT_THAT(product.getRawData(),
                    testing::Pointwise(testing::DoubleNear(1e-12),
                                       MatrixXY::generateIdentity(matrix.width()).getRawData()));
    }
}

TEST(MatrixXY, findsTheCurveThroughThreePoints) {
    // The arguments are an x, the value there, the value at half of it, and the value at 0. So
    // 55.5 is expected at 37.3 / 2 = 18.65.
    const Quadratic curve = Quadratic::through(37.3, 10, 55.5, 3);
    EXPECT_NEAR(curve(37.3), 10, 1e-9);
    EXPECT_NEAR(curve(18.65), 55.5, 1e-9);
    EXPECT_NEAR(curve(0), 3, 1e-9);
}

// Each case must throw the Error with its own number. The column is 1 wide and 3 high: index 1
// lies beside it, it has no inverse, and it cannot stand left of the square, as its width of 1
// does not match the height of 3. The other way round the sizes fit, which the last line shows
// with a result 1 wide.
TEST(MatrixXY, refusesWhatCannotBeDone) {
    MatrixXY square(3, 3), column(1, 3);
    struct Case {
        int error;
        std::function<void()> wish;
    };
    const Case cases[] = {
        {0,
         [] {
             MatrixXY(2, 2, {1, 2, 3, 4, 5});
         }},
        {1, [&] { column.setElement(1, 0, 5); }},
        {2, [&] { static_cast<void>(square.add(column)); }},
        {3, [&] { static_cast<void>(square.sub(column)); }},
        {4, [&] { static_cast<void>(column.mulMatrix(square)); }},
        {5, [&] { static_cast<void>(column.inverse()); }},
        {6, [&] { static_cast<void>(square.operationSupported(MatrixXY::opAdd)); }},
        {7, [&] { static_cast<void>(square.operationSupported("Division", &column)); }},
        {8, [&] { static_cast<void>(column.toAffineMatrix()); }},
        {9, [&] { static_cast<void>(square.toMatrix3D()); }},
    };
    for (const Case& c : cases) {
        try {
            c.wish();
            // Reached when nothing was thrown; without it such a case would pass unnoticed.
            ADD_FAILURE() << "done, in place of error " << c.error;
        } catch (const Error& error) {
            EXPECT_EQ(error.id(), c.error);
        }
    }
    EXPECT_EQ(square.mulMatrix(column).width(), 1u);
}

// Numbers are aligned to the right by the widest of their column. On one line there is nothing to
// align, so the padding goes.
TEST(MatrixXY, writesItsColumnsBelowOneAnother) {
    MatrixXY matrix(2, 2, {1, 2, 30, 4});
    EXPECT_EQ(matrix.toString(), "Matrix:\n---------\n[  1, 2 ]\n[ 30, 4 ]\n---------");
    matrix.newLine = false;
    EXPECT_EQ(matrix.toString(), "[ [ 1, 2 ] [ 30, 4 ] ]");
}
