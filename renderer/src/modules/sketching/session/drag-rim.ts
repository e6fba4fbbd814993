import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import { entityRadius } from "#foundation/model/sketch/entities.ts";
import { entityMap, pointOf, type ArcEntity, type CircleEntity, type Sketch } from "#foundation/model/sketch/sketch.ts";
import { getSketchSolver } from "#store/sketch-solver.ts";

/** Of the size that a dragged rim has for now; it is never kept. */
const RIM_SIZE = "rim";

/** The share of the pointer's way by which a rim may miss it. */
const MOST_MISSED = 0.5;

/** What is dragged by its rim, and where that was taken hold of. */
export interface Rim {
  readonly round: CircleEntity | ArcEntity;
  readonly grab: Vec2;
}

/** A rim that couldn't go with the pointer as it is gets as large as the pointer is away from its centre. */
export async function resizeRim(
  { round, grab }: Rim,
  pointer: Vec2,
  from: Sketch,
  followed: Sketch | undefined,
): Promise<Sketch | undefined> {
  const missed = (sketch: Sketch): number => distanceToRim(sketch, round, pointer);
  if (followed && missed(followed) <= MOST_MISSED * dist2(grab, pointer)) return followed;
  const value = dist2(pointer, pointOf(entityMap(from), round.center) ?? pointer);
  if (value < MIN_FEATURE_SIZE) return followed;
  const size = { id: RIM_SIZE, name: RIM_SIZE, kind: "radius", refs: [round.id], value } as const;
  const answer = await getSketchSolver().solve({ sketch: { ...from, dimensions: [...from.dimensions, size] } });
  // A larger rounding would shrink from the pointer.
  if (answer.status !== "ok" || missed(answer.sketch) >= missed(from)) return followed;
  return { ...answer.sketch, dimensions: answer.sketch.dimensions.filter(({ id }) => id !== RIM_SIZE) };
}

function distanceToRim(sketch: Sketch, { id, center }: Rim["round"], place: Vec2): number {
  const entities = entityMap(sketch);
  const round = entities.get(id);
  const isRound = round?.kind === "circle" || round?.kind === "arc";
  return isRound ? Math.abs(dist2(pointOf(entities, center) ?? place, place) - entityRadius(entities, round)) : 0;
}
