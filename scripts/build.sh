# For ./play and ./test: installs what is missing, then builds. Usage: . scripts/build.sh; build <folder> [target…]

say() { printf '\033[1m%s\033[0m\n' "$*"; }
stop() {
    printf '%s\n' "$*" >&2
    exit 1
}

install_packages() {
    local wanted missing
    wanted=$(grep -v '^#' packages.txt)
    command -v dpkg-query >/dev/null || {
        say "This is not a Debian system: please see that you have what packages.txt lists."
        return
    }
    missing=$(comm -23 <(sort <<<"$wanted") \
        <(dpkg-query -W -f '${Package} ${db:Status-Status}\n' $wanted 2>/dev/null | sed -n 's/ installed$//p' | sort))
    [ -z "$missing" ] && return
    say "Installing $(wc -w <<<"$missing") packages"
    local root=""
    if [ "$(id -u)" != 0 ]; then
        command -v sudo >/dev/null || stop "These packages are missing, and there is no sudo to install them: $missing"
        root=sudo
    fi
    $root apt-get update -qq || stop "The list of packages could not be fetched. Is there a network?"
    $root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing >/dev/null ||
        stop "Installing failed. Please try: apt-get install" $missing
}

build() {
    local folder=$1
    shift
    install_packages
    if [ ! -f "$folder/build.ninja" ]; then
        say "Preparing the build in $folder"
        cmake -S . -B "$folder" -G Ninja -DCMAKE_BUILD_TYPE=Release >"$folder.log" 2>&1 ||
            { tail -n 30 "$folder.log" >&2; stop "The build could not be prepared: see above."; }
        rm -f "$folder.log"
    fi
    say "Building"
    cmake --build "$folder" ${@:+--target "$@"} || stop "The build failed: the first error stands above."
}
