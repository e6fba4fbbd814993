/** An assembly with bodies, for robot descriptions. */
import type { Assembly, ComponentRef } from "#foundation/model/assembly/assembly-document.ts";
import { buildAssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";
import { bodyItemKey, folderItemKey } from "#foundation/model/items/item-keys.ts";

import { boxBody } from "../view/box-body.ts";

import { assemblyOf, jointOf } from "./assemblies.ts";

const owner = (id: string): string => id.split(":")[0] ?? id;

/** A body belongs to the component that its id starts with, such as "arm:pin"; `carriers` puts parts into others. */
export function robotOf(
  bodies: readonly ResultBody[],
  fields: Partial<Assembly>,
  features: readonly FeatureRecord[] = [],
  carriers: Readonly<Record<string, string>> = {},
) {
  const ids = new Set([...bodies.map(({ id }) => owner(id)), ...Object.keys(carriers), ...Object.values(carriers)]);
  const components = [...ids].map((id) => ({ id, name: id, folderId: id, grounded: id === "base" }));
  const assembly = assemblyOf([], { components, ...fields });
  const parent = Object.fromEntries([
    ...bodies.map(({ id }) => [bodyItemKey(id), owner(id)]),
    ...Object.entries(carriers).map(([inner, outer]) => [folderItemKey(inner), outer]),
  ]);
  const scene = buildAssemblyScene(assembly, features, { bodies, sketches: [], datums: [] }, { parent });
  return { scene, bodies, features, kernel: null };
}

const box = (id: string, at: number, size = 10): ResultBody =>
  boxBody(id, [at, -size / 2, 0], [at + size, size / 2, size / 2]);

const wheelCopy: ComponentRef = { kind: "instance", featureId: "copies", index: 0 };
const along = (axis: "X" | "Y" | "Z", ...origin: [number, number, number]) => ({
  axis: { kind: "world", axis, origin } as const,
});

/**
 * Every kind of joint in one chain, whose joints are listed from its tip; beside it two wheels that a coupling gears, one
 * a copy of the other, which is of steel.
 */
export function everyJoint() {
  const steel: FeatureRecord = {
    id: "steel",
    kind: "setAppearance",
    name: "Steel",
    suppressed: false,
    bodyId: "wheel",
    material: "steel",
  };
  const copies = {
    id: "copies",
    kind: "componentInstance",
    name: "Räder",
    suppressed: false,
    source: { kind: "component", componentId: "wheel", bodyIds: ["wheel"] },
    placements: [{ translate: [0, 50, 0] }],
  };
  const wheel = boxBody("wheel", [20, 10, 0], [26, 18, 5]);
  const copy = boxBody("body:copies:0", [20, 60, 0], [26, 68, 5], {
    createdBy: "copies",
    instance: { featureId: "copies", index: 0, sourceBodyId: "wheel", placement: [] },
  });
  const bodies = [box("tip", 100), box("nut", 80), box("rod", 60), box("cart", 40), box("arm", 20), box("base", 0, 15)];
  const joints = [
    jointOf("weld", "nut", "tip", { kind: "fixed" }),
    jointOf("thread", "rod", "nut", {
      kind: "screw",
      lead: 4,
      hand: "left",
      limits: { value: [-720, 360] },
      ...along("X", 80, 0, 2),
    }),
    jointOf("piston", "cart", "rod", { kind: "cylindrical", limits: { travel: [-5, 20] }, ...along("Y", 60, 3, 0) }),
    jointOf("rail", "arm", "cart", { kind: "slider", limits: { value: [0, 30] }, ...along("Z", 40, 0, 0) }),
    jointOf("shoulder", "base", "arm", { limits: { value: [-90, 135] }, ...along("Y", 20, 0, 4) }),
    jointOf("axle", "base", "wheel", along("Z", 23, 14, 0)),
    jointOf("axle 2", "base", "", { child: wheelCopy, ...along("Z", 23, 64, 0), id: "axle-2" }),
  ];
  const couplings = [{ id: "gears", name: "Gears", gears: { axle: 1, "axle-2": -0.5 } }];
  const poses = [{ id: "up", name: "Öben!", values: { shoulder: 90, rail: 10 } }];
  return robotOf([...bodies, wheel, copy], { joints, couplings, poses }, [steel, copies]);
}

/** A carriage that has no bodies of its own slides, and with it a plate in its folder, a knob on that and a turning pin. */
export function nestedParts() {
  const joints = [
    jointOf("turn", "plate", "pin", along("Y", 45, 0, 3)),
    jointOf("slide", "base", "carriage", { kind: "slider", limits: { value: [-10, 10] }, ...along("X", 1, 2, 3) }),
  ];
  const bodies = [box("base", 0), box("plate", 40), box("knob", 60), box("pin", 80), box("loose", -50)];
  const components = ["base", "carriage", "plate", "knob", "pin"].map((id) => ({ id, name: id, folderId: id }));
  return robotOf(bodies, { joints, components }, [], { plate: "carriage", knob: "plate" });
}
