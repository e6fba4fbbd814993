/*
 * Cuts one side of a strip at the stops before its corners and sorts the pieces into the part that
 * the strip keeps and those that go to the corners. Positions along the strip turn into curve
 * parameters by bisection, vertices are placed there, and the curve is divided at them in order of
 * parameter. Pieces therefore follow the curve, while the vertices handed back follow the stops.
 */
import { toVec3 } from "#kernel/library/geometry/edge-geometry.ts";
import { vertexAt } from "#kernel/library/geometry/shape-distance.ts";
import type { TopoDS_Edge, TopoDS_Vertex } from "#kernel/library/oc.ts";
import { edgeVertices } from "#kernel/library/shapes.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { edgeBetween } from "./edge-between.ts";
import { edgeTrack, type EdgeTrack } from "./edge-track.ts";
import { type RoundedStrip } from "./rounded-strips.ts";
import type { CornerBorder } from "./strip-changes.ts";

type Services = Pick<KernelContext, "oc" | "fail">;

/** Where a strip stops before a corner. */
export interface Stop {
  /** The strip's border with the corner, and the corner's face. */
  readonly end: number;
  readonly corner: number;
  /** Whether the corner is where positions along the strip begin. */
  readonly isFirst: boolean;
  readonly along: number;
}

const HALVINGS = 50;
const PIECE_INTERVALS = 32;

export interface SplitSide {
  readonly side: number;
  readonly kept: TopoDS_Edge;
  /** In the direction of the side's curve. */
  readonly pieces: readonly TopoDS_Edge[];
  /** One for each stop. */
  readonly vertices: readonly TopoDS_Vertex[];
  readonly cornerBorders: readonly CornerBorder[];
}

/** Cuts a side of the strip at its stops. */
export function splitSide(
  services: Services,
  after: TopologyIndex,
  { face, raw, surface }: RoundedStrip,
  side: number,
  stops: readonly Stop[],
): SplitSide | null {
  const { oc } = services;
  const edge = after.edges[side];
  if (!edge) return null;
  const track = edgeTrack(oc, surface, raw, edge);
  const { first, last } = track;
  // The side's curve may run against the positions of the strip, which turns the comparisons below
  // round.
  const isAscending = track.at(last)[1] > track.at(first)[1];
  const curve = new oc.BRepAdaptor_Curve(edge);
  const marks = stops.map((stop) => {
    const parameter = parameterAt(track, stop.along, isAscending);
    return { stop, parameter, vertex: oc.TopoDS.Vertex(vertexAt(oc, toVec3(curve.Value(parameter)))) };
  });
  const ordered = marks.toSorted((a, b) => a.parameter - b.parameter);
  const [startVertex, endVertex] = edgeVertices(oc, edge);
  // One stop gives two pieces, two stops give three.
  const bounds = [{ parameter: first, vertex: startVertex }, ...ordered, { parameter: last, vertex: endVertex }];
  const pieces = bounds.slice(1).flatMap((end, index) => {
    const start = bounds[index];
    return start ? drawPiece(services, edge, start, end) : [];
  });
  // Beyond the stop at its start, and before that at its end.
  const keptIndex = stops.filter(({ isFirst }) => isFirst === isAscending).length;
  // With a stop at each end the middle piece is kept. On a curve that runs against the strip, a
  // lone stop at the strip's beginning cuts off the curve's end, so piece 0 is kept.
  const kept = pieces[keptIndex];
  if (!kept) return null;
  const beyond = faceBeyond(after, side, face);
  const cornerBorders = pieces.flatMap((piece, index) => {
    // Pieces before the kept one end at their mark, later ones start at it: of three pieces, piece
    // 0 takes mark 0 and piece 2 takes mark 1.
    const mark = index === keptIndex ? undefined : ordered[index < keptIndex ? index : index - 1];
    return mark ? { corner: mark.stop.corner, edge: piece, beyond } : [];
  });
  // The vertices keep the order of the stops, since setStripsBack looks them up by the stop's
  // index.
  return { side, kept, pieces, vertices: marks.map(({ vertex }) => vertex), cornerBorders };
}

/**
 * Halves the parameter range, which needs positions that steadily rise or fall along the edge. A
 * position outside the range ends up at one of its ends, and drawPiece turns down a piece with
 * next to no length.
 */
function parameterAt({ first, last, at }: EdgeTrack, along: number, isAscending: boolean): number {
  let [low, high] = [first, last];
  for (let halving = 0; halving < HALVINGS; halving++) {
    const middle = (low + high) / 2;
    if (at(middle)[1] < along === isAscending) low = middle;
    else high = middle;
  }
  return (low + high) / 2;
}

interface Bound {
  readonly parameter: number;
  readonly vertex: TopoDS_Vertex;
}

/** A part of the edge; on the edge's own curve, unless the edge's vertices lie too far beside it. */
function drawPiece({ oc, fail }: Services, edge: TopoDS_Edge, start: Bound, end: Bound): TopoDS_Edge {
  const length = end.parameter - start.parameter;
  if (length <= 1e-12) return fail("Setback corners: a piece of a contact line is empty");
  const { returnValue: curve } = oc.BRep_Tool.Curve(edge, 0, 0);
  const maker = new oc.BRepBuilderAPI_MakeEdge(curve, start.vertex, end.vertex, start.parameter, end.parameter);
  if (maker.IsDone()) return maker.Edge();
  // The 31 points between the ends, at 1/32 to 31/32 of the length; the vertices themselves bound
  // the new edge.
  const points = Array.from({ length: PIECE_INTERVALS - 1 }, (_, index) =>
    toVec3(curve.EvalD0(start.parameter + (length * (index + 1)) / PIECE_INTERVALS)),
  );
  return (
    edgeBetween(oc, start.vertex, end.vertex, points) ?? fail("Setback corners: a piece of a contact line is empty")
  );
}
