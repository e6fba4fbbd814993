import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { disambiguateKeys } from "#foundation/model/references/topology-keys.ts";
import { loadMeshLibrary } from "#kernel/library/mesh-library.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import { StepWatch } from "#kernel/library/step-watch.ts";
import { FaceMetricsCache } from "#kernel/measures/face-metrics-cache.ts";
import { ShapeMeasures } from "#kernel/measures/shape-measures.ts";
import type { BodyRecord, EvaluationState } from "#kernel/model/evaluation-state.ts";
import type { KernelContext } from "#kernel/model/kernel-context.ts";
import { restoreCheckpoint } from "#kernel/rebuild/checkpoint.ts";
import { makeContext, topologyMemo } from "#kernel/session/make-context.ts";
import { ShapeInfos } from "#kernel/topology/shape-info.ts";

import { sharedFullLibrary } from "./full-library-thread.ts";
import { loadKernelLibrary } from "./kernel-library.ts";

export interface EmptyModel {
  readonly state: EvaluationState;
  readonly context: KernelContext;
  /** What steps warned of so far. */
  readonly warnings: readonly string[];
}

// Loaded with the module, so that no test's time limit covers it.
const oc = await loadKernelLibrary();
const meshLibrary = await loadMeshLibrary();

/** All that an evaluator needs, and a model without any steps. */
export function emptyModel(): EmptyModel {
  const shapes = new ShapeInfos();
  const topologyOf = topologyMemo(oc, shapes);
  const warnings: string[] = [];
  const warn = (message: string): void => void warnings.push(message);
  const context = makeContext({
    oc,
    fullLibrary: sharedFullLibrary,
    meshLibrary,
    shapes,
    topologyOf,
    measures: new ShapeMeasures(shapes, new FaceMetricsCache(oc), topologyOf),
    warn,
    noteMoved() {},
    watch: new StepWatch(),
  });
  return { state: { ...restoreCheckpoint(undefined, new Map()).state, warn }, context, warnings };
}

const SIDES = new Map([
  ["-1,0,0", "left"],
  ["1,0,0", "right"],
  ["0,-1,0", "front"],
  ["0,1,0", "back"],
  ["0,0,-1", "bottom"],
  ["0,0,1", "top"],
]);

const sideOf = (normal: Vec3 | null): string =>
  (normal && SIDES.get(String(normal.map((value) => Math.round(value))))) ?? "round";

/** Adds a body called "Block" whose faces are called by where they look: "top", "left#1", "round". */
export function addBlock({ state, context }: EmptyModel, shape: TopoDS_Shape, id = "body:block"): BodyRecord {
  const faces = context.describeShape(shape);
  const names = disambiguateKeys(
    faces.map(({ normal }) => ({ key: sideOf(normal), aliases: [] })),
    faces.map(({ centroid }) => centroid),
    "#",
  );
  return context.addBody(state, { id, name: "Block", createdBy: "step", shape, faces: context.withKeys(faces, names) });
}

/** The answer, or in its place the message of the failure. */
export function answerOrMessage(run: () => unknown): unknown {
  try {
    return run();
  } catch (error) {
    return error instanceof Error ? error.message : error;
  }
}
