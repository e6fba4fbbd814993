import { expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import { assemblyOf } from "#test/support/values/assemblies.ts";

import type { FeatureRecord } from "../document/project-document.ts";

import { ridingFasteners } from "./riding-fasteners.ts";

const face = (bodyId: string) => ({ bodyId, key: "top" });
const screwOn = (bodyId: string, fields: object = {}) =>
  stepOf("fastener", "screw", { plane: { kind: "face", face: face(bodyId) }, ...fields });
const free = stepOf("fastener", "nut", { plane: { kind: "plane", plane: "XY" } });
const screwedOn = stepOf("screwOn", "s", { face: face("body:nut"), target: face("body:screw") });
const aligned = stepOf("align", "a", { bodyId: "body:screw", face: face("body:screw"), target: face("frame") });

it.each<[string, readonly FeatureRecord[], object]>([
  ["stays when it was moved out of its hole", [screwOn("door", { seat: { isLeft: true } })], {}],
  ["goes with the part to which it was aligned", [screwOn("door"), aligned], { frame: ["body:screw"] }],
  ["goes with the screw on which it is", [screwOn("door"), free, screwedOn], { door: ["body:screw", "body:nut"] }],
])("a loose fastener %s", (_, steps, riders) => {
  const bodies = ["door", "frame", "body:screw", "body:nut"].map((id) => ({ id }));
  const ownerOf = new Map([
    ["door", "door"],
    ["frame", "frame"],
  ]);
  const owned = { ownerOf, bodies: new Map([...ownerOf].map(([id, part]) => [part, [id]])), carriedBy: new Map() };
  expect(Object.fromEntries(ridingFasteners(assemblyOf([]), owned, bodies, steps))).toEqual(riders);
});
