import { isStraight, type Drawing } from "../../drawing/drawing.ts";
import type { Trait } from "../../least-change/trait.ts";
import { LENGTHS, SHARES, TURNS } from "../../least-change/weights.ts";
import type { ArcJoints } from "../arcs/arc-joints.ts";
import { type EndsOnDiscs, lengthOnDiscs } from "../arcs/ends-on-discs.ts";
import { stretchTraits, turnTraits } from "../trait-kinds.ts";

/** Directions and lengths. */
export function lineTraits(
  drawing: Drawing,
  discs: EndsOnDiscs,
  joints: ArcJoints,
  wallSides: ReadonlySet<string>,
): readonly Trait[] {
  const { sketch, geometry, at, lines } = drawing;
  const touching = sketch.constraints.flatMap(({ kind, refs }) => {
    const curves = refs.map((id) => geometry.entities.get(id));
    return kind === "tangent" && curves.some((curve) => curve?.kind === "circle" || curve?.kind === "ellipse")
      ? refs
      : [];
  });
  return lines.flatMap((line) => {
    const isBelt = touching.filter((id) => id === line.id).length > 1 || joints.isBelt(line);
    const share = isBelt ? SHARES.belt : 1;
    const wall = wallSides.has(line.id) ? SHARES.wallSide : 1;
    return turnTraits((line.isStraight ? TURNS.levelSide : TURNS.side) * wall * share, line.rest, at).concat(
      joints.chords.has(line.id)
        ? stretchTraits("line", LENGTHS.side * share, line, at).slice(0, 1)
        : lengthOnDiscs(line, LENGTHS.side * share, drawing, discs),
      // Between roundings, too, some of it must be left.
      stretchTraits("line", LENGTHS.side * share, line.rest, at).slice(1),
    );
  });
}

/** What is measured between two points moves along the way between them: what was level with each other stays so. */
export const measuredTraits = ({ sketch, geometry, at }: Drawing): readonly Trait[] =>
  sketch.dimensions.flatMap(({ kind, refs: [a, b] }) => {
    const way = kind === "distance" ? geometry.lineBetween(a, b) : undefined;
    return way ? turnTraits(isStraight(way, at) ? TURNS.levelSize : TURNS.side, way, at) : [];
  });
