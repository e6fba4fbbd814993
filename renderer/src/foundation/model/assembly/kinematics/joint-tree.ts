import type { AssemblyJoint } from "../assembly-document.ts";
import { componentRefKey } from "../component-ref.ts";

export interface TreeJoint {
  readonly joint: AssemblyJoint;
  /** The keys of the two parts. */
  readonly parent: string;
  readonly child: string;
}

const known = new WeakMap<readonly AssemblyJoint[], ReadonlyMap<string, TreeJoint>>();

/** By part the joint that moves it, which is the first that could; a parent's stands before those of its children. */
export function jointTree(joints: readonly AssemblyJoint[]): ReadonlyMap<string, TreeJoint> {
  const remembered = known.get(joints);
  if (remembered) return remembered;
  const unplaced = new Map<string, TreeJoint>();
  for (const joint of joints) {
    const child = componentRefKey(joint.child);
    if (joint.suppressed || unplaced.has(child)) continue;
    unplaced.set(child, { joint, child, parent: componentRefKey(joint.parent) });
  }
  const tree = new Map<string, TreeJoint>();
  for (const first of unplaced.values()) {
    const upwards: TreeJoint[] = [];
    for (let link: TreeJoint | undefined = first; link; link = unplaced.get(link.parent)) {
      unplaced.delete(link.child);
      upwards.push(link);
    }
    for (const link of upwards.toReversed()) tree.set(link.child, link);
  }
  known.set(joints, tree);
  return tree;
}
