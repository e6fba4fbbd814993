/*
 * Measures two costs that grow with the number of parts: handing a new pose to the view, and
 * suggesting joints for a large stack. Both run on the shared stores with the assembly module
 * installed, so `show` first replaces the document, the folders and the bodies. Each case also
 * checks its result, so a fast run that did no work would fail.
 */
import { beforeAll, expect, it } from "vitest";

import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { applyPoseValues } from "#store/assembly/live-pose.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { measure } from "#test/support/bench/measure.ts";
import { reportAgainstYardstick } from "#test/support/bench/yardstick.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { circles, extrudeStep, onXY, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";
import { jointOf } from "#test/support/values/assemblies.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { assemblyModule } from "./assembly-module.ts";
import { ensureComponents, proposalContext } from "./join-parts.ts";
import { addSuggestedJoints } from "./proposals/add-suggested-joints.ts";
import { suggestJoints } from "./proposals/suggest-joints.ts";
import { shownPose } from "./shown-pose.ts";

beforeAll(() => {
  registerDocumentModel();
  installModules([assemblyModule]);
});

/** No kernel is attached: nothing here may ask one. */
function show(bodies: readonly ResultBody[]): void {
  // The document is left without features and the bodies go straight into the evaluation, so
  // nothing has to be computed to get them.
  documentStore.getState().loadDocument([]);
  itemsStore.getState().setItemsMeta({ names: {}, folders: [], parent: {} });
  documentStore.setState({ evaluation: { ...EMPTY_EVALUATION, bodies } });
}

it("hands a pose of 200 moving parts to the view", () => {
  const links = Array.from({ length: 201 }, (_, n) => boxBody(`link${n}`, [10 * n, 0, 0], [10 * n + 9, 5, 5]));
  show(links);
  const { assembly } = ensureComponents(
    currentAssembly(),
    links.map(({ id }) => id),
  );
  // Makes one long chain: `j0` joins `comp-1` to `comp-2`, and `j199` joins `comp-200` to
  // `comp-201`. This relies on `ensureComponents` numbering the components from 1. The first link
  // has no parent, which leaves 200 of the 201 to move.
  const joints = Array.from({ length: 200 }, (_, n) =>
    jointOf(`j${n}`, `comp-${n + 1}`, `comp-${n + 2}`, { axis: { kind: "world", axis: "Z", origin: [10 * n, 0, 0] } }),
  );
  commitAssembly({ ...assembly, joints });
  let [angle, moved] = [0, 0];
  // Reading the transforms in the subscriber makes that work part of the measured time, as a view
  // would do on each change.
  const stop = shownPose.subscribe?.(() => (moved = shownPose.transforms()?.size ?? 0));
  const { median } = measure(() => {
    // The angle grows on each run, so no pose repeats the one before and none can be passed over
    // as unchanged.
    angle += 0.01;
    applyPoseValues(Object.fromEntries(joints.map(({ id }) => [id, angle])));
  }, 101);
  stop?.();
  expect(moved).toBe(200);
  reportAgainstYardstick("a pose of 200 parts", median, 2);
});

it("suggests joints for a stack of 99 plates with ten holes each, on a rod", async () => {
  // The holes lie at x = 5, 15 and so on up to 95. The rod stands at x = 5 and its 2.5 is smaller
  // than the holes' 2.7, so it fits through the first hole of each plate.
  const holes = circles(...Array.from({ length: 10 }, (_, n) => [5 + 10 * n, 5, 2.7] as const));
  // The copies are shifted by 2, 4 and so on up to 196. With the original plate, 2 thick, that
  // makes 99 plates lying on each other without gaps.
  const placements = Array.from({ length: 98 }, (_, n) => ({ translate: [0, 0, 2 * (n + 1)] }));
  const kernel = await openKernelSession();
  const { bodies } = await kernel.evaluate([
    sketchStep("outline", rectangle([0, 0], 100, 10)),
    extrudeStep("plate", "outline", { distance: 2 }),
    sketchStep("circles", holes),
    extrudeStep("holes", "circles", { distance: 2, operation: "cut" }),
    stepOf("componentInstance", "stack", { source: { kind: "bodies", bodyIds: ["body:plate"] }, placements }),
    sketchStep("disc", circles([5, 5, 2.5]), onXY(-1)),
    extrudeStep("rod", "disc", { distance: 200 }),
  ]);
  let found = 0;
  // The components and joints are made afresh from an empty assembly on each run, so joints
  // committed by the run before are not carried over. The kernel is used only beforehand, to make
  // the bodies.
  const { median } = measure(() => {
    // New records, of which nothing is known yet.
    show(bodies.map((body) => Object.assign({}, body)));
    const { assembly } = ensureComponents(
      EMPTY_ASSEMBLY,
      bodies.map(({ id }) => id),
    );
    const suggestions = suggestJoints(proposalContext(assembly));
    commitAssembly(addSuggestedJoints(assembly, suggestions).assembly);
    found = suggestions.filter(({ kind }) => kind === "revolute").length;
  }, 5);
  // One revolute joint is expected for each plate on the rod. Suggestions of other kinds are
  // committed too but not counted.
  expect(found).toBe(99);
  reportAgainstYardstick("Suggest Joints for 100 parts", median, 500);
}, 120_000);
