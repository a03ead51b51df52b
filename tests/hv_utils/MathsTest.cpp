/*
 * Checks the root finders, colours, rotations and matrices of HVUtils against numbers worked out
 * by hand. Most results go through shown, which writes them as rounded text, so that the values,
 * their number and their order compare in one string. Where no answer is written out, a round trip
 * serves: a product of known factors must give its roots back, and a matrix times its inverse the
 * identity.
 */
#include "TestCase.h"

#include "hv_utils/hvu_color.h"
#include "hv_utils/hvu_geometry.h"
#include "hv_utils/hvu_matrix.h"
#include "hv_utils/hvu_polynomial.h"

#include <random>

using namespace HVUtils;

namespace {

template <class Number>
QByteArray shown(const Number* numbers, int count)
{
    QByteArray text;
    // Rounds to three decimals; adding 0.0 turns -0 into 0, which would otherwise be written with
    // its sign. A count of 0 gives an empty text.
    for (int i = 0; i < count; ++i)
        text += QByteArray::number(std::round(double(numbers[i]) * 1000) / 1000 + 0.0) + " ";
    return text.trimmed();
}

QByteArray shown(const Point& point)
{
    return shown(&point.x, 3);
}

using ClosedForm = int (*)(const double*, double*);

QByteArray rootsOf(ClosedForm solve, std::vector<double> coefficients)
{
    // Room for the four roots of a quartic, the highest degree used here. Coefficients start with
    // the constant: {-1, 0, 1} is x * x - 1.
    double roots[4];
    return shown(roots, solve(coefficients.data(), roots));
}

QByteArray zerosOf(std::vector<float> coefficients)
{
    // Here the highest power comes first, the opposite of rootsOf: {1, -3, 2} is x * x - 3x + 2.
    std::vector<float> roots(coefficients.size());
    const int count =
        findPolyZeros(int(coefficients.size()) - 1, coefficients.data(), roots.data());
    return shown(roots.data(), count);
}

} // namespace

class MathsTest : public QObject
{
    Q_OBJECT

private slots:
    void closedForms()
    {
        // Repeated roots come once and complex ones not at all. The order is the solver's own and
        // not sorted.
        QCOMPARE(rootsOf(solveQuadric, {-1, 0, 1}), "1 -1");
        QCOMPARE(rootsOf(solveQuadric, {1, 2, 1}), "-1");
        QCOMPARE(rootsOf(solveQuadric, {1, 0, 1}), "");
        QCOMPARE(rootsOf(solveCubic, {-6, 11, -6, 1}), "3 2 1");
        QCOMPARE(rootsOf(solveCubic, {0, 0, 0, 1}), "0");
        QCOMPARE(rootsOf(solveCubic, {2, -3, 0, 1}), "-2 1");
        QCOMPARE(rootsOf(solveCubic, {-8, 0, 0, 1}), "2");
        QCOMPARE(rootsOf(solveQuartic, {-1, 0, 0, 0, 1}), "1 -1");
        QCOMPARE(rootsOf(solveQuartic, {4, 0, -5, 0, 1}), "-1 -2 2 1");
        float roots[2] = {};
        QCOMPARE(findQuadraticZeros(1, -3, 2, roots[0], roots[1]), 2);
        QCOMPARE(shown(roots, 2), "1 2");
        QCOMPARE(findQuadraticZeros(1, 2, 1, roots[0], roots[1]), 1);
        QCOMPARE(roots[0], -1.0f);
        // The monic form leaves out the leading 1, so this is x * x + 1.
        QCOMPARE(findMonicQuadraticZeros(0, 1, roots[0], roots[1]), 0);
    }

    void polynomialZeros()
    {
        QCOMPARE(zerosOf({1, -1}), "1");
        QCOMPARE(zerosOf({1, -3, 2}), "1 2");
        QCOMPARE(zerosOf({1, -2, 1}), "1");
        QCOMPARE(zerosOf({1, 0, 1}), "");
        QCOMPARE(zerosOf({1, 0, 0, 0}), "0");
        QCOMPARE(zerosOf({1, -6, 11, -6}), "1 2 3");
        // Wilkinson's polynomial of degree 8.
        QCOMPARE(zerosOf({1, -36, 546, -4536, 22449, -67284, 118124, -109584, 40320}),
                 "1 2 3 4 5 6 7 8");
        // Both terms of the discriminant are close to 4001333, so the two roots all but coincide
        // and come out as one.
        QCOMPARE(zerosOf({1, -2000.3333f, 1000333.3f}), "1000.17");
        QCOMPARE(zerosOf({1, std::nanf(""), 3, 4}), "");
    }

    /// Roots far enough apart are all found, from whatever coefficients.
    void randomPolynomials()
    {
        std::mt19937 random(5);
        for (int round = 0; round < 2000; ++round) {
            const int degree = 3 + round % 4;
            std::vector<double> product{1};
            std::vector<float> roots;
            for (int i = 0; i < degree; ++i) {
                // Slots 1.5 apart with less than 1 of scatter keep neighbours about 0.5 apart or
                // more and in rising order, which the comparison by index needs.
                const float root = (i - degree / 2) * 1.5f + float(random() % 1000) / 1000 + 0.1f;
                roots.push_back(root);
                product.push_back(0);
                // Multiplies by (x - root) from the back, so that product[k - 1] is still the old
                // value: {1, -2} and a root of 3 give {1, -5, 6}.
                for (std::size_t k = product.size() - 1; k > 0; --k)
                    product[k] -= root * product[k - 1];
            }
            const std::vector<float> values(product.begin(), product.end());
            std::vector<float> found(degree);
            QCOMPARE(findPolyZeros(degree, values.data(), found.data()), degree);
            for (int i = 0; i < degree; ++i) QVERIFY(std::fabs(found[i] - roots[i]) < 2e-3f);
        }
    }

    void colorsInBytes()
    {
        struct Case
        {
            Color color;
            float power;
            ScaledRgb expected;
        };
        // The fifth number is the scale. Colours above 1 are divided by the largest, here 2, and
        // cut to bytes, so 0.5 gives 127. Alpha is limited to 0 and 1 and rounded, so 0.5 gives
        // 128. With the power, 0.5 becomes about 0.73 and then 186.
        const Case cases[] = {
            {{1, 0.5f, 0, 1}, 1, {255, 127, 0, 255, 1}},
            {{2, 1, 0.5f, 0.5f}, 1, {255, 127, 63, 128, 2}},
            {{0.2f, 0.4f, 0.6f, 0.25f}, 1, {51, 102, 153, 64, 1}},
            {{0.5f, 0.5f, 0.5f, 2}, 0.4545454f, {186, 186, 186, 255, 1}},
            {{0, 0, 0, -1}, 1, {0, 0, 0, 0, 1}},
        };
        for (const Case& c : cases) {
            ScaledRgb bytes;
            c.color.to8bitRgb(&bytes, c.power);
            QCOMPARE(bytes, c.expected);
        }
        const unsigned char red[] = {255, 0, 0, 255};
        QVERIFY((Color{1.5f, 0, 0, 1}.isEqualA(red, 1)));
        QVERIFY(!(Color{0.9f, 0, 0, 1}.isEqualA(red, 1)));
    }

    void rotations()
    {
        // Angles are degrees about x, y and z, followed by the centre.
        QCOMPARE(shown(Point{1, 0, 0}.rotated(0, 0, 90, 0, 0, 0)), "0 1 0");
        QCOMPARE(shown(Point{1, 0, 0}.rotated(0, 90, 0, 0, 0, 0)), "0 0 -1");
        QCOMPARE(shown(Point{0, 1, 0}.rotated(90, 0, 0, 0, 0, 0)), "0 0 1");
        QCOMPARE(shown(Point{2, 0, 0}.rotated(0, 0, 90, 1, 0, 0)), "1 1 0");
        QCOMPARE(shown(Point{1, 1, 0}.rotatedInv(0, 0, 90, 1, 0, 0)), "0 -2 0");
        const Vector there = Vector{1, 2, 3}.rotated(20, 30, 40);
        const Vector back = there.rotatedInv(20, 30, 40);
        QCOMPARE(shown(&back.x, 3), "1 2 3");
        float angles[3];
        Quaternion().getRotationAngles(angles);
        QCOMPARE(shown(angles, 3), "0 0 0");
        // A quarter turn about z; the answer is in radians, 1.571.
        Quaternion{std::sqrt(0.5f), 0, 0, std::sqrt(0.5f)}.getRotationAngles(angles);
        QCOMPARE(shown(angles, 3), "0 0 1.571");
    }

    void matrices()
    {
        // Each row ends with its shift: x goes to 2x + 1, so the inverse is 0.5x - 0.5.
        const AffineMatrix diagonal = {{2, 0, 0, 1}, {0, 4, 0, 1}, {0, 0, 8, 1}};
        AffineMatrix result;
        invertMatrix(diagonal, result);
        QCOMPARE(shown(&result[0][0], 12), "0.5 0 0 -0.5 0 0.25 0 -0.25 0 0 0.125 -0.125");
        // The zero in the first place rules out an elimination that takes its pivots simply in
        // order.
        const AffineMatrix turned = {{0, 2, 1, 5}, {0, 1, 3, 6}, {3, 1, 1, 7}};
        invertMatrix(turned, result);
        multiplyAffineMatrix(result, turned);
        QCOMPARE(shown(&result[0][0], 12), "1 0 0 0 0 1 0 0 0 0 1 0");

        ComposedTransform transform;
        transform.rotation[2] = 30;
        transform.translation[0] = 4;
        ComposedTransform found;
        matrixToComposedTrans(TransformMatrix(transform).m, found);
        QCOMPARE(shown(found.scale, 3), "1 1 1");
        QCOMPARE(shown(found.rotation, 3), "0 0 30");
        QCOMPARE(shown(found.translation, 3), "4 0 0");

        transform.rotation[0] = 50;
        transform.shear[0] = 0.5f;
        transform.pivot[1] = 3;
        // The flag asks for the inverse, which has to undo rotation, shear, pivot and translation
        // together.
        const TransformMatrix both = TransformMatrix(transform, true) * transform;
        QCOMPARE(shown(&both.m[0][0], 12), "1 0 0 0 0 1 0 0 0 0 1 0");
        float angles[2][3];
        transform = {};
        transform.rotation[1] = 30;
        // Two sets of angles describe the same rotation; only the first is compared, 30 degrees as
        // 0.524 radians.
        QCOMPARE(extractRotationAngles(TransformMatrix(transform).m, angles), 2);
        QCOMPARE(shown(angles[0], 3), "0 0.524 0");
    }
};

static const TestCase<MathsTest> mathsTest("MathsTest");
#include "MathsTest.moc"
