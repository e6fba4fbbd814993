/*
 * Arranges the robot parts as one tree of links with a single root. Parts that hang on nothing are
 * the candidates for the root: a lone one becomes it, otherwise a base link is made that carries
 * them and the loose bodies. The other parts are then placed in passes, each as soon as its parent
 * is there, because a link takes its parent object and perhaps its origin from it.
 */
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import { countText } from "#foundation/basics/text/count-text.ts";
import type { AssemblyJoint } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";

import { RobotExportError } from "../robot-export-error.ts";

import type { RobotPart } from "./robot-parts.ts";

/** A link before it has its names. */
export interface PlacedLink {
  readonly key: string;
  readonly label: string;
  readonly bodyIds: readonly string[];
  /** Where its frame lies in the assembly. */
  readonly originMm: Vec3;
  /**
   * Null for the root alone.
   */
  readonly parent: PlacedLink | null;
  /** Without a joint it is fixed to its parent, for the reason that the joint is named after. */
  readonly joint: AssemblyJoint | "mount" | "fixed" | null;
}

/** Each after the one that it hangs on, the root first. */
export function placeLinks(
  parts: ReadonlyMap<string, RobotPart>,
  looseBodyIds: readonly string[],
  { assembly, axes }: AssemblyScene,
  notes: string[],
): readonly PlacedLink[] {
  // Without a grounded component this ends in "undefined", and the comparisons below are meant to
  // match no part.
  const grounded = `component:${assembly.components.find((component) => component.grounded)?.id}`;
  const free = [...parts.values()].filter(({ parentKey }) => parentKey === null);
  const [only, another] = free;
  // With no free part at all the base still becomes the root, so that parts that hang only on each
  // other end in the error below.
  const needsBase = !only || another !== undefined || looseBodyIds.length > 0;
  const root: PlacedLink = {
    ...(needsBase ? { key: "base", label: "base_link", bodyIds: looseBodyIds } : only),
    originMm: [0, 0, 0],
    parent: null,
    joint: null,
  };
  const placed = new Map([[root.key, root]]);
  if (looseBodyIds.length > 0) {
    const bodies = countText(looseBodyIds.length, "body", "bodies");
    notes.push(`${bodies} in no component ${looseBodyIds.length === 1 ? "is" : "are"} part of base_link.`);
  }
  // The grounded part comes first; the sort is stable, so the others keep their order.
  const mounted = needsBase ? free.toSorted((a, b) => Number(b.key === grounded) - Number(a.key === grounded)) : [];
  for (const { key, label, bodyIds } of mounted) {
    placed.set(key, { key, label, bodyIds, originMm: [0, 0, 0], parent: root, joint: "mount" });
    // Being fixed to the base is what grounding means, so it needs no note.
    if (key === grounded) continue;
    const how = "it is attached to base_link with a fixed joint (a robot description is one tree)";
    notes.push(`"${label}" has no joint to the rest: ${how}.`);
  }

  let waiting = [...parts.values()].filter(({ key }) => !placed.has(key));
  while (waiting.length > 0) {
    // The callback places links while it filters, so a child listed after its parent is placed in
    // the same pass. In the order C, B with B on the root and C on B, C waits for the second pass.
    const later = waiting.filter(({ key, label, bodyIds, parentKey, joint }) => {
      const parent = placed.get(parentKey ?? "");
      if (!parent) return true;
      const axis = joint && joint.kind !== "fixed" ? axes.axes.get(joint.id) : undefined;
      // The frame of a moving link lies on its joint axis; without an axis it shares the frame of
      // its parent.
      const originMm = axis?.origin ?? parent.originMm;
      placed.set(key, { key, label, bodyIds, originMm, parent, joint: joint ?? "fixed" });
      return false;
    });
    // A pass that places nothing would repeat forever: the parents of the rest are absent or wait
    // for each other.
    if (later.length === waiting.length) {
      const labels = later.map(({ label }) => label).join(", ");
      throw new RobotExportError(`Could not place ${labels} in the joint tree.`);
    }
    waiting = later;
  }
  // A map keeps the order of insertion, which puts parents before their children.
  return [...placed.values()];
}
