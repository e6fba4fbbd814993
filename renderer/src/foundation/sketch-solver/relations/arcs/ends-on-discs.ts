import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import type { DrawnArc } from "../../drawing/drawn-arcs.ts";
import type { SolverPoint } from "../../problem/unknowns.ts";

import type { Discs } from "./discs.ts";

/** Where a line ends on a disc, as the sides of a handle do. */
export interface EndOnDisc {
  readonly line: DrawnLine;
  readonly point: SolverPoint;
  readonly disc: DrawnArc;
}

export interface EndsOnDiscs {
  readonly ends: readonly EndOnDisc[];
  /** On which something ends there, or into which it runs by a rounded corner. */
  readonly discAt: (point: SolverPoint) => DrawnArc | undefined;
}

/** Finds the discs on which other things end. */
export function endsOnDiscs({ sketch, geometry, lines, arcs, placeOf }: Drawing, discs: Discs): EndsOnDiscs {
  const onRims = new Map<string, DrawnArc>();
  const discAt = (point: SolverPoint): DrawnArc | undefined => onRims.get(placeOf(point));
  const putOnRim = (point: SolverPoint | undefined, disc: DrawnArc | undefined): void => {
    if (point && disc) onRims.set(placeOf(point), discAt(point) ?? disc);
  };
  for (const { id, ends } of arcs) for (const end of ends) putOnRim(end, discs.get(id));
  for (const { kind, refs } of sketch.constraints)
    if (kind === "pointOnObject") putOnRim(geometry.point(refs[0]), discs.get(refs[1] ?? ""));
  // A rounded corner leads from the disc to what ends there.
  for (const { ends } of arcs) for (const end of ends) putOnRim(end, ends.map(discAt).find(Boolean));

  const ends = lines.flatMap((line) =>
    [line.a, line.b].flatMap((point): readonly EndOnDisc[] => {
      const disc = discAt(point);
      return disc ? [{ line, point, disc }] : [];
    }),
  );
  return { ends, discAt };
}
