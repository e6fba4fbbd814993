import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { Sketch } from "#foundation/model/sketch/sketch.ts";
import type { EditRefusal, SketchEdit } from "#foundation/sketch-edit/sketch-edit.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ApiParams } from "#interface/agent-api/session/handler-context.ts";

/** Where the sketch stands. */
export interface EditedStep {
  readonly featureId: string;
  readonly features: readonly FeatureRecord[];
  readonly evaluation: EvaluationResult;
}

/** A change that is still to be solved, and the method's own part of the answer. */
export interface AppliedEdit extends Pick<SketchEdit, "sketch" | "mayRestate"> {
  /** Constraints that give way when they say nothing new. */
  readonly optional?: readonly string[];
  readonly result: Readonly<Record<string, unknown>>;
}

/** Applies one method to a sketch, or fails with an `ApiError`. */
export type SketchEditMethod = (
  sketch: Sketch,
  params: ApiParams,
  step: EditedStep,
) => AppliedEdit | Promise<AppliedEdit>;

/** What an operation made, unless it refused; the hint tells what an agent can do then. */
export function accepted<Made extends object>(made: Made | EditRefusal, hint?: string): Made {
  if ("reason" in made) throw new ApiError("invalidParams", made.reason, hint === undefined ? {} : { hint });
  return made;
}

/** The entities that an edit added. */
export function newEntityIds(before: Sketch, after: Sketch): readonly string[] {
  const known = new Set(before.entities.map(({ id }) => id));
  return after.entities.flatMap(({ id }) => (known.has(id) ? [] : [id]));
}
