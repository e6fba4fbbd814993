import { dist2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecAt, vecDistance, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { LineCurve } from "#foundation/geometry/curves/curve.ts";
import { circleCentre } from "#foundation/model/evaluation/circle-centre.ts";
import { edgeEnds } from "#foundation/model/evaluation/edge-points.ts";
import type { ResultBody, ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import { planeCoordinates, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import type { BodyPointKind } from "./sketch-snap.ts";
import { targetGrid, type NearTargets } from "./target-grid.ts";

/** For each body: beyond it, a scanned part would hold up every move of the pointer. */
const FAR_EDGE_SEGMENT_BUDGET = 4000;
const ON_PLANE_TOLERANCE = 0.001;

interface BodyPoint {
  readonly pos: Vec2;
  readonly kind: BodyPointKind;
}

/** What of the bodies a sketch may snap to, as seen square onto its plane. */
export interface BodySnapSet {
  readonly pointsNear: NearTargets<BodyPoint>;
  readonly farEdgesNear: NearTargets<LineCurve>;
}

type Edges = Pick<ResultBody, "edges">;

/** Only in a parallel view are edges behind the plane seen where they project. */
export function bodySnapPoints(
  bodies: readonly Edges[],
  frame: PlaneFrame,
  { orthographic }: { readonly orthographic: boolean },
): BodySnapSet {
  const points = new Map<string, BodyPoint>();
  for (const edge of bodies.flatMap(({ edges }) => edges)) {
    for (const [kind, point] of pointsOfEdge(edge)) {
      const pos = onPlane(frame, point);
      const key = `${kind} ${Math.round(pos[0] * 1e4)} ${Math.round(pos[1] * 1e4)}`;
      if (!points.has(key)) points.set(key, { pos, kind });
    }
  }
  const farEdges = orthographic ? bodies.flatMap((body) => farEdgesOf(body, frame)) : [];
  return {
    pointsNear: targetGrid([...points.values()], ({ pos }) => [pos]),
    farEdgesNear: targetGrid(farEdges, ({ a, b }) => [a, b]),
  };
}

/** Without the noise of the mesh's single precision. */
function onPlane(frame: PlaneFrame, point: Vec3): Vec2 {
  const { u, v } = planeCoordinates(frame, point);
  return [Math.round(u * 1e5) / 1e5, Math.round(v * 1e5) / 1e5];
}

function* pointsOfEdge(edge: ResultEdge): Generator<readonly [BodyPointKind, Vec3]> {
  if (edge.segments.length < 6) return;
  const ends = edgeEnds(edge.segments);
  const centre = circleCentre(edge);
  if (centre) yield ["circleCenter", centre];
  // Where a full circle begins is no point that people see.
  if (edge.curve === "circle" && vecDistance(...ends) < 1e-6) return;
  for (const end of ends) yield ["vertex", end];
  if (edge.curve === "line") yield ["edgeMidpoint", edge.midpoint];
}

function farEdgesOf({ edges }: Edges, frame: PlaneFrame): readonly LineCurve[] {
  const isOnPlane = (point: Vec3) => Math.abs(vecDot(vecSub(point, frame.origin), frame.normal)) <= ON_PLANE_TOLERANCE;
  const pieces: LineCurve[] = [];
  for (const { segments, midpoint } of edges) {
    if ([...edgeEnds(segments), midpoint].every(isOnPlane)) continue;
    for (let index = 0; 3 * index + 5 < segments.length; index += 2) {
      if (pieces.length === FAR_EDGE_SEGMENT_BUDGET) return pieces;
      const [a, b] = [onPlane(frame, vecAt(segments, index)), onPlane(frame, vecAt(segments, index + 1))];
      if (dist2(a, b) >= 1e-9) pieces.push({ kind: "line", a, b });
    }
  }
  return pieces;
}
