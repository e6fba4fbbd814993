import { cross2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { TURNS } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { tiltTrait } from "../trait-kinds.ts";

import type { Bows } from "./bows.ts";
import type { Discs } from "./discs.ts";

/** The sine by which a smooth or square joint may be off: three clicks hardly ever hit the centre of an arc. */
const BY_CLICKS = 0.1;

/** Where an arc isn't asked to run on smoothly, it goes on meeting sides and other arcs at the same angle. */
export function arcJointTraits(drawing: Drawing, discs: Discs, bows: Bows): readonly Trait[] {
  const { at, lines, arcs, placeOf, isSmoothAt } = drawing;
  const sides = lines.flatMap((line): readonly SolverLine[] => [line, { a: line.b, b: line.a }]);
  const spokes = arcs.flatMap(({ center, ends }) => ends.map((end): SolverLine => ({ a: center, b: end })));
  const sidesTo = groupBy(sides, ({ b }) => placeOf(b));
  const spokesTo = groupBy(spokes, ({ b }) => placeOf(b));

  return arcs.flatMap(({ id, center, ends }) => {
    const isDisc = discs.has(id);
    const isBow = bows.has(id) && !isDisc;
    return ends.flatMap((end) => {
      if (isSmoothAt(end)) return [];
      const spoke = { a: center, b: end };
      const keepAngle = (weight: number, other: SolverLine): Trait => tiltTrait("angle", weight, spoke, other, at);

      const withSides = (sidesTo.get(placeOf(end)) ?? []).flatMap((side) => {
        if (isSmoothOrSquare(spoke, side, drawing)) return keepAngle(TURNS.arcJoint, side);
        // What ends on a disc may do so at any angle.
        return isDisc ? [] : keepAngle(TURNS.oddArcJoint, side);
      });
      // Two arcs meet in a tip. That of bows gets flatter with them, as between the lobes of a heart.
      const otherSpokes = isBow ? [] : (spokesTo.get(placeOf(end)) ?? []).filter(({ a }) => a !== center);
      return withSides.concat(otherSpokes.map((other) => keepAngle(TURNS.arcJoint, other)));
    });
  });
}

function isSmoothOrSquare(spoke: SolverLine, side: SolverLine, { geometry }: Drawing): boolean {
  const wayOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const [out, way] = [wayOf(spoke), wayOf(side)];
  return Math.min(Math.abs(dot2(out, way)), Math.abs(cross2(out, way))) < BY_CLICKS;
}
