import { entityEndpoints } from "./entities.ts";
import type { SketchEntity } from "./sketch.ts";

/** The points at which two curves are joined end to end. */
export function sharedEnds(one: SketchEntity | undefined, other: SketchEntity | undefined): readonly string[] {
  const ends = entityEndpoints(other);
  return entityEndpoints(one)?.filter((end) => ends?.includes(end)) ?? [];
}
