/*
 * Carries out Done for the joint tool. Depending on `fixJointId`, it either adds a joint from two
 * picks or gives an existing joint a new axis from one. Both helpers work out the next assembly
 * and leave storing it to commitJointTool.
 */
import { errorText } from "#foundation/basics/text/error-text.ts";
import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { addJoint, updateJoint } from "#foundation/model/assembly/edits/joints.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";

import { proposeJointFromPicks } from "../join-parts.ts";
import { closeJointTool, jointToolStore, updateJointTool, type JointTool } from "../joint-tool-store.ts";
import { keepingItems } from "../keep-items.ts";

import { jointAxisFromPick, withDirection } from "./joint-preview.ts";

/** Null while a pick is missing. */
function withNewJoint(former: Assembly, tool: JointTool): Assembly | null {
  const { moving, fixed, kind, limits, limitsOff } = tool;
  if (!moving || !fixed) return null;
  const { assembly, proposal } = proposeJointFromPicks(former, moving, fixed);
  // A key that is absent leaves the proposal's own value in place. Empty limits are thus different
  // from none given, and typed limits are spread last so that they win.
  const overrides = {
    ...(kind && { kind }),
    ...(limitsOff && { limits: {} }),
    ...(limits && { limits: { value: limits } }),
  };
  return addJoint(assembly, withDirection(proposal, tool), overrides).assembly;
}

function withNewAxis(former: Assembly, { moving, fixJointId }: JointTool): Assembly | null {
  const joint = former.joints.find(({ id }) => id === fixJointId);
  if (!joint || !moving) return null;
  // The joint's last axis goes in so that the new one keeps its sense.
  const found = jointAxisFromPick(moving, joint.lastAxis);
  return "problem" in found ? refuseEdit(found.problem) : updateJoint(former, joint.id, found);
}

/** One step of undo; after a failure the tool stays open and shows it. */
export function commitJointTool(): void {
  const { jointTool } = jointToolStore.getState();
  if (!jointTool) return;
  try {
    const change = jointTool.fixJointId === undefined ? withNewJoint : withNewAxis;
    const assembly = keepingItems(() => change(currentAssembly(), jointTool));
    // With a pick missing nothing is stored and the tool stays open.
    if (!assembly) return;
    // The tool closes only after the commit, so a commit that throws leaves the picks in place.
    commitAssembly(assembly);
    closeJointTool();
  } catch (error) {
    updateJointTool({ error: errorText(error) });
  }
}
