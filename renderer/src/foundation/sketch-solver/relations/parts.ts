import type { Drawing } from "../drawing/drawing.ts";
import { layoutOf, type Layout } from "../drawing/layout.ts";
import type { Shape } from "../drawing/shape.ts";
import type { SolverLine } from "../problem/unknowns.ts";

import { discsOf, type Discs } from "./arcs/discs.ts";
import { endsOnDiscs, type EndsOnDiscs } from "./arcs/ends-on-discs.ts";
import { holesInDiscs, type HoleInDisc } from "./holes/holes-in-discs.ts";
import { spacedOutlines, type SpacedOutlines } from "./holes/spaced-outlines.ts";
import { sectionAxes } from "./outlines/half-sections.ts";
import { bandsOf, type Band } from "./walls/bands.ts";

/**
 * What a drawing is made of, as its relations need to know of each other: a hole that has its place in a disc keeps no
 * distance from a side, too.
 */
export interface Parts {
  readonly layout: Layout;
  readonly discs: Discs;
  readonly endsOnDiscs: EndsOnDiscs;
  readonly holesInDiscs: readonly HoleInDisc[];
  readonly bands: readonly Band[];
  /** Outlines that go along with another one, as all of them runs along it. */
  readonly inBands: ReadonlySet<Shape>;
  /** By shape, the axis of a turned part of which it is half the section. */
  readonly sectionAxes: ReadonlyMap<Shape, SolverLine>;
  readonly spaced: SpacedOutlines;
}

export function partsOf(drawing: Drawing): Parts {
  const layout = layoutOf(drawing);
  const discs = discsOf(drawing);
  const ends = endsOnDiscs(drawing, discs);
  const holes = holesInDiscs(drawing, discs);
  const bands = bandsOf(drawing, layout);
  const inBands = new Set(bands.flatMap(({ inner }) => inner ?? []));
  return {
    layout,
    discs,
    endsOnDiscs: ends,
    holesInDiscs: holes,
    bands,
    inBands,
    sectionAxes: sectionAxes(drawing, layout),
    spaced: spacedOutlines(drawing, layout, ends, new Set(holes.map(({ shape }) => shape)), inBands),
  };
}

/**
 * Shapes that go along with others rather than hold to where they were begun. What lies in outlines or stands on them only
 * does so while it keeps its room.
 */
export function placedByOthers(parts: Parts, keepsRooms: boolean): ReadonlySet<Shape> {
  const inDiscs = parts.holesInDiscs.map(({ shape }) => shape);
  const inOrOnOutlines = keepsRooms ? parts.spaced.free.filter(parts.layout.baseOf).map(({ shape }) => shape) : [];
  return new Set([...inDiscs, ...parts.inBands, ...inOrOnOutlines]);
}
