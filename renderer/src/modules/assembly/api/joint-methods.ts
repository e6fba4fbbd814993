/*
 * Lists, creates, edits, deletes and suggests the joints between the parts of an assembly. A new
 * joint starts from two picked faces or edges, from named parts with a kind, or from a screw-on
 * feature. The first two become a proposal, over which the client's own fields are laid before it
 * is added and committed. Answers about a single stored joint are read back from the store, so
 * they come after the commit.
 */
import { vecDot } from "#foundation/basics/math/vec3.ts";
import { isFiniteNumber, isRecord, isVec3 } from "#foundation/basics/values/value-tests.ts";
import type { Assembly } from "#foundation/model/assembly/assembly-document.ts";
import type { AssemblyScene } from "#foundation/model/assembly/assembly-scene.ts";
import { reversedAxis } from "#foundation/model/assembly/axes/placed-axis.ts";
import { resolveJointAxis } from "#foundation/model/assembly/axes/resolve-axis.ts";
import { refuseEdit } from "#foundation/model/assembly/edit-error.ts";
import { addJoint, removeJoint, updateJoint, type NewJoint } from "#foundation/model/assembly/edits/joints.ts";
import { findJoint } from "#foundation/model/assembly/find-element.ts";
import type { EvaluationResult } from "#foundation/model/evaluation/evaluation-result.ts";
import { ApiError } from "#interface/agent-api/errors/api-error.ts";
import type { ReferenceScope } from "#interface/agent-api/references/resolve-reference.ts";
import type { ApiHandler, ApiHandlerContext, ApiParams } from "#interface/agent-api/session/handler-context.ts";
import { commitAssembly, currentAssembly } from "#store/assembly/commit-assembly.ts";
import { currentAssemblyScene } from "#store/assembly/current-scene.ts";

import { ensureComponents, proposalContext, proposeJointFromPicks, screwJointFromScrewOn } from "../join-parts.ts";
import { keepingItems } from "../keep-items.ts";
import { addSuggestedJoints } from "../proposals/add-suggested-joints.ts";
import { suggestJoints, type JointSuggestion } from "../proposals/suggest-joints.ts";

import { assemblyEdit, committedAssemblyScene, requireAssemblyWrite } from "./assembly-edit.ts";
import { readAxisParam, readJointFields, readName, readPartParam, readPickParam } from "./read-params.ts";
import { jointSummary, partNames } from "./summaries.ts";

interface WantedJoint {
  /** With the components that were made for it. */
  readonly assembly: Assembly;
  /**
   * `reason` can only come from a proposal made from picks; a joint from named parts has none.
   */
  readonly proposal: NewJoint & { readonly reason?: string };
}

/**
 * Reads both scene and joint from the store, so call it only after the commit.
 */
const committedJoint = (id: string) => jointSummary(currentAssemblyScene(), findJoint(currentAssembly(), id));

/** An axis of the client's own choice. */
function givenAxis({ axis: given }: ApiParams, scope: ReferenceScope): Pick<NewJoint, "axis" | "lastAxis"> {
  // Without an axis the result is empty, and spreading it leaves the proposal's own axis alone.
  if (!isRecord(given)) return {};
  const axis = readAxisParam(given, scope);
  // The reference is resolved at once, so that `axis` and the `lastAxis` stored beside it describe
  // the same line, and a reference to nothing is refused before any edit.
  const lastAxis = resolveJointAxis({ axis }, scope.evaluation);
  if (!lastAxis) throw new ApiError("referenceNotFound", "axis: the reference does not resolve");
  return { axis, lastAxis };
}

/**
 * One pick is enough to choose the pick route, and the other is then required too. Nothing is
 * committed here: components made for the picks exist only in the returned assembly.
 */
function wantedJoint(params: ApiParams, scope: ReferenceScope): WantedJoint {
  const assembly = currentAssembly();
  const { moving, fixed } = params;
  if (moving !== undefined || fixed !== undefined) {
    const picks = [readPickParam(moving, scope, "moving"), readPickParam(fixed, scope, "fixed")] as const;
    const chosen = givenAxis(params, scope);
    const proposed = proposeJointFromPicks(assembly, ...picks);
    // The client's axis is spread last, so it replaces `axis` and `lastAxis` of the proposal
    // together.
    return { ...proposed, proposal: { ...proposed.proposal, ...chosen } };
  }
  const parent = readPartParam(params.parent, assembly, "parent");
  const child = readPartParam(params.child, assembly, "child");
  // A kind that is not among the known ones reads as missing, so it ends in the same refusal.
  const kind = readJointFields(params).kind ?? refuseEdit("kind is required without moving/fixed picks");
  return { assembly, proposal: { kind, parent, child, ...givenAxis(params, scope) } };
}

async function createJoint(params: ApiParams, context: ApiHandlerContext) {
  const evaluation = await context.committedEvaluation();
  // The evaluation is awaited outside, which leaves the callback free of waits: reading, adding
  // and committing happen in one go.
  return keepingItems(() => addWantedJoint(params, context, evaluation));
}

function addWantedJoint(params: ApiParams, context: ApiHandlerContext, evaluation: EvaluationResult) {
  const wanted = wantedJoint(params, { evaluation, features: context.state().features });
  const { lastAxis, reason } = wanted.proposal;
  const { direction } = params;
  const fields = readJointFields(params);
  // Only the sign counts, not the length: with an axis along (0, 0, 1), a direction of (0, 0, -2)
  // gives -2 and turns it round. A perpendicular direction gives 0 and changes nothing.
  const pointsAway = lastAxis && isVec3(direction) && vecDot(direction, lastAxis.direction) < 0;
  // The client's fields override the proposal, so an explicit `kind` beats the one derived from
  // the picks. The reversed axis comes last, or the old one would stay.
  const proposal = { ...wanted.proposal, ...fields, ...(pointsAway && { lastAxis: reversedAxis(lastAxis) }) };
  // Builds on the assembly of the proposal, not the current one, so that new components and their
  // joint are stored by one commit.
  const { assembly, joint } = addJoint(wanted.assembly, proposal, fields);
  commitAssembly(assembly);
  return { joint: committedJoint(joint.id), ...(reason !== undefined && { reason }) };
}

function editJoint(params: ApiParams) {
  // `limits: null` needs its own line in the edit because `readJointFields` passes on records
  // only; leaving `limits` out hands over no limits at all.
  const { jointId, limits, suppressed, flip, reverse } = params;
  // `lastAxis` is taken from the joint as stored, so `reverse` turns the present axis round, and
  // sending it twice restores the first direction.
  const { id, lastAxis } = findJoint(currentAssembly(), String(jointId));
  commitAssembly(
    updateJoint(currentAssembly(), id, {
      ...readJointFields(params),
      ...(limits === null && { limits }),
      ...(typeof suppressed === "boolean" && { suppressed }),
      flip: flip === true,
      ...(reverse === true && lastAxis && { lastAxis: reversedAxis(lastAxis) }),
    }),
  );
  return { joint: committedJoint(id) };
}

function suggestionSummary(scene: AssemblyScene, suggestion: JointSuggestion) {
  // Missing axes become null so that the keys stay in the answer. `hand` falls back to "right" but
  // is shown only beside a non-zero `lead`.
  const { kind, alternatives, parent, child, axis = null, lastAxis = null, hand = "right", ...details } = suggestion;
  const names = partNames(scene, suggestion);
  return { kind, alternatives, parent, child, ...names, axis, lastAxis, ...details, ...(details.lead && { hand }) };
}

/**
 * Without `apply` this only reads, so it is not wrapped in `assemblyEdit` and checks the right to
 * write itself, before anything is changed.
 */
async function suggest(context: ApiHandlerContext, { maxGap, apply, includeBodies }: ApiParams, method: string) {
  const { bodies } = await context.committedEvaluation();
  if (apply === true) {
    context.requireCapability("document.write", `"${method}"`);
    requireAssemblyWrite(context, method);
  }
  // Loose bodies are included only when the result will be applied, since that makes components
  // for them.
  const included = apply === true && includeBodies === true ? bodies.map(({ id }) => id) : [];
  const model = proposalContext(ensureComponents(currentAssembly(), included).assembly);
  const found = suggestJoints(model, isFiniteNumber(maxGap) ? maxGap : undefined);
  const suggestions = found.map((suggestion) => suggestionSummary(model.scene, suggestion));
  if (apply !== true) return { suggestions };
  // Adds to the assembly that the suggestions were found in. The current one would lack the
  // components just made for loose bodies, to which the joints may refer.
  const { assembly, created } = addSuggestedJoints(model.scene.assembly, found);
  commitAssembly(assembly);
  return { suggestions, created, revision: context.revision() };
}

export const JOINT_HANDLERS = {
  async "joint.list"(context) {
    const scene = await committedAssemblyScene(context);
    return { joints: scene.assembly.joints.map((joint) => jointSummary(scene, joint)), problems: scene.problems };
  },
  "joint.create": assemblyEdit(createJoint),
  "joint.edit": assemblyEdit(editJoint),
  "joint.delete": assemblyEdit(({ jointId }) => {
    const { id } = findJoint(currentAssembly(), String(jointId));
    commitAssembly(removeJoint(currentAssembly(), id));
    return { deleted: id };
  }),
  "joint.suggest": suggest,
  "joint.fromScrewOn": assemblyEdit(async (params, context) => {
    await context.committedEvaluation();
    const { joint, reason } = screwJointFromScrewOn(String(params.featureId), readName(params).name);
    // The joint is looked up in the store, which relies on `screwJointFromScrewOn` having
    // committed it.
    return { joint: committedJoint(joint.id), reason };
  }),
} satisfies Record<string, ApiHandler>;
