import { entityEndpoints } from "#foundation/model/sketch/entities.ts";
import type { SketchEntity } from "#foundation/model/sketch/sketch.ts";

/** The point in which two open curves join; of two, the one that the first curve names first. */
export function commonEnd(first: SketchEntity, second: SketchEntity): string | undefined {
  const ends = entityEndpoints(second);
  return ends && entityEndpoints(first)?.find((end) => ends.includes(end));
}
