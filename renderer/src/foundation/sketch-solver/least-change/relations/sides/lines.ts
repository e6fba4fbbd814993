import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { Drawing } from "../../drawing.ts";
import { stretchTraits, turnTraits, type Trait } from "../../trait.ts";
import type { ArcJoints } from "../arcs/arc-joints.ts";
import { reachTraits, type Heads } from "../arcs/ends-on-discs.ts";

const LEVEL_TURN = 80;
const TURN = 4;
const LENGTH = 1;

// Shares of that.
const HELPER = 0.3;
/** Of the turn of a wall, for each of its two sides. */
const WALL_SIDE = 0.5;
/** Of lines that touch two round things, which go where these are. */
const BELT = 0.005;
/** Of what a head leaves of a handle: long ones stay where they end, and short ones go along with the rim. */
const HANDLE = 0.45;
/** Of the sides of a slot, which is a hole and keeps its size rather than its distance from edges. */
const SLOT = 3;
/** Of lines across a head, or from one side of a ring to the other. */
const LIP = 0.002;

/** Directions and lengths. */
export function lineTraits(
  drawing: Drawing,
  heads: Heads,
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
  const ofSlots = slotSides(drawing, joints);
  return lines.flatMap((line) => {
    const isBelt = touching.filter((id) => id === line.id).length > 1 || joints.isBelt(line);
    const share = isBelt ? BELT : line.isHelper ? HELPER : 1;
    const isHandle = heads.isHandle(line) && !joints.chords.has(line.id);
    const reach = isHandle ? reachTraits(LENGTH * share, line, drawing, heads) : [];
    const turn = (line.isStraight ? LEVEL_TURN : TURN) * (wallSides.has(line.id) ? WALL_SIDE : 1) * share;
    const length = LENGTH * share * (isHandle ? (reach.length > 0 ? HANDLE : LIP) : ofSlots.has(line.id) ? SLOT : 1);
    const isRounded = line.rest.a !== line.a || line.rest.b !== line.b;
    // Room for the roundings, which must be left also where the line is pulled.
    const rest = (isRounded ? stretchTraits("line", LENGTH * share, line.rest, at) : []).flatMap(
      (trait): readonly Trait[] => (trait.kind === "least length" ? [Object.assign({}, trait, { about: "gap" })] : []),
    );
    return turnTraits(turn, line.rest, at).concat(stretchTraits("line", length, line, at, LENGTH * share), rest, reach);
  });
}

/** What is measured between two points moves along the way between them. */
export const measuredTraits = ({ sketch, geometry, at }: Drawing): readonly Trait[] =>
  sketch.dimensions.flatMap(({ kind, refs: [a, b] }) => {
    const way = kind === "distance" ? geometry.lineBetween(a, b) : undefined;
    return way ? turnTraits(TURN, way, at) : [];
  });

/** By their ids, the two lines that run smoothly from one round end of a slot to the other. */
function slotSides({ sketch, shapeOf }: Drawing, { isSmooth }: ArcJoints): ReadonlySet<string> {
  const sides = sketch.entities.flatMap((entity) =>
    entity.kind === "line" && !entity.construction && isSmooth(entity.a) && isSmooth(entity.b) ? [entity] : [],
  );
  const ends = groupBy(
    sketch.entities.filter((entity) => entity.kind === "arc"),
    ({ center }) => shapeOf(center),
  );
  const slots = [...groupBy(sides, ({ a }) => shapeOf(a))].filter(
    ([shape, own]) => own.length === 2 && ends.get(shape)?.length === 2,
  );
  return new Set(slots.flatMap(([, own]) => own.map(({ id }) => id)));
}
