import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import { joinBounds } from "../../evaluation/join-bounds.ts";
import { boundsCentre, type Bounds } from "../../evaluation/visible-bounds.ts";
import { boundsRadius } from "../unit-bounds.ts";

/** A part as the layout sees it. */
export interface LayoutRecord {
  readonly id: string;
  /** Parts whose paths begin alike are spread together first. */
  readonly path: readonly string[];
  readonly bounds: Bounds;
  /** The line along which it leaves, such as a screw's. */
  readonly telescopeAxis?: Vec3;
}

/** Parts that spread as one, and the groups among them that spread from each other after that. */
export interface Cluster {
  readonly records: readonly LayoutRecord[];
  readonly bounds: Bounds;
  readonly centre: Vec3;
  readonly radius: number;
  /** Of a single part. */
  readonly telescopeAxis: Vec3 | undefined;
  readonly children: readonly Cluster[];
}

const MAX_CLUSTER_DEPTH = 3;
const EMPTY_BOUNDS: Bounds = { min: [0, 0, 0], max: [0, 0, 0] };

interface Group {
  readonly depth: number;
  readonly records: LayoutRecord[];
}

/** In the order of the records, as are the groups in each cluster. */
export const clusterRecords = (records: readonly LayoutRecord[], rootBounds: Bounds | null): Cluster =>
  cluster(records, sharedDepth(records), MAX_CLUSTER_DEPTH, rootBounds ?? undefined);

function cluster(
  records: readonly LayoutRecord[],
  depth: number,
  budget: number,
  bounds = joinBounds(records.map((record) => record.bounds)) ?? EMPTY_BOUNDS,
): Cluster {
  const groups = budget === 0 || records.length < 2 ? [] : groupsBelow(records, depth);
  return {
    records,
    bounds,
    centre: boundsCentre(bounds),
    radius: boundsRadius(bounds),
    telescopeAxis: records.length === 1 ? records[0]?.telescopeAxis : undefined,
    children: groups.length < 2 ? [] : groups.map((group) => cluster(group.records, group.depth, budget - 1)),
  };
}

/** Looks through a folder that holds everything. */
function groupsBelow(records: readonly LayoutRecord[], depth: number): readonly Group[] {
  const groups = new Map<string, Group>();
  for (const record of records) {
    const isDeeper = record.path.length > depth;
    const key = JSON.stringify(isDeeper ? record.path.slice(0, depth + 1) : record.id);
    const group = groups.get(key);
    if (group) group.records.push(record);
    else groups.set(key, { depth: isDeeper ? depth + 1 : depth, records: [record] });
  }
  const [only, ...others] = groups.values();
  return only && others.length === 0 && only.depth > depth ? groupsBelow(records, only.depth) : [...groups.values()];
}

/** How many folders hold all the parts; the last segment of a path names the part itself. */
function sharedDepth(records: readonly LayoutRecord[]): number {
  const paths = records.map(({ path }) => path).filter(({ length }) => length > 0);
  const [first = []] = paths;
  const differs = first.findIndex((segment, at) => paths.some((path) => path[at] !== segment));
  const shared = differs < 0 ? first.length : differs;
  return Math.max(0, Math.min(shared, ...paths.map(({ length }) => length - 1)));
}
