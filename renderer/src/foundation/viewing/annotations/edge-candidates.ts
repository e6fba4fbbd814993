import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import type { ResultEdge } from "#foundation/model/evaluation/result-body.ts";

import { clipLineToGrid, pointBetween } from "../raster/clip-line.ts";
import { clipSegment, segmentsOf, type Segment } from "../raster/clip-segment.ts";
import { toGridPoint, type GridCamera, type GridPoint } from "../raster/grid-camera.ts";
import { faceOfSurface } from "../raster/pixel-grid.ts";

import type { LabelCandidate } from "./place-labels.ts";
import type { SeenSurfaces } from "./seen-surfaces.ts";

/** Shorter stretches are too small to tell what is meant. */
const LEAST_SAMPLES = 6;
/** How far behind its faces an edge may lie, for rounding. */
const ON_FACE = 0.002;

/** The edges that are seen, each with the places along it, from the middle outwards. */
export function edgeCandidates(seen: SeenSurfaces, camera: GridCamera): readonly LabelCandidate[] {
  const { bodies, starts, pixelArea, toPicture, cutOnly } = seen;
  if (cutOnly) return [];
  return bodies.flatMap(({ id: bodyId, edges }, index) => {
    const start = starts[index] ?? 0;
    return edges.flatMap((edge): readonly LabelCandidate[] => {
      const ownFaces = edge.faceIndices.map((face) => start + face);
      const places = samplesOf(edge, seen, camera)
        .filter((sample) => isSeen(sample, ownFaces, seen))
        .map(([x, y]) => toPicture(Math.floor(x), Math.floor(y)));
      if (places.length < LEAST_SAMPLES) return [];
      const item = {
        kind: "edge",
        bodyId,
        key: edge.key,
        visible: Math.round(places.length * Math.sqrt(pixelArea)),
      } as const;
      return [{ item, findPlace: (fits) => fromTheMiddle(places).find(fits) ?? null }];
    });
  });
}

function fromTheMiddle(places: readonly Vec2[]): readonly Vec2[] {
  const middle = Math.floor(places.length / 2);
  return places
    .map((place, index) => ({ place, distance: Math.abs(index - middle) }))
    .toSorted((a, b) => a.distance - b.distance)
    .map(({ place }) => place);
}

/** Along the whole edge, a pixel apart, as far as it lies on the grid. */
function samplesOf({ segments }: ResultEdge, { grid, clip }: SeenSurfaces, camera: GridCamera): readonly GridPoint[] {
  const samples: GridPoint[] = [];
  const planes = [clip, camera.nearPlane].filter((plane) => plane !== null);
  for (const segment of segmentsOf(segments)) {
    const kept = planes.reduce<Segment | null>((rest, plane) => rest && clipSegment(rest, plane), segment);
    const line = kept && clipLineToGrid(toGridPoint(camera, kept[0]), toGridPoint(camera, kept[1]), grid, 0);
    if (!line) continue;
    const [from, to] = line;
    const count = Math.max(1, Math.ceil(Math.hypot(to[0] - from[0], to[1] - from[1])));
    for (let step = 0; step <= count; step += 1) {
      const sample = pointBetween(from, to, step / count);
      const last = samples.at(-1);
      // Round edges are made of segments that may be shorter than a pixel.
      if (!last || Math.hypot(sample[0] - last[0], sample[1] - last[1]) > 0.99) samples.push(sample);
    }
  }
  return samples.filter(([x, y]) => x < grid.width && y < grid.height);
}

/**
 * An edge is seen where one of its own faces is, right beside it and no nearer. A face can hide its own edge, as the
 * front of a rod hides the back of its rim.
 */
function isSeen([x, y, depth]: GridPoint, ownFaces: readonly number[], { grid }: SeenSurfaces): boolean {
  const { width, height, ids, depths } = grid;
  const [column, row] = [Math.floor(x), Math.floor(y)];
  return ownFaces.some((face) => {
    let [nearest, farthest] = [Infinity, -Infinity];
    for (let down = Math.max(0, row - 1); down <= Math.min(height - 1, row + 1); down += 1) {
      for (let across = Math.max(0, column - 1); across <= Math.min(width - 1, column + 1); across += 1) {
        const at = down * width + across;
        if (faceOfSurface(ids[at] ?? 0) !== face) continue;
        nearest = Math.min(nearest, depths[at] ?? 0);
        farthest = Math.max(farthest, depths[at] ?? 0);
      }
    }
    // The face slopes on towards the edge as it does between these pixels.
    return depth <= farthest + (farthest - nearest) + ON_FACE;
  });
}
