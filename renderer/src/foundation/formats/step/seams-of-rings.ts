/*
 * Turns a cylinder or cone face bounded by two separate circles into one with a single loop: round
 * one rim, along a seam line, round the other rim and back. Suitable faces are gathered from the
 * scanned records first, then the coordinates they need are read from the text. The new statements
 * collect in a writer and go in where the data section ends, while the faces before that place are
 * pointed to their new bounds.
 */
import { vecAcross, vecDistance, vecNormalize, vecSub } from "#foundation/basics/math/vec3.ts";

import { BOUNDS, directionOf, FACE_BOUNDS, FACES } from "./face-records.ts";
import { pointsOf } from "./points.ts";
import type { StepScan } from "./scan-step-file.ts";
import { StatementWriter } from "./splines/statement-writer.ts";
import { isTrue, recordsOfType, refOf, refsOf, valuesIn } from "./step-record.ts";

const SURFACES = ["CYLINDRICAL_SURFACE", "CONICAL_SURFACE"];

/** Between the places where two rims start, as the sine of their angle. */
const SAME_PLACE = 1e-6;

/**
 * The first three are record numbers; the vertex is both start and end of the edge.
 */
interface Rim {
  readonly edge: number;
  readonly vertex: number;
  readonly point: number;
  /**
   * Two flags decide it, that of the oriented edge and that of the bound: two equal ones cancel
   * out, so .F. with .F. is forward.
   */
  readonly isForward: boolean;
}

/**
 * The file with a seam in each whole cylinder and cone that has only its two rims; undefined where none lacks it. The
 * library would draw a spline there, with which such faces can't be moved.
 */
export function withSeamsOfRings(text: string, { records, highestId, end }: StepScan): string | undefined {
  const valuesOf = valuesIn(records);
  /** Nothing for other bounds than a circle: only that is sure to go round the axis. */
  const rimOf = (id: number): Rim | [] => {
    const bound = valuesOf(id, BOUNDS);
    const [oriented, ...others] = refsOf(valuesOf(refOf(bound?.[1]), ["EDGE_LOOP"])?.[1]);
    const use = valuesOf(oriented, ["ORIENTED_EDGE"]);
    const edge = refOf(use?.[3]);
    const [start, finish, curve] = valuesOf(edge, ["EDGE_CURVE"])?.slice(1, 4).map(refOf) ?? [];
    const point = refOf(valuesOf(start, ["VERTEX_POINT"])?.[1]);
    // A loop of several edges, or an edge between two different vertices, is no whole circle.
    if (others.length > 0 || edge === undefined || start === undefined || start !== finish) return [];
    return point === undefined || !valuesOf(curve, ["CIRCLE"])
      ? []
      : { edge, vertex: start, point, isForward: isTrue(use?.[4]) === isTrue(bound?.[2]) };
  };

  const rings = [...recordsOfType(records.values(), FACES)].flatMap(({ id, values }) => {
    const placement = valuesOf(refOf(valuesOf(refOf(values[2]), SURFACES)?.[1]), ["AXIS2_PLACEMENT_3D"]);
    const [origin, axis] = placement?.slice(1, 3).map(refOf) ?? [];
    const bounds = refsOf(values[1]);
    const [low, high] = bounds.flatMap(rimOf);
    // The bounds are counted before rimOf drops some, so a face with two circles and a further
    // hole is left alone. Low and high are merely the first and the second bound.
    return bounds.length === 2 && low && high && origin !== undefined ? { id, origin, axis, low, high } : [];
  });
  if (rings.length === 0) return undefined;

  const points = pointsOf(text, new Set(rings.flatMap(({ origin, low, high }) => [origin, low.point, high.point])));
  const writer = new StatementWriter(highestId, undefined);
  const bounds = new Map<number, number>();
  for (const { id, origin, axis: axisId, low, high } of rings) {
    const axis = directionOf(valuesOf(axisId, ["DIRECTION"])?.[1]);
    const [centre, from, to] = [origin, low.point, high.point].map((point) => points.get(point));
    if (!axis || !centre || !from || !to) continue;
    // Crossing with the axis removes height, and normalizing removes the radius. About the z axis,
    // (3, 0, 0) and (3.02, 0, 10) both give (0, -1, 0), so a straight seam can join them.
    const [start, finish] = [from, to].map((point) => vecNormalize(vecAcross(vecSub(point, centre), axis)));
    // Written as a negation so that NaN is skipped too.
    if (!start || !finish || !(vecDistance(start, finish) < SAME_PLACE)) continue;
    const line = writer.curve({ type: "line", point: from, axis: vecNormalize(vecSub(to, from)) });
    const seam = writer.add(`EDGE_CURVE('',#${low.vertex},#${high.vertex},#${line},.T.)`);
    // The seam is used once each way, which brings the loop back to the vertex where it began.
    const way = [low, { edge: seam, isForward: true }, high, { edge: seam, isForward: false }];
    const edges = way.map(({ edge, isForward }) =>
      writer.add(`ORIENTED_EDGE('',*,*,#${edge},.${isForward ? "T" : "F"}.)`),
    );
    const loop = writer.add(`EDGE_LOOP('',(${edges.map((edge) => `#${edge}`).join()}))`);
    bounds.set(id, writer.add(`FACE_OUTER_BOUND('',#${loop},.T.)`));
  }
  if (bounds.size === 0) return undefined;
  // Only the text before the end is searched, and the former bounds stay in it as records that
  // these faces no longer name.
  const closed = text.slice(0, end).replaceAll(FACE_BOUNDS, (statement, id: string, between: string) => {
    const bound = bounds.get(Number(id));
    return bound === undefined ? statement : `#${id}${between}(#${bound})`;
  });
  // The end counts in the original text, so the tail must be cut from that and not from the edited
  // part.
  return closed + writer.text + text.slice(end);
}
