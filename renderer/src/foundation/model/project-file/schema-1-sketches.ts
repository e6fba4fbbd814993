/*
 * Turns the rectangles and circles of old sketches into sketch entities and prepares what is
 * needed to rename references to them. Each readable sketch is built shape by shape, its regions
 * are computed, and each old profile is matched with the regions whose sample point lies inside
 * it. These matches, kept by sketch id, go to `rewriteSchema1References` once the whole list has
 * been walked.
 */
import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { isFiniteNumber, isRecord, isString } from "#foundation/basics/values/value-tests.ts";

import { sketchProfiles } from "../profiles/sketch-profiles.ts";
import { addCircle, addRectangle } from "../sketch/shapes.ts";
import { EMPTY_SKETCH, type Sketch } from "../sketch/sketch.ts";

import { rewriteSchema1References, type MigratedSketch } from "./schema-1-references.ts";

/** The first schema's sketches were lists of these. A negative width or height runs the other way. */
type Schema1Profile =
  | {
      readonly kind: "rectangle";
      readonly x: number;
      readonly y: number;
      readonly width: number;
      readonly height: number;
    }
  | { readonly kind: "circle"; readonly cx: number; readonly cy: number; readonly radius: number };

/**
 * Rebuilds the first schema's sketches from entities, and renames what other steps call their profiles, edges and
 * faces. What cannot be read stays as it is, for the validation to refuse.
 */
export function migrateSchema1Sketches(features: unknown): unknown {
  if (!Array.isArray(features)) return features;
  const sketches = new Map<string, MigratedSketch>();
  const rebuilt = features.map((feature: unknown) => {
    if (!isRecord(feature) || feature.kind !== "sketch" || !isString(feature.id)) return feature;
    const { profiles: values, ...rest } = feature;
    // Without an array the list holds one undefined entry, so the next check leaves the sketch
    // alone. An empty array passes that check and gives an empty sketch.
    const profiles = Array.isArray(values) ? values.map(parseSchema1Profile) : [undefined];
    // One unreadable profile holds back the whole sketch: leaving it out would shift the numbers
    // by which steps refer to the others.
    if (!profiles.every((profile) => profile !== undefined)) return feature;
    const { sketch, segmentEntities } = sketchFromSchema1Profiles(profiles);
    const regions = sketchProfiles(sketch);
    // A region may belong to several profiles. With a circle drawn inside a rectangle, the disc's
    // sample lies in both, so the rectangle covers two regions and the circle one.
    sketches.set(feature.id, {
      regions,
      profiles: profiles.map((profile, i) => ({
        segments: segmentEntities[i] ?? [],
        regions: regions.filter((region) => pointInSchema1Profile(profile, region.sample)),
      })),
    });
    return { ...rest, ...sketch };
  });
  return rewriteSchema1References(rebuilt, sketches);
}

function parseSchema1Profile(value: unknown): Schema1Profile | undefined {
  if (!isRecord(value)) return undefined;
  const { kind, x, y, width, height, cx, cy, radius } = value;
  if (
    kind === "rectangle" &&
    isFiniteNumber(x) &&
    isFiniteNumber(y) &&
    isFiniteNumber(width) &&
    isFiniteNumber(height)
  ) {
    return { kind, x, y, width, height };
  }
  if (kind === "circle" && isFiniteNumber(cx) && isFiniteNumber(cy) && isFiniteNumber(radius)) {
    return { kind, cx, cy, radius };
  }
  return undefined;
}

/** Fully dimensioned from the origin; beside it the entities of each profile's edges, in their old order. */
function sketchFromSchema1Profiles(profiles: readonly Schema1Profile[]): {
  readonly sketch: Sketch;
  readonly segmentEntities: readonly (readonly string[])[];
} {
  const options = { position: true, size: true };
  const segmentEntities: (readonly string[])[] = [];
  let sketch = EMPTY_SKETCH;
  for (const profile of profiles) {
    if (profile.kind === "circle") {
      const added = addCircle(sketch, [profile.cx, profile.cy], profile.radius, options);
      // Each shape is added to the sketch so far, so entity ids stay distinct across profiles.
      sketch = added.sketch;
      segmentEntities.push([added.circleId]);
    } else {
      const { x, y, width, height } = profile;
      // The corners are passed unsorted: x 110 with width -10 runs from 110 to 100. Sorting them
      // would start at another corner and could pair old edge numbers with the wrong lines.
      const added = addRectangle(sketch, [x, y], [x + width, y + height], options);
      sketch = added.sketch;
      segmentEntities.push(added.lineIds);
    }
  }
  return { sketch, segmentEntities };
}

function pointInSchema1Profile(profile: Schema1Profile, point: Vec2): boolean {
  if (profile.kind === "circle") return dist2(point, [profile.cx, profile.cy]) < profile.radius;
  const { x, y, width, height } = profile;
  return isBetween(point[0], x, x + width) && isBetween(point[1], y, y + height);
}

/**
 * The ends may come in either order, as a negative width needs: 105 lies between 110 and 100. Both
 * comparisons are strict, so a point on the outline is outside and a zero width contains nothing.
 */
const isBetween = (value: number, a: number, b: number): boolean => value > Math.min(a, b) && value < Math.max(a, b);
