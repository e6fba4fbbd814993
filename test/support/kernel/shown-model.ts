import { vecMidpoint, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { EMPTY_EVALUATION, type EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { PrimitiveFeature, PrimitiveShape } from "#foundation/model/feature-kinds/modeling/primitive.ts";
import type { AxisRef, WorldAxis } from "#foundation/model/references/axis-refs.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import { compareText } from "#foundation/model/references/topology-keys.ts";
import { followModel } from "#foundation/sketch-solver/follow-model.ts";

import { SLANTED, stepOf } from "./growing-model.ts";
import { openKernelSession } from "./kernel-session.ts";
import { faceRef, onXY } from "./solid-steps.ts";

/** Whole histories through a kernel session, as the window gets them. */

const session = await openKernelSession();

/** The step of the plane that `SLANTED` refers to; every history here begins with it. */
const slanted = stepOf("constructionPlane", "slanted", {
  definition: { kind: "meshFacet", point: SLANTED.frame.origin, normal: SLANTED.frame.normal, size: 50 },
});

export class ShownModel {
  readonly steps: readonly FeatureRecord[];
  readonly result: EvaluationResult;

  constructor(steps: readonly FeatureRecord[], result: EvaluationResult) {
    this.steps = steps;
    this.result = result;
  }

  /** With more steps; throws the failure of one, and for a body that is not valid. */
  async with(...steps: readonly FeatureRecord[]): Promise<ShownModel> {
    const all = [...this.steps, ...steps];
    const result = await session.evaluate(all);
    const [failure] = Object.values(result.errors);
    if (failure !== undefined) throw new Error(failure);
    const invalid = result.bodies.find(({ valid }) => !valid);
    if (invalid) throw new Error(`${invalid.id} is not valid`);
    return new ShownModel(all, result);
  }

  /** With other values in one of its steps. */
  edited(id: string, fields: object): Promise<ShownModel> {
    const steps = this.steps.map((step) => (step.id === id ? { ...step, ...fields } : step));
    return new ShownModel([], this.result).with(...steps);
  }

  /** Likewise, as the window does it, which has the steps follow the model from one edit to the next. */
  followed(id: string, fields: object): Promise<ShownModel> {
    const { steps, result } = this;
    const edited = steps.map((step) => (step.id === id ? { ...step, ...fields } : step));
    return new ShownModel([], result).with(...followModel(edited, { features: steps, evaluation: result }));
  }

  /** What the step fails with, and the keys of the faces that it marks. */
  async failure(step: FeatureRecord): Promise<{ message: string | undefined; faceKeys: readonly string[] }> {
    const { errors, errorRefs } = await session.evaluate([...this.steps, step]);
    return { message: errors[step.id], faceKeys: errorRefs?.[step.id]?.faceKeys ?? [] };
  }

  /** By its id without "body:". */
  body(id: string): ResultBody {
    const body = this.result.bodies.find((candidate) => candidate.id === `body:${id}`);
    if (!body) throw new Error(`No body ${id} among ${this.result.bodies.map((other) => other.id).join(" ")}`);
    return body;
  }

  /** The id and the name of each body. */
  names(): Readonly<Record<string, string>> {
    return Object.fromEntries(this.result.bodies.map(({ id, name }) => [id.replace("body:", ""), name]));
  }

  box(id: string): readonly [min: Vec3, max: Vec3] {
    const { min, max } = this.body(id);
    return [min, max];
  }

  face(id: string, key: string): FaceRef {
    return faceRef(this.result, `body:${id}`, key);
  }

  centroid(id: string, key: string): Vec3 {
    return this.face(id, key).signature.centroid;
  }

  /** The edge between two faces. */
  edge(id: string, ...faceKeys: readonly [string, string]): EdgeRef {
    const wanted = faceKeys.toSorted(compareText).join("|");
    const edge = this.body(id).edges.find(({ key }) => key === wanted);
    if (!edge) throw new Error(`No edge ${wanted} on ${id}`);
    const { key, curve, midpoint, length, direction } = edge;
    return { bodyId: `body:${id}`, key, signature: { curve, midpoint, length, direction } };
  }

  /** With a fillet on the edge between the two faces. */
  rounded(id: string, first: string, second: string, radius = 1): Promise<ShownModel> {
    return this.with(stepOf("fillet", "round", { edges: [this.edge(id, first, second)], radius }));
  }

  /** The keys of the faces that the fillet touches. */
  besideRound(id: string): readonly string[] {
    const { faces, edges } = this.body(id);
    const round = faces.find(({ key }) => key.startsWith("round:"));
    const neighbours = new Set(round?.edgeIndices.flatMap((edge) => edges[edge]?.faceIndices ?? []));
    return faces.flatMap((face, index) => (face !== round && neighbours.has(index) ? face.key : [])).toSorted();
  }
}

export const showModel = (...steps: readonly FeatureRecord[]): Promise<ShownModel> =>
  new ShownModel([slanted], EMPTY_EVALUATION).with(...steps);

/** On XY about the origin, unless the fields say otherwise; its body is called like its id. */
export const primitiveStep = (id: string, shape: PrimitiveShape, fields: Partial<PrimitiveFeature>): FeatureRecord =>
  stepOf("primitive", id, { name: id, shape, plane: onXY(), center: [0, 0, 0], operation: "new", ...fields });

/** From its lowest corner to its highest. Its sides 0 to 3 look towards +X, +Y, −X and −Y. */
export function blockStep(id: string, min: Vec3, max: Vec3, fields: Partial<PrimitiveFeature> = {}): FeatureRecord {
  const [width, depth, height] = vecSub(max, min);
  return primitiveStep(id, "box", {
    plane: onXY(min[2]),
    center: vecMidpoint(min, max),
    width,
    depth,
    height,
    ...fields,
  });
}

export const worldAxis = (axis: WorldAxis, origin: Vec3 = [0, 0, 0]): AxisRef => ({ kind: "world", axis, origin });
