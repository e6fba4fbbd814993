/*
 * Plans a change of one parameter in stages: a draft with the new list, the evaluation of that
 * list, the sketches that read it, and last the steps. Each stage works on the result of the one
 * before, and the first refusal ends the plan and is returned as it is. The base document is never
 * written to, and unchanged records are shared with it, so identity tells what the change touched.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { isIdentifier } from "#foundation/model/expressions/tokens.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { sketchDimensionsOf } from "#foundation/model/parameters/sketch-dimension-names.ts";
import {
  expressionReferences,
  parameterExpressionReferences,
  type ExpressionUsage,
} from "#foundation/model/parameters/usages.ts";
import type { SketchSolver } from "#foundation/sketch-solver/solve-request.ts";

import { editedSource, parseRangeFields } from "./edited-parameter.ts";
import { evaluateList } from "./evaluate-list.ts";
import { followInSketches, followInSteps, outerNames } from "./follow-parameters.ts";
import type { ParameterChange, ParameterEdit } from "./parameter-change.ts";
import { refusePlan, type ParameterPlan, type ParametricDocument, type PlanRefusal } from "./parameter-plan.ts";
import { renameInExpressions } from "./rename-in-expressions.ts";

interface PlanServices {
  /**
   * Called only for an edit that makes a parameter, and only after its name, value and range were
   * accepted.
   */
  readonly allocateId: () => string;
  /** Only asked for when a sketch reads a changed value. */
  readonly solver: () => SketchSolver;
}

/** A document with another list of parameters, in which nothing follows them yet. */
interface Draft extends ParametricDocument {
  readonly ok: true;
  /** Of the parameter that the change is about. */
  readonly id: string;
}

/** Works out the whole document after the change, or why it can't be made; the document itself stays as it is. */
export async function planParameterEdit(
  base: ParametricDocument,
  change: ParameterChange,
  { allocateId, solver }: PlanServices,
): Promise<ParameterPlan | PlanRefusal> {
  const draft = "delete" in change ? withoutParameter(base, change.delete) : withEdit(base, change, allocateId);
  if (!draft.ok) return draft;
  const { id } = draft;
  // The id makes sure that the edited parameter's range is tested even if its value stays the
  // same.
  const list = evaluateList(base.parameters, draft.parameters, id);
  if (!list.ok) return list;
  const sketches = await followInSketches(solver, draft.features, list);
  if (!sketches.ok) return sketches;
  // Takes the features with the sketches already solved, so the steps are computed on top of the
  // new sketch sizes.
  const steps = followInSteps(sketches.features, list);
  if (!steps.ok) return steps;

  // Compares by position, which relies on the stages keeping the features in their places. A
  // feature with only a renamed formula counts as changed too. If none differs, the plan carries
  // the base's own list, so that a comparison of the lists also shows no change.
  const changed = steps.features.filter((feature, index) => feature !== base.features[index]);
  return {
    ok: true,
    id,
    base,
    features: changed.length > 0 ? steps.features : base.features,
    parameters: list.parameters,
    resolvedSketchIds: sketches.resolvedSketchIds,
    changedFeatureIds: changed.map((feature) => feature.id),
  };
}

/** Where the name is read: first by other parameters, then by steps in the order of the History. */
export const usagesOf = ({ features, parameters }: ParametricDocument, name: string): readonly ExpressionUsage[] => [
  ...parameterExpressionReferences(parameters, name),
  ...expressionReferences(features, name),
];

const unknownParameter = (idOrName: string): PlanRefusal =>
  refusePlan(`No parameter "${idOrName}"`, { kind: "unknownParameter" });

/** In a sketch its own dimensions go before parameters, so the renamed formula would mean another number. */
const wouldMisread = (feature: FeatureRecord, oldName: string, newName: string): boolean =>
  outerNames(feature).includes(oldName) && sketchDimensionsOf(feature)?.some(({ name }) => name === newName) === true;

function withoutParameter({ features, parameters }: ParametricDocument, idOrName: string): Draft | PlanRefusal {
  const parameter = byIdOrName(parameters, idOrName);
  if (!parameter) return unknownParameter(idOrName);
  const { id, name } = parameter;
  const usages = usagesOf({ features, parameters }, name);
  // A parameter that is still read can't be deleted, since those formulas would lose their name.
  // The usages go along in the cause.
  if (usages.length > 0) {
    return refusePlan(`"${name}" is used by ${countText(usages.length, "field")}`, { kind: "used", usages });
  }
  return { ok: true, id, features, parameters: parameters.filter((other) => other !== parameter) };
}

function withEdit(
  { features, parameters }: ParametricDocument,
  edit: ParameterEdit,
  allocateId: () => string,
): Draft | PlanRefusal {
  const existing = edit.id === undefined ? undefined : byIdOrName(parameters, edit.id);
  // An id that matches nothing is refused and not taken as a wish for a new parameter; only an
  // edit without an id makes one.
  if (edit.id !== undefined && !existing) return unknownParameter(edit.id);

  const name = (edit.name ?? existing?.name ?? "").trim();
  if (!isIdentifier(name)) return refusePlan(`"${name}" is not a valid parameter name`);
  // The parameter itself is left out of the test, or an edit that keeps its name would clash with
  // itself.
  if (parameters.some((other) => other !== existing && other.name === name)) {
    return refusePlan(`A parameter named "${name}" already exists`);
  }
  const source = editedSource(edit, existing);
  // Stops a NaN or infinite value before it gets into the list.
  if (!Number.isFinite(source.value)) return refusePlan(`${name}: not a finite number`);
  const range = parseRangeFields(existing, edit);
  if (typeof range === "string") return refusePlan(`${name}: ${range}`);

  const id = existing?.id ?? allocateId();
  // Built anew and not spread over the existing record: a formula or bound that the edit removed
  // is absent from `source` and `range`, and spreading would bring it back. Any further field of a
  // parameter would have to be carried over here.
  const parameter: Parameter = { id, name, unit: edit.unit ?? existing?.unit ?? "mm", ...source, ...range };
  if (!existing) return { ok: true, id, features, parameters: [...parameters, parameter] };
  // The edited parameter keeps its place in the list, while a new one goes to the end.
  const edited = parameters.map((other) => (other === existing ? parameter : other));
  if (name === existing.name) return { ok: true, id, features, parameters: edited };
  // Say "a" is to become "w", and a sketch with its own dimension "w" has the formula "a * 2".
  // Renamed to "w * 2" it would read the dimension, so the rename is refused.
  const reader = features.find((feature) => wouldMisread(feature, existing.name, name));
  if (reader) return refusePlan(`"${name}" is a dimension of "${reader.name}", which reads this parameter`);
  return { ok: true, id, ...renameInExpressions(features, edited, existing.name, name) };
}
