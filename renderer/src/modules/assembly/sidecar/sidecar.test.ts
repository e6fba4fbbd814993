/*
 * Checks the import of sidecars from their text to the committed assembly, and the labels by which
 * parts are found again. Every test starts with an empty document that has five folders and one
 * loose body, put straight into the evaluation without a kernel. The tests cover a round trip
 * through the writer, repeated imports, loose labels, refused files and entries that are dropped
 * with a note.
 */
import { beforeAll, beforeEach, expect, it } from "vitest";

import { registerDocumentModel } from "#foundation/model/document-model.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";
import { itemsStore } from "#store/items-store.ts";
import { assemblyOf, jointOf } from "#test/support/values/assemblies.ts";
import { boxBody } from "#test/support/view/box-body.ts";

import { applySidecarImport } from "./apply-sidecar.ts";
import { readSidecar } from "./read-sidecar.ts";
import { unclearLabelNotes } from "./unclear-labels.ts";
import { sidecarText, writeSidecar } from "./write-sidecar.ts";

const Z = { origin: [0, 0, 0], dir: [0, 0, 1] };
/**
 * Usable as it stands: base carries a, which turns about Z. A test overrides just the field it is
 * about.
 */
const mate = (name: string, fields: object = {}) => ({
  name,
  kind: "revolute",
  parent: "#base",
  child: "#a",
  axis: Z,
  ...fields,
});
/**
 * Goes through JSON text, so that the reader gets plain parsed data as it would from a file.
 */
const imported = (kinematics: object, blocks: object = {}) =>
  applySidecarImport(readSidecar(JSON.stringify({ schemaVersion: 9, kinematics, ...blocks })));

beforeAll(registerDocumentModel);
beforeEach(() => {
  const state = documentStore.getState();
  state.loadDocument([]);
  // The id and the name differ, so a label that finds this body must have used its name.
  const bodies = [boxBody("x", [0, 0, 0], [1, 1, 1], { name: "Gear 2" })];
  documentStore.setState({ evaluation: { ...state.evaluation, bodies } });
  const folders = ["base", "a", "b", "c", "Drawer"].map((id) => ({ id, name: id, collapsed: false }));
  itemsStore.getState().setItemsMeta({ names: {}, folders, parent: {} });
  commitAssembly(assemblyOf([]));
});

it("gets every kind of joint back, with its couplings and poses", async () => {
  // The direction runs against Z while the axis is named Z, so the round trip shows that the sense
  // and the origin are both kept.
  const lastAxis = { origin: [1, 2, 3], direction: [0, 0, -1] } as const;
  const placed = { axis: { kind: "world", axis: "Z", origin: lastAxis.origin }, lastAxis } as const;
  // A fixed joint comes back without an axis, so the expected one must not have any either.
  const { axis: _axis, ...fixed } = jointOf("glue", "a", "c", { kind: "fixed" });
  const assembly = assemblyOf(
    [
      jointOf("nut", "base", "a", { kind: "screw", lead: 1.5, hand: "left", limits: { value: [0, 720] }, ...placed }),
      jointOf("rod", "a", "b", { kind: "cylindrical", limits: { travel: [-1, 4] }, ...placed }),
      fixed,
    ],
    {
      couplings: [{ id: "crank", name: "crank", gears: { nut: 2, "rod.turn": -1 }, limits: [0, 5] }],
      poses: [{ id: "pose-1", name: "__proto__", values: { crank: 1, "rod.travel": 2, nut: 90 } }],
    },
  );
  commitAssembly(assembly);
  const text = sidecarText(await writeSidecar(currentAssemblyScene(), new Uint8Array()));
  // Empties the assembly, so that what is compared below can come from the text alone and the old
  // ids are free again.
  commitAssembly(assemblyOf([]));
  expect(applySidecarImport(readSidecar(text)).notes).toEqual([]);
  // Equality includes the ids and a pose named "__proto__", which is lost if it is assigned as a
  // plain property.
  expect(currentAssembly()).toEqual(assembly);
});

it("leaves out couplings and pose values of joints that it drops", () => {
  const kinematics = {
    mates: [mate("m")],
    couplings: [{ name: "gears", gears: { m: 2 } }],
    poses: { Open: { m: 90, gears: 45 } },
  };
  imported(kinematics);
  // The second time, part a already moves on the joint of the first import, so the mate is refused
  // and what refers to it falls too.
  const { notes } = imported(kinematics);
  // One for the mate, one for the gear and one for each of the two pose values.
  expect(notes).toHaveLength(4);
  const { joints, couplings, poses } = currentAssembly();
  // The second coupling is gone because it has no gear left, but the second pose stays with no
  // values.
  expect([joints.length, couplings.length, poses.map(({ values }) => values)]).toEqual([
    1,
    1,
    [{ m: 90, gears: 45 }, {}],
  ]);
});

it("finds parts by loosely written labels, and makes components of folders and bodies", () => {
  const mates = [
    mate("hinge", { child: "gear-2" }),
    mate("hinge", { child: "#DRAWER", kind: "slider", axis: { ...Z, dir: [-2, 0, 0] } }),
  ];
  expect(imported({ mates }, { animation: null, appearance: {} })).toMatchObject({
    components: ["comp-1", "comp-2"],
    joints: ["hinge", "hinge-2"],
    notes: ["animation: not imported (executable)", "appearance: not imported"],
  });
  // The direction [-2, 0, 0] is brought to length 1 and keeps its sense, though the world axis X
  // alone would point the other way.
  expect(currentAssemblyScene().axes.axes.get("hinge-2")?.direction[0]).toBe(-1);
  // No folder fits "gear-2", so the component is made of the body itself.
  expect(currentAssemblyScene().membership.ownerOf.get("x")).toBe("component:comp-1");
});

it.each([
  ["[]", "A text-to-cad sidecar is a JSON object"],
  ['{"schemaVersion": "9"}', "Unsupported sidecar schema 9: this build reads schema 9"],
  ["{}", "Unsupported sidecar schema none: this build reads schema 9"],
  ['{"schemaVersion": 9, "kinematics": []}', "The sidecar has no kinematics block"],
])("refuses %s", (text, message) => {
  expect(() => readSidecar(text)).toThrow(message);
});

/**
 * One character more than a name may have.
 */
const LONG = "n".repeat(201);
/**
 * By its name and its turn of 1 this coupling makes a screw of the cylindrical mate "m".
 */
const screwOf = (travel: number) => [{ name: "m_screw", gears: { "m.turn": 1, "m.travel": travel } }];

// Each row has the kinematics, a piece of the one expected note, and the number of joints that
// remain. In the first row the 7 is no record and is skipped without a note. A travel of 0 gives a
// lead of 0, and 1e308 overflows.
it.each([
  [{ mates: [7, mate("m", { kind: { toString: 1 } })] }, 'mate "m": kind "{"toString":1}" not imported', 0],
  [{ mates: [mate("m", { child: "#Lid" })] }, 'mate "m": no component, folder or body named #Lid', 0],
  [{ mates: [mate("m", { axis: { origin: "top" } })] }, 'mate "m": axis is not resolved to numbers', 0],
  [{ mates: [mate("m", { axis: { ...Z, dir: [0, 1, 1] } })] }, "not parallel to X, Y or Z", 0],
  [{ mates: [mate("m", { axis: { ...Z, dir: [0, 0, 0] } })] }, "not parallel to X, Y or Z", 0],
  [{ mates: [mate("m", { child: "Base" })] }, 'mate "m": it joins a part to itself', 0],
  [{ mates: [mate("m"), mate("n", { parent: "b" })] }, 'mate "n": its part already moves on a joint', 1],
  [{ mates: [mate("m", { parent: "b" }), mate("n", { parent: "a", child: "b" })] }, 'mate "n": it closes a cycle', 1],
  [{ mates: [mate(LONG)] }, "its name is longer than 200 characters", 0],
  [{ mates: [mate("m", { kind: "cylindrical" })], couplings: screwOf(0) }, "gives no lead", 0],
  [{ mates: [mate("m", { kind: "cylindrical" })], couplings: screwOf(1e308) }, "gives no lead", 0],
  [{ mates: [mate("m")], couplings: [{ name: "c", gears: { m: 0 } }] }, 'coupling "c": "m" not imported', 1],
  [{ mates: [mate("m")], couplings: [{ name: LONG, gears: { m: 1 } }] }, "longer than 200", 1],
  [{ mates: [mate("m", { limits: { value: [5, 5] } })], poses: { p: { m: "1" } } }, 'pose "p": "m" not imported', 1],
  [
    { poses: Object.fromEntries(Array.from({ length: 501 }, (_, n) => [`p${n}`, {}])) },
    'pose "p500": a project holds at most 500 poses',
    0,
  ],
])("drops what it can't use with one note, and commits the rest (%#)", (kinematics, note, joints) => {
  // The list must have exactly one entry, so a second note for the same cause would fail.
  expect(imported(kinematics).notes).toEqual([expect.stringContaining(note)]);
  // What is left after the drop must also be an assembly without problems.
  expect([currentAssembly().joints.length, currentAssemblyScene().problems]).toEqual([joints, []]);
});

// Labels keep Latin letters and digits only. A name without them becomes "#part", which doesn't
// lead back to it, and two names that both shrink to "1" can't be told apart. The third name of
// the first row has no such letters either, but its part is on no joint and needs no note.
it.each<[names: string[], written: string[]]>([
  [["Base", "Tür", "蓋", "Spare"], []],
  [["База", "Lid", "Pin", "Spare"], ["#part"]],
  [["Base", "Крышка 1", "Корпус 1", "Spare"], ["#1"]],
  [
    ["Gear 2", "gear-2", "Pin", "Spare"],
    ["#Gear_2", "#gear_2"],
  ],
])("tells which joined parts of %j their labels don't name", (names, written) => {
  const assembly = assemblyOf([jointOf("j", "base", "a")]);
  // Names go to the components by position; a component beyond the list gets an empty name.
  const components = assembly.components.map((component, at) => ({ ...component, name: names[at] ?? "" }));
  // Picks the label out of each note, so that the wording of the notes may change.
  expect(unclearLabelNotes({ ...assembly, components }).map((note) => /#\w+/u.exec(note)?.[0])).toEqual(written);
});
