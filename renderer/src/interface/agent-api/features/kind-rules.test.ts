/*
 * Checks how the references in the params of each kind are completed from an evaluated block, and
 * which options without effect are taken off. Params are written with a few shared selector
 * objects; "stored" swaps these for the references expected in their place, so one table row
 * serves as input and as expected result. The resolver for reference meshes is module state, which
 * is reset after each test.
 */
import { afterEach, expect, it, test } from "vitest";

import { isRecord, isString } from "#foundation/basics/values/value-tests.ts";
import { edgeRefAt, faceRefAt } from "#foundation/model/evaluation/find-topology.ts";
import { principalPlaneFrame } from "#foundation/model/references/plane-frame.ts";
import { openKernelSession } from "#test/support/kernel/kernel-session.ts";
import { extrudeStep, rectangle, sketchStep } from "#test/support/kernel/solid-steps.ts";

import type { FeatureParams } from "./feature-params.ts";
import { setMeshDatumResolver } from "./mesh-datum-resolver.ts";
import { resolveFeatureReferences } from "./resolve-feature-references.ts";

const session = await openKernelSession();
/**
 * A block of 20 mm by 20 mm whose step id, "block", recurs in its body id and in the keys of its
 * faces.
 */
const features = [sketchStep("square", rectangle([0, 0], 20, 20)), extrudeStep("block", "square")];
const frame = principalPlaneFrame("XY", 5);
/**
 * The construction plane is added to the result by hand and has no step in the features, so
 * resolving it must rely on the evaluation.
 */
const evaluation = {
  ...(await session.evaluate(features)),
  datums: [{ featureId: "datum", kind: "plane", frame, center: [0, 0, 5], size: 9 } as const],
};
const bodyId = "body:block";

// What clients write, and what steps store of it.
const face = { bodyId, select: ">Z" };
/**
 * The vertical edge at the corner of greatest X and Y; each of the three conditions is needed to
 * leave a single edge.
 */
const edge = { bodyId, select: "|Z and >X and >Y" };
const storedFace = faceRefAt(evaluation, bodyId, "block:end:0");
/**
 * The key of an edge joins those of the two side faces that meet in it.
 */
const storedEdge = edgeRefAt(evaluation, bodyId, "block:side:0:line1|block:side:0:line2");
const onFace = { kind: "face", face };
const alongEdge = { kind: "edge", edge };
const chain = { kind: "edges", edges: [edge] };
const onDatum = { kind: "construction", featureId: "datum" };
/**
 * A stored construction reference also carries the frame and the shown extent of its plane, copied
 * from the evaluation above.
 */
const storedDatum = { ...onDatum, frame, shown: { center: [0, 0, 5], size: 9 } };
const sketched = { kind: "sketch", featureId: "square" };

/** The same value with the selectors replaced by hand. */
const stored = (value: unknown): unknown => {
  // Compares by identity, so rows must use these very constants; an equal copy would stay
  // unreplaced in the expected value.
  if (value === face) return storedFace;
  if (value === edge) return storedEdge;
  if (value === onDatum) return storedDatum;
  if (Array.isArray(value)) return value.map(stored);
  return isRecord(value)
    ? Object.fromEntries(Object.entries(value).map(([name, member]) => [name, stored(member)]))
    : value;
};
const resolve = (kind: string, params: FeatureParams): FeatureParams =>
  resolveFeatureReferences(kind, params, { evaluation, features });

// The rows place references in the spots where a kind may hold them: directly, in lists, and
// nested in definitions, patterns or rules. Values beside them, such as a twist, a bodyId or a
// list of sketch ids, must come through unchanged.
test.each<[kind: string, params: FeatureParams]>([
  ["extrude", { profile: onFace, extent: { kind: "toObject", target: onFace } }],
  ["constructionPlane", { definition: { kind: "between", a: onFace, b: onDatum } }],
  ["constructionPlane", { definition: { kind: "threePoints", points: [{ kind: "edgeMid", edge }] } }],
  ["constructionAxis", { definition: { kind: "twoPoints", a: { kind: "circleCenter", edge }, b: { kind: "point" } } }],
  ["constructionAxis", { definition: { kind: "normal", base: onFace, axis: alongEdge, face, edge } }],
  ["revolve", { profile: onFace, axis: alongEdge }],
  ["rotateAxis", { axis: alongEdge, faces: [face], edges: [edge], sketchIds: ["square"] }],
  ["sweep", { profile: onFace, path: chain, twist: 5 }],
  ["loft", { profiles: [onFace, sketched], guides: [chain], start: { continuity: "g1", magnitude: 2 } }],
  ["mirror", { plane: onFace, axis: alongEdge, faces: [face] }],
  [
    "split",
    { plane: onFace, profile: onFace, surface: face, elements: [{ kind: "face", face }, chain, { kind: "image" }] },
  ],
  [
    "split",
    {
      elements: [
        { kind: "plane", plane: onDatum },
        { kind: "profile", profile: onFace },
      ],
    },
  ],
  [
    "pattern",
    {
      pattern: {
        kind: "linear",
        direction: alongEdge,
        second: { direction: alongEdge },
        third: { direction: alongEdge },
      },
    },
  ],
  ["pattern", { pattern: { kind: "circular", axis: alongEdge } }],
  ["referenceImage", { plane: onFace }],
  ["align", { bodyId: "body:a", face, target: face, from: { kind: "axis", axis: alongEdge }, to: onFace }],
  ["offsetFace", { faces: [face], opposite: face }],
  ["deleteFace", { faces: [face] }],
  [
    "fillet",
    {
      edges: [edge],
      rules: [
        { kind: "faceEdges", face },
        { kind: "convex", bodyId },
      ],
    },
  ],
  ["chamfer", { edges: [edge], rules: [{ kind: "faceEdges", face }] }],
  ["shell", { faces: [face], faceThickness: [{ face, thickness: 2 }] }],
  ["hole", { face, diameter: 3 }],
  ["emboss", { face, profile: onFace, depth: 1, rotation: 90 }],
  ["decal", { face }],
  ["projectEdges", { faces: [face], source: chain }],
  ["draft", { faces: [face], neutral: onFace }],
  ["primitive", { plane: onDatum }],
  ["moveEdge", { edge }],
  ["moveFace", { face }],
  ["replaceFace", { target: face, faces: [face], flip: true }],
  ["thicken", { source: { kind: "faces", faces: [face] } }],
  ["thicken", { source: { kind: "profile", profile: onFace } }],
])("finds what a %s names in %j", (kind, params) => {
  // The lookup of the edge may give null, and then the rows with edges would expect null instead
  // of a reference.
  expect(storedEdge).not.toBeNull();
  expect(resolve(kind, params)).toEqual(stored(params));
});

it("completes references of other kinds wherever they stand", () => {
  // For this kind the references are found by their shape, a bodyId together with a key. The
  // bodyId next to "spots" has no key and stays a plain string, and the third spot is already
  // complete and must come out equal.
  const named = { bodyId, key: "block:end:0" };
  const params = { spots: [{ at: named }, { at: { bodyId, key: storedEdge?.key } }, { at: storedFace }], bodyId };
  expect(resolve("replaceBody", params)).toEqual({
    spots: [storedFace, storedEdge, storedFace].map((at) => ({ at })),
    bodyId,
  });
});

// Neutral values go one by one: the loft loses a start of "none" and a magnitude of 1, but keeps
// the continuity "g1" of its end. An align step takes its bodyId from the face that it starts
// from, and gets none when an edit gives only "flip".
test.each<[kind: string, params: FeatureParams, kept: FeatureParams]>([
  ["rotateAxis", { sketchIds: [], datumIds: [], faces: [], edges: [], copy: false }, { copy: false }],
  ["sweep", { orientation: "normal", twist: 0, scale: 1, profilePosition: "auto" }, {}],
  [
    "loft",
    { start: { continuity: "none" }, end: { continuity: "g1", magnitude: 1 }, periodic: false },
    { end: { continuity: "g1" } },
  ],
  ["split", { elements: [] }, {}],
  ["align", { from: sketched, sketchIds: [], shift: [0, 0, 0] }, { from: sketched, bodyId: "" }],
  ["align", { from: onFace }, { from: { kind: "face", face: storedFace }, bodyId }],
  ["align", { flip: true }, { flip: true }],
  ["emboss", { rotation: 0, shift: 0 }, {}],
  ["replaceFace", { flip: false, follow: false }, {}],
])("takes what says nothing off a %s of %j", (kind, params, kept) => {
  // toEqual takes an undefined field for a missing one, so a field may be marked for removal by
  // undefined and still pass.
  expect(resolve(kind, params)).toEqual(kept);
});

// Otherwise the resolver of one test would answer in those that follow.
afterEach(() => setMeshDatumResolver(null));

it("asks for the geometry of reference meshes, and tells what is wrong with a reference", () => {
  // The facet holds its meshId one level down, in "mesh", while the vertex has it at the top. The
  // resolver below uses this to fail for the first and answer for the second.
  const facet = { kind: "meshFacet", mesh: { meshId: "m", triangle: 7 } };
  const vertex = { kind: "meshVertex", meshId: "m", vertex: 9 };
  const between = { kind: "twoPoints", a: vertex, b: vertex };
  setMeshDatumResolver((reference) => {
    if (!isString(reference.meshId)) throw new Error('Mesh "m" has no triangle 7');
    return { ...reference, point: [1, 2, 3] };
  });
  // Both ends of the axis are references of their own, so the resolver is asked for the ends and
  // not for the definition as a whole.
  expect(resolve("constructionAxis", { definition: between })).toMatchObject({
    definition: { a: { point: [1, 2, 3] } },
  });
  // The message of the resolver reaches the client behind the path of the param.
  expect(() => resolve("constructionPlane", { definition: facet })).toThrow(
    'params.definition: Mesh "m" has no triangle 7',
  );
  // "square" does exist, but as a sketch; only evaluated datums can be referred to in this way.
  expect(() => resolve("sketch", { plane: { kind: "construction", featureId: "square" } })).toThrow(
    'params.plane: "square" is not an evaluated construction plane or axis',
  );
});
