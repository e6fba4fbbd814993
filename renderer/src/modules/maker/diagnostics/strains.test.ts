/*
 * Pins the snap-fit figures around one PETG arm, and the wording of the living-hinge notes with
 * one row for each branch.
 */
import { expect, it } from "vitest";

import { livingHingeStrain, snapFitStrain } from "./strains.ts";

const ARM = {
  length: 15,
  thickness: 2,
  width: 6,
  undercut: 1,
  insertionAngle: 30,
  retentionAngle: 90,
  material: "petg",
} as const;

it.each([
  [{}, { strain: 0.0133, deflectionForce: 7.4667, matingForce: 11.3088, separationForce: Infinity, ok: true }],
  [{ retentionAngle: 60 }, { separationForce: 124.3966, note: "Strain 1.3% of 2.5% allowed for PETG" }],
  [{ material: "tpu", insertionAngle: 60 }, { matingForce: Infinity }],
  [{ length: 10 }, { utilisation: 1.2, ok: false }],
  [{ length: 0 }, { ok: false, note: expect.stringContaining("Strain ∞% exceeds the 2.5%") }],
] as const)("judges a snap-fit with %j", (fields, expected) => {
  expect(snapFitStrain({ ...ARM, ...fields })).toMatchObject(expected);
});

// PETG at 0.45 mm is below its range, so the thickness is reported and not the strain.
it.each([
  ["pp", 0.45, "Strain 23.6% at 180° is above the PP yield (10%): fine for PP, fatigue for others"],
  ["petg", 0.45, "PETG hinges are usually 0.5–0.8 mm thick"],
  ["pla", 0.45, "PLA is not suited for living hinges (breaks after a few folds)"],
  ["tpu", 0.6, "Strain 31.4% at 180° (TPU yield 50%)"],
] as const)("judges a living hinge of %s, %d mm thick", (material, hingeThickness, note) => {
  expect(livingHingeStrain({ material, hingeThickness, hingeLength: 3 }).note).toBe(note);
});
