import { angleOf } from "#foundation/basics/math/direction.ts";
import type { Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAcross, vecAt, vecCross, vecDot, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { DecalFeature } from "#foundation/model/feature-kinds/canvas/decal.ts";
import { imageHeightOf } from "#foundation/model/feature-kinds/canvas/placed-picture.ts";

import { decalFace, decalFrame, type DecalFrame } from "./decal-frame.ts";
import type { RoundFace } from "./round-face.ts";

/** Triangles of the body's mesh, three vertices each, and where in the picture they lie. */
export interface DecalMesh {
  readonly vertices: Uint32Array;
  readonly uvs: Float32Array;
}

/** In millimetres from the middle of the picture, along its right and its top. */
type Unroll = (points: readonly Vec3[], normal: Vec3, isOwnFace: boolean) => readonly Vec2[] | null;

/** The part of the body's surface under the decal; null when there is none. */
export function decalMesh(decal: DecalFeature, evaluation: Pick<EvaluationResult, "bodies">): DecalMesh | null {
  const found = decalFace(decal, evaluation);
  const frame = found && decalFrame(decal, found.body, found.face);
  if (!frame) return null;
  const { mesh, faces } = found.body;
  const [width, height] = [decal.width, imageHeightOf(decal)];
  const unroll = frame.around ? unrollAround(frame, frame.around, decal.offset[0]) : projectOnto(frame);

  const vertices: number[] = [];
  const uvs: number[] = [];
  for (const face of decal.wrap ? faces : [found.face]) {
    const end = face.triangleStart + face.triangleCount;
    for (let triangle = face.triangleStart; triangle < end; triangle += 1) {
      const indices = mesh.indices.subarray(3 * triangle, 3 * triangle + 3);
      const corners = [...indices].map((vertex) => vecAt(mesh.positions, vertex));
      const [a, b, c] = corners;
      if (!a || !b || !c) continue;
      const normal = vecNormalize(vecCross(vecSub(b, a), vecSub(c, a)));
      const places = unroll(corners, normal, face === found.face)?.map(([x, y]): Vec2 => [
        x / width + 0.5,
        0.5 - y / height,
      ]);
      if (!places || liesBeside(places)) continue;
      vertices.push(...indices);
      uvs.push(...places.flat());
    }
  }
  return vertices.length > 0 ? { vertices: new Uint32Array(vertices), uvs: new Float32Array(uvs) } : null;
}

/** Three numbers for each vertex of the decal, from a mesh with the same triangles: a pose moves its body, and the decal too. */
export function decalPositions({ vertices }: DecalMesh, positions: Float32Array): Float32Array {
  const taken = new Float32Array(3 * vertices.length);
  for (const [index, vertex] of vertices.entries()) {
    taken.set(positions.subarray(3 * vertex, 3 * vertex + 3), 3 * index);
  }
  return taken;
}

const liesBeside = (places: readonly Vec2[]): boolean =>
  [0, 1].some((axis) => {
    const values = places.map((place) => place[axis] ?? 0);
    return values.every((value) => value < 0) || values.every((value) => value > 1);
  });

const EDGE_ON = 1e-9;

const projectOnto =
  ({ center, normal: towards, u, v }: DecalFrame): Unroll =>
  (points, normal) =>
    vecDot(normal, towards) > EDGE_ON
      ? points.map((point) => [vecDot(vecSub(point, center), u), vecDot(vecSub(point, center), v)])
      : null;

/** The sine of the slope from which a neighbour counts as an end of the ring, and not as its side. */
const STEEP = 0.5;

function unrollAround(
  { center, u, v }: DecalFrame,
  { point: onAxis, dir, radius, convex }: RoundFace,
  offset: number,
): Unroll {
  const middle = vecNormalize(vecAcross(vecSub(center, onAxis), dir));
  const side = vecCross(dir, middle);
  const [ux, uy, vx, vy] = [vecDot(u, side), vecDot(u, dir), vecDot(v, side), vecDot(v, dir)];
  return (points, normal, isOwnFace) => {
    const [first] = points;
    if (!first) return null;
    // The inside of a tube is no neighbour of its outside.
    const outward = vecDot(normal, vecSub(first, onAxis)) - vecDot(normal, dir) * vecDot(vecSub(first, onAxis), dir);
    if (!isOwnFace && (Math.abs(vecDot(normal, dir)) > STEEP || outward > 0 !== convex)) return null;
    const around = points.map((point) => {
      const fromAxis = vecSub(point, onAxis);
      return angleOf([vecDot(fromAxis, middle), vecDot(fromAxis, side)]) * radius - offset;
    });
    // Opposite the picture, where the angle jumps.
    if (Math.max(...around) - Math.min(...around) > Math.PI * radius) return null;
    return points.map((point, index) => {
      const [s, a] = [around[index] ?? 0, vecDot(vecSub(point, center), dir)];
      return [s * ux + a * uy, s * vx + a * vy];
    });
  };
}
