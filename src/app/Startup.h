#pragma once

/// What every program with a main window needs first, as long as its application object lives:
/// names, plugin folder, the style. Make it before any widget.
class Startup
{
public:
    Startup();
    /// The style table holds pictures and fonts, which must go before the application object.
    ~Startup();

    /// False when the style can't be read; the user has been told.
    bool isReady() const { return m_ready; }

private:
    bool m_ready = false;
};
