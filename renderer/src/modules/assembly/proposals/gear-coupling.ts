import { round3 } from "#foundation/basics/math/round3.ts";
import { vecAcross, vecDot, vecLength, vecSub, type Vec3 } from "#foundation/basics/math/vec3.ts";
import type { AssemblyJoint, Range } from "#foundation/model/assembly/assembly-document.ts";
import { componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import type { FeatureRecord } from "#foundation/model/document/project-document.ts";
import { findBody } from "#foundation/model/evaluation/find-topology.ts";
import type { GearFeature } from "#foundation/model/feature-kinds/maker/gear-and-knob.ts";
import { gearPairDiagnostics } from "#foundation/model/maker/gear-pair.ts";
import { creatingFeatureOf } from "#foundation/model/references/topology-keys.ts";

import type { ProposalContext, ProposalProblem } from "./joint-proposal.ts";

export interface GearCouplingProposal {
  readonly gears: Readonly<Record<string, number>>;
  readonly limits: Range;
  readonly reason: string;
  /** How far the axles stand from where the gears would mesh, or `NO_MESH`. */
  readonly misfit: number;
}

const isGear = (feature: FeatureRecord): feature is GearFeature => feature.kind === "gear";

/**
 * The gears that the joint turns: the steps that made its bodies, or those that these are copies of, then gears that were
 * joined to them.
 */
function gearsOfJoint({ scene, evaluation, features }: ProposalContext, joint: AssemblyJoint): readonly GearFeature[] {
  const gears = features.filter(isGear).filter(({ operation }) => operation !== "cut" && operation !== "intersect");
  const bodies = (scene.membership.bodies.get(componentRefKey(joint.child)) ?? []).flatMap((bodyId) => {
    const body = findBody(evaluation, bodyId);
    return findBody(evaluation, body?.instance?.sourceBodyId ?? bodyId) ?? [];
  });
  const makers = [
    ...bodies.map(({ createdBy }) => createdBy),
    ...bodies.flatMap(({ faces }) => faces.map(({ key }) => creatingFeatureOf(key))),
  ];
  return [...new Set(makers)].flatMap((maker) => gears.find(({ id }) => id === maker) ?? []);
}

/** Of gears that don't mesh: they pass each other, or their teeth don't fit. */
export const NO_MESH = Number.MAX_VALUE;

/**
 * Where the middle of the gear lies along the axis; its teeth tell that also once its ends are joined to others. Unknown
 * for copies, whose faces bear the names of the step that copied them.
 */
function heightOf(
  { scene, evaluation }: ProposalContext,
  joint: AssemblyJoint,
  gear: GearFeature,
  axis: Vec3,
): number | undefined {
  const heights = (scene.membership.bodies.get(componentRefKey(joint.child)) ?? [])
    .flatMap((bodyId) => findBody(evaluation, bodyId)?.faces ?? [])
    .filter(({ key }) => creatingFeatureOf(key) === gear.id)
    .map(({ centroid }) => vecDot(centroid, axis))
    .toSorted((a, b) => a - b);
  return heights[Math.floor(heights.length / 2)];
}

/** Of a wheel and its pinion on one shaft, the one that reaches the other gear; else the first of each. */
function gearsInMesh(context: ProposalContext, driver: AssemblyJoint, driven: AssemblyJoint) {
  const [first, second] = [driver, driven].map(({ id }) => context.scene.axes.axes.get(id));
  const distance = first && second && vecLength(vecAcross(vecSub(second.origin, first.origin), first.direction));
  const passes = (a: GearFeature, b: GearFeature): boolean => {
    const high = first && heightOf(context, driver, a, first.direction);
    const low = first && heightOf(context, driven, b, first.direction);
    if (high === undefined || low === undefined) return false;
    return Math.abs(high - low) > (a.faceWidth + b.faceWidth) / 2 - 1e-3;
  };
  const misfit = (a: GearFeature, b: GearFeature): number => {
    const { compatible, workingCenterDistance } = gearPairDiagnostics(a, b);
    if (!compatible || passes(a, b)) return NO_MESH;
    return Math.abs(workingCenterDistance - (distance ?? workingCenterDistance));
  };
  const pairs = gearsOfJoint(context, driver).flatMap((a) =>
    gearsOfJoint(context, driven).map((b) => ({ a, b, misfit: misfit(a, b) })),
  );
  return pairs.toSorted((one, other) => one.misfit - other.misfit)[0];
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
  const meshing = gearsInMesh(context, driver, driven);
  if (!meshing) return { problem: "Both joints must turn a gear (Add › Gear)" };
  const { a, b, misfit } = meshing;
  const [first, second] = [driver, driven].map(({ id }) => context.scene.axes.axes.get(id)?.direction);
  const areOpposed = first && second && vecDot(first, second) < 0;
  const ratio = ((areOpposed ? 1 : -1) * a.teeth) / b.teeth;
  return {
    gears: { [driver.id]: 1, [driven.id]: ratio },
    limits: [-3600, 3600],
    reason: `${a.teeth}/${b.teeth} teeth: ratio ${round3(ratio)}`,
    misfit,
  };
}
