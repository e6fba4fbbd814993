import { cross2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing/drawing.ts";
import type { DrawnArc } from "../../drawing/drawn-arcs.ts";
import type { Trait } from "../../least-change/trait.ts";
import { TURNS } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { tiltTrait } from "../trait-kinds.ts";

/** How an arc meets a side: about smoothly or square, or at any other angle. Two arcs meet in a tip. */
type Joint = "usual" | "odd" | "tip";

/** The sine by which an even joint may be off: three clicks hardly ever hit the centre of an arc. */
const BY_CLICKS = 0.1;

/** Where an arc isn't asked to run on smoothly, it goes on meeting sides and other arcs at the same angle. */
export function arcJoints({ geometry, at, lines, arcs, placeOf, isSmoothAt }: Drawing) {
  const sides = lines.flatMap((line): readonly SolverLine[] => [line, { a: line.b, b: line.a }]);
  const spokes = arcs.flatMap(({ center, ends }) => ends.map((end): SolverLine => ({ a: center, b: end })));
  const [sidesTo, spokesTo] = [sides, spokes].map((some) => groupBy(some, ({ b }) => placeOf(b)));
  const wayOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const jointOf = (spoke: SolverLine, side: SolverLine): Joint => {
    const [out, way] = [wayOf(spoke), wayOf(side)];
    return Math.min(Math.abs(dot2(out, way)), Math.abs(cross2(out, way))) < BY_CLICKS ? "usual" : "odd";
  };

  return ({ center, ends }: DrawnArc, ...kept: readonly Joint[]): readonly Trait[] =>
    ends.flatMap((end) => {
      if (isSmoothAt(end)) return [];
      const spoke = { a: center, b: end };
      const others = spokesTo?.get(placeOf(end))?.filter(({ a }) => a !== center) ?? [];
      const met = [
        ...(sidesTo?.get(placeOf(end)) ?? []).map((side) => ({ line: side, joint: jointOf(spoke, side) })),
        ...others.map((other) => ({ line: other, joint: "tip" as const })),
      ];
      return met
        .filter(({ joint }) => kept.includes(joint))
        .map(({ line, joint }) =>
          tiltTrait("angle", joint === "odd" ? TURNS.oddArcJoint : TURNS.arcJoint, spoke, line, at),
        );
    });
}
