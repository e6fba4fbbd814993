import { movedBox } from "#foundation/geometry/box3.ts";
import type { Box3 } from "#foundation/geometry/box3.ts";
import {
  columnMatrixOf,
  inversePlacement,
  NO_PLACEMENT,
  placementProduct,
  rigidTransformOf,
  type RigidTransform,
} from "#foundation/geometry/placement.ts";
import { moveEdges, moveFaces, moveMesh } from "#foundation/model/evaluation/move-mesh.ts";
import type { BodyInstance, ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord, InstanceRecord, RigidCopy } from "#kernel/model/evaluation-state.ts";
import { shownNames } from "#kernel/naming/copy-marks.ts";
import { edgeKeysFromFaces } from "#kernel/naming/edge-keys.ts";
import type { FaceName } from "#kernel/topology/face-record.ts";

import { resultBody, type BodyGeometry } from "./body-geometry.ts";

interface Entry {
  readonly sourceMeshId: string;
  readonly placement: readonly number[];
  readonly faces: BodyRecord["faces"];
  readonly geometry: BodyGeometry;
}

/** A result that shows a shape, at a place of its own. */
interface Model {
  readonly result: ResultBody;
  /** From where it is shown to where the shape lies. */
  readonly back: RigidTransform;
}

/** Results of bodies that are placed copies of others: the original's, moved. */
export class InstanceResults {
  readonly #boundsOf: (shape: TopoDS_Shape) => Box3;
  readonly #nextMeshId: () => string;
  /** From the evaluation before, by body id; what the present one does not use again goes with it. */
  #former: ReadonlyMap<string, Entry> = new Map();
  #current = new Map<string, Entry>();
  readonly #models = new Map<TopoDS_Shape, Model>();

  constructor(boundsOf: (shape: TopoDS_Shape) => Box3, nextMeshId: () => string) {
    this.#boundsOf = boundsOf;
    this.#nextMeshId = nextMeshId;
  }

  /** Null when the body is no copy any more, or when no body before it shows what it is a copy of. */
  resultOf(
    body: BodyRecord,
    bodies: ReadonlyMap<string, BodyRecord>,
  ): { readonly body: ResultBody; readonly reused: boolean; readonly source: ResultBody } | null {
    const copy = copyOf(body);
    const model = copy && this.#models.get(copy.sourceShape);
    if (!copy || !model?.result.meshId) return null;
    const { meshId: sourceMeshId, valid } = model.result;
    const transform = placementProduct(rigidTransformOf(copy.placement), model.back);
    const placement = columnMatrixOf(transform);

    const known = this.#former.get(body.id);
    const reused =
      known?.sourceMeshId === sourceMeshId &&
      isSamePlacement(known.placement, placement) &&
      haveSameKeys(known.faces, body.faces);
    const geometry = reused ? known.geometry : this.#place(model.result, transform, body);
    this.#current.set(body.id, { sourceMeshId, placement, faces: body.faces, geometry });
    const { instance } = body;
    const isLinked = instance === copy && bodies.get(instance.sourceBodyId)?.shape === instance.sourceShape;
    const result = resultBody(body, { ...geometry, valid });
    const shown = isLinked ? { ...result, instance: describe(instance) } : result;
    return { body: shown, reused, source: model.result };
  }

  /** Where the original has changed or is gone, its first copy stands in for it. */
  remember(body: BodyRecord, result: ResultBody): void {
    this.#models.set(body.shape, { result, back: NO_PLACEMENT });
    const copy = copyOf(body);
    if (!copy || this.#models.has(copy.sourceShape)) return;
    this.#models.set(copy.sourceShape, { result, back: inversePlacement(rigidTransformOf(copy.placement)) });
  }

  endEvaluation(): void {
    this.#former = this.#current;
    this.#current = new Map();
    this.#models.clear();
  }

  #place(source: ResultBody, transform: RigidTransform, { shape, faces }: BodyRecord): BodyGeometry {
    const [min, max] = keepsAxes(transform) ? movedBox([source.min, source.max], transform) : this.#boundsOf(shape);
    // The counters in keys follow the places, so a turned copy has them in an order of its own.
    const edges = moveEdges(source.edges, transform);
    const edgeKeys = edgeKeysFromFaces({ edgeFaces: edges.map((edge) => edge.faceIndices), edgeGeoms: edges }, faces);
    const names = shownNames(faces);
    return {
      meshId: this.#nextMeshId(),
      min,
      max,
      volume: source.volume,
      valid: source.valid,
      mesh: moveMesh(source.mesh, transform),
      faces: moveFaces(source.faces, transform).map((face, index) => Object.assign(face, names[index])),
      edges: edges.map((edge, index) => Object.assign(edge, { key: edgeKeys[index] ?? edge.key })),
    };
  }
}

const copyOf = ({ shape, instance, rigidCopy }: BodyRecord): RigidCopy | undefined =>
  [instance, rigidCopy].find((copy) => copy?.shape === shape);

const haveSameKeys = (a: readonly FaceName[], b: readonly FaceName[]): boolean =>
  a.every(({ key }, index) => key === b[index]?.key);

const describe = ({ featureId, index, sourceBodyId, placement }: InstanceRecord): BodyInstance => ({
  featureId,
  index,
  sourceBodyId,
  placement,
});

const isSamePlacement = (a: readonly number[], b: readonly number[]): boolean =>
  a === b || a.every((value, index) => value === b[index]);

/** Whether a box stays a box along the axes, as in a shift or a quarter turn: measuring the copy is spared then. */
const keepsAxes = ({ m }: RigidTransform): boolean =>
  m.every((value) => Math.abs(value) < 1e-12 || Math.abs(Math.abs(value) - 1) < 1e-12);
