import type { Assembly } from "../assembly/assembly-document.ts";
import { couplingDof, isSameDof, jointDofs, type AssemblyDof } from "../assembly/kinematics/dofs.ts";

import type { MotionStudy } from "./motion-study.ts";

/** Those of a suppressed joint come back with it. */
const lastingDofs = ({ joints, couplings }: Assembly): readonly AssemblyDof[] => [
  ...joints.flatMap((joint) => jointDofs({ ...joint, suppressed: false })),
  ...couplings.map(couplingDof),
];

/** Takes out the tracks of what an edit removes from the assembly: the next joint may get its id. */
export function pruneTracks(studies: readonly MotionStudy[], from: Assembly, to: Assembly): readonly MotionStudy[] {
  const kept = lastingDofs(to);
  const lost = new Set(
    lastingDofs(from)
      .filter((dof) => !kept.some((other) => isSameDof(other, dof)))
      .map(({ id }) => id),
  );
  if (!studies.some(({ tracks }) => tracks.some(({ dof }) => lost.has(dof)))) return studies;
  return studies.map((study) => ({ ...study, tracks: study.tracks.filter(({ dof }) => !lost.has(dof)) }));
}
