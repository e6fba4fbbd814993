import type { Geom_BSplineCurve } from "replicad-opencascadejs";

import { vecDistance, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import type { Oc } from "#kernel/library/oc.ts";
import { interpolatedCurve } from "#kernel/operations/solids/interpolated-curve.ts";

import { evenlyBentPoles } from "./cross-section.ts";
import type { RoundedStrip } from "./rounded-strips.ts";
import { StripSurface } from "./strip-surface.ts";

/** How far the surface may be off between the sections that it is drawn through, in millimetres. */
const TOLERANCE = 5e-5;
const MOST_SECTIONS = 128;
const TESTED_FRACTIONS = [0.25, 0.5, 0.75];
/** The part of the way over which the poles' speed at an end is measured. */
const SPEED_STEP = 1e-4;

/**
 * A surface with the borders of the strip that bends evenly into both faces; positions along it are those of the strip.
 * Null when the library can't draw it.
 */
export function evenSurface(oc: Oc, strip: RoundedStrip): StripSurface | null {
  const polesAt = (along: number) => evenlyBentPoles(strip.surface.section(along));
  const [from, to] = rangeToDraw(strip);
  const step = (to - from) * SPEED_STEP;
  const speeds = [speedsAt(polesAt, from, step), speedsAt(polesAt, to, -step)] as const;
  for (let count = strip.ends.length === 0 ? 4 : 1; ; count *= 2) {
    const positions = Array.from({ length: count + 1 }, (_, index) => from + ((to - from) * index) / count);
    const lines = drawPoleLines(oc, positions, positions.map(polesAt), speeds);
    if (!lines) return null;
    if (count >= MOST_SECTIONS || isFaithful(lines, positions, polesAt)) return joinPoleLines(oc, lines);
  }
}

/** With something to spare at both ends, since the new surface meets the faces there in other places. */
function rangeToDraw({ ends, range: [from, to], surface, width }: RoundedStrip): readonly [number, number] {
  if (ends.length === 0) return [from, to];
  const spare = width / 2 / vecLength(surface.at(0.5, (from + to) / 2).along);
  if (surface.isPeriodic) return [from - spare, to + spare];
  const [first, last] = surface.limits;
  return [Math.max(from - spare, first), Math.min(to + spare, last)];
}

type PolesAt = (along: number) => readonly Vec3[];

/** How each pole moves at the end of the strip; the step leads into it. */
function speedsAt(polesAt: PolesAt, end: number, step: number): readonly Vec3[] {
  const [here, near, far] = [polesAt(end), polesAt(end + step), polesAt(end + 2 * step)];
  return here.map((pole, index) => {
    const [first = pole, second = pole] = [near[index], far[index]];
    return vecScale(vecSub(vecScale(vecSub(first, pole), 4), vecSub(second, pole)), 1 / (2 * step));
  });
}

/** A curve along each pole of the sections; all of them have the same knots. */
function drawPoleLines(
  oc: Oc,
  positions: readonly number[],
  sections: readonly (readonly Vec3[])[],
  [atStart, atEnd]: readonly [readonly Vec3[], readonly Vec3[]],
): readonly Geom_BSplineCurve[] | null {
  const lines: Geom_BSplineCurve[] = [];
  for (const [pole, startSpeed] of atStart.entries()) {
    const points = sections.flatMap((section) => section.slice(pole, pole + 1));
    const line = interpolatedCurve(oc, points, positions, [startSpeed, atEnd[pole] ?? startSpeed]);
    if (!line) return null;
    lines.push(line);
  }
  return lines;
}

const isFaithful = (lines: readonly Geom_BSplineCurve[], positions: readonly number[], polesAt: PolesAt): boolean =>
  positions.slice(1).every((end, index) => {
    const start = positions[index] ?? end;
    return TESTED_FRACTIONS.every((fraction) => {
      const along = start + fraction * (end - start);
      const poles = polesAt(along);
      return lines.every((line, pole) => {
        const wanted = poles[pole];
        return wanted && vecDistance(toVec3(line.EvalD0(along)), wanted) <= TOLERANCE;
      });
    });
  });

/** The surface whose lines across are Bézier curves between the pole lines. */
function joinPoleLines(oc: Oc, lines: readonly Geom_BSplineCurve[]): StripSurface | null {
  const [first] = lines;
  if (!first) return null;
  const poles = new oc.NCollection_Array2_gp_Pnt(1, lines.length, 1, first.NbPoles());
  for (const [row, line] of lines.entries()) {
    for (let column = 1; column <= first.NbPoles(); column++) poles.SetValue(row + 1, column, line.Pole(column));
  }
  const knotsAcross = new oc.NCollection_Array1_double(1, 2);
  knotsAcross.SetValue(1, 0);
  knotsAcross.SetValue(2, 1);
  const repeatsAcross = new oc.NCollection_Array1_int(1, 2);
  repeatsAcross.Init(lines.length);
  const surface = new oc.Geom_BSplineSurface(
    poles,
    knotsAcross,
    first.Knots(),
    repeatsAcross,
    first.Multiplicities(),
    lines.length - 1,
    first.Degree(),
    false,
    false,
  );
  return new StripSurface(oc, surface, true, [0, 1]);
}
