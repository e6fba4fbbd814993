import { transformDirectionBy, transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import { convexityOfEdge } from "#kernel/measures/edge-convexity.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import { areParallel } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";

import { detectRoundFeature, type Opening, type RoundFeature } from "./detect-round-feature.ts";
import { roundWallAt, type RoundWall } from "./round-wall.ts";

/** A hole that opens in the top of a boss or the floor of a recess, such as the one for its screw. */
export interface HoleInEnd {
  /** The base key of one of its walls. */
  readonly key: string;
  readonly hole: RoundFeature;
  /** The side of the hole that opens there. */
  readonly mouth: 0 | 1;
}

export function holesInEnds(edit: BodyEdit, wall: RoundWall): readonly HoleInEnd[] {
  const found: HoleInEnd[] = [];
  const seen = new Set(wall.faces);
  const visit = (index: number, end: number): void => {
    if (seen.has(index)) return;
    const next = roundWallAt(edit, index);
    const hole = next && !next.convex && detectRoundFeature(edit, index);
    const mouth = next?.rims.findIndex(({ across, isCircle }) => isCircle && across.includes(end)) ?? -1;
    if (!hole || (mouth !== 0 && mouth !== 1) || !hole.openings[mouth]) return;
    for (const face of hole.segments.flatMap(({ faces }) => faces)) seen.add(face);
    found.push({ key: edit.keyAt(index), hole, mouth });
  };
  for (const end of endsOf(edit, wall)) for (const index of adjacentFaceIndices(edit.topology, end)) visit(index, end);
  return found;
}

/** The flat faces that close the wall, or the walls that carry it on: not those that it stands on or opens in. */
function endsOf(edit: BodyEdit, start: RoundWall): readonly number[] {
  const ends = new Set<number>();
  const walls = [start];
  const passed = new Set(start.faces);
  for (const { axis, convex, rims } of walls) {
    for (const { across, edges, isCircle } of rims) {
      const [beyond, another] = across;
      const own = convex ? "convex" : "concave";
      const closes = edges.every((edge) => convexityOfEdge(edit.context, edit.body, edge) === own);
      if (beyond === undefined || another !== undefined || !isCircle || !closes) continue;
      const { normal } = edit.faceAt(beyond).geom;
      if (normal && areParallel(normal, axis.dir)) ends.add(beyond);
      for (const index of normal ? adjacentFaceIndices(edit.topology, beyond) : [beyond]) {
        const next = passed.has(index) ? null : roundWallAt(edit, index, axis);
        if (next?.convex !== convex) continue;
        for (const face of next.faces) passed.add(face);
        walls.push(next);
      }
    }
  }
  return [...ends];
}

/** The hole as it is to be made again once the end in which it opens has moved. */
export function withMovedMouth({ hole, mouth }: HoleInEnd, placement: RigidTransform): RoundFeature {
  const move = (opening: Opening | null, side: number): Opening | null =>
    opening?.plane && side === mouth
      ? {
          ...opening,
          plane: {
            point: transformPointBy(placement, opening.plane.point),
            normal: transformDirectionBy(placement, opening.plane.normal),
          },
        }
      : opening;
  const [low, high] = hole.openings;
  return { ...hole, openings: [move(low, 0), move(high, 1)] };
}
