import { dist2, sub2, type Vec2 } from "#foundation/basics/math/vec2.ts";
import { vecDistance, vecDot, vecNormalize, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { DraftItem } from "#kernel/direct/draft/draft-faces.ts";
import { circleOfEdge, type CircleInSpace } from "#kernel/library/geometry/circle-of-edge.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { rawEdges } from "#kernel/topology/raw-edges.ts";

import { farEdgeOf, shortCylinderAt, sidesOfEdge, type EdgeSide, type FilletedBody } from "./edge-sides.ts";
import { misfit } from "./fillet-overflow-error.ts";
import {
  contactDistance,
  fromSection,
  lineThrough,
  meetings,
  NOISE,
  sectionOfFace,
  toSection,
  wholeCircle,
} from "./section.ts";

/** Where an edge lies, whatever its ends. */
export type EdgePlace =
  | { readonly kind: "line"; readonly point: Vec3; readonly direction: Vec3 }
  | ({ readonly kind: "circle" } & CircleInSpace);

export interface CliffEdge {
  /** Leans the face that the fillet runs over so far that the fillet ends exactly at its far side. */
  readonly tilt: DraftItem | null;
  /** Where the edge lies after that. */
  readonly place: EdgePlace;
}

const SMALLEST_RADIUS = 0.001;
const SMALLEST_PART = 1e-6;

export function cliffEdge(body: FilletedBody, edge: number): CliffEdge {
  const { midpoint, direction, curve } = body.topology.edgeGeoms[edge] ?? {};
  if (curve === "circle") return coneTilt(body, edge) ?? { tilt: null, place: circlePlace(body, edge) };
  if (!midpoint || !direction) return misfit("the cliff needs straight or circular edges");
  const overrun = sidesOfEdge(body, edge).find(({ isOverrun }) => isOverrun);
  return overrun ? planeTilt(body, overrun) : { tilt: null, place: { kind: "line", point: midpoint, direction } };
}

function circlePlace({ oc, topology }: FilletedBody, edge: number): EdgePlace {
  const raw = topology.edges[edge];
  const circle = raw && circleOfEdge(oc, raw);
  return circle ? { kind: "circle", ...circle } : misfit("a round edge whose circle cannot be read");
}

function planeTilt(body: FilletedBody, side: EdgeSide): CliffEdge {
  const { faces, radius } = body;
  const { face, other, frame, behind } = side;
  // The whole face leans, and would cut the deeper into the body the further it extends there.
  if (behind > SMALLEST_PART) return misfit("the cliff tilt turns the face over");
  const kept = faces[other];
  const keptLine = kept && sectionOfFace(frame, kept);
  if (!keptLine) return misfit("the kept face is neither planar nor a cylinder along the edge");
  const farEdge = farEdgeOf(body, side);
  if (!farEdge) return misfit("the face runs over a cliff edge that is not straight and parallel");

  const cliff = toSection(frame, farEdge.midpoint);
  const centres = sectionOfFace(frame, kept, radius);
  const candidates = centres ? meetings(centres, wholeCircle(cliff, radius)).filter(([out]) => out < NOISE) : [];
  const centre = nearest(candidates, [-radius, contactDistance(frame, kept, radius) ?? 0]);
  if (!centre) return misfit("the cliff edge is beyond the ball");
  const corner = nearest(meetings(lineThrough(cliff, sub2(cliff, centre)), keptLine), [0, 0]);
  if (!corner) return misfit("the cliff plane does not meet the kept face");

  const [outwards, backwards] = [corner[0] - cliff[0], cliff[1] - corner[1]];
  if (backwards <= SMALLEST_PART) return misfit("the cliff tilt turns the face over");
  const pull = vecScale(frame.across, -1);
  const neutralPoint = fromSection(frame, cliff);
  return {
    tilt: { index: face, pull, neutralPoint, angle: -Math.atan2(outwards, backwards) },
    place: { kind: "line", point: fromSection(frame, corner), direction: frame.along },
  };
}

const nearest = (points: readonly Vec2[], to: Vec2): Vec2 | undefined =>
  points.toSorted((a, b) => dist2(a, to) - dist2(b, to))[0];

/** Makes a cone of a cylinder that ends before the fillet does; null when there is none beside the edge. */
function coneTilt(body: FilletedBody, edge: number): CliffEdge | null {
  const { faces, radius } = body;
  const short = shortCylinderAt(body, edge);
  const { id } = (short && faces[short.face]) ?? {};
  const normal = short && faces[short.other]?.normal;
  if (!short || id?.type !== "cylinder" || !normal) return null;
  const { rim, farRim, face } = short;
  if (1 - Math.abs(vecDot(normal, rim.axis)) > SMALLEST_PART) return null;

  // Seen in a plane through the axis: into the material from the cylinder, and from the plane.
  const depthOf = (point: Vec3): number => vecDot(vecSub(point, rim.centre), vecScale(normal, -1));
  const length = depthOf(farRim.centre);
  // The whole face leans, and would lean the further out the further it goes on, as the side of a boss does.
  const border = rawEdges(body.topology, body.topology.faceEdges[face] ?? []);
  if (sampleEdges(body.oc, border).some((point) => depthOf(point) > length + SMALLEST_PART)) {
    return misfit("the cliff tilt turns the face over");
  }
  const side = id.convex ? -1 : 1;
  const inset = side * (farRim.radius - rim.radius);
  const square = radius ** 2 - (radius - length) ** 2;
  if (square < 0) return misfit("the cliff circle is beyond the ball");
  const aside = Math.sqrt(square);
  if (aside < NOISE) return misfit("the cliff cone does not meet the kept face");
  const newRadius = rim.radius + side * (inset + (length * (radius - length)) / aside);
  if (newRadius <= SMALLEST_RADIUS) return misfit("the cliff closes the round face");

  const angle = side * Math.atan2(newRadius - farRim.radius, vecDistance(rim.centre, farRim.centre));
  const pull = vecNormalize(vecSub(rim.centre, farRim.centre));
  return {
    tilt: { index: face, pull, neutralPoint: farRim.centre, angle },
    place: { kind: "circle", centre: rim.centre, axis: rim.axis, radius: newRadius },
  };
}
