/*
 * Checks the batches that `agentModeBatches` gives for the review of a finished turn and for the
 * progress of a running one. Both tests start from the same two boxes and the `idle` state, and
 * override only what they look at.
 */
import { expect, it } from "vitest";

import { boxBody } from "#test/support/view/box-body.ts";

import type { TurnReview } from "../runtime/assistant-state.ts";

import { agentModeBatches } from "./agent-mode-batches.ts";

const plate = boxBody("plate", [0, 0, 0], [9, 9, 1]);
const lid = boxBody("lid", [0, 0, 1], [9, 9, 2], { createdBy: "lid-step" });
const scene = { bodies: [plate, lid], hiddenBodyIds: [], isolatedBodyIds: null };
const idle = { review: null, busy: false, progress: null, pick: null };
const keys = lid.faces.map(({ key }) => key);
const NO_CHANGES: TurnReview = {
  addedFeatureIds: [],
  changedFeatureIds: [],
  removedFeatureCount: 0,
  newBodyIds: [],
  changedBodyIds: [],
  removedBodyIds: [],
  faces: [],
  faceCount: 0,
};

it("marks the faces that a turn has changed, as few runs of triangles, until the next turn", () => {
  // Takes the lid's faces 0, 1 and 3. At two triangles a face, the first two join into triangles 0
  // to 3, and the last stands alone from triangle 6.
  const review = { ...NO_CHANGES, faces: [{ bodyId: "lid", faceKeys: keys.slice(0, 2).concat(keys.slice(3, 4)) }] };
  const { surface } = agentModeBatches(scene, { ...idle, review }, 0);
  expect(surface).toMatchObject([
    { kind: "meshRange", indices: lid.mesh.indices, firstTriangle: 0, triangleCount: 4 },
    { firstTriangle: 6, triangleCount: 2 },
  ]);
  // The former keys survive only as aliases here, so the two runs can be found only through those.
  const merged = { ...lid, faces: lid.faces.map((face) => ({ ...face, key: "plate:top", aliases: [face.key] })) };
  expect(agentModeBatches({ ...scene, bodies: [merged] }, { ...idle, review }, 0).surface).toHaveLength(2);
  expect(agentModeBatches({ ...scene, hiddenBodyIds: ["lid"] }, { ...idle, review }, 0).surface).toEqual([]);
  // The same review gives nothing while a turn is running.
  expect(agentModeBatches(scene, { ...idle, review, busy: true }, 0).surface).toEqual([]);
});

it("lights up what the running turn has just made, and lets it fade", () => {
  const working = { ...idle, busy: true, progress: { label: "Lid", featureIds: [lid.createdBy], at: 1000 } };
  const alphaAt = (now: number) =>
    agentModeBatches(scene, working, now).surface.map((batch) => "color" in batch && batch.color[3]);
  // After 800 of 1600 ms the alpha is 0.6 × 0.5 = 0.3; at 1600 ms there is no batch left. One
  // alpha also means one batch: the lid as a single run, and nothing of the plate.
  expect([alphaAt(1000), alphaAt(1800), alphaAt(2600)]).toEqual([[0.6], [0.3], []]);
});
