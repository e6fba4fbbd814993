/*
 * Checks against the loaded library that `SetMirror` picks its overload by argument type, and that
 * a setter throws on undefined.
 */
import { expect, it } from "vitest";

import { loadKernelLibrary } from "#test/support/kernel/kernel-library.ts";

import { toVec3 } from "./geometry/edge-geometry.ts";

it("tells overloads apart by their types, and refuses a missing argument", async () => {
  const oc = await loadKernelLibrary();
  const origin = new oc.gp_Pnt(0, 0, 0);
  const mirror = new oc.gp_Trsf();
  const mirrored = () => toVec3(new oc.gp_Pnt(1, 2, 3).Transformed(mirror));
  mirror.SetMirror(origin);
  expect(mirrored()).toEqual([-1, -2, -3]);
  // About the z axis a mirror is a half turn, so z keeps its sign.
  mirror.SetMirror(new oc.gp_Ax1(origin, new oc.gp_Dir(0, 0, 1)));
  expect(mirrored()).toEqual([-1, -2, 3]);
  expect(() => void Reflect.apply(Reflect.get(origin, "SetX"), origin, [undefined])).toThrow("SetX");
});
