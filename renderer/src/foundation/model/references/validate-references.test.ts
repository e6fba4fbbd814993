/*
 * Feeds plane and axis references to their validators with the context used for features. The
 * broken ones must be refused with the path of the offending field, and the valid ones must come
 * back as the same objects. The shared constants below are valid, and the tables spoil one field
 * of them at a time, so that each refusal can be traced to that field.
 */
import { expect, it } from "vitest";

import { FEATURE_CONTEXT } from "../document/validation-contexts.ts";

import { validateAxisRef } from "./axis-refs.ts";
import { validatePlaneRef } from "./plane-refs.ts";

/**
 * A flat face. Its `normal` may also be null, but not missing, as one of the refused planes shows.
 */
const signature = { surface: "plane", normal: [0, 0, 1], centroid: [0, 0, 0], area: 4, adjacentFaces: 4 };
const face = { bodyId: "body:a", key: "", signature };
/**
 * The null `direction` is accepted, whereas the number 0 in its place is refused.
 */
const edge = {
  bodyId: "body:a",
  key: "",
  signature: { curve: "circle", midpoint: [0, 0, 0], length: 4, direction: null },
};
const frame = { origin: [0, 0, 0], u: [1, 0, 0], v: [0, 1, 0], normal: [0, 0, 1] };
const line = { point: [0, 0, 0], dir: [0, 0, 1] };

// Each row holds the value and the end of the message expected for it. "toString" stands for a
// name that every object inherits: it must be no more acceptable as a kind than any other unknown
// text. The row with `shown: null` pins down that an optional field may be left out but not be
// null.
it.each<[plane: unknown, refusal: string]>([
  [null, "plane: expected an object"],
  [{ kind: "toString" }, 'plane.kind: expected "plane", "face" or "construction"'],
  [{ kind: "plane", plane: "ZX", offset: 0 }, "plane.plane: expected XY, XZ or YZ"],
  [{ kind: "plane", plane: "XZ", offset: null }, "plane.offset: expected a number"],
  [{ kind: "face" }, "plane.face: expected an object"],
  [{ kind: "face", face: { ...face, key: 1 } }, "plane.face.key: expected a string"],
  [{ kind: "face", face: { ...face, signature: undefined } }, "plane.face.signature: expected an object"],
  [
    { kind: "face", face: { ...face, signature: { ...signature, surface: "flat" } } },
    "plane.face.signature.surface: unknown surface kind",
  ],
  [
    { kind: "face", face: { ...face, signature: { ...signature, normal: undefined } } },
    "plane.face.signature.normal: expected a Vec3 or null",
  ],
  [
    { kind: "face", face: { ...face, signature: { ...signature, centroid: [0, 0] } } },
    "plane.face.signature.centroid: expected a Vec3",
  ],
  [
    { kind: "construction", featureId: "p", frame: { ...frame, v: null } },
    "plane.frame: expected {origin, u, v, normal}",
  ],
  [{ kind: "construction", featureId: "p", frame, shown: null }, "plane.shown: expected {center, size}"],
])("refuses the plane %j", (plane, refusal) => {
  // Given a text, `toThrow` looks for it within the message. The path passed in, "plane", is the
  // start of every path reported, as in "plane.face.key".
  expect(() => validatePlaneRef(plane, "plane", FEATURE_CONTEXT)).toThrow(`Invalid project file at ${refusal}`);
});

// An array is not accepted as an object, and the names of the world's axes must be capitals. As
// with planes, an optional field such as `origin` is refused when it is null.
it.each<[axis: unknown, refusal: string]>([
  [[], "axis: expected an object"],
  [{ kind: "plane" }, 'axis.kind: expected "world", "edge", "sketchLine" or "construction"'],
  [{ kind: "world", axis: "x" }, "axis.axis: expected X, Y or Z"],
  [{ kind: "world", axis: "X", origin: null }, "axis.origin: expected a Vec3"],
  [
    { kind: "edge", edge: { ...edge, signature: { ...edge.signature, curve: "arc" } } },
    "axis.edge.signature.curve: unknown curve kind",
  ],
  [
    { kind: "edge", edge: { ...edge, signature: { ...edge.signature, direction: 0 } } },
    "axis.edge.signature.direction: expected a Vec3 or null",
  ],
  [{ kind: "sketchLine", featureId: "s" }, "axis.entityId: expected a string"],
  [{ kind: "construction", featureId: "a", line: { ...line, dir: [0, 1] } }, "axis.line: expected {point, dir}"],
])("refuses the axis %j", (axis, refusal) => {
  expect(() => validateAxisRef(axis, "axis", FEATURE_CONTEXT)).toThrow(`Invalid project file at ${refusal}`);
});

// Covers every kind of plane and of axis once.
it("gives every valid reference back as it is", () => {
  // The extra `note` is unknown to the validator and must neither be refused nor lost. The
  // construction plane carries the optional `shown`.
  const planes = [
    { kind: "plane", plane: "YZ", offset: -2 },
    { kind: "face", face: { ...face, note: "kept" } },
    { kind: "construction", featureId: "p", frame, shown: { center: [0, 0, 0], size: 3 } },
  ];
  // `toBe` compares identity, so a validator that returned an equal copy would fail here.
  for (const plane of planes) expect(validatePlaneRef(plane, "plane", FEATURE_CONTEXT)).toBe(plane);
  // The world axis has no `origin`, which shows that it may be left out.
  const axes = [
    { kind: "world", axis: "Z" },
    { kind: "edge", edge },
    { kind: "sketchLine", featureId: "s", entityId: "l1" },
    { kind: "construction", featureId: "a", line },
  ];
  for (const axis of axes) expect(validateAxisRef(axis, "axis", FEATURE_CONTEXT)).toBe(axis);
});
