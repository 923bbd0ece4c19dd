"""Lets drawings borrow the rendered people: the fresh render, or what the atlas already holds."""
from functools import lru_cache

from PIL import Image

from pack import EarlierAtlas
from picture_list import all_pictures

_pictures = {picture.name: picture for picture in all_pictures() if picture.atlas == "hd/UiExtras1"}


@lru_cache(maxsize=None)
def portrait(name):
    """The large size of a portrait without its empty edges, or nothing if it was never made."""
    picture = _pictures[name]
    image = (
        Image.open(picture.raw).convert("RGBA")
        if picture.raw.exists()
        else EarlierAtlas(picture.atlas).picture(picture)
    )
    return image.crop(image.getbbox()) if image else None
