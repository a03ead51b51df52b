#include "imaging/LinearLight.h"

#include "hv_utils/hvu_rounding.h"

#include <cmath>

const std::vector<quint8>& imaging::linearToSrgb()
{
    static const std::vector<quint8> table = [] {
        std::vector<quint8> result(65536);
        for (int i = 0; i < 65536; ++i) {
            const double v = i / 65535.0;
            const double srgb = v <= 0.0031308 ? v * 12.92 : 1.055 * std::pow(v, 1 / 2.4) - 0.055;
            result[size_t(i)] = quint8(HVUtils::roundHalfUp(srgb * 255));
        }
        return result;
    }();
    return table;
}
