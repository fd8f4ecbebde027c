/*
 * Turns the command line into an Options value in one pass from left to right, and holds the usage
 * text. Whatever isn't an option is collected as a file, in the given order and with an absolute
 * path. An empty optional means that the arguments make no sense; nothing is printed here, so
 * showing the usage is left to the caller.
 */
#include "sample/Options.h"

#include "platform/core/Files.h"

#include <filesystem>
#include <string_view>

const char usage[] = R"(Usage: sample [OPTION]... [PICTURE... | DOCUMENT.kwy]
Shows Lumeric's controls at work on the named pictures or saved document, or on
pages of its own.

  --picture FILE   write what the window would show as a PNG file, and end
  --export FILE    read the pictures into a UTF-8 text, and end; a name that ends with
                   .rtf gives rich text, one with .csv rows with commas
  --language CODE  with --export: the language of the pictures, or several: deu+eng
  --help           print this text

Settings are kept in $XDG_CONFIG_HOME/lumeric (~/.config/lumeric).
The printer "PDF file" writes into ~/Documents, or else into the home folder.
)";

// A page remembers where its picture came from, also in a saved document.
static std::u16string absolutePath(std::string_view name) {
    std::error_code ignored; // an empty name is reported later, as a missing file
    return platform::fromNativePath(std::filesystem::absolute(name, ignored).string());
}

std::optional<Options> ParseOptions(int count, char** arguments) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string_view argument = arguments[i];
        // An option with a value is matched only while another argument follows: a trailing
        // "--picture" falls through to the dash test and makes the whole line invalid. The value
        // itself isn't examined, so "--picture --help" names a file "--help".
        if (argument == "--help" || argument == "-h")
            options.help = true;
        else if (argument == "--picture" && i + 1 < count)
            options.picture = arguments[++i];
        else if (argument == "--export" && i + 1 < count)
            options.exported = platform::fromNativePath(arguments[++i]);
        else if (argument == "--language" && i + 1 < count)
            options.languages = arguments[++i];
        else if (argument.starts_with('-'))
            return {};
        else
            options.files.push_back(absolutePath(argument));
    }
    // Tested after the loop, because the pictures may stand before or behind "--export".
    if (!options.exported.empty() && options.files.empty())
        return {};
    return options;
}
