import type { RobotModel } from "../robots/robot-model.ts";
import { makeXmlElement, writeXmlDocument } from "../xml/write-xml.ts";

import { robotChains } from "./robot-chains.ts";

/** Two links that need not be checked against each other, and why. */
export interface DisabledPair {
  readonly link1: string;
  readonly link2: string;
  readonly reason: "Adjacent" | "Default" | "Never";
}

/** What MoveIt wants to know beside the URDF: what moves together, the saved poses, and where nothing can collide. */
export function writeSrdf(model: RobotModel, pairs: readonly DisabledPair[], header?: string): string {
  const chains = robotChains(model);
  const groups = chains.map((chain, index) => ({
    name: chains.length === 1 ? "arm" : `chain_${index + 1}_${chain.tip}`,
    chain,
  }));
  const states = model.poses.flatMap((pose) =>
    groups
      .filter(({ chain }) => chain.joints.some((joint) => pose.values.has(joint)))
      .map(({ name: group, chain }) => {
        const name = groups.length === 1 ? pose.name : `${pose.name}_${group}`;
        const values = chain.joints.map((joint) =>
          makeXmlElement("joint", { name: joint, value: pose.values.get(joint) ?? 0 }),
        );
        return makeXmlElement("group_state", { name, group }, values);
      }),
  );
  const root = makeXmlElement("robot", { name: model.name }, [
    ...groups.map(({ name, chain: { base, tip } }) =>
      makeXmlElement("group", { name }, [makeXmlElement("chain", { base_link: base, tip_link: tip })]),
    ),
    ...states,
    ...pairs.map((pair) => makeXmlElement("disable_collisions", { ...pair })),
  ]);
  return writeXmlDocument(root, header);
}
