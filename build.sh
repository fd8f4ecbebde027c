#!/bin/bash
# Installs what is missing, configures, builds and goes.
#
#   ./build.sh run [--picture FILE] [ARGUMENTS]    the sample, in a window or as a picture
#   ./build.sh run --export OUT.txt|rtf|csv SCANS  reads scans into a text, without a window
#   ./build.sh test                                all tests; layers, formatting, and what ships and is installed
#   ./build.sh test PATTERN                        the tests whose name matches
#   ./build.sh bench [ARGUMENTS]                   the benchmarks
#   ./build.sh fuzz [SECONDS [READER…]]            libFuzzer over the readers of outside data, a minute each
#   ./build.sh format                              formats all sources; needs clang-format 14, as in Debian 12
#   ./build.sh headers                             compiles every header alone
#   ./build.sh translations                        brings the catalogues up to date with the English texts
#
# Tests are built in build/test, the fuzzer in build/fuzz, all else in build/run; BUILD=name makes that build/name-test.
# A folder that exists keeps the compiler it was made with: CXX=g++ BUILD=gcc ./build.sh test
set -euo pipefail
started_in=$PWD
cd "$(dirname "$0")"

packages=(
    clang libclang-rt-dev g++ cmake ninja-build mold ccache pkg-config clang-format gettext
    libpixman-1-dev libfreetype-dev libfontconfig-dev libpng-dev libicu-dev fonts-liberation2 fonts-dejavu-core
    libleptonica-dev libtesseract-dev tesseract-ocr-eng libhunspell-dev hunspell-en-us libespeak-ng-dev
    libsane-dev sane-airscan libcups2-dev libsdl2-dev libx11-dev libxcb1-dev libgtest-dev xvfb xclip
)

install_missing() {
    command -v apt-get >/dev/null || return 0 # not Debian: CMake will say what it misses
    local installed missing=() package
    installed=$(dpkg-query -W -f '${db:Status-Status} ${Package}\n' "${packages[@]}" 2>/dev/null || true)
    for package in "${packages[@]}"; do
        grep -qxF "installed $package" <<<"$installed" || missing+=("$package")
    done
    ((${#missing[@]})) || return 0

    local as_root=()
    if ((EUID != 0)); then
        if ! command -v sudo >/dev/null; then
            echo "Please run as root: apt-get update && apt-get install --no-install-recommends ${missing[*]}" >&2
            exit 1
        fi
        as_root=(sudo)
    fi
    echo "Installing ${missing[*]}"
    "${as_root[@]}" apt-get update -qq
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends "${missing[@]}"
}

# build run|test|fuzz TARGET…
build() {
    folder=build/${BUILD:+$BUILD-}$1
    local options=()
    [[ $1 == run ]] || options+=(-DLUMERIC_SANITIZE=ON)
    [[ $1 != fuzz ]] || options+=(-DLUMERIC_FUZZ=ON)
    [[ -e $folder/build.ninja ]] || cmake -S . -B "$folder" -G Ninja "${options[@]}"
    ninja -C "$folder" "${@:2}"
}

# each_source PATTERN COMMAND…: runs the command on the matching files, on all cores.
each_source() {
    find . -path ./build -prune -o -regextype egrep -regex "$1" -print0 | xargs -0 -n 1 -P "$(nproc)" "${@:2}"
}

# Other versions break some lines elsewhere.
has_formatter() {
    [[ $(clang-format --version) == *' version 14.'* ]] && return
    echo "The sources are formatted with clang-format 14, as in Debian 12. This is $(clang-format --version)" >&2
    return 1
}
format() { each_source '.*\.(h|cpp)' clang-format "$@"; }

run() {
    build run sample
    local picture= windowless= arguments=("$@") i
    for ((i = 0; i < $#; i++)); do
        [[ ${arguments[i]} != --picture ]] || picture=${arguments[i + 1]:?--picture needs a file}
        [[ ${arguments[i]} != @(--export|--help|-h) ]] || windowless=yes
    done
    if [[ -z $picture$windowless && -z ${DISPLAY:-}${WAYLAND_DISPLAY:-} ]]; then
        picture=$PWD/build/sample.png
        arguments+=(--picture "$picture")
    fi
    local program=$PWD/$folder/bin/sample
    cd "$started_in" # the arguments may name files
    "$program" "${arguments[@]}"
    [[ -z $picture || $windowless ]] || echo "The sample's window is pictured in $picture"
}

check_what_ships() {
    tools/check-layers
    ! has_formatter || format --dry-run --Werror
    build run sample bench
    FONTCONFIG_FILE=$PWD/tests/fonts.conf "$folder/bin/sample" --picture "$folder/sample.png"
    if nm -D --defined-only --extern-only "$folder/bin/Lumeric.dll" | grep -v ' Dll[A-Za-z]*$'; then
        echo "The library exports more than its entry points" >&2
        exit 1
    fi
    tools/check-install "$folder"
}

tests() {
    (($#)) || check_what_ships
    build test all
    ctest --test-dir "$folder" --output-on-failure --no-tests=error --parallel "$(nproc)" ${1:+-R "$1"}
}

bench() {
    build run bench
    "$folder/bin/inside/bench" "$@"
}

# Stops at the first input that breaks a reader, and says where it has put it. Leaks are looked for when a search
# ends: doing so whenever a cache has grown would take most of its time.
fuzz() {
    build fuzz fuzz
    local program=$folder/bin/inside/fuzz readers=("${@:2}") reader
    ((${#readers[@]})) || mapfile -t readers < <("$program")
    for reader in "${readers[@]}"; do
        echo "Fuzzing $reader"
        mkdir -p "$folder/corpus/$reader"
        "$program" "--target=$reader" -max_total_time="${1:-60}" -timeout=20 \
            -detect_leaks=0 -verbosity=0 -print_final_stats=1 -artifact_prefix="$folder/$reader-" \
            "$folder/corpus/$reader"
    done
}

headers() {
    # shellcheck disable=SC2046
    each_source '.*\.h' "${CXX:-clang++}" -std=gnu++20 -w -I. $(pkg-config --cflags pixman-1 freetype2 sdl2) \
        -fsyntax-only -x c++-header
}

translations() {
    build run Lumeric-Eng
    local catalogue
    for catalogue in resources/translations/*.po; do
        msgmerge --quiet --no-wrap --no-fuzzy-matching "$catalogue" "$folder/Lumeric.pot" |
            msgattrib --no-wrap --no-obsolete --output-file "$catalogue.new"
        mv "$catalogue.new" "$catalogue"
        printf '%s: ' "$catalogue"
        msgfmt --statistics --output-file /dev/null "$catalogue"
    done
}

if ! grep -qF "#   ./build.sh ${1:-} " build.sh; then # no such command
    sed -n '2,/^set/{/^set/!s/^# \{0,1\}//p}' build.sh
    exit 2
fi
[[ $1 != test ]] || packages+=(cups-daemon) # not for all: installing it starts a service
install_missing
case $1 in
run) run "${@:2}" ;;
test) tests "${@:2}" ;;
bench) bench "${@:2}" ;;
fuzz) fuzz "${@:2}" ;;
format) has_formatter && format -i ;;
headers) headers ;;
translations) translations ;;
esac
