/*
 * Checks with which part loose fasteners, their copies and imported bearings ride along. The
 * steps, boxes and owners are made up by hand, and a table in each case stands in for the
 * geometric search for holders, so no kernel is needed. One joint hinges the door to the frame,
 * which makes the door the more mobile of the two. The result is translated from part keys to body
 * names before it is compared.
 */
import { expect, it } from "vitest";

import { stepOf } from "#test/support/kernel/growing-model.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";

import type { FeatureRecord } from "../document/project-document.ts";

import { componentKey } from "./component-ref.ts";
import { ridingFasteners } from "./riding-fasteners.ts";

const face = (bodyId: string) => ({ bodyId, key: "top" });
const screwOn = (bodyId: string, fields: object = {}) =>
  stepOf("fastener", "screw", { plane: { kind: "face", face: face(bodyId) }, ...fields });
/**
 * Lies on a plane and not on a face, so by itself it is on no body; only `screwedOn` puts it on
 * the screw.
 */
const free = stepOf("fastener", "nut", { plane: { kind: "plane", plane: "XY" } });
const screwedOn = stepOf("screwOn", "s", { face: face("body:nut"), target: face("body:screw") });
/**
 * Comes after the step that put the screw on the door and replaces that seat, so screw and linked
 * copy go with the frame.
 */
const aligned = stepOf("align", "a", { bodyId: "body:screw", face: face("body:screw"), target: face("frame") });

const source = { kind: "bodies", bodyIds: ["body:screw"] };
const linked = stepOf("componentInstance", "link", { source, placements: [{ translate: [0, 0, 0] }] });
/**
 * Riders are listed in this order, whatever the order of the steps, so the expected lists follow
 * it.
 */
const ALL = ["door", "frame", "body:screw", "body:nut", "body:bearing", "body:inner", "body:part", "body:link:0"];
/**
 * They count as imported only in cases that have the step `file`.
 */
const FROM_FILE = new Set(["body:bearing", "body:inner", "body:part"]);
/** The bearing lies around its inner ring, and the part beside both. */
const SPANS: Readonly<Record<string, readonly [number, number]>> = { "body:inner": [0.2, 0.8], "body:part": [0.5, 2] };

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
    { door: ["body:screw", "body:bearing", "body:inner"], frame: ["body:link:0"] },
  ],
  [
    "that is imported as several rings goes with what holds the inner one",
    [stepOf("importStep", "file", {})],
    { "body:inner": ["door"] },
    { door: ["body:bearing", "body:inner"] },
  ],
  [
    "that is imported goes with what holds it though it is a part, which no joint moves",
    [stepOf("importStep", "file", {})],
    { "body:part": ["door"] },
    { door: ["body:part"] },
  ],
])("a loose fastener %s", (_, steps, holders, riders) => {
  const bodies = ALL.map((id) => {
    // Bodies without a span of their own fill 0 to 1 and so touch each other. A linked copy for
    // which no holder is found needs that to go with what its original was put on.
    const [from, to] = SPANS[id] ?? [0, 1];
    const createdBy = FROM_FILE.has(id) ? "file" : "";
    return { id, createdBy, min: [from, from, from] as const, max: [to, to, to] as const };
  });
  // Screw, nut, bearing and inner ring are missing here because they belong to no part. The bought
  // part and the linked copy have owners, but no joint moves these, so they can still ride.
  const ownerOf = new Map([
    ["door", componentKey("a")],
    ["frame", componentKey("base")],
    ["body:part", componentKey("bought")],
    ["body:link:0", "instance:link:0"],
  ]);
  const owned = { ownerOf, bodies: new Map([...ownerOf].map(([id, part]) => [part, [id]])), carriedBy: new Map() };
  // Keeps the order of `bodies`, so the door comes before the frame. That the linked copy held by
  // both goes to the frame is thus due to mobility: 2 parts are met on the way up from the door, 1
  // from the frame.
  const holdersOf = ({ id }: { readonly id: string }) => bodies.filter((body) => holders[id]?.includes(body.id));
  const found = ridingFasteners(assemblyOf([jointOf("hinge", "base", "a")]), owned, bodies, steps, holdersOf);
  // A rider on any other part would appear under the key "undefined" and fail the comparison.
  const names = { [componentKey("a")]: "door", [componentKey("base")]: "frame" };
  expect(Object.fromEntries([...found].map(([part, ids]) => [names[part], ids]))).toEqual(riders);
});
