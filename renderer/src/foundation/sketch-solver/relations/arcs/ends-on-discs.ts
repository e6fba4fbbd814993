import type { Drawing, DrawnLine } from "../../drawing/drawing.ts";
import type { SolverCircle, SolverPoint } from "../../problem/unknowns.ts";

import type { Discs } from "./discs.ts";

/** Where a line ends on a disc, as the sides of a handle do. */
export interface EndOnDisc {
  readonly line: DrawnLine;
  readonly point: SolverPoint;
  readonly disc: SolverCircle;
}

export interface EndsOnDiscs {
  readonly ends: readonly EndOnDisc[];
  /** On which something ends there, or into which it runs by a rounded corner. */
  readonly discAt: (point: SolverPoint) => SolverCircle | undefined;
}

/** Finds the discs on which other things end. */
export function endsOnDiscs({ sketch, geometry, lines, arcs, placeOf }: Drawing, discs: Discs): EndsOnDiscs {
  const onRims = new Map<string, SolverCircle>();
  const putOnRim = (point: SolverPoint | undefined, curve = ""): void => {
    const disc = discs.get(curve);
    if (point && disc) onRims.set(placeOf(point), disc);
  };
  for (const { id, ends } of arcs) for (const end of ends) putOnRim(end, id);
  for (const { kind, refs } of sketch.constraints)
    if (kind === "pointOnObject") putOnRim(geometry.point(refs[0]), refs[1]);

  // A rounded corner leads from the disc to what ends there.
  const beyondRoundings = arcs.flatMap(({ ends }) => {
    const places = ends.map(placeOf);
    const disc = places.map((place) => onRims.get(place)).find((found) => found !== undefined);
    return disc ? places.map((place) => [place, disc] as const) : [];
  });
  const discByPlace = new Map([...beyondRoundings, ...onRims]);

  const discAt = (point: SolverPoint): SolverCircle | undefined => discByPlace.get(placeOf(point));
  const ends = lines.flatMap((line) =>
    [line.a, line.b].flatMap((point): readonly EndOnDisc[] => {
      const disc = discAt(point);
      return disc ? [{ line, point, disc }] : [];
    }),
  );
  return { ends, discAt };
}
