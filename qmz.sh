#!/usr/bin/env bash
# The one door for people and for CI: installs what is missing, builds what changed, and starts it.
set -euo pipefail
called_from=$PWD
cd "$(dirname "$(readlink -f "$0")")"

jobs=${JOBS:-$(nproc)}

usage() {
    cat <<TEXT
./qmz.sh run [model]     builds the program and starts it, with a model if one is named
./qmz.sh test [filter]   builds and runs the tests; a filter is a part of a test's name, such as KnobGrid
./qmz.sh bench [filter]  measures a release build; one line a figure: name, value, target, ok or short
./qmz.sh asan [filter]   runs the tests with the address and undefined-behaviour sanitizers
./qmz.sh tsan [filter]   runs the tests that need no window with the thread sanitizer
./qmz.sh format          lays out all sources in the house style
JOBS=4 limits the number of cores that are used.
TEXT
}

say() { printf '== %s\n' "$*"; }

# apt-get waits for the lock of dpkg by itself, but not for the one of its package lists.
patiently() {
    local log; log=$(mktemp)
    for _ in $(seq 60); do
        if "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get -o DPkg::Lock::Timeout=600 "$@" >"$log" 2>&1; then
            rm -f "$log"
            return 0
        fi
        grep -q 'Could not get lock' "$log" || break
        say "another installation is running; waiting for it"
        sleep 10
    done
    cat "$log" >&2
    rm -f "$log"
    return 1
}

install_missing_packages() {
    command -v dpkg-query >/dev/null || { say "this is no Debian system: the packages in packages.txt are taken to be there"; return; }
    local missing=() package
    while read -r package; do
        [ "$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
    done < <(grep -v '^#' packages.txt)
    [ ${#missing[@]} -gt 0 ] || return 0
    as_root=()
    [ "$(id -u)" = 0 ] || as_root=(sudo)
    say "installing ${missing[*]}"
    patiently update
    patiently install -y --no-install-recommends "${missing[@]}"
}

build() { # preset, target
    say "building ($1, $jobs cores)"
    [ -f "build/$1/build.ninja" ] || cmake --preset "$1" >/dev/null
    cmake --build "build/$1" --parallel "$jobs" --target "$2"
}

run_tests() { # preset, filter
    build "$1" all
    say "testing"
    if [ -n "${2:-}" ]; then export GTEST_FILTER="*$2*"; fi
    local left_out=()
    # Desktop and drawing libraries were built without the thread sanitizer, which would blame them for every lock.
    if [ "$1" = tsan ]; then left_out=(--label-exclude display); fi
    ctest --test-dir "build/$1" --parallel "$jobs" --output-on-failure "${left_out[@]}"
}

command=${1:-}
case "$command" in
run)
    install_missing_packages
    build release QMZ
    say "starting"
    # The model's name counts from where the user stands.
    program=$PWD/build/release/QMZ
    cd "$called_from"
    exec "$program" "${@:2}"
    ;;
test)
    install_missing_packages
    run_tests everyday "${2:-}"
    ;;
asan | tsan)
    install_missing_packages
    run_tests "$command" "${2:-}"
    ;;
bench)
    install_missing_packages
    build release Benches
    say "measuring"
    for program in build/release/Bench/*Bench; do
        Tests/Support/WithDisplay.sh "$program" "${2:-}"
    done
    ;;
format)
    install_missing_packages
    find Source Tests Bench Tools -name '*.h' -o -name '*.cpp' | xargs -P "$jobs" -n 50 clang-format-19 -i
    ;;
*)
    usage
    [ "$command" = help ] || [ -z "$command" ] || exit 2
    ;;
esac
