/*
 * Builds the history card rows for fillet and chamfer steps. Each function reads the stored step,
 * fills in defaults for fields that are absent, and returns rows whose controls give back partial
 * steps to be written. The fillet choices come from shared helpers, which also clear the fields
 * that a choice excludes. Both cards end with the same list of picked edges and rules, where
 * single entries can be removed.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import { nonEmpty } from "#foundation/basics/values/with-fields.ts";
import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import { stepChoice } from "#interface/history-cards/common-rows.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

import { withContinuity, withCorner, withEndRadius, withOverflow, withSizeMode } from "./fillet-choices.ts";
import { blendRuleLabel, FIRST_CHAMFER_ANGLE, FIRST_SETBACK_IN_RADII, SECOND_SIZE_IN_FIRSTS } from "./state.ts";

/**
 * A variable radius excludes the other shape choices, so its card shows an end radius in their
 * place.
 */
export function filletRows(step: FilletFeature): readonly StepRow[] {
  const { radius, radius2 } = step;
  const law = stepChoice(step, {
    label: "Radius",
    purpose: "radius law",
    labels: { constant: "Constant", variable: "Variable (start to end)" },
    value: radius2 === undefined ? "constant" : "variable",
    // Both radius fields are cleared first, so an old formula for the end radius can't survive the
    // switch. Choosing the variable law then sets a new end radius over the cleared one; for the
    // constant law the spread adds nothing.
    choose: (value) => ({
      radius2: undefined,
      radius2Expression: undefined,
      ...(value === "variable" && withEndRadius(SECOND_SIZE_IN_FIRSTS * radius)),
    }),
  });
  const size: StepRow = { label: radiusLabel(step), unit: "mm", value: radius, field: "radius" };
  return radius2 === undefined
    ? [size, law, ...shapeRows(step), ...edgeRows(step)]
    : [size, { label: "End radius", unit: "mm", value: radius2, field: "radius2" }, law, ...edgeRows(step)];
}

/**
 * Names what the stored number measures in the current shape. The end radius is asked about first,
 * and a chord comes before the continuity, so a G2 fillet sized by chord reads "Chord".
 */
function radiusLabel({ radius2, sizeMode, continuity }: FilletFeature): string {
  if (radius2 !== undefined) return "Start radius";
  if (sizeMode === "chord") return "Chord";
  return continuity === "g2" ? "Setback" : "Radius";
}

function shapeRows(step: FilletFeature): readonly StepRow[] {
  // Without a stored setback the row shows one in proportion to the radius, which follows the
  // radius until a value is entered.
  const { radius, sizeMode, continuity, corner, setback = FIRST_SETBACK_IN_RADII * radius, overflow } = step;
  const setbackRow: StepRow = {
    label: "Corner setback",
    unit: "mm",
    value: setback,
    patch: (value) => ({ setback: value }),
  };
  // The usual options are stored as absent fields, hence the fallbacks for the shown values. The
  // setback row appears only while the corners use it.
  return [
    stepChoice(step, {
      label: "Size",
      purpose: "size",
      labels: { radius: continuity === "g2" ? "Setback" : "Radius", chord: "Chord width" },
      value: sizeMode ?? "radius",
      choose: withSizeMode,
    }),
    stepChoice(step, {
      label: "Continuity",
      purpose: "continuity",
      labels: { g1: "G1 (tangent)", g2: "G2 (curvature)" },
      value: continuity ?? "g1",
      choose: withContinuity,
    }),
    stepChoice(step, {
      label: "Corners",
      purpose: "corners",
      labels: { rollingBall: "Rolling ball", setback: "Setback" },
      value: corner ?? "rollingBall",
      choose: withCorner,
    }),
    ...(corner === "setback" ? [setbackRow] : []),
    stepChoice(step, {
      label: "Overflow",
      purpose: "overflow",
      labels: {
        auto: "Auto",
        smooth: "Smooth (rolls on)",
        cliff: "Cliff (ends on the edge)",
        notch: "Notch (cut off)",
      },
      value: overflow ?? "auto",
      choose: withOverflow,
    }),
  ];
}

export function chamferRows(step: ChamferFeature): readonly StepRow[] {
  const { distance, mode = "equal", distance2, angle = FIRST_CHAMFER_ANGLE, flip } = step;
  const type = stepChoice(step, {
    label: "Chamfer",
    purpose: "chamfer type",
    labels: { equal: "Equal distance", twoDistances: "Two distances", distanceAngle: "Distance and angle" },
    value: mode,
    // Each type keeps only its own fields. Switching to two distances keeps a stored second
    // distance or derives one from the first; the other types clear it along with its formula. The
    // angle is written only for the type that uses it, and the equal type is stored as no mode at
    // all.
    choose: (value) => ({
      mode: value === "equal" ? undefined : value,
      ...(value === "twoDistances"
        ? { distance2: distance2 ?? SECOND_SIZE_IN_FIRSTS * distance }
        : { distance2: undefined, distance2Expression: undefined }),
      angle: value === "distanceAngle" ? angle : undefined,
    }),
  });
  const first = { unit: "mm", value: distance, field: "distance" };
  if (mode === "equal") return [{ label: "Distance", ...first }, type, ...edgeRows(step)];
  // The side matters only when the two faces are cut differently, so the equal type has returned
  // before this.
  return [
    { label: "Distance 1", ...first },
    mode === "twoDistances"
      ? { label: "Distance 2", unit: "mm", value: distance2 ?? distance, field: "distance2" }
      : { label: "Angle", unit: "°", value: angle, patch: (value) => ({ angle: value }) },
    type,
    stepChoice(step, {
      label: "Side",
      purpose: "chamfer side",
      labels: { a: "Distance 1 on face A", b: "Distance 1 on face B" },
      value: flip ? "b" : "a",
      // Face A is stored as undefined, not false, so the usual side leaves no value in the step.
      choose: (side) => ({ flip: side === "b" || undefined }),
    }),
    ...edgeRows(step),
  ];
}

function edgeRows({ name, edges, rules = [] }: FilletFeature | ChamferFeature): readonly StepRow[] {
  const picked = edges.length > 0 ? countText(edges.length, "picked edge") : "No picked edges";
  // The last entry can't be removed, as the step would have nothing left to blend. One edge alone
  // has no remove control; one edge and one rule make 2, so either may go.
  const isLast = edges.length + rules.length <= 1;
  // toSpliced returns a copy, so the lists of the stored step stay as they are until a patch is
  // applied.
  return [
    { note: rules.length > 0 ? `${picked}, ${countText(rules.length, "rule")}` : picked },
    ...edges.map(({ signature }, index) => ({
      note: `Edge ${index + 1}${signature.curve === "circle" ? " (round)" : ""}${signature.awaited ? ": waits for its copy" : ""}`,
      remove: isLast
        ? undefined
        : { label: `Remove edge ${index + 1} from ${name}`, patch: () => ({ edges: edges.toSpliced(index, 1) }) },
    })),
    ...rules.map((rule, index) => ({
      note: `Rule: ${blendRuleLabel(rule)}`,
      remove: isLast
        ? undefined
        : {
            label: `Remove rule ${index + 1} from ${name}`,
            patch: () => ({ rules: nonEmpty(rules.toSpliced(index, 1)) }),
          },
    })),
  ];
}
