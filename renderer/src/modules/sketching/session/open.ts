/*
 * Turns a stored sketch, or a place for a new one, into the session that the sketcher works on.
 * The target is resolved to a plane first and then to a frame in space, and without both there is
 * no session. Nothing is written to the document's steps here: a new sketch only gets an id, and
 * becomes a step when it is finished.
 */
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { faceRefAt, findSketch, isPlanarFaceAt } from "#foundation/model/evaluation/find-topology.ts";
import { sketchToEdit } from "#foundation/model/parameters/reserved-names.ts";
import type { PrincipalPlane } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import { planeFrameOf } from "#foundation/model/references/resolve-plane.ts";
import { isSketchFeature } from "#foundation/model/sketch/is-sketch-feature.ts";
import type { SketchFeature } from "#foundation/model/sketch/sketch.ts";
import type { DocumentState } from "#store/document/document-state.ts";

import { defaultSketchPlane } from "../default-sketch-plane.ts";
import { createSketchTool, type SketchToolName } from "../tools/sketch-tools.ts";

import type { SketchSession } from "./sketch-session.ts";

interface BodyFace {
  readonly bodyId: string;
  readonly faceKey: string;
}

/** What to open, or where to start: the first that is given counts. */
export interface SketchTarget {
  readonly featureId?: string | undefined;
  readonly face?: BodyFace | undefined;
  /** The step of a construction plane. */
  readonly datum?: string | undefined;
  readonly plane?: PrincipalPlane | undefined;
  readonly tool?: SketchToolName | undefined;
}

/**
 * A step of another kind under this id counts as not found.
 */
export function findSketchFeature(features: readonly FeatureRecord[], id: string): SketchFeature | undefined {
  const feature = features.find((candidate) => candidate.id === id);
  return feature && isSketchFeature(feature) ? feature : undefined;
}

/** Nothing where there is no such sketch or plane. */
export function openSession(document: DocumentState, target: SketchTarget): SketchSession | undefined {
  const { features, evaluation } = document;
  // An id that no longer leads to a sketch doesn't start a new one: feature and plane stay
  // undefined, and so does the answer.
  const isNew = target.featureId === undefined;
  const feature = isNew ? undefined : findSketchFeature(features, target.featureId);
  const plane = isNew ? newPlane(evaluation, target) : feature?.plane;
  // The frame that the stored sketch was evaluated with comes first; its plane is resolved anew
  // only where there is no such result.
  const frame = (feature && findSketch(evaluation, feature.id)?.frame) ?? (plane && planeFrameOf(plane, evaluation));
  if (!plane || !frame) return undefined;
  const sketch = sketchToEdit(feature, document);
  // Sketch and baseline start as the same object, from which later edits are told. Only a new
  // sketch on the default plane is left unlocked, so that it can still be moved onto a face. An
  // empty sketch has a dof of 0 at once, any other null until it is analysed.
  return {
    featureId: feature?.id ?? document.allocateFeatureId("sketch"),
    isNew,
    plane,
    frame,
    planeLocked: !isNew || plane.kind !== "plane" || target.plane !== undefined,
    sketch,
    baseline: sketch,
    past: [],
    future: [],
    tool: createSketchTool(target.tool ?? (isNew ? "line" : "select")),
    toolsChosen: 0,
    construction: false,
    selection: [],
    dof: sketch.entities.length === 0 ? 0 : null,
    determined: null,
    problem: null,
    dragPreview: null,
    editDimensionId: null,
    solving: false,
    undosWaiting: 0,
    notice: null,
  };
}

/**
 * A face or datum that is given but can't be found ends in undefined and never falls back to the
 * default plane, or the user would draw in the wrong place.
 */
function newPlane(evaluation: EvaluationResult, { face, datum, plane }: SketchTarget): PlaneRef | undefined {
  if (face) return planeOfFace(evaluation, face);
  if (datum === undefined) return { kind: "plane", plane: plane ?? defaultSketchPlane(), offset: 0 };
  const found = evaluation.datums?.find(({ featureId, kind }) => featureId === datum && kind === "plane");
  if (!found) return undefined;
  return {
    kind: "construction",
    featureId: datum,
    frame: found.frame,
    shown: { center: found.center, size: found.size },
  };
}

export function planeOfFace(evaluation: EvaluationResult, { bodyId, faceKey }: BodyFace): PlaneRef | undefined {
  // Curved faces are turned away before a reference is made, as a sketch needs a flat one.
  const face = isPlanarFaceAt(evaluation, bodyId, faceKey) && faceRefAt(evaluation, bodyId, faceKey);
  return face ? { kind: "face", face } : undefined;
}
