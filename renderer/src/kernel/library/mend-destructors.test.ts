/*
 * Repeats one round of booleans, fillets, chamfers, hollowing, offsets and a distance query on a
 * single loaded library, and expects its WebAssembly memory to keep its size. Each round runs in
 * an arena of its own and checks its box at the end, so a wrong result in the measured rounds
 * fails the test too.
 */
import { beforeAll, expect, it } from "vitest";

import { loadKernelLibrary } from "#test/kernel-library.ts";
import { solidMaker } from "#test/kernel-solids.ts";

import { describeFace } from "../naming/describe-face.ts";
import { booleanWithHistory } from "../operations/boolean.ts";
import { filletOrChamferWithHistory } from "../operations/fillet-chamfer.ts";
import { offsetShapeByJoin } from "../operations/offset-shape.ts";
import { thickSolidWithHistory } from "../operations/thick-solid.ts";
import { buildTopologyIndex } from "../topology/build-topology-index.ts";

import { withArena } from "./arena.ts";
import type { Oc } from "./oc.ts";
import { pointToShapeDistance } from "./shape-distance.ts";
import { edgesOf, facesOf, isValidShape } from "./shapes.ts";

let oc: Oc;
beforeAll(async () => {
  oc = await loadKernelLibrary();
});

it("leaves the library's memory as it was after hundreds of operations", () => {
  const make = solidMaker(oc);
  const work = () => {
    const box = make.box([10, 10, 10]);
    const edges = edgesOf(oc, box);
    for (const kind of ["fuse", "cut", "common"] as const) booleanWithHistory(oc, kind, box, make.cylinder(3, 20));
    filletOrChamferWithHistory(oc, "fillet", box, edges, 1);
    filletOrChamferWithHistory(oc, "chamfer", box, edges, 1);
    thickSolidWithHistory(oc, box, facesOf(oc, box).slice(0, 1), 1);
    const index = buildTopologyIndex(oc, offsetShapeByJoin(oc, box, 1).shape);
    for (const face of index.faces) describeFace(oc, face);
    index.dispose();
    // The top of the box is at z = 10, so the point at 13 is 3 away.
    return isValidShape(oc, box) && pointToShapeDistance(oc, [0, 0, 13], box) === 3;
  };
  // All rounds run before any result is looked at, so a failed one does not cut the work short.
  const repeat = (times: number) => Array.from({ length: times }, () => withArena(work)).every(Boolean);
  repeat(10);
  // WebAssembly memory can grow but never shrink, so equal sizes mean no growth in between. The
  // ten rounds before let it reach its working size.
  const before = oc.wasmMemory.buffer.byteLength;
  expect(repeat(40)).toBe(true);
  expect(oc.wasmMemory.buffer.byteLength).toBe(before);
}, 60_000);
