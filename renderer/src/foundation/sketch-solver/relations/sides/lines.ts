import { cross2, length2, normalize2, sub2 } from "#foundation/basics/math/vec2.ts";

import { canStretch, isLevelOrUpright, type Drawing, type DrawnLine } from "../../drawing/drawing.ts";
import { EXACT } from "../../drawing/outline.ts";
import { limitsIn, type Trait } from "../../least-change/trait.ts";
import { LENGTHS, SHARES, TURNS } from "../../least-change/weights.ts";
import type { ValueOf } from "../../problem/equations.ts";
import type { SolverLine } from "../../problem/unknowns.ts";
import type { EndsOnDiscs } from "../arcs/ends-on-discs.ts";
import { handleLengthTraits } from "../arcs/handles.ts";
import { stretchTraits, turnTraits } from "../trait-kinds.ts";

/** A share of the radius: this close to the rim a belt ends, and passes the centre. */
const BELT = 0.1;

/** The directions and lengths of lines. */
export const lineTraits = (drawing: Drawing, discEnds: EndsOnDiscs): readonly Trait[] =>
  drawing.lines.flatMap((line) => {
    if (!canStretch(line, drawing)) return [];
    const { at } = drawing;
    const beltShare = isBelt(line, drawing) ? SHARES.rimToRim : 1;
    const lengthWeight = LENGTHS.side * beltShare;
    return [
      ...directionTraits(line.rest, at, beltShare),
      ...handleLengthTraits(line, lengthWeight, drawing, discEnds),
      // Between roundings, too, some of it must be left.
      ...(line.rest.a === line.a && line.rest.b === line.b
        ? []
        : limitsIn(stretchTraits("line", lengthWeight, line.rest, at))),
    ];
  });

/** What is measured between two points moves along the way between them: what was level with each other stays so. */
export const measuredTraits = ({ sketch, geometry, at }: Drawing): readonly Trait[] =>
  sketch.dimensions.flatMap(({ kind, refs: [a, b] }) => {
    const way = kind === "distance" ? geometry.lineBetween(a, b) : undefined;
    return way ? directionTraits(way, at) : [];
  });

/** What ends on a side, as a rib does on a plate, may come nearer to the ends of that, but doesn't go past them. */
export const endOnSideTraits = ({ sketch, geometry, lines, at }: Drawing): readonly Trait[] =>
  sketch.constraints.flatMap(({ kind, refs: [id = "", curve = ""] }) => {
    const point = geometry.point(id);
    const side = lines.find((line) => line.id === curve && !line.isHelper);
    if (kind !== "pointOnObject" || !point || !side) return [];
    return [side.rest.a, side.rest.b].flatMap((end) =>
      limitsIn(stretchTraits("gap", LENGTHS.gap, { a: point, b: end }, at)),
    );
  });

/** Level and upright lines keep theirs above all. */
export const directionTraits = (line: SolverLine, at: ValueOf, share = 1): readonly Trait[] =>
  turnTraits((isLevelOrUpright(line, at) ? TURNS.levelSide : TURNS.side) * share, line, at);

/** Whether a line runs from one circle or arc into a larger one, though hardly ever quite smoothly. */
function isBelt({ a, b }: DrawnLine, { geometry, at, arcs }: Drawing): boolean {
  const way = normalize2(sub2(geometry.position(b), geometry.position(a)));
  const [first, last] = [a, b].map((end) =>
    arcs.find(({ center, radius }) => {
      const spoke = sub2(geometry.position(end), geometry.position(center));
      const passes = [length2(spoke), Math.abs(cross2(way, spoke))];
      return passes.every((distance) => Math.abs(distance - at(radius)) < BELT * at(radius));
    }),
  );
  return first !== undefined && last !== undefined && Math.abs(at(first.radius) - at(last.radius)) > EXACT;
}
