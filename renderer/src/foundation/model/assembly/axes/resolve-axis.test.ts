/*
 * Runs resolveAxisRef against a modelled screw from the kernel, for the case where a stored face
 * key and the stored signature of that face no longer point at the same face.
 */
import { expect, it } from "vitest";

import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { partStep } from "#test/support/kernel/maker-steps.ts";
import { near } from "#test/support/values/near.ts";

import { faceSignature } from "../../evaluation/find-topology.ts";

import { resolveAxisRef } from "./resolve-axis.ts";

it("keeps to a screw's thread when another size has moved its name to a flat of the head", async () => {
  const screw = partStep("fastener", { part: "screw", size: "M3", length: 8, thread: "modelled" });
  const geometry = await (await openKernelSession()).evaluate([screw]);
  const [body] = geometry.bodies;
  const crest = body?.faces.find(({ surface }) => surface === "cylinder");
  const flat = body?.faces.find(({ surface, key }) => surface === "plane" && key.includes(":side"));
  if (!body || !crest || !flat) throw new Error("No such faces");
  // The key is that of a plane but the signature that of a cylinder, so the two disagree on
  // purpose and the surface must win.
  const face = { bodyId: body.id, key: flat.key, signature: faceSignature(crest) };
  const axis = resolveAxisRef({ kind: "face", face }, geometry);
  // No former axis is given here, so either sense along z is right.
  expect(axis?.direction.map(Math.abs)).toEqual(near([0, 0, 1]));
});
