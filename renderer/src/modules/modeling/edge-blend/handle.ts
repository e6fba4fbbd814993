import {
  vecAcross,
  vecAdd,
  vecLength,
  vecMidpoint,
  vecNormalize,
  vecSub,
  type Vec3,
} from "#foundation/basics/math/vec3.ts";
import { findEdge, findFace } from "#foundation/model/evaluation/find-topology.ts";
import type { ResultBody, ResultEdge } from "#foundation/model/evaluation/result-body.ts";

import type { SizePlace } from "../active-tools/size-arrow.ts";

import { blendSnapValues, flatNeighbours } from "./snap-values.ts";
import type { BlendTool } from "./state.ts";

/** An arrow out of the first edge. Edges by rule have no first, so the value stands at the rule's face or body. */
export function blendSizePlace(tool: BlendTool, body: ResultBody): SizePlace {
  const [first] = tool.edges;
  const edge = first && findEdge(body, first.key);
  if (!edge) {
    const rule = tool.rules?.[0];
    const face = rule?.kind === "faceEdges" ? findFace(body, rule.face.key) : undefined;
    return { base: face?.centroid ?? vecMidpoint(body.min, body.max) };
  }
  // What the other sizes measure isn't the distance along a face.
  const isPlainSize = tool.blend === "chamfer" || (tool.sizeMode !== "chord" && tool.continuity !== "g2");
  return {
    base: edge.midpoint,
    dir: outOfEdge(body, edge),
    snapValues: isPlainSize ? () => blendSnapValues(tool, body) : undefined,
  };
}

/** Midway between the faces beside the edge, or else away from the middle of the body. */
function outOfEdge(body: ResultBody, edge: ResultEdge): Vec3 {
  const sides = flatNeighbours(body, edge);
  const between = sides ? vecAdd(sides[0].normal, sides[1].normal) : ([0, 0, 0] as const);
  if (vecLength(between) > 1e-6) return vecNormalize(between);
  const away = vecSub(edge.midpoint, vecMidpoint(body.min, body.max));
  const across = edge.direction ? vecAcross(away, edge.direction) : away;
  return vecLength(across) > 1e-6 ? vecNormalize(across) : [0, 0, 1];
}
