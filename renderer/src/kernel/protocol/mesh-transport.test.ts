/*
 * Runs four results in a row through a mesh sender, a structured clone and a mesh receiver. Both
 * ends remember just the result before, so the sequence has meshes that stay, vanish and come
 * back. The receiver has to give back the full bodies each time, while the messages show which
 * arrays were left out.
 */
import { expect, it } from "vitest";

import { EMPTY_EVALUATION } from "#foundation/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/evaluation/result-body.ts";

import { MeshReceiver, MeshSender } from "./mesh-transport.ts";

const body = (meshId: string, name = meshId): ResultBody => ({
  id: "body:1",
  name,
  color: "#B8BCC2",
  createdBy: "1",
  meshId,
  min: [0, 0, 0],
  max: [1, 1, 0],
  volume: 0,
  valid: false,
  mesh: {
    positions: new Float32Array([0, 0, 0, 1, 0, 0, 1, 1, 0]),
    normals: new Float32Array([0, 0, 1, 0, 0, 1, 0, 0, 1]),
    indices: new Uint32Array([0, 1, 2]),
    triangleFaces: new Uint32Array([0]),
  },
  faces: [],
  edges: [
    {
      key: "e",
      faceIndices: [0],
      curve: "line",
      midpoint: [0.5, 0, 0],
      length: 1,
      direction: [1, 0, 0],
      radius: null,
      segments: new Float32Array([0, 0, 0, 1, 0, 0]),
    },
  ],
});

it("leaves out only the meshes of the result before, and the window gets every result whole", () => {
  const sender = new MeshSender();
  const receiver = new MeshReceiver();
  const results = [[body("m1")], [body("m1", "renamed"), body("m2")], [body("m2")], [body("m1"), body("m2")]];
  const leftOut = results.map((bodies) => {
    const sent = structuredClone(sender.omitKnown({ ...EMPTY_EVALUATION, bodies }));
    expect(receiver.refill(sent).bodies).toEqual(bodies);
    // The mesh of the fixture has nine position numbers, so length 0 marks one that was left out.
    return sent.bodies.filter((sentBody) => sentBody.mesh.positions.length === 0).map((sentBody) => sentBody.meshId);
  });
  // `m1` goes whole again in the fourth result because the third did not contain it. The renamed
  // body of the second still counts as known, since only its mesh id is compared.
  expect(leftOut).toEqual([[], ["m1"], ["m2"], ["m2"]]);
});
