import { cross2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../drawing/drawing.ts";
import { lengthOf, turnedFrom, valueMeasured } from "../drawing/measures.ts";
import { keep, keepBelow, keepLength } from "../least-change/prices.ts";
import type { Trait } from "../least-change/trait.ts";
import { LENGTHS, TURNS } from "../least-change/weights.ts";
import { commonEnd } from "../problem/common-end.ts";
import type { SolverLine, SolverPoint } from "../problem/unknowns.ts";

/** The sine by which a smooth or square joint may be off: three clicks hardly ever hit the centre of an arc. */
const BY_CLICKS = 0.1;

/** Circles and arcs keep their radius. How far an arc turns follows from the sides that it meets. */
export const radiusTraits = ({ arcs, discs, at }: Drawing): readonly Trait[] =>
  arcs.flatMap((arc) => {
    const { center, radius, ends, curve } = arc;
    const [start, end] = ends;
    const keepSize = keepLength("side", LENGTHS.radius, valueMeasured(radius, at));
    if (!start || !end) return keepSize;
    // What is cut off a disc leaves the rest of it as large, and stays open, or its neck would get lost.
    if (discs.has(arc))
      return [...keepSize, ...keepLength("side", LENGTHS.opening, lengthOf({ a: start, b: end }, at))];
    // Beyond half a turn, an arc would run through the sides that it ends on.
    const turn = turnedFrom({ a: center, b: end }, { a: center, b: start }, at);
    return [
      ...keepLength("radius", LENGTHS.radius, lengthOf({ a: center, b: start }, at)),
      keepBelow(TURNS.bulb, Math.PI - curve.sweep, turn),
    ];
  });

/** Where an arc isn't asked to run on smoothly, it goes on meeting sides and other arcs at the same angle. */
export function jointTraits(drawing: Drawing): readonly Trait[] {
  const { at, lines, arcs, discs, placeName, geometry } = drawing;
  if (arcs.length === 0) return [];
  const smooth = new Set(smoothJoints(drawing).map(placeName));
  const wayOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const sides = lines.flatMap((line): readonly SolverLine[] => [line, { a: line.b, b: line.a }]);
  const spokes = new Map(arcs.flatMap((arc) => arc.ends.map((end) => [{ a: arc.center, b: end }, arc] as const)));
  const waysTo = groupBy([...sides, ...spokes.keys()], ({ b }) => placeName(b));
  return [...spokes].flatMap(([spoke, arc]) => {
    if (smooth.has(placeName(spoke.b))) return [];
    const others = (waysTo.get(placeName(spoke.b)) ?? []).filter(({ a }) => a !== spoke.a);
    return others.flatMap((other) => {
      const [out, way] = [wayOf(spoke), wayOf(other)];
      const isSmoothOrSquare = Math.min(Math.abs(dot2(out, way)), Math.abs(cross2(out, way))) < BY_CLICKS;
      const isFirm = spokes.has(other) || isSmoothOrSquare;
      // What ends on a disc may do so at any angle.
      if (!isFirm && discs.has(arc)) return [];
      return keep("form", isFirm ? TURNS.arcJoint : TURNS.oddArcJoint, turnedFrom(spoke, other, at));
    });
  });
}

/** Where two curves are asked to run on smoothly. */
const smoothJoints = ({ sketch, geometry }: Drawing): readonly SolverPoint[] =>
  sketch.constraints.flatMap(({ kind, refs }) => {
    const [first, second] = refs.map((id) => geometry.entities.get(id));
    const end = kind === "tangent" && first && second ? commonEnd(first, second) : undefined;
    return geometry.point(end) ?? [];
  });
