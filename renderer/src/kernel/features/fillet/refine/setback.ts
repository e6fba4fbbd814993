import { vecLength, vecSub } from "#foundation/math/vec3.ts";

import type { TopoDS_Face } from "../../../library/oc.ts";
import type { KernelContext } from "../../../model/kernel-context.ts";
import type { TopologyIndex } from "../../../topology/topology-index.ts";

import { cornerOf } from "./cross-section.ts";
import { drawStripEnd } from "./end-edges.ts";
import type { ReplacedEdges } from "./replace-edges.ts";
import { faceBeyond, type RoundedStrip } from "./rounded-strips.ts";
import { splitSide, type CornerBorder, type Stop } from "./split-side.ts";
import type { StripSurface } from "./strip-surface.ts";

type Services = Pick<KernelContext, "oc" | "fail">;

/** What becomes of the borders of a strip that stops short of its corners. */
export interface SetBackStrip {
  /** For the strip itself: its new ends, and what is left of its sides. */
  readonly ownEdges: ReplacedEdges;
  /** For the faces beside the strip: its sides in pieces. */
  readonly sidePieces: ReplacedEdges;
  readonly cornerBorders: readonly CornerBorder[];
}

const STEPS = 64;

/** Cuts a strip off at the distance from each corner; null when there is none at its ends. */
export function setStripBack(
  services: Services,
  after: TopologyIndex,
  strip: RoundedStrip,
  corners: ReadonlySet<number>,
  distance: number,
  /** The surface that the strip is to get. */
  surface: StripSurface,
): SetBackStrip | null {
  const face = after.faces[strip.face];
  const stops = face ? findStops(services, after, strip, face, corners, distance) : [];
  if (!face || stops.length === 0) return null;
  const [first, second] = strip.sides.map((side) => splitSide(services, after, strip, face, side, stops));
  if (!first || !second) return null;

  const ownEdges = new Map([
    [strip.sides[0], [first.kept]],
    [strip.sides[1], [second.kept]],
  ]);
  const cornerBorders = [...first.cornerBorders, ...second.cornerBorders];
  for (const [index, { end, corner, along }] of stops.entries()) {
    const [from, to] = [first.vertices[index], second.vertices[index]];
    if (!from || !to) continue;
    const ends = [
      { vertex: from, position: [0, along] },
      { vertex: to, position: [1, along] },
    ] as const;
    const edge = drawStripEnd(services, surface, ends, null);
    ownEdges.set(end, [edge]);
    cornerBorders.push({ corner, edge, beyond: strip.face });
  }
  const sidePieces = new Map([
    [strip.sides[0], first.pieces],
    [strip.sides[1], second.pieces],
  ]);
  return { ownEdges, sidePieces, cornerBorders };
}

function findStops(
  { oc, fail }: Services,
  after: TopologyIndex,
  { face, ends, range, surface }: RoundedStrip,
  raw: TopoDS_Face,
  corners: ReadonlySet<number>,
  distance: number,
): readonly Stop[] {
  const stops = ends.flatMap((end): Stop | readonly [] => {
    const corner = faceBeyond(after, end, face);
    const edge = after.edges[end];
    if (!edge || !corners.has(corner)) return [];
    const line = new oc.BRepAdaptor_Curve2d(edge, raw);
    const start = line.Value(line.FirstParameter());
    const [, at] = surface.locate(start.X(), start.Y());
    const isFirst = Math.abs(at - range[0]) < Math.abs(at - range[1]);
    const along = positionAfter(surface, at, isFirst ? range[1] : range[0], distance);
    return {
      end,
      corner,
      isFirst,
      along: along ?? fail("Setback corners: the setback is longer than the rounded edge"),
    };
  });
  const from = stops.find(({ isFirst }) => isFirst)?.along ?? range[0];
  const to = stops.find(({ isFirst }) => !isFirst)?.along ?? range[1];
  if (from >= to) fail("Setback corners: the setback is longer than the fillet beside the corner");
  return stops;
}

/** The position that lies the distance from the first one, measured along the rounded edge; null beyond the second. */
function positionAfter(surface: StripSurface, from: number, to: number, distance: number): number | null {
  const step = (to - from) / STEPS;
  let last = cornerOf(surface.section(from));
  let left = distance;
  for (let count = 1; count <= STEPS; count++) {
    const position = from + count * step;
    const corner = cornerOf(surface.section(position));
    const length = vecLength(vecSub(corner, last));
    if (length >= left) return position - step * (1 - left / length);
    left -= length;
    last = corner;
  }
  return null;
}
