/*
 * Checks on the real library that arena scopes free what they recorded: with pins, nested, across
 * a promise and over hundreds of operations. The tests share one library, loaded once.
 */
import { beforeAll, expect, it } from "vitest";

import { fillReserve } from "#test/support/kernel/fill-reserve.ts";
import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

import { closeArenaScope, isDeleted, openArenaScope, pinShape, unpinShape, withArena } from "./arena.ts";
import type { Oc } from "./oc.ts";

let oc: Oc;
beforeAll(async () => {
  oc = await loadKernelLibrary();
});

const box = () => new oc.BRepPrimAPI_MakeBox(10, 10, 10).Shape();

it("frees what the library handed out, but not what is pinned", () => {
  const scope = openArenaScope();
  const kept = box();
  const explorer = new oc.TopExp_Explorer(kept, "TopAbs_FACE", "TopAbs_SHAPE");
  const face = explorer.Current();
  pinShape(kept);
  // Four objects were recorded: the maker inside `box`, its shape, the explorer and the face. The
  // pinned shape stays, which leaves 3.
  expect(closeArenaScope(scope)).toBe(3);
  expect([kept, explorer, face].map(isDeleted)).toEqual([false, true, true]);
  unpinShape(kept);
  kept.delete();
  // The scope is no longer open, so closing it again does nothing.
  expect(closeArenaScope(scope)).toBe(0);
});

it("gives the objects of an outer scope to the outer scope", () => {
  const outer = withArena(() => {
    const shape = box();
    const inner = withArena(() => box());
    expect([isDeleted(shape), isDeleted(inner)]).toEqual([false, true]);
    return shape;
  });
  expect(isDeleted(outer)).toBe(true);
});

it("keeps a scope open until its promise settles", async () => {
  const pending = withArena(async () => {
    const shape = box();
    await Promise.resolve();
    expect(isDeleted(shape)).toBe(false);
    return shape;
  });
  // `withArena` hooked onto the promise before this `await` did, so the scope has closed by now.
  expect(isDeleted(await pending)).toBe(true);
});

it("lets hundreds of booleans leave the library's memory as it was", () => {
  const cut = () =>
    withArena(() => {
      const maker = new oc.BRepAlgoAPI_Cut(box(), box(), new oc.Message_ProgressRange());
      return maker.Shape().ShapeType();
    });
  fillReserve(oc);
  for (let i = 0; i < 50; i++) cut();
  // WebAssembly memory never shrinks, so after 50 rounds to settle, an equal size means that 300
  // more needed no growth.
  const before = oc.wasmMemory.buffer.byteLength;
  for (let i = 0; i < 300; i++) cut();
  expect(oc.wasmMemory.buffer.byteLength).toBe(before);
});
