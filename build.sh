#!/bin/bash
# Installs what is missing, configures, builds and goes.
#
#   ./build.sh run [--picture FILE] [ARGUMENTS]    the sample, in a window or as a picture
#   ./build.sh test [PATTERN]                      all tests, or those whose name matches
#   ./build.sh bench [ARGUMENTS]                   the benchmarks
#
# BUILD=name before it works in build/name. A folder that exists keeps the settings it was made with.
set -euo pipefail
started_in=$PWD
cd "$(dirname "$0")"

packages=(
    clang libclang-rt-dev g++ cmake ninja-build mold ccache pkg-config
    libpixman-1-dev libfreetype-dev libfontconfig-dev libpng-dev fonts-liberation2 fonts-dejavu-core
    libtesseract-dev tesseract-ocr-eng
    libsdl2-dev libgtest-dev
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
            echo "Please install as root: apt-get install ${missing[*]}" >&2
            exit 1
        fi
        as_root=(sudo)
    fi
    echo "Installing ${missing[*]}"
    "${as_root[@]}" apt-get update -qq
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends "${missing[@]}"
}

# build FOLDER TARGET [CMAKE OPTIONS]: FOLDER is used unless BUILD names another.
build() {
    folder=build/${BUILD:-$1}
    install_missing
    [[ -e $folder/build.ninja ]] || cmake -S . -B "$folder" -G Ninja "${@:3}"
    ninja -C "$folder" "$2"
}

run() {
    build run sample
    local picture= arguments=("$@") i
    for ((i = 0; i < $#; i++)); do
        [[ ${arguments[i]} != --picture ]] || picture=${arguments[i + 1]:?--picture needs a file}
    done
    if [[ -z $picture && -z ${DISPLAY:-}${WAYLAND_DISPLAY:-} ]]; then
        picture=$PWD/build/sample.png
        arguments+=(--picture "$picture")
    fi
    local program=$PWD/$folder/bin/sample
    cd "$started_in" # the arguments may name files
    "$program" "${arguments[@]}"
    [[ -z $picture ]] || echo "The sample's window is pictured in $picture"
}

tests() {
    build test all -DLUMERIC_SANITIZE=ON
    ctest --test-dir "$folder" --output-on-failure --no-tests=error --parallel "$(nproc)" ${1:+-R "$1"}
}

bench() {
    build run bench
    "$folder/bin/bench" "$@"
}

case ${1:-} in
run) run "${@:2}" ;;
test) tests "${@:2}" ;;
bench) bench "${@:2}" ;;
*)
    sed -n '2,/^set/{/^set/!s/^# \{0,1\}//p}' "$0"
    exit 2
    ;;
esac
