import type { Vec3 } from "#foundation/basics/math/vec3.ts";

import type { EvaluatedProfile, EvaluatedSketch } from "./evaluated-sketch.ts";
import { boundsOfPoints, joinBounds } from "./join-bounds.ts";
import { outlineBounds } from "./outline-bounds.ts";
import type { Bounds } from "./visible-bounds.ts";

/** Polylines in one list: a drawing may have thousands. */
export interface JoinedSegments {
  /** Six numbers for each piece between two neighbours. */
  readonly segments: Float32Array;
  /** For each piece the place of its polyline. */
  readonly localIndex: Float32Array;
}

/** The triangles of all regions, in their order, and for each corner the place of its region. */
export interface FillMesh {
  readonly positions: Float32Array;
  readonly indices: Uint32Array;
  readonly localIndex: Float32Array;
}

/** All of a sketch, as it is drawn and hit. */
export interface SketchShapes {
  readonly curves: JoinedSegments;
  readonly fill: FillMesh;
  /** Null for an empty sketch. */
  readonly bounds: Bounds | null;
}

const known = new WeakMap<EvaluatedSketch, SketchShapes>();

export function sketchShapes(sketch: EvaluatedSketch): SketchShapes {
  const shapes = known.get(sketch) ?? makeSketchShapes(sketch);
  known.set(sketch, shapes);
  return shapes;
}

/** For shapes that were made in another thread. */
export const keepSketchShapes = (sketch: EvaluatedSketch, shapes: SketchShapes): void => void known.set(sketch, shapes);

export function makeSketchShapes({ curves, profiles }: EvaluatedSketch): SketchShapes {
  const boxes = [
    ...profiles.flatMap((profile) => outlineBounds(profile) ?? []),
    ...curves.flatMap(({ points }) => boundsOfPoints(points) ?? []),
  ];
  return {
    curves: joinedSegments(curves.map(({ points }) => points)),
    fill: fillMesh(profiles),
    bounds: joinBounds(boxes),
  };
}

export function joinedSegments(lines: readonly (readonly Vec3[])[]): JoinedSegments {
  const count = lines.reduce((sum, points) => sum + Math.max(0, points.length - 1), 0);
  const segments = new Float32Array(6 * count);
  const localIndex = new Float32Array(count);
  let piece = 0;
  for (const [index, points] of lines.entries()) {
    let before: Vec3 | undefined;
    for (const point of points) {
      if (before) {
        const at = 6 * piece;
        segments[at] = before[0];
        segments[at + 1] = before[1];
        segments[at + 2] = before[2];
        segments[at + 3] = point[0];
        segments[at + 4] = point[1];
        segments[at + 5] = point[2];
        localIndex[piece++] = index;
      }
      before = point;
    }
  }
  return { segments, localIndex };
}

function fillMesh(profiles: readonly EvaluatedProfile[]): FillMesh {
  const positions = new Float32Array(profiles.reduce((sum, { triangles }) => sum + triangles.length, 0));
  const localIndex = new Float32Array(positions.length / 3);
  let at = 0;
  for (const [index, { triangles }] of profiles.entries()) {
    positions.set(triangles, at);
    localIndex.fill(index, at / 3, (at + triangles.length) / 3);
    at += triangles.length;
  }
  return { positions, indices: Uint32Array.from(localIndex, (_, corner) => corner), localIndex };
}
