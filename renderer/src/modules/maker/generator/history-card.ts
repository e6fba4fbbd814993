/*
 * Builds the rows of a placed part's history card: its fields, the operation and notes. The fields
 * come from the same part kinds that the tool uses, and each row carries either the key of an
 * expression field or a function that makes the patch. For a gear, the notes also cover the
 * nearest gear on a parallel axis, first the distance and then, if the two mesh, the turn that its
 * teeth lack. Notes are worked out from the evaluation, so a gear that failed to evaluate has
 * none.
 */
import { toRadians } from "#foundation/basics/math/angles.ts";
import { formatUnitNumber } from "#foundation/basics/text/display-units.ts";
import { expressionFieldsOf } from "#foundation/model/document/feature-kinds.ts";
import { bodiesBefore } from "#foundation/model/evaluation/bodies-before.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { gearPairDiagnostics } from "#foundation/model/maker/gear-pair.ts";
import { roundTo4 } from "#foundation/model/maker/round-to-4.ts";
import { operationRow } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";
import type { DocumentFields, FeaturePatch } from "#store/document/document-state.ts";
import { preferencesStore } from "#store/preferences/preferences-store.ts";
import { bodyBeneath } from "#store/tools/draft-on-plane.ts";

import { gearDiagnostics, makerDiagnostics } from "../diagnostics/maker-diagnostics.ts";
import { isMakerStep, type PlacedStep } from "../maker-step.ts";

import { cutsInward } from "./draft.ts";
import { placedDistance, turnIntoMesh } from "./mating-gear.ts";
import { chosenFields, chosenValue, numberField, numbersOf, type PartChoice, type PartNumber } from "./part-kind.ts";
import { PART_KINDS } from "./part-kinds.ts";

/** In millimetres along the pitch circle. */
const SEEN_SHIFT = 0.01;

type Model = Pick<DocumentFields, "features" | "evaluation">;

/**
 * A field with options becomes a choice. A number that its step kind lists as an expression field
 * is passed on by key, and other numbers patch the step themselves.
 */
function rowOf(step: PlacedStep, field: PartChoice | PartNumber): StepRow {
  const { key, label } = field;
  if ("options" in field) {
    const ariaLabel = `${step.name} ${label.toLowerCase()}`;
    return {
      label,
      ariaLabel,
      value: chosenValue(field, step),
      options: field.options,
      choose: (value) => chosenFields(field, value),
    };
  }
  const shown = { label, unit: field.unit, value: numbersOf(step)(key) };
  if (expressionFieldsOf(step.kind).includes(key)) return { ...shown, field: key };
  // Zero in an optional field removes the value, so that a pocket's depth falls back to the
  // standard one.
  return { ...shown, patch: (value) => ({ [key]: field.isOptional && value === 0 ? undefined : value }) };
}

/** A join or a cut that has no body yet takes the one that the part stands on, else the last one before it. */
function operationRows(step: PlacedStep, { features, evaluation }: Model): readonly StepRow[] {
  // These two kinds get no row for the operation.
  if (step.kind === "pinHinge" || step.kind === "partPocket") return [];
  const last = bodiesBefore(step.id, features, evaluation).at(-1);
  const targetBodyId = step.targetBodyId ?? bodyBeneath(step) ?? last?.id;
  // A new body needs no target, so none is written for it. The flip changes only where the cut is
  // chosen or left: from join to cut it becomes true, from cut to join it is removed, and from
  // join to new it isn't touched.
  const choose = (operation: string): FeaturePatch => ({
    operation,
    ...(operation !== "new" && { targetBodyId }),
    // The card has no row for the side, so the part turns into the body for a cut, and back after it.
    ...(cutsInward(step.kind, step.plane, step) &&
      [operation, step.operation].includes("cut") && { flip: operation === "cut" || undefined }),
  });
  // The spread comes first, so this choose takes the place of one in the common row.
  return [{ ...operationRow(step), choose }];
}

/** Without the unit, which is that of the fields above. */
function plainLength(mm: number): string {
  const { units } = preferencesStore.getState();
  return units === "mm" ? String(mm) : formatUnitNumber(mm, units, 0);
}

/** How it meshes with the nearest gear on a parallel axis. */
function mateNotes(gear: GearFeature, { features, evaluation }: Model): readonly string[] {
  // Suppressed and failed gears don't count as mates, nor does the gear itself.
  const [mate] = features
    .filter((step) => isMakerStep(step, "gear"))
    .filter(({ id, suppressed }) => id !== gear.id && !suppressed && evaluation.errors[id] === undefined)
    .flatMap((step) => {
      // Undefined means that the axes aren't parallel, which drops the gear; a distance of 0 stays
      // in.
      const distance = placedDistance(evaluation, gear, step);
      return distance === undefined ? [] : [{ step, distance }];
    })
    .toSorted((a, b) => a.distance - b.distance);
  if (!mate) return [];
  const pair = gearPairDiagnostics(gear, mate.step, mate.distance, [gear.name, mate.step.name]);
  const { actualCenterDistance: distance = 0, actualBacklash: backlash = 0 } = pair;
  // Half a module is the tolerance for the distance, 0.75 mm at module 1.5. Further off, or with
  // negative backlash, a hint about the rotation is left out.
  const meshes = pair.compatible && backlash >= 0 && Math.abs(distance - pair.workingCenterDistance) <= gear.module / 2;
  const { units } = preferencesStore.getState();
  const distances = `centre distance ${plainLength(pair.workingCenterDistance)} ${units} (placed ${plainLength(distance)})`;
  return [
    `With ${mate.step.name}: ${distances}, ratio ${pair.ratio}, contact ratio ${pair.contactRatio}, backlash ${plainLength(backlash)} ${units}`,
    ...pair.notes,
    ...(meshes ? turnNotes(gear, mate.step, backlash, evaluation) : []),
  ];
}

/** Other numbers of teeth leave a gear turned the way that was right for the former ones. */
function turnNotes(
  gear: GearFeature,
  mate: GearFeature,
  backlash: number,
  evaluation: EvaluationResult,
): readonly string[] {
  const turn = turnIntoMesh(evaluation, gear, mate);
  // The angle times the pitch radius, as a length of arc: 1° at module 1.5 and 20 teeth is 0.0175
  // × 15, about 0.26 mm.
  const shift = (toRadians(Math.abs(turn)) * gear.module * gear.teeth) / 2;
  // Teeth in the middle of a gap have half the backlash on either side. With 0.1 mm of it, a shift
  // of up to 0.06 mm gives no note.
  if (shift <= backlash / 2 + SEEN_SHIFT) return [];
  const degrees = `${roundTo4(Math.abs(turn))}°`;
  // The sign tells the direction, so the text shows the size alone.
  return [`The teeth stand in each other: ${turn < 0 ? `take ${degrees} from` : `add ${degrees} to`} the rotation`];
}

function notesOf(step: PlacedStep, model: Model): readonly string[] {
  if (step.kind === "gear") {
    // Its numbers make no gear, and the card says why.
    if (model.evaluation.errors[step.id] !== undefined) return [];
    const { pitchDiameter, tipDiameter, notes } = gearDiagnostics(step);
    return [
      `Pitch Ø${plainLength(pitchDiameter)} · tip Ø${plainLength(tipDiameter)}`,
      ...notes,
      ...mateNotes(step, model),
    ];
  }
  const diagnostics = makerDiagnostics(step, model.evaluation);
  // Some kinds report a single note and others a list; both leave here as a list.
  return "note" in diagnostics ? [diagnostics.note] : diagnostics.notes;
}

export function generatorRows(step: PlacedStep, model: Model): readonly StepRow[] {
  const { fields, arcRadius } = PART_KINDS[step.kind];
  // Only kinds with an arc radius can be turned, so a grommet has no such row.
  const rotation = arcRadius ? [numberField("rotation", "Rotation", "°")] : [];
  return [
    ...[...fields(step), ...rotation].map((field) => rowOf(step, field)),
    ...operationRows(step, model),
    ...notesOf(step, model).map((note) => ({ note })),
  ];
}
