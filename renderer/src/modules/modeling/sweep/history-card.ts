/*
 * Builds the rows for a sweep step in the History, where its path, options and operation can be
 * changed later. The choices come from the same source as the tool's, and a new path length goes
 * through the same function as the handle's. An edit returns a patch holding just the changed
 * field.
 */
import { vecDistance } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import { MIN_FEATURE_SIZE } from "#foundation/model/document/project-document.ts";
import type { SweepFeature } from "#foundation/model/feature-kinds/modeling/sweep.ts";
import type { PathRef } from "#foundation/model/feature-kinds/path-ref.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { NumberRow, StepRow } from "#interface/history-cards/step-row.ts";
import type { DraftSource } from "#store/tools/draft-tool.ts";

import { profileOperationRow } from "../operation/profile-operation-row.ts";

import { withLength } from "./handles.ts";
import { sweepChoices } from "./options.ts";
import { sweepWay } from "./way.ts";

export function sweepRows(step: SweepFeature, state: DraftSource): readonly StepRow[] {
  // An absent field shows as its default.
  const { twist = 0, scale = 1 } = step;
  const { orientation, position, corner } = sweepChoices(step);
  const twistRow: NumberRow = {
    label: "Twist",
    unit: "°",
    value: twist,
    // Typing 0 removes the twist.
    patch: (value) => ({ twist: value || undefined }),
  };
  // The twist row is left out for a parallel orientation, like the chip in the view. The sweep's
  // direction is passed as a function, so it is worked out when the row asks for it.
  return [
    pathRow(step.path),
    stepChoice(step, { label: "Profile position", purpose: "profile position", ...position }),
    stepChoice(step, { label: "Orientation", purpose: "orientation", ...orientation }),
    stepChoice(step, { label: "Corners", purpose: "corners", ...corner }),
    ...(step.orientation === "parallel" ? [] : [twistRow]),
    {
      label: "End scale",
      unit: "×",
      value: scale,
      // 0.5 is stored; 1, 0 and negative numbers clear the field, which then reads as 1.
      patch: (value) => ({ scale: value > 0 && value !== 1 ? value : undefined }),
    },
    profileOperationRow(step, [step.profile], state, () => sweepWay(step, state.evaluation)),
  ];
}

/**
 * Edges and curves are just counted; a straight path is the one that can be edited here.
 */
function pathRow(path: PathRef): StepRow {
  switch (path.kind) {
    case "edges":
      return { note: `Path: ${countText(path.edges.length, "edge")}` };
    case "sketchCurves":
      return { note: `Path: ${countText(path.curves.length, "sketch curve")}` };
    case "sketch":
      return { note: "Path: sketch outline" };
    case "line":
      return {
        label: "Path length",
        unit: "mm",
        value: vecDistance(path.start, path.end),
        // The start stays put and the end moves along the line.
        patch: (length) => ({ path: withLength(path, length) }),
        // Refuses what `withLength` would otherwise raise to the minimum without a word. Undefined
        // means the length is accepted.
        refuse: (length) =>
          length < MIN_FEATURE_SIZE ? `Enter a length of at least ${MIN_FEATURE_SIZE} mm.` : undefined,
      };
  }
}
