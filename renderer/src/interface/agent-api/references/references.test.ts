/*
 * Runs the resolving, selecting and describing of faces and edges against one evaluated model: a
 * plate of 60 × 30 × 10 mm with a bore, a pin and a cone. Most cases send a selector or key
 * through the resolvers and compare the keys that come back, or the error that refusalOf hands
 * over. The expected keys, counts and measures all follow from that model, so a change to its
 * steps changes them too. The last cases read and refuse provenance values, which need no model.
 */
import { expect, it, test } from "vitest";

import { PLATE, plateEvaluation as evaluation, plateSteps as features } from "#test/support/kernel/machined-plate.ts";
import { refusalOf } from "#test/support/program/refusal-of.ts";

import { bodySummary, toEdgeDescription, toFaceDescription } from "./descriptions.ts";
import { parseProvenanceParam } from "./provenance-param.ts";
import {
  requireBody,
  resolveEdgeInput,
  resolveFaceInput,
  resolveOneEdge,
  resolveOneFace,
  resolveReferencesDeep,
} from "./resolve-reference.ts";

/**
 * Without `kept`, so each key is looked up in the evaluation.
 */
const scope = { evaluation, features };
const body = requireBody(scope, PLATE);
/**
 * Keeps the order of the references, which the comparisons below therefore check as well.
 */
const keysOf = (references: readonly { readonly key: string }[]): readonly string[] => references.map(({ key }) => key);
const faces = (select: string) => keysOf(resolveFaceInput({ bodyId: PLATE, select }, scope, "face"));
const edges = (select: string) => keysOf(resolveEdgeInput({ bodyId: PLATE, select }, scope, "edge"));

/**
 * In the order of the body's own faces, line3 before line2: selectors filter and never sort.
 */
const sides = ["plate:side:0:line0", "plate:side:0:line1", "plate:side:0:line3", "plate:side:0:line2"];
const tops = ["plate:end:0", "pin:end:0", "cone:end:0"];

test.each<[select: string, keys: readonly string[]]>([
  ["+Z", tops],
  ["-z", ["plate:start:0"]],
  ["|Z", ["plate:start:0", ...tops]],
  ["#Z", sides],
  [">Z", ["cone:end:0"]],
  ["<Z AND %Plane", ["plate:start:0"]],
  ["  %CYLINDER  and\t>X ", ["pin:side:0:circle0"]],
  ["%cone and >Z", ["cone:side:0:circle0"]],
])("selects the faces %s", (select, keys) => {
  // Both the bore and the pin are cylinders, at x = 15 and x = 30, so ">X" after "%CYLINDER"
  // leaves the pin.
  expect(faces(select)).toEqual(keys);
});

it("selects straight edges in either sense, and round ones by place alone", () => {
  // A line has no front or back, so both signs must find the same four edges along Y.
  expect(edges("+Y")).toEqual(edges("-Y"));
  expect(edges("+Y")).toHaveLength(4);
  // The cone ends at z = 16, above the pin at 15 and the plate at 10.
  expect(edges("%CIRCLE and >Z")).toEqual(["cone:end:0|cone:side:0:circle0"]);
  // "#Z" drops the circles first, as they have no direction to test; the highest lines left are
  // the four around the top of the plate.
  expect(edges("#Z and >Z")).toHaveLength(4);
  expect(edges("|Z")).toHaveLength(4);
});

it("finds faces and edges by keys that have changed since", () => {
  // Gives the first face an alias, as if it had gone by that key before.
  const merged = body.faces.map((each, index) => (index === 0 ? { ...each, aliases: ["gone:end:0"] } : each));
  const later = { ...scope, evaluation: { ...evaluation, bodies: [{ ...body, faces: merged }] } };
  const find = (key: string) => resolveOneFace({ bodyId: PLATE, key }, later, "face").key;
  // The second key carries an ending that no face has now, and must lead to the face without it.
  expect([find("gone:end:0"), find("plate:end:0#2")]).toEqual([merged[0]?.key, "plate:end:0"]);
  const edge = resolveOneEdge({ bodyId: PLATE, key: "plate:end:0|plate:side:0:line0~1" }, scope, "edge");
  expect(edge).toMatchObject({ key: "plate:end:0|plate:side:0:line0", signature: { length: 60 } });
});

/**
 * The path given here is what the messages below begin with.
 */
const face = (input: unknown) => resolveOneFace(input, scope, "params.face");
const edge = (input: unknown) => resolveOneEdge(input, scope, "params.edge");

test.each<[input: unknown, resolve: (input: unknown) => unknown, refusal: object]>([
  [[PLATE], face, { code: "invalidParams", message: "params.face: expected {bodyId, key} or {bodyId, select}" }],
  [{ bodyId: PLATE }, face, { code: "invalidParams", message: 'params.face: expected "key" or "select"' }],
  [
    { bodyId: "body:gone", key: "plate:end:0" },
    face,
    { code: "notFound", details: { candidates: [{ id: PLATE, name: "Body 1" }] } },
  ],
  [
    { bodyId: PLATE, select: "+Z" },
    face,
    {
      code: "referenceNotFound",
      message: 'params.face: selector "+Z" matched 3 faces of "Body 1", expected exactly one',
      details: { matched: [{ key: "plate:end:0" }, { name: "Pin end · plane +Z at 30, 15, 15 · 28.27 mm²" }, {}] },
    },
  ],
  // From left to right: the farthest of all is no cone.
  [{ bodyId: PLATE, select: ">Z and %CONE" }, face, { message: expect.stringContaining("matched 0 faces") }],
  [{ bodyId: PLATE, select: " \t " }, face, { message: "Empty selector" }],
  [{ bodyId: PLATE, select: "+Zand>X" }, face, { message: 'Selector "+Zand>X": unknown axis "Zand>X"' }],
  [{ bodyId: PLATE, select: "Z" }, face, { message: 'Selector "Z": unknown axis ""' }],
  [{ bodyId: PLATE, select: "=Z" }, face, { message: 'Selector "=Z": unknown operator "="' }],
  [{ bodyId: PLATE, select: "%ELLIPSE" }, edge, { message: expect.stringContaining("matched no edge") }],
  [{ bodyId: PLATE, select: "|Y" }, edge, { message: "params.edge: expected exactly one edge, got 4" }],
  [{ bodyId: PLATE, key: "plate:end:0" }, edge, { code: "referenceNotFound", details: { bodyId: PLATE } }],
])("refuses %j", (input, resolve, refusal) => {
  // Matches only the fields that a row names, so rows may leave out hints and other details.
  expect(refusalOf(() => resolve(input))).toMatchObject(refusal);
});

it("suggests what the same step made before anything else", () => {
  // No circle1 exists. The pin's own faces lead, although "pin:end:0" shares just four characters
  // with the key; the plate's share one and follow in body order.
  const refusal = refusalOf(() => face({ bodyId: PLATE, key: "pin:side:0:circle1" }));
  expect(refusal).toMatchObject({ code: "referenceNotFound", message: expect.stringContaining("no face") });
  expect([refusal?.details?.candidates].flat().slice(0, 3)).toMatchObject([
    { key: "pin:side:0:circle0" },
    { key: "pin:end:0" },
    { key: "plate:side:0:line0" },
  ]);
});

it("completes references within other values, but no complete ones", () => {
  // Its body does not exist, so a lookup would throw: passing shows that a signature keeps a
  // reference from being resolved.
  const whole = { bodyId: "body:gone", key: "a", signature: {} };
  // JSON.parse makes "__proto__" an ordinary member, where an object literal would set the
  // prototype.
  const value = JSON.parse(`{"__proto__": [{"bodyId": "${PLATE}", "key": "pin:end:0"}], "other": null}`);
  const resolved = resolveReferencesDeep({ value, whole }, scope, "params");
  expect(JSON.stringify(resolved)).toContain('"__proto__":[{"bodyId":"body:plate","key":"pin:end:0","signature":');
  expect(resolved).toMatchObject({ whole });
});

it("describes bodies, faces and edges", () => {
  // Eleven faces: six of the plate, one of the bore, two each of the pin and the cone.
  expect(bodySummary(body)).toMatchObject({
    createdBy: "plate",
    valid: true,
    bbox: { min: [0, 0, 0], size: [60, 30, 16] },
    faceCount: 11,
  });
  expect(bodySummary(body)).not.toHaveProperty("itemPath");
  const bore = body.faces.find(({ key }) => key === "bore:side:0:circle0");
  expect(bore && toFaceDescription(body, bore, features)).toMatchObject({
    name: "Bore side · cylinder at 15, 15, 5 · 314.16 mm²",
    edgeKeys: expect.arrayContaining(["bore:side:0:circle0|plate:end:0"]),
  });
  const names = body.edges.map((each) => toEdgeDescription(body, each).name);
  // The bore's circle is named by a point on it, not by its centre: 15 - 5 = 10 in x.
  expect(names).toEqual(
    expect.arrayContaining([
      "Line +X 60 mm at 30, 0, 0",
      "Circle Ø10 at 10, 15, 0",
      "Line (-0.342, 0, 0.94) 6.39 mm at 47.91, 15, 13",
    ]),
  );
});

test.each<[value: unknown, provenance: unknown]>([
  [{}, undefined],
  [null, undefined],
  [{ license: " MIT " }, { origin: "user", license: "MIT", spdx: "MIT" }],
])("reads the provenance %j", (value, provenance) => {
  // Values without content give undefined rather than an empty record, and the licence loses its
  // outer spaces.
  expect(parseProvenanceParam(value)).toEqual(provenance);
});

test.each([
  ["MIT", "provenance: expected an object"],
  [{ sourceUrl: "ftp://example.org/a" }, "provenance.sourceUrl: expected an http or https address"],
])("refuses the provenance %j", (value, message) => {
  // A string given to toThrow needs only to occur within the message.
  expect(() => parseProvenanceParam(value)).toThrow(message);
});
