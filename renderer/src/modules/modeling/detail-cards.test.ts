/*
 * Pins down the text and the edits of the history cards for modeling steps such as holes, drafts
 * and ribs. Fixtures build each step from plain data and hand it straight to the row function of
 * its kind, so no geometry is evaluated. The first table joins all rows of a card into one line,
 * so a lost, added or reordered row fails. The second table finds one row by its label, operates
 * it and compares the fields it would write to the step.
 */
import { expect, it } from "vitest";

import type { HoleFeature } from "#foundation/model/feature-kinds/modeling/hole.ts";
import type { FaceRef, SurfaceKind } from "#foundation/model/references/face-and-edge-refs.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";

import { draftAngleRows } from "./draft/history-card.ts";
import { embossRows } from "./emboss/history-card.ts";
import { holeRows } from "./hole/history-card.ts";
import { primitiveRows } from "./primitive/history-card.ts";
import { projectEdgesRows } from "./project-edges/history-card.ts";
import { ribRows } from "./rib/history-card.ts";
import { scaleRows } from "./scale/history-card.ts";
import { thickenRows } from "./thicken/history-card.ts";
import { translateRows } from "./translate/history-card.ts";

const step = { id: "s", name: "Step", suppressed: false };
/**
 * Only the surface kind varies, because the emboss card words its rows by it: a plane reads "On a
 * planar face", a cone "Wrapped around a cone".
 */
const faceOn = (surface: SurfaceKind): FaceRef => ({
  bodyId: "a",
  key: "f",
  signature: { surface, normal: null, centroid: [0, 0, 0], area: 1, adjacentFaces: 4 },
});
const face = faceOn("plane");
const profile = { kind: "sketch", featureId: "k" } as const;
const point = { kind: "point", u: 0, v: 0 } as const;

/**
 * The two placements give the "2 ×" in the expected texts. The overrides are spread last, so they
 * win over the defaults.
 */
const hole = (fields: Partial<HoleFeature> = {}) =>
  holeRows({
    ...step,
    kind: "hole",
    face,
    placements: [point, point],
    holeType: "simple",
    diameter: 3.4,
    extent: { kind: "through" },
    ...fields,
  });
const emboss = (surface: SurfaceKind, depth: number) =>
  embossRows({ ...step, kind: "emboss", profile, face: faceOn(surface), depth, rotation: 30 });
const draft = draftAngleRows({
  ...step,
  kind: "draft",
  faces: [face],
  neutral: { kind: "plane", plane: "XY", offset: 2.5 },
  angle: 3,
  flip: true,
});
const rib = ribRows({ ...step, kind: "rib", sketchId: "k", entityIds: ["a", "b"], thickness: 2, flip: false });
const thicken = thickenRows({
  ...step,
  kind: "thicken",
  source: { kind: "profile", profile },
  thickness: 2,
  direction: "both",
  operation: "cut",
});
const torus = primitiveRows({
  ...step,
  kind: "primitive",
  shape: "torus",
  plane: { kind: "face", face },
  center: [0, 0, 0],
  radius: 9,
  radius2: 2,
  flip: true,
  operation: "join",
});
const scale = scaleRows({
  ...step,
  kind: "scale",
  bodyIds: ["a"],
  factor: 1,
  factors: [2, 3, 4],
  center: [5, 6, 7],
  copy: false,
});
const translate = translateRows({
  ...step,
  kind: "translate",
  bodyIds: ["a", "b"],
  sketchIds: ["k"],
  from: [1, 2, 3],
  to: [5, 5, 5],
  copy: true,
});
const project = projectEdgesRows({
  ...step,
  kind: "projectEdges",
  source: { ...profile, curves: ["l"] },
  faces: [face, face],
});

/**
 * An option row is read by the label of its chosen option, not by the stored value. A value that
 * matches no option reads "undefined" and so fails the comparison.
 */
function rowText(row: StepRow): string {
  if ("note" in row) return row.note;
  return `${row.label} ${"options" in row ? row.options.find(({ value }) => value === row.value)?.label : row.value}`;
}

// Several cases check what is left out or worked out. The countersink ignores a leftover
// counterbore depth and shows 90° though no angle is stored; a blind hole through one wall hides
// its depth of 8; the move reads 4, 3, 2 because [5, 5, 5] less [1, 2, 3] is shown, not the target
// point.
it.each([
  [
    "2 × Ø3.4 through all, counterbore Ø6.5 × 3.4 (M3 thread, cosmetic) | Preset: Mine | Diameter 3.4 | Type Counterbore | Extent Through all | Counterbore Ø 6.5 | Counterbore depth 3.4 | Cosmetic thread M3 (label only)",
    hole({ holeType: "counterbore", counterboreDiameter: 6.5, counterboreDepth: 3.4, thread: "M3", preset: "Mine" }),
  ],
  [
    "2 × Ø3.4 8 mm deep, countersink Ø7 90° | Diameter 3.4 | Depth 8 | Type Countersink | Extent Blind | Countersink Ø 7 | Countersink angle 90 | Cosmetic thread None",
    hole({ holeType: "countersink", countersinkDiameter: 7, counterboreDepth: 1, extent: { kind: "blind", depth: 8 } }),
  ],
  [
    "2 × Ø3.4 through one wall | Diameter 3.4 | Type Simple | Extent Through one wall | Cosmetic thread None",
    hole({ extent: { kind: "blind", depth: 8, throughWall: true } }),
  ],
  ["Emboss height 1 | Rotation 30 | On a planar face", emboss("plane", 1)],
  ["Engrave depth -1 | Around axis 30 | Along slant 0 | Wrapped around a cone", emboss("cone", -1)],
  ["Angle 3 | Pull direction Reversed | 1 face, neutral XY at 2.5 mm", draft],
  ["Thickness 2 | Side Towards the body | 2 sketch lines", rib],
  ["Thickness 2 | Direction Both sides | Operation Cut", thicken],
  ["Ring radius 9 | Tube radius 2 | Side Into face | Torus on a face | Operation Join", torus],
  [
    "Factor X 2 | Factor Y 3 | Factor Z 4 | Scaling Per axis | Centre X 5 | Centre Y 6 | Centre Z 7 | Result Scale | 1 body",
    scale,
  ],
  ["Move X 4 | Move Y 3 | Move Z 2 | Result Copy | 2 bodies and 1 sketch, point to point", translate],
  ["Projects 1 sketch curve onto 2 faces, splitting them", project],
])("reads %s", (text, rows) => expect(rows.map(rowText).join(" | ")).toBe(text));

// Each case holds a row label, the value to set, the exact patch and the card. Uniform scaling
// takes 2, the first of the factors per axis, instead of the stored factor 1. Moving Y by 10
// writes 12, since the start lies at 2. The M6 countersink of 12.6 goes with the thread, as the
// diameter is still 3.4.
it.each<[string, number | string, object, readonly StepRow[]]>([
  ["Type", "counterbore", { holeType: "counterbore", counterboreDiameter: 6.5, counterboreDepth: 3.4 }, hole()],
  [
    "Type",
    "counterbore",
    { holeType: "counterbore", counterboreDiameter: 7, counterboreDepth: 3 },
    hole({ diameter: 6, thread: "G1/8" }),
  ],
  [
    "Type",
    "countersink",
    { holeType: "countersink", countersinkDiameter: 12.6, countersinkAngle: 90 },
    hole({ thread: "M6" }),
  ],
  ["Extent", "blind", { extent: { kind: "blind", depth: 5 } }, hole({ diameter: 2 })],
  ["Cosmetic thread", "none", { thread: undefined }, hole({ thread: "M3" })],
  ["Rotation", 0, { rotation: undefined }, emboss("plane", 1)],
  ["Ring radius", 12, { radius: 12, radiusExpression: undefined }, torus],
  ["Side", "out", { flip: undefined }, torus],
  ["Operation", "cut", { operation: "cut", targetBodyId: "a" }, torus],
  ["Operation", "new", { operation: "new" }, torus],
  ["Operation", "join", { operation: "join" }, thicken],
  ["Scaling", "uniform", { factors: undefined, factor: 2, factorExpression: undefined }, scale],
  ["Move Y", 10, { to: [5, 12, 5] }, translate],
])("%s set to %s writes %j", (label, value, patch, rows) => {
  const row = rows.find((each) => "label" in each && each.label === label);
  // Choices take text and value rows take a number. A label that isn't found gives undefined and a
  // row without either function gives false, so both fail below.
  const written = row && ("choose" in row ? row.choose(String(value)) : "patch" in row && row.patch(Number(value)));
  // The strict comparison tells a field set to undefined from a missing one. That matters because
  // an undefined entry is how a patch clears a stored field.
  expect(written).toStrictEqual(patch);
});
