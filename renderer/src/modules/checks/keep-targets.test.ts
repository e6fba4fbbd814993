/*
 * Drives the real module against a model kernel to show that a check keeps hold of its own post.
 * The plate carries two equal posts 30 apart, and the check is tied to the one at x = 30 by its
 * face key. The plate is then turned and the turn undone, and after each step the test reads where
 * the face under the check's present key lies.
 */
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { findBody, findFace } from "#foundation/model/evaluation/find-topology.ts";
import { documentStore } from "#store/document/document-store.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { openModelKernel } from "#test/support/kernel/model-kernel.ts";
import { everybodyReacted } from "#test/support/kernel/scripted-kernel.ts";
import { circles, extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

import { checksModule } from "./checks-module.ts";

const bodyId = "body:plate";
const { getState } = documentStore;
/**
 * Tells the posts apart by the x of their cylinder's centroid, within 0.1; undefined when the body
 * or such a face is missing.
 */
const postAt = (x: number) =>
  findBody(getState().evaluation, bodyId)?.faces.find(
    ({ surface, centroid }) => surface === "cylinder" && Math.abs(centroid[0] - x) < 0.1,
  );

/** Where the post stands that the only check measures. */
function measured(): number | undefined {
  // The key is read from the store on each call, as following the turn may have rewritten it since
  // the check was committed.
  const [check] = getState().checks;
  const body = findBody(getState().evaluation, bodyId);
  return body && findFace(body, Object(check?.params["target"]).face.key)?.centroid[0];
}

/**
 * Awaited after loading, turning and undoing, so that faces are looked up in the finished
 * evaluation.
 */
async function settled(): Promise<void> {
  await everybodyReacted();
  await getState().whenSettled();
}

it("measures the same one of two equal posts when their plate is turned, and after undo", async () => {
  registerDocumentModel();
  installModules([checksModule]);
  getState().attachKernel(await openModelKernel());
  const pattern = { kind: "linear", direction: { kind: "world", axis: "X" }, count: 2, spacing: 30 };
  getState().loadDocument([
    sketchStep("outline", rectangle([-10, -10], 70, 20)),
    extrudeStep("plate", "outline", { distance: 5 }),
    sketchStep("p", circles([0, 0, 2])),
    extrudeStep("post", "p", { distance: 15 }),
    stepOf("pattern", "row", { bodyIds: ["body:post"], pattern }),
    stepOf("boolean", "posts", { operation: "union", targetBodyId: bodyId, toolBodyIds: ["body:post", "body:row:1"] }),
  ]);
  await settled();
  // The face exists only once the load has settled, so its key cannot be taken earlier.
  const target = { kind: "face", face: { bodyId, key: postAt(30)?.key } };
  getState().commitChecks([{ id: "c", kind: "length", params: { target, quantity: "diameter" } }]);
  // Half a turn about Z through the origin takes x = 30 to -30 and leaves the other post at 0, so
  // a check that slipped to its twin would measure 0.
  getState().addFeature(
    stepOf("transform", "turn", { bodyId, dx: 0, dy: 0, dz: 0, rx: 0, ry: 0, rz: 180, pivot: [0, 0, 0], copy: false }),
  );
  await settled();
  const turned = measured();
  getState().undo();
  await settled();
  expect([turned, measured()]).toEqual([expect.closeTo(-30), expect.closeTo(30)]);
});
