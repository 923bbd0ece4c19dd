#!/usr/bin/env python3
"""Says which sources are compiled together: batches.py <most in one> <source…> prints a batch a line.

Most of a compiler's time goes into headers, which every source brings along again. So neighbours are read as if
they were one source, unless both use a name for something of their own.
"""
import re
import sys
from pathlib import Path


def own_names(source):
    """Of functions, types and constants that stand at the left edge, and thus perhaps in an unnamed namespace."""
    names = set()
    for line in re.findall(r"^(?!namespace|template|using namespace|[A-Z_]+\()[A-Za-z\[].*(?:(?<=,)\n .*)*", source, re.M):
        if declared := re.match(r"(?:struct|class|enum class|enum) (\w+)|[^(={]*?([\w:]+)\(", line):
            names.add(declared[1] or declared[2])
        else:
            names |= set(re.findall(r"(?<![:\w])([A-Za-z_]\w*)(?:\[\w*\])*(?= = | ?\{|;)", line))
    return names


def batches(files, most):
    found = []
    for file in files:
        names = own_names(Path(file).read_text())
        for batch, taken in found:
            if len(batch) < most and not taken & names:
                break
        else:
            found.append((batch := [], taken := set()))
        batch.append(file)
        taken |= names
    return [batch for batch, _ in found]


if __name__ == "__main__":
    print("\n".join("|".join(batch) for batch in batches(sys.argv[2:], int(sys.argv[1]))))
