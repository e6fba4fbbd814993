import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import type { SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import type { SolveProblem } from "#foundation/sketch-solver/describe-solve-problem.ts";

import type { SketchTool } from "../tools/sketch-tools.ts";

/** Why the last edit was refused. */
export interface SessionProblem extends SolveProblem {
  /** The same edit with dimensions that only measure. */
  readonly offer?: { readonly label: string; readonly edit: SketchEdit };
}

/** The one sketch that is open. It works on its own copy, which reaches the document when it is finished. */
export interface SketchSession {
  readonly featureId: string;
  /** The document has no such step yet. */
  readonly isNew: boolean;
  readonly plane: PlaneRef;
  readonly frame: PlaneFrame;
  /** Until then a click on a face moves the sketch there. */
  readonly planeLocked: boolean;
  /** Solved. */
  readonly sketch: Sketch;
  /** As it was opened. */
  readonly baseline: Sketch;
  /** The nearest is the last in both. */
  readonly past: readonly Sketch[];
  readonly future: readonly Sketch[];
  /** Undos that wait for the solver; a redo can already follow them. */
  readonly undosWaiting: number;
  readonly tool: SketchTool;
  /** How many tools the user has chosen so far; the same one counts again. */
  readonly toolsChosen: number;
  /** New curves are construction geometry. */
  readonly construction: boolean;
  /** Entities, constraints and dimensions, in the order in which they were picked. */
  readonly selection: readonly string[];
  /** Degrees of freedom, and the entities that have none; null until the solver has told. */
  readonly dof: number | null;
  readonly determined: readonly string[] | null;
  readonly problem: SessionProblem | null;
  /** Shown in place of the sketch while points are dragged. */
  readonly dragPreview: Sketch | null;
  /** The dimension whose value is being typed. */
  readonly editDimensionId: string | null;
  readonly solving: boolean;
  readonly notice: string | null;
}

/** The view turns to face the sketch, or returns, with each new nonce. */
export interface SketchCameraRequest {
  readonly mode: "enter" | "exit";
  readonly frame: PlaneFrame;
  readonly nonce: number;
}

export interface SessionFields {
  readonly session: SketchSession | null;
  readonly camera: SketchCameraRequest | null;
}
