/** Assemblies written by hand: parts are components named by one word. */
import {
  EMPTY_ASSEMBLY,
  type Assembly,
  type AssemblyJoint,
  type ComponentRef,
} from "#foundation/model/assembly/assembly-document.ts";

export const part = (componentId: string): ComponentRef => ({ kind: "component", componentId });

/** A revolute joint about the Z axis, unless the fields say otherwise. */
export const jointOf = (
  id: string,
  parent: string,
  child: string,
  fields: Partial<AssemblyJoint> = {},
): AssemblyJoint => ({
  id,
  name: id,
  kind: "revolute",
  parent: part(parent),
  child: part(child),
  axis: { kind: "world", axis: "Z" },
  ...fields,
});

/** Of the parts "base", which is grounded, "a", "b" and "c"; each has a folder of its name. */
export const assemblyOf = (joints: readonly AssemblyJoint[], fields: Partial<Assembly> = {}): Assembly => ({
  ...EMPTY_ASSEMBLY,
  components: ["base", "a", "b", "c"].map((id) => ({ id, name: id, folderId: id, grounded: id === "base" })),
  joints,
  ...fields,
});
