"""Which function draws which picture."""
from dataclasses import dataclass
from typing import Callable

DRAWINGS = {}


@dataclass(frozen=True)
class Drawing:
    draw: Callable  # (width, height) in sd pixels -> SVG
    outline: float  # width of the dark line put around it afterwards; 0 for skins, which bring their own
    shadow: float  # how far its drop shadow falls
    ground: Callable = None  # what is painted behind it, without a line of its own


def picture(*names, outline=0.0, shadow=0.0, ground=None):
    """Marks the function that draws these pictures. With several names it is given the name, too."""

    def remember(function):
        for name in names:
            draw = function if len(names) == 1 else (lambda width, height, name=name: function(name, width, height))
            DRAWINGS[name] = Drawing(draw, outline, shadow, ground)
        return function

    return remember
