import { HELPER_MASS } from "#foundation/formats/robots/link-elements.ts";
import type { RobotJoint, RobotLink, RobotModel, RobotPose } from "#foundation/formats/robots/robot-model.ts";
import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { clampDofValues, dofValue } from "#foundation/model/assembly/kinematics/dof-values.ts";
import type { ResultBody } from "#foundation/model/evaluation/result-body.ts";

import { sanitizeRobotName, uniqueRobotName } from "../robot-names.ts";

import { fixedPiece, jointAxis, motionPieces, offsetInMetres, type MotionContext } from "./assembly-joints.ts";
import { coupledJoints } from "./couplings.ts";
import { linkMass } from "./link-mass.ts";
import { nameLinks, type LinkNames } from "./name-links.ts";
import { placeLinks, type PlacedLink } from "./place-links.ts";
import { findRobotParts } from "./robot-parts.ts";

export interface RobotModelInput {
  readonly scene: AssemblyScene;
  /** With the meshes that the package writes. */
  readonly bodies: readonly ResultBody[];
  /** In g/cm³. */
  readonly densityOf: (body: ResultBody) => number;
  readonly robotName: string;
  /** What the motors can do; nothing in the project tells. */
  readonly effort?: number | undefined;
  readonly velocity?: number | undefined;
  /** In millimetres each way, for sliding joints without limits. */
  readonly unlimitedTravel?: number | undefined;
}

/** Fails with a `RobotExportError`; what can't be carried over as it is becomes a note instead. */
export function buildRobotModel(input: RobotModelInput): RobotModel {
  const { scene, bodies, robotName, effort = 1, velocity = 1, unlimitedTravel } = input;
  const notes: string[] = [];
  if (input.effort === undefined || input.velocity === undefined) {
    const values = `effort ${effort}, velocity ${velocity}`;
    const remedy = "VovaroVAD does not model motors — pass effort and velocity, or edit the file.";
    notes.push(`Actuator limits are placeholders (${values}): ${remedy}`);
  }
  const bodiesById = new Map(bodies.map((body) => [body.id, body]));
  const parts = findRobotParts(scene, bodiesById, notes);
  const linked = new Set([...parts.values()].flatMap(({ bodyIds }) => bodyIds));
  const looseBodyIds = [...bodiesById.keys()].filter((id) => !linked.has(id));
  const placed = placeLinks(parts, looseBodyIds, scene, notes);

  // Gazebo refuses a joint that is called like a link, so all links come first.
  const used = new Set<string>();
  const named = nameLinks(placed, used);
  const names = new Map(named);
  const context: MotionContext = { unlimitedTravel, name: (wanted) => uniqueRobotName(wanted, used), notes };
  const pieces = named.flatMap(([link, linkNames]) => jointPieces(link, linkNames, context, names, scene));
  const joints = pieces.map(({ joint }): RobotJoint => ({ ...joint, effort, velocity }));
  const dofJoints = new Map(
    pieces.flatMap(({ joint, factor }) =>
      joint.source?.dof && factor !== null ? [[joint.source.dof, { joint: joint.name, factor }] as const] : [],
    ),
  );
  const mimics = coupledJoints(scene.assembly.couplings, joints, dofJoints, notes);
  return {
    name: sanitizeRobotName(robotName, "robot"),
    links: named.flatMap(([link, linkNames]) => linksOf(link, linkNames, bodiesById, input.densityOf)),
    joints: joints.map((joint) => Object.assign(joint, { mimic: mimics.get(joint.name) ?? null })),
    rootLink: named[0]?.[1].name ?? "",
    dofJoints,
    poses: robotPoses(scene.assembly, mimics, dofJoints, notes),
    notes,
  };
}

/** The link itself, after the helper that carries it. */
function linksOf(
  { key, bodyIds, originMm, joint }: PlacedLink,
  { name, helper }: LinkNames,
  bodiesById: ReadonlyMap<string, ResultBody>,
  densityOf: RobotModelInput["densityOf"],
): readonly RobotLink[] {
  const bodies = bodyIds.flatMap((id) => bodiesById.get(id) ?? []);
  // One that only carries others would be dropped with them.
  const moves = typeof joint === "object" && joint !== null && joint.kind !== "fixed";
  const mass = linkMass(bodies, originMm, densityOf) ?? (moves ? HELPER_MASS : null);
  const link = { name, key, bodyIds, originMm, color: bodies[0]?.color ?? null, mass };
  if (helper === null || typeof joint !== "object") return [link];
  const helperKey = `helper:${joint?.id}`;
  return [{ name: helper, key: helperKey, bodyIds: [], originMm, color: null, mass: null, helper: true }, link];
}

interface JointPiece {
  readonly joint: Omit<RobotJoint, "effort" | "velocity">;
  /** What the values of its degree of freedom are multiplied with; null when another joint carries that. */
  readonly factor: number | null;
}

/** One joint or two between the link and the one that it hangs on. */
function jointPieces(
  { originMm, parent, joint }: PlacedLink,
  { name, helper }: LinkNames,
  context: MotionContext,
  names: ReadonlyMap<PlacedLink, LinkNames>,
  { axes }: AssemblyScene,
): readonly JointPiece[] {
  if (!parent || !joint) return [];
  const isAdded = typeof joint === "string";
  const direction = isAdded ? undefined : axes.axes.get(joint.id)?.direction;
  const pieces = isAdded ? [fixedPiece(context.name(`${name}_${joint}`))] : motionPieces(joint, context);
  return pieces.map(({ dof, factor, mimic = null, ...piece }, index) => ({
    joint: {
      ...piece,
      parent: index === 0 ? (names.get(parent)?.name ?? "") : (helper ?? ""),
      child: index === 0 && helper !== null ? helper : name,
      origin: index === 0 ? offsetInMetres(parent.originMm, originMm) : [0, 0, 0],
      axis: direction && piece.type !== "fixed" ? jointAxis(direction) : [1, 0, 0],
      mimic,
      source: isAdded ? null : { jointId: joint.id, dof, kind: joint.kind },
    },
    factor,
  }));
}

/** The values that the view shows: a joint may have got its limits after the pose was saved. */
function robotPoses(
  assembly: Assembly,
  mimics: ReadonlyMap<string, unknown>,
  dofJoints: RobotModel["dofJoints"],
  notes: string[],
): readonly RobotPose[] {
  const { poses, couplings } = assembly;
  if (poses.some(({ values }) => couplings.some(({ id }) => Object.hasOwn(values, id)))) {
    notes.push("Poses that move a coupling are written with the joints' own values only.");
  }
  const moving = [...dofJoints].filter(([, { joint }]) => !mimics.has(joint));
  const used = new Set<string>();
  return poses.map(({ name, values }) => {
    const given = Object.fromEntries(moving.map(([dof]) => [dof, dofValue(values, dof)]));
    const shown = clampDofValues(assembly, given);
    return {
      name: uniqueRobotName(sanitizeRobotName(name, "pose"), used),
      values: new Map(moving.map(([dof, { joint, factor }]) => [joint, dofValue(shown, dof) * factor])),
    };
  });
}
