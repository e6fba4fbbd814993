import { cross2, dist2, dot2, normalize2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { groupBy } from "#foundation/basics/values/lists-by-key.ts";
import { entityPointIds } from "#foundation/model/sketch/entities.ts";

import { drawnLine, type Drawing, type DrawnLine } from "../../drawing/drawing.ts";
import { EXACT } from "../../drawing/outline.ts";
import { commonEnd } from "../../problem/common-end.ts";
import type { SolverCircle, SolverLine } from "../../problem/unknowns.ts";

/** Where an arc meets a line, and isn't asked to run on smoothly. */
interface Joint {
  /** From the centre to the arc's end there. */
  readonly spoke: SolverLine;
  readonly line: SolverLine;
  /** Neither about smooth nor about square. */
  readonly isOdd: boolean;
}

export interface ArcJoints {
  readonly jointsAt: (center: string, end: string) => readonly Joint[];
  /** Whether no line ends there. */
  readonly isFree: (end: string) => boolean;
  /** Whether an arc is asked to run on smoothly there. */
  readonly isSmooth: (end: string) => boolean;
  /**
   * By the ids of arcs that lead from one corner to another, the straight sides that they would be: they count like these.
   * An arc about a centre that something else uses, too, is rather a part of a ring.
   */
  readonly chords: ReadonlyMap<string, DrawnLine>;
  /** Whether a line runs from one arc into a larger one, as a belt does, though hardly ever quite smoothly. */
  readonly isBelt: (line: DrawnLine) => boolean;
}

// Three clicks hardly ever hit the middle.
/** The share of its radius by which the centre of an arc may be off, and so also the sine by which its ends are. */
const BY_CLICKS = 0.1;
/** The same where a line leads from there to another arc, as a belt does. */
const BELT = 0.4;

export function arcJoints(drawing: Drawing): ArcJoints {
  const { sketch, geometry, at, lines, shapeOf, placeOf } = drawing;
  const smooth = new Set(
    sketch.constraints.flatMap(({ kind, refs }) => {
      const [first, second] = refs.map((id) => geometry.entities.get(id));
      const joint = kind === "tangent" && first && second ? geometry.point(commonEnd(first, second)) : undefined;
      return joint ? [placeOf(joint)] : [];
    }),
  );
  const isSmooth = (end: string): boolean => {
    const point = geometry.point(end);
    return point !== undefined && smooth.has(placeOf(point));
  };
  const wayOf = ({ a, b }: SolverLine): Vec2 => normalize2(sub2(geometry.position(b), geometry.position(a)));
  const spokes = sketch.entities.flatMap((entity) =>
    entity.kind === "arc"
      ? [entity.start, entity.end].flatMap((id) => geometry.lineBetween(entity.center, id) ?? [])
      : [],
  );
  const linesAt = groupBy(
    lines.flatMap((line) => [line.a, line.b].map((end) => ({ line, place: placeOf(end) }))),
    ({ place }) => place,
  );
  const runsOn = (spoke: SolverLine, line: SolverLine, most = BY_CLICKS): boolean =>
    Math.abs(dot2(wayOf(line), wayOf(spoke))) < most;
  const jointsAt = (center: string, end: string): readonly Joint[] => {
    const spoke = geometry.lineBetween(center, end);
    if (!spoke || isSmooth(end)) return [];
    return (linesAt.get(placeOf(spoke.b)) ?? []).map(({ line }) => {
      const isSquare = Math.abs(cross2(wayOf(line), wayOf(spoke))) < BY_CLICKS;
      return { spoke, line, isOdd: !isSquare && !runsOn(spoke, line) };
    });
  };
  const isFree = (end: string): boolean => {
    const point = geometry.point(end);
    return point !== undefined && !linesAt.has(placeOf(point));
  };
  const isBelt = (line: DrawnLine): boolean => {
    const [first, last] = [line.a, line.b].map((end) => {
      const spoke = spokes.find((each) => placeOf(each.b) === placeOf(end) && runsOn(each, line, BELT));
      return spoke && dist2(geometry.position(spoke.a), geometry.position(spoke.b));
    });
    return first !== undefined && last !== undefined && Math.abs(first - last) > EXACT;
  };

  const used = [...sketch.entities.flatMap(entityPointIds), ...sketch.dimensions.flatMap(({ refs }) => refs)].flatMap(
    (id) => geometry.point(id) ?? [],
  );
  const isUsedOnce = ({ center, radius }: SolverCircle): boolean =>
    used.filter((point) => dist2(geometry.position(point), geometry.position(center)) < BY_CLICKS * at(radius))
      .length === 1;
  const chords = new Map<string, DrawnLine>();
  for (const entity of sketch.entities) {
    if (entity.kind !== "arc") continue;
    const { id, center, start, end } = entity;
    const [chord, circle] = [geometry.lineBetween(start, end), geometry.circle(id)];
    if (chord && circle && isUsedOnce(circle) && ![start, end].every(isSmooth))
      chords.set(id, drawnLine(entity, chord, shapeOf(center), at));
  }
  return { jointsAt, isFree, isSmooth, chords, isBelt };
}
