/*
 * Sends a row of results through a result sender, a structured clone and a result receiver, and
 * compares what arrives with what was put in. Bodies are recognised by mesh id and sketches by
 * object identity, always against the result just before. The outcome is read in two ways: reused
 * meshes by identity on the receiving side, and unchanged sketches as numbers in the message
 * itself.
 */
import { expect, it } from "vitest";

import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";

import { ResultReceiver, ResultSender } from "./result-transport.ts";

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

/**
 * Without profiles and curves there are no points to pack, so the test is about references to
 * earlier sketches.
 */
const sketch = (featureId: string): EvaluatedSketch => ({
  featureId,
  frame: principalPlaneFrame("XY", 0),
  profiles: [],
  curves: [],
});

it("leaves out only what came with the result before, and the window gets every result whole", () => {
  const sender = new ResultSender();
  const receiver = new ResultReceiver();
  // Made once and used in several results, since an equal but new sketch would not be recognised.
  const [s1, s2] = [sketch("s1"), sketch("s2")];
  const results = [
    { bodies: [body("m1")], sketches: [s1, s2] },
    { bodies: [body("m1", "renamed"), body("m2")], sketches: [s2] },
    { bodies: [body("m2")], sketches: [s2, s1] },
    { bodies: [body("m1"), body("m2")], sketches: [] },
  ];
  // Gives `held` a first value and passes both ends, which keeps them in step.
  let held = receiver.decode(sender.encode(EMPTY_EVALUATION));
  const leftOut = results.map((result) => {
    const sent = structuredClone(sender.encode({ ...EMPTY_EVALUATION, ...result }));
    // Has to be kept before decoding replaces it, as the comparison needs the previous result.
    const before = held;
    held = receiver.decode(sent);
    expect(held).toEqual({ ...EMPTY_EVALUATION, ...result });
    // The clone never shares arrays with its source, so an identical mesh object must have been
    // put back from the result before.
    const known = held.bodies.filter(({ mesh }) => before.bodies.some((former) => former.mesh === mesh));
    return [known.map(({ meshId }) => meshId).join(), sent.sketches.filter((one) => typeof one === "number").join()];
  });
  // In the second result `s2` goes as 1, its place in `[s1, s2]`. In the third it goes as 0, its
  // place in `[s2]`, while `s1` is packed anew because the second result lacked it.
  expect(leftOut).toEqual([
    ["", ""],
    ["m1", "1"],
    ["m2", "0"],
    ["m2", ""],
  ]);
});
