/*
 * Checks what the history cards of a fillet, a chamfer and a shell would write back to their
 * steps, without rendering them. One box body supplies the edge and face references from which
 * three complete features are made, and the row functions turn those, or altered copies, into
 * rows. Two helpers then take the patches out of the rows: one makes a choice, the other collects
 * the removals.
 */
import { expect, it } from "vitest";

import { edgeRefAt, faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import type { ChamferFeature, FilletFeature } from "#foundation/model/feature-kinds/document/blends.ts";
import type { ShellFeature } from "#foundation/model/feature-kinds/document/shell.ts";
import type { StepRow } from "#interface/history-cards/step-row.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { chamferRows, filletRows } from "../edge-blend/history-card.ts";
import { shellRows } from "../shell/history-card.ts";

const model = { bodies: [boxBody("b", [0, 0, 0], [9, 9, 9])] };
/**
 * A reference that is not found becomes an empty list instead of a null entry, so the feature
 * types still hold and the counts expected below fail.
 */
const edges = [edgeRefAt(model, "b", "+x|+z") ?? []].flat();
const faces = [faceRefAt(model, "b", "+z") ?? []].flat();
const step = { id: "s", name: "Step", suppressed: false };
const fillet: FilletFeature = { ...step, kind: "fillet", edges, radius: 2, corner: "setback", setback: 5 };
const chamfer: ChamferFeature = { ...step, kind: "chamfer", edges, distance: 2, mode: "twoDistances", distance2: 3 };
const shell: ShellFeature = {
  ...step,
  kind: "shell",
  bodyId: "b",
  faces,
  thickness: 1,
  direction: "outside",
  clearance: 0.2,
  faceThickness: faces.map((face) => ({ face, thickness: 3 })),
};

/**
 * Rows are found by their aria label, which begins with the name of the step. A missing row gives
 * null, which matches none of the expected patches.
 */
function choose(rows: readonly StepRow[], purpose: string, value: string) {
  const row = rows.find((other) => "options" in other && other.ariaLabel === `Step ${purpose}`);
  return row && "options" in row ? row.choose(value) : null;
}
/**
 * Each pair sits in an outer array because flatMap flattens one level; rows that offer no removal
 * add nothing.
 */
const removals = (rows: readonly StepRow[]) =>
  rows.flatMap((row) => ("remove" in row && row.remove ? [[row.remove.label, row.remove.patch()]] : []));

// A field expected as undefined must be present in the patch, since that is what clears it when
// the patch is spread over a step. The first case also needs a starting value: a radius of 2 gives
// a second radius of 4.
it.each([
  [filletRows(fillet), "radius law", "variable", { radius2: 4, corner: undefined, setback: undefined }],
  [filletRows(fillet), "overflow", "cliff", { overflow: "cliff", corner: undefined, setback: undefined }],
  [
    filletRows({ ...fillet, radius2: 3 }),
    "radius law",
    "constant",
    { radius2: undefined, radius2Expression: undefined },
  ],
  [
    chamferRows(chamfer),
    "chamfer type",
    "distanceAngle",
    { angle: 45, distance2: undefined, distance2Expression: undefined },
  ],
  [chamferRows(chamfer), "chamfer type", "equal", { mode: undefined, distance2: undefined }],
  [shellRows(shell), "direction", "inside", { direction: undefined, clearance: undefined }],
])("takes away what a choice excludes (%#)", (rows, purpose, value, patch) => {
  expect(choose(rows, purpose, value)).toMatchObject(patch);
});

// The lone edge of the fillet has no removal. Once the chamfer has a rule as well, either can go,
// as the other still gives it something to work on.
it("removes edges, rules and walls, but not the last thing that a blend works on", () => {
  expect(removals(filletRows(fillet))).toEqual([]);
  const rows = chamferRows({ ...chamfer, rules: [{ kind: "convex", bodyId: "b" }] });
  expect(rows).toContainEqual({ note: "1 picked edge, 1 rule" });
  // The strict comparison tells an undefined field from an absent one: the last edge leaves an
  // empty list, while the last rule clears its field.
  expect(removals(rows)).toStrictEqual([
    ["Remove edge 1 from Step", { edges: [] }],
    ["Remove rule 1 from Step", { rules: undefined }],
  ]);
  expect(removals(shellRows(shell))).toStrictEqual([["Remove wall 1 thickness", { faceThickness: undefined }]]);
});
