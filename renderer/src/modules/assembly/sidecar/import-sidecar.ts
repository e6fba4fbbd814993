/*
 * Decides which mates, couplings and poses of a sidecar can join the open assembly, and under
 * which ids. One `Progress` goes through the whole import and gathers the ids, parts, carriers and
 * notes. The order of the steps matters: mates enter the names of their motions in `dofIds`,
 * couplings look up their gears there and add their own names, and poses may then use both. An
 * entry that is refused leaves a note, and the import goes on with the next.
 */
import { fieldsOf } from "#foundation/basics/values/fields-of.ts";
import { isFiniteNumber, isRecord } from "#foundation/basics/values/value-tests.ts";
import type {
  Assembly,
  AssemblyCoupling,
  AssemblyPose,
  JointKind,
} from "#foundation/model/assembly/assembly-document.ts";
import { componentKey, componentRefKey } from "#foundation/model/assembly/component-ref.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { MAX_ELEMENTS, MAX_NAME } from "#foundation/model/assembly/validate-assembly.ts";

import { findPart, type SidecarModel, type SidecarPart } from "./find-part.ts";
import { mateMotion, type MateMotion } from "./mate-motion.ts";
import { rangeOf, textOf, type Fields, type ReadSidecar } from "./read-sidecar.ts";
import { screwCouplingName, sidecarLabelKey, sidecarSafeName } from "./sidecar-names.ts";

export interface ImportedJoint {
  readonly id: string;
  readonly name: string;
  readonly parent: SidecarPart;
  readonly child: SidecarPart;
  readonly motion: MateMotion;
}

/** All of it fits into the project file. */
export interface SidecarImport {
  /** In the order in which mates named them, also mates that were dropped. */
  readonly parts: readonly SidecarPart[];
  readonly joints: readonly ImportedJoint[];
  readonly couplings: readonly AssemblyCoupling[];
  readonly poses: readonly AssemblyPose[];
  readonly notes: readonly string[];
}

/** A part that moves or carries: the key of its component, or itself while it has none. */
type Link = string | SidecarPart;

/**
 * The helpers fill its maps, set and list as they go; the model and the assembly stay as they were
 * at the start.
 */
interface Progress {
  readonly model: SidecarModel;
  readonly assembly: Assembly;
  /** What each part moves on. */
  readonly parents: Map<Link, Link>;
  /** By the key of their label. */
  readonly parts: Map<string, SidecarPart>;
  /**
   * Joints and couplings share this set, because pose values refer to either by id alone.
   */
  readonly takenIds: Set<string>;
  /** By the name that the sidecar has for them. */
  readonly dofIds: Map<string, string>;
  readonly notes: string[];
}

/**
 * Screws are missing here on purpose: they arrive as cylindrical mates, and `jointOf` changes the
 * kind when a coupling asks for it.
 */
const JOINT_KINDS = new Map<string, JointKind>([
  ["fastened", "fixed"],
  ["revolute", "revolute"],
  ["slider", "slider"],
  ["cylindrical", "cylindrical"],
]);

/** Changes nothing. Whatever can't be taken over becomes a note. */
export function importSidecar(sidecar: ReadSidecar, model: SidecarModel): SidecarImport {
  const { assembly } = model.context.assemblyDocument;
  const progress: Progress = {
    model,
    assembly,
    parents: new Map(assembly.joints.map(({ parent, child }) => [componentRefKey(child), componentRefKey(parent)])),
    parts: new Map(),
    takenIds: new Set([...assembly.joints, ...assembly.couplings].map(({ id }) => id)),
    dofIds: new Map(),
    notes: [...sidecar.notes],
  };
  // Found before the mates are read, since a mate must know whether it is a screw. These couplings
  // become part of their joint and are not imported as couplings.
  const screws = new Map(sidecar.couplings.map(screwOf).filter((screw) => screw !== null));
  const joints = importMates(sidecar.mates, screws, progress);
  const couplings = importCouplings(
    sidecar.couplings.filter((coupling) => !screwOf(coupling)),
    progress,
  );
  const poses = importPoses(sidecar.poses, progress);
  return { parts: [...progress.parts.values()], joints, couplings, poses, notes: progress.notes };
}

/** The mate that a coupling makes a screw of, with its travel for each degree. */
function screwOf({ name, gears }: Fields): readonly [mate: string, travel: number] | null {
  // Cuts as many characters as the suffix has, so "m_screw" gives "m". A name with another ending
  // is cut too, but fails the comparison below. With the gears {"m.turn": 1, "m.travel": 0.5} the
  // answer is ["m", 0.5].
  const mate = textOf(name).slice(0, -screwCouplingName("").length);
  const { [`${mate}.turn`]: turn, [`${mate}.travel`]: travel, ...others } = fieldsOf(gears);
  const isScrew = name === screwCouplingName(mate) && turn === 1 && Object.keys(others).length === 0;
  return isScrew && isFiniteNumber(travel) ? [mate, travel] : null;
}

function allocateId({ takenIds }: Progress, name: string): string {
  // At most 56 characters of the name are kept, and a number follows when that id is taken: hinge,
  // hinge-2, hinge-3.
  const base = sidecarSafeName(name).slice(0, 56);
  let id = base;
  for (let number = 2; takenIds.has(id); number += 1) id = `${base}-${number}`;
  takenIds.add(id);
  return id;
}

/** Why the project file could not hold one more element of that name. */
function excess({ assembly }: Progress, list: keyof Assembly, added: number, name: string): string | null {
  if (name.length > MAX_NAME) return `its name is longer than ${MAX_NAME} characters`;
  // `added` counts what this import has already accepted, which is not in the assembly yet. With
  // room for 500 poses and none in the project, the 501st is refused.
  return assembly[list].length + added < MAX_ELEMENTS[list]
    ? null
    : `a project holds at most ${MAX_ELEMENTS[list]} ${list}`;
}

function partOf({ model, parts }: Progress, label: string): SidecarPart | null {
  const key = sidecarLabelKey(label);
  const part = parts.get(key) ?? findPart(model, label);
  // Remembered so that labels with the same key give the same object; `jointOf` and `linkOf`
  // compare parts by identity.
  if (part) parts.set(key, part);
  return part;
}

/**
 * One component can be found by its own name and by that of its folder, as two objects. Its key
 * makes them the same link.
 */
const linkOf = (part: SidecarPart): Link => (part.componentId === undefined ? part : componentKey(part.componentId));

/** Takes the joint into the tree, or tells why it has no place there. */
function hang({ parents }: Progress, { parent, child }: ImportedJoint): string | null {
  const [carrier, moved] = [linkOf(parent), linkOf(child)];
  // A part hangs on one joint at most, and the joints already in the project count too. This keeps
  // the joints a tree.
  if (parents.has(moved)) return "its part already moves on a joint";
  const above = new Set([carrier]);
  // A set also visits what is added during the loop, so this climbs from the carrier to the root.
  // A part without a parent adds itself again, which ends the climb. If b carries a, hanging b on
  // a finds a and then b above, and is refused.
  for (const link of above) above.add(parents.get(link) ?? link);
  if (above.has(moved)) return "it closes a cycle: a component cannot carry its own parent";
  parents.set(moved, carrier);
  return null;
}

function importMates(
  mates: readonly Fields[],
  screws: ReadonlyMap<string, number>,
  progress: Progress,
): readonly ImportedJoint[] {
  const joints: ImportedJoint[] = [];
  for (const mate of mates) {
    const name = textOf(mate.name);
    // The limits are tested first, so that a mate refused for them looks up no part and takes no
    // id.
    const joint = excess(progress, "joints", joints.length, name) ?? jointOf(mate, name, screws.get(name), progress);
    const refusal = typeof joint === "string" ? joint : hang(progress, joint);
    if (typeof joint === "string" || refusal !== null) {
      progress.notes.push(`mate "${name}": ${refusal}`);
      continue;
    }
    joints.push(joint);
    const { id, motion } = joint;
    // A cylindrical joint has two values: for a mate "rod" with the id "rod-2", "rod.turn" leads
    // to "rod-2.turn". Other kinds have one value, under the plain name.
    const suffixes = motion.kind === "cylindrical" ? [".turn", ".travel"] : [""];
    for (const suffix of suffixes) progress.dofIds.set(name + suffix, id + suffix);
    // The coupling of a screw is not imported, so its name has to lead to the joint itself.
    if (motion.kind === "screw") progress.dofIds.set(screwCouplingName(name), id);
  }
  return joints;
}

/** Or why there is none. */
function jointOf(mate: Fields, name: string, travel: number | undefined, progress: Progress): ImportedJoint | string {
  const kind = JOINT_KINDS.get(textOf(mate.kind));
  if (name === "" || !kind) return `kind "${textOf(mate.kind)}" not imported`;
  // Both are looked up before either is tested: a part that was found stays in `parts`, even if
  // the mate is dropped.
  const [parent, child] = [partOf(progress, textOf(mate.parent)), partOf(progress, textOf(mate.child))];
  if (!parent || !child) return `no component, folder or body named ${textOf(parent ? mate.child : mate.parent)}`;
  if (parent === child) return "it joins a part to itself";
  const id = allocateId(progress, name);
  const isScrew = kind === "cylindrical" && travel !== undefined;
  // The child's bodies come first, so that its face wins among equally narrow ones.
  const motion = mateMotion(mate, isScrew ? "screw" : kind, travel ?? 0, [...child.bodies, ...parent.bodies]);
  return typeof motion === "string" ? motion : { id, name, parent, child, motion };
}

/** By the ids that they have here; `owner` begins the notes about the others. */
function knownValues(
  given: Fields,
  isUsable: (value: number) => boolean,
  owner: string,
  progress: Progress,
): DofValues {
  const kept = new Map<string, number>();
  for (const [name, value] of Object.entries(given)) {
    // Only names from this import are known here; a joint that was in the project before can't be
    // reached by its name.
    const id = progress.dofIds.get(name);
    if (id !== undefined && isFiniteNumber(value) && isUsable(value)) kept.set(id, value);
    else progress.notes.push(`${owner}: "${name}" not imported`);
  }
  return Object.fromEntries(kept);
}

function importCouplings(given: readonly Fields[], progress: Progress): readonly AssemblyCoupling[] {
  const couplings: AssemblyCoupling[] = [];
  for (const coupling of given) {
    const name = textOf(coupling.name);
    const owner = `coupling "${name}"`;
    const gears = knownValues(fieldsOf(coupling.gears), (ratio) => ratio !== 0, owner, progress);
    // Without a usable gear there is nothing to couple, and the gears that were refused have left
    // their notes.
    if (Object.keys(gears).length === 0) continue;
    const refusal = excess(progress, "couplings", couplings.length, name);
    if (refusal) {
      progress.notes.push(`${owner}: ${refusal}`);
      continue;
    }
    const id = allocateId(progress, name || "coupling");
    const limits = rangeOf(coupling.limits);
    // Entered after the gears were looked up, so that later couplings and poses can refer to this
    // one.
    progress.dofIds.set(name, id);
    couplings.push({ id, name: name || id, gears, ...(limits && { limits }) });
  }
  return couplings;
}

function importPoses(given: Fields, progress: Progress): readonly AssemblyPose[] {
  const poses: AssemblyPose[] = [];
  // A copy, since ids of poses are needed in this step alone.
  const takenIds = new Set([...progress.takenIds, ...progress.assembly.poses.map(({ id }) => id)]);
  for (const [name, values] of Object.entries(given)) {
    if (!isRecord(values)) continue;
    const owner = `pose "${name}"`;
    const refusal = excess(progress, "poses", poses.length, name);
    if (refusal) {
      progress.notes.push(`${owner}: ${refusal}`);
      continue;
    }
    // Counts on from the poses there are: with two in the project, the first new one tries pose-3
    // and moves up while that is taken.
    let number = progress.assembly.poses.length + poses.length + 1;
    while (takenIds.has(`pose-${number}`)) number += 1;
    takenIds.add(`pose-${number}`);
    // A pose is kept even when none of its values could be used; it is then empty.
    poses.push({ id: `pose-${number}`, name, values: knownValues(values, () => true, owner, progress) });
  }
  return poses;
}
