import { sameContent } from "#foundation/basics/values/same-content.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";

/** Whether both would be stored as the same text. Records that an edit didn't touch are the same objects. */
export function sameSketch(a: Sketch, b: Sketch): boolean {
  if (a === b) return true;
  const [{ entities: ours, ...restOfOurs }, { entities: theirs, ...restOfTheirs }] = [a, b];
  return (
    ours.length === theirs.length &&
    ours.every((entity, place) => sameContent(entity, theirs[place])) &&
    sameContent(restOfOurs, restOfTheirs)
  );
}
