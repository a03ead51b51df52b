#pragma once

struct xcb_connection_t;

/// The program's connection to the server of X11; null where it runs without one.
xcb_connection_t* x11Server();
