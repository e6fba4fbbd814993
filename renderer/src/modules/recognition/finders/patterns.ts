/*
 * Groups equal holes and prisms into patterns and names their layout. findPatterns builds a key
 * from each feature's shape, its start face and the plane it lies in; features with the same key
 * form one group. classifyPlacements then tests the group's points for a row, a full circle and a
 * grid, in that order, and falls back to a plain count of equal features. Only groups of two or
 * more are reported, and they refer to their members by id.
 */
import { roundTo } from "#foundation/basics/math/round-to.ts";
import { sub2 } from "#foundation/basics/math/vec2.ts";
import { vecDistance, vecDot, vecMean, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { planePoint } from "#foundation/model/references/plane-frame.ts";

import { distanceToLine, frameAlong, heightAlong, isNear } from "../geometry/axes.ts";
import { groupByKey } from "../geometry/groups.ts";
import { ascending } from "../geometry/numbers.ts";
import type { RecognitionIndex } from "../geometry/recognition-index.ts";
import { toFrame2D } from "../section/face-section.ts";
import type { Segment2D } from "../section/segment.ts";

import {
  measured,
  type Found,
  type HoleData,
  type PrismData,
  type RecognizedFeature,
  type RecognizedParam,
} from "./recognized-feature.ts";

type Member = RecognizedFeature<HoleData | PrismData>;

interface Layout {
  readonly title: string;
  readonly params: readonly RecognizedParam[];
}

/** The step between values that are evenly spaced. */
function evenStep(values: readonly number[], tolerance: number): number | undefined {
  const sorted = values.toSorted((a, b) => a - b);
  const [first = 0] = sorted;
  // Takes the mean step from the outer values and checks each value against it: 0, 10, 20 give 10,
  // while 0, 10, 25 give 12.5 and fail at the second value. A single value divides by zero here,
  // but the length check turns that into undefined.
  const step = ((sorted.at(-1) ?? 0) - first) / (sorted.length - 1);
  return sorted.length >= 2 && sorted.every((value, at) => isNear(value, first + at * step, tolerance))
    ? step
    : undefined;
}

function classifyPlacements(points: readonly Vec3[], normal: Vec3, tolerance: number): Layout {
  const count = points.length;
  const counted = { name: "Count", value: count };
  const set = { title: `${count} equal`, params: [counted] };
  const [first, second] = points;
  if (!first || !second) return set;
  // Two points always lie on their own row, so the circle and grid tests see at least three.
  const row = { origin: first, dir: vecNormalize(vecSub(second, first)) };
  if (points.every((point) => distanceToLine(point, row) <= tolerance)) {
    const spacing = evenStep(
      points.map((point) => heightAlong(point, row)),
      10 * tolerance,
    );
    return spacing === undefined
      ? set
      : { title: `Linear pattern ${count}`, params: [counted, measured("Spacing", spacing)] };
  }

  // The mean of the points is the centre only if they are spread evenly round the whole circle, so
  // a partial arc does not pass as circular.
  const frame = frameAlong(vecMean(points), normal);
  const flat = points.map((point) => toFrame2D(frame, point));
  const radius = vecDistance(first, frame.origin);
  if (radius > tolerance && points.every((point) => isNear(vecDistance(point, frame.origin), radius, 10 * tolerance))) {
    const step = evenStep(
      flat.map(([x, y]) => Math.atan2(y, x)),
      1e-4,
    );
    // The step must also close the full turn: four holes need 2π / 4. The corners of a square meet
    // this too and are named circular, because the grid is tested later.
    if (step !== undefined && isNear(step, (2 * Math.PI) / count)) {
      return { title: `Circular pattern ${count}`, params: [counted, measured("Angle step", 360 / count, "deg")] };
    }
  }

  // Rounding lets points of one column share a value despite small noise.
  const linesAlong = (dir: Vec3): number[] => ascending(points.map((point) => roundTo(vecDot(point, dir), 3)));
  const [columns, rows] = [linesAlong(frame.u), linesAlong(frame.v)];
  const [spacing, spacing2] = [evenStep(columns, 100 * tolerance), evenStep(rows, 100 * tolerance)];
  // Each crossing of a column and a row needs its point: 3 columns and 2 rows fit 6 holes. A grid
  // turned against the frame's u and v yields more lines than that and stays a plain set.
  if (columns.length * rows.length !== count || spacing === undefined || spacing2 === undefined) return set;
  return {
    title: `Grid ${columns.length} × ${rows.length}`,
    params: [{ name: "Count", value: columns.length }, measured("Spacing", spacing), measured("Spacing 2", spacing2)],
  };
}

/**
 * A missing size keeps its empty place between the commas, so a later size cannot be mistaken for
 * an earlier one.
 */
const sizesText = (...sizes: readonly (number | undefined)[]): string =>
  sizes.map((size) => (size === undefined ? "" : roundTo(size, 4))).join(",");

/**
 * Uses the step from a to b instead of the positions, so equal outlines in different places give
 * the same text.
 */
const segmentText = (segment: Segment2D): string =>
  `${sizesText(...sub2(segment.b, segment.a))}${segment.kind === "arc" ? ` ${sizesText(segment.r)} ${segment.ccw}` : ""}`;

/** The same for features of one shape that start on one face. */
function signatureOf({ kind, rebuild, data }: Member): string {
  if (data.kind === "prism") {
    // Sorting the segments makes the signature independent of where the loop starts.
    return [kind, sizesText(data.depth, data.area), data.baseFace, ...data.loop.map(segmentText).toSorted()].join("|");
  }
  const { counterbore: bore, countersink: sink } = data;
  // The depth of a through hole is left out, so it does not keep otherwise equal through holes
  // apart.
  const depth = data.through ? undefined : data.depth;
  const sizes = sizesText(
    data.diameter,
    depth,
    bore?.diameter,
    bore?.depth,
    sink?.diameter,
    sink?.angle,
    data.drillPoint,
  );
  return [kind, sizes, data.entryFace, rebuild].join("|");
}

/**
 * For a prism, the mean of its corner points is used. It sits at the same spot in each equal
 * outline, so distances between these points are the distances between the copies.
 */
const placementOf = ({ data }: Member): { readonly point: Vec3; readonly normal: Vec3 } =>
  data.kind === "hole"
    ? { point: data.entry, normal: data.axis }
    : { point: vecMean(data.loop.map(({ a }) => planePoint(data.frame, ...a))), normal: data.frame.normal };

export function findPatterns({ looseTol }: RecognitionIndex, features: readonly Member[]): Found[] {
  const groups = groupByKey(features, (feature) => {
    const { point, normal } = placementOf(feature);
    // The height along the normal is part of the key, so the members of a group lie in one plane,
    // as the layout tests expect.
    return `${signatureOf(feature)}|${normal.map((part) => roundTo(part, 5)).join(",")}@${roundTo(vecDot(point, normal), 3)}`;
  });
  return groups.flatMap((members): Found[] => {
    const [first] = members;
    if (members.length < 2) return [];
    const points = members.map((member) => placementOf(member).point);
    const { title, params } = classifyPlacements(points, placementOf(first).normal, looseTol);
    return [
      {
        kind: "pattern",
        label: `${title} ${first.kind === "boss" ? "bosses" : `${first.kind}s`} (${first.label})`,
        faces: [],
        params,
        rebuild: members.every(({ rebuild }) => rebuild),
        handle: false,
        members: members.map(({ id }) => id),
        data: { kind: "pattern" },
      },
    ];
  });
}
