/*
 * Binds the library handle and the session's services into one `KernelContext`, so evaluators can
 * resolve references, name results and measure shapes without passing `oc` along. `resolveFace`,
 * `resolveEdges`, `combine` and `nameResult` are given the context itself and so can call back
 * into it. Face numbering and edge keys are stored on the per-shape record that `shapes.of`
 * returns; that record is the state shared with `topologyMemo` when both get the same `shapes`.
 * Whichever function numbers a shape first settles its topology for later callers.
 */
import { combine } from "#kernel/features/combine/combine.ts";
import type { FullLibrary } from "#kernel/full-library/client.ts";
import { describeKernelError, endsAttempts } from "#kernel/library/describe-error.ts";
import { FeatureError } from "#kernel/library/kernel-errors.ts";
import type { MeshLibrary } from "#kernel/library/mesh-library.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import { edgesOf, facesOf } from "#kernel/library/shapes.ts";
import type { StepWatch } from "#kernel/library/step-watch.ts";
import type { ShapeMeasures } from "#kernel/measures/shape-measures.ts";
import { addBody } from "#kernel/model/add-body.ts";
import type { KernelContext, Warn } from "#kernel/model/kernel-context.ts";
import { timePhase } from "#kernel/model/phase-times.ts";
import { describeFace } from "#kernel/naming/describe-face.ts";
import { edgeKeysFromFaces } from "#kernel/naming/edge-keys.ts";
import { withKeys } from "#kernel/naming/name-faces.ts";
import { nameResult } from "#kernel/naming/name-result.ts";
import { resolveEdges } from "#kernel/references/resolve-edges.ts";
import { resolveFace } from "#kernel/references/resolve-face.ts";
import { buildTopologyIndex, indexOfCopy } from "#kernel/topology/build-topology-index.ts";
import type { ShapeInfos } from "#kernel/topology/shape-info.ts";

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
    // Fills the same slot as `topologyMemo`, so a copy must come here before anything else asks
    // for its topology. Once the slot is filled, the stored index is returned and `original` is
    // not looked at.
    topologyOfCopy: (copy, original) =>
      (shapes.of(copy).topology ??= timePhase("topology", () => indexOfCopy(oc, copy, original))),
    withKeys,
    addBody,
    fail(message, refs) {
      throw new FeatureError(message, refs);
    },
    // True for what `fail` throws and also for library errors that `endsAttempts` picks out, which
    // are not `FeatureError`s.
    isFailure: (error) => error instanceof FeatureError || endsAttempts(oc, error),
    describeError: (error) => describeKernelError(oc, error),
    describeFace: (face) => describeFace(oc, face),
    describeShape: (shape) => topologyOf(shape).faces.map((face) => describeFace(oc, face)),
    facesOf: (shape) => facesOf(oc, shape),
    edgesOf: (shape) => edgesOf(oc, shape),
    // This and the closures below read `context` when called, not while the literal is being
    // built, so the constant is set by then.
    resolveFace: (body, ref, warnOfRef) => resolveFace(context, body, ref, warnOfRef),
    resolveEdges: (body, refs, warnOfRef, options) => resolveEdges(context, body, refs, warnOfRef, options),
    combine: (...input) => combine(context, ...input),
    nameResult: (...input) => timePhase("history", () => nameResult(context, ...input)),
    edgeKeysOf({ shape, faces }) {
      const info = shapes.of(shape);
      // Keys belong to one `faces` object, compared by identity. Another object, even with equal
      // content, replaces them, so a shape holds one set at a time and `faces` must not be changed
      // in place.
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
    // A source that has not been numbered yet adds nothing; it is not numbered on demand.
    const known = (source: TopoDS_Shape) => shapes.peek(source)?.topology ?? [];
    // `sources` count only on the call that does the numbering. Later calls return the stored
    // index whatever they pass, and add no time to the phase.
    return (shapes.of(shape).topology ??= timePhase("topology", () =>
      buildTopologyIndex(oc, shape, sources.flatMap(known)),
    ));
  };
