#pragma once

/// The keys of the program's settings. Brush presets are stored under names that the user gives
/// them, so those must not be one of these.
namespace SettingsKeys {

inline constexpr char RECENT_FILES[] = "recent_files";
/// Of the last picture that was opened, imported or saved.
inline constexpr char IMAGE_PATH[] = "image_file_path";
/// Of the last one that doesn't lie in a folder for temporary files.
inline constexpr char LASTING_IMAGE_PATH[] = "lasting_image_file_path";
inline constexpr char SHOW_WELCOME[] = "show_welcome_screen_on_startup";
inline constexpr char UPDATE_FILTERS[] = "NeedDownloadKyxFilters";
inline constexpr char SIZE_PRESETS[] = "custom_size_presets";
inline constexpr char BRUSH_PRESETS[] = "preset_list";
/// Of the last picture that was chosen for a parameter of a graph filter.
inline constexpr char TEXTURE_PATH[] = "LastSavedTextureLocation";

inline constexpr const char* ALL[] = {RECENT_FILES,  IMAGE_PATH,     LASTING_IMAGE_PATH,
                                      SHOW_WELCOME,  UPDATE_FILTERS, SIZE_PRESETS,
                                      BRUSH_PRESETS, TEXTURE_PATH};

} // namespace SettingsKeys
