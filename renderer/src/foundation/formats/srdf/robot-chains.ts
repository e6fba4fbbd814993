import { groupBy } from "#foundation/basics/values/lists-by-key.ts";

import type { RobotJoint, RobotModel } from "../robots/robot-model.ts";

/** From the parent of the first joint that moves to a link on which nothing hangs. */
export interface RobotChain {
  readonly base: string;
  readonly tip: string;
  /** Only those that move by themselves, from the root outwards. */
  readonly joints: readonly string[];
}

const movesByItself = ({ type, mimic }: RobotJoint): boolean => type !== "fixed" && mimic === null;

/** One for each end of the robot that moves. */
export function robotChains({ joints, rootLink }: Pick<RobotModel, "joints" | "rootLink">): readonly RobotChain[] {
  const byParent = groupBy(joints, ({ parent }) => parent);
  const chains: RobotChain[] = [];
  const waiting: (readonly [link: string, path: readonly RobotJoint[]])[] = [[rootLink, []]];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    const [link, path] = next;
    const onwards = byParent.get(link) ?? [];
    const [first] = path;
    if (onwards.length === 0 && first) {
      chains.push({ base: first.parent, tip: link, joints: path.map(({ name }) => name) });
    }
    for (const joint of onwards.toReversed()) {
      waiting.push([joint.child, movesByItself(joint) ? [...path, joint] : path]);
    }
  }
  return chains;
}
