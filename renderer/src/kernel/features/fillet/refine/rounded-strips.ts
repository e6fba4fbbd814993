/*
 * Sorts the new faces of a rounded body into strips, which came from a rounded edge, and corners,
 * which came from none, by reading the operation history. For each strip it finds the two sides
 * that touch the faces of the rounded edge, takes the remaining borders as ends, and measures the
 * surface between the sides. A strip that doesn't fit this picture ends the whole operation with a
 * message.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face } from "#kernel/library/oc.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { faceBeyond } from "#kernel/topology/adjacent-faces.ts";
import { collectFaceHistory, type FaceOrigin } from "#kernel/topology/face-history.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import { StripSurface } from "./strip-surface.ts";

/** A face that the library rounded an edge with; faces and edges go by their numbers on the rounded body. */
export interface RoundedStrip {
  readonly face: number;
  readonly raw: TopoDS_Face;
  /** Where it meets the two faces of the rounded edge. */
  readonly sides: readonly [first: number, second: number];
  /** Its borders with other faces; none when it runs round and meets itself. */
  readonly ends: readonly number[];
  /**
   * Position 0 across lies on the first of the sides and 1 on the second, since both come in the
   * same order.
   */
  readonly surface: StripSurface;
  /** The positions along the surface between which the face lies. */
  readonly range: readonly [from: number, to: number];
  /**
   * The straight distance between the sides halfway along the strip, not the length of the arc: a
   * quarter round of radius 2 gives about 2.83.
   */
  readonly width: number;
}

export interface RoundedFaces {
  readonly strips: readonly RoundedStrip[];
  /** Faces that the library put where several roundings meet. */
  readonly corners: ReadonlySet<number>;
}

/** Tells apart the faces that a fillet added to a body. */
export function findRoundedFaces(
  { oc, fail }: Pick<KernelContext, "oc" | "fail">,
  before: TopologyIndex,
  after: TopologyIndex,
  history: OperationHistory,
  spines: readonly TopoDS_Edge[],
): RoundedFaces {
  // The role is the position among the spines as text, by which a generated face leads back to its
  // edge below.
  const generators = spines.map((raw, index) => ({ raw, role: String(index) }));
  const origins = collectFaceHistory(history, after, before.faces, generators);
  const strips: RoundedStrip[] = [];
  const corners = new Set<number>();
  for (const [face, origin] of origins.entries()) {
    // Faces kept or changed from the body before are not roundings.
    if (origin.identical >= 0 || origin.modified.size > 0) continue;
    const [spine] = [...origin.generated].flatMap((role) => spines[Number(role)] ?? []);
    if (!spine) {
      corners.add(face);
      continue;
    }
    const spineFaces = before.edgeFaces[before.edgeIndexOf(spine)] ?? [];
    if (spineFaces.length !== 2) fail("Fillet failed: a rounded edge is not between two faces");
    // Only edges between exactly two faces count, which drops the seam where a strip that runs
    // round meets itself.
    const borders = (after.faceEdges[face] ?? []).filter((edge) => after.edgeFaces[edge]?.length === 2);
    const [first = [], second = []] = spineFaces.map((source) =>
      borders.filter((edge) => descendsFrom(origins[faceBeyond(after, edge, face)], source)),
    );
    const sides = [first[0] ?? -1, second[0] ?? -1] as const;
    // With several borders on one face, or none, there is no single line from which to measure
    // across.
    if (first.length !== 1 || second.length !== 1) {
      fail("Fillet failed: a fillet runs over more than one face (try G1 here)");
    }
    const ends = borders.filter((edge) => !sides.includes(edge));
    strips.push(
      measureStrip(oc, after, face, sides, ends) ?? fail("Fillet failed: the fillet surface could not be built"),
    );
  }
  if (strips.length === 0) fail("Fillet failed: no fillet faces to rebuild");
  return { strips, corners };
}

const descendsFrom = (origin: FaceOrigin | undefined, source: number): boolean =>
  origin !== undefined && (origin.identical === source || origin.modified.has(source));

function measureStrip(
  oc: Oc,
  { faces, edges }: Pick<TopologyIndex, "faces" | "edges">,
  face: number,
  sides: RoundedStrip["sides"],
  ends: readonly number[],
): RoundedStrip | null {
  const raw = faces[face];
  const surface =
    raw &&
    stripSurfaceOf(
      oc,
      raw,
      sides.flatMap((edge) => edges[edge] ?? []),
    );
  if (!surface) return null;
  const { UMin, UMax, VMin, VMax } = oc.BRepTools.UVBounds(raw, 0, 0, 0, 0);
  const range = [surface.locate(UMin, VMin)[1], surface.locate(UMax, VMax)[1]] as const;
  const { start, end } = surface.section((range[0] + range[1]) / 2);
  return { face, raw, sides, ends, surface, range, width: vecDistance(end, start) };
}

/** The library's roundings have their sides along lines of the surface; null for one that hasn't. */
function stripSurfaceOf(oc: Oc, face: TopoDS_Face, sides: readonly TopoDS_Edge[]): StripSurface | null {
  const lines = sides.map((side) => {
    const line = new oc.BRepAdaptor_Curve2d(side, face);
    return [line.Value(line.FirstParameter()), line.Value(line.LastParameter())] as const;
  });
  const surface = oc.BRep_Tool.Surface(face);
  // Tries constant u on both sides first, then constant v. Sides at u = 0 and u = 1.57 with v
  // running along them make U the direction across.
  for (const isAcrossU of [true, false]) {
    const [first, second] = lines.map(([start, end]) =>
      isAcrossU ? constantOf(start.X(), end.X()) : constantOf(start.Y(), end.Y()),
    );
    // Two equal constants would leave no width, and StripSurface divides by their difference.
    if (first !== undefined && second !== undefined && first !== second) {
      return new StripSurface(oc, surface, isAcrossU, [first, second]);
    }
  }
  return null;
}

/**
 * The tolerance grows with the value: 1e-6 for starts up to 1, but 2e-4 at 200.
 */
const constantOf = (start: number, end: number): number | undefined =>
  Math.abs(end - start) <= 1e-6 * Math.max(1, Math.abs(start)) ? start : undefined;
