import { cross2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing, RoundSide } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { TURNS } from "../../least-change/weights.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import { tiltTrait } from "../trait-kinds.ts";

/** The sine by which the end of an arc may be off: three clicks hardly ever hit the middle. */
const BY_CLICKS = 0.1;

/** How an arc meets a side: about smoothly or square, or at any other angle. Two arcs meet in a tip. */
type Joint = "even" | "odd" | "tip";

/** Tells how firmly an arc goes on meeting others at the same angle, where it isn't asked to run on smoothly. */
export function arcJoints({
  geometry,
  at,
  lines,
  round,
  placeOf,
  isSmoothAt,
}: Drawing): (arc: RoundSide, ...kinds: readonly Joint[]) => readonly Trait[] {
  const sides = groupBy(
    lines.flatMap((line) => [line.a, line.b].map((end) => ({ line, end }))),
    ({ end }) => placeOf(end),
  );
  const arcs = groupBy(
    round.flatMap((arc) => arc.ends.map((end) => ({ spoke: { a: arc.center, b: end }, end }))),
    ({ end }) => placeOf(end),
  );
  const wayOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const jointWith = (side: SolverLine, spoke: SolverLine): Joint => {
    const [way, out] = [wayOf(side), wayOf(spoke)];
    return Math.min(Math.abs(dot2(way, out)), Math.abs(cross2(way, out))) < BY_CLICKS ? "even" : "odd";
  };
  return ({ center, ends }, ...kinds) =>
    ends.flatMap((end) => {
      if (isSmoothAt(end)) return [];
      const [place, own] = [placeOf(end), { a: center, b: end }];
      const joints = [
        ...(sides.get(place) ?? []).map(({ line }) => ({ line, kind: jointWith(line, own) })),
        ...(arcs.get(place) ?? []).map(({ spoke }) => ({ line: spoke, kind: "tip" as const })),
      ];
      return joints
        .filter(({ line, kind }) => kinds.includes(kind) && line.a !== center)
        .map(({ line, kind }) =>
          tiltTrait("angle", kind === "odd" ? TURNS.oddArcJoint : TURNS.arcJoint, own, line, at),
        );
    });
}
