// Which named piece of a setting serves which neighbourhood. A terrain's piece is named after where it has
// neighbours: U those above, left and right; LU those above, left and between them; LU_RD all four sides and
// these two corners. An edge's side pieces are named after the covered tiles beside them.
#pragma once

#include "worldmap/renderer/slots.h"

template <class Part>  // how a setting describes one piece
struct NamedTerrainPieces {
  Part N, U, D, L, R, LU, LD, RU, RD, LU_RD, LD_RU, LU_RU_RD, RU_RD_LD, RD_LD_LU, LD_LU_RU, F;

  template <class Build>  // build(part) returns its piece, or null
  PieceTable MakeTable(Build build) const {
    using P = NamedTerrainPieces;
    static constexpr struct {
      Part P::* part;
      int mask;
      bool anyCorners = false;  // whatever the other corners are
    } kRows[] = {
        {&P::N, 0},          {&P::U, 13, true},   {&P::D, 14, true},   {&P::L, 7, true},
        {&P::R, 11, true},   {&P::LU, 21, true},  {&P::LD, 38, true},  {&P::RU, 73, true},
        {&P::RD, 138, true}, {&P::LU_RD, 159},    {&P::LD_RU, 111},    {&P::LU_RU_RD, 223},
        {&P::RU_RD_LD, 239}, {&P::RD_LD_LU, 191}, {&P::LD_LU_RU, 127}, {&P::F, 255},
    };
    PieceTable table;
    table.Resize(256);
    for (const auto& [part, mask, anyCorners] : kRows) {
      const TiledPiece piece = build(this->*part);
      const int last = anyCorners ? eTileDirection::CornerAll : 0;
      for (int corners = 0; corners <= last; corners += 16) table[mask | corners] = piece;
    }
    return table;
  }
};

template <class Part>
struct NamedEdgePieces {
  Part N, U, D, L, R, LU, RU, LD, RD, UD, LR, ULR, DLR, UDL, UDR, UDLR;
  Part C_LU, C_RU, C_LD, C_RD, C_LU_RU, C_LD_RD, C_LU_LD, C_RU_RD, C_LU_RD, C_LD_RU;
  Part C_LU_RU_LD, C_LU_RU_RD, C_LU_LD_RD, C_RU_LD_RD, C_F;

  template <class Build>
  TiledDrawData MakeTable(Build build) const {
    const Part* const sides[16] = {&N, &R,  &L,  &LR,  &D,  &RD,  &LD,  &DLR,
                                   &U, &RU, &LU, &ULR, &UD, &UDR, &UDL, &UDLR};
    const Part* const corners[16] = {nullptr,  &C_RD,       &C_LD,       &C_LD_RD, &C_RU,    &C_RU_RD,
                                     &C_LD_RU, &C_RU_LD_RD, &C_LU,       &C_LU_RD, &C_LU_LD, &C_LU_LD_RD,
                                     &C_LU_RU, &C_LU_RU_RD, &C_LU_RU_LD, &C_F};
    TiledDrawData tables;
    tables.edge.Resize(16);
    tables.corner.Resize(16);
    for (int value = 0; value < 16; ++value) {
      tables.edge[value] = build(*sides[value]);
      if (corners[value]) tables.corner[value] = build(*corners[value]);
    }
    return tables;
  }
};
