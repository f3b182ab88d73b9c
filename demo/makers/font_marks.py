#!/usr/bin/python3
"""Adds what the source of the demo's font lacks: the debug window's small triangles, and characters that it lists
but leaves empty, put together from others. Needs python3-fonttools.

  demo/makers/font_marks.py demo/fonts/default.ttf
"""
import sys

from fontTools.pens.ttGlyphPen import TTGlyphPen
from fontTools.ttLib import TTFont

# The width and the corners, clockwise, in 2048ths of the font's size. The last is as wide as the font's ▼.
MARKS = {
    "▴": (1100, [(160, 380), (550, 1060), (940, 380)]),
    "▾": (1100, [(160, 1060), (940, 1060), (550, 380)]),
    "►": (1232, [(230, 264), (230, 1128), (1046, 696)]),
}
# The width, and the parts with their places.
JOINED = {
    "ǎ": (1087, ("a", 0, 0), ("ˇ", -72, 0)),
    "ǐ": (530, ("ı", 0, 0), ("ˇ", -325, 0)),
    "ǒ": (1182, ("o", 0, 0), ("ˇ", 2, 0)),
    "ǔ": (1206, ("u", 0, 0), ("ˇ", 8, 0)),
    "ǖ": (1206, ("ü", 0, 0), ("¯", 86, 60)),
    "ǘ": (1206, ("ü", 0, 0), ("´", 9, 330)),
    "ǚ": (1206, ("ü", 0, 0), ("ˇ", 8, 330)),
    "ǜ": (1206, ("ü", 0, 0), ("`", 9, 330)),
    "ˊ": (1182, ("´", 0, 0)),
    "ˋ": (1182, ("`", 0, 0)),
    "‾": (1024, ("¯", 0, 0)),
    "∼": (2048, ("~", 460, 0)),
    "\u212b": (2048, ("Å", 401, 0)),
    "℃": (2048, ("°", 0, 0), ("C", 740, 0)),
    "℉": (2048, ("°", 40, 0), ("F", 740, 0)),
    "Ⅴ": (2048, ("V", 442, 0)),
    "Ⅹ": (2048, ("X", 464, 0)),
}


def add(character, width, pen):
    name = f"uni{ord(character):04X}"
    font["glyf"][name] = glyph = pen.glyph()
    glyph.recalcBounds(font["glyf"])
    font["hmtx"][name] = (width, glyph.xMin)
    font["vmtx"][name] = (2048, 0)
    for table in font["cmap"].tables:
        table.cmap[ord(character)] = name


font = TTFont(sys.argv[1], recalcTimestamp=False)
font.ensureDecompiled()
for mark, (width, corners) in MARKS.items():
    pen = TTGlyphPen(None)
    pen.moveTo(corners[0])
    for corner in corners[1:]:
        pen.lineTo(corner)
    pen.closePath()
    add(mark, width, pen)
names = font.getBestCmap()
for character, (width, *parts) in JOINED.items():
    pen = TTGlyphPen(font["glyf"])
    for part, x, y in parts:
        pen.addComponent(names[ord(part)], (1, 0, 0, 1, x, y))
    add(character, width, pen)
font.setGlyphOrder(font["glyf"].glyphOrder)
font.save(sys.argv[1])
