/*
 * Turns an assembly into the record of its kinematics that accompanies a STEP file. Joints that
 * are not suppressed become mates, screws and the assembly's own couplings become couplings, and
 * poses are rewritten so that their keys use the same names as those mates and couplings. The
 * record carries a hash of the STEP bytes, so those bytes have to exist before it can be made.
 * sidecarText turns the finished record into JSON, while sidecarStepNames supplies the body names
 * for the STEP side.
 */
import { sha256Hex } from "#foundation/basics/bytes/sha256.ts";
import { roundTo } from "#foundation/basics/math/round-to.ts";
import type { Vec3 } from "#foundation/basics/math/vec3.ts";
import type {
  AssemblyJoint,
  ComponentRef,
  JointLimits,
  Range,
  ResolvedAxis,
} from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { componentRefLabel } from "#foundation/model/assembly/component-ref.ts";
import type { DofValues } from "#foundation/model/assembly/kinematics/dof-values.ts";
import { couplingLimits } from "#foundation/model/assembly/kinematics/dofs.ts";
import { partBodyIds } from "#foundation/model/assembly/part-boxes.ts";

import { screwCouplingName, SIDECAR_SCHEMA_VERSION, sidecarPartLabel, sidecarSafeName } from "./sidecar-names.ts";

interface SidecarMate {
  readonly name: string;
  readonly kind: "fastened" | "revolute" | "slider" | "cylindrical";
  readonly parent: string;
  readonly child: string;
  readonly axis: { readonly origin?: Vec3; readonly dir?: Vec3 };
  readonly limits: JointLimits;
}

interface SidecarCoupling {
  readonly name: string;
  readonly gears: DofValues;
  readonly limits: Range;
}

/** The kinematics of a text-to-cad project, which lie beside its STEP file. */
export interface TextToCadSidecar {
  readonly schemaVersion: typeof SIDECAR_SCHEMA_VERSION;
  /** SHA-256 of the STEP file. */
  readonly documentHash: string;
  readonly kinematics: {
    readonly couplings?: readonly SidecarCoupling[];
    readonly mates: readonly SidecarMate[];
    readonly poses?: Readonly<Record<string, DofValues>>;
  };
}

/**
 * A screw has no kind of its own here: it goes out as a cylindrical mate, and the coupling from
 * screwCoupling ties its turn to its travel.
 */
const MATE_KINDS = {
  fixed: "fastened",
  revolute: "revolute",
  slider: "slider",
  cylindrical: "cylindrical",
  screw: "cylindrical",
} as const;

/** What the bodies are called in the STEP file: the name of their part, by which its readers find what a label means. */
export function sidecarStepNames(scene: AssemblyScene, names: Readonly<Record<string, string>>) {
  const parts = scene.assembly.components.flatMap(({ id: componentId, name }) =>
    partBodyIds(scene, { kind: "component", componentId }).map((bodyId) => [bodyId, name] as const),
  );
  // The component names are spread last, so they replace an entry of `names` for the same body;
  // bodies outside the components keep theirs.
  return { ...names, ...Object.fromEntries(parts) };
}

/** `step` holds the very bytes that are saved: no two exports are alike, since they tell their time. */
export async function writeSidecar(
  { assembly, axes, instanceNames }: AssemblyScene,
  step: Uint8Array,
  nameOf = (ref: ComponentRef): string => componentRefLabel(assembly, ref, instanceNames),
): Promise<TextToCadSidecar> {
  const joints = assembly.joints.filter(({ suppressed }) => !suppressed);
  const mates = joints.map((joint) => ({
    name: sidecarSafeName(joint.id),
    kind: MATE_KINDS[joint.kind],
    parent: sidecarPartLabel(nameOf(joint.parent)),
    child: sidecarPartLabel(nameOf(joint.child)),
    axis: mateAxis(joint.kind === "fixed" ? undefined : axes.axes.get(joint.id)),
    limits: mateLimits(joint),
  }));
  const named = (values: DofValues): DofValues =>
    Object.fromEntries(Object.entries(values).map(([id, value]) => [sidecarDofName(assembly.joints, id), value]));
  const couplings = [
    ...joints.filter(({ kind }) => kind === "screw").map(screwCoupling),
    ...assembly.couplings.map((coupling) => ({
      name: sidecarSafeName(coupling.id),
      gears: named(coupling.gears),
      limits: couplingLimits(coupling),
    })),
  ];
  const poses = Object.fromEntries(assembly.poses.map(({ name, values }) => [name, named(values)]));
  // Couplings and poses are left out when there are none, while `mates` is written even as an
  // empty list.
  return {
    schemaVersion: SIDECAR_SCHEMA_VERSION,
    documentHash: await sha256Hex(step.slice()),
    kinematics: { ...(couplings.length > 0 && { couplings }), mates, ...(assembly.poses.length > 0 && { poses }) },
  };
}

export const sidecarText = (sidecar: TextToCadSidecar): string => `${JSON.stringify(sidecar, null, 2)}\n`;

const rounded = ([x, y, z]: Vec3): Vec3 => [roundTo(x, 9), roundTo(y, 9), roundTo(z, 9)];

/**
 * A fixed joint, and one whose axis was not resolved, gets an empty record instead of a made-up
 * axis.
 */
const mateAxis = (axis: ResolvedAxis | undefined): SidecarMate["axis"] =>
  axis ? { origin: rounded(axis.origin), dir: rounded(axis.direction) } : {};

/**
 * A cylindrical joint has a range for each of its two motions, the others have one in `value`. For
 * a screw that range counts the turn, so [0, 720] goes out as { turn: [0, 720] }. Limits that are
 * not set leave their key out.
 */
function mateLimits({ kind, limits: { value, turn, travel } = {} }: AssemblyJoint): JointLimits {
  if (kind === "cylindrical") return { ...(turn && { turn }), ...(travel && { travel }) };
  if (kind === "fixed" || !value) return {};
  return kind === "screw" ? { turn: value } : { value };
}

/**
 * One unit of the coupling is one degree of turn, and the travel follows by lead / 360. With a
 * lead of 8, a value of 90 turns the mate by 90 and moves it by 2, or by -2 for a left-hand screw.
 * Without limits the range is ten turns either way.
 */
function screwCoupling({ id, lead = 0, hand, limits }: AssemblyJoint): SidecarCoupling {
  const mate = sidecarSafeName(id);
  return {
    name: screwCouplingName(mate),
    gears: { [`${mate}.turn`]: 1, [`${mate}.travel`]: (hand === "left" ? -lead : lead) / 360 },
    limits: limits?.value ?? [-3600, 3600],
  };
}

/**
 * Must give the very names that writeSidecar gives. For a cylindrical joint "j1.turn" keeps its
 * ending behind the safe joint name; a screw answers to its coupling, so its ending is dropped. An
 * id that starts with no joint's id, such as that of a coupling, is made safe as a whole.
 */
function sidecarDofName(joints: readonly AssemblyJoint[], dofId: string): string {
  const [jointId = "", ...motion] = dofId.split(".");
  const joint = joints.find(({ id }) => id === jointId);
  if (!joint) return sidecarSafeName(dofId);
  const mate = sidecarSafeName(jointId);
  return joint.kind === "screw" ? screwCouplingName(mate) : [mate, ...motion].join(".");
}
