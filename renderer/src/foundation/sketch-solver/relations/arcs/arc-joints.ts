import { cross2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { TURNS } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { tiltTrait } from "../trait-kinds.ts";

import type { Discs } from "./discs.ts";

/** The sine by which a smooth or square joint may be off: three clicks hardly ever hit the centre of an arc. */
const BY_CLICKS = 0.1;

/** Where an arc isn't asked to run on smoothly, it goes on meeting sides and other arcs at the same angle. */
export function arcJointTraits(drawing: Drawing, discs: Discs): readonly Trait[] {
  const { at, lines, arcs, placeOf, isSmoothAt } = drawing;
  const sides = lines.flatMap((line): readonly SolverLine[] => [line, { a: line.b, b: line.a }]);
  const spokes = new Map(
    arcs.flatMap(({ id, center, ends }) => ends.map((end) => [{ a: center, b: end }, id] as const)),
  );
  const waysTo = groupBy([...sides, ...spokes.keys()], ({ b }) => placeOf(b));
  return [...spokes].flatMap(([spoke, id]) => {
    if (isSmoothAt(spoke.b)) return [];
    const others = (waysTo.get(placeOf(spoke.b)) ?? []).filter(({ a }) => a !== spoke.a);
    return others.flatMap((other) => {
      const isFirm = spokes.has(other) || isSmoothOrSquare(spoke, other, drawing);
      // What ends on a disc may do so at any angle.
      if (!isFirm && discs.has(id)) return [];
      return tiltTrait("angle", isFirm ? TURNS.arcJoint : TURNS.oddArcJoint, spoke, other, at);
    });
  });
}

function isSmoothOrSquare(spoke: SolverLine, side: SolverLine, { geometry }: Drawing): boolean {
  const wayOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const [out, way] = [wayOf(spoke), wayOf(side)];
  return Math.min(Math.abs(dot2(out, way)), Math.abs(cross2(out, way))) < BY_CLICKS;
}
