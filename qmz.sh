#!/usr/bin/env bash
# The one door for people and for CI: installs what is missing, builds what changed, and starts it.
set -euo pipefail
called_from=$PWD
cd "$(dirname "$(readlink -f "$0")")"

jobs=${JOBS:-$(nproc)}

usage() {
    cat <<TEXT
./qmz.sh run [model]     builds the program and starts it, with a model if one is named
./qmz.sh test [filter]   builds and runs the tests; a filter is a part of a test's name, such as HideTool
./qmz.sh bench [filter]  measures a release build; one line a figure: name, value, target, ok or short
./qmz.sh asan [filter]   runs the tests with the address and undefined-behaviour sanitizers
./qmz.sh tsan [filter]   runs the tests that need no window with the thread sanitizer
./qmz.sh format          lays out all sources in the house style
./qmz.sh format check    names those that it would change, and fails if there are any
JOBS=4 limits the number of cores that are used.
STRICT=1 makes warnings errors, as they are in CI; the build folder stays so.
TEXT
}

say() { printf '== %s\n' "$*"; }
stop() {
    printf '== %s\n' "$@" >&2
    exit 1
}

# apt-get waits for the lock of dpkg by itself, but not for the one of its package lists.
patiently() {
    local log result=1 as_root=()
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    log=$(mktemp)
    for _ in $(seq 60); do
        if "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive LC_ALL=C.UTF-8 LANGUAGE= \
            apt-get -o DPkg::Lock::Timeout=600 "$@" 2>&1 | tee "$log"; then
            result=0
            break
        fi
        grep -q '^E: Could not get lock' "$log" || break
        say "another installation is running; waiting for it"
        sleep 10
    done
    rm -f "$log"
    return $result
}

needed_packages() { # command
    awk -v command="$1" '/^\[/ { gsub(/[][]/, " "); isNeeded = index($0, " " command " ") } isNeeded && /^[a-z0-9]/ { print $1 }' \
        packages.txt
}

# With the names that they provide: what is a package in one version of Debian may be only such a name in the next.
installed_packages() {
    dpkg-query -W -f='${db:Status-Status} ${Architecture} ${Package},${Provides}\n' |
        sed -nE "s/\([^)]*\)//g; s/^installed ($(dpkg --print-architecture)|all) //p" | tr -s ', ' '\n'
}

install_missing_packages() { # command
    command -v dpkg-query >/dev/null || { say "this is no Debian system: the packages in packages.txt are taken to be there"; return; }
    local missing in_the_way
    missing=$(needed_packages "$1" | { grep -vxFf <(installed_packages) || true; } | xargs)
    [ -n "$missing" ] || return 0
    local install="install --no-remove --no-install-recommends $missing"
    local by_hand=("An administrator can install what is missing with:" "apt-get $install")
    say "installing $missing"
    if [ "$(id -u)" != 0 ]; then
        { command -v sudo >/dev/null && sudo true; } || stop "Installing needs sudo, which this user doesn't have." "${by_hand[@]}"
    fi
    patiently update || say "not every list of packages could be fetched; trying with those that are there"
    in_the_way=$({ apt-get --simulate install --no-install-recommends $missing 2>/dev/null || true; } | awk '/^Remv / { print $2 }' | xargs)
    [ -z "$in_the_way" ] || stop "Nothing was installed, because apt would have to remove these packages for it: $in_the_way"
    patiently --yes $install || stop "The packages could not be installed; apt tells why above." "${by_hand[@]}"
}

# The sound test runs a PulseAudio of its own. Installed, that would take the place of the desktop's sound server, so
# it is only unpacked: the server, its library and its modules side by side. Without it that one test is skipped.
unpack_sound_server() { # preset
    local folder=$PWD/build/$1/SoundServer version download
    if command -v pulseaudio >/dev/null || ! command -v dpkg-query >/dev/null; then return; fi
    # It works only with the client library of its own version.
    version=$(dpkg-query -W -f='${Version}' "libpulse0:$(dpkg --print-architecture)")
    [ "$(cat "$folder/version" 2>/dev/null)" != "$version" ] || return 0
    say "unpacking a sound server for the tests"
    rm -rf "$folder"
    download=$(mktemp -d)
    fetch() { (cd "$download" && apt-get -qq download "pulseaudio=$version" 2>/dev/null); }
    # The lists may be old, but a single test is not worth asking for a password.
    if fetch || { [ "$(id -u)" = 0 ] && patiently update && fetch; }; then
        dpkg-deb --extract "$download"/*.deb "$download/files"
        mkdir -p "$folder"
        find "$download/files/usr" \( -path '*/bin/pulseaudio' -o -name '*.so' \) -exec cp -t "$folder" {} +
        echo "$version" >"$folder/version"
    else
        say "apt can't download pulseaudio $version; the test that listens to sounds will be skipped"
    fi
    rm -rf "$download"
}

# A warning of a compiler that we haven't met must not stop a user, so a new build folder lets warnings pass. One that
# a developer has made strict stays so.
configure() { # preset, whether with tests: ON or OFF
    local setting settings=("QMZ_TESTS=$2")
    [ -z "${STRICT:-}" ] || settings+=(QMZ_WARNINGS_ARE_ERRORS=ON)
    if [ ! -f "build/$1/build.ninja" ]; then
        cmake --preset "$1" -DQMZ_WARNINGS_ARE_ERRORS=OFF "${settings[@]/#/-D}" >/dev/null
    fi
    for setting in "${settings[@]}"; do
        grep -qxF "${setting/=/:BOOL=}" "build/$1/CMakeCache.txt" || cmake -S . -B "build/$1" "-D$setting" >/dev/null
    done
}

build() { # preset, target, whether with tests: ON or OFF
    say "building ($1, $jobs cores)"
    configure "$1" "$3"
    cmake --build "build/$1" --parallel "$jobs" --target "$2"
}

run_tests() { # preset, filter
    install_missing_packages test
    unpack_sound_server "$1"
    build "$1" all ON
    say "testing"
    local reports=$PWD/build/$1/Reports left_out=()
    if [ -n "${2:-}" ]; then
        rm -rf "$reports"
        export GTEST_FILTER="*$2*" GTEST_OUTPUT="xml:$reports/"
    fi
    # Desktop and drawing libraries were built without the thread sanitizer, which would blame them for every lock.
    if [ "$1" = tsan ]; then left_out=(--label-exclude display); fi
    ctest --test-dir "build/$1" --parallel "$jobs" --output-on-failure "${left_out[@]}"
    # Programs are content when the filter leaves them nothing to do.
    [ -z "${2:-}" ] || grep -rqs '<testsuites tests="[1-9]' "$reports" || stop "No test has \"$2\" in its name."
}

command=${1:-}
case "$command" in
run)
    install_missing_packages run
    build release QMZ OFF
    say "starting"
    # The model's name counts from where the user stands.
    program=$PWD/build/release/QMZ
    cd "$called_from"
    exec "$program" "${@:2}"
    ;;
test)
    run_tests everyday "${2:-}"
    ;;
asan | tsan)
    STRICT=1 run_tests "$command" "${2:-}"
    ;;
bench)
    install_missing_packages bench
    build release Benches ON
    say "measuring"
    figures=$(mktemp)
    trap 'rm -f "$figures"' EXIT
    for program in build/release/Bench/*Bench; do
        Tests/Support/WithDisplay.sh "$program" "${2:-}" | tee -a "$figures"
    done
    [ -s "$figures" ] || stop "No figure has \"${2:-}\" in its name."
    ;;
format)
    install_missing_packages format
    how=(-i)
    [ "${2:-}" != check ] || how=(--dry-run -Werror)
    find Source Tests Bench Tools -name '*.h' -o -name '*.cpp' | xargs -P "$jobs" -n 50 clang-format-19 "${how[@]}"
    ;;
*)
    usage
    [ "$command" = help ] || [ -z "$command" ] || exit 2
    ;;
esac
