/*
 * Builds the card of the active blend tool: a prompt and a list of option rows for a fillet or a
 * chamfer. `blendCard` chooses the rows by `blend`, and the row builders read the tool that is
 * passed in. Changes go the other way: a row's callback hands some option fields to `set`, which
 * merges them into the active tool through `changeTool`. The defaults in the row builders only
 * fill the display; an absent option stays absent until a row commits a value.
 */
import { countText } from "#foundation/basics/text/count-text.ts";
import type { ToolOption } from "#interface/ui-modules/tool-option.ts";
import type { ToolCardContent } from "#interface/ui-modules/tool-panels.ts";

import { changeTool } from "../active-tools/change-tool.ts";
import { choiceRow } from "../active-tools/choice-row.ts";

import { withContinuity, withCorner, withEndRadius, withOverflow, withSizeMode } from "./fillet-choices.ts";
import {
  BLEND_LABELS,
  blendRuleLabel,
  blendSizeWord,
  FIRST_CHAMFER_ANGLE,
  FIRST_SETBACK_IN_RADII,
  isBlendTool,
  SECOND_SIZE_IN_FIRSTS,
  type BlendOptions,
  type BlendTool,
} from "./state.ts";

/**
 * Merged by spread: a key given as undefined overwrites the old value, which is how rows clear an
 * option, while a key left out keeps what the tool had.
 */
const set = (options: BlendOptions): void => changeTool(isBlendTool, (tool) => ({ ...tool, ...options }));

/**
 * The id doubles as the name of the option field to write, so it may only name a field that holds
 * a length in mm.
 */
const lengthRow = (
  id: "radius2" | "setback" | "distance2",
  label: string,
  ariaLabel: string,
  value: number,
): ToolOption => ({
  kind: "number",
  id,
  label,
  ariaLabel,
  unit: "mm",
  value,
  onCommit: (length) => set({ [id]: length }),
});

const folded = (row: ToolOption): ToolOption => ({ ...row, advanced: true });

function filletShapeRows(tool: BlendTool): readonly ToolOption[] {
  // Without a stored setback the shown one follows the size: size 2 shows 3, size 4 shows 6. It is
  // not written back, and `filletFields` then leaves the field out.
  const {
    size,
    sizeMode = "radius",
    continuity = "g1",
    corner,
    setback = FIRST_SETBACK_IN_RADII * size,
    overflow = "auto",
  } = tool;
  // The first label must agree with `blendSizeWord`, which calls the same size a setback once
  // continuity is G2; the stored choice is still "radius".
  const rows = [
    choiceRow({
      id: "sizeMode",
      label: "Size by",
      ariaLabel: "Fillet size",
      labels: { radius: continuity === "g2" ? "Setback" : "Radius", chord: "Chord width" },
      value: sizeMode,
      defaultValue: "radius",
      onChange: (value) => set(withSizeMode(value)),
    }),
    choiceRow({
      id: "continuity",
      label: "Continuity",
      ariaLabel: "Fillet continuity",
      labels: { g1: "G1", g2: "G2" },
      value: continuity,
      defaultValue: "g1",
      onChange: (value) => set(withContinuity(value)),
    }),
    choiceRow({
      id: "corner",
      label: "Corners",
      ariaLabel: "Fillet corners",
      labels: { rollingBall: "Rolling ball", setback: "Setback" },
      value: corner ?? "rollingBall",
      defaultValue: "rollingBall",
      onChange: (value) => set(withCorner(value)),
    }),
    ...(corner === "setback" ? [lengthRow("setback", "Corner setback", "Corner setback", setback)] : []),
    choiceRow({
      id: "overflow",
      label: "Overflow",
      ariaLabel: "Fillet overflow",
      labels: { auto: "Auto", smooth: "Smooth", cliff: "Cliff", notch: "Notch" },
      value: overflow,
      defaultValue: "auto",
      onChange: (value) => set(withOverflow(value)),
    }),
  ];
  return rows.map(folded);
}

/**
 * Whether `radius2` is set is all that tells a variable fillet from a constant one. A variable
 * fillet shows its end radius in place of the shape rows.
 */
const filletRows = (tool: BlendTool): readonly ToolOption[] => [
  choiceRow({
    id: "radius",
    label: "Radius",
    ariaLabel: "Fillet radius",
    labels: { constant: "Constant", variable: "Variable" },
    value: tool.radius2 === undefined ? "constant" : "variable",
    // Size 3 starts with an end radius of 6. Going back needs the explicit undefined, since
    // leaving the key out would keep the fillet variable.
    onChange: (value) =>
      set(value === "variable" ? withEndRadius(SECOND_SIZE_IN_FIRSTS * tool.size) : { radius2: undefined }),
  }),
  ...(tool.radius2 === undefined ? filletShapeRows(tool) : [lengthRow("radius2", "End radius", "End R", tool.radius2)]),
];

/**
 * The defaults use the same constants as `chamferFields`, so the card shows the numbers that the
 * feature gets: size 2 gives a second distance of 4.
 */
function chamferRows({
  size,
  chamferMode = "equal",
  distance2 = SECOND_SIZE_IN_FIRSTS * size,
  angle = FIRST_CHAMFER_ANGLE,
  flip,
}: BlendTool): readonly ToolOption[] {
  const mode = choiceRow({
    id: "chamferMode",
    label: "Defined by",
    ariaLabel: "Chamfer type",
    presentation: "segmented",
    labels: { equal: "Equal", twoDistances: "Two distances", distanceAngle: "Distance + angle" },
    value: chamferMode,
    // Equal is stored as undefined, like a tool whose mode was never chosen. The second distance
    // and the angle stay in the tool for a later return.
    onChange: (value) => set({ chamferMode: value === "equal" ? undefined : value }),
  });
  if (chamferMode === "equal") return [mode];
  return [
    mode,
    chamferMode === "twoDistances"
      ? lengthRow("distance2", "Second distance", "D2", distance2)
      : {
          kind: "number",
          id: "angle",
          label: "Angle",
          unit: "°",
          value: angle,
          onCommit: (value) => set({ angle: value }),
        },
    {
      kind: "action",
      id: "flip",
      label: "",
      ariaLabel: "Swap chamfer sides",
      text: "Flip sides",
      icon: "flip",
      // The field is true or undefined, not false, so that an unflipped chamfer has no such value
      // to pass on.
      onRun: () => set({ flip: flip ? undefined : true }),
    },
  ];
}

export function blendCard(tool: BlendTool): ToolCardContent {
  const { blend, edges, rules = [] } = tool;
  const listed = countText(edges.length, "edge");
  // With rules, the picked edges are named only if there are some, because a blend by rules may
  // have none.
  const chosen =
    rules.length > 0
      ? `Edges by rule${edges.length > 0 ? ` + ${listed}` : ""}; click edges to add more.`
      : `${listed}; click edges to add or remove.`;
  const note: ToolOption = {
    kind: "note",
    id: "rules",
    label: "Edges by rule",
    text: rules.map(blendRuleLabel).join(", "),
  };
  return {
    cardId: blend,
    label: BLEND_LABELS[blend],
    shortcut: "F",
    prompt: `Drag the arrow or type a ${blendSizeWord(tool)}. ${chosen}`,
    options: [
      choiceRow({
        id: "blend",
        label: "Type",
        ariaLabel: "Edge treatment",
        labels: BLEND_LABELS,
        value: blend,
        // Only `blend` changes, so the edges, the size and the options of both kinds survive
        // switching back and forth.
        onChange: (value) => changeTool(isBlendTool, (now) => ({ ...now, blend: value })),
      }),
      ...(blend === "fillet" ? filletRows(tool) : chamferRows(tool)),
      ...(rules.length > 0 ? [note] : []),
    ],
  };
}
