/*
 * Foretells from the body alone, before anything is built, that a fillet won't fit beside a tight
 * corner. The selected edges are first extended to smooth chains, and the radius law of each chain
 * is cut into one radius per edge. Edges that curve more tightly than their radius count as
 * corners, and the faces beside them are then measured against the contact line of the fillet.
 */
import { vecDistance, vecDot, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import { sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf } from "#kernel/library/shapes.ts";
import type { EdgeBlendOptions } from "#kernel/operations/fillet-chamfer.ts";
import { closedRamp, sliceRadiusLaw, type RadiusLaw } from "#kernel/operations/radius-law.ts";
import { endsOfEdges } from "#kernel/topology/raw-edges.ts";

import { sidesOfEdge, type EdgeSide, type FilletedBody } from "../overflow/edge-sides.ts";
import { NOISE, toSection } from "../overflow/section.ts";
import { quickChains } from "../quick-chains.ts";

/** In millimetres. */
const SAME_POINT = 1e-6;

/**
 * Whether the fillet follows the border of a flat face round a corner that is sharper than itself, and is wider than
 * that face, be it only beside the corner. The library can't build it, and may crash over it.
 */
export function overrunsAtCorner(
  body: FilletedBody,
  shape: TopoDS_Shape,
  edges: readonly number[],
  options: EdgeBlendOptions,
): boolean {
  const { oc, topology } = body;
  const { edgeGeoms, edgeFaces } = topology;
  const endsOf = (edge: number) => endsOfEdges(oc, topology, [edge]);
  const widest = Math.max(body.radius, options.size2 ?? 0);
  // Cheap way out: with no radii per edge, none exceeds the widest, so a body without a tighter
  // curve has no such corner. Straight edges count as infinitely wide.
  if (!options.radii && edgeGeoms.every(({ radius }) => (radius ?? Infinity) >= widest)) return false;

  return quickChains(oc, shape, topology, edges).some((indices) => {
    const lengths = indices.map((edge) => edgeGeoms[edge]?.length ?? 0);
    const total = lengths.reduce((sum, length) => sum + length, 0);
    const [first = [], last = []] = [indices[0] ?? -1, indices.at(-1) ?? -1].map(endsOf);
    // Two edges in a row share an end anyway, so that tells of a closed chain only from three on.
    const isClosed = indices.length > 2 && first.some((end) => isAt(last, end));
    const law = lawOf(body.radius, edges, options, indices, isClosed);
    let passed = 0;
    const parts = indices.map((edge, at) => {
      const from = passed / total;
      passed += lengths[at] ?? 0;
      // Each edge gets its share of the law by length: 10, 5 and 5 mm cover 0 to 0.5, 0.5 to 0.75
      // and 0.75 to 1. The smallest radius within counts, so a changing fillet is judged by its
      // narrowest place on that edge.
      const radii = sliceRadiusLaw(law, from, passed / total).map(([, radius]) => radius);
      return { edge, radius: Math.min(...radii) };
    });
    const corners = parts.filter(({ edge, radius }) => (edgeGeoms[edge]?.radius ?? Infinity) < radius);
    if (corners.length === 0) return false;
    const besideCorners = new Set(corners.flatMap(({ edge }) => edgeFaces[edge] ?? []));
    const cornerEnds = corners.flatMap(({ edge }) => endsOf(edge));
    return parts.some(({ edge, radius }) =>
      sidesOfEdge({ ...body, radius }, edge)
        .filter(({ face }) => besideCorners.has(face))
        .some(
          (side) =>
            side.isOverrun ||
            endsOf(edge).some(
              (end) =>
                isAt(cornerEnds, end) && side.contact !== null && widthAt(body, side, end) < side.contact - NOISE,
            ),
        ),
    );
  });
}

const isAt = (points: readonly Vec3[], end: Vec3): boolean =>
  points.some((point) => vecDistance(point, end) < SAME_POINT);

/** The radii along a chain of edges. */
function lawOf(
  radius: number,
  edges: readonly number[],
  { radii, size2 = radius }: EdgeBlendOptions,
  chain: readonly number[],
  isClosed: boolean,
): RadiusLaw {
  // The entries of radii go with edges by position, and the first one set for an edge of this
  // chain holds for all of it.
  const given = radii?.find((entry, at) => entry && chain.includes(edges[at] ?? -1)) ?? radius;
  if (typeof given === "object") return given;
  if (isClosed && size2 !== radius) return closedRamp(radius, size2);
  return [
    [0, given],
    [1, radii ? given : size2],
  ];
}

/** How wide the face is at this end of the edge. A fillet may run through holes, so these don't count. */
function widthAt({ oc, topology }: FilletedBody, { face, frame }: EdgeSide, end: Vec3): number {
  const raw = topology.faces[face];
  if (!raw) return Infinity;
  const along = (point: Vec3): number => vecDot(vecSub(point, frame.origin), frame.along);
  // Just beside the end, where the border may turn.
  const place = along(end) * (1 - 1e-3);
  const widths = edgesOf(oc, oc.BRepTools.OuterWire(raw)).flatMap((border) => {
    const points = sampleEdges(oc, [border]);
    return points.slice(1).flatMap((point, index) => {
      const before = points[index] ?? point;
      const [a, b] = [along(before) - place, along(point) - place];
      // Pieces of the border wholly on one side of the place don't cross it, and one that runs
      // across the edge there would divide by zero below.
      if (a * b > 0 || a === b) return [];
      const [from, to] = [toSection(frame, before)[1], toSection(frame, point)[1]];
      // Linear between the two points: with a = -1 and b = 3, a quarter of the way from one to the
      // other.
      return from + ((to - from) * a) / (a - b);
    });
  });
  // Leaves out the blended edge itself, at width zero. If nothing else is crossed, the result is
  // Infinity, which never counts as too narrow.
  return Math.min(...widths.filter((width) => width > SAME_POINT));
}
