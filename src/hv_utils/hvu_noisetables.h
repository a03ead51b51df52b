#pragma once

#include <array>

/// What the noise functions look up. Saved graphs depend on every number here.
namespace HVUtils::NoiseTables {

// clang-format off
inline constexpr std::array<unsigned char, 256> permutation = {
    215, 164, 31, 51, 68, 144, 111, 227, 147, 241, 249, 207, 26, 113, 109, 36, 140, 226, 83, 37,
    158, 143, 27, 145, 177, 40, 53, 170, 20, 25, 138, 206, 55, 222, 77, 1, 23, 42, 197, 174, 169,
    0, 132, 136, 86, 98, 242, 160, 75, 218, 54, 120, 202, 126, 61, 231, 41, 119, 214, 50, 18, 172,
    21, 203, 59, 205, 219, 34, 70, 49, 156, 29, 129, 10, 115, 245, 216, 32, 190, 67, 57, 240, 8,
    95, 151, 189, 228, 102, 246, 125, 38, 212, 234, 43, 24, 139, 171, 103, 200, 196, 150, 194, 71,
    97, 161, 105, 157, 73, 5, 199, 233, 225, 148, 191, 85, 159, 121, 130, 162, 116, 60, 166, 195,
    142, 220, 39, 88, 210, 87, 137, 146, 100, 3, 154, 186, 19, 165, 52, 175, 35, 180, 141, 99,
    106, 9, 78, 149, 223, 244, 182, 47, 173, 237, 22, 56, 183, 110, 79, 64, 123, 209, 76, 250,
    236, 124, 178, 16, 185, 184, 181, 211, 255, 248, 66, 7, 224, 81, 153, 91, 15, 193, 187, 239,
    28, 213, 84, 254, 12, 243, 232, 2, 96, 134, 179, 176, 235, 74, 89, 229, 238, 33, 93, 82, 45,
    94, 107, 152, 127, 72, 108, 247, 128, 44, 90, 6, 117, 168, 131, 80, 17, 65, 253, 30, 198, 201,
    4, 192, 204, 221, 133, 112, 188, 118, 13, 92, 14, 217, 251, 58, 101, 114, 11, 69, 208, 122,
    48, 63, 135, 155, 230, 163, 252, 46, 62, 167, 104
};

/// How many times a cell of cellular noise offers its point, by the top byte of the seed.
inline constexpr std::array<unsigned char, 256> poisson_count = {
    1, 0, 2, 5, 5, 5, 2, 2, 3, 5, 3, 0, 2, 3, 3, 2, 2, 3, 3, 1, 0, 3, 2, 1, 4, 4, 3, 2, 2, 3, 1,
    1, 3, 8, 2, 3, 2, 3, 2, 4, 2, 4, 2, 4, 3, 3, 3, 2, 3, 0, 0, 5, 1, 1, 1, 2, 3, 0, 2, 3, 5, 1,
    4, 1, 3, 3, 2, 2, 6, 6, 1, 2, 4, 4, 5, 1, 3, 2, 2, 4, 1, 2, 1, 3, 2, 1, 2, 1, 4, 3, 5, 4, 1,
    2, 0, 1, 2, 2, 0, 1, 4, 3, 2, 2, 1, 3, 3, 3, 4, 4, 1, 3, 3, 3, 3, 4, 1, 3, 2, 2, 2, 2, 1, 3,
    5, 2, 5, 5, 2, 3, 0, 3, 3, 4, 1, 3, 3, 1, 0, 1, 2, 1, 4, 2, 3, 3, 2, 6, 1, 2, 0, 1, 1, 1, 3,
    4, 0, 2, 3, 2, 1, 1, 1, 3, 5, 1, 5, 2, 0, 2, 0, 2, 1, 3, 3, 3, 1, 3, 3, 2, 1, 1, 3, 1, 1, 0,
    0, 2, 2, 2, 7, 2, 2, 0, 8, 2, 1, 3, 3, 1, 3, 4, 4, 0, 2, 6, 3, 6, 2, 2, 4, 3, 4, 2, 3, 2, 3,
    3, 3, 3, 2, 3, 4, 1, 2, 2, 4, 4, 5, 6, 2, 6, 3, 1, 5, 0, 3, 3, 2, 5, 0, 4, 2, 1, 2, 6, 0, 3,
    1, 1, 1, 3, 3, 2, 2, 2
};
// clang-format on

/// The permutation twice in a row, so that a sum of two entries and 1 needs no masking.
inline constexpr std::array<int, 512> noise_perm = [] {
    std::array<int, 512> table{};
    for (int i = 0; i < 512; ++i) table[i] = permutation[i % 256];
    return table;
}();

/// The values of one-dimensional lattices.
inline constexpr std::array<float, 16> grad1 = {
    0.333f,   0.3413f, 0.4498f,  0.5427f,  0.6827f,  0.8449f,  0.9195f,  0.9902f,
    -0.2583f, -0.348f, -0.4935f, -0.6358f, -0.7276f, -0.8047f, -0.8377f, -0.9997f};

/// For every order of four coordinates, how many of the others each one exceeds.
inline constexpr std::array<std::array<unsigned char, 4>, 64> simplex = [] {
    std::array<std::array<unsigned char, 4>, 64> table{};
    for (int code = 0; code < 256; ++code) {
        const int rank[4] = {code & 3, code >> 2 & 3, code >> 4 & 3, code >> 6};
        if ((1 << rank[0] | 1 << rank[1] | 1 << rank[2] | 1 << rank[3]) != 15) continue;
        const int index = 32 * (rank[0] > rank[1]) + 16 * (rank[0] > rank[2]) +
                          8 * (rank[1] > rank[2]) + 4 * (rank[0] > rank[3]) +
                          2 * (rank[1] > rank[3]) + (rank[2] > rank[3]);
        for (int axis = 0; axis < 4; ++axis)
            table[index][axis] = static_cast<unsigned char>(rank[axis]);
    }
    return table;
}();

} // namespace HVUtils::NoiseTables
