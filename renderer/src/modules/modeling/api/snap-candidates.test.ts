/*
 * Tests the `snap.candidates` method through an API client, from the request to the reply or
 * error. A scripted kernel supplies three fixed bodies, so the expected distances can be worked
 * out by hand. The modules are installed once, while each call opens a new document on its own
 * kernel.
 */
import { beforeAll, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import { agentApiModule } from "#interface/agent-api/agent-api-module.ts";
import { installModules } from "#store/modules/install-modules.ts";
import { ScriptedKernel } from "#test/support/kernel/scripted-kernel.ts";
import { ApiClient, openDocument } from "#test/support/program/api-client.ts";
import { boxBody } from "#test/support/view/box-body.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";

import { modelingModule } from "../modeling-module.ts";

beforeAll(() => {
  registerDocumentModel();
  installModules([agentApiModule, modelingModule]);
});

async function ask(params: object): Promise<unknown> {
  const kernel = new ScriptedKernel();
  const bodies = [
    boxBody("plate", [0, 0, 0], [40, 40, 10]),
    boxBody("tower", [50, 0, 0], [60, 10, 25]),
    cylinderBody("pin", [0, 0, 0], { radius: 5, height: 12, sides: 12, rows: 1 }),
  ];
  // The document has no steps; its bodies come from this replaced evaluation.
  kernel.evaluateSteps = () => ({ ...EMPTY_EVALUATION, bodies });
  return new ApiClient(await openDocument([], kernel)).call("snap.candidates", params);
}

const top = { bodyId: "plate", key: "+z" };

it("lists how far a face can go to meet others", async () => {
  // The plate's top lies at z = 10 and the tower's at z = 25, so going flush takes 15. That is 1
  // away from `near`, while the start at 0 is 14 away and comes second.
  expect(await ask({ face: top, kinds: ["face", "start"], near: 14, limit: 2 })).toEqual({
    origin: [20, 20, 10],
    direction: [0, 0, 1],
    candidates: [
      { value: 15, kind: "face", label: "Flush with face", bodyId: "tower", faceKey: "+z", point: [55, 5, 25] },
      { value: 0, kind: "start", label: "Start" },
    ],
  });
  // The direction comes back at unit length. toMatchObject still compares the length of arrays, so
  // the empty list asserts that a plain line has no "start" candidate.
  expect(await ask({ origin: [0, 0, 0], direction: [0, 0, 2], kinds: ["start"], moving: ["pin"] })).toMatchObject({
    direction: [0, 0, 1],
    candidates: [],
  });
});

// Each row holds a case name, the parameters and the part of the error that matters; further
// fields of the error are ignored.
it.each<[string, object, object]>([
  ["a curved face without a direction", { face: { bodyId: "pin", key: "wall" } }, { code: "invalidParams" }],
  ["a direction without a length", { face: top, direction: [0, 0, 0] }, { message: "direction: must not be zero" }],
  ["half an axis", { origin: [0, 0, 0] }, { message: "Pass `face`, or `origin` and `direction`" }],
  [
    "an unknown body",
    { face: top, moving: ["gone"] },
    { code: "notFound", details: { bodies: ["plate", "tower", "pin"] } },
  ],
  ["too many results", { face: top, limit: 500 }, { code: "invalidParams" }],
])("refuses %s", async (_case, params, failure) => expect(await ask(params)).toMatchObject(failure));
