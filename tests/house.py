#!/usr/bin/env python3
"""Guards what no compiler does: the walls between the rooms, the format of the code, and that the data files say what
their tables say."""
import re
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

project = Path(__file__).resolve().parent.parent
code = sorted(file for folder in ("src", "server", "tests", "bench") for file in (project / folder).rglob("*")
              if file.suffix in (".h", ".cpp", ".cc"))


def rooms():
    """Each room with those whose headers it may include, as CMakeLists.txt has it."""
    text = (project / "CMakeLists.txt").read_text()
    found = {}
    for name, arguments in re.findall(r"^varn_room\((\S+)([^)]*)\)", text, re.M):
        uses = re.search(r"\bUSES ((?:[a-z/]+ ?)+)", arguments)
        found[name] = {name, *(uses.group(1).split() if uses else [])}
    found["app"] |= found["game"]
    return found


def room_of(path, names):
    """src/moraki/render/X.h belongs to moraki/render, not to moraki."""
    return max((name for name in names if path.startswith(name + "/")), key=len, default=None)


def broken_walls():
    uses = rooms()
    for file in code:
        if not file.is_relative_to(project / "src"):
            continue
        room = room_of(str(file.relative_to(project / "src")), uses)
        for number, line in enumerate(file.read_text().splitlines(), 1):
            include = re.match(r'#include "(.+)"', line)
            other = room_of(include.group(1), uses) if include else None
            if other and other not in uses[room]:
                yield f"{file.relative_to(project)}:{number}: {room} may not use {other} (see CMakeLists.txt)"


def wrong_format():
    """Some twenty files a call: one process each would take longer than the work."""
    judge = "clang-format version 14"  # others break some lines elsewhere
    if judge not in subprocess.run(["clang-format", "--version"], capture_output=True, text=True, check=True).stdout:
        print(f"The format is left out: only {judge} judges it")
        return

    def check(files):
        run = subprocess.run(["clang-format", "--dry-run", *files], capture_output=True, text=True, check=True)
        return sorted({line.split(":")[0] for line in run.stderr.splitlines() if "warning" in line})
    with ThreadPoolExecutor() as pool:
        for files in pool.map(check, [code[i:i + 20] for i in range(0, len(code), 20)]):
            for file in files:
                yield f"{Path(file).relative_to(project)}: not in the project's format; clang-format -i mends it"


def old_data():
    """Whoever mends the file itself loses that with the next change of a table."""
    sys.path.insert(0, str(project / "content"))
    import make
    for name, text in make.files().items():
        if (project / "content" / name).read_text(encoding="utf-8") != text:
            yield f"content/{name}: not what the tables beside it say; content/make.py writes it"


complaints = [*broken_walls(), *old_data(), *wrong_format()]
print("\n".join(complaints) or f"{len(code)} files stand where they belong")
sys.exit(bool(complaints))
