import { round3 } from "#foundation/basics/math/round3.ts";
import { vecDot } from "#foundation/basics/math/vec3.ts";
import type { AssemblyJoint, Range } from "#foundation/model/assembly/assembly-document.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";

import type { ProposalContext, ProposalProblem } from "./joint-proposal.ts";

export interface GearCouplingProposal {
  readonly gears: Readonly<Record<string, number>>;
  readonly limits: Range;
  readonly reason: string;
}

const isGear = (feature: FeatureRecord): feature is GearFeature => feature.kind === "gear";

/** The step that made the first gear among the bodies that the joint moves, or the gear that this is a copy of. */
function jointGearFeature({ scene, evaluation, features }: ProposalContext, joint: AssemblyJoint): GearFeature | null {
  const gears = features.filter(isGear);
  const [gear] = (scene.membership.bodies.get(componentRefKey(joint.child)) ?? []).flatMap((bodyId) => {
    const body = findBody(evaluation, bodyId);
    const { createdBy } = findBody(evaluation, body?.instance?.sourceBodyId ?? bodyId) ?? {};
    return gears.filter(({ id }) => id === createdBy);
  });
  return gear ?? null;
}

/** The coupling's value is the driver's angle. */
export function gearCouplingProposal(
  context: ProposalContext,
  driver: AssemblyJoint,
  driven: AssemblyJoint,
): GearCouplingProposal | ProposalProblem {
  if (driver.kind !== "revolute" || driven.kind !== "revolute" || driver.id === driven.id) {
    return { problem: "Couple two revolute joints" };
  }
  const [a, b] = [jointGearFeature(context, driver), jointGearFeature(context, driven)];
  if (!a || !b) return { problem: "Both joints must turn a gear (Add › Gear)" };
  const [first, second] = [driver, driven].map(({ id }) => context.scene.axes.axes.get(id)?.direction);
  const areOpposed = first && second && vecDot(first, second) < 0;
  const ratio = ((areOpposed ? 1 : -1) * a.teeth) / b.teeth;
  return {
    gears: { [driver.id]: 1, [driven.id]: ratio },
    limits: [-3600, 3600],
    reason: `${a.teeth}/${b.teeth} teeth: ratio ${round3(ratio)}`,
  };
}
