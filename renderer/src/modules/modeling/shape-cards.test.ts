/*
 * Checks the history-card rows of the modelling steps without a kernel. Small builders fill in a
 * valid step, and each test overrides the fields that matter to it. One table compares which rows
 * appear, the other enters a value in a row and compares the patch that comes back. The evaluation
 * is empty except where a row needs the measured height of a profile.
 */
import { expect, it } from "vitest";

import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { AlignFeature } from "#foundation/model/feature-kinds/modeling/align.ts";
import type { LoftFeature } from "#foundation/model/feature-kinds/modeling/loft.ts";
import type { PatternFeature } from "#foundation/model/feature-kinds/modeling/pattern.ts";
import type { AlignReference } from "#foundation/model/references/align-reference.ts";
import type { SurfaceKind } from "#foundation/model/references/face-and-edge-refs.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

import { alignRows } from "./align/history-card.ts";
import { loftRows } from "./loft/history-card.ts";
import { mirrorRows } from "./mirror/history-card.ts";
import { patternRows } from "./pattern/history-card.ts";
import { revolveRows } from "./revolve/history-card.ts";
import { rotateAxisRows } from "./rotate-axis/history-card.ts";
import { splitRows } from "./split/history-card.ts";
import { sweepRows } from "./sweep/history-card.ts";

/**
 * Common fields that the builders spread into their steps; a step kind without an operation simply
 * carries it along.
 */
const step = { id: "s", name: "Step", suppressed: false, operation: "new" } as const;
const profile = { kind: "sketch", featureId: "sketch" } as const;
const axis = { kind: "world", axis: "Z" } as const;
const plane = { kind: "plane", plane: "YZ", offset: 3 } as const;
/**
 * A face reference with a given surface kind. A normal is set for a plane alone, and the align
 * rows are chosen by the kind: two spheres leave nothing to adjust and so give no rows.
 */
const faceOf = (surface: SurfaceKind) =>
  ({
    kind: "face",
    face: {
      bodyId: "b",
      key: "f",
      signature: {
        surface,
        normal: surface === "plane" ? ([0, 0, 1] as const) : null,
        centroid: [0, 0, 0],
        area: 1,
        adjacentFaces: 1,
      },
    },
  }) as const;

const state = { evaluation: EMPTY_EVALUATION, features: [], selection: [] };
/**
 * The height is pitch times turns, here 5 × 3 = 15 by default. A negative pitch must keep its sign
 * through edits: an angle of 720 makes 2 turns over the same 15, hence a pitch of -7.5.
 */
const helix = (pitch: number, turns = 3) =>
  revolveRows({ ...step, kind: "revolve", profile, axis, angle: 360, helix: { pitch, turns } }, state);
/**
 * A sketch whose one profile is a bare upright line in the XZ plane. Its height is what matters,
 * because the pitch proposed for a helix depends on it.
 */
const sketchOf = (height: number): EvaluatedSketch => {
  const outline = [
    [5, 0, 0],
    [5, 0, height],
  ] as const;
  const region = { key: "r", outline, holes: [], triangles: [], center: outline[0], area: 1 };
  return { featureId: "sketch", frame: principalPlaneFrame("XZ", 0), profiles: [region], curves: [] };
};
/**
 * A plain revolve with its sketch evaluated. Switching it to a helix proposes 3 turns, with a
 * pitch of 5 for a height of 2 and of 12 for a height of 8.
 */
const turned = (height: number) =>
  revolveRows(
    { ...step, kind: "revolve", profile, axis, angle: 360 },
    { ...state, evaluation: { ...EMPTY_EVALUATION, sketches: [sketchOf(height)] } },
  );
/**
 * Points down with length 5, so a new length must keep the start and the direction: 8 moves the
 * end to z = -8.
 */
const path = { kind: "line", start: [1, 0, 0], end: [1, 0, -5] } as const;
const sweep = sweepRows({ ...step, kind: "sweep", profile, path, twist: 9 }, state);
const loft = (fields: Partial<LoftFeature>) =>
  loftRows({ ...step, kind: "loft", profiles: [profile, profile], ruled: false, ...fields }, state);
const pattern = (definition: PatternFeature["pattern"]) =>
  patternRows({ ...step, kind: "pattern", bodyIds: ["b"], pattern: definition });
const row = { direction: axis, count: 2, spacing: 5 };
/**
 * Two directions with the same row, which is why the second one's labels carry a 2. Its count may
 * be 1, while the first needs at least 2, and 3.6 is rounded to 4.
 */
const grid = { kind: "linear", ...row, spacingMode: "total", second: row } as const;
const align = (from: AlignReference, to: AlignReference, fields: Partial<AlignFeature> = {}) =>
  alignRows({ ...step, kind: "align", bodyId: "b", from, to, flip: false, center: true, offset: 0, ...fields });
const mirror = mirrorRows(
  { ...step, kind: "mirror", bodyIds: ["a", "b"], sketchIds: ["c"], plane, keepOriginal: true },
  { features: [] },
);
/**
 * The note counts curves and not elements: two faces and one entry with two curves read as 2 faces
 * and 2 curves.
 */
const elements = [faceOf("cone"), { kind: "curves", featureId: "c", curves: ["a", "b"] }, faceOf("torus")] as const;
const rotation = { ...step, kind: "rotateAxis", bodyIds: [], axis, angle: 15, copy: false } as const;

// prettier-ignore
it.each<readonly [readonly StepRow[], string]>([
  [helix(5), "Path|Pitch|Turns|Height|Angle|Hand|About the Z axis|Operation"],
  [loft({ end: { continuity: "g1" } }), "Sides|2 profiles|Start|End|End magnitude|Operation"],
  [loft({ profiles: [profile, profile, profile], periodic: true, connectors: [[]] }), "Sides|3 profiles, 1 connector|Shape|Connectors|Operation"],
  [mirror, "Plane YZ offset|Original|2 bodies, 1 sketch"],
  [pattern(grid), "Count|Total length|Count 2|Total length 2|Linear along the Z axis"],
  [splitRows({ ...step, kind: "split", bodyId: "a", bodyIds: ["b"], plane, elements }, { features: [] }), "Split with 2 whole faces, 2 sketch curves|2 bodies split|Original"],
  [rotateAxisRows({ ...rotation, datumIds: ["a", "b"] }), "Angle|Result|2 construction planes/axes about the Z axis"],
  [rotateAxisRows({ ...rotation, faces: [faceOf("plane").face] }), "1 face|Angle|Result|About the Z axis"],
  [align(faceOf("plane"), profile), "Gap|Slide 1|Slide 2|Turn|Faces|Position"],
  [align(faceOf("cone"), { kind: "axis", axis }), "Offset|Turn|Axis|Position"],
  [align(faceOf("sphere"), faceOf("cylinder")), "Offset|Turn|Position"],
  [align(faceOf("cylinder"), faceOf("sphere")), "Offset|Position"],
  [align(faceOf("sphere"), faceOf("sphere")), ""],
])("shows the rows that fit the step: %#", (rows, texts) => {
  // Joins labels and notes in order, so a missing, extra or misplaced row fails.
  expect(rows.map((each) => ("note" in each ? each.note : each.label)).join("|")).toBe(texts);
});

/** The patch, or the refusal. */
function enter(rows: readonly StepRow[], label: string, value: number | string): unknown {
  const found = rows.find((each) => "label" in each && each.label === label);
  // Choices are entered by the label a user sees. An unknown label passes an empty string on to
  // choose.
  if (found && "options" in found)
    return found.choose(found.options.find((option) => option.label === value)?.value ?? "");
  // A refusal comes before the patch, so a refused value shows its message instead of a change.
  return found && "patch" in found && (found.refuse?.(Number(value)) ?? found.patch(Number(value)));
}

// prettier-ignore
it.each<readonly [readonly StepRow[], string, number | string, unknown]>([
  [turned(2), "Path", "Helix", { helix: { pitch: 5, turns: 3 } }],
  [turned(8), "Path", "Helix", { helix: { pitch: 12, turns: 3 } }],
  [helix(-5), "Angle", 720, { helix: { pitch: -7.5, turns: 2 } }],
  [helix(-5), "Height", 20, { helix: { pitch: -5, turns: 4 } }],
  [helix(0), "Height", 20, {}],
  [helix(5), "Angle", 0, {}],
  [helix(5, 0), "Angle", 720, { helix: { pitch: 5, turns: 2 } }],
  [sweep, "Path length", 8, { path: { kind: "line", start: [1, 0, 0], end: [1, 0, -8] } }],
  [sweep, "Path length", 0, "Enter a length of at least 0.1 mm."],
  [sweep, "Orientation", "Parallel to profile", { orientation: "parallel", twist: undefined }],
  [sweep, "End scale", -2, { scale: undefined }],
  [loft({ end: { continuity: "g1", magnitude: 2 } }), "End", "G2 curvature", { end: { continuity: "g2", magnitude: 2 } }],
  [loft({ end: { continuity: "g1", magnitude: 2 } }), "End magnitude", 1, { end: { continuity: "g1" } }],
  [mirror, "Plane YZ offset", 7, { plane: { ...plane, offset: 7 } }],
  [pattern(grid), "Count 2", 3.6, { pattern: { ...grid, second: { ...row, count: 4 } } }],
  [pattern(grid), "Count 2", 1, { pattern: { ...grid, second: { ...row, count: 1 } } }],
  [pattern(grid), "Count", 1, "Enter a count from 2 to 200."],
  [align(profile, faceOf("plane")), "Faces", "Flipped", { flip: true }],
  [align(profile, faceOf("plane"), { shift: [0, 2] }), "Slide 2", 0, { shift: undefined }],
])("changes the step: %#", (rows, label, value, patch) => {
  // The strict comparison tells a field set to undefined from one that is absent. A patch needs
  // the former to clear a value, as when a slide of 0 empties the shift.
  expect(enter(rows, label, value)).toStrictEqual(patch);
});
