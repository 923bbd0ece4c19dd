"""Puts rectangles side by side on the smallest sheet that holds them."""

GAP = 2  # empty pixels between neighbours, so that none bleeds into the next when it is scaled


def pack(sizes, largest_side):
    """Gives the sheet's width and height and a place (x, y) for each size, or raises ValueError."""
    if not sizes:
        return 4, 4, []
    best = None
    widest = max(width for width, _ in sizes)
    area = sum((w + GAP) * (h + GAP) for w, h in sizes)
    orders = (
        lambda i: (-sizes[i][1], -sizes[i][0]),
        lambda i: (-max(sizes[i]), -min(sizes[i])),
        lambda i: -sizes[i][0] * sizes[i][1],
    )
    for sheet_width in _widths_to_try(widest, area, largest_side):
        for order in orders:
            height, places = _fill(sizes, sorted(range(len(sizes)), key=order), sheet_width)
            if height > largest_side:
                continue
            used_width = max(x + sizes[i][0] for i, (x, _) in enumerate(places))
            sheet = (_even(used_width), _even(height), places)
            if best is None or _cost(sheet) < _cost(best):
                best = sheet
    if best is None:
        raise ValueError(f"{len(sizes)} pictures do not fit on {largest_side} x {largest_side}")
    return best


def _cost(sheet):
    """Its area, and a little for being long and narrow: some devices refuse large sides."""
    width, height, _ = sheet
    return width * height * (1 + 0.03 * max(width / height, height / width))


def _widths_to_try(widest, area, largest_side):
    square = int(area**0.5)
    wishes = {int(square * factor) for factor in (0.8, 0.9, 1.0, 1.02, 1.05, 1.1, 1.2, 1.35)}
    return sorted({min(max(wish, widest), largest_side) for wish in wishes | {largest_side}})


def _even(length):
    return (length + 3) // 4 * 4


def _fill(sizes, order, sheet_width):
    """Lays each rectangle where its top edge comes highest. The skyline is a list of [x, y, width]."""
    limit = sheet_width + GAP
    skyline = [[0, 0, limit]]
    places = [None] * len(sizes)
    bottom = 0
    for index in order:
        width, height = sizes[index][0] + GAP, sizes[index][1] + GAP
        x, y = _best_place(skyline, width, limit)
        places[index] = (x, y)
        _raise_skyline(skyline, x, y + height, width)
        bottom = max(bottom, y + height - GAP)
    return bottom, places


def _best_place(skyline, width, limit):
    best = None
    for start, (x, _, _) in enumerate(skyline):
        if x + width > limit:
            break
        top, wasted, reached = 0, 0, x
        for _, y, span in skyline[start:]:
            top = max(top, y)
            reached += span
            if reached >= x + width:
                break
        reached = x
        for _, y, span in skyline[start:]:
            wasted += (top - y) * min(span, x + width - reached)
            reached += span
            if reached >= x + width:
                break
        if best is None or (top, wasted) < best[:2]:
            best = (top, wasted, x)
    return best[2], best[0]


def _raise_skyline(skyline, x, y, width):
    changed = []
    for left, top, span in skyline:
        right = left + span
        if right <= x or left >= x + width:
            changed.append([left, top, span])
            continue
        if left < x:
            changed.append([left, top, x - left])
        if right > x + width:
            changed.append([x + width, top, right - x - width])
    changed.append([x, y, width])
    changed.sort()
    skyline[:] = []
    for step in changed:
        if skyline and skyline[-1][1] == step[1]:
            skyline[-1][2] += step[2]
        else:
            skyline.append(step)
