/*
 * Calls the functions listed in noiseFunctions through one signature and holds their results to
 * the bits stored in a file. The overloads of of and the template fractal wrap functions with
 * different parameters into an AnyNoise, which takes a list of numbers and a seed. The same table
 * drives the test of extreme coordinates, so a function added to it also needs a line in the file.
 * The random generator is checked on its own.
 */
#include "TestCase.h"

#include "hv_utils/hvu_noise.h"
#include "hv_utils/hvu_random.h"

using namespace HVUtils;

namespace {

float toFloat(const QByteArray& bits)
{
    // The text is the bit pattern in hexadecimal, so nothing is lost to decimals: 3f800000 is 1.
    return std::bit_cast<float>(bits.toUInt(nullptr, 16));
}

using Numbers = std::vector<float>;
using AnyNoise = std::function<float(const Numbers&, unsigned int)>;

// The type of the pointer picks the overload, so the table needs no more than the name. The list
// must hold a number for each coordinate.
AnyNoise of(NoiseFunction1D noise)
{
    return [=](const Numbers& n, unsigned int seed) { return noise(n[0], seed); };
}
AnyNoise of(NoiseFunction2D noise)
{
    return [=](const Numbers& n, unsigned int seed) { return noise(n[0], n[1], seed); };
}
AnyNoise of(NoiseFunction3D noise)
{
    return [=](const Numbers& n, unsigned int seed) { return noise(n[0], n[1], n[2], seed); };
}
AnyNoise of(NoiseFunction4D noise)
{
    return [=](const Numbers& n, unsigned int seed) { return noise(n[0], n[1], n[2], n[3], seed); };
}

/// A fractal on top of Perlin noise, called with the numbers in their order.
template <class Octaves, class... Rest, class Basis, std::size_t... I>
AnyNoise fractal(float (*noise)(Rest...), Basis basis, std::index_sequence<I...>)
{
    constexpr int N = sizeof...(I);
    return [=](const Numbers& n, unsigned int seed) {
        // After the coordinates follow four numbers if Octaves is int and three otherwise; in 2D
        // the first of them is n[2].
        if constexpr (std::is_same_v<Octaves, int>)
            return noise(n[I]..., basis, int(n[N]), n[N + 1], n[N + 2], n[N + 3], seed);
        else
            return noise(n[I]..., basis, n[N], n[N + 1], n[N + 2], seed);
    };
}

// clang-format off
#define DIMENSIONS_2_AND_3(name) {#name "2D", of(name##2D)}, {#name "3D", of(name##3D)}
#define ALL_DIMENSIONS(name) \
    {#name "1D", of(name##1D)}, DIMENSIONS_2_AND_3(name), {#name "4D", of(name##4D)}
#define FRACTAL(name, octaves, n) \
    {#name #n "D", fractal<octaves>(name##n##D, perlinNoise##n##D, std::make_index_sequence<n>())}
#define FRACTALS(name, octaves) \
    FRACTAL(name, octaves, 1), FRACTAL(name, octaves, 2), \
    FRACTAL(name, octaves, 3), FRACTAL(name, octaves, 4)
// clang-format on

const QMap<QByteArray, AnyNoise>& noiseFunctions()
{
    // Built at the first call: 5 * 4 + 7 * 2 + 3 * 4 = 46 entries.
    static const QMap<QByteArray, AnyNoise> functions = {
        ALL_DIMENSIONS(randomNoise),          ALL_DIMENSIONS(randomNoiseFiltered),
        ALL_DIMENSIONS(perlinNoise),          ALL_DIMENSIONS(musgraveNoise),
        ALL_DIMENSIONS(simplexNoise),         DIMENSIONS_2_AND_3(worleyF1Noise),
        DIMENSIONS_2_AND_3(worleyF2Noise),    DIMENSIONS_2_AND_3(manhattanF1Noise),
        DIMENSIONS_2_AND_3(manhattanF2Noise), DIMENSIONS_2_AND_3(voronoiNoise),
        DIMENSIONS_2_AND_3(voronoiF1F2Noise), DIMENSIONS_2_AND_3(voronoiCracksNoise),
        FRACTALS(fractalNoiseAdd, float),     FRACTALS(fractalNoiseAddAbs, float),
        FRACTALS(fractalNoiseMul, int),
    };
    return functions;
}

} // namespace

class NoiseTest : public QObject
{
    Q_OBJECT

private slots:
    /// dev/noise-values works the file out in another language.
    void everyFunctionKeepsItsBits()
    {
        QFile file(testData("noise-values.txt"));
        QVERIFY(file.open(QIODevice::ReadOnly));
        QSet<QByteArray> tested;
        while (!file.atEnd()) {
            const QByteArray line = file.readLine().trimmed();
            const QList<QByteArray> words = line.split(' ');
            // An unknown name gives an empty function, which the check below reports with its
            // line.
            const AnyNoise noise = noiseFunctions().value(words[0]);
            QVERIFY2(noise, line);
            tested.insert(words[0]);
            Numbers numbers;
            // A line holds the name, the numbers, the seed and the result: of five words, words 1
            // and 2 are the numbers.
            for (const QByteArray& word : words.mid(1, words.size() - 3))
                numbers.push_back(toFloat(word));
            const float result = noise(numbers, words[words.size() - 2].toUInt(nullptr, 16));
            const float expected = toFloat(words.last());
            // Bits are compared, so -0 differs from 0 and a NaN can equal itself. Nine digits tell
            // any two floats apart.
            QVERIFY2(std::memcmp(&result, &expected, sizeof result) == 0,
                     line + " gave " + QByteArray::number(result, 'g', 9) + " instead of " +
                         QByteArray::number(expected, 'g', 9));
        }
        // Each tested name is in the table, so equal sizes mean that no function was left out.
        QCOMPARE(tested.size(), noiseFunctions().size());
    }

    /// Cells without a point, coordinates beyond every int and those that are no number.
    void extremesEnd()
    {
        const unsigned int withoutPoints = 1u << 24;
        QCOMPARE(worleyF1Noise2D(0.5f, 0.5f, withoutPoints), 1000000.0f - 0.4f);
        QCOMPARE(worleyF1Noise3D(0.5f, 0.5f, 0.5f, withoutPoints), 1000000.0f - 0.4f);
        for (const auto& [name, noise] : noiseFunctions().toStdMap()) {
            // The keys end in a digit and D, so the last character but one is the number of
            // coordinates.
            const int dimensions = name.at(name.size() - 2) - '0';
            // 1e15 fits no int; 2e9 and -2147483648 do, but leave no room for doubling.
            for (float extreme : {1e15f, -1e15f, 2e9f, -2147483648.0f, std::nanf("")}) {
                // Eight is the longest list a function reads: four coordinates and four more for
                // fractalNoiseMul4D.
                Numbers numbers(8, 2.0f);
                std::fill_n(numbers.begin(), dimensions, extreme);
                const float result = noise(numbers, 3);
                QVERIFY2(std::isfinite(result) || std::isnan(extreme), name);
            }
        }
    }

    void randomGeneratorRepeatsItself()
    {
        UniformRandomGen random;
        random.reset(1);
        const float first = random.get();
        QCOMPARE(random.state, 0x6D16973Bu);
        QVERIFY(std::abs(first - 0.17649f) < 1e-5f);
        QVERIFY(std::abs(random.get() - 0.52396f) < 1e-5f);
        random.reset(1);
        QCOMPARE(random.get(), first);
    }
};

static const TestCase<NoiseTest> noiseTest("NoiseTest");
#include "NoiseTest.moc"
