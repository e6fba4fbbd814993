/** A model that a test builds step by step, without meshing it. */
import { vecAdd, vecLength, vecScale, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import {
  frameFromNormal,
  planePoint,
  principalPlaneFrame,
  type PlaneFrame,
} from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { registerKernelModules } from "#kernel/features/kernel-modules.ts";
import { pointToShapeDistance } from "#kernel/library/geometry/shape-distance.ts";
import { solidsOf } from "#kernel/library/shapes.ts";
import type { BodyRecord } from "#kernel/model/evaluation-state.ts";
import { evaluateFeature } from "#kernel/rebuild/evaluate-feature.ts";

import { emptyModel } from "./kernel-context.ts";

registerKernelModules();

export interface TestPlane {
  readonly name: string;
  readonly ref: PlaneRef;
  readonly frame: PlaneFrame;
}

/**
 * Shared by `SLANTED` and the constructor of `GrowingModel`, so that the reference and the
 * registered plane agree.
 */
const slanted = frameFromNormal([1, -2, 3], [40, -25, 60]);
export const LEVEL: TestPlane = {
  name: "XY",
  ref: { kind: "plane", plane: "XY", offset: 0 },
  frame: principalPlaneFrame("XY", 0),
};
/**
 * The reference names a plane that no step makes; every `GrowingModel` registers it under this id
 * before its first step.
 */
export const SLANTED: TestPlane = {
  name: "a slanted plane",
  ref: { kind: "construction", featureId: "slanted", frame: slanted },
  frame: slanted,
};
/** What works on XY often fails on the left-handed XZ, at a slant or away from the origin. */
export const TEST_PLANES: readonly TestPlane[] = [
  LEVEL,
  { name: "XZ", ref: { kind: "plane", plane: "XZ", offset: -35 }, frame: principalPlaneFrame("XZ", -35) },
  SLANTED,
];

/**
 * `u` and `v` run within the plane and `height` along its normal, so a negative height lies on the
 * other side.
 */
export const pointAbove = ({ frame }: TestPlane, u: number, v: number, height: number): Vec3 =>
  vecAdd(planePoint(frame, u, v), vecScale(frame.normal, height));

/**
 * The fields come last and so may replace the defaults, such as `suppressed`. They are a plain
 * object, so the compiler doesn't check them against the kind.
 */
export const stepOf = (kind: string, id: string, fields: object): FeatureRecord => ({
  id,
  name: "",
  kind,
  suppressed: false,
  ...fields,
});

/**
 * Evaluates steps one after another on one lasting state, so a test can measure the bodies between
 * two steps. `add` changes that state, and the measuring methods read from it. Bodies are asked
 * for by the id of the step that made them, without the "body:" in front.
 */
export class GrowingModel {
  readonly #order = new Map<string, number>();
  readonly #model = emptyModel();
  readonly context = this.#model.context;
  readonly warnings = this.#model.warnings;
  /**
   * The same map as `#order`, not a copy, so the evaluation sees each number that `add` enters.
   * The two private fields must stay above this line, because fields are set up in order.
   */
  readonly state = { ...this.#model.state, featureOrder: this.#order };
  readonly steps: FeatureRecord[] = [];

  constructor(...steps: readonly FeatureRecord[]) {
    // Comes before the steps, which may already lie on the slanted plane.
    this.addPlane("slanted", slanted);
    this.add(...steps);
  }

  /** Throws the failure of a step. */
  add(...steps: readonly FeatureRecord[]): this {
    for (const step of steps) {
      // Entered before the evaluation, so the step already has its place when it runs. The first
      // step gets 0, the next 1. Ids have to differ: a repeated one doesn't make the map grow, and
      // the next new step would share its number.
      this.#order.set(step.id, this.#order.size);
      // Nothing is awaited, so a step has to do its work synchronously for the next one to build
      // on it.
      void evaluateFeature(step, this.state, this.context);
      // Reached only when the evaluation didn't throw, so `steps` leaves out a step that did.
      this.steps.push(step);
    }
    return this;
  }

  addPlane(featureId: string, frame: PlaneFrame): PlaneRef {
    // Goes straight into the datums, so the plane appears neither in `steps` nor in the order.
    this.state.datums.set(featureId, { featureId, kind: "plane", frame, center: frame.origin, size: 50 });
    return { kind: "construction", featureId, frame };
  }

  /** By the step that made it. */
  body(id: string): BodyRecord {
    const body = this.state.bodies.get(`body:${id}`);
    if (!body) throw new Error(`No body ${id}`);
    return body;
  }

  /** Throws unless the body is valid and has so many solids. */
  volume(id: string, solids = 1): number {
    const { shape } = this.body(id);
    if (!this.context.isSolidValid(shape)) throw new Error(`${id} is not valid`);
    // Counted because a volume alone wouldn't show that a body has fallen into pieces.
    const found = solidsOf(this.context.oc, shape).length;
    if (found !== solids) throw new Error(`${id} has ${found} solids`);
    return this.context.volumeOf(shape);
  }

  /** 0 in the material. */
  distance(id: string, point: Vec3): number {
    const { oc } = this.context;
    // The nearest solid counts; a body without solids is at Infinity.
    return Math.min(...solidsOf(oc, this.body(id).shape).map((solid) => pointToShapeDistance(oc, point, solid)));
  }

  /** The keys that begin so, without that beginning and sorted. */
  keys(id: string, prefix = `${id}:`): readonly string[] {
    // For the id "a", a key "a:top" comes out as "top", and a key that begins with "b:" is
    // dropped.
    return this.body(id)
      .faces.flatMap(({ key }) => (key.startsWith(prefix) ? key.slice(prefix.length) : []))
      .toSorted();
  }

  /** The first face whose key begins so. */
  face(id: string, beginning: string): FaceRef {
    const body = this.body(id);
    // Compares with the whole key, so a name from `keys` needs its prefix back.
    const face = body.faces.find(({ key }) => key.startsWith(beginning));
    if (!face) throw new Error(`No face ${beginning} among ${body.faces.map(({ key }) => key).join(" ")}`);
    const { key, surface, normal, centroid, area } = face;
    return { bodyId: body.id, key, signature: { surface, normal, centroid, area, adjacentFaces: 0 } };
  }

  /** A step that rounds the edge nearest to the point, seams aside; its face is "round:…". */
  filletAt(id: string, point: Vec3, radius: number): FeatureRecord {
    const { oc, topologyOf, edgeKeysOf } = this.context;
    const body = this.body(id);
    const { edges, edgeGeoms, edgeFaces } = topologyOf(body.shape);
    // A seam has the same face on both sides and so doesn't list two faces. At Infinity it loses
    // to any edge between two faces, however near it is.
    const distances = edges.map((edge, index) =>
      edgeFaces[index]?.length === 2 ? pointToShapeDistance(oc, point, edge) : Infinity,
    );
    const index = distances.indexOf(Math.min(...distances));
    // The keys and geometries run parallel to the edges, so one index serves them all. Without
    // edges it is -1, and both lookups give undefined.
    const [key, signature] = [edgeKeysOf(body)[index], edgeGeoms[index]];
    if (!key || !signature) throw new Error(`${id} has no edges`);
    const edge: EdgeRef = { bodyId: body.id, key, signature };
    // The step is only returned; it takes effect once it is passed to `add`.
    return stepOf("fillet", "round", { edges: [edge], radius });
  }

  /** How far the centroid of the face is from the point. */
  offCentre(id: string, beginning: string, point: Vec3): number {
    return vecLength(vecSub(this.face(id, beginning).signature.centroid, point));
  }
}
