/*
 * Returns a copy of an assembly with new limits for one degree of freedom, which is either a
 * coupling or a joint's value, turn or travel; the given assembly isn't changed.
 */
import type { Assembly, Range } from "#foundation/model/assembly/assembly-document.ts";

import { MotionEditError } from "./motion-errors.ts";

export function setDofLimits(assembly: Assembly, dof: string, limits: Range): Assembly {
  // Written as a negation so that NaN is refused too, as well as equal limits.
  if (!(limits[0] < limits[1])) throw new MotionEditError("The lower limit must be below the upper one");
  const { joints, couplings } = assembly;
  const coupling = couplings.find(({ id }) => id === dof);
  if (coupling) return { ...assembly, couplings: couplings.with(couplings.indexOf(coupling), { ...coupling, limits }) };

  // "joint-2.travel" gives joint "joint-2" and key "travel"; a plain "joint-1" doesn't match, so
  // the whole id is the joint and the key is "value".
  const [, jointId = dof, key = "value"] = /^(.*)\.(turn|travel)$/u.exec(dof) ?? [];
  const joint = joints.find(({ id }) => id === jointId);
  if (!joint) throw new MotionEditError(`No joint or coupling for DOF "${dof}"`, "notFound");
  // A cylindrical joint needs turn or travel, any other kind takes neither. Both mismatches make
  // the two sides equal.
  if ((joint.kind === "cylindrical") === (key === "value")) {
    throw new MotionEditError(`"${dof}" is not a DOF of joint "${joint.id}"`, "notFound");
  }
  const limited = { ...joint, limits: { ...joint.limits, [key]: limits } };
  return { ...assembly, joints: joints.with(joints.indexOf(joint), limited) };
}
