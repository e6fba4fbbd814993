/*
 * Checks a model and the models nested in it, and puts what it finds in one shared report. A stack
 * of its own takes the place of recursion, and a single FrameScope follows the walk: a model's
 * names go in before its checks and come out once its inner models are done. Within a model the
 * names are checked first, then poses, static flags, frames, links and joints, and last the links
 * that lack inertial data.
 */
import { namesIntoCycles, wayIntoCycle, wayText } from "../../robots/name-cycles.ts";
import { warnUnknownElements } from "../../robots/validate-document.ts";
import type { RobotReportCollector } from "../../robots/validation-report.ts";
import { xmlChild, xmlChildren, type XmlElement } from "../../xml/parse-xml.ts";

import { checkSdfJoint } from "./check-joints.ts";
import { checkSdfLink } from "./check-links.ts";
import { checkPoses } from "./check-pose.ts";
import { checkDuplicateNames, elementPath, type CheckedModel, type SdfValidationOptions } from "./checked-model.ts";
import { FrameScope } from "./frame-scope.ts";
import { nameOf, readSdfBoolean, textOf } from "./sdf-values.ts";

const MODEL_CHILDREN = [
  "pose",
  "static",
  "self_collide",
  "allow_auto_disable",
  "enable_wind",
  "frame",
  "link",
  "joint",
  "plugin",
  "gripper",
  "include",
  "model",
];
/** What has a name in a model. */
const NAMED_KINDS = ["link", "joint", "frame", "model"];

/** The model with all models within it, each of which also knows the frames around it. */
export function validateSdfModel(
  outermost: XmlElement,
  report: RobotReportCollector,
  outerFrames: readonly string[],
  options: SdfValidationOptions,
): void {
  const scope = new FrameScope();
  scope.enter(outerFrames);
  /** Still to be checked; or the names that end with a model. */
  const waiting: (XmlElement | ReadonlySet<string>)[] = [outermost];
  for (let next = waiting.pop(); next; next = waiting.pop()) {
    // A set of names has no "children", which tells it from an element. Meeting one means that the
    // model and all within it are done.
    if (!("children" in next)) {
      scope.leave(next);
      continue;
    }
    // A set enters a name once even if two children share it, and the same set is handed to
    // `leave` later, so the counts go back to what they were.
    const names = new Set(next.children.filter(({ name }) => NAMED_KINDS.includes(name)).map(nameOf));
    // `add` answers the same set, so `frames` is `names` with the model's own two names in it. A
    // model without a name goes by "model", as in its path.
    const frames = names.add("__model__").add(nameOf(next) || "model");
    frames.delete("");
    scope.enter(frames);
    checkModel(next, scope, report, options);
    // The names lie beneath the inner models on the stack. For m holding x and y it reads: names
    // of m, y, x. The names of x are pushed and popped before y comes up, so y can't refer to what
    // is in x, but both can refer to what is in m.
    waiting.push(frames);
    // Reversed, so that they are popped, and reported, in the order of the document.
    for (const inner of xmlChildren(next, "model").toReversed()) waiting.push(inner);
  }
}

function checkModel(
  element: XmlElement,
  scope: FrameScope,
  report: RobotReportCollector,
  options: SdfValidationOptions,
): void {
  const name = nameOf(element) || "model";
  if (nameOf(element) === "") report.error("missing_name", "model name is required", "/sdf/model");
  const path = `/sdf/model[@name='${name}']`;
  const model: CheckedModel = { path, scope, report, options };
  warnUnknownElements(element, MODEL_CHILDREN, path, report);
  checkNames(element, path, report);
  if (!["link", "include", "model"].some((kind) => xmlChild(element, kind))) {
    const message = `model '${name}' must contain at least one link, include, or nested model`;
    report.error("empty_model", message, path);
  }
  checkPoses(element, path, model, true);
  // Each <static> is read, not just the first. One that is true is enough to silence the inertial
  // warnings below.
  const statics = xmlChildren(element, "static").map((child) => readSdfBoolean(textOf(child)));
  for (const value of statics) {
    if (value === null) report.error("invalid_boolean", "static must be a boolean", `${path}/static`);
  }
  checkFrames(xmlChildren(element, "frame"), model);
  const links = xmlChildren(element, "link");
  for (const link of links) checkSdfLink(link, model);
  const joints = xmlChildren(element, "joint");
  // Joints are given the links of this very model, apart from the scope, which also holds frames,
  // joints and the names around the model.
  const linkNames = new Set(links.map(nameOf));
  for (const joint of joints) checkSdfJoint(joint, linkNames, model);
  if (!statics.includes(true)) warnMissingInertials(links, joints, model);
}

function checkNames(element: XmlElement, path: string, report: RobotReportCollector): void {
  // Kinds are kept as a set, so two links named "a" count as one kind here and are left to
  // checkDuplicateNames. A link and a joint both named "j" make two kinds, which is a collision.
  const kindsByName = new Map<string, Set<string>>();
  for (const kind of NAMED_KINDS) {
    const elements = xmlChildren(element, kind);
    checkDuplicateNames(elements, kind, path, report);
    for (const name of elements.map(nameOf)) {
      if (name !== "") kindsByName.set(name, (kindsByName.get(name) ?? new Set()).add(kind));
    }
  }
  for (const [name, kinds] of kindsByName) {
    if (kinds.size === 1) continue;
    const message = `name '${name}' is used by a ${[...kinds].join(" and a ")} in one scope`;
    report.error("cross_type_name_collision", message, path);
  }
}

function checkFrames(frames: readonly XmlElement[], model: CheckedModel): void {
  const { path, scope, report } = model;
  // Where each frame hangs, one target for a name. Links have no entry, so a way that reaches a
  // link ends there and can't be a cycle.
  const pointers = new Map<string, string>();
  for (const frame of frames) {
    const at = elementPath(frame, path, report);
    const attachedTo = frame.attributes.get("attached_to")?.trim() ?? "";
    if (attachedTo !== "") scope.check(attachedTo, "attached_to", at, report);
    checkPoses(frame, at, model, true);
    // The pose's relative_to counts only when attached_to is missing or blank, for a frame has one
    // pointer here.
    const target = attachedTo || xmlChild(frame, "pose")?.attributes.get("relative_to")?.trim();
    if (target) pointers.set(nameOf(frame), target);
  }
  // Every name that comes back is reported by itself: f on g and g on f give two errors, "f -> g
  // -> f" and "g -> f -> g".
  for (const start of namesIntoCycles(pointers)) {
    const message = `frame graph contains a cycle: ${wayText(wayIntoCycle(start, pointers))}`;
    report.error("frame_cycle", message, `${path}/frame`);
  }
}

function warnMissingInertials(
  links: readonly XmlElement[],
  joints: readonly XmlElement[],
  { path, report }: CheckedModel,
): void {
  // A joint without a parent or child adds an empty string, which is why links without a name are
  // passed over below.
  const joined = new Set(joints.flatMap((joint) => ["child", "parent"].map((end) => textOf(xmlChild(joint, end)))));
  for (const link of links) {
    const name = nameOf(link);
    // A link is named here when a joint holds it and it can collide, yet nothing says what it
    // weighs. Links that no joint mentions are left alone.
    if (name === "" || !joined.has(name) || !xmlChild(link, "collision") || xmlChild(link, "inertial")) continue;
    const message = `dynamic link '${name}' has collision geometry but no inertial data`;
    report.warn("missing_inertial", message, `${path}/link[@name='${name}']`);
  }
}
