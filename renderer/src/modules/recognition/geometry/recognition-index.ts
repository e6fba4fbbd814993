import { sumOf } from "#foundation/basics/math/sum-of.ts";
import { vecDistance, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { BrepBodyIndex, BrepEdgeEntry, BrepFaceEntry } from "#kernel/protocol/brep-index.ts";

import { distanceToLine, isNear, isParallel, type Axis } from "./axes.ts";
import { ascending, distinct } from "./numbers.ts";

export type Face = BrepFaceEntry;
export type Edge = BrepEdgeEntry;
export type FaceOn<Surface extends Face["surface"]> = Extract<Face, { readonly surface: Surface }>;
export type CircleEdge = Edge & Required<Pick<Edge, "circle">>;
/** Indices of faces. */
export type FaceSet = ReadonlySet<number>;

export const NEARLY_FULL_TURN = 2 * Math.PI - 1e-6;

/** A body's faces and edges, with the ways from one to the other. */
export interface RecognitionIndex {
  readonly index: BrepBodyIndex;
  readonly faces: readonly Face[];
  readonly edges: readonly Edge[];
  /** Each once, in the order of the face's loops. */
  readonly edgesOf: (face: Face) => readonly Edge[];
  readonly facesOf: (edge: Edge) => readonly Face[];
  /** Only an edge between exactly two faces has one. */
  readonly otherFace: (edge: Edge, face: Face) => Face | undefined;
  readonly diag: number;
  /** For lengths; it grows with the body. */
  readonly tol: number;
  /** What most finders allow. */
  readonly looseTol: number;
}

export function recognitionIndex(index: BrepBodyIndex): RecognitionIndex {
  const { faces, edges } = index;
  const faceEdges = faces.map(({ loops }) =>
    distinct(loops.flatMap((loop) => loop.edges)).flatMap((edge) => edges[edge] ?? []),
  );
  const edgeFaces = edges.map((edge) => edge.faces.flatMap((face) => faces[face] ?? []));
  const facesOf = (edge: Edge): readonly Face[] => edgeFaces[edge.index] ?? [];
  const diag = vecDistance(index.min, index.max);
  const tol = Math.max(1e-4, diag * 1e-6);
  return {
    index,
    faces,
    edges,
    edgesOf: (face) => faceEdges[face.index] ?? [],
    facesOf,
    otherFace: (edge, face) => (edge.faces.length === 2 ? facesOf(edge).find((other) => other !== face) : undefined),
    diag,
    tol,
    looseTol: 10 * tol,
  };
}

export const indicesOf = (faces: readonly Face[]): number[] => ascending(faces.map(({ index }) => index));

export const freeFaces = ({ faces }: RecognitionIndex, claimed: FaceSet): readonly Face[] =>
  faces.filter(({ index }) => !claimed.has(index));

export const edgePoints = ({ start, mid, end }: Edge): readonly Vec3[] => [start, mid, end];

export const samplePoints = (index: RecognitionIndex, face: Face): readonly Vec3[] =>
  index.edgesOf(face).flatMap(edgePoints);

export const circleOnAxis = (edge: Edge, axis: Axis, tolerance: number): edge is CircleEdge =>
  edge.circle !== undefined &&
  isParallel(edge.circle.axis, axis.dir) &&
  distanceToLine(edge.circle.center, axis) <= tolerance;

export function fullCircle(edges: readonly Edge[], radius: number): boolean {
  const around = 2 * Math.PI * radius;
  return isNear(
    sumOf(edges, ({ length }) => length),
    around,
    Math.max(1e-4, around * 1e-5),
  );
}

export const goAllTheWayRound = (faces: readonly Face[]): boolean =>
  sumOf(faces, ({ uSpan }) => uSpan) >= NEARLY_FULL_TURN;

/** Whether the face could be a side wall of a sweep in that direction. */
export const sweepsAlong = (face: Face, dir: Vec3): boolean =>
  face.surface === "plane"
    ? Math.abs(vecDot(face.normal, dir)) < 1e-6
    : face.surface === "cylinder" && isParallel(face.axis.dir, dir);

/** A face and all that can be reached from it over faces that belong. */
export function connectedFaces(index: RecognitionIndex, start: Face, belongs: (face: Face) => boolean): Face[] {
  const found = new Set([start]);
  for (const face of found) {
    for (const other of index.edgesOf(face).flatMap(index.facesOf)) if (belongs(other)) found.add(other);
  }
  return [...found];
}

/** The faces on the far side of edges that surround some faces. */
export const facesBeyond = (index: RecognitionIndex, rim: readonly Edge[], own: readonly Face[]): Face[] =>
  distinct(rim.flatMap(index.facesOf)).filter((face) => !own.includes(face));

/** Where some faces end at others. */
export const rimOf = (index: RecognitionIndex, faces: readonly Face[]): Edge[] =>
  distinct(faces.flatMap(index.edgesOf)).filter((edge) => index.facesOf(edge).some((face) => !faces.includes(face)));
