#pragma once

#include <csetjmp>
#include <cstdio>

#include <jpeglib.h>

#include <jerror.h>

namespace imaging {

/// What libjpeg tells while it works. After an error it would end the program: whoever calls it
/// stands behind `setjmp(errors.caught)`, and has nothing there that must be destroyed.
struct JpegErrors : jpeg_error_mgr
{
    JpegErrors()
    {
        jpeg_std_error(this);
        error_exit = [](j_common_ptr state) { std::longjmp(of(state).caught, 1); };
        emit_message = [](j_common_ptr state, int) {
            JpegErrors& errors = of(state);
            errors.isCut |= errors.msg_code == JWRN_JPEG_EOF;
            errors.lacksPixels |= errors.msg_code == JWRN_HIT_MARKER;
        };
    }

    static JpegErrors& of(j_common_ptr state) { return *static_cast<JpegErrors*>(state->err); }

    std::jmp_buf caught;
    /// The file has no end.
    bool isCut = false;
    bool lacksPixels = false;
};

} // namespace imaging
