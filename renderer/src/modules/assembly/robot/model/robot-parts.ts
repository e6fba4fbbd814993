/*
 * Decides which components and placed copies become links, which bodies each carries and what it
 * hangs on. Bodies are first shared out among the parts, then parts and joints with nothing to
 * export drop out, and only the joints that are left must have an axis. A part takes its parent
 * from its joint, or else from the nearest exported part whose folder encloses it. Parts with
 * neither keep a null parent and are left for the placing of links to attach.
 */
import type { AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import { movingBodies, type AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { componentRefLabel, parseComponentRefKey } from "#foundation/model/assembly/component-ref.ts";
import { jointTree, type TreeJoint } from "#foundation/model/assembly/kinematics/joint-tree.ts";
import { stopsMotion } from "#foundation/model/assembly/kinematics/validate-joint-tree.ts";

import { RobotExportError } from "../robot-export-error.ts";

/** A component or a placed copy that becomes a link. */
export interface RobotPart {
  readonly key: string;
  readonly label: string;
  /** None for one that moves only what it carries. */
  readonly bodyIds: readonly string[];
  /** What it hangs on: by a joint, or because its folder lies in that part's. */
  readonly parentKey: string | null;
  /**
   * Null for a part that is held by its folder alone, or by nothing.
   */
  readonly joint: AssemblyJoint | null;
}

/** In the order of the assembly. Fails when the joints make no tree, or an axis is gone. */
export function findRobotParts(
  scene: AssemblyScene,
  exported: { has(bodyId: string): boolean },
  notes: string[],
): ReadonlyMap<string, RobotPart> {
  const { assembly, membership, instanceNames } = scene;
  // Turned round, from the carrying part to its bodies into from a body to the part it rides on.
  const riding = new Map([...scene.riders].flatMap(([key, ids]) => ids.map((id) => [id, key] as const)));
  const owned = new Map(
    [...membership.bodies.keys()].map((key) => {
      // A body that rides on another part is left to that part, so that it isn't exported twice
      // and doesn't count twice in the mass.
      const ids = movingBodies(scene, key).filter((id) => exported.has(id) && (riding.get(id) ?? key) === key);
      return [key, ids];
    }),
  );
  const tree = jointTree(assembly.joints);
  const present = presentParts(owned, tree, membership.carriedBy);
  // Must come after `present` is known, and before the axes are checked: a joint that is left out
  // may lack its axis.
  const joints = new Map([...tree].filter(([, joint]) => isKept(joint, present, notes)));
  for (const { name } of assembly.joints.filter(({ suppressed }) => suppressed)) {
    notes.push(`Joint "${name}" is suppressed: its part is attached fixed.`);
  }
  refuseBrokenJoints(scene, [...joints.values()]);

  return new Map(
    [...present].map((key) => {
      // The defaults apply only to a part without a kept joint, so a joint takes precedence over
      // the folder. A part whose joint was left out falls back to its folder in the same way.
      const { joint = null, parent: parentKey = carrierOf(key, present, membership.carriedBy) } = joints.get(key) ?? {};
      const ref = parseComponentRefKey(key);
      const label = ref ? componentRefLabel(assembly, ref, instanceNames) : key;
      return [key, { key, label, bodyIds: owned.get(key) ?? [], parentKey, joint }];
    }),
  );
}

/** Those with bodies, and those without that a joint moves together with the parts in their folders. */
function presentParts(
  owned: ReadonlyMap<string, readonly string[]>,
  tree: ReadonlyMap<string, TreeJoint>,
  carriedBy: ReadonlyMap<string, string>,
): ReadonlySet<string> {
  // Both ends count, since a part without bodies may be moved itself or be what another part moves
  // on.
  const joined = new Set([...tree.values()].flatMap(({ parent, child }) => [parent, child]));
  const carrying = new Set<string>();
  for (const [key, bodies] of owned) {
    let carrier = bodies.length > 0 ? carriedBy.get(key) : undefined;
    // Stops at a carrier that is already marked, because those around it were marked with it. This
    // also ends the walk if folders should enclose each other.
    while (carrier !== undefined && !carrying.has(carrier)) {
      carrying.add(carrier);
      carrier = carriedBy.get(carrier);
    }
  }
  // A folder without bodies and without a joint becomes no link; the parts in it hang on the next
  // one further out.
  const isPresent = ([key, bodies]: readonly [string, readonly string[]]): boolean =>
    bodies.length > 0 || (carrying.has(key) && joined.has(key));
  return new Set([...owned].filter(isPresent).map(([key]) => key));
}

/** The nearest one around the part. */
function carrierOf(key: string, present: ReadonlySet<string>, carriedBy: ReadonlyMap<string, string>): string | null {
  // Remembers the carriers passed, so that a circle of them ends in null and not in an endless
  // loop.
  const met = new Set<string>();
  let carrier = carriedBy.get(key);
  // If a part lies in "inner", which is not exported, and that in "outer", which is, the result is
  // "outer".
  while (carrier !== undefined && !present.has(carrier) && !met.has(carrier)) {
    met.add(carrier);
    carrier = carriedBy.get(carrier);
  }
  return carrier !== undefined && present.has(carrier) ? carrier : null;
}

function isKept({ joint, parent, child }: TreeJoint, present: ReadonlySet<string>, notes: string[]): boolean {
  if (present.has(child) && present.has(parent)) return true;
  // When both parts are absent, the moving one is named.
  const why = present.has(child) ? "the part it moves on has no bodies" : "its moving part has no bodies";
  notes.push(`Joint "${joint.name}" is left out: ${why} to export.`);
  return false;
}

function refuseBrokenJoints({ axes, problems }: AssemblyScene, joints: readonly TreeJoint[]): void {
  // These problems are those of the whole assembly, so one at a joint that was left out refuses
  // the export as well.
  const broken = problems.filter(stopsMotion).map(({ message }) => message);
  if (broken.length > 0) {
    throw new RobotExportError(`The joints do not form a tree: ${broken.join("; ")}`, {
      hint: "A robot description is a tree of links: give every part one parent joint (closed loops are not supported).",
    });
  }
  // A fixed joint needs no axis: its link takes over the frame of its parent.
  const lost = joints.map(({ joint }) => joint).filter(({ id, kind }) => kind !== "fixed" && !axes.axes.has(id));
  if (lost.length === 0) return;
  const names = lost.map(({ name }) => `"${name}"`).join(", ");
  throw new RobotExportError(`The axis of ${names} does not resolve (its face or edge is gone).`, {
    hint: "Fix the joint axis (joint.edit axis) first; assembly.get lists missingAxes.",
    details: { joints: lost.map(({ id }) => id) },
  });
}
