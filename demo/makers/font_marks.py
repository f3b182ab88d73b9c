#!/usr/bin/python3
"""Adds the debug window's small triangles, which the source of the demo's font lacks. Needs python3-fonttools.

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

font = TTFont(sys.argv[1], recalcTimestamp=False)
font.ensureDecompiled()
for mark, (width, corners) in MARKS.items():
    name = f"uni{ord(mark):04X}"
    pen = TTGlyphPen(None)
    pen.moveTo(corners[0])
    for corner in corners[1:]:
        pen.lineTo(corner)
    pen.closePath()
    font["glyf"][name] = pen.glyph()
    font["hmtx"][name] = (width, min(x for x, _ in corners))
    font["vmtx"][name] = (2048, 0)
    for table in font["cmap"].tables:
        table.cmap[ord(mark)] = name
font.setGlyphOrder(font["glyf"].glyphOrder)
font.save(sys.argv[1])
