import { vecAt, vecCross, vecDot, vecNormalize, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { findEdge } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import { roundToStep } from "#view/handles/round-to-step.ts";

import type { SizeValue } from "../active-tools/size-arrow.ts";

import type { BlendTool } from "./state.ts";

const PRECISION_MM = 0.001;
const SAME_PLACE = 1e-4;

/** The faces beside an edge; null unless there are two flat ones. */
export function flatNeighbours(
  { faces }: ResultBody,
  { faceIndices }: ResultEdge,
): readonly [ResultFace & { readonly normal: Vec3 }, ResultFace & { readonly normal: Vec3 }] | null {
  const [first, second, third] = faceIndices.map((index) => faces[index]);
  if (!first?.normal || !second?.normal || third) return null;
  return [
    { ...first, normal: first.normal },
    { ...second, normal: second.normal },
  ];
}

/** How far a face reaches from a point along a direction. */
function reach(
  { mesh, edges }: ResultBody,
  { triangleStart, triangleCount, edgeIndices }: ResultFace,
  from: Vec3,
  dir: Vec3,
): number {
  const start = vecDot(from, dir);
  let farthest = 0;
  for (let at = 3 * triangleStart; at < 3 * (triangleStart + triangleCount); at += 1) {
    const s = vecDot(vecAt(mesh.positions, mesh.indices[at] ?? 0), dir);
    farthest = Math.max(farthest, Math.abs(s - start));
  }
  // The edge there is exact, the mesh is not: a blend that is larger than half a plate by its noise fails.
  const atEdges = edgeIndices.map((index) => Math.abs(vecDot(edges[index]?.midpoint ?? from, dir) - start));
  return atEdges.find((distance) => Math.abs(distance - farthest) < SAME_PLACE) ?? roundToStep(farthest, PRECISION_MM);
}

/** The sizes at which a blend takes up a whole face beside it, or half of it. */
export function blendSnapValues({ edges, blend }: BlendTool, body: ResultBody): readonly SizeValue[] {
  return edges.flatMap(({ key }) => {
    const edge = findEdge(body, key);
    const direction = edge?.curve === "line" ? edge.direction : null;
    const sides = edge && flatNeighbours(body, edge);
    if (!edge || !direction || !sides) return [];
    const angle = Math.PI - Math.acos(Math.max(-1, Math.min(1, vecDot(sides[0].normal, sides[1].normal))));
    if (angle < 0.001 || angle > Math.PI - 0.001) return [];
    const factor = blend === "chamfer" ? 1 : Math.tan(angle / 2);
    return sides.flatMap((face): readonly SizeValue[] => {
      const width = reach(body, face, edge.midpoint, vecNormalize(vecCross(face.normal, direction)));
      if (width < PRECISION_MM) return [];
      const whole = width * factor;
      const from = { ref: { bodyId: body.id, faceKey: face.key }, anchor: face.centroid };
      return [
        { value: roundToStep(whole, 1e-9), label: "Across the face", ...from },
        { value: roundToStep(whole / 2, 1e-9), label: "Half the face", ...from },
      ];
    });
  });
}
