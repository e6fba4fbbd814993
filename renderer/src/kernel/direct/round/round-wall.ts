import { anyPerpendicular, vecCross, vecDistance, vecDot, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { AxisLine } from "#foundation/model/references/axis-refs.ts";
import { circleOfEdge } from "#kernel/library/geometry/circle-of-edge.ts";
import { cornersOf, sampleEdges } from "#kernel/library/geometry/edge-geometry.ts";
import { faceMidNormal } from "#kernel/library/geometry/face-geometry.ts";
import { sameFaceIdentity } from "#kernel/naming/face-identity.ts";
import { adjacentFaceIndices } from "#kernel/topology/adjacent-faces.ts";

import { areCoaxial, awayFrom, distanceFrom, positionAlong } from "../axis-line.ts";
import type { BodyEdit } from "../body-edit.ts";

/** One end of a round wall. The tip of a cone has no edges. */
export interface Rim {
  readonly edges: readonly number[];
  /** The faces beyond. */
  readonly across: readonly number[];
  /** How far along the axis the wall reaches at this end. */
  readonly t: number;
  readonly radius: number;
  /** False where a cylinder ends in a slanted or curved face. */
  readonly isCircle: boolean;
}

/** A cylinder or cone that goes all the way round. Other CAD systems make it of two or more faces. */
export interface RoundWall {
  readonly faces: readonly number[];
  readonly surface: "cylinder" | "cone";
  readonly axis: AxisLine;
  /** The outside of a boss, not the inside of a hole. */
  readonly convex: boolean;
  readonly rims: readonly [low: Rim, high: Rim];
}

const SAME_PLACE = 1e-4;
const SAMPLES_PER_EDGE = 33;
/** In radians, between the samples of a rim. */
const WIDEST_GAP = 0.6;

/** The face and those that carry it on round its axis, itself first; any face but a round one is alone. */
export function piecesOfRoundFace(edit: BodyEdit, index: number): readonly number[] {
  const { geom, topology } = edit.faceAt(index);
  const axis = axisOf(edit, index);
  if (!axis) return [index];
  const carriesOn = (from: number, to: number): boolean => {
    const other = edit.faceAt(to).geom;
    if (geom.surface === "cylinder") return sameFaceIdentity(geom.id, other.id);
    const otherAxis = other.surface === "cone" && axisOf(edit, to);
    const isSeam = (edge: number) => topology.edgeGeoms[edge]?.direction && topology.edgeFaces[edge]?.includes(to);
    return !!otherAxis && areCoaxial(axis, otherAxis) && (topology.faceEdges[from] ?? []).some(isSeam);
  };
  const pieces = new Set([index]);
  for (const piece of pieces) {
    for (const next of adjacentFaceIndices(topology, piece)) if (carriesOn(piece, next)) pieces.add(next);
  }
  return [...pieces];
}

/** Null for a face that does not go all the way round, has windows, or stands on another axis than the given one. */
export function roundWallAt(edit: BodyEdit, index: number, along?: AxisLine): RoundWall | null {
  const { face, geom } = edit.faceAt(index);
  const own = axisOf(edit, index);
  if (!own || (along && !areCoaxial(along, own))) return null;
  const axis = along ?? own;
  const surface = geom.surface === "cone" ? "cone" : "cylinder";
  const faces = piecesOfRoundFace(edit, index);
  const loops = borderLoops(edit, faces);
  const tip = surface === "cone" && loops.length === 1 ? tipOf(edit, index, axis) : null;
  if (loops.length !== (tip ? 1 : 2) || !loops.every(({ points }) => goesRound(axis, points))) return null;

  const spans = loops.map(({ edges, points }) => {
    const positions = points.map((point) => positionAlong(axis, point));
    return { edges, points, least: Math.min(...positions), most: Math.max(...positions) };
  });
  const middle = spans.reduce((sum, { least, most }) => sum + least + most, tip ? 2 * tip.t : 0) / 4;
  const rims = spans.map(({ edges, points: [start = axis.point], least, most }): Rim => {
    const across = new Set(edges.flatMap((edge) => edit.topology.edgeFaces[edge] ?? []));
    return {
      edges,
      across: [...across].filter((other) => !faces.includes(other)),
      t: (least + most) / 2 < middle ? least : most,
      radius: geom.id.type === "cylinder" ? geom.id.radius : distanceFrom(axis, start),
      isCircle: most - least < 1e-5,
    };
  });
  const [low, high] = [...rims, ...(tip ? [tip] : [])].toSorted((a, b) => a.t - b.t);
  if (!low || !high || high.t - low.t < 1e-6 || (surface === "cone" && !(low.isCircle && high.isCircle))) return null;
  const { point, normal } = faceMidNormal(edit.context.oc, face);
  return { faces, surface, axis, convex: vecDot(awayFrom(axis, point), normal) > 0, rims: [low, high] };
}

/** Whether the face goes all the way round, also where cross holes have cut windows into it. */
export function isRoundWall(edit: BodyEdit, index: number): boolean {
  const axis = axisOf(edit, index);
  if (!axis) return false;
  const isRim = ({ points }: Loop) => goesRound(axis, points);
  return (
    roundWallAt(edit, index) !== null || borderLoops(edit, piecesOfRoundFace(edit, index)).filter(isRim).length === 2
  );
}

function axisOf(edit: BodyEdit, index: number): AxisLine | null {
  const { geom, topology } = edit.faceAt(index);
  if (geom.id.type === "cylinder") return { point: geom.id.point, dir: geom.id.axis };
  if (geom.surface !== "cone") return null;
  for (const position of topology.faceEdges[index] ?? []) {
    const edge = topology.edges[position];
    const circle = edge && topology.edgeGeoms[position]?.curve === "circle" && circleOfEdge(edit.context.oc, edge);
    if (circle) return { point: circle.centre, dir: circle.axis };
  }
  return null;
}

interface Loop {
  readonly edges: readonly number[];
  readonly points: readonly Vec3[];
  readonly ends: readonly Vec3[];
}

/** The edges that the faces share with others, in groups that hang together. */
function borderLoops({ context, topology }: BodyEdit, faces: readonly number[]): readonly Loop[] {
  let loops: Loop[] = [];
  for (const position of faces.flatMap((face) => topology.faceEdges[face] ?? [])) {
    const edge = topology.edges[position];
    if (!edge || topology.edgeFaces[position]?.every((face) => faces.includes(face))) continue;
    const ends = cornersOf(context.oc, edge);
    const touched = loops.filter((loop) =>
      loop.ends.some((end) => ends.some((own) => vecDistance(end, own) < SAME_PLACE)),
    );
    const parts = [{ edges: [position], points: sampleEdges(context.oc, [edge], SAMPLES_PER_EDGE), ends }, ...touched];
    const joined = {
      edges: parts.flatMap((part) => part.edges),
      points: parts.flatMap((part) => part.points),
      ends: parts.flatMap((part) => part.ends),
    };
    loops = [...loops.filter((loop) => !touched.includes(loop)), joined];
  }
  return loops;
}

function goesRound(axis: AxisLine, points: readonly Vec3[]): boolean {
  const x = anyPerpendicular(axis.dir);
  const y = vecCross(axis.dir, x);
  const angles = points
    .map((point) => awayFrom(axis, point))
    .map((radial) => Math.atan2(vecDot(radial, y), vecDot(radial, x)))
    .toSorted((a, b) => a - b);
  const last = (angles.at(-1) ?? 0) - 2 * Math.PI;
  return angles.every((angle, index) => angle - (angles[index - 1] ?? last) < WIDEST_GAP);
}

/** The point in which a drill ends. */
function tipOf(edit: BodyEdit, index: number, axis: AxisLine): Rim | null {
  const tip = cornersOf(edit.context.oc, edit.faceAt(index).face).find(
    (point) => distanceFrom(axis, point) <= SAME_PLACE,
  );
  return tip ? { edges: [], across: [], t: positionAlong(axis, tip), radius: 0, isCircle: true } : null;
}
