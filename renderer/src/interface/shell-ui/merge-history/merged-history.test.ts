/*
 * Tests two parts of the merge without a store or a kernel. buildMergedHistory turns features, an
 * evaluation and matched bodies into the new steps and variables; matchMergedBodies pairs old
 * bodies with those read from a file. Inputs are small hand-made records, and the expected values
 * show which parts are passed on untouched, which are replaced by evaluated values and which are
 * left out.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { EMPTY_EVALUATION, type EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody, ResultFace } from "#foundation/model/evaluation/result-body.ts";
import type { Parameter } from "#foundation/model/parameters/parameter.ts";
import { frameFromNormal, principalPlaneFrame, type PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { PlaneRef } from "#foundation/model/references/plane-refs.ts";
import {
  EMPTY_SKETCH,
  type Sketch,
  type SketchDimension,
  type SketchFeature,
} from "#foundation/model/sketch/sketch.ts";
import { scriptedResult } from "#test/support/kernel/scripted-kernel.ts";

import { matchMergedBodies } from "./match-bodies.ts";
import { buildMergedHistory, type MergeInput } from "./merged-history.ts";

const XY: PlaneRef = { kind: "plane", plane: "XY", offset: 0 };
const signature = { surface: "plane", normal: [0, 0, 1], centroid: [0, 0, 7], area: 1, adjacentFaces: 4 } as const;
const top = { bodyId: "body:a", key: "top", signature };
const FACE: PlaneRef = { kind: "face", face: top };

const sketch = (id: string, plane: PlaneRef, fields: Partial<Sketch> = {}, suppressed = false): SketchFeature => ({
  id,
  name: `Sketch ${id}`,
  kind: "sketch",
  suppressed,
  plane,
  ...EMPTY_SKETCH,
  ...fields,
});
const evaluated = (featureId: string, frame: PlaneFrame) => ({ featureId, frame, profiles: [], curves: [] });

/**
 * Keeps everything and has no bodies unless a test says otherwise.
 */
function build(features: readonly FeatureRecord[], evaluation: EvaluationResult, more: Partial<MergeInput> = {}) {
  let count = 0;
  return buildMergedHistory({
    features,
    evaluation,
    parameters: [],
    options: { keepSketches: true, keepVariables: true },
    importStep: null,
    bodies: [],
    // One counter serves all kinds, so the number in an id tells the order of allocation.
    allocateId: (kind) => `${kind}-${(count += 1)}`,
    ...more,
  });
}

it("keeps the sketches that take effect, as they were evaluated and tied to nothing", () => {
  const projections = [{ id: "j", source: { kind: "face", ref: top }, entities: ["p"] }] as const;
  const stored = { id: "p", kind: "point", x: 1, y: 1 } as const;
  // The same point as evaluated: x is 2 where the stored sketch says 1.
  const found = { ...stored, x: 2 };
  const onFace = sketch("2", FACE, { entities: [stored], projections });
  const turned = sketch("3", FACE, { entities: [found] });
  // Sketch 4 is suppressed; 2, 3 and 5 lie on the same face.
  const features = [sketch("1", XY), onFace, sketch("3", FACE), sketch("4", XY, {}, true), sketch("5", FACE)];
  const frame = frameFromNormal([0, 0, 1], [4, 4, 7]);
  const { features: steps, keptSketchIds } = build(features, {
    ...EMPTY_EVALUATION,
    sketches: [
      evaluated("1", principalPlaneFrame("XY", 0)),
      { ...evaluated("2", frame), projectedEntities: [found] },
      evaluated("3", frame),
      evaluated("5", frame),
    ],
    editedSketches: { 3: turned },
  });
  // Equal frames share one construction plane, which must come before the first sketch that uses
  // it: one new step serves 2, 3 and 5.
  const plane = { kind: "construction", featureId: "constructionPlane-1", frame };
  expect(steps.map(({ id }) => id)).toEqual(["1", "constructionPlane-1", "2", "3", "5"]);
  // A sketch on a principal plane with nothing to unlink is passed on as the same object.
  expect(steps[0]).toBe(features[0]);
  // With its projections gone the sketch can't follow the face any more, so the point stays where
  // the evaluation found it, at x = 2.
  expect(steps[2]).toEqual({ ...onFace, plane, entities: [found], projections: [] });
  // Where the evaluation holds an edited sketch, that one is kept and not the stored one.
  expect(steps[3]).toEqual({ ...turned, plane });
  expect(keptSketchIds).toEqual(["1", "2", "3", "5"]);
});

const dimension = (name: string, expression?: string): SketchDimension => ({
  id: name,
  name,
  kind: "distance",
  refs: [],
  value: 4,
  ...(expression !== undefined && { expression }),
});

it("keeps the values of what can no longer be read", () => {
  // Only d1 reads a variable; 2 + 2 needs nothing from outside.
  const dimensions = [dimension("d1", "wall * 2"), dimension("d2", "2 + 2"), dimension("d3")];
  const features = [sketch("1", XY, { dimensions }), sketch("2", XY, {}, true)];
  const wall: Parameter = { id: "w", name: "wall", unit: "mm", value: 2, expression: "8 / 4", max: 8 };
  // The first limit reads a dimension of Sketch 1, which stays; the second value reads Sketch 2,
  // which is suppressed and goes.
  const parameters = [
    { ...wall, maxExpression: "2 * Sketch1.d1" },
    { ...wall, expression: "Sketch2.d1", maxExpression: "wall + 1.5" },
  ];
  const evaluation = { ...EMPTY_EVALUATION, sketches: [evaluated("1", principalPlaneFrame("XY", 0))] };

  const both = build(features, evaluation, { parameters });
  // What is left of a variable whose formula can't be read any more: the value 2 without its
  // expression.
  const { expression: _, ...constant } = wall;
  expect(both.features).toEqual([features[0]]);
  // Each formula is judged by itself: the second variable loses its expression but keeps the limit
  // of wall + 1.5, as wall is still there.
  expect(both.parameters).toEqual([parameters[0], { ...constant, maxExpression: "wall + 1.5" }]);

  const variables = build(features, evaluation, { parameters, options: { keepSketches: false, keepVariables: true } });
  // Without Sketch 1 the formula of the first limit goes too, and the limit stays at the number 8.
  expect(variables).toEqual({
    features: [],
    parameters: [wall, { ...constant, maxExpression: "wall + 1.5" }],
    keptSketchIds: [],
  });

  const sketches = build(features, evaluation, { parameters, options: { keepSketches: true, keepVariables: false } });
  expect(sketches.parameters).toEqual([]);
  // Without variables d1 keeps its value 4 and loses wall * 2, while d2 keeps its formula.
  expect(sketches.features).toEqual([
    { ...features[0], dimensions: [dimension("d1"), dimension("d2", "2 + 2"), dimension("d3")] },
  ]);
});

const body = (id: string, min: Vec3, max: Vec3, fields: Partial<ResultBody> = {}): ResultBody[] =>
  scriptedResult([{ id, name: id, kind: "extrude", suppressed: false }]).bodies.map((each) =>
    Object.assign({}, each, { min, max }, fields),
  );

it("finds the bodies again by their place, size and volume", () => {
  const plate = body("plate", [0, 0, 0], [9, 9, 1]);
  // Fills the same box as the plate, so only the volume can tell the two apart.
  const frame = body("frame", [0, 0, 0], [9, 9, 1], { volume: 30 });
  const pin = body("pin", [50, 0, 0], [51, 1, 9]);
  // As files give them back: in another order, and not exact to the last digit.
  const fromFile = [
    ...body("1", [50, 0, 0], [51, 1, 9]),
    ...body("2", [0, 0, 0], [9, 9, 1], { volume: 30 }),
    ...body("3", [1e-7, 0, 0], [9, 9, 1]),
  ];
  // The pairs come in the order of the old bodies, whatever the order in the file, and a shift of
  // 1e-7 does not matter.
  const pairs = matchMergedBodies([...plate, ...frame, ...pin], fromFile);
  expect(pairs.map(({ old, merged }) => `${old.id} ${merged.id}`)).toEqual([
    "body:plate body:3",
    "body:frame body:2",
    "body:pin body:1",
  ]);
  // Two old bodies and one from the file give a single pair, so the number of pairs tells whether
  // bodies are missing.
  expect(matchMergedBodies([...plate, ...pin], fromFile.slice(0, 1)).map(({ old }) => old.id)).toEqual(["body:plate"]);
});

const planarFace = (key: string, centroid: Vec3, area = 81): ResultFace => ({
  key,
  aliases: [],
  surface: "plane",
  normal: [0, 0, 1],
  centroid,
  area,
  triangleStart: 0,
  triangleCount: 1,
  edgeIndices: [],
  adjacentFaces: 4,
});

/** What stands at x on a plate. */
const letters = (id: string, x: number, volume = 8) =>
  body(id, [0, 0, 0], [9, 9, 1], { volume, faces: [planarFace("top", [x, 4, 1])] });

it("tells mirror images apart that fill the same box, and keeps equal bodies in their order", () => {
  // Box and volume are equal for all three; only the centre of the top face differs, 5 for the
  // image and 4 for the others.
  const old = [...letters("image", 5), ...letters("label", 4), ...letters("copy", 4)];
  // The last digits of their volumes say nothing.
  const fromFile = [...letters("1", 4, 8 + 1e-9), ...letters("2", 4), ...letters("3", 5, 8 + 1e-9)];
  // The image finds body 3 by its face. Label takes body 1 although the volume of body 2 is equal
  // to the last digit: a difference of 1e-9 must not upset the order.
  expect(matchMergedBodies(old, fromFile).map(({ merged }) => merged.id)).toEqual(["body:3", "body:1", "body:2"]);
});

it("gives bodies anew the looks that a file does not keep", () => {
  // Only the style of top can be carried over: side finds no like face in the merged body, and
  // gone names no face of the lid.
  const faceStyles = { top: { color: "#FF0000" }, side: { material: "petg" }, gone: { color: "#00FF00" } };
  const faces = [planarFace("top", [4, 4, 1]), planarFace("side", [0, 4, 1], 9)];
  const [lid, box, plain] = ["lid", "box", "plain"].flatMap((id) =>
    body(id, [0, 0, 0], [9, 9, 1], { color: "#12345A" }),
  );
  // The same colour in small letters, so it must not count as a change. The two faces differ in
  // height only, and f2 at z = 1 is the one that matches top.
  const [merged] = body("import", [0, 0, 0], [9, 9, 1], {
    color: "#12345a",
    faces: [planarFace("f1", [4, 4, 0]), planarFace("f2", [4, 4, 1])],
  });
  // Tells the type checker that the destructured bodies exist.
  if (!lid || !box || !plain || !merged) throw new Error("No bodies");
  const paint = { id: "", name: "", kind: "setAppearance", suppressed: false, color: "" };
  const { features } = build(
    [
      { ...paint, bodyId: box.id, material: "pla", opacity: 0.5 },
      { ...paint, bodyId: plain.id },
    ],
    EMPTY_EVALUATION,
    {
      bodies: [
        { old: { ...lid, faces, faceStyles }, merged },
        { old: box, merged },
        { old: plain, merged },
      ],
    },
  );
  // The new reference describes the face by its evaluated shape, under the merged body's id.
  const { surface, normal, centroid, area, adjacentFaces } = planarFace("", [4, 4, 1]);
  const found = { bodyId: "body:import", key: "f2", signature: { surface, normal, centroid, area, adjacentFaces } };
  const step = { suppressed: false, kind: "setAppearance", bodyId: "body:import", color: "#12345A" };
  // The plain body gets no step, as the file has kept its colour and it has no material, opacity
  // or face styles.
  expect(features).toEqual([
    { ...step, id: "setAppearance-1", name: "Appearance of lid", faces: [{ face: found, color: "#FF0000" }] },
    { ...step, id: "setAppearance-2", name: "Appearance of box", material: "pla", opacity: 0.5 },
  ]);
});
