/*
 * Runs each kind of work thousands of times, every run in an arena scope of its own, and expects
 * the library's memory to stay at the size it had after a short warm-up.
 */
import { beforeAll, expect, it } from "vitest";

import { fillReserve } from "#test/support/kernel/fill-reserve.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";
import { solidMaker } from "#test/support/kernel/kernel-solids.ts";

import { withArena } from "../arena.ts";
import type { Oc, TopoDS_Shape } from "../oc.ts";
import { facesOf } from "../shapes.ts";
import { isValidShape } from "../valid-shape.ts";

let oc: Oc;
let box: () => TopoDS_Shape;
beforeAll(async () => {
  oc = await loadKernelLibrary();
  const make = solidMaker(oc);
  box = () => make.box([10, 10, 10]);
});

// As many times as would take some 100 MB if nothing were freed.
it.each<[string, number, () => unknown]>([
  ["solids and their faces", 12_000, () => facesOf(oc, box())],
  ["checks of solids", 3000, () => isValidShape(oc, box())],
  ["arrays", 10_000, () => new oc.NCollection_Array1_double(1, 1000)],
])(
  "frees all that %s hold",
  (_case, times, use) => {
    fillReserve(oc);
    // What the first runs allocate once and keep is thereby in place before the size is read.
    for (let i = 0; i < 50; i++) withArena(use);
    // WebAssembly memory never shrinks, so an equal size afterwards means that it didn't grow in
    // between either.
    const before = oc.wasmMemory.buffer.byteLength;
    for (let i = 0; i < times; i++) withArena(use);
    expect(oc.wasmMemory.buffer.byteLength).toBe(before);
  },
  60_000,
);
