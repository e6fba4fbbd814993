/*
 * Builds small document states, reads scenes from them and checks which sketches, datums, handles,
 * highlights and opacities come out. The tests share one evaluation; state() lays three extrude
 * steps over the store's initial state and lets a test replace whole fields. read() makes a new
 * reader at each call, so the tests that check sameness between two reads hold on to a reader of
 * their own. Tools and overlays registered inside a test are not taken back, so what they show
 * must not disturb the tests after it.
 */
import { expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { registerFeatureKind } from "#foundation/model/document/feature-kinds.ts";
import type { EvaluatedSketch } from "#foundation/model/evaluation/evaluated-sketch.ts";
import { EMPTY_EVALUATION, type EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { extrudeKind } from "#foundation/model/feature-kinds/document/extrude.ts";
import type { PlaneFrame } from "#foundation/model/references/plane-frame.ts";
import type { DocumentState } from "#store/document/document-state.ts";
import { createDocumentStore } from "#store/document/document-store.ts";
import { registerDraftTool } from "#store/tools/draft-tools.ts";
import { extrudeStep } from "#test/support/kernel/solid-steps.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { registerViewportOverlay, type OverlayBatches } from "#view/extensions/viewport-overlays.ts";
import { registerViewportTool } from "#view/extensions/viewport-tools.ts";
import { EMPTY_HANDLES } from "#view/handles/tool-view.ts";

import { documentSceneReader, type DocumentScene } from "./document-scene.ts";
import type { HandleMarks } from "./handles/scene-handles.ts";

const frame: PlaneFrame = { origin: [0, 0, 0], u: [1, 0, 0], v: [0, 1, 0], normal: [0, 0, 1] };
/**
 * The profiles have no outline and a made-up area, which is enough where only ids and region keys
 * count. The tests about shapes put in profiles of their own.
 */
const sketch = (featureId: string, ...keys: readonly string[]): EvaluatedSketch => ({
  featureId,
  frame,
  curves: [],
  profiles: keys.map((key) => ({ key, outline: [], holes: [], triangles: [], center: [0, 0, 0], area: 1 })),
});
const datum = (featureId: string) => ({ featureId, kind: "plane", frame, center: [0, 0, 0], size: 5 }) as const;

/**
 * The sketches differ in what is left once region r is taken: "used" has nothing more, while
 * "partly" still has s. The id "failed" belongs to no step in the features, because the error refs
 * are looked up by the selected id alone.
 */
const evaluation: EvaluationResult = {
  ...EMPTY_EVALUATION,
  bodies: [cylinderBody("a")],
  sketches: [sketch("used", "r"), sketch("partly", "r", "s"), sketch("free", "r")],
  datums: [datum("hidden"), datum("shown")],
  errorRefs: { failed: { bodyId: "a", edgeKeys: ["top|wall~2"], faceKeys: ["bottom#1"] } },
};
const region = (featureId: string) => ({ kind: "sketch", featureId, regions: ["r"] }) as const;

registerFeatureKind(extrudeKind);
const initial = createDocumentStore().getState();
/**
 * Step e3 is suppressed, so it names region r of "free" without using that sketch up. The
 * visibility entries serve datums as well: this one hides the datum "hidden". A test's fields come
 * last and replace these whole, without merging into them.
 */
const state = (fields: Partial<DocumentState> = {}): DocumentState => ({
  ...initial,
  evaluation,
  features: [
    extrudeStep("e1", "used", { profile: region("used") }),
    extrudeStep("e2", "partly", { profile: region("partly") }),
    extrudeStep("e3", "free", { profile: region("free"), suppressed: true }),
  ],
  sketchVisibility: { hidden: false },
  ...fields,
});

const AT_REST: HandleMarks = { hoveredHandle: null, hidesGizmo: false };
const read = (fields?: Partial<DocumentState>, marks = AT_REST): DocumentScene =>
  documentSceneReader()(state(fields), marks);

// The expected ids stand in the order of the evaluation's sketches. In the second case "partly"
// has no visibility entry and keeps its default, while the entries for "used" and "free" turn
// theirs round.
it.each<[string, Partial<DocumentState>, readonly string[]]>([
  ["that are not used up", {}, ["partly", "free"]],
  ["that the user wants to see", { sketchVisibility: { used: true, free: false } }, ["used", "partly"]],
  ["that are selected", { selection: [{ kind: "sketchProfile", featureId: "used" }] }, ["used", "partly", "free"]],
  [
    "whose row is under the pointer",
    { hover: { kind: "sketchProfile", featureId: "used" } },
    ["used", "partly", "free"],
  ],
  [
    "that are left when the pointer rests where one was used up",
    { hover: { kind: "sketchProfile", featureId: "used", regionKey: "r" } },
    ["partly", "free"],
  ],
])("shows the sketches %s", (_name, fields, shown) => {
  expect(read(fields).sketches.map(({ featureId }) => featureId)).toEqual(shown);
});

const square = (size: number): readonly Vec3[] => [
  [-size, -size, 0],
  [size, -size, 0],
  [size, size, 0],
  [-size, size, 0],
];

// Only the centre of the region that is left moves between the cases. At x = 0 it lies in the
// ring's hole, which reaches to 2; at x = 20 it lies beyond the ring's outline, which reaches to
// 9.
it.each([
  ["hides a sketch of which only a hole is left", 0, []],
  ["shows a sketch of which a solid region is left", 20, ["plate"]],
] as const)("%s", (_name, x, shown) => {
  // The area is that of the outline without the hole: 18 × 18 - 4 × 4 = 308.
  const ring = {
    key: "r",
    outline: square(9),
    holes: [square(2)],
    triangles: [],
    center: [5, 5, 0],
    area: 308,
  } as const;
  const left = { key: "s", outline: square(2), holes: [], triangles: [], center: [x, 0, 0], area: 16 } as const;
  // The one step takes region r, the ring, so s alone decides whether the sketch still shows.
  const { sketches } = read({
    evaluation: { ...evaluation, sketches: [{ ...sketch("plate"), profiles: [ring, left] }] },
    features: [extrudeStep("e1", "plate", { profile: region("plate") })],
  });
  expect(sketches.map(({ featureId }) => featureId)).toEqual(shown);
});

const datums = (fields: Partial<DocumentState>): readonly string[] =>
  read(fields).datums.map(({ featureId, state: look }) => `${featureId} ${look}`);

it("shows hidden datums only while they are selected", () => {
  // Hovering changes the look of a datum that shows anyway. The other one stays away, since its
  // visibility entry is false and nothing selects it.
  expect(datums({ hover: { kind: "datum", featureId: "shown" } })).toEqual(["shown hovered"]);
  expect(datums({ selection: [{ kind: "datum", featureId: "hidden" }] })).toEqual(["hidden selected", "shown normal"]);
});

const face = (key: string) => ({ bodyId: "a", key, signature: { surface: "plane" } });

/**
 * Makes a draft with a reference of each sort that the highlight knows. Two calls share no objects
 * but differ in value only by the angle, which is what a drag does to a draft. The selected face
 * "top" occurs nowhere in the draft, so it would stand out if the selection came through.
 */
const working = (angle: number): DocumentState => {
  const draft = {
    kind: "any",
    angle,
    faces: [face("wall")],
    axis: { kind: "edge", edge: { bodyId: "a", key: "top|wall", signature: { curve: "circle" } } },
    profiles: [region("free")],
    path: { kind: "sketchCurves", featureId: "partly", curves: ["l1"] },
    neutral: { kind: "construction", featureId: "shown" },
    bodyIds: ["b"],
    targetBodyId: "a",
  };
  const preview = { previewEvaluation: null, previewPending: false, previewError: null, previewErrorRefs: null };
  return state({
    selection: [{ kind: "face", bodyId: "a", faceKey: "top" }],
    activeTool: { kind: "feature", phase: "preview", draft, ...preview },
  });
};

it("highlights what a draft holds now, not the selection that it began with", () => {
  // The kind matches the draft's own. The draft is handed over ready-made in the state, so these
  // functions need no real results.
  registerDraftTool({
    module: "test",
    kinds: ["any"],
    createDraft: () => ({ ok: false, reason: "" }),
    acceptPick: (draft) => draft,
    toFeature: () => null,
    meta: () => ({ label: "", shortcut: "", prompt: "" }),
  });
  // Both reads must go through the same reader, as the list to be kept is remembered per reader.
  const readScene = documentSceneReader();
  const { selection } = readScene(working(1), AT_REST);
  // Body "b" is in the list, but the target body "a" is not, and neither is the face that was
  // selected before.
  expect(selection).toEqual([
    { kind: "body", bodyId: "b" },
    { kind: "face", bodyId: "a", faceKey: "wall" },
    { kind: "edge", bodyId: "a", edgeKey: "top|wall" },
    { kind: "sketchProfile", featureId: "free", regionKey: "r" },
    { kind: "sketchCurve", featureId: "partly", entityId: "l1" },
    { kind: "datum", featureId: "shown" },
  ]);
  // The same array is expected, not just an equal one, although the second draft was built anew.
  expect(readScene(working(2), AT_REST).selection).toBe(selection);
});

it("shows the edges that made the selected step fail", () => {
  const highlighted = read({ selection: [{ kind: "feature", featureId: "failed" }] }).errorHighlight;
  // The body lists its bottom edge first. The highlight begins with the top one, which the refs
  // name as an edge, and goes on with the one that belongs to the named face.
  const [bottom, top] = evaluation.bodies[0]?.edges ?? [];
  expect(highlighted?.segments).toEqual([top?.segments, bottom?.segments]);
  // Error refs in the evaluation alone highlight nothing; a step has to be selected.
  expect(read().errorHighlight).toBeNull();
});

/**
 * Gives the handles' names, arrows before angles, with an exclamation mark after a hovered one.
 * Without marks the default of read() applies.
 */
const handles = (view: Partial<DocumentState["viewState"]>, marks?: HandleMarks): readonly string[] => {
  const { axisHandles, angleHandles } = read({ viewState: { ...initial.viewState, ...view } }, marks);
  return [...axisHandles, ...angleHandles].map(({ handle, hovered }) => (hovered ? `${handle}!` : handle));
};

it("offers the handles of the section plane while the bodies show", () => {
  expect(handles({})).toEqual([]);
  // With sectionOnly the section stays enabled and yet offers no handles.
  expect(handles({ sectionEnabled: true, sectionOnly: true })).toEqual([]);
  const marks: HandleMarks = { hoveredHandle: { kind: "toolHandle", handle: "sectionTilt:1" }, hidesGizmo: false };
  expect(handles({ sectionEnabled: true }, marks)).toEqual(["section", "sectionTilt:0", "sectionTilt:1!"]);
});

it("shows what the running tool shows", () => {
  const moved = cylinderBody("moved");
  const [ghost] = evaluation.bodies;
  registerViewportTool({
    kinds: ["test.move"],
    // The view answers with one thing of each sort, so that a single read shows where they all end
    // up in the scene.
    view: () => ({
      handles: { ...EMPTY_HANDLES, pivot: [1, 2, 3] },
      // The replacement keeps the bodies it is given, adds one and also returns the old ones as
      // ghosts, so both lists can be checked against the same cylinder.
      bodies: (bodies) => ({ bodies: [...bodies, moved], newIds: ["moved"], ghosts: bodies }),
      shownSketchIds: ["used"],
      datumIds: ["hidden"],
      gizmo: { origin: [0, 0, 0], delta: { dx: 0, dy: 0, dz: 0 }, hiddenAxes: [], tiles: [] },
    }),
  });
  // The document preview has no bodies. Were it used while a tool runs, only "moved" would be left
  // in the scene below.
  const tool = {
    activeTool: { kind: "test.move", phase: "preview" },
    viewState: { ...initial.viewState, sectionEnabled: true },
    documentPreview: EMPTY_EVALUATION,
  } as const;
  const scene = read(tool, { hoveredHandle: { kind: "moveHandle", axis: 2 }, hidesGizmo: false });
  expect(scene).toMatchObject({
    bodies: [{ id: "a" }, { id: "moved" }],
    previewNewBodyIds: ["moved"],
    ghostBodies: [ghost],
    pivot: { point: [1, 2, 3], hovered: false, pickable: true },
    moveHandle: { hoveredAxis: 2 },
    // A tool has the view's angles for itself.
    angleHandles: [],
    pickSketchCurves: false,
  });
  expect(scene.sketches.map(({ featureId }) => featureId)).toContain("used");
  // A datum that the tool names shows in spite of its visibility entry, and looks selected.
  expect(scene.datums[0]).toMatchObject({ featureId: "hidden", state: "selected" });
  // While the gizmo is hidden the pivot looks hovered without any hovered handle, and it can't be
  // picked.
  const dragged = read(tool, { hoveredHandle: null, hidesGizmo: true });
  expect(dragged).toMatchObject({ moveHandle: null, pivot: { hovered: true, pickable: false } });

  // Without a tool a module's preview of the document counts.
  expect(read({ documentPreview: EMPTY_EVALUATION }).bodies).toEqual([]);
});

it("lets the viewer see through bodies that cover what a module draws, for as long as it does", () => {
  const nothing = { surface: [], last: [] };
  // The overlay returns this variable's value at the time of the call, so setting it anew changes
  // what the next read gets.
  let drawn: OverlayBatches = { ...nothing, seeThroughBodyIds: ["a"] };
  registerViewportOverlay({ id: "test.map", order: 1, batches: () => drawn });
  expect(read().opacities.get("a")).toBeLessThan(0.5);
  // This also leaves the overlay, which stays registered, without effect on the next test. The
  // steps set no opacity of their own, so the map is empty again.
  drawn = nothing;
  expect(read().opacities.size).toBe(0);
});

it("keeps every list that hasn't changed", () => {
  const reader = documentSceneReader();
  const before = reader(state(), AT_REST);
  // Each call of state() makes a new list of features, so the two reads to be compared have to
  // start from this one state.
  const first = state();
  const again = reader({ ...first, features: first.features }, AT_REST);
  // The state object is new and the hover is on a body. Neither may count as a change to lists
  // that don't depend on them.
  const hovered = reader({ ...first, hover: { kind: "body", bodyId: "a" } }, AT_REST);
  const lists = [
    "bodies",
    "sketches",
    "datums",
    "materials",
    "opacities",
    "section",
    "selection",
    "extraOverlays",
  ] as const;
  // Filtering by name makes a failure tell which lists were built anew.
  expect(lists.filter((list) => hovered[list] !== again[list])).toEqual([]);
  // With no imported mesh and no tool, the evaluation's own array passes through all steps without
  // a copy.
  expect(before.bodies).toBe(evaluation.bodies);
});
