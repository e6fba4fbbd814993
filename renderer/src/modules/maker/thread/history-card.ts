/*
 * Builds the rows with which a thread step is shown and edited in the history. A summary comes
 * first, then the choices and numbers, then the notes from the diagnostics. Each row returns a
 * patch for the step, not a new step. Patches use undefined for a value that is as usual, in line
 * with threadFeature, which leaves such fields out.
 */
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ThreadFeature } from "#foundation/model/feature-kinds/maker/threads.ts";
import { THREAD_FITS } from "#foundation/model/maker/print-fits.ts";
import { resolveThreadSize, THREAD_FAMILIES, type ThreadFamily } from "#foundation/model/maker/thread-sizes.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { NumberRow, StepRow } from "#interface/history-cards/step-row.ts";

import { threadDiagnostics } from "./diagnostics.ts";
import { asCustomThread, threadName } from "./options.ts";
import { CUSTOM_THREAD, THREAD_FIT_OPTIONS, threadSizeOptions, threadSizesOfFamily, twoDecimals } from "./sizes.ts";

function summary(step: ThreadFeature, evaluation: EvaluationResult): string {
  const diagnostics = threadDiagnostics(step, evaluation);
  // A fit that is not in the list is shown by its raw id.
  const fit = THREAD_FITS.find(({ id }) => id === step.fit)?.label ?? step.fit;
  // Null for an unknown size; the summary then goes without diameters instead of failing.
  const modelled = diagnostics && [
    `crest Ø${twoDecimals(diagnostics.crestDiameter)}`,
    `root Ø${twoDecimals(diagnostics.rootDiameter)}`,
    `${fit} (${twoDecimals(diagnostics.allowance)} mm)`,
  ];
  const standard = resolveThreadSize(step)?.standard;
  // A cosmetic thread says so in place of its diameters, and without a diagnosis the thread is
  // called external.
  return [
    `${threadName(step)} ${diagnostics?.internal ? "internal" : "external"}`,
    ...(step.modelled ? (modelled ?? []) : ["cosmetic"]),
    ...(standard === undefined ? [] : [standard]),
  ].join(" · ");
}

const lengthRow = (label: string, value: number, patch: NumberRow["patch"]): NumberRow => ({
  label,
  unit: "mm",
  value,
  patch,
});

/**
 * Missing custom numbers show the same defaults that threadFeature would write, so the card and a
 * new step agree.
 */
function sizeRows({
  name,
  family,
  size,
  diameter = CUSTOM_THREAD.diameter,
  pitch = CUSTOM_THREAD.pitch,
}: ThreadFeature): readonly StepRow[] {
  if (family !== "custom") {
    return [
      {
        label: "Size",
        ariaLabel: `${name} size`,
        value: size,
        options: threadSizeOptions(family),
        choose: (chosen) => ({ size: chosen }),
      },
    ];
  }
  // The size name is made of both numbers, so each patch rewrites it as well: with a pitch of 1.5,
  // typing a diameter of 12 gives "12x1.5".
  return [
    lengthRow("Diameter", diameter, (value) => ({ diameter: value, size: `${value}x${pitch}` })),
    lengthRow("Pitch", pitch, (value) => ({ pitch: value, size: `${diameter}x${value}` })),
  ];
}

export function threadRows(
  step: ThreadFeature,
  { evaluation }: { readonly evaluation: EvaluationResult },
): readonly StepRow[] {
  const { name, fit, length, allowance = CUSTOM_THREAD.allowance } = step;
  // The diagnostics are null for a size that cannot be resolved, and this note takes their place.
  const notes = threadDiagnostics(step, evaluation)?.notes ?? ["Unknown thread size"];
  return [
    { note: summary(step, evaluation) },
    {
      label: "Standard",
      ariaLabel: `${name} standard`,
      value: step.family,
      options: THREAD_FAMILIES.map(({ id, label }) => ({ value: id, label })),
      // Sizes belong to their family, so a new family starts with its first size. Diameter and
      // pitch are cleared there, or the numbers of a former custom thread would remain in the
      // step.
      choose: (family: ThreadFamily) =>
        family === "custom"
          ? asCustomThread(step)
          : { family, size: threadSizesOfFamily(family)[0]?.size, diameter: undefined, pitch: undefined },
    },
    ...sizeRows(step),
    {
      label: "Print fit",
      ariaLabel: `${name} print fit`,
      value: fit,
      options: THREAD_FIT_OPTIONS,
      // Choosing the custom fit also writes the allowance that its new row shows, so the step does
      // not depend on a default.
      choose: (chosen) => ({ fit: chosen, ...(chosen === "custom" && { allowance }) }),
    },
    ...(fit === "custom" ? [lengthRow("Allowance", allowance, (value) => ({ allowance: value }))] : []),
    stepChoice(step, {
      label: "Geometry",
      purpose: "geometry",
      value: step.modelled ? "modelled" : "cosmetic",
      labels: { modelled: "Modelled", cosmetic: "Cosmetic" },
      choose: (geometry) => ({ modelled: geometry === "modelled" }),
    }),
    stepChoice(step, {
      label: "Length",
      purpose: "length",
      value: length.kind,
      labels: { full: "Full face", length: "Length" },
      // Going back to a set length starts at 10, because the full kind keeps no number from
      // before.
      choose: (kind) => ({ length: kind === "full" ? { kind } : { kind, length: 10 } }),
    }),
    ...(length.kind === "length"
      ? [lengthRow("Thread length", length.length, (value) => ({ length: { ...length, length: value } }))]
      : []),
    stepChoice(step, {
      label: "Hand",
      purpose: "hand",
      value: step.leftHanded ? "left" : "right",
      labels: { right: "Right-hand", left: "Left-hand" },
      choose: (hand) => ({ leftHanded: hand === "left" || undefined }),
    }),
    stepChoice<string>(step, {
      label: "Starts",
      purpose: "starts",
      value: String(step.starts ?? 1),
      labels: { 1: "1", 2: "2", 3: "3", 4: "4" },
      // Options are strings, so the count is converted; a single start is stored as undefined.
      choose: (starts) => ({ starts: starts === "1" ? undefined : Number(starts) }),
    }),
    stepChoice(step, {
      label: "Start",
      purpose: "start end",
      value: step.flip ? "other" : "free",
      labels: { free: "Free end", other: "Other end" },
      // Picks the end at which the thread begins, not its direction of turn, which is the Hand row
      // above.
      choose: (end) => ({ flip: end === "other" || undefined }),
    }),
    stepChoice(step, {
      label: "Entry chamfer",
      purpose: "entry chamfer",
      value: step.chamfer === false ? "none" : "chamfer",
      labels: { chamfer: "45° chamfer", none: "None" },
      // Works the other way round from the flags above: false is the value that is stored, and
      // undefined means a chamfer.
      choose: (entry) => ({ chamfer: entry === "none" ? false : undefined }),
    }),
    ...notes.map((note) => ({ note })),
  ];
}
