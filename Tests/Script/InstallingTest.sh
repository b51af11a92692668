#!/usr/bin/env bash
# What qmz.sh asks of apt and CMake. It runs in a folder of its own, with the real packages.txt and stand-ins for those
# programs: they write their arguments to the file "calls", and know the packages in the file "installed".
set -u
checkout=$(readlink -f "$(dirname "$0")/../..")
folder=$(mktemp -d)
trap 'rm -rf "$folder"' EXIT
cd "$folder"
cp "$checkout"/{qmz.sh,packages.txt} .
mkdir bin
unset STRICT
PATH=$folder/bin:$PATH

stand_in() { # program, what else it does
    printf '#!/usr/bin/env bash\necho "%s $*" >>calls\n%s\n' "$1" "${2:-}" >"bin/$1"
    chmod +x "bin/$1"
}
stand_in sudo '"$@"'
stand_in dpkg 'echo amd64'
stand_in dpkg-query 'cat installed'
stand_in apt-get 'if [ "$1" = --simulate ]; then cat simulated; else echo "apt is at work"; fi'
stand_in cmake '[ "$1" != --preset ] || { mkdir -p "build/$2"; touch "build/$2/"{build.ninja,CMakeCache.txt}; ln -s /bin/true "build/$2/QMZ"; }'
stand_in ctest '[ "${GTEST_FILTER:-}" != "*HideTool*" ] || { mkdir "${GTEST_OUTPUT#xml:}"; echo "<testsuites tests=\"2\"" >"${GTEST_OUTPUT#xml:}ToolsTests.xml"; }'
stand_in pulseaudio

failures=0
start() { # name of the case, command of qmz.sh and its arguments
    case_name=$1
    rm -rf build calls
    ./qmz.sh "${@:2}" >output 2>&1
    echo "exit $?" >>output
}
fail() {
    printf '%s: %s\n' "$case_name" "$1"
    cat calls output
    failures=$((failures + 1))
}
has() { grep -qE -- "$2" "$1" || fail "no \"$2\" in $1"; }
lacks() { ! grep -qE -- "$2" "$1" || fail "\"$2\" in $1"; }

touch installed simulated
start "a first start" run
has calls '--yes install --no-remove .* g\+\+ .* qt6-base-dev '
lacks calls 'gtest|xvfb|openbox|xdotool|clang-format|pulseaudio'
has calls '--preset release .*ERRORS=OFF .*TESTS=OFF'
has output 'apt is at work'
has output 'exit 0'

start "first tests" test
has calls '--yes install --no-remove .* g\+\+ .* libgtest-dev .* zip '
lacks calls 'clang-format| pulseaudio( |$)'
lacks calls 'ERRORS=ON'

STRICT=1 start "strict tests" test
has calls '--preset everyday .*ERRORS=ON'

echo 'Remv gnome-core [1:43+1]' >simulated
start "the desktop is in the way" run
has output 'Nothing was installed.*gnome-core'
has output 'exit 1'
lacks calls '--yes|cmake --'
: >simulated

grep '^[a-z]' packages.txt | grep -vx -e lld -e cmake -e libqt6opengl6-dev | sed 's/.*/installed amd64 &,/' >installed
echo 'installed all other,one, libqt6opengl6-dev (= 6.8.2), two' >>installed
printf '%s\n' 'config-files amd64 cmake,' 'installed i386 lld,' >>installed
start "removed, and for another processor" run
has output 'installing cmake lld$'

printf '%s\n' 'installed amd64 cmake,' 'installed amd64 lld,' >>installed
start "a later start" run
lacks calls 'apt-get|sudo'
has output 'exit 0'

start "some tests" test HideTool
has output 'exit 0'
start "a mistyped test" test HideTol
has output 'No test has "HideTol" in its name'
has output 'exit 1'

[ $failures = 0 ]
