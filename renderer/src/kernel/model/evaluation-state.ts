import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { RigidTransform } from "#foundation/geometry/placement.ts";
import type { Datum } from "#foundation/model/evaluation/datum.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { ImagePlacement } from "#foundation/model/evaluation/evaluation-result.ts";
import type { FaceStyle } from "#foundation/model/evaluation/result-body.ts";
import type { SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import type { MovedReference } from "#foundation/model/references/follow-references.ts";
import type { SeatName } from "#foundation/model/references/part-seat.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { FaceRecord } from "#kernel/topology/face-record.ts";

/** Says that one shape is another, moved: one mesh serves both. It keeps neither of them alive. */
export interface RigidCopy {
  readonly shape: TopoDS_Shape;
  readonly sourceShape: TopoDS_Shape;
  /** Column-major, 16 numbers. */
  readonly placement: readonly number[];
}

/** A copy that counts as the same part as its original, in assemblies and in files. */
export interface InstanceRecord extends RigidCopy {
  readonly sourceBodyId: string;
  readonly featureId: string;
  readonly index: number;
}

/** Where a library part stands, and each of its copies. */
export interface PartStand {
  readonly at: Vec3;
  /** Where it stands by its step's record, which knows only later that its hole has taken it along. */
  readonly recorded: Vec3;
  readonly axis: Vec3;
  /** In a hole or on a post, with which it goes. */
  readonly isSeated: boolean;
  /** The one that it was put on, also while that is gone. A part that was moved since has none. */
  readonly seat?: SeatName | undefined;
}

/** What the last Move/Rotate step did to a body. */
export interface LastMove {
  readonly stepId: string;
  /** As the step has it. */
  readonly recorded: RigidTransform;
  /** Where the body went from there, to stay at its joint. */
  readonly further: RigidTransform;
}

/** A body while the history is replayed. Evaluators replace `shape` and `faces` together, never one alone. */
export interface BodyRecord {
  readonly id: string;
  name: string;
  color: string;
  readonly createdBy: string;
  /** The last step that replaced the shape; set by the rebuild. */
  changedBy?: string;
  shape: TopoDS_Shape;
  /** One for each face of the shape's topology index, in its order. */
  faces: readonly FaceRecord[];
  instance?: InstanceRecord;
  /** Of an independent copy; it holds for as long as the body has that shape. */
  rigidCopy?: RigidCopy;
  stand?: PartStand;
  lastMove?: LastMove;
  /** How steps have moved the whole body since it was made; of a copy, since its original was. */
  motion?: RigidTransform;
  itemPath?: readonly string[];
  faceStyles?: Readonly<Record<string, FaceStyle>>;
}

/** The model while the history is replayed: what feature evaluators read and change. */
export interface EvaluationState {
  readonly bodies: Map<string, BodyRecord>;
  /** Body ids; the body touched last stands last. */
  order: string[];
  readonly sketches: Map<string, EvaluatedSketch>;
  /** Sketch steps as they now stand: a transform may have moved one. */
  readonly sketchFeatures: Map<string, SketchFeature>;
  readonly sketchRegions: Map<string, readonly SketchProfile[]>;
  readonly datums: Map<string, Datum>;
  readonly placements: Map<string, ImagePlacement>;
  /** Step id to its place in the history. */
  readonly featureOrder: FeatureOrder;
  /** Picks the colour of the next body. */
  createdCount: number;
  /** Adds a warning to the step being evaluated. */
  warn(message: string): void;
  /** Tells how a face or edge that the step refers to looks now. */
  noteMoved(reference: MovedReference): void;
  touch(bodyId: string): void;
}

export type FeatureOrder = ReadonlyMap<string, number>;
