/*
 * Turns the gear couplings of an assembly into mimic entries, added to those that the joints
 * already have. The gears of a coupling are resolved to exported joints, the first of them leads,
 * and the rest are entered in one shared map that later couplings are checked against. So the
 * order of the couplings decides which of two competing ones a joint follows, and what is refused
 * goes to `notes`.
 */
import type { RobotJoint, RobotModel } from "#foundation/formats/robots/robot-model.ts";
import type { AssemblyCoupling } from "#foundation/model/assembly/assembly-document.ts";

type Mimic = NonNullable<RobotJoint["mimic"]>;

/** By joint the one that it follows: the first joint that a coupling gears leads the others. */
export function coupledJoints(
  couplings: readonly AssemblyCoupling[],
  joints: readonly RobotJoint[],
  dofJoints: RobotModel["dofJoints"],
  notes: string[],
): ReadonlyMap<string, Mimic> {
  const followed = new Map(joints.flatMap(({ name, mimic }) => (mimic ? [[name, mimic] as const] : [])));
  // A joint counts as following itself, so two gears of one coupling on the same joint are refused
  // too.
  const follows = (joint: string | undefined, leader: string): boolean => {
    for (let next = joint; next !== undefined; next = followed.get(next)?.joint) if (next === leader) return true;
    return false;
  };
  for (const { name, gears } of couplings) {
    const geared = Object.entries(gears).flatMap(([dof, ratio]) => {
      const carrier = dofJoints.get(dof);
      // A zero ratio is dropped here, since as the leader's it would become the divisor below.
      return carrier && ratio !== 0 ? [{ joint: carrier.joint, share: ratio * carrier.factor }] : [];
    });
    const [leader, ...followers] = geared;
    if (!leader || followers.length === 0) {
      notes.push(`Coupling "${name}" gears fewer than two exported joints: left out.`);
      continue;
    }
    for (const { joint, share } of followers) {
      const leaves = (why: string): unknown => notes.push(`Coupling "${name}": "${joint}" ${why}; left independent.`);
      // A leader's share of 2 and a follower's of -3 give the multiplier -1.5. A joint that the
      // leader itself depends on is refused, as it would close a loop that `follows` could walk
      // forever.
      if (followed.has(joint)) leaves("already follows another joint");
      else if (follows(leader.joint, joint)) leaves(`already leads "${leader.joint}"`);
      else followed.set(joint, { joint: leader.joint, multiplier: share / leader.share, offset: 0 });
    }
    const names = followers.map(({ joint }) => `"${joint}"`).join(", ");
    const verb = followers.length === 1 ? "follows" : "follow";
    notes.push(`Coupling "${name}" is exported as <mimic>: ${names} ${verb} "${leader.joint}".`);
  }
  return followed;
}
