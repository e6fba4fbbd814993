import { combine } from "../features/combine/combine.ts";
import type { FullLibrary } from "../full-library/client.ts";
import { describeKernelError, isFatalKernelError } from "../library/describe-error.ts";
import { FeatureError } from "../library/kernel-errors.ts";
import type { Oc, TopoDS_Shape } from "../library/oc.ts";
import { edgesOf, facesOf } from "../library/shapes.ts";
import type { ShapeMeasures } from "../measures/shape-measures.ts";
import type { MeshLibrary } from "#kernel/library/mesh-library.ts";
import { addBody } from "../model/add-body.ts";
import type { KernelContext, Warn } from "../model/kernel-context.ts";
import { timePhase } from "../model/phase-times.ts";
import { describeFace } from "../naming/describe-face.ts";
import { edgeKeysFromFaces } from "../naming/edge-keys.ts";
import { withKeys } from "../naming/name-faces.ts";
import { nameResult } from "../naming/name-result.ts";
import type { StepWatch } from "#kernel/library/step-watch.ts";
import { resolveEdges } from "../references/resolve-edges.ts";
import { resolveFace } from "../references/resolve-face.ts";
import { buildTopologyIndex } from "../topology/build-topology-index.ts";
import type { ShapeInfos } from "../topology/shape-info.ts";

export interface ContextServices {
  readonly oc: Oc;
  readonly fullLibrary: FullLibrary;
  readonly meshLibrary: MeshLibrary;
  readonly shapes: ShapeInfos;
  readonly topologyOf: KernelContext["topologyOf"];
  readonly measures: ShapeMeasures;
  /** Reaches the step being evaluated. */
  readonly warn: Warn;
  readonly noteMoved: KernelContext["noteMoved"];
  readonly watch: StepWatch;
}

/** Gathers the services of all folders of the kernel for the evaluators. */
export function makeContext(services: ContextServices): KernelContext {
  const { oc, fullLibrary, meshLibrary, shapes, topologyOf, measures, warn, noteMoved, watch } = services;
  const context: KernelContext = {
    oc,
    fullLibrary,
    ...meshLibrary,
    warn,
    noteMoved,
    clock: watch,
    topologyOf,
    withKeys,
    addBody,
    fail(message, refs) {
      throw new FeatureError(message, refs);
    },
    isFailure: (error) => error instanceof FeatureError || isFatalKernelError(oc, error),
    describeError: (error) => describeKernelError(oc, error),
    describeFace: (face) => describeFace(oc, face),
    describeShape: (shape) => topologyOf(shape).faces.map((face) => describeFace(oc, face)),
    facesOf: (shape) => facesOf(oc, shape),
    edgesOf: (shape) => edgesOf(oc, shape),
    resolveFace: (body, ref, warnOfRef) => resolveFace(context, body, ref, warnOfRef),
    resolveEdges: (body, refs, warnOfRef) => resolveEdges(context, body, refs, warnOfRef),
    combine: (...input) => combine(context, ...input),
    nameResult: (...input) => timePhase("history", () => nameResult(context, ...input)),
    edgeKeysOf({ shape, faces }) {
      const info = shapes.of(shape);
      if (info.edgeKeys?.faces !== faces) info.edgeKeys = { faces, keys: edgeKeysFromFaces(topologyOf(shape), faces) };
      return info.edgeKeys.keys;
    },
    boundsOf: (shape) => measures.boundsOf(shape),
    diagonalOf: (shape) => measures.diagonalOf(shape),
    volumeOf: (shape) => measures.volumeOf(shape),
    isSolidValid: (shape) => measures.isSolidValid(shape),
    meshDerivedShapes: new WeakSet(),
  };
  return context;
}

/** Numbers the faces and edges of each shape once, for as long as the shape lives. */
export const topologyMemo =
  (oc: Oc, shapes: ShapeInfos): KernelContext["topologyOf"] =>
  (shape, sources = []) => {
    const known = (source: TopoDS_Shape) => shapes.peek(source)?.topology ?? [];
    return (shapes.of(shape).topology ??= timePhase("topology", () =>
      buildTopologyIndex(oc, shape, sources.flatMap(known)),
    ));
  };
