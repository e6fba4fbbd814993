/*
 * Evaluates the default document in a real kernel session and compares its body's volume with one
 * worked out by hand.
 */
import { expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";

import { DEFAULT_DOCUMENT } from "./default-document.ts";

it("is a bracket that the kernel makes without complaint", { timeout: 60_000 }, async () => {
  registerDocumentModel();
  const kernel = await openKernelSession();
  const { errors, warnings, bodies } = await kernel.evaluate(DEFAULT_DOCUMENT);
  expect([errors, warnings, bodies.map(({ name }) => name)]).toEqual([{}, {}, ["Bracket"]]);
  const [plate, wall] = [80 * 50 * 6, 80 * 8 * 40];
  // A square corner of side 4 less a quarter disc of radius 4, about 3.43, along 80 of edge.
  const fillet = (4 * 4 - 4 * Math.PI) * 80;
  const hole = 3 * 3 * Math.PI * 6;
  expect(bodies[0]?.volume).toBeCloseTo(plate + wall + fillet - hole, 3);
});
