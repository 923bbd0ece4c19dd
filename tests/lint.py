#!/usr/bin/env python3
"""Runs clang-tidy over all code in a minute or two: lint.py <build folder> [source…]

Nearly all of a linter's time goes into headers, which every source brings along again. So neighbours are read
together, as if they were one source, unless both use a name for something of their own.
"""
import json
import os
import re
import subprocess
import sys
from concurrent.futures import ThreadPoolExecutor
from itertools import groupby
from pathlib import Path

project = Path(__file__).resolve().parent.parent
build = Path(sys.argv[1]).resolve()
commands = json.loads((build / "compile_commands.json").read_text())
wanted = {Path(file).resolve() for file in sys.argv[2:]} or {
    file for folder in ("src", "server") for file in (project / folder).rglob("*.c*")}
settings = [word.replace('\\"', '"') for word in sorted(
    {word for command in commands for word in re.findall(r"(?:-D|-I|-isystem )\S+", command["command"])})]


def own_names(source):
    """Of types and constants that stand at the left edge."""
    declarations = re.findall(r"^(?:const|constexpr|struct|class|enum) [^;()]*", source, re.M)
    return {name for declaration in declarations
            for name in re.findall(r"(?<=[ \n])(\w+)(?:\[\w*\])?(?: = | ?\{| : )", declaration)}


def batches():
    files = sorted({Path(command["file"]) for command in commands} & wanted)
    for _, neighbours in groupby(files, lambda file: file.relative_to(project).parent.parts[:2]):
        together = []
        for file in neighbours:
            names = own_names(file.read_text())
            for batch, taken in together:
                if len(batch) < 30 and not taken & names:
                    break
            else:
                together.append((batch := [], taken := set()))
            batch.append(file)
            taken |= names
        yield from (batch for batch, _ in together)


def complaints(files):
    source = build / "lint" / ("-".join(files[0].relative_to(project).parts) + f"-{len(files)}.cpp")
    source.write_text("".join(f'#include "{file}"\n' for file in files))
    run = subprocess.run(["clang-tidy", "--quiet", source, "--", "-std=c++20", "-w",
                          *(word for setting in settings for word in setting.split(" ", 1))],
                         capture_output=True, text=True, cwd=build)
    if "[clang-diagnostic-error" in run.stdout and len(files) > 1:  # they don't go together after all
        half = len(files) // 2
        return complaints(files[:half]) | complaints(files[half:])
    found = set(re.findall(r"^/.*(?:warning|error): .*", run.stdout, re.M))
    if run.returncode and not found:
        sys.exit(f"clang-tidy has failed: {run.stderr}")
    return found


(build / "lint").mkdir(exist_ok=True)
with ThreadPoolExecutor(len(os.sched_getaffinity(0))) as pool:
    found = sorted(set().union(*pool.map(complaints, batches())))
print("\n".join(line.replace(f"{project}/", "") for line in found) or "clang-tidy has nothing to say")
sys.exit(bool(found))
