import { toDegrees } from "#foundation/basics/math/angles.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAdd, vecAt, vecDot, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { DecalFeature } from "#foundation/model/feature-kinds/canvas/decal.ts";
import { imageHeightOf } from "#foundation/model/feature-kinds/canvas/placed-picture.ts";
import { frameFromNormal } from "#foundation/model/references/plane-frame.ts";
import { distanceToSegment } from "#view/picking/ray-picks.ts";

import { decalFrame, type DecalFrame } from "./decal-frame.ts";

type Start = Pick<DecalFeature, "rotation" | "offset">;

/** Where a new decal lies until the user moves it: upright, and on the face rather than in a hole of it. */
export function decalStart(decal: DecalFeature, body: ResultBody, face: ResultFace): Start {
  if (decal.projection === "cylindrical") return decal;
  const frame = decalFrame({ ...decal, rotation: 0, offset: [0, 0] }, body, face);
  if (!frame) return decal;
  const rotation = uprightTurn(frame);
  const upright = decalFrame({ ...decal, rotation, offset: [0, 0] }, body, face);
  return { rotation, offset: face.normal && upright ? offsetOntoFace(upright, decal, body, face) : [0, 0] };
}

/** Steeper faces are read from the side, all others from above or below. */
const STEEP = Math.SQRT1_2;

/** The sum is never −0. */
const toHundredths = (value: number): number => Math.round(100 * value) / 100 + 0;

/** In degrees. */
function uprightTurn({ normal, u, v }: DecalFrame): number {
  const up: Vec3 = Math.abs(normal[2]) < STEEP ? [0, 0, 1] : [0, Math.sign(normal[2]), 0];
  return toHundredths(toDegrees(Math.atan2(-vecDot(up, u), vecDot(up, v))));
}

/** Places that are tried on each side of the middle. */
const TRIED = 16;

/** The place with enough room for the picture, or else the most, that is nearest to the middle and above it. */
function offsetOntoFace(frame: DecalFrame, decal: DecalFeature, body: ResultBody, face: ResultFace): Vec2 {
  const { center, normal, u, v } = frame;
  const onPlane = (point: Vec3): Vec2 => [vecDot(vecSub(point, center), u), vecDot(vecSub(point, center), v)];
  const outline = face.edgeIndices.flatMap((index) => {
    const { segments = new Float32Array() } = body.edges[index] ?? {};
    return Array.from({ length: segments.length / 6 }, (_, at): readonly [Vec2, Vec2] => [
      onPlane(vecAt(segments, 2 * at)),
      onPlane(vecAt(segments, 2 * at + 1)),
    ]);
  });
  if (outline.length === 0 || roomAt([0, 0], outline) > 0) return [0, 0];

  const reach = Math.max(...outline.flat(2).map(Math.abs));
  const enough = Math.hypot(decal.width, imageHeightOf(decal)) / 2;
  let best: Vec2 = [0, 0];
  let bestWorth = -Infinity;
  for (let row = -TRIED; row <= TRIED; row += 1) {
    for (let column = -TRIED; column <= TRIED; column += 1) {
      const place: Vec2 = [(column * reach) / TRIED, (row * reach) / TRIED];
      const room = roomAt(place, outline);
      const detour = Math.hypot(...place) + Math.abs(place[0]) - place[1] / 2;
      const worth = Math.min(room, enough) - (0.1 * enough * detour) / reach;
      if (room > 0 && worth > bestWorth) [best, bestWorth] = [place, worth];
    }
  }
  const shift = vecAdd(vecScale(u, best[0]), vecScale(v, best[1]));
  const axes = frameFromNormal(normal, center);
  return [toHundredths(vecDot(shift, axes.u)), toHundredths(vecDot(shift, axes.v))];
}

/** How far a place on the face is from its outline; negative beside the face and in its holes. */
function roomAt(place: Vec2, outline: readonly (readonly [Vec2, Vec2])[]): number {
  const [x, y] = place;
  let nearest = Infinity;
  let isInside = false;
  for (const [a, b] of outline) {
    nearest = Math.min(nearest, distanceToSegment(place, a, b));
    if (a[1] > y !== b[1] > y && x < a[0] + ((y - a[1]) * (b[0] - a[0])) / (b[1] - a[1])) isInside = !isInside;
  }
  return isInside ? nearest : -nearest;
}
