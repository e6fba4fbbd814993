/*
 * Checks that suggested joints which would close a loop still end up as a valid joint tree, with
 * no part grounded, the door grounded, or the wall.
 */
import { expect, it } from "vitest";

import { EMPTY_ASSEMBLY } from "#foundation/model/assembly/assembly-document.ts";
import { validateJointTree } from "#foundation/model/assembly/kinematics/validate-joint-tree.ts";
import { jointOf } from "#test/support/values/assemblies.ts";

import { addSuggestedJoints } from "./add-suggested-joints.ts";

it.each(["", "door", "wall"])(
  "turns a door on the hinge that is screwed to it and to the wall, whichever stands on the ground: %s",
  (ground) => {
    const names = ["door", "wall", "leaf", "other"];
    const components = names.map((id) => ({ id, name: id, folderId: id, grounded: id === ground }));
    // The slider comes first in the list but is tried last. The two fixed joints and the revolute
    // one already link all four parts, so a slider between door and wall would close a loop.
    const suggestions = [
      jointOf("", "door", "wall", { kind: "slider" }),
      jointOf("", "leaf", "other"),
      jointOf("", "door", "other", { kind: "fixed" }),
      jointOf("", "wall", "leaf", { kind: "fixed" }),
    ];
    const { assembly, created } = addSuggestedJoints({ ...EMPTY_ASSEMBLY, components }, suggestions);
    expect(created).toHaveLength(3);
    expect(assembly.joints.map(({ kind }) => kind).toSorted()).toEqual(["fixed", "fixed", "revolute"]);
    expect(validateJointTree(assembly)).toEqual([]);
  },
);
