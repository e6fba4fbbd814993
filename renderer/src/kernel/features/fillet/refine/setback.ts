/*
 * Shortens the strips of a fillet so that they stop at a set distance before the corner faces they
 * run into. For each strip it finds the stops, has both sides split there, draws a new end between
 * the new vertices and builds the strip's face anew from the kept parts. The new ends and the
 * pieces cut off the sides are gathered as borders of the corners.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { cornerOf } from "./cross-section.ts";
import { drawStripEnd } from "./draw-strip-end.ts";
import { edgeTrack } from "./edge-track.ts";
import { faceWithEdges } from "./replace-edges.ts";
import { type RoundedFaces, type RoundedStrip } from "./rounded-strips.ts";
import { splitSide, type Stop } from "./split-side.ts";
import type { CornerBorder, StripChanges } from "./strip-changes.ts";
import type { StripSurface } from "./strip-surface.ts";

type Services = Pick<KernelContext, "oc" | "fail">;

const STEPS = 64;

/** Cuts all strips off at the distance from the corners at their ends, on top of the earlier changes. */
export function setStripsBack(
  services: Services,
  after: TopologyIndex,
  { strips, corners }: RoundedFaces,
  earlier: StripChanges,
  distance: number,
): StripChanges {
  const faces = new Map(earlier.faces);
  const replaced = new Map(earlier.replaced);
  const cornerBorders: CornerBorder[] = [];
  for (const strip of strips) {
    const stops = findStops(services, after, strip, corners, distance);
    if (stops.length === 0) continue;
    const [first, second] = strip.sides.map((side) => splitSide(services, after, strip, side, stops));
    if (!first || !second) continue;

    const surface = earlier.surfaces.get(strip.face);
    // The strip's own face takes just the kept part of each side, while the faces beyond get all
    // pieces through the shared map below.
    const ownEdges = new Map([...earlier.replaced, [strip.sides[0], [first.kept]], [strip.sides[1], [second.kept]]]);
    for (const [index, { end, corner, along }] of stops.entries()) {
      // Vertices come in the order of the stops, and the new end uses the same ones as the split
      // sides, so that they stay connected.
      const [from, to] = [first.vertices[index], second.vertices[index]];
      if (!from || !to) continue;
      const ends = [
        { vertex: from, position: [0, along] },
        { vertex: to, position: [1, along] },
      ] as const;
      const edge = drawStripEnd(services, surface ?? strip.surface, ends, null);
      ownEdges.set(end, [edge]);
      // The old end is gone from all other faces; the corner gets the new edge through its borders
      // instead.
      replaced.set(end, []);
      cornerBorders.push({ corner, edge, beyond: strip.face });
    }
    faces.set(strip.face, faceWithEdges(services.oc, after, strip.raw, ownEdges, surface?.surface));
    for (const { side, pieces, cornerBorders: left } of [first, second]) {
      replaced.set(side, pieces);
      cornerBorders.push(...left);
    }
  }
  return { faces, surfaces: earlier.surfaces, replaced, cornerBorders };
}

function findStops(
  { oc, fail }: Services,
  after: TopologyIndex,
  { face, raw, ends, range, surface }: RoundedStrip,
  corners: ReadonlySet<number>,
  distance: number,
): readonly Stop[] {
  const stops = ends.flatMap((end): Stop | readonly [] => {
    const corner = faceBeyond(after, end, face);
    const edge = after.edges[end];
    if (!edge || !corners.has(corner)) return [];
    const track = edgeTrack(oc, surface, raw, edge);
    const [, at] = track.at(track.first);
    // The end belongs to the limit of the range that its first point is nearer to.
    const isFirst = Math.abs(at - range[0]) < Math.abs(at - range[1]);
    const along = positionAfter(surface, at, isFirst ? range[1] : range[0], distance);
    if (along === null) return fail("Setback corners: the setback is longer than the rounded edge");
    return { end, corner, isFirst, along };
  });
  const from = stops.find(({ isFirst }) => isFirst)?.along ?? range[0];
  const to = stops.find(({ isFirst }) => !isFirst)?.along ?? range[1];
  // Two setbacks that meet or cross leave nothing of the strip between them: on a range from 0 to
  // 10, stops at 6 and 4 fail here.
  if (from >= to) fail("Setback corners: the setback is longer than the fillet beside the corner");
  return stops;
}

/** The position that lies the distance from the first one, measured along the rounded edge; null beyond the second. */
function positionAfter(surface: StripSurface, from: number, to: number, distance: number): number | null {
  // Negative when measuring back from the far end, so the same loop serves both ways.
  const step = (to - from) / STEPS;
  let last = cornerOf(surface.section(from));
  let left = distance;
  for (let count = 1; count <= STEPS; count++) {
    const position = from + count * step;
    const corner = cornerOf(surface.section(position));
    const length = vecDistance(corner, last);
    // Goes back by the part of the last step that wasn't needed: with 0.5 covered and 0.2 left, by
    // 0.6 of a step.
    if (length >= left) return position - step * (1 - left / length);
    left -= length;
    last = corner;
  }
  return null;
}
