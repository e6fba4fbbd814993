/*
 * Checks what a viewer gets from `viewerScene`: the byte layout of a mesh, how meshes are shared
 * out over replies, when they are encoded, and when the scene key changes. `documentOf` builds a
 * small document around box bodies, and `ask` sends the scene through JSON, which drops undefined
 * fields as a real reply would. The mesh texts are cached for the whole module, so a test that
 * counts encodings needs body ids that no earlier test has used.
 */
import { expect, it, vi } from "vitest";

import { bytesToBase64 } from "#foundation/basics/bytes/base64.ts";
import { EMPTY_ASSEMBLY_DOCUMENT } from "#foundation/model/assembly/assembly-document.ts";
import { EMPTY_EVALUATION } from "#foundation/model/evaluation/evaluation-result.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { bodyItemKey } from "#foundation/model/items/item-keys.ts";
import { EMPTY_ITEMS_META } from "#foundation/model/items/items-meta.ts";
import { stepOf } from "#test/support/kernel/growing-model.ts";
import { assemblyOf } from "#test/support/values/assemblies.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { viewerScene, type ViewedDocument } from "./viewer-scene.ts";

// Spying keeps the real encoder at work and just records its calls, so the other tests still get
// true Base64.
vi.mock("#foundation/basics/bytes/base64.ts", { spy: true });

/**
 * The id doubles as the mesh id, so box "a" without face styles has the mesh key "m:a".
 */
const box = (id: string, fields: Partial<ResultBody> = {}) =>
  boxBody(id, [0, 0, 0], [1, 2, 3], { meshId: id, ...fields });

const documentOf = (...bodies: readonly ResultBody[]): ViewedDocument => ({
  evaluation: { ...EMPTY_EVALUATION, bodies },
  features: [],
  assemblyDocument: EMPTY_ASSEMBLY_DOCUMENT,
  hiddenBodyIds: [],
  parameters: [],
  projectName: "Box",
});

/** As it reaches the viewer. */
const ask = (document: ViewedDocument, request: object = {}) =>
  JSON.parse(JSON.stringify(viewerScene(document, EMPTY_ITEMS_META, request)));

// The four colours differ by one character each, so the header length takes all four remainders
// modulo four, and every padding from none to three bytes is tried.
it.each(["#f00", "#f000", "#f0000", "#f00000"])(
  "packs a mesh with a face of %s so that its arrays can be laid over the bytes",
  (color) => {
    const body = box("same", { faceStyles: { "+z": { color } } });
    // `Buffer.from` may return a view into a shared pool. The copy has a buffer of its own that
    // starts at byte 0, as the offsets below assume.
    const { buffer } = Uint8Array.from(Buffer.from(ask(documentOf(body)).bodies[0].blob.data, "base64"));
    const length = new DataView(buffer).getUint32(0, true);
    const { counts, edges, faceStyles } = JSON.parse(Buffer.from(buffer, 4, length).toString());
    // The first four bytes hold the header length. A header of 10 bytes ends at 14, and the arrays
    // start at 16; a typed array of four-byte numbers throws at an offset such as 14.
    const start = 4 * Math.ceil((4 + length) / 4);
    const [floats, integers] = [new Float32Array(buffer, start), new Uint32Array(buffer, start)];
    // The last of the box's edges has a start that adds up the segments of the eleven before it.
    const { segmentStart, segmentCount } = edges[11];
    expect(faceStyles).toEqual(body.faceStyles);
    expect(floats.slice(0, counts.positions)).toEqual(body.mesh.positions);
    expect(integers.slice(counts.positions + counts.normals).slice(0, counts.indices)).toEqual(body.mesh.indices);
    expect(floats.slice(-counts.segments).slice(segmentStart, segmentStart + segmentCount)).toEqual(
      body.edges[11]?.segments,
    );
  },
);

it("keeps each reply within the budget, and hands a larger mesh over in pieces", () => {
  const document = documentOf(box("a"), box("b"));
  const whole = ask(document).bodies[0].blob;
  const first = ask(document, { budget: whole.total });
  expect([first.more, first.bodies[0].blob, first.bodies[1].blob]).toEqual([true, whole, undefined]);
  // Naming the first mesh as held frees the whole budget for the second, which then fits exactly.
  const second = ask(document, { budget: whole.total, have: ["m:a"] });
  expect([second.more, second.bodies[0].blob, second.bodies[1].blob]).toEqual([false, undefined, whole]);

  const budget = whole.total - 4;
  expect(ask(document, { budget }).bodies[0].blob).toEqual({ total: whole.total, pieces: 2 });
  // Offset 3 is rounded down to 0, and the second piece holds the last four characters, so the two
  // join without a gap or an overlap.
  const pieces = [3, budget].map((offset) => ask(document, { budget, piece: { meshKey: "m:a", offset } }).piece.data);
  expect(pieces.join("")).toBe(whole.data);
  expect(ask(document, { piece: { meshKey: "m:gone", offset: 0 } }).piece).toBeNull();
});

it("encodes no mesh long before there is room for it", () => {
  const document = documentOf(...["p", "q", "r", "s"].map((id) => box(id)));
  const budget = ask(documentOf(box("o"))).bodies[0].blob.total;
  vi.mocked(bytesToBase64).mockClear();
  expect(ask(document, { budget }).more).toBe(true);
  // The first mesh fills the budget, the second is encoded to find that it has no room, and the
  // last two are not tried.
  expect(bytesToBase64).toHaveBeenCalledTimes(2);
  expect(ask(document, { budget, have: ["m:p"] }).bodies[1].blob.total).toBe(budget);
  // The second mesh now comes from the cache. The third is the one new encoding, and it finds no
  // room.
  expect(bytesToBase64).toHaveBeenCalledTimes(3);
});

it("keeps its key until something changes", () => {
  const document = documentOf(box("a"));
  const { sceneKey } = ask(document);
  // The spread makes a new document with the same field values. A second `documentOf` would bring
  // new arrays and with them a new key.
  expect(ask({ ...document }, { summary: true })).toEqual({ sceneKey, projectName: "Box" });
  const hidden = ask({ ...document, hiddenBodyIds: ["a"] });
  expect([hidden.sceneKey === sceneKey, hidden.bodies[0].hidden]).toEqual([false, true]);
});

// The screw is not in the folder of the component. It belongs to the arm through the face that its
// step sits on, and has to be listed with it all the same.
it("lets the viewer move screws along with their part", () => {
  const plane = { kind: "face", face: { bodyId: "arm", key: "+z" } };
  const folders = { parent: { [bodyItemKey("arm")]: "arm" } };
  const document = {
    ...documentOf(box("arm"), box("body:screw")),
    features: [stepOf("fastener", "screw", { plane })],
    assemblyDocument: {
      ...EMPTY_ASSEMBLY_DOCUMENT,
      assembly: assemblyOf([], { components: [{ id: "arm", name: "Arm", folderId: "arm" }] }),
    },
  };
  const { assembly } = JSON.parse(JSON.stringify(viewerScene(document, { ...EMPTY_ITEMS_META, ...folders }, {})));
  expect(assembly.componentBodies).toEqual([["component:arm", ["arm", "body:screw"]]]);
});
