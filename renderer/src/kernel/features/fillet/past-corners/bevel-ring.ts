import { vecAdd, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { polygonFace } from "#kernel/operations/solids/prisms-and-turns.ts";
import { closeSolid, sewShell } from "#kernel/operations/solids/sew-faces.ts";

import type { MitredLoop } from "./mitred-loop.ts";

/** In the plane square to a side: how far into the flat face, and how far above it. */
type SectionPoint = readonly [inwards: number, up: number];

/** How far beyond both faces the ring reaches, as a share of the distance. */
const BEYOND = 0.25;
const SEWING_TOLERANCE = 1e-6;
const FAILED = "The ring along the edges could not be built";

export interface BevelRing {
  readonly shape: TopoDS_Shape;
  /** For each face of the shape the side along which it is the bevel; −1 for those that lie outside. */
  readonly sideOfFace: readonly number[];
  /** Of the part between the two faces at the edges. */
  readonly volume: number;
}

/** The solid that a bevel takes off all round, mitred at its corners; null where it doesn't fit there. */
export function bevelRing(oc: Oc, { sides, mitres, up }: MitredLoop, distance: number): BevelRing | null {
  const onCap: SectionPoint = [distance, 0];
  const onSide: SectionPoint = [0, -distance];
  const outside: SectionPoint = [-BEYOND * distance, BEYOND * distance];
  const next = (index: number): number => (index + 1) % sides.length;
  const at = (index: number, [inwards, height]: SectionPoint): Vec3 =>
    [vecScale(mitres[index] ?? up, inwards), vecScale(up, height)].reduce(vecAdd, sides[index]?.start ?? up);
  const lengthAt = (index: number, point: SectionPoint): number =>
    vecDot(vecSub(at(next(index), point), at(index, point)), sides[index]?.along ?? up);
  if (
    sides.some((_, index) => [onCap, onSide, outside].some((point) => lengthAt(index, point) < SEWING_TOLERANCE * 10))
  ) {
    return null;
  }
  const faces = sides.flatMap((_, index) =>
    [
      [onSide, onCap],
      [onCap, outside],
      [outside, onSide],
    ].map(([from = onCap, to = onCap]) =>
      polygonFace(oc, [at(index, from), at(next(index), from), at(next(index), to), at(index, to)]),
    ),
  );
  const { shape: shell, origins } = sewShell(oc, faces, SEWING_TOLERANCE, FAILED);
  return {
    shape: closeSolid(oc, [shell], FAILED),
    sideOfFace: origins.map((origin) => (origin % 3 === 0 ? origin / 3 : -1)),
    volume: sides.reduce((sum, _, index) => {
      const length = lengthAt(index, [0, 0]);
      return sum + (distance ** 2 / 2) * length + (distance ** 3 / 6) * (lengthAt(index, [1, 0]) - length);
    }, 0),
  };
}
