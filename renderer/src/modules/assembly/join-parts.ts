/** Proposals for the open document, and the edits that follow from them. */
import { byIdOrName } from "#foundation/basics/values/by-id-or-name.ts";
import type {
  Assembly,
  AssemblyCoupling,
  AssemblyJoint,
  ComponentRef,
} from "#foundation/model/assembly/assembly-document.ts";
import { bodyOwnerRef } from "#foundation/model/assembly/assembly-scene.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { addCoupling, updateCoupling } from "#foundation/model/assembly/edits/couplings.ts";
import { addJoint } from "#foundation/model/assembly/edits/joints.ts";
import { findCoupling, findJoint } from "#foundation/model/assembly/find-element.ts";
import { isScrewOn } from "#foundation/model/feature-kinds/maker/threads.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { sceneOfAssembly } from "#store/assembly/current-scene.ts";
import { documentStore } from "#store/document/document-store.ts";

import { makeComponent } from "./make-component.ts";
import { gearCouplingProposal } from "./proposals/gear-coupling.ts";
import type { JointPick, JointProposal, ProposalContext, ProposalProblem } from "./proposals/joint-proposal.ts";
import { proposeJoint } from "./proposals/propose-joint.ts";
import { screwOnJointProposal } from "./proposals/screw-joint.ts";

/** The assembly may have components that are not committed yet. */
export function proposalContext(assembly = currentAssembly()): ProposalContext {
  const { evaluation, features } = documentStore.getState();
  return { scene: sceneOfAssembly(assembly), evaluation, features };
}

const accepted = <Proposal extends object>(answer: Proposal | ProposalProblem): Proposal =>
  "problem" in answer ? refuseEdit(answer.problem) : answer;

/** A body that belongs to no part becomes a component; its Items folder is made at once. */
export function ensureComponents(
  given: Assembly,
  bodyIds: readonly string[],
): { readonly assembly: Assembly; readonly refs: ReadonlyMap<string, ComponentRef> } {
  const scene = sceneOfAssembly(given);
  let assembly = given;
  const refs = new Map<string, ComponentRef>();
  for (const bodyId of new Set(bodyIds)) {
    let ref = bodyOwnerRef(scene, bodyId);
    if (!ref) {
      const made = makeComponent(assembly, { bodyIds: [bodyId] });
      assembly = made.assembly;
      ref = { kind: "component", componentId: made.component.id };
    }
    refs.set(bodyId, ref);
  }
  return { assembly, refs };
}

/** The assembly has the new components, but not the joint, and is not committed. */
export function proposeJointFromPicks(
  given: Assembly,
  moving: JointPick,
  fixed: JointPick,
): { readonly assembly: Assembly; readonly proposal: JointProposal } {
  const { assembly } = ensureComponents(given, [moving.bodyId, fixed.bodyId]);
  return { assembly, proposal: accepted(proposeJoint(proposalContext(assembly), moving, fixed)) };
}

/** Committed. The joint's zero is where the step left the part. */
export function screwJointFromScrewOn(
  stepKey: string,
  name = "",
): { readonly joint: AssemblyJoint; readonly reason: string } {
  const step = byIdOrName(documentStore.getState().features, stepKey);
  if (!step || !isScrewOn(step)) refuseEdit(`"${stepKey}" is not a Screw On step`, "notFound");
  const parts = ensureComponents(currentAssembly(), [step.face.bodyId, step.target.bodyId]).assembly;
  const proposal = accepted(screwOnJointProposal(proposalContext(parts), step));
  const { assembly, joint } = addJoint(parts, proposal, { name });
  commitAssembly(assembly);
  return { joint, reason: proposal.reason };
}

/**
 * Committed. A gear that meshes with one of a coupling joins that, since couplings don't drive each other: in two of
 * them the gear between would turn through the teeth of the third, or alone.
 */
export function coupleGearJoints(
  driverKey: string,
  drivenKey: string,
  name = "",
): { readonly coupling: AssemblyCoupling; readonly reason: string } {
  const former = currentAssembly();
  const [driver, driven] = [findJoint(former, driverKey), findJoint(former, drivenKey)];
  const { gears, limits, reason } = accepted(gearCouplingProposal(proposalContext(), driver, driven));
  const trainsOf = ({ id }: AssemblyJoint) => former.couplings.filter((each) => id in each.gears);
  const [ofDriver, ofDriven] = [trainsOf(driver), trainsOf(driven)];
  const common = ofDriver.find((each) => ofDriven.includes(each));
  const pair = `"${driver.name}" and "${driven.name}"`;
  if (common) refuseEdit(`${pair} turn together already (${common.name})`, "conflict");
  if (ofDriver.length > 0 && ofDriven.length > 0) {
    refuseEdit(`${pair} turn in couplings of their own: delete one, then couple its gears to the others`, "conflict");
  }
  const [train, ...others] = [...ofDriver, ...ofDriven];
  if (train && others.length === 0) {
    const [known, added] = ofDriver.includes(train) ? [driver.id, driven.id] : [driven.id, driver.id];
    const ratio = ((train.gears[known] ?? 1) * (gears[added] ?? 1)) / (gears[known] ?? 1);
    const joined = { ...train.gears, [added]: ratio };
    const assembly = updateCoupling(former, train.id, { gears: joined, ...(name.trim() !== "" && { name }) });
    commitAssembly(assembly);
    return { coupling: findCoupling(assembly, train.id), reason };
  }
  const { assembly, coupling } = addCoupling(former, { gears, limits, name });
  commitAssembly(assembly);
  return { coupling, reason };
}
