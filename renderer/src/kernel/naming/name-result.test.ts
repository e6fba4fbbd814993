/*
 * Runs real operations of the kernel library on small solids and checks which names the faces of
 * the results get. Boxes and cylinders are first named after the sides to which their faces look;
 * the result of each operation is then named from its history and these sources. Readable keys
 * such as a:top thus show at once which face came from where.
 */
import { beforeAll, expect, it } from "vitest";

import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type { Oc, TopoDS_Shape } from "#kernel/library/oc.ts";
import type { NamedShape, NamingSource, RoleGenerator } from "#kernel/model/kernel-context.ts";
import { booleanWithHistory, type BooleanKind } from "#kernel/operations/boolean.ts";
import { filletOrChamferWithHistory } from "#kernel/operations/fillet-chamfer.ts";
import { thickSolidWithHistory } from "#kernel/operations/thick-solid.ts";
import { buildTopologyIndex } from "#kernel/topology/build-topology-index.ts";
import type { OperationHistory, OperationResult } from "#kernel/topology/operation-history.ts";
import type { TopologyIndex } from "#kernel/topology/topology-index.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";
import { rounded } from "#test/support/values/rounded.ts";

import { describeFace } from "./describe-face.ts";
import { edgeKeysFromFaces } from "./edge-keys.ts";
import { nameResult } from "./name-result.ts";

let oc: Oc;
let make: ReturnType<typeof solidMaker>;
beforeAll(async () => {
  oc = await loadKernelLibrary();
  make = solidMaker(oc);
});

/**
 * One index for each shape, so that the faces named, the edges picked and the results checked all
 * refer to the same lists.
 */
const indexes = new WeakMap<TopoDS_Shape, TopologyIndex>();
const topologyOf = (shape: TopoDS_Shape): TopologyIndex => {
  const index = indexes.get(shape) ?? buildTopologyIndex(oc, shape);
  indexes.set(shape, index);
  return index;
};
const services = { topologyOf, describeFace: (face: TopologyIndex["faces"][number]) => describeFace(oc, face) };
/**
 * Steps rank by letter: where a face inherits names from a and b, the one from a becomes its key.
 */
const featureOrder = new Map(["a", "b", "c", "d"].map((id, index) => [id, index]));

const SIDES = new Map([
  ["1,0,0", "right"],
  ["-1,0,0", "left"],
  ["0,1,0", "back"],
  ["0,-1,0", "front"],
  ["0,0,1", "top"],
  ["0,0,-1", "bottom"],
]);
/**
 * Rounding removes noise, and a negative zero joins as 0, so the text fits the map. Curved faces
 * have no normal and are all called round.
 */
const sideOf = (normal: Vec3 | null): string =>
  normal ? (SIDES.get(normal.map((value) => Math.round(value)).join(",")) ?? "slope") : "round";

/** Each face is called after the side to which it looks. */
function named(id: string, shape: TopoDS_Shape): NamedShape {
  const key = (face: number, _names: unknown, topology: TopologyIndex): string => {
    const raw = topology.faces[face];
    return `${id}:${sideOf(raw ? describeFace(oc, raw).normal : null)}`;
  };
  // Without history and sources nothing can be inherited, so every name comes from the key
  // function.
  return { shape, faces: nameResult(services, shape, null, [], featureOrder, key) };
}

/**
 * A key that begins with the id and ends in new betrays a face for which neither history nor place
 * gave a name.
 */
const result = (
  id: string,
  { shape, history }: Pick<OperationResult, "shape"> & { readonly history: OperationHistory | null },
  sources: readonly NamingSource[],
  generators?: readonly RoleGenerator[],
): NamedShape => ({
  shape,
  faces: nameResult(services, shape, history, sources, featureOrder, () => `${id}:new`, generators),
});

/**
 * In a cut the tool's faces become walls seen from the other side, hence reversed.
 */
const combine = (id: string, kind: BooleanKind, target: NamedShape, tool: NamedShape): NamedShape =>
  result(id, booleanWithHistory(oc, kind, target.shape, tool.shape), [target, { ...tool, reversed: kind === "cut" }]);

const box = (id: string, size: Vec3, corner?: Vec3) => named(id, make.box(size, corner));
/**
 * Sorted, as the library's order of faces is not what these tests are about.
 */
const keysOf = ({ faces }: NamedShape) => faces.map(({ key }) => key).toSorted();

// The boxes touch at x = 10, where both faces vanish. Four pairs of faces in one plane merge, and
// a:left and b:right stay single.
it("calls a merged face after the earlier step, and remembers the later one's name", () => {
  const joined = combine("c", "fuse", box("b", [10, 10, 10], [10, 0, 0]), box("a", [10, 10, 10]));
  expect(joined.faces.map(({ key, aliases }) => [key, ...aliases].join(" ")).toSorted()).toEqual([
    "a:back b:back",
    "a:bottom b:bottom",
    "a:front b:front",
    "a:left",
    "a:top b:top",
    "b:right",
  ]);
});

it("knows the walls of a pocket from the tool, now seen from the other side", () => {
  // The tool reaches from height 4 to 12 and the block ends at 10, so the tool's top leaves no
  // wall and five remain.
  const pocketed = combine("c", "cut", box("a", [20, 20, 10]), box("b", [8, 8, 8], [6, 6, 4]));
  const walls = pocketed.faces.filter(({ key }) => key.startsWith("b:"));
  expect(walls.map(({ key, normal }) => `${key} looks ${sideOf(normal)}`).toSorted()).toEqual([
    "b:back looks front",
    "b:bottom looks top",
    "b:front looks back",
    "b:left looks right",
    "b:right looks left",
  ]);
  // What was taken over from the sources is what the faces themselves say.
  const described = topologyOf(pocketed.shape).faces.map((face) => describeFace(oc, face));
  expect(rounded(pocketed.faces)).toMatchObject(described.map(rounded));
});

it("knows faces by their place when the operation tells nothing", () => {
  const block = box("a", [20, 20, 10]);
  const bore = named("b", make.cylinder(3, 20, [10, 10, -5]));
  const remade = make.cut(make.box([20, 20, 10]), make.cylinder(3, 20, [10, 10, -5]));
  // Without a history only the place of each face can tell its name.
  const keysFrom = (sources: readonly NamingSource[]) => keysOf(result("c", { shape: remade, history: null }, sources));
  const sides = ["a:back", "a:bottom", "a:front", "a:left", "a:right", "a:top"];
  // Reversing turns the tool's convex cylinder into a hollow one, which matches the wall of the
  // hole.
  expect(keysFrom([block, { ...bore, reversed: true }])).toEqual([...sides, "b:round"]);
  // A shaft is not a hole.
  expect(keysFrom([block, bore])).toEqual([...sides, "c:new"]);
});

/** A block with a rounded edge, then a groove across it, then a hollow. */
function buildTray(width: number) {
  const block = box("a", [width, 20, 20]);
  const edgeKeys = edgeKeysFromFaces(topologyOf(block.shape), block.faces);
  // An unknown key gives index -1 and so no edge; the error then lists the keys that exist.
  const edge = topologyOf(block.shape).edges[edgeKeys.indexOf("a:front|a:top")];
  if (!edge) throw new Error(`no such edge in ${edgeKeys.join(" ")}`);
  const fillet = filletOrChamferWithHistory(oc, "fillet", block.shape, [edge], 4);
  // The rounded face grows out of an edge and has no source face to inherit from, so the edge
  // passes the role on as its name.
  const blended = result("b", fillet, [block], [{ raw: edge, role: "b:round:0" }]);
  // The groove starts at height 14, below the rounding that begins at 16, and runs past both ends.
  // It therefore cuts the top and the rounding in two, but leaves the front in one piece.
  const grooved = combine("d", "cut", blended, box("c", [4, 30, 6], [width / 2 - 2, -5, 14]));
  const raws = topologyOf(grooved.shape).faces;
  const open = raws.filter((_, index) => grooved.faces[index]?.key === "a:bottom");
  // Each inner wall is named after its outer face without the counter; pieces that then share a
  // role are numbered afresh.
  const roles = raws.map((raw, index) => ({ raw, role: `d:inner:${grooved.faces[index]?.key.replace(/#\d+$/u, "")}` }));
  const hollow = result("d", thickSolidWithHistory(oc, grooved.shape, open, 1), [grooved], roles);
  return { blended, grooved, hollow };
}

it("keeps every name when the first step changes, and numbers the pieces of a face from one side to the other", () => {
  const { blended, grooved, hollow } = buildTray(30);
  expect(keysOf(blended)).toEqual(["a:back", "a:bottom", "a:front", "a:left", "a:right", "a:top", "b:round:0"]);
  const pieces = ["a:top#1", "a:top#2", "b:round:0#1", "b:round:0#2", "c:bottom", "c:left", "c:right"];
  expect(keysOf(grooved)).toEqual(["a:back", "a:bottom", "a:front", "a:left", "a:right", ...pieces]);
  const places = Object.fromEntries(grooved.faces.map(({ key, centroid }) => [key, centroid[0]]));
  // With width 30 the groove takes x from 13 to 17, so the pieces are centred at 13 / 2 = 6.5 and
  // (17 + 30) / 2 = 23.5.
  expect(rounded(places)).toMatchObject({ "b:round:0#1": 6.5, "b:round:0#2": 23.5 });
  expect(keysOf(hollow)).toContain("d:inner:b:round:0#2");
  expect(keysOf(hollow)).not.toContain("d:new");

  // At width 50 the groove lies at 23 to 27, yet the same pieces must get the same numbers.
  const wider = buildTray(50);
  expect(keysOf(wider.grooved)).toEqual(keysOf(grooved));
  expect(keysOf(wider.hollow)).toEqual(keysOf(hollow));
});
