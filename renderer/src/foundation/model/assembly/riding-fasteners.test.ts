import { expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";

import type { FeatureRecord } from "../document/project-document.ts";

import { componentKey } from "./component-ref.ts";
import { ridingFasteners } from "./riding-fasteners.ts";

const face = (bodyId: string) => ({ bodyId, key: "top" });
const screwOn = (bodyId: string, fields: object = {}) =>
  stepOf("fastener", "screw", { plane: { kind: "face", face: face(bodyId) }, ...fields });
const free = stepOf("fastener", "nut", { plane: { kind: "plane", plane: "XY" } });
const screwedOn = stepOf("screwOn", "s", { face: face("body:nut"), target: face("body:screw") });
const aligned = stepOf("align", "a", { bodyId: "body:screw", face: face("body:screw"), target: face("frame") });

const source = { kind: "bodies", bodyIds: ["body:screw"] };
const linked = stepOf("componentInstance", "link", { source, placements: [{ translate: [0, 0, 0] }] });
const ALL = ["door", "frame", "body:screw", "body:nut", "body:bearing", "body:part", "body:link:0"];

it.each<[string, readonly FeatureRecord[], Readonly<Record<string, readonly string[]>>, object]>([
  ["stays when it was moved out of its hole", [screwOn("door", { seat: { isLeft: true } })], {}, {}],
  [
    "goes with the part to which it was aligned",
    [screwOn("door"), aligned, linked],
    {},
    { frame: ["body:screw", "body:link:0"] },
  ],
  [
    "goes with the screw on which it is",
    [screwOn("door"), free, screwedOn, linked],
    {},
    { door: ["body:screw", "body:nut", "body:link:0"] },
  ],
  [
    "that is imported or a linked copy goes with what holds it and moves least",
    [screwOn("door"), stepOf("importStep", "file", {}), linked],
    { "body:bearing": ["door"], "body:link:0": ["door", "frame"] },
    { door: ["body:screw", "body:bearing"], frame: ["body:link:0"] },
  ],
  [
    "that is imported goes with what holds it though it is a part, which no joint moves",
    [stepOf("importStep", "file", {})],
    { "body:part": ["door"] },
    { door: ["body:part"] },
  ],
])("a loose fastener %s", (_, steps, holders, riders) => {
  const bodies = ALL.map((id) => ({
    id,
    createdBy: id === "body:bearing" || id === "body:part" ? "file" : "",
    min: [0, 0, 0] as const,
    max: [1, 1, 1] as const,
  }));
  const ownerOf = new Map([
    ["door", componentKey("a")],
    ["frame", componentKey("base")],
    ["body:part", componentKey("bought")],
    ["body:link:0", "instance:link:0"],
  ]);
  const owned = { ownerOf, bodies: new Map([...ownerOf].map(([id, part]) => [part, [id]])), carriedBy: new Map() };
  const holdersOf = ({ id }: { readonly id: string }) => bodies.filter((body) => holders[id]?.includes(body.id));
  const found = ridingFasteners(assemblyOf([jointOf("hinge", "base", "a")]), owned, bodies, steps, holdersOf);
  const names = { [componentKey("a")]: "door", [componentKey("base")]: "frame" };
  expect(Object.fromEntries([...found].map(([part, ids]) => [names[part], ids]))).toEqual(riders);
});
