import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { assemblyDofs, type AssemblyDof } from "#foundation/model/assembly/kinematics/dofs.ts";

const SEED = 24_301;

/** A linear congruential generator: the same assembly always gets the same poses. */
function seededRandom(): () => number {
  let state = SEED;
  return () => {
    state = (Math.imul(state, 1_664_525) + 1_013_904_223) >>> 0;
    return state / 2 ** 32;
  };
}

/** A whole turn without limits. What slides without limits stays. */
const rangeOf = ({ limits, unit }: AssemblyDof): readonly [number, number] =>
  limits ?? (unit === "deg" ? [-180, 180] : [0, 0]);

/** At rest, then each joint at its ends and in its middle, then all together, and some at random. */
export function sampleCollisionPoses(assembly: Assembly, randomSamples: number): readonly DofValues[] {
  const dofs = assemblyDofs(assembly)
    .filter(({ kind }) => kind !== "coupling")
    .map((dof) => ({ id: dof.id, range: rangeOf(dof) }));
  const single = dofs.flatMap(({ id, range: [low, high] }) =>
    [low, (low + high) / 2, high].filter((value) => value !== 0).map((value) => ({ [id]: value })),
  );
  const allAt = (shareOf: () => number): DofValues =>
    Object.fromEntries(dofs.map(({ id, range: [low, high] }) => [id, low + (high - low) * shareOf()]));
  const ends = dofs.length > 1 ? [0, 1].map((share) => allAt(() => share)) : [];
  const random = seededRandom();
  const scattered = Array.from({ length: dofs.length > 0 ? randomSamples : 0 }, () => allAt(random));
  return [{}, ...single, ...ends, ...scattered];
}
