/*
 * Builds scenes from plain inputs with a few fields changed, and checks the batches, ids and
 * lighting that come out. `scene` makes each picture with a composer of its own, so nothing is
 * carried over between calls. Two tests keep one `sceneComposer` instead, as they compare pictures
 * that follow one another. Bodies come from `cylinderBody`; the numbers expected below, such as
 * five pickable parts per body, rest on its shape.
 */
import { expect, it } from "vitest";

import { transformPoint4 } from "#foundation/basics/math/matrix4.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import type { SelectionItem } from "#foundation/model/selection/selection-item.ts";
import { DEFAULT_CAMERA } from "#foundation/viewing/camera/camera-pose.ts";
import type { RenderMode } from "#store/document/display-modes.ts";
import { near } from "#test/support/values/near.ts";
import { cylinderBody } from "#test/support/view/cylinder-body.ts";
import { testColours as colors } from "#test/support/view/scene-colours.ts";
import { meshSilhouettes, prepareMeshHere } from "#view/mesh/mesh-prep.ts";
import type { DrawBatch, LineBatch } from "#view/render/frame.ts";

import { buildScene, sceneComposer, type ComposedScene } from "./build-scene.ts";
import { PLAIN_SCENE, type SceneInputs, type SceneSection } from "./scene-inputs.ts";
import { DEFAULT_ENVIRONMENT } from "./surroundings/environment.ts";

/**
 * The given fields are spread last, so that they win over the plain scene as well as over the
 * camera, size and colours set here.
 */
const inputs = (fields: Partial<SceneInputs>): SceneInputs => ({
  ...PLAIN_SCENE,
  pose: DEFAULT_CAMERA,
  aspect: 1.5,
  viewportHeightPx: 600,
  colors,
  ...fields,
});
const scene = (fields: Partial<SceneInputs>): ComposedScene => buildScene(inputs(fields));

/**
 * Shared by the tests, which compare its `mesh.positions` by identity: a body made anew would have
 * equal numbers and still fail `toBe`.
 */
const body = cylinderBody("a");
/**
 * An enabled section at offset 4, which cuts through the cylinder; a test changes only the fields
 * it is about.
 */
const section = (fields: Partial<SceneSection> = {}): SceneSection => ({
  ...PLAIN_SCENE.section,
  enabled: true,
  offset: 4,
  ...fields,
});

const linesOf = (batches: readonly DrawBatch[]): readonly LineBatch[] =>
  batches.filter((batch) => batch.kind === "lines");

/** What a picture shows of the one body: what kinds of lines, and in what colour and strength. */
function linesOfBody({ frame }: ComposedScene): readonly string[] {
  // Colours are told apart by their first component alone, so this works only while `bodyEdge` and
  // `wire` differ in it. Any other colour would read "undefined" in the result.
  const name = new Map<unknown, string>([
    [colors.bodyEdge[0], "ink"],
    [colors.wire[0], "wire"],
  ]);
  // The order of the questions matters, since a line has one name: a silhouette is named first,
  // then a line drawn only where hidden, and `noClip` marks a cut only among the rest. The fourth
  // component of the colour is the strength, so a line may read "edge ink 0.9".
  return linesOf(frame.flat).map(({ silhouette, hiddenOnly, noClip, color }) => {
    const kind = silhouette ? "silhouette" : hiddenOnly ? "hidden" : noClip ? "cut" : "edge";
    return `${kind} ${name.get(color[0])} ${color[3]}`;
  });
}

/**
 * Edges come before silhouettes because the result keeps the drawing order of `frame.flat`.
 */
const inked = ["edge ink 0.9", "silhouette ink 0.9"];
const wired = ["edge wire 0.9", "silhouette wire 0.9"];

// Each row holds a mode, the inputs changed, and what must be seen. `faces` is the alpha of the
// first lit surface: null means that there is no surface at all, while 0 means one that is present
// but invisible, as with the background of a bare cut.
it.each<[RenderMode, Partial<SceneInputs>, { faces: number | null; lines: readonly string[]; shadow: boolean }]>([
  ["shaded", {}, { faces: 1, lines: inked, shadow: true }],
  ["shaded", { edgesVisible: false }, { faces: 1, lines: [], shadow: true }],
  ["shaded", { hiddenEdgesVisible: true }, { faces: 1, lines: [...inked, "hidden ink 0.5"], shadow: true }],
  ["shaded", { opacities: new Map([["a", 0.5]]) }, { faces: 0.5, lines: inked, shadow: false }],
  ["shaded", { highQuality: false }, { faces: 1, lines: inked, shadow: false }],
  ["wireframe", { edgesVisible: false, hiddenEdgesVisible: true }, { faces: null, lines: wired, shadow: false }],
  ["xray", { edgesVisible: false }, { faces: 0.32, lines: ["silhouette wire 0.6"], shadow: false }],
  ["zebra", {}, { faces: 1, lines: inked, shadow: true }],
  ["shaded", { section: section() }, { faces: 1, lines: [...inked, "cut ink 1"], shadow: false }],
  ["shaded", { section: section({ sectionOnly: true }) }, { faces: null, lines: ["cut wire 1"], shadow: false }],
  [
    "shaded",
    { section: section({ sectionOnly: true, background: true }) },
    { faces: 0, lines: ["edge wire 0.45", "silhouette wire 0.45", "cut wire 1"], shadow: false },
  ],
])("draws a body in the mode %s with %j", (displayMode, fields, shown) => {
  // `fields` comes after the mode, so a row could override it; none does.
  const composed = scene({ bodies: [body], displayMode, ...fields });
  const { lit, shadow, caps } = composed.frame;
  // With a single body the first surface speaks for all. Where there is none, the fallbacks below
  // read it as null faces and as writing depth. The remainder by 1 picks out the half transparent:
  // 0 and 1 leave 0, but 0.32 and 0.5 don't.
  const [surface] = lit;
  expect({ faces: surface?.alpha ?? null, lines: linesOfBody(composed), shadow: Boolean(shadow) }).toEqual(shown);
  // What shows fully hides what lies behind it, and so does the invisible body behind a cut.
  expect(surface?.depthWrite ?? true).toBe(shown.faces === null || shown.faces % 1 === 0);
  // Caps follow the section in these rows because its modes are all "shaded"; "wireframe" and
  // "xray" would have none even with a section.
  expect(Boolean(caps)).toBe(fields.section !== undefined);
});

/**
 * The first and last face and the first and last edge of a cylinder, in the order of their ids.
 * The test below looks only at the ends of each range.
 */
const partsOf = (bodyId: string): readonly SelectionItem[] => [
  { kind: "face", bodyId, faceKey: "bottom" },
  { kind: "face", bodyId, faceKey: "wall" },
  { kind: "edge", bodyId, edgeKey: "bottom|wall" },
  { kind: "edge", bodyId, edgeKey: "top|wall" },
];

it("names what can be hit, also where nothing is drawn", () => {
  const bodies = [body, cylinderBody("b", [30, 0, 0])];
  const { pickBatches, pickTable } = scene({ bodies, displayMode: "wireframe" });
  // A batch without a kind, or a cut, stands for one thing and has one `id`. Others cover a range:
  // `baseId` plus the `localIndex` of each element.
  const hit = pickBatches.flatMap((batch) => {
    if (batch.kind === undefined || batch.kind === "cut") return [pickTable.resolve(batch.id)];
    // The last local index is the end of the range. With three faces it is 2, so `baseId` and
    // `baseId + 2` resolve to "bottom" and "wall".
    const last = batch.localIndex.at(-1) ?? 0;
    return [pickTable.resolve(batch.baseId), pickTable.resolve(batch.baseId + last)];
  });
  // Axes are expected first since the composer adds them to the pick table before the bodies.
  const axes = (["X", "Y", "Z"] as const).map((axis) => ({ kind: "worldAxis", axis }));
  expect(hit).toEqual([...axes, ...partsOf("a"), ...partsOf("b")]);
  expect(scene({ bodies, forExport: true }).pickBatches).toEqual([]);
});

it("lets a body be hit where the section fills it", () => {
  // Resolves only the batches of kind "cut", and leaves out the axes, faces and edges that can be
  // hit in the same scene.
  const cutBodies = (fields: Partial<SceneInputs>): readonly unknown[] => {
    const { pickBatches, pickTable } = scene({ bodies: [body], section: section(), ...fields });
    return pickBatches.flatMap((batch) => (batch.kind === "cut" ? [pickTable.resolve(batch.id)] : []));
  };
  expect(cutBodies({})).toEqual([{ kind: "body", bodyId: "a" }]);
  // No caps are drawn in this mode, so there is no filled area to hit.
  expect(cutBodies({ displayMode: "xray" })).toEqual([]);
  // A mere cut offers neither axes nor faces nor edges, which leaves the one batch of the filled
  // area.
  expect(scene({ bodies: [body], section: section({ sectionOnly: true }) }).pickBatches).toHaveLength(1);
});

it("shows what is selected of a mere cut by its outline", () => {
  const selected: readonly SelectionItem[] = [
    { kind: "face", bodyId: "a", faceKey: "top" },
    { kind: "body", bodyId: "a" },
  ];
  // Batches of flat colour carry no `kind`; the default gives them a name, so that a tinted face
  // would show up in the list.
  const drawn = selected.map((item) => {
    const { flat } = scene({ bodies: [body], section: section({ sectionOnly: true }), selection: [item] }).frame;
    return flat.map(({ kind = "flat" }) => kind);
  });
  // The first "lines" is the outline of the cut, which is there in any case. Selecting a face adds
  // nothing to it, selecting the body adds a second one.
  expect(drawn).toEqual([["lines"], ["lines", "lines"]]);
});

it("leaves the pane of the section out of pictures", () => {
  // No body is given, so the unclipped batches without a kind are those of the pane.
  const panes = [false, true].map((forExport) => {
    const { flat } = scene({ section: section(), forExport }).frame;
    return flat.filter((batch) => batch.kind === undefined && batch.noClip).length;
  });
  expect(panes).toEqual([2, 0]);
});

it("leaves what lies on faces away with them", () => {
  // One triangle: three points of three coordinates, and three colours of four components.
  const tint = {
    positions: new Float32Array(9),
    colors: new Float32Array(12),
    mode: "triangles",
    depthTest: true,
  } as const;
  const lines = { ...tint, mode: "lines" } as const;
  // Extra overlays open the flat list, so the first two entries are enough to see which of them
  // were kept.
  const drawn = (sectionOnly: boolean): readonly unknown[] =>
    scene({ bodies: [body], section: section({ sectionOnly }), extraOverlays: [tint, lines] }).frame.flat.slice(0, 2);
  // With the mere cut, only the first entry is compared: the triangles are gone, the lines have
  // moved up, and what follows belongs to the cut.
  expect([drawn(false), drawn(true)[0]]).toEqual([[tint, lines], lines]);
});

it("makes only what has changed since the last picture", () => {
  // Far enough along X to lie outside the default view, yet still part of the model.
  const far = cylinderBody("far", [5000, 0, 0]);
  const bodies = [body, far];
  const compose = sceneComposer();
  const before = compose(inputs({ bodies }));
  // Only the camera differs, and `bodies` is the same array. The checks with `toBe` below
  // therefore ask for the very same batches and shadow, not for equal ones made again.
  const turned = compose(inputs({ bodies, pose: { ...DEFAULT_CAMERA, yaw: 1 } }));
  const hovered = compose(inputs({ bodies, hover: { kind: "face", bodyId: "a", faceKey: "top" } }));
  expect(turned.frame.lit[0]).toBe(before.frame.lit[0]);
  expect(turned.frame.flat[0]).toBe(before.frame.flat[0]);
  expect(turned.frame.shadow).toBe(before.frame.shadow);
  // Hovering must not shift any ids, or a hit found in one picture would name something else in
  // the next.
  expect(hovered.pickBatches).toEqual(before.pickBatches);
  expect(hovered.frame.flat.length).toBeGreaterThan(before.frame.flat.length);

  // What lies outside the view isn't drawn; its pick ids and its shadow stay.
  expect(before.frame.lit.map(({ positions }) => positions)).toEqual([body.mesh.positions]);
  expect(before.frame.shadow?.casters).toHaveLength(2);
  // Ids start at 1. Three axes and two bodies with three faces and two edges each take 3 + 10 ids,
  // so the next free one is 14, although one body is out of view.
  expect(before.pickTable.nextId).toBe(1 + 3 + 2 * 5);
  const zoomedOut = { ...DEFAULT_CAMERA, distance: 20_000 };
  expect(compose(inputs({ bodies, pose: zoomedOut })).frame.lit).toHaveLength(2);
});

it("shows the silhouettes of a large mesh as soon as they are known", () => {
  // A mesh of so many triangles that its silhouettes aren't worked out while composing an ordinary
  // picture.
  const large = cylinderBody("a", [0, 0, 0], { radius: 5, height: 10, sides: 100, rows: 101 });
  const compose = sceneComposer();
  // Reads `bodies` only when called, which is why it may stand above its declaration. All calls
  // share one composer and, without fields, the same array.
  const silhouettes = (fields: Partial<SceneInputs> = {}): number =>
    linesOf(compose(inputs({ bodies, ...fields })).frame.flat).filter(({ silhouette }) => silhouette).length;
  const bodies = [large];
  expect(silhouettes()).toBe(0);
  // Changes neither the inputs nor the array. The composer notices only because the revision of
  // the prepared meshes is one of the things it remembers its bodies by.
  prepareMeshHere(large);
  expect(silhouettes()).toBe(1);
  // A picture to keep waits for them.
  const other = cylinderBody("b", [0, 0, 0], { radius: 5, height: 10, sides: 100, rows: 101 });
  expect(silhouettes({ bodies: [other], forExport: true })).toBe(1);
  expect(meshSilhouettes(other).length).toBeGreaterThan(0);
});

/**
 * A shift along X as a 4 × 4 matrix stored column by column: the shift sits at index 12.
 */
const placement = (x: number): readonly number[] => [1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, x, 0, 0, 1];

/**
 * The mesh is built at the place that `placement` names, 20 further along X for each index, so
 * that the copy fits its source moved by that matrix.
 */
const copy = (index: number, fields: Partial<ResultBody> = {}): ResultBody =>
  cylinderBody(`copy ${index}`, [20 * index, 0, 0], undefined, {
    instance: { featureId: "pattern", index, sourceBodyId: "a", placement: placement(20 * index) },
    ...fields,
  });

it("draws copies of a body together", () => {
  // A face with a colour of its own keeps this copy from being drawn with the others: it gets two
  // surfaces, one plain and one red.
  const painted = copy(3, { faceStyles: { top: { color: "#ff0000" } } });
  const { lit } = scene({ bodies: [body, copy(1), copy(2), painted] }).frame;
  // The source comes first, then the two surfaces of the painted copy, and last the mesh of the
  // source drawn for copies 1 and 2. Their two matrices of 16 numbers make 32.
  expect(lit.map(({ positions, instances }) => [positions === body.mesh.positions, instances?.length])).toEqual([
    [true, undefined],
    [false, undefined],
    [false, undefined],
    [true, 32],
  ]);
  // Index 28 is 16 + 12, the shift along X in the second matrix. Copy 2 stands at 20 × 2 = 40.
  expect(lit.at(-1)?.instances?.[28]).toBe(40);
  expect(lit[2]?.color).toEqual([1, 0, 0]);

  // Once a later step has changed a copy, it has a mesh of its own.
  const cut = { ...copy(1), edges: body.edges.slice(1) };
  expect(scene({ bodies: [body, cut] }).frame.lit[1]?.positions).toBe(cut.mesh.positions);
});

it("moves bodies without touching their meshes", () => {
  // A shift by 50 along Z, at index 14 of the matrix.
  const matrix = Float32Array.of(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, 50, 1);
  const { frame } = scene({
    bodies: [body],
    bodyTransforms: new Map([["a", matrix]]),
    section: section({ offset: 54 }),
  });
  expect(frame.lit[0]).toMatchObject({ positions: body.mesh.positions, model: matrix });
  // Lines that aren't clipped are those of the cut itself.
  const cut = linesOf(frame.flat).find(({ noClip }) => noClip);
  // Every third number is a Z. The section stands at 54 in the world and the body is raised by 50,
  // so in the body's own coordinates the cut lies at 54 − 50 = 4.
  expect(cut?.segments.filter((_, at) => at % 3 === 2).every((z) => Math.abs(z - 4) < 1e-5)).toBe(true);
  // Each segment has two points of three coordinates, so these are 24 segments.
  expect(cut?.segments).toHaveLength(6 * 24);
});

it("draws what shines through after everything else", () => {
  const bodies = [cylinderBody("glass"), body];
  // The glass body is given first and must still come last: drawn earlier, it couldn't blend with
  // the body behind it.
  const { lit } = scene({ bodies, opacities: new Map([["glass", 0.4]]) }).frame;
  expect(lit.map(({ alpha }) => alpha)).toEqual([1, 0.4]);
});

// The last column names the highlights expected. "edge 12" is a line batch that starts at `first`
// 12 and covers one edge of the body, "edge all" one without `first`. A face brings its bounding
// edges along: the wall has two, the top one.
it.each<[string, readonly SelectionItem[], SelectionItem | null, readonly string[]]>([
  ["a face", [{ kind: "face", bodyId: "a", faceKey: "top" }], null, ["meshRange", "edge 12"]],
  ["a face under the pointer", [], { kind: "face", bodyId: "a", faceKey: "wall" }, ["meshRange", "edge 0", "edge 12"]],
  ["an edge", [{ kind: "edge", bodyId: "a", edgeKey: "top|wall" }], null, ["edge 12"]],
  ["a body", [{ kind: "body", bodyId: "a" }], null, ["edge all"]],
  ["an axis", [{ kind: "worldAxis", axis: "Z" }], null, ["edge all"]],
  ["nothing that is gone", [{ kind: "face", bodyId: "a", faceKey: "gone" }], null, []],
])("highlights %s", (_name, selection, hover, shown) => {
  // Scenes are built anew for each call, so batches can't be compared by identity. Their JSON
  // tells which ones a scene without a highlight has too; what remains is the highlight.
  const plain = new Set(scene({ bodies: [body] }).frame.flat.map((batch) => JSON.stringify(batch)));
  const highlights = (fields: Partial<SceneInputs>): readonly DrawBatch[] =>
    scene({ bodies: [body], ...fields }).frame.flat.filter((batch) => !plain.has(JSON.stringify(batch)));
  const found = highlights({ selection, hover });
  const names = found.map((batch) => (batch.kind === "lines" ? `edge ${batch.first ?? "all"}` : `${batch.kind}`));
  // Each of them twice: in front, and faintly through what hides it.
  expect(names).toEqual(shown.flatMap((name) => [name, name]));
  // No row has both a selection and something under the pointer, so one colour is right for all
  // batches found.
  const color = hover ? colors.hover : colors.selection;
  expect(found.every((batch) => "color" in batch && batch.color.slice(0, 3).join() === color.join())).toBe(true);
  expect(found.filter((batch) => !batch.depthTest)).toHaveLength(shown.length);
  // What is selected stays so under the pointer.
  expect(highlights({ selection, hover: selection[0] ?? hover })).toEqual(found);
});

it("draws the grid no finer than it can be, and leaves out the axis one looks along", () => {
  // Counts coordinates in batches without a kind, which leaves out the axes, as they are line
  // batches.
  const pieces = (gridStep: number): number =>
    scene({ gridStep }).frame.underlay?.reduce((sum, batch) => sum + (batch.kind ? 0 : batch.positions.length), 0) ?? 0;
  // A step this large leaves only the lines through the middle, which serve as the unit for the
  // other counts.
  const onlyTheMiddle = pieces(1e9);
  // A step of 0 gives 801 times the unit instead of endless lines.
  expect([pieces(0) / onlyTheMiddle, pieces(1000) / onlyTheMiddle]).toEqual([801, 5]);
  const axes = (fields: Partial<SceneInputs>): number => linesOf(scene(fields).frame.underlay ?? []).length;
  // The axis along the normal of the sketch is dropped, whichever way the normal points.
  expect([axes({}), axes({ sketchNormal: [0, 0, -1] }), axes({ axesVisible: false })]).toEqual([3, 2, 0]);
  // Only two axes take an id, so the next one is 1 + 2.
  expect(scene({ sketchNormal: [0, 0, 1] }).pickTable.nextId).toBe(3);
});

it("cuts nothing off the ground of a picture without a grid", () => {
  // Without grid and axes nothing but the model and its ground can widen the depth range of the
  // view.
  const hidden = { gridVisible: false, axesVisible: false, displayMode: "visualized" } as const;
  const { underlay, viewProj } = scene({ bodies: [body], visualization: DEFAULT_ENVIRONMENT, ...hidden }).frame;
  const [disc] = underlay ?? [];
  const points = disc && !disc.kind ? [...disc.positions] : [];
  // Takes one point at each third index and yields its depth after division by `w`. Anything
  // beyond −1 to 1 would be cut off.
  const depths = points.flatMap((x, at) => {
    if (at % 3 > 0) return [];
    const { z, w } = transformPoint4(viewProj, [x, points[at + 1] ?? 0, points[at + 2] ?? 0]);
    return z / w;
  });
  // Guards the next check: the maximum of an empty list is −Infinity, which would pass as less
  // than 1.
  expect(depths.length).toBeGreaterThan(100);
  expect(Math.max(...depths.map(Math.abs))).toBeLessThan(1);
});

it("lights the model as its environment says", () => {
  const sunset = { ...DEFAULT_ENVIRONMENT, preset: "sunset", sunHeight: 12, background: true, intensity: 2 };
  // Leaves the mode as in the plain scene unless a call sets it, so the same environment can be
  // tried with and without effect.
  const shown = (fields: Partial<SceneInputs>) => scene({ bodies: [body], visualization: sunset, ...fields }).frame;
  const { background, lighting, shadow, underlay, lit } = shown({
    displayMode: "visualized",
    materials: new Map([["a", "glass-clear"]]),
    gridVisible: false,
  });
  expect(background).toEqual([0.93, 0.62, 0.45]);
  expect(lighting?.keyStrength).toBe(2.2);
  expect(lighting?.sky).toEqual(near([1, 0.98, 0.7], 9));
  // π / 18 is 10°, the height of the fill light above the horizon.
  expect(lighting?.fillDir[2]).toBeCloseTo(Math.sin(Math.PI / 18), 9);
  expect(lit[0]?.alpha).toBeLessThan(0.5);
  // The disc of the ground comes first in the underlay, before the grid and the axes.
  expect(underlay?.[0]).toMatchObject({ mode: "triangles" });
  expect(shadow?.z).toBe(0);
  // The other modes know nothing of it.
  expect(shown({}).background).toBe(colors.background);
  expect(shown({}).lit[0]?.alpha).toBe(1);
});
