import { angleOf } from "#foundation/basics/math/direction.ts";
import { cross2, dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { circleThrough3 } from "#foundation/geometry/curves/circle-through-3.ts";
import { edgeCourse } from "#foundation/model/evaluation/edge-points.ts";
import type { ResultBody, ResultEdge } from "#foundation/model/evaluation/result-body.ts";
import { frameFromNormal, planeCoordinates, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";

import type { DrawingEntity } from "./drawing-entity.ts";

/** The edges of a planar face, in the coordinates that a sketch on it has. Fails with a message for the user. */
export function faceOutlineToDrawingEntities(
  { faces, edges }: Pick<ResultBody, "faces" | "edges">,
  faceIndex: number,
): readonly DrawingEntity[] {
  const face = faces[faceIndex];
  if (!face) throw new Error("Face not found");
  if (face.surface !== "plane" || !face.normal) throw new Error("Only planar faces can be exported as a DXF outline");
  const frame = frameFromNormal(face.normal, face.centroid);
  const entities = face.edgeIndices.flatMap((index) => {
    const edge = edges[index];
    return edge && edge.segments.length >= 6 ? [edgeEntity(edge, pointsInPlane(edge, frame))] : [];
  });
  if (entities.length === 0) throw new Error("The face has no boundary edges to export");
  return entities;
}

const pointsInPlane = ({ segments }: ResultEdge, frame: PlaneFrame): readonly Vec2[] =>
  edgeCourse(segments).map((point) => {
    const { u, v } = planeCoordinates(frame, point);
    return [u, v];
  });

function edgeEntity(edge: ResultEdge, points: readonly Vec2[]): DrawingEntity {
  const pointAt = (share: number): Vec2 => points[Math.floor(points.length * share)] ?? points.at(-1) ?? [0, 0];
  const [first, middle, last] = [pointAt(0), pointAt(1 / 2), pointAt(1)];
  if (edge.curve === "line") return { kind: "line", a: first, b: last };
  const isClosed = dist2(first, last) <= 1e-6;
  const fit = isClosed ? circleThrough3(first, pointAt(1 / 3), pointAt(2 / 3)) : circleThrough3(first, middle, last);
  if (edge.curve !== "circle" || !fit) return { kind: "polyline", points, bulges: points.map(() => 0), closed: false };
  if (isClosed) return { kind: "circle", center: fit.c, radius: edge.radius ?? fit.r };

  // The points are rounded, and on a flat arc that moves the centre far: with the exact radius around it, the arc would
  // miss the ends of its neighbours.
  const radius = edge.radius !== null && Math.abs(edge.radius - fit.r) <= 1e-5 ? edge.radius : fit.r;
  const [start, end] = cross2(sub2(middle, first), sub2(last, middle)) < 0 ? [last, first] : [first, last];
  return { kind: "arc", center: fit.c, radius, start: angleOf(sub2(start, fit.c)), end: angleOf(sub2(end, fit.c)) };
}
