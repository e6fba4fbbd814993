import type { Assembly, ComponentRef } from "#foundation/model/assembly/assembly-document.ts";
import { reversedAxis } from "#foundation/model/assembly/axes/placed-axis.ts";
import { componentKey, componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { AssemblyEditError } from "#foundation/model/assembly/edit-error.ts";
import { addJoint, type NewJoint } from "#foundation/model/assembly/edits/joints.ts";
import { jointTree } from "#foundation/model/assembly/kinematics/joint-tree.ts";

/** The same movement, counted the same way, but it is the other part that moves. */
const turnedRound = <Joint extends NewJoint>({ parent, child, lastAxis, ...joint }: Joint) => ({
  ...joint,
  parent: child,
  child: parent,
  ...(lastAxis && { lastAxis: reversedAxis(lastAxis) }),
});

/**
 * A part turns about one pin only. Further pins turn in it instead, as a car's second axle does. Where these move already,
 * as the leaves of a hinge do that are screwed to a wall and a door, what the part moves on moves with it instead. What
 * is refused all the same is left out. Screws count for more than pins, and these for more than sides that touch. Not
 * committed.
 */
export function addSuggestedJoints(
  given: Assembly,
  suggestions: readonly NewJoint[],
): { readonly assembly: Assembly; readonly created: readonly string[] } {
  let assembly = given;
  const createdIds = () => assembly.joints.slice(given.joints.length).map(({ id }) => id);
  const isRefused = (joint: NewJoint): boolean => {
    try {
      ({ assembly } = addJoint(assembly, joint));
      return false;
    } catch (error) {
      if (!(error instanceof AssemblyEditError)) throw error;
      return true;
    }
  };
  const isRefusedFromRoot = (joint: NewJoint): boolean => {
    const before = assembly;
    assembly = withRoot(assembly, joint.child, createdIds());
    const isStillRefused = isRefused(joint);
    if (isStillRefused) assembly = before;
    return isStillRefused;
  };
  const addEitherWay = (joints: readonly NewJoint[]): void =>
    joints
      .filter(isRefused)
      .filter((joint) => isRefused(turnedRound(joint)))
      .filter(isRefusedFromRoot)
      .forEach((joint) => isRefusedFromRoot(turnedRound(joint)));
  addEitherWay(suggestions.filter(({ kind }) => kind === "fixed"));
  addEitherWay(suggestions.filter(({ kind }) => kind !== "fixed" && kind !== "slider"));
  suggestions.filter(({ kind }) => kind === "slider").forEach(isRefused);
  return { assembly, created: createdIds() };
}

/** Turns these joints round until none moves the part. As it is when others are in the way, or the ground would move. */
function withRoot(assembly: Assembly, part: ComponentRef, joints: readonly string[]): Assembly {
  const tree = jointTree(assembly.joints);
  const turned = new Set<string>();
  let root = componentRefKey(part);
  for (let link = tree.get(root); link; link = tree.get(root)) {
    if (!joints.includes(link.joint.id)) return assembly;
    turned.add(link.joint.id);
    root = link.parent;
  }
  if (assembly.components.some(({ id, grounded }) => grounded && componentKey(id) === root)) return assembly;
  return { ...assembly, joints: assembly.joints.map((joint) => (turned.has(joint.id) ? turnedRound(joint) : joint)) };
}
