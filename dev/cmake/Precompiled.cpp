// Carries the precompiled header that all folders of the library share.
