/*
 * Looks up an element of an assembly by a key that may be its id or its name, and refuses the edit
 * as "notFound" when there is none. Callers therefore get an element back and need no check of
 * their own.
 */
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";

import type {
  Assembly,
  AssemblyComponent,
  AssemblyCoupling,
  AssemblyJoint,
  AssemblyPose,
} from "./assembly-document.ts";
import { refuseEdit } from "./edit-error.ts";

interface Named {
  readonly id: string;
  readonly name: string;
}

/**
 * An empty list joins to an empty string, which gives way to "none", as in "(joints: none)".
 */
const listed = (elements: readonly Named[], field: keyof Named): string =>
  elements.map((element) => element[field]).join(", ") || "none";

export const findComponent = ({ components }: Assembly, key: string): AssemblyComponent =>
  byIdOrName(components, key) ??
  refuseEdit(`No component "${key}" (components: ${listed(components, "id")})`, "notFound");

export const findJoint = ({ joints }: Assembly, key: string): AssemblyJoint =>
  byIdOrName(joints, key) ?? refuseEdit(`No joint "${key}" (joints: ${listed(joints, "id")})`, "notFound");

export const findCoupling = ({ couplings }: Assembly, key: string): AssemblyCoupling =>
  byIdOrName(couplings, key) ?? refuseEdit(`No coupling "${key}"`, "notFound");

export const findPose = ({ poses }: Assembly, key: string): AssemblyPose =>
  byIdOrName(poses, key) ?? refuseEdit(`No pose "${key}" (poses: ${listed(poses, "name")})`, "notFound");
