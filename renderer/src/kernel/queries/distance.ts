import type { TopoDS_Shape } from "../library/oc.ts";
import { vertexAt } from "../library/shape-distance.ts";
import type { DistanceResult, DistanceTarget } from "../protocol/measuring.ts";
import type { RebuiltModel } from "../session/model-operations.ts";

import { nearestBetween } from "./nearest-between.ts";
import { queriedBody } from "./queried-body.ts";

function shapeOf(model: RebuiltModel, target: DistanceTarget): TopoDS_Shape {
  const { oc, topologyOf, edgeKeysOf } = model.context;
  if (target.kind === "point") return vertexAt(oc, target.point);
  const body = queriedBody(model, target.bodyId);
  if (target.kind === "body") return body.shape;
  const { faces, edges } = topologyOf(body.shape);
  if (target.kind === "edge") {
    const edge = edges[edgeKeysOf(body).indexOf(target.edgeKey)];
    if (!edge) throw new Error(`Missing edge "${target.edgeKey}"`);
    return edge;
  }
  const { faceKey } = target;
  const face = faces[body.faces.findIndex(({ key, aliases }) => key === faceKey || aliases.includes(faceKey))];
  if (!face) throw new Error(`Missing face "${faceKey}"`);
  return face;
}

export function measureDistance(model: RebuiltModel, a: DistanceTarget, b: DistanceTarget): DistanceResult {
  const { distance, pointA, pointB } = nearestBetween(model.context.oc, shapeOf(model, a), shapeOf(model, b));
  return { distance, pointA, pointB };
}
