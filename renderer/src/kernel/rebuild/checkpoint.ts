import type { Datum } from "#foundation/model/evaluation/datum.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import type { ErrorRefs, ImagePlacement } from "#foundation/model/evaluation/evaluation-result.ts";
import type { SketchProfile } from "#foundation/model/profiles/sketch-profile.ts";
import type { MovedReference } from "#foundation/model/references/follow-references.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import type { TopoDS_Shape } from "#kernel/library/oc.ts";
import type { BodyRecord, EvaluationState, FeatureOrder } from "#kernel/model/evaluation-state.ts";

import { WatchedMap } from "./watched-map.ts";

/** The model after one step. Nothing in it is ever changed, so checkpoints share whatever is equal in them. */
export interface Checkpoint {
  /** Names the steps that lead here. */
  readonly hash: string;
  readonly bodies: ReadonlyMap<string, Readonly<BodyRecord>>;
  readonly order: readonly string[];
  /** Every body there ever was, in the order of appearance. */
  readonly creationOrder: ReadonlySet<string>;
  readonly sketches: ReadonlyMap<string, EvaluatedSketch>;
  readonly sketchFeatures: ReadonlyMap<string, SketchFeature>;
  readonly sketchRegions: ReadonlyMap<string, readonly SketchProfile[]>;
  readonly datums: ReadonlyMap<string, Datum>;
  readonly placements: ReadonlyMap<string, ImagePlacement>;
  readonly createdCount: number;
  readonly errors: ReadonlyMap<string, string>;
  readonly warnings: ReadonlyMap<string, string>;
  readonly errorRefs: ReadonlyMap<string, ErrorRefs>;
  readonly movedReferences: ReadonlyMap<string, readonly MovedReference[]>;
}

export interface WatchedParts {
  readonly bodies: WatchedMap<BodyRecord>;
  readonly sketches: WatchedMap<EvaluatedSketch>;
  readonly sketchFeatures: WatchedMap<SketchFeature>;
  readonly sketchRegions: WatchedMap<readonly SketchProfile[]>;
  readonly datums: WatchedMap<Datum>;
  readonly placements: WatchedMap<ImagePlacement>;
}

/** The model while steps are applied to it, with what they had to say, by step id. */
export interface RebuildState {
  readonly state: EvaluationState;
  /** The maps of the state. */
  readonly watched: WatchedParts;
  /** Bodies that were put at the end of the order. */
  readonly touched: Set<string>;
  readonly creationOrder: Set<string>;
  readonly errors: Map<string, string>;
  readonly warnings: Map<string, string>;
  readonly errorRefs: Map<string, ErrorRefs>;
  readonly movedReferences: Map<string, readonly MovedReference[]>;
  /** Warnings and moved references go to this step from now on. */
  setCurrent(featureId: string): void;
}

/** Starts from a checkpoint, which stays as it is, or from an empty model. */
export function restoreCheckpoint(checkpoint: Checkpoint | undefined, featureOrder: FeatureOrder): RebuildState {
  const warnings = new Map(checkpoint?.warnings);
  const movedReferences = new Map(checkpoint?.movedReferences);
  const touched = new Set<string>();
  let current = "";
  const watched: WatchedParts = {
    bodies: new WatchedMap<BodyRecord>(checkpoint?.bodies, { copy: (body) => ({ ...body }) }),
    sketches: new WatchedMap(checkpoint?.sketches),
    sketchFeatures: new WatchedMap(checkpoint?.sketchFeatures),
    sketchRegions: new WatchedMap(checkpoint?.sketchRegions),
    datums: new WatchedMap(checkpoint?.datums),
    placements: new WatchedMap(checkpoint?.placements),
  };
  const state: EvaluationState = {
    ...watched,
    order: [...(checkpoint?.order ?? [])],
    featureOrder,
    createdCount: checkpoint?.createdCount ?? 0,
    warn: (message) => addWarning(warnings, current, message),
    noteMoved(reference) {
      movedReferences.set(current, [...(movedReferences.get(current) ?? []), reference]);
    },
    touch(bodyId) {
      touched.add(bodyId);
      const position = state.order.indexOf(bodyId);
      if (position >= 0) state.order.push(...state.order.splice(position, 1));
    },
  };
  return {
    state,
    watched,
    touched,
    creationOrder: new Set(checkpoint?.creationOrder),
    errors: new Map(checkpoint?.errors),
    warnings,
    errorRefs: new Map(checkpoint?.errorRefs),
    movedReferences,
    setCurrent: (featureId) => void (current = featureId),
  };
}

/** The warnings of one step stand in one text. */
export function addWarning(warnings: Map<string, string>, featureId: string, message: string): void {
  const earlier = warnings.get(featureId);
  warnings.set(featureId, earlier === undefined ? message : `${earlier}; ${message}`);
}

export function captureCheckpoint(hash: string, rebuild: RebuildState, previous: Checkpoint | undefined): Checkpoint {
  const { state } = rebuild;
  const bodies = new Map<string, Readonly<BodyRecord>>();
  for (const [id, body] of state.bodies) {
    const known = previous?.bodies.get(id);
    bodies.set(id, known && sameMembers(known, body) ? known : Object.freeze({ ...body }));
  }
  const { creationOrder } = rebuild;
  const nothingCreated = previous?.creationOrder.size === creationOrder.size;
  return {
    hash,
    bodies: shareMap(previous?.bodies, bodies),
    order: shareList(previous?.order, state.order),
    creationOrder: nothingCreated ? previous.creationOrder : new Set(creationOrder),
    sketches: shareMap(previous?.sketches, state.sketches),
    sketchFeatures: shareMap(previous?.sketchFeatures, state.sketchFeatures),
    sketchRegions: shareMap(previous?.sketchRegions, state.sketchRegions),
    datums: shareMap(previous?.datums, state.datums),
    placements: shareMap(previous?.placements, state.placements),
    createdCount: state.createdCount,
    errors: shareMap(previous?.errors, rebuild.errors),
    warnings: shareMap(previous?.warnings, rebuild.warnings),
    errorRefs: shareMap(previous?.errorRefs, rebuild.errorRefs),
    movedReferences: shareMap(previous?.movedReferences, rebuild.movedReferences),
  };
}

/** The previous list if it is equal, else a copy. */
function shareList<Item>(previous: readonly Item[] | undefined, list: readonly Item[]): readonly Item[] {
  const equal = previous?.length === list.length && previous.every((item, index) => item === list[index]);
  return equal ? previous : [...list];
}

/** Likewise; the order counts, since answers list sketches and datums in it. */
function shareMap<Value>(
  previous: ReadonlyMap<string, Value> | undefined,
  map: ReadonlyMap<string, Value>,
): ReadonlyMap<string, Value> {
  if (previous?.size !== map.size) return new Map(map);
  const entries = previous.entries();
  for (const [key, value] of map) {
    const entry = entries.next().value;
    if (entry?.[0] !== key || entry[1] !== value) return new Map(map);
  }
  return previous;
}

export const sameMembers = (a: object, b: object): boolean =>
  Object.keys(a).length === Object.keys(b).length &&
  Object.entries(a).every(([name, value]) => Reflect.get(b, name) === value);

/** The shapes that the checkpoint needs alive, with their numbers of faces. */
export function shapesOf(checkpoint: Checkpoint): ReadonlyMap<TopoDS_Shape, number> {
  const shapes = new Map<TopoDS_Shape, number>();
  for (const { shape, faces, instance } of checkpoint.bodies.values()) {
    shapes.set(shape, faces.length);
    // An export writes the original once for all of its copies, even when the original body is gone.
    if (instance) shapes.set(instance.sourceShape, faces.length);
  }
  return shapes;
}
