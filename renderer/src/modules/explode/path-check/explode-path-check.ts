import {
  nonEmptyStringSchema,
  objectSchema,
  positiveNumberSchema,
} from "#foundation/basics/json-schema/schema-pieces.ts";
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import { isFiniteNumber } from "#foundation/basics/values/value-tests.ts";
import type { ExplodeView } from "#foundation/model/explode/explode-view.ts";
import { explodeSceneFor, type ExplodeScene } from "#foundation/model/explode/scene/explode-scene.ts";
import type { CheckKind, CheckParams, CheckRunContext } from "#store/checks/check-kinds.ts";
import { checkError, type CheckOutcome } from "#store/checks/check-outcome.ts";
import { formatMeasure } from "#store/checks/check-ranges.ts";
import { checkedPlacement } from "#store/checks/checked-placement.ts";
import { withinBudget } from "#store/checks/within-budget.ts";
import { documentStore } from "#store/document/document-store.ts";

import { clearanceOf } from "../clearance/pair-overlap.ts";
import { currentExplodeViews, explodeViewById } from "../edits/commit-views.ts";
import { unitsOfScene } from "../evaluation/evaluate-view.ts";
import { currentExplodeView } from "../playback/playback-store.ts";

import { checkExplodePaths, type PathCheckResult } from "./check-paths.ts";

const viewOf = ({ view }: CheckParams): ExplodeView | undefined => byIdOrName(currentExplodeViews(), String(view));

function outcomeOf(result: PathCheckResult, view: ExplodeView, scene: ExplodeScene): CheckOutcome {
  const { violations, pairsChecked, exactCalls, complete, cancelled } = result;
  const [first] = violations;
  if (first) {
    const more = violations.length > 1 ? ` (+${violations.length - 1} more)` : "";
    const bodiesOf = (key: string): readonly string[] => unitsOfScene(scene).get(key)?.ownBodyIds ?? [];
    return {
      status: "fail",
      value: first.volume,
      unit: "mm³",
      message: first.message + more,
      locations: violations.map((violation) => {
        const { moving, movingName, other, otherName, volume, point } = violation;
        const bodyIds = [...bodiesOf(moving), ...bodiesOf(other)];
        const label = `${movingName} ↔ ${otherName}: ${formatMeasure(volume, "mm³")}`;
        return point ? { bodyIds, label, point } : { bodyIds, label };
      }),
    };
  }
  if (cancelled) return checkError(`Not finished within the time budget (${exactCalls} kernel samples).`);
  if (!complete) return checkError(`Not finished: more than ${exactCalls} kernel samples needed.`);
  const message = `${view.name}: every part leaves freely (${pairsChecked} pairs, ${exactCalls} kernel samples)`;
  return { status: "pass", value: 0, unit: "mm³", message };
}

async function evaluate(params: CheckParams, run: CheckRunContext): Promise<CheckOutcome> {
  const { kernel, features } = run;
  if (!kernel) return checkError("Needs the CAD kernel.");
  const view = viewOf(params);
  if (!view) return checkError(`No exploded view "${String(params.view)}".`);
  const scene = explodeSceneFor(checkedPlacement(run));
  const { clashVolume } = params;
  const result = await withinBudget(run, (signal) =>
    checkExplodePaths(scene, view, clearanceOf(kernel, features), {
      ...(isFiniteNumber(clashVolume) && { clashVolume }),
      signal,
    }),
  );
  const { violations, baseline, pairsChecked, exactCalls } = result;
  const details = { view: view.id, violations, baseline, pairsChecked, exactCalls };
  return { ...outcomeOf(result, view, scene), details };
}

export const explodePathCheck: CheckKind = {
  kind: "explodePath",
  module: "explode",
  label: "Explode paths",
  hint: "No part passes through another along an exploded view.",
  summary:
    "Exploded-view paths (assembly instructions): along the whole view (`view`: id or name), no two parts share more than `clashVolume` mm³ (default 0.5) beyond what they share at rest; fails with the step, the moving part and what blocks it. Continuous in the timeline: box and distance bounds, exact kernel overlap at ≤ 1 mm of travel.",
  paramsSchema: objectSchema(
    {
      view: nonEmptyStringSchema,
      clashVolume: { ...positiveNumberSchema, description: "Shared volume that counts as passing through, mm³." },
    },
    ["view"],
  ),
  describe: ({ view }) => `Explode paths of ${explodeViewById(String(view))?.name ?? String(view)} are free`,
  dependsOn: () => null,
  fingerprint(params, run) {
    const { assembly } = documentStore.getState().assemblyDocument;
    return JSON.stringify([viewOf(params) ?? null, assembly, checkedPlacement(run).items.parent]);
  },
  cost: "kernel",
  fromSelection() {
    const view = currentExplodeView() ?? currentExplodeViews()[0];
    return view ? { view: view.id } : "Make an exploded view first (Exploded View).";
  },
  fields: [{ key: "clashVolume", label: "Clash volume", unit: "mm³", min: 0, optional: true }],
  evaluate,
};
