import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ErrorRefs } from "#foundation/model/evaluation/evaluation-result.ts";
import type { EdgeRef, FaceRef } from "#foundation/model/references/face-and-edge-refs.ts";
import type { FullLibrary } from "#kernel/full-library/client.ts";
import type { MeshLibrary } from "#kernel/library/mesh-library.ts";
import type { Oc, TopoDS_Edge, TopoDS_Face, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { StepWatch } from "#kernel/library/step-watch.ts";
import type { FaceGeometry, FaceName, FaceRecord } from "#kernel/topology/face-record.ts";
import type { OperationHistory } from "#kernel/topology/operation-history.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";

import type { BodyRecord, EvaluationState, FeatureOrder } from "./evaluation-state.ts";

export type Warn = (message: string) => void;

/** A shape with the records of its faces: what an operation starts from. */
export interface NamedShape {
  readonly shape: TopoDS_Shape;
  readonly faces: readonly FaceRecord[];
}

export interface NamingSource extends NamedShape {
  /** The tool of a cut: its faces look the other way in the result. */
  readonly reversed?: boolean;
}

/** A sub-shape whose generated faces get a role of their own, such as a filleted edge. */
export interface RoleGenerator {
  readonly raw: TopoDS_Shape;
  readonly role: string;
}

/** Names a face that no history and no identity named; `names` holds null where no rule applied yet. */
export type FallbackKey = (face: number, names: readonly (FaceName | null)[], topology: TopologyIndex) => string;

export type CombineOperation = "join" | "cut" | "intersect";

export interface ResolvedFace {
  readonly face: TopoDS_Face;
  readonly geom: FaceRecord;
  readonly topology: TopologyIndex;
  readonly index: number;
}

export interface ResolvedEdges {
  readonly topology: TopologyIndex;
  /** One for each reference, in order. */
  readonly indices: readonly number[];
  /** More pieces of an edge that was in fewer when all of them were chosen. */
  readonly further: readonly number[];
}

export interface EdgeOptions {
  /** Where an edge was divided and nothing tells which piece is meant, the step takes all of them. */
  readonly takesPieces?: boolean;
}

/** The services through which every feature evaluator reaches the library, the naming and the references. */
export interface KernelContext extends MeshLibrary {
  readonly oc: Oc;
  /** For what `oc` lacks; see `operations/shape-operations.ts`. */
  readonly fullLibrary: FullLibrary;
  /** Raises the failure of the step. */
  readonly fail: (message: string, refs?: ErrorRefs) => never;
  /** True for a step's failure and for a fatal error: pass those on, and put anything else into words. */
  readonly isFailure: (error: unknown) => boolean;
  readonly describeError: (error: unknown) => string;
  readonly describeFace: (face: TopoDS_Face) => FaceGeometry;
  readonly describeShape: (shape: TopoDS_Shape) => readonly FaceGeometry[];
  /** Built once for a shape; edge descriptions are taken over from the shapes it was made from. */
  readonly topologyOf: (shape: TopoDS_Shape, sources?: readonly TopoDS_Shape[]) => TopologyIndex;
  /** Likewise for a copy of the shape with that topology. */
  readonly topologyOfCopy: (copy: TopoDS_Shape, original: TopologyIndex) => TopologyIndex;
  readonly facesOf: (shape: TopoDS_Shape) => readonly TopoDS_Face[];
  readonly edgesOf: (shape: TopoDS_Shape) => readonly TopoDS_Edge[];
  readonly resolveFace: (body: BodyRecord, ref: FaceRef, warn: Warn) => ResolvedFace;
  readonly resolveEdges: (
    body: BodyRecord,
    refs: readonly EdgeRef[],
    warn: Warn,
    options?: EdgeOptions,
  ) => ResolvedEdges;
  /** Joins, cuts or intersects the target with the tool and puts the result in its place. */
  readonly combine: (
    target: BodyRecord,
    tool: NamedShape,
    operation: CombineOperation,
    featureId: string,
    featureOrder: FeatureOrder,
    /** Whether the user asked for just this, and no other way is tried where it fails. */
    isWholeStep?: boolean,
  ) => void;
  readonly nameResult: (
    result: TopoDS_Shape,
    history: OperationHistory | null,
    sources: readonly NamingSource[],
    featureOrder: FeatureOrder,
    fallback: FallbackKey,
    generators?: readonly RoleGenerator[],
  ) => readonly FaceRecord[];
  readonly withKeys: (faces: readonly FaceGeometry[], names: readonly FaceName[]) => readonly FaceRecord[];
  readonly edgeKeysOf: (body: BodyRecord) => readonly string[];
  readonly diagonalOf: (shape: TopoDS_Shape) => number;
  readonly boundsOf: (shape: TopoDS_Shape) => readonly [min: Vec3, max: Vec3];
  readonly volumeOf: (shape: TopoDS_Shape) => number;
  /** Whether the shape passes the full check and holds a volume; remembered for each shape. */
  readonly isSolidValid: (shape: TopoDS_Shape) => boolean;
  /** Shapes that descend from a mesh: their booleans are always checked. */
  readonly meshDerivedShapes: WeakSet<TopoDS_Shape>;
  /** Adds a warning to the step being evaluated, for services that get no state. */
  readonly warn: Warn;
  /** Likewise, tells how a face or edge that it refers to looks now. */
  readonly noteMoved: EvaluationState["noteMoved"];
  /** For the step being evaluated, which fails at the price of the worker if it holds the thread beyond its limit. */
  readonly clock: Pick<StepWatch, "limit" | "limitPauses" | "timeLeftMs" | "requireTime" | "waitUncounted">;
  readonly addBody: (state: EvaluationState, body: Omit<BodyRecord, "color">, color?: string) => BodyRecord;
}

/**
 * Applies one step to the state; an ordinary failure is raised through the context's `fail`. Typed as a method, so that
 * an evaluator of one kind fits the table of all kinds, which hands it only steps of its own.
 */
export type FeatureEvaluator<Feature extends FeatureRecord = FeatureRecord> = {
  evaluate(feature: Feature, state: EvaluationState, context: KernelContext): void | Promise<void>;
}["evaluate"];
