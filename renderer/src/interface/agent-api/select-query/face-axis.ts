import { vecAt, vecCross, vecDot, vecLength, vecNormalize, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";

/** What a round face turns about, as far as its mesh and edges tell. */
export interface FaceAxis {
  readonly axis: Vec3 | null;
  /** The largest among its circular edges. */
  readonly radius: number | null;
  /** Whether it is hollow; null for faces that are neither cylinders nor cones. */
  readonly hole: boolean | null;
}

const known = new WeakMap<ResultFace, FaceAxis>();

export function cylinderFaceAxis(body: ResultBody, face: ResultFace): FaceAxis {
  let result = known.get(face);
  if (!result) {
    result = estimate(body, face);
    known.set(face, result);
  }
  return result;
}

function estimate(body: ResultBody, face: ResultFace): FaceAxis {
  const { surface, centroid } = face;
  const radii = face.edgeIndices.flatMap((index) => {
    const edge = body.edges[index];
    return edge?.curve === "circle" && edge.radius !== null ? [edge.radius] : [];
  });
  const radius = radii.length > 0 ? Math.max(...radii) : null;
  if (surface !== "cylinder" && surface !== "cone") return { axis: null, radius, hole: null };

  const samples = sampleFace(body, face);
  if (samples.length === 0) return { axis: null, radius, hole: null };
  // On a hollow face the normals point towards the axis.
  const outward = samples.map(({ position, normal }) => Math.sign(vecDot(vecSub(position, centroid), normal)));
  const normals = samples.map(({ normal }) => normal);
  return { axis: axisOf(surface, normals), radius, hole: outward.reduce((sum, sign) => sum + sign, 0) < 0 };
}

interface Sample {
  readonly position: Vec3;
  readonly normal: Vec3;
}

const SAMPLE_COUNT = 64;

/** The first corner of some triangles, evenly spread. */
function sampleFace({ mesh }: ResultBody, { triangleStart, triangleCount }: ResultFace): readonly Sample[] {
  const { positions, normals, indices } = mesh;
  const stride = Math.max(1, Math.floor(triangleCount / SAMPLE_COUNT));
  const samples: Sample[] = [];
  for (let triangle = triangleStart; triangle < triangleStart + triangleCount; triangle += stride) {
    const corner = indices[3 * triangle] ?? 0;
    samples.push({ position: vecAt(positions, corner), normal: vecAt(normals, corner) });
  }
  return samples;
}

/** Below it the normals are too much alike to tell the axis. */
const MIN_SPREAD = { cylinder: 0.05, cone: 1e-4 };

/**
 * The tips of a round face's normals lie in a plane across its axis. That of a cylinder runs through the foot of the
 * normals, which makes narrow faces exact.
 */
function axisOf(surface: "cylinder" | "cone", normals: readonly Vec3[]): Vec3 | null {
  const [first = [0, 0, 0]] = normals;
  const inPlane = surface === "cylinder" ? normals : normals.map((normal) => vecSub(normal, first));
  const reach = longest(inPlane);
  const axis = longest(inPlane.map((vector) => vecCross(reach, vector)));
  return vecLength(axis) < MIN_SPREAD[surface] ? null : vecNormalize(axis);
}

const longest = (vectors: readonly Vec3[]): Vec3 =>
  vectors.reduce<Vec3>((best, vector) => (vecLength(vector) > vecLength(best) ? vector : best), [0, 0, 0]);
