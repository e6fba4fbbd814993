import { cross2, dist2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";

import { commonEnd } from "../../problem/common-end.ts";
import type { SolverLine, SolverPoint } from "../../problem/unknowns.ts";
import { drawnLine, type Drawing, type DrawnLine, type Shape } from "../drawing.ts";

import type { Heads } from "./ends-on-discs.ts";
import { openEnds } from "./forms.ts";

export interface ArcJoints {
  /** Whether something else says in which direction an arc's end lies, or a line meets it there at any odd angle. */
  readonly isHeld: (center: string, end: string) => boolean;
  /** Whether the radius there is level or upright. */
  readonly isLevel: (center: string, end: string) => boolean;
  /** Whether an arc is to run on smoothly there. */
  readonly isSmooth: (end: string) => boolean;
  /**
   * By the ids of arcs that lead from one corner to another, the straight sides that they would be: they count like these.
   * An arc about a centre that something else uses, too, is rather a part of a ring.
   */
  readonly chords: ReadonlyMap<string, DrawnLine>;
  /** Whether a line runs smoothly from one arc into a larger one, or stands for an arc between two discs. */
  readonly isBelt: (line: DrawnLine) => boolean;
}

/** Millimetres. */
const SAME_PLACE = 1e-4;
/** The cosine or sine of an angle that is meant as a right one, or as none: three clicks hardly ever hit the middle. */
const STRAIGHT = 0.08;
const ALMOST_STRAIGHT = 1e-2;

const WITHOUT_ARCS: ArcJoints = {
  isHeld: () => false,
  isLevel: () => false,
  isSmooth: () => false,
  chords: new Map(),
  isBelt: () => false,
};

export function arcJoints(drawing: Drawing, { rimAt }: Heads): ArcJoints {
  const { sketch, geometry, at, lines, shapeOf, placeOf } = drawing;
  if (!sketch.entities.some(({ kind }) => kind === "arc")) return WITHOUT_ARCS;
  const smooth = new Set(
    sketch.constraints.flatMap(({ kind, refs }) => {
      const [first, second] = refs.map((id) => geometry.entities.get(id));
      const joint = kind === "tangent" && first && second ? geometry.point(commonEnd(first, second)) : undefined;
      return joint ? [placeOf(joint)] : [];
    }),
  );
  const wayOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const spokes = sketch.entities.flatMap((entity) =>
    entity.kind === "arc"
      ? [entity.start, entity.end].flatMap((id) => geometry.lineBetween(entity.center, id) ?? [])
      : [],
  );
  const isHeld = (center: string, end: string): boolean => {
    const spoke = geometry.lineBetween(center, end);
    if (!spoke || smooth.has(placeOf(spoke.b))) return true;
    const way = wayOf(spoke);
    const isOdd = (line: SolverLine): boolean =>
      Math.min(Math.abs(dot2(wayOf(line), way)), Math.abs(cross2(wayOf(line), way))) > STRAIGHT;
    return lines.some((line) => [line.a, line.b].some((point) => placeOf(point) === placeOf(spoke.b)) && isOdd(line));
  };
  const isLevel = (center: string, end: string): boolean => {
    const spoke = geometry.lineBetween(center, end);
    return spoke !== undefined && wayOf(spoke).some((part) => Math.abs(part) < STRAIGHT);
  };
  const isBetweenDiscs = ({ a, b }: SolverLine): boolean => {
    const [from, to] = [rimAt(a), rimAt(b)];
    return from !== undefined && to !== undefined && from !== to;
  };
  const isBelt = (line: DrawnLine): boolean => {
    if (chords.has(line.id) && isBetweenDiscs(line)) return true;
    const [first, last] = [line.a, line.b].map((end) => {
      const isSmooth = (spoke: SolverLine): boolean =>
        placeOf(spoke.b) === placeOf(end) && Math.abs(dot2(wayOf(spoke), wayOf(line))) < ALMOST_STRAIGHT;
      const spoke = spokes.find(isSmooth);
      return spoke && dist2(geometry.position(spoke.a), geometry.position(spoke.b));
    });
    return first !== undefined && last !== undefined && Math.abs(first - last) > SAME_PLACE;
  };

  // An offset has the centres of its outline, but makes no ring of it.
  const centers = sketch.entities.flatMap((entity) =>
    entity.kind === "arc" ? [{ id: entity.center, outline: shapeOf(entity.center) }] : [],
  );
  const others = [
    ...sketch.entities.flatMap((entity) =>
      entity.kind === "arc" ? [entity.start, entity.end] : entityPointIds(entity),
    ),
    ...[...sketch.constraints, ...sketch.dimensions].flatMap(({ kind, refs }) => (kind === "symmetric" ? [] : refs)),
  ].map((id) => ({ id, outline: undefined }));
  const uses = groupBy(
    [...centers, ...others].flatMap(({ id, outline }) => {
      const point = geometry.point(id);
      return point ? [{ place: placeOf(point), outline }] : [];
    }),
    ({ place }) => place,
  );
  const isUsedOnce = (middle: SolverPoint, own: Shape): boolean =>
    uses.get(placeOf(middle))?.filter(({ outline = own }) => outline === own).length === 1;
  const isOpen = openEnds(drawing);
  const chords = new Map<string, DrawnLine>();
  for (const entity of sketch.entities) {
    if (entity.kind !== "arc") continue;
    const { id, center, start, end } = entity;
    const chord = geometry.lineBetween(start, end);
    const middle = geometry.point(center);
    const isSide =
      chord !== undefined &&
      middle !== undefined &&
      isUsedOnce(middle, shapeOf(center)) &&
      ![chord.a, chord.b].some(isOpen) &&
      ![chord.a, chord.b].every((point) => smooth.has(placeOf(point))) &&
      (isBetweenDiscs(chord) || [start, end].some((point) => isHeld(center, point)));
    if (isSide) chords.set(id, drawnLine(entity, chord, shapeOf(center), at));
  }
  const isSmooth = (end: string): boolean => {
    const point = geometry.point(end);
    return point !== undefined && smooth.has(placeOf(point));
  };
  return { isHeld, isLevel, isSmooth, chords, isBelt };
}
