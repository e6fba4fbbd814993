import { smoothstep } from "#foundation/basics/math/smoothstep.ts";
import { vecAdd, vecLength, vecScale, type Vec3 } from "#foundation/basics/math/vec3.ts";

import type { Bounds } from "../../evaluation/visible-bounds.ts";
import type { ExplodeScene, ExplodeUnit } from "../scene/explode-scene.ts";

import { clusterRecords, type Cluster, type LayoutRecord } from "./clusters.ts";
import { separateSiblings } from "./separate-siblings.ts";
import { EXPLODE_EPSILON, sitsInMiddle, spreadVector } from "./spread-vector.ts";

/** A way that a part goes while the amount of the spread runs through a window of 0 to 1. */
interface Contribution {
  readonly vector: Vec3;
  readonly window: readonly [start: number, end: number];
}

/** How all parts spread at once: groups from each other first, then the parts of each group. */
export interface ExplodeLayout {
  readonly entries: readonly { readonly id: string; readonly contributions: readonly Contribution[] }[];
  readonly records: readonly LayoutRecord[];
  readonly levelCount: number;
}

const WINDOW_OVERLAP = 0.5;

const layouts = new WeakMap<ExplodeScene, ExplodeLayout>();

/** Made once for a scene. */
export function explodeLayoutOf(scene: ExplodeScene): ExplodeLayout {
  let layout = layouts.get(scene);
  if (!layout) {
    layout = buildExplodeLayout(scene.units.map(recordOf), scene.bounds);
    layouts.set(scene, layout);
  }
  return layout;
}

function recordOf({ key, path, bounds, jointAxis, fastener, shape }: ExplodeUnit): LayoutRecord {
  const ownAxis =
    fastener && shape && shape.kind !== "blob" ? (shape.kind === "long" ? shape.major : shape.minor) : null;
  const telescopeAxis = jointAxis ?? ownAxis;
  return { id: key, path, bounds, ...(telescopeAxis && { telescopeAxis }) };
}

export function buildExplodeLayout(records: readonly LayoutRecord[], rootBounds: Bounds | null): ExplodeLayout {
  const vectors = new Map<string, { readonly vector: Vec3; readonly level: number }[]>();
  let levelCount = 0;
  let parents: readonly Cluster[] = [clusterRecords(records, rootBounds)];
  for (let level = 1; parents.length > 0; level += 1) {
    for (const parent of parents) {
      const spread = separateSiblings(parent, childVectors(parent, level));
      parent.children.forEach((child, index) => {
        const vector = spread[index];
        if (!vector) return;
        levelCount = level;
        for (const { id } of child.records) vectors.set(id, [...(vectors.get(id) ?? []), { vector, level }]);
      });
    }
    parents = parents.flatMap(({ children }) => children.filter((child) => child.children.length > 0));
  }
  const windows = levelWindows(levelCount);
  const entries = [...vectors].map(([id, own]) => ({
    id,
    contributions: own.map(({ vector, level }) => ({ vector, window: windows[level - 1] ?? ([0, 1] as const) })),
  }));
  return { entries, records, levelCount };
}

/** The largest are asked first: of those in the very middle the first one stays. */
function childVectors(parent: Cluster, level: number): readonly (Vec3 | null)[] {
  const vectors: (Vec3 | null)[] = parent.children.map(() => null);
  let centred = 0;
  for (const [index, child] of [...parent.children.entries()].toSorted(([, a], [, b]) => b.radius - a.radius)) {
    const inMiddle = sitsInMiddle(parent, child);
    vectors[index] = spreadVector(parent, child, level, inMiddle ? centred : null);
    if (inMiddle) centred += 1;
  }
  return vectors;
}

/** Each level starts when the one before is half way. */
function levelWindows(count: number): readonly (readonly [start: number, end: number])[] {
  const width = 1 / (1 + Math.max(0, count - 1) * (1 - WINDOW_OVERLAP));
  return Array.from({ length: count }, (_, level) => {
    const start = level * width * (1 - WINDOW_OVERLAP);
    return [start, Math.min(start + width, 1)] as const;
  });
}

/** How much of its way the part has gone, from 0 to 1. */
export const contributionWeight = ({ window: [start, end] }: Contribution, amount: number): number =>
  smoothstep((amount - start) / Math.max(end - start, EXPLODE_EPSILON));

/** How far each part is from its place, by the ids of the records; those that stay are left out. */
export function layoutOffsets({ entries }: ExplodeLayout, amount: number): ReadonlyMap<string, Vec3> {
  const offsets = new Map<string, Vec3>();
  for (const { id, contributions } of entries) {
    let offset: Vec3 = [0, 0, 0];
    for (const contribution of contributions) {
      const weight = contributionWeight(contribution, amount);
      if (weight > EXPLODE_EPSILON) offset = vecAdd(offset, vecScale(contribution.vector, weight));
    }
    if (vecLength(offset) > EXPLODE_EPSILON) offsets.set(id, offset);
  }
  return offsets;
}
