import { cross2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import type { Sketch, SketchDimension } from "#foundation/model/sketch/sketch.ts";

import { extendedMeetings } from "../extended-meetings.ts";
import { sketchIndex } from "../sketch-index.ts";

import { lineEndpoints } from "./dimension-ends.ts";
import { angleCorner } from "./dimension-layout.ts";

type Angle = Pick<SketchDimension, "id" | "refs">;

/**
 * Whether a label at that place, or else between the two lines, stands in the angle that is measured. That one counts
 * between the directions of the lines, so it lies beside the corner of lines that were drawn one after the other.
 */
export function isInAngle(sketch: Sketch, { refs }: Pick<Angle, "refs">, place?: Vec2): boolean {
  const { entities } = sketchIndex(sketch);
  const [a, b] = refs.map((id) => lineEndpoints(entities, id));
  const corner = angleCorner(entities, { refs });
  if (!a || !b || !corner) return true;
  const [meeting] = corner.isShared
    ? [corner.vertex]
    : extendedMeetings({ kind: "line", a: a[0], b: a[1] }, { kind: "line", a: b[0], b: b[1] });
  if (!meeting) return true;
  const between = corner.isShared ? corner.bisector : sub2(corner.vertex, meeting);
  const toLabel = place ? sub2(place, meeting) : between;
  return cross2(sub2(a[1], a[0]), toLabel) * cross2(toLabel, sub2(b[1], b[0])) >= 0;
}

/** Turns one of the lines round, so that the other angle is measured; nothing when neither may turn. */
export function withOtherAngle(
  sketch: Sketch,
  { id, refs: [first = "", second = ""] }: Angle,
  mayTurn: (lineId: string) => boolean,
): Sketch | undefined {
  const others = sketch.dimensions.filter((dimension) => dimension.id !== id);
  const isFree = (line: string): boolean => mayTurn(line) && !hasFixedEnds(sketch, line);
  const turned = [boundByAngles(second, others), boundByAngles(first, others)].find(
    (lines) => !(lines.has(first) && lines.has(second)) && [...lines].every(isFree),
  );
  if (!turned) return undefined;
  const entities = sketch.entities.map((entity) =>
    entity.kind === "line" && turned.has(entity.id) ? { ...entity, a: entity.b, b: entity.a } : entity,
  );
  return { ...sketch, entities };
}

/** The line, and all that have an angle with it or with one of those: turned together, they keep these angles. */
function boundByAngles(lineId: string, dimensions: readonly SketchDimension[]): ReadonlySet<string> {
  const angles = dimensions.filter(({ kind }) => kind === "angle");
  const bound = new Set([lineId]);
  // A set is iterated to its end, also over what is added meanwhile.
  for (const id of bound) {
    for (const { refs } of angles) if (refs.includes(id)) for (const ref of refs) bound.add(ref);
  }
  return bound;
}

/** Whether something else in the sketch depends on which end of the line is the first. */
const hasFixedEnds = ({ dimensions, projections = [], patterns = [] }: Sketch, id: string): boolean =>
  dimensions.some(({ kind, refs }) => kind === "distance" && refs.length === 2 && refs[0] === id) ||
  projections.some(({ entities }) => entities.includes(id)) ||
  patterns.some((pattern) => pattern.kind === "linear" && pattern.lines.includes(id));
