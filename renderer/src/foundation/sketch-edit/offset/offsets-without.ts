import { mapChanged } from "#foundation/basics/values/map-changed.ts";
import type { SketchProjection } from "#foundation/model/sketch/sketch.ts";

/** What was offset from curves that go now belongs to those that they were offset from themselves, earlier on. */
export function offsetsWithout(projection: SketchProjection, gone: ReadonlySet<string>): SketchProjection {
  const { offsets = [] } = projection;
  const sources = new Map<string, string>();
  const linked = mapChanged(offsets, (curves) => {
    const isOrphaned = Object.keys(curves).some((source) => sources.has(source));
    const present = Object.entries(curves).map(([source, id]) => [sources.get(source) ?? source, id] as const);
    for (const [source, id] of present) if (gone.has(id)) sources.set(id, source);
    return isOrphaned ? Object.fromEntries(present) : curves;
  });
  return linked === offsets ? projection : { ...projection, offsets: linked };
}
