import { rigidTransformOf } from "#foundation/geometry/placement.ts";
import { transformPointBy, type RigidTransform } from "#foundation/geometry/placement.ts";
import { moveEdges, moveFaces, moveMesh } from "#foundation/model/evaluation/move-mesh.ts";
import type { BodyInstance, ResultBody } from "#foundation/model/evaluation/result-body.ts";

import type { TopoDS_Shape } from "../library/oc.ts";
import type { Bounds } from "../measures/face-metrics-cache.ts";
import type { BodyRecord, InstanceRecord } from "../model/evaluation-state.ts";

import { resultBody, type BodyGeometry } from "./body-geometry.ts";

interface Entry {
  readonly sourceMeshId: string;
  readonly placement: readonly number[];
  readonly geometry: BodyGeometry;
}

/** Results of bodies that are placed copies of others: the original's, moved. */
export class InstanceResults {
  private readonly boundsOf: (shape: TopoDS_Shape) => Bounds;
  private readonly nextMeshId: () => string;
  /** From the evaluation before, by body id; what the present one does not use again goes with it. */
  private former: ReadonlyMap<string, Entry> = new Map();
  private current = new Map<string, Entry>();

  constructor(boundsOf: (shape: TopoDS_Shape) => Bounds, nextMeshId: () => string) {
    this.boundsOf = boundsOf;
    this.nextMeshId = nextMeshId;
  }

  /** Null when the body is no copy, or when it or its original has changed since it was placed. */
  resultOf(
    body: BodyRecord,
    bodies: ReadonlyMap<string, BodyRecord>,
    results: ReadonlyMap<string, ResultBody>,
  ): { readonly body: ResultBody; readonly reused: boolean } | null {
    const { instance } = body;
    if (instance?.shape !== body.shape) return null;
    const source = results.get(instance.sourceBodyId);
    if (!source?.meshId || bodies.get(instance.sourceBodyId)?.shape !== instance.sourceShape) return null;

    const known = this.former.get(body.id);
    const reused = known?.sourceMeshId === source.meshId && isSamePlacement(known.placement, instance.placement);
    const entry = reused ? known : this.place(source, source.meshId, instance);
    this.current.set(body.id, entry);
    const geometry = { ...entry.geometry, valid: source.valid };
    return { body: { ...resultBody(body, geometry), instance: describe(instance) }, reused };
  }

  endEvaluation(): void {
    this.former = this.current;
    this.current = new Map();
  }

  private place(source: ResultBody, sourceMeshId: string, { shape, placement }: InstanceRecord): Entry {
    const transform = rigidTransformOf(placement);
    const [min, max] = keepsAxes(transform) ? moveBox(source, transform) : this.boundsOf(shape);
    const geometry = {
      meshId: this.nextMeshId(),
      min,
      max,
      volume: source.volume,
      valid: source.valid,
      mesh: moveMesh(source.mesh, transform),
      faces: moveFaces(source.faces, transform),
      edges: moveEdges(source.edges, transform),
    };
    return { sourceMeshId, placement, geometry };
  }
}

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

function moveBox({ min, max }: ResultBody, transform: RigidTransform): Bounds {
  const [a, b] = [transformPointBy(transform, min), transformPointBy(transform, max)];
  return [
    [Math.min(a[0], b[0]), Math.min(a[1], b[1]), Math.min(a[2], b[2])],
    [Math.max(a[0], b[0]), Math.max(a[1], b[1]), Math.max(a[2], b[2])],
  ];
}
